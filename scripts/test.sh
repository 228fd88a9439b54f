#!/usr/bin/env bash
# Runs all checks: lint, types and unit tests in parallel with the flows (browser tests).
set -uo pipefail
bash scripts/browser.sh || exit 1
log=$(mktemp)
{ npm run lint && npm run types && npm run unit; } > "$log" 2>&1 &
checks=$!
npm run flows
flows=$?
wait "$checks"
checks=$?
cat "$log"
rm "$log"
exit $((flows || checks))
