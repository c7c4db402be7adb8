#!/bin/bash
# Starts the newest release on this computer: the one that was installed, which belongs to the system, or one that
# this user's copy has updated itself to.
launcher=$(readlink -f "$0")
installed=${launcher%/bin/*}/lib/wembrix
# What runs stays whole while a newer package is installed.
[ ! -e "$installed/current" ] || installed=$(readlink -f "$installed/current")
updated=${XDG_DATA_HOME:-$HOME/.local/share}/wembrix

newest=$installed
if [ -r "$updated/resources/version" ]; then
  versions=$(cat "$installed/resources/version" "$updated/resources/version")
  [ "$(sort -V <<<"$versions" | tail -n 1)" = "$(head -n 1 <<<"$versions")" ] || newest=$updated
fi

# The application works with programs under X11, and starts itself again by the name that it is given here.
export GDK_BACKEND=x11
exec -a "$launcher" "$newest/resources/app/out/host/head-start" \
  "$newest/resources/runtime/node" "$newest/resources/app/out/main/index.js" "$@"
