#!/usr/bin/env bash
# A note outlives a killed program without its page being left. A read-only file shows every page and stays as it is.
set -eu
here=$(cd "$(dirname "$0")" && pwd)
. "$here/../../tools/world"
own=$(mktemp -d); trap 'rm -rf "$own"' EXIT
cd "$own"
drive=$here/../../tools/drive

cat > begin <<END
key Enter
type Nikos Pappas
key Tab
type 1850
key Ctrl+S
type Parish Register
click OK
click #130
type Eleni Dimas
key Tab
menu File > Copy/Export Family File
file $own/family
menu File > Exit
END
"$drive" begin

# Nothing tells a script that the pause is over, so it copies the file until the note is in it: a copy is what a kill
# leaves behind.
cat > typing <<END
click #106
click #905
type Καλημέρα κόσμε
run (for i in \$(seq 300); do sleep 0.2; cp $own/family.vkw $own/killed.vkw; python3 -c "import sys; sys.exit('κόσμε'.encode('utf-16-le') not in open('$own/killed.vkw', 'rb').read())" && break; done; sleep 1; cp $own/family.vkw $own/killed.vkw; kill -KILL \$PPID) > /dev/null 2>&1 &
patience 90
expect the end, which the kill comes before
END
"$drive" typing family.vkw > /dev/null 2>&1 || true
cat > next <<END
expect "not closed properly"
answer OK
click #106
click #905
expect #1000 = Καλημέρα κόσμε
menu File > Exit
END
"$drive" next killed.vkw

chmod a-w killed.vkw
cp killed.vkw before
cat > looking <<END
expect can only be read
answer OK
click #112
key Ctrl+S
expect #1011 = Parish Register
grey Delete
click Edit Master Source
click OK
click OK
click #106
expect #1002 = 1850
click #1002
type 9
key Ctrl+S
expect #1011 = Parish Register
click Cancel
click #902
type x
expect #1085 = ""
click #903
click #904
click #905
type x
expect #1000 = Καλημέρα κόσμε
grey File > Import Text File
grey Edit > Edit Master Sources
menu View > Family Page
menu Edit > Find and Replace
type κόσμε
key Enter
expect Notes of Nikos Pappas
grey Replace All
click Close
grey Edit > Find Error
click #161
click #905
menu File > Exit
END
"$drive" looking killed.vkw
cmp before killed.vkw
