#!/usr/bin/env bash
# Gets the browser that the flows run in: Debian's own with a Chinese font, elsewhere Playwright's.
set -euo pipefail
if command -v apt-get > /dev/null && [ "$(id -u)" = 0 ]; then
  missing=()
  for browser in chromium chromium-headless-shell; do [ -x /usr/bin/$browser ] || missing+=($browser); done
  fc-list :lang=zh 2> /dev/null | grep -q . || missing+=(fonts-noto-cjk)
  if [ ${#missing[@]} -gt 0 ]; then
    apt-get update -qq
    DEBIAN_FRONTEND=noninteractive apt-get install -y -qq "${missing[@]}" > /dev/null
  fi
elif [ ! -x /usr/bin/chromium ]; then
  npx playwright install chromium
fi
