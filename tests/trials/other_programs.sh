#!/usr/bin/env bash
# Some thousand people from other programs, in both versions of GEDCOM that are in use: read, looked through, written,
# read again and written again. Nobody changes on the way.
set -eu
here=$(cd "$(dirname "$0")" && pwd)
. "$here/../../tools/world"
own=$(mktemp -d); trap 'rm -rf "$own"' EXIT

for version in 5.5.1 7.0; do
    folder=$own/$version; mkdir "$folder"; cd "$folder"
    python3 "$here/gedcom.py" make $version 3000 > theirs.ged
    cat > steps <<END
patience 30
click Save
answer OK
answer Yes
expect "Log $folder/theirs.log"
expect "Line "
expect "_UID"
key Esc

# By typing the name, then up and down the family.
key F2
type quist, e
key Enter
expect #130 = Ebba Quist
expect #101 = Olof Dahl
key F4
expect #101 = Nils Quist
expect #170 = Ebba Quist
key F6
expect #130 = Ebba Quist
key F6
expect #130 = Ida Dahl
key F4
expect #130 = Ebba Quist

menu File > Copy/Export Family File
choose #1136 "GEDCOM Files (*.ged)"
file $folder/ours.ged
answer OK
menu File > Open Family File
file $folder/ours.ged
click Save
answer OK
answer OK
menu File > Copy/Export Family File
choose #1136 "GEDCOM Files (*.ged)"
file $folder/again.ged
answer OK
menu File > Exit
END
    "$here/../../tools/drive" steps theirs.ged
    python3 "$here/gedcom.py" compare theirs.ged ours.ged
    diff <(grep -v '^1 FILE\|^2 TIME\|^1 DATE' ours.ged) <(grep -v '^1 FILE\|^2 TIME\|^1 DATE' again.ged)
done
