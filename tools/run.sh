#!/usr/bin/env bash
# What `make run` starts once everything is built: renders the recording IN, or a tune that the host
# program makes itself, into the WAV file OUT, and leaves a picture of the editor in build/.
set -euo pipefail
cd "$(dirname "$(readlink -f "$0")")/.."
# Names with blanks need quotes, in which the shell leaves "~" as it is.
for name in IN OUT; do
  [[ ${!name:-} != \~/* ]] || declare "$name=$HOME/${!name:2}"
done
# The plug-in keeps its files apart from those of an installed one.
export XDG_DATA_HOME=$PWD/build/data
tools/install.sh data

# What the plug-in did is only heard beside the untouched sound.
if [ -z "${IN:-}" ]; then
  build/release/host --vst3 --set "Bypass=1" --in tune --out build/YCorvane-untouched.wav
fi

# A firm bass, a wide middle and lively highs.
settings=(
  --set "Bass - Widening=0.1"
  --set "Low-mid - Widening=0.5"
  --set "High-mid - Widening=0.55"
  --set "High-mid - Delay width=0.3"
  --set "High - Widening=0.5"
  --set "High - Exciter=0.4"
)
build/release/host --in "${IN:-tune}" --out "${OUT:-build/YCorvane.wav}" "${settings[@]}"
# With the editor open the sound plays as slowly as one hears it, so a few seconds must do. Without the user's
# display, the host program makes one of its own, and no window pops up.
env -u DISPLAY build/release/host --vst3 --in "${IN:-tune}" --seconds 4 --editor build/YCorvane.png \
  "${settings[@]}"
