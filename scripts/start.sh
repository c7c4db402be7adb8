#!/usr/bin/env bash
# Brings up everything and runs the application until it is quit.
set -euo pipefail
cd "$(dirname "$0")/.."
# Where there is no display, the application gets a virtual one.
[ -n "${DISPLAY:-}${WAYLAND_DISPLAY:-}" ] || virtual=virtual-desktop
bash scripts/setup.sh ${virtual:-}
echo "Building"
npm run --silent build
exec npx tsx scripts/start.ts ${virtual:-}
