#!/usr/bin/env bash
# Prints speed side by side: bench.sh [--all] [PROGRAM...]
# Without --all, it measures briefly, and of a program that says so in a line "// short: PATTERN" only what
# the pattern names.
set -euo pipefail
cd "$(dirname "$(readlink -f "$0")")/.."
export XDG_DATA_DIRS=$PWD/build/bench/data
export QT_LOGGING_RULES='*.warning=false'
all=
[ "${1-}" != --all ] || { all=1; shift; }
for program in build/bench/bench/*_bench; do
  name=$(basename "$program" _bench)
  [ $# -eq 0 ] || [[ " $* " == *" $name "* ]] || continue
  printf '\n== %s\n' "$name"
  # A server that starts afresh after its last window would refuse the next one for a moment.
  screen=()
  if grep -qE 'YWindows::CreateGlobalInstance|own_window.h' "bench/$name.cpp"; then
    screen=(xvfb-run -a -s "-screen 0 2560x1440x24 -noreset")
  fi
  options=()
  if [ -z "$all" ]; then
    pattern=$(sed -n 's|^// short: ||p' "bench/$name.cpp")
    options=(--benchmark_min_time=0.1 "--benchmark_filter=${pattern:-.}")
  fi
  "${screen[@]}" "$program" "${options[@]}"
done
