#!/usr/bin/env bash
# One real take on a virtual desktop, shown as it happens: npm run demo -- "a sentence" --mode basic
set -euo pipefail
cd "$(dirname "$0")/.."
bash scripts/setup.sh virtual-desktop
npm run --silent build
exec npx tsx scripts/demo.ts "$@"
