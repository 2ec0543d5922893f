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
# The next start adds these to the user's own presets and deletes the file. They are handed over once, or what
# the user has deleted of them would come back each time. A copy tells which ones the user has had; who installed
# before there was one has had them all.
presets=YCorvanepresets.xml
had=$data/Kestova/Data/$presets
if [ ! -e "$data/Kestova/$presets" ] || { [ -e "$had" ] && ! cmp -s "data/$presets" "$had"; }; then
  copy "$data" "data/$presets"
fi
copy "$data/Kestova/Data" "data/$presets"
[ "${1:-}" != data ] || exit 0

# Ardour plays projects without a plug-in that is younger than what it knows of it, until the user has it look for
# new ones. So a library gets the time of the one that it replaces.
for folder in ~/.vst ~/.vst3/YCorvane.vst3/Contents/x86_64-linux; do
  library=$folder/YCorvane.so
  install -D -m 644 build/release/YCorvane.so "$library.new"
  [ ! -e "$library" ] || touch -r "$library" "$library.new"
  mv "$library.new" "$library"
done
echo "YCorvane is in $HOME/.vst and $HOME/.vst3; let your host look for new plug-ins."
