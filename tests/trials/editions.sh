#!/usr/bin/env bash
# The other editions start, and a copy of the program from which parts were left out has no way to them.
set -eu
here=$(cd "$(dirname "$0")" && pwd)
. "$here/../../tools/world"
own=$(mktemp -d)
trap 'rm -rf "$own"' EXIT

play() {  # edition; the script comes on standard input
    export XDG_CONFIG_HOME=$own/$1
    mkdir -p "$XDG_CONFIG_HOME/vinekeep"
    printf '[Vinekeep]\nVKWVERSION=%s\n' "$1" > "$XDG_CONFIG_HOME/vinekeep/VKW.INI"
    cat > "$own/script"
    "$here/../../tools/drive" "$own/script"
}

for viewer in VIEWER VIEWER2 ARCHIVE; do
    play $viewer <<'END'
expect "My Family.vkw"
menu Help > About Loreshelf Viewer
expect "never on the disc"
click OK
END
done

play VINESLEUTH <<'END'
key Enter
expect "My Family.vkx - Vinesleuth"
run printf '0 HEAD\n1 CHAR UTF-8\n0 @I1@ INDI\n1 NAME Ben /Jones/\n1 SEX M\n0 TRLR\n' > "$HOME/jones.ged"
menu File > Import
file ~/jones.ged
file jones
answer OK
answer OK
expect "jones.vkx - Vinesleuth"
END

cp -r "$here/../../resources" "$own/resources"
sed -i -E 's/^(1573[678][^\t]*)\t0/\1\t1/' "$own"/resources/texts/user/*.tsv
VINEKEEP_RESOURCES=$own/resources play MAIN <<'END'
key Enter
menu File
expect "Backup Family File"
expect not "Contribute"
key Esc
menu View
expect "Timeline"
expect not "Genealogy Report"
expect not "Map"
END
