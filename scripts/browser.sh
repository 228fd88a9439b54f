#!/usr/bin/env bash
# Installs the browser for the flows (browser tests): on Debian its own packages with a Chinese font, elsewhere Playwright's browser.
set -euo pipefail
missing=()
for browser in chromium chromium-headless-shell; do [ -x /usr/bin/$browser ] || missing+=($browser); done
if grep -qs '^ID=debian' /etc/os-release && [ "$(id -u)" = 0 ]; then
  fc-list :lang=zh 2> /dev/null | grep -q . || missing+=(fonts-noto-cjk)
  if [ ${#missing[@]} -gt 0 ]; then
    apt-get update -qq
    DEBIAN_FRONTEND=noninteractive apt-get install -y -qq "${missing[@]}" > /dev/null
  fi
elif [ ${#missing[@]} -gt 0 ]; then
  # As root, also install the system libraries that the browser needs.
  npx playwright install $([ "$(id -u)" != 0 ] || echo --with-deps) chromium
fi
