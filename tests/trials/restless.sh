#!/usr/bin/env bash
# A user who tries everything at random: on an empty file, a family, a read-only file, and a family in which somebody
# is his own ancestor. Nothing crashes or hangs, and the check finds nothing afterwards.
#
# By hand: restless.sh [SEED [MOVES [KIND ...]]]. FAMILY names a GEDCOM file in place of the made-up family, KEEP a
# folder for the files and the moves.
set -eu
here=$(cd "$(dirname "$0")" && pwd)
. "$here/../../tools/world"
seed=${1:-1} moves=${2:-600} kinds=("${@:3}")
[ ${#kinds[@]} -gt 0 ] || kinds=(empty family read_only loop)
own=${KEEP:-$(mktemp -d)}; [ -n "${KEEP:-}" ] || trap 'rm -rf "$own"' EXIT

# He opens no other program: the desktop knows of none, a browser neither.
mkdir -p "$own/bin"
printf '#!/bin/sh\n' > "$own/bin/xdg-open"; chmod +x "$own/bin/xdg-open"
export PATH=$own/bin:$PATH XDG_DATA_DIRS=$own/none

play() { printf '%s\n' "$@" > steps; "$here/../../tools/drive" steps "$file" > played 2>&1; }
fail() { echo "$kind, seed $seed: $1"; head -n 60 played | cut -c1-200; echo ...; tail -n 40 played; exit 1; }

for kind in "${kinds[@]}"; do
    folder=$own/$kind-$seed; rm -rf "$folder"; mkdir "$folder"; cd "$folder"
    case $kind in
        empty) printf '0 HEAD\n1 CHAR UTF-8\n0 @I1@ INDI\n0 TRLR\n' ;;
        loop) printf '0 HEAD\n1 CHAR UTF-8\n'
              for n in 1 2 3; do printf '0 @I%s@ INDI\n1 NAME Ring%s /Berg/\n1 SEX M\n1 BIRT\n2 DATE 18%s0\n' $n $n $n; done
              for n in 1 2 3; do printf '0 @F%s@ FAM\n1 HUSB @I%s@\n1 CHIL @I%s@\n' $n $n $((n % 3 + 1)); done
              printf '0 TRLR\n' ;;
        *) if [ -n "${FAMILY:-}" ]; then cat "$FAMILY"; else python3 "$here/gedcom.py" make 5.5.1 150; fi ;;
    esac > family.ged
    file=family.ged; play 'patience 60' 'click Save' 'answer OK' terminate || fail "the import failed"
    file=family.vkw
    [ $kind != read_only ] || { chmod a-w $file; cp $file before; }
    play 'patience 60' "run cp $folder/family.ged \$TESTS/../resources/bitmaps/VKWBmpMap.svg ~" \
        "run printf '{\\rtf1 Some \\b notes}' > ~/notes.rtf" "restless $seed $moves" terminate || fail "the program failed"
    [ $kind != read_only ] || cmp $file before || fail "a read-only file has changed"
    play terminate || fail "it doesn't open again"  # when he merged last, it says so as it opens
    [ $kind = read_only ] || play 'patience 20' 'key Ctrl+Shift+F6' 'click Start' 'expect "No errors"' ||
        fail "the file is damaged"
done
