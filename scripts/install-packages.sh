#!/usr/bin/env bash
# Installs system packages and leaves the desktop as it is: it loses none of its own for them, and goes on using the
# programs that it has chosen, such as its window manager.
set -euo pipefail

chosen=$(update-alternatives --get-selections)
keep_chosen() {
  while read -r name _ program; do
    [ "$(readlink "/etc/alternatives/$name")" = "$program" ] || update-alternatives --quiet --set "$name" "$program" || true
  done <<<"$chosen"
  # Openbox brings a session manager. Where there was none, `startx` would start that in place of the window manager.
  grep -q '^x-session-manager ' <<<"$chosen" || update-alternatives --quiet --remove-all x-session-manager 2>/dev/null || true
}
# Also when only some of them could be installed.
trap keep_chosen EXIT

# Somebody's other sources may not answer.
apt-get update -qq || true
DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends --no-remove "$@" >/dev/null
