#!/usr/bin/env bash
# Brings up everything and runs the application until it is quit.
set -euo pipefail
cd "$(dirname "$0")/.."
bash scripts/setup.sh
echo "Building"
npm run --silent build
exec npx tsx scripts/start.ts
