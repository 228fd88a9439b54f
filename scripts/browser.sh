#!/usr/bin/env bash
# Gets the browser that the flows run in: Debian's own with a Chinese font, elsewhere Playwright's.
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
  # Root gets the libraries beneath it, too.
  npx playwright install $([ "$(id -u)" != 0 ] || echo --with-deps) chromium
fi
