#!/usr/bin/env bash
# What the application costs, beside the bare cost on the same machine: npm run bench -- [names]
set -euo pipefail
cd "$(dirname "$0")/.."
bash scripts/setup.sh virtual-desktop benchmark
npm run --silent build
exec npx tsx bench/run.ts "$@"
