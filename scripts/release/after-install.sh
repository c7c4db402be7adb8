#!/bin/sh
# The next package takes away what this one brought, also from under those who use the application at that moment. So it
# runs from a twin, which takes no room: its files are the same ones. Twins that nobody uses any more go.
set -e
[ "$1" = configure ] || exit 0
cd /usr/lib/wembrix
for twin in twins/*; do
  pgrep -f "^/usr/bin/wembrix /usr/lib/wembrix/$twin/" >/dev/null || rm -rf "$twin"
done
twin=twins/$(date +%s)
mkdir -p "$twin"
cp -al resources "$twin"
ln -sfn "$twin" current
