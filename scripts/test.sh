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
echo "── unit tests on the Node that people get"
PATH="$(bash scripts/long-term-node.sh):$PATH" npm run --silent unit
echo "── the whole application on a virtual desktop"
results=.cache/e2e.json
rm -f $results
npm run --silent e2e -- --reporter=default --reporter=json --outputFile.json=$results || {
  # Every fault counts the first time, but where a word may have been misheard. Within a file the later tests stand on
  # the earlier ones, so that its first fault decides.
  misheard=$(node -p "
    const files = require('./$results').testResults.filter(({ status }) => status !== 'passed')
    const firstFault = (file) => file.assertionResults.find(({ status }) => status === 'failed')
    files.every((file) => firstFault(file)?.meta.spoken) ? files.map(({ name }) => name).join(' ') : ''")
  [ -n "$misheard" ] || exit 1
  echo "── what may have misheard a word, once more"
  # shellcheck disable=SC2086
  npm run --silent e2e -- $misheard
}
