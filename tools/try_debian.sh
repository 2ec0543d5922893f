#!/usr/bin/env bash
# Tests and runs what is committed here in a fresh Debian system of its own: try_debian.sh RELEASE [COMPILER]
# For instance "trixie" or "trixie clang++". Needs root and debootstrap. The system stays in
# /var/tmp/debian-RELEASE, for the next time.
set -euo pipefail
cd "$(dirname "$(readlink -f "$0")")/.."
export ROOT=/var/tmp/debian-$1 CXX=${2:-g++}
if [ ! -d "$ROOT" ]; then
  debootstrap --variant=minbase "$1" "$ROOT.new"
  cp /etc/apt/apt.conf.d/* "$ROOT.new/etc/apt/apt.conf.d/"
  echo '127.0.0.1 localhost' > "$ROOT.new/etc/hosts"
  mv "$ROOT.new" "$ROOT"
fi
rm -rf "$ROOT/root/ycorvane"
git clone --quiet . "$ROOT/root/ycorvane"

# What is mounted in a namespace of its own vanishes with the last process there.
unshare --mount --pid --fork --kill-child bash -euc '
  mount -t proc proc "$ROOT/proc"
  mount --rbind /dev "$ROOT/dev"
  mount -t tmpfs tmpfs "$ROOT/tmp"
  env -i PATH=/usr/sbin:/usr/bin:/sbin:/bin HOME=/root CXX="$CXX" chroot "$ROOT" bash -euc "
    apt-get update -qq
    apt-get install -y -qq --no-install-recommends make git clang
    make -C /root/ycorvane test run"'
