#!/usr/bin/env bash
# Runs every benchmark program, or those whose names are given.
set -euo pipefail
cd "$(dirname "$(readlink -f "$0")")/.."
for program in build/bench/bench/*_bench; do
  name=$(basename "$program" _bench)
  [ $# -eq 0 ] || [[ " $* " == *" $name "* ]] || continue
  printf '\n== %s\n' "$name"
  "$program"
done
