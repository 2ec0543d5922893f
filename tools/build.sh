#!/usr/bin/env bash
# Configures and builds one preset: build.sh PRESET [TARGET...]. Prints the full output of configuring only
# when it fails.
set -euo pipefail
cd "$(dirname "$(readlink -f "$0")")/.."
preset=$1
shift
mkdir -p build
# Two builds in one folder would disturb each other.
exec {lock}> "build/$preset.lock"
flock -n "$lock" || { echo "Waiting for another build to end"; flock "$lock"; }
log=build/$preset-configure.log
if ! cmake --preset "$preset" > "$log" 2>&1; then
  tail -n 30 "$log" >&2
  printf '\nConfiguring failed; the whole output is in %s.\n' "$log" >&2
  exit 1
fi
# Without these, ccache keeps nothing that uses a precompiled header.
export CCACHE_SLOPPINESS=pch_defines,time_macros
cmake --build --preset "$preset" ${1+--target "$@"} || { printf '\nBuilding "%s" failed; the first error stands above.\n' "$preset" >&2; exit 1; }
