#!/bin/sh
# The package system knows nothing of what was made after the installation.
if [ "$1" = remove ]; then rm -rf /usr/lib/wembrix; fi
