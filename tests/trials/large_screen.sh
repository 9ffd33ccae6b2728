#!/usr/bin/env bash
# The scripts of the scripted user on a screen where everything is twice as large.
set -eu
here=$(cd "$(dirname "$0")" && pwd)
. "$here/../../tools/world"
export QT_SCALE_FACTOR=2
for script in keyboard page_of_notes relatives; do
    "$here/../../tools/drive" "$here/../drive/$script.drive"
done
