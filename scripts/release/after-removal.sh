#!/bin/sh
# Nobody else knows of what was made after the installation.
if [ "$1" = remove ]; then rm -rf /usr/lib/wembrix; fi
