#!/usr/bin/env bash
# Makes what people install and update to: npm run release -- [--version 1.2.3] [--to folder]
set -euo pipefail
cd "$(dirname "$0")/.."
bash scripts/setup.sh
exec npx tsx scripts/release/index.ts "$@"
