#!/usr/bin/env bash
# Runs the tests of all rooms with sources for processor levels on emulated processors without AVX: one that
# has SSE2 alone (level 0), and one of level 2 that tells its cache size, so that large results bypass the
# caches. An instruction that these lack ends the run. Build the release preset first.
set -euo pipefail
cd "$(dirname "$(readlink -f "$0")")/.."
# The emulator sets no limit to memory, and the longest transforms take minutes.
left_out='FFTMemory.*:*.CutsTheLongest*'

# What is compiled with AVX must belong to level 4 by its name: of functions that sources share, the linker
# keeps any copy, and could give this one to the lower levels.
shared=$(find build/release -path '*_avx.dir*' -name '*.o' -exec nm -C {} + |
  grep ' [VW] ' | grep -vE '[<, ]4[,>]|DW\.ref' || true)
if [ -n "$shared" ]; then
  printf 'These need the level as a template argument, or an unnamed namespace:\n%s\n' "$shared" >&2
  exit 1
fi

logs=$(mktemp -d)
trap 'rm -rf "$logs"' EXIT
export GTEST_TOTAL_SHARDS=$(($(nproc) / 2 + 1))
runs=()
for room in build/release/CMakeFiles/*_avx.dir; do
  room=$(basename "$room" _avx.dir)
  for processor in qemu64,-pni core2duo; do
    for ((shard = 0; shard < GTEST_TOTAL_SHARDS; ++shard)); do
      log=$room-$processor-$shard
      GTEST_SHARD_INDEX=$shard qemu-x86_64 -cpu "$processor" "build/release/${room}_tests" --gtest_brief=1 \
        --gtest_filter="-$left_out" > "$logs/$log" 2>&1 &
      runs+=("$!:$log")
    done
  done
done

failed=0
for run in "${runs[@]}"; do
  wait "${run%%:*}" && continue
  failed=1
  printf '\n== %s\n' "${run#*:}" >&2
  tail -n 40 "$logs/${run#*:}" >&2
done
[ $failed = 0 ] && echo "The tests pass on emulated processors without AVX."
exit $failed
