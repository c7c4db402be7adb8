#!/bin/sh
# Whoever removes the application wants it to stop listening now, and not at the next login.
if [ "$1" = remove ]; then pkill -TERM -f '^/usr/bin/wembrix /' || true; fi
