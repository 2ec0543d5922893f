#!/usr/bin/env bash
# Feeds one reader with ever stranger input: run.sh xml|packed|archive [SECONDS]
# Needs clang. What breaks the reader is left in build/fuzz; make it a small case in the tests.
set -euo pipefail
cd "$(dirname "$(readlink -f "$0")")/../.."
target=$1
out=build/fuzz/$target
mkdir -p "$out/corpus" build/fuzz/objects

compile() {
  ccache clang++ -std=c++20 -O1 -g -fsanitize=fuzzer-no-link,address,undefined \
    -fno-sanitize-recover=all -Isrc -c "$1" -o "build/fuzz/objects/$(tr / - <<< "$1").o"
}
export -f compile
printf '%s\n' src/{core,io,platform}/*.cpp "tools/fuzz/$target.cpp" | nice xargs -P 4 -I{} bash -c 'compile {}'
clang++ -fsanitize=fuzzer,address,undefined build/fuzz/objects/{src,"tools-fuzz-$target"}*.o -lz -ldl \
  -o "$out/fuzz"
nice "$out/fuzz" -max_total_time="${2:-600}" -max_len=4096 -rss_limit_mb=1000 -artifact_prefix="$out/" \
  "$out/corpus" "tools/fuzz/seeds/$target"
