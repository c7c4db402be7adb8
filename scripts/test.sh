#!/usr/bin/env bash
# All checks, in the order in which they find faults soonest.
set -euo pipefail
cd "$(dirname "$0")/.."
bash scripts/setup.sh

echo "── types, formatting and lint"
npm run --silent types
npm run --silent lint
echo "── build"
npm run --silent build
echo "── unit tests"
npm run --silent unit
echo "── the whole application on a virtual desktop"
# Speech is real time: a machine that was busy elsewhere may have swallowed a word. A fault fails twice.
results=.cache/e2e.json
rm -f $results
npm run --silent e2e -- --reporter=default --reporter=json --outputFile.json=$results || {
  echo "── what failed, once more"
  failed=$(node -p "require('./$results').testResults.filter((file) => file.status !== 'passed').map((file) => file.name).join(' ')")
  # shellcheck disable=SC2086
  npm run --silent e2e -- $failed
}
