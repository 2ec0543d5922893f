#!/usr/bin/env bash
# Feeds one reader with ever stranger input: run.sh xml|packed|archive [SECONDS]
# Needs the packages of "tools/setup.sh build fuzz". What breaks the reader is left in build/fuzz; make it a small case in the tests.
set -euo pipefail
cd "$(dirname "$(readlink -f "$0")")/../.."
target=$1
build=build/fuzz
out=$build/$target
mkdir -p "$out/corpus"

cmake -S . -B $build -G Ninja -DCMAKE_CXX_COMPILER=clang++ -DCMAKE_C_COMPILER=clang \
  -DCMAKE_BUILD_TYPE=RelWithDebInfo -DYCORVANE_SANITIZE=fuzzer-no-link,address,undefined > /dev/null
nice cmake --build $build --target library
clang++ -std=c++20 -O1 -g -fsanitize=fuzzer,address,undefined -Isrc "tools/fuzz/$target.cpp" \
  $build/lib{library,values,io_{net,crypto,xml,files},core,text,platform}.a -lz -lnettle -lgmp -ldl -o "$out/fuzz"
nice "$out/fuzz" -max_total_time="${2:-600}" -max_len=4096 -rss_limit_mb=1000 -artifact_prefix="$out/" \
  "$out/corpus" "tools/fuzz/seeds/$target"
