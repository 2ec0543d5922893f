#!/usr/bin/env bash
# Installs the Debian packages that a command needs and the machine lacks: setup.sh SECTION...
# The sections stand in packages.txt. Does nothing, quickly, when all of them are there.
set -euo pipefail
here=$(dirname "$(readlink -f "$0")")

fail() {
  printf '\nSet-up failed: %s\n' "$*" >&2
  exit 1
}

[ -z "${SUDO_USER:-}" ] || [ -O "$here" ] ||
  fail "run this without sudo. It would install the plug-in for root, and leave files here that only root can
change. When packages are missing, you are asked for your password."

wanted=()
for section in "$@"; do
  mapfile -t names < <(awk -v want="[$section]" '/^\[/ { on = $0 == want; next } on && /^[^#]/' "$here/packages.txt")
  [ ${#names[@]} -gt 0 ] || fail "packages.txt has no section [$section]."
  wanted+=("${names[@]}")
done

command -v dpkg-query > /dev/null || fail "this is no Debian system. Install these by hand: ${wanted[*]}"
missing=()
for name in "${wanted[@]}"; do
  [ "$(dpkg-query -W -f='${db:Status-Status}' "$name" 2> /dev/null)" = installed ] || missing+=("$name")
done
[ ${#missing[@]} -gt 0 ] || exit 0

as_root=()
if [ "$(id -u)" != 0 ]; then
  command -v sudo > /dev/null || fail "installing packages needs root. Run as root: apt-get install ${missing[*]}"
  as_root=(sudo)
fi
echo "Installing ${missing[*]}"
log=$(mktemp)
trap 'rm -f "$log"' EXIT
export DEBIAN_FRONTEND=noninteractive
install() {
  "${as_root[@]}" apt-get -o DPkg::Lock::Timeout=300 install -y -qq --no-install-recommends "${missing[@]}" \
    > "$log" 2>&1
}
install || { "${as_root[@]}" apt-get update -qq > "$log" 2>&1 && install; } || {
  tail -n 15 "$log" >&2
  fail "apt-get could not install: ${missing[*]}"
}
