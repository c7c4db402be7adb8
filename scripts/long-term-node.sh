#!/usr/bin/env bash
# Tells the folder of the Node that people get: the newest with long-term support, whatever this machine has.
set -euo pipefail
cd "$(dirname "$0")/.."
version=26.15.1
package=node-linux-$([ "$(uname -m)" = aarch64 ] && echo arm64 || echo x64)
folder=$PWD/.cache/node-$version
# npm writes that file last.
[ -e "$folder/node_modules/.package-lock.json" ] ||
  npm install --prefix "$folder" --no-save --no-audit --no-fund --loglevel=error "$package@$version" >&2
echo "$folder/node_modules/$package/bin"
