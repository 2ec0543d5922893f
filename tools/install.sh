#!/usr/bin/env bash
# Puts the plug-in where hosts look for it, and its skins, help texts and presets where the plug-in looks
# for them. `install.sh data` does only the second.
set -euo pipefail
shopt -s nullglob
cd "$(dirname "$(readlink -f "$0")")/.."
data=${XDG_DATA_HOME:-$HOME/.local/share}

# `install` replaces a file rather than writing into it, so a host that runs the old library lives on.
copy() {
  local folder=$1
  shift
  [ $# -eq 0 ] || install -D -m 644 -t "$folder" "$@"
}

copy "$data/Kestova/Data/DocEffects" data/DocEffects/*.txt
copy "$data/Kestova/YTexturedStyles" build/release/data/Kestova/YTexturedStyles/*.yrf
# The next start adds these to the user's own presets and deletes the file.
copy "$data" data/*presets.xml
[ "${1:-}" != data ] || exit 0

copy ~/.vst build/release/YCorvane.so
copy ~/.vst3/YCorvane.vst3/Contents/x86_64-linux build/release/YCorvane.so
echo "YCorvane is in ~/.vst and ~/.vst3; let your host look for new plug-ins."
