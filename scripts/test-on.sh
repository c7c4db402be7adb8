#!/usr/bin/env bash
# Runs all checks of the last commit in a fresh Debian of another release, which is gone afterwards: test-on.sh trixie
# What follows the release runs in place of them.
set -euo pipefail
cd "$(dirname "$0")/.."
release=${1:?Name a release of Debian, such as trixie}
shift
[ $# -gt 0 ] || set -- npm test
if [ "$(id -u)" != 0 ]; then
  echo "Only root can make another system: sudo env PATH=\"\$PATH\" npm run test-on -- $release"
  exit 1
fi
command -v debootstrap >/dev/null || bash scripts/install-packages.sh debootstrap

# It takes some gigabytes: /tmp may lie in the memory.
system=$(mktemp -d -p /var/tmp)
trap 'rm -rf --one-file-system "$system" "$system.log"' EXIT
echo "Making a fresh Debian: $release"
# Each is made like the newest one, also those that are younger than the tool.
debootstrap --variant=minbase --include=ca-certificates,git,procps,libatomic1 "$release" "$system" '' sid \
  >"$system.log" || { tail "$system.log" && exit 1; }
chmod 755 "$system"
# What it installs can't start services, and need not wait for the disk.
printf '#!/bin/sh\nexit 101\n' >"$system/usr/sbin/policy-rc.d"
chmod +x "$system/usr/sbin/policy-rc.d"
echo force-unsafe-io >"$system/etc/dpkg/dpkg.cfg.d/unsafe-io"
# The lists of a release that is still being made grow old where they are copied.
echo 'Acquire::Check-Valid-Until "false";' >"$system/etc/apt/apt.conf.d/old-lists"
# It reaches the network as this machine does.
certificates=/etc/ssl/certs/ca-certificates.crt
for file in /etc/resolv.conf /etc/hosts "$certificates"; do cp -L "$file" "$system$file"; done
node=$(dirname "$(bash scripts/long-term-node.sh)")
cp -r "$node/bin" "$node/include" "$system/usr/local/"
npm install --global --prefix "$system/usr/local" --loglevel=error npm
git clone --quiet . "$system/root/wembrix"

enter='
  mount --rbind "$1" "$1"
  for folder in dev sys; do mount --rbind "/$folder" "$1/$folder"; done
  mount -t proc proc "$1/proc"
  cd "$1"
  # In a mere chroot nobody can make a namespace for a user, as one of the tests does.
  pivot_root . .
  umount -l .
  shift
  cd /root/wembrix
  exec "$@"
'
# All that runs there ends with it.
unshare --mount --pid --fork --kill-child env -i HOME=/root LANG=C.UTF-8 \
  PATH=/usr/local/sbin:/usr/local/bin:/usr/sbin:/usr/bin:/sbin:/bin \
  NODE_EXTRA_CA_CERTS="$certificates" npm_config_registry="$(npm config get registry)" \
  bash -c "$enter" enter "$system" "$@"
