#!/usr/bin/env bash
# What the application costs, beside the bare cost on the same machine: npm run bench -- [names]
set -euo pipefail
cd "$(dirname "$0")/.."
# It has recordings of people.
bash scripts/setup.sh pocketsphinx-testdata
npm run --silent build
exec npx tsx bench/run.ts "$@"
