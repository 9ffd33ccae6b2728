#!/usr/bin/env bash
# The program where `cmake --install` puts it shows the texts that were installed with it. Without them it says so.
set -eu
here=$(cd "$(dirname "$0")" && pwd)
. "$here/../../tools/world"
own=$(mktemp -d); trap 'rm -rf "$own"' EXIT
driven=${VINEKEEP_PROGRAM:-$here/../../build/tools/driven}

cmake --install "$(dirname "$driven")/.." --prefix "$own" > /dev/null
desktop-file-validate "$own/share/applications/vinekeep.desktop"
sed -i 's/Welcome! Please/Installed! Please/' "$own/share/vinekeep/dialogs/VKWDLGOPENNEW95.dialog"
cp "$driven" "$own/bin"
printf '# with the welcome\nexpect "Installed!"\nclick "New Family File"\nkey Enter\ntype First Person\nkey Tab\n' > "$own/script"
VINEKEEP_PROGRAM=$own/bin/driven "$here/../../tools/drive" "$own/script"

code=0
VINEKEEP_RESOURCES=$own/nowhere "$own/bin/vinekeep" 2> "$own/said" || code=$?
grep -q "can't start.*$own/nowhere" "$own/said" && [ $code = 89 ] || { cat "$own/said"; echo "ended with $code"; exit 1; }
