#!/usr/bin/env bash
# Full disks, missing rights, a file opened twice: each gives a sentence that helps, and nothing is lost.
set -eu
here=$(cd "$(dirname "$0")" && pwd)
. "$here/../../tools/world"
# The administrator may do everything, so somebody else plays.
if [ "$(id -u)" = 0 ]; then
    setpriv --reuid 12345 --regid 12345 --clear-groups test -x "${VINEKEEP_PROGRAM:-$here}" || exit 77
    unset VINEKEEP_DRIVE_PICTURE
    exec setpriv --reuid 12345 --regid 12345 --clear-groups "$0" "$@"
fi
own=$(mktemp -d); trap 'chmod -R u+w "$own"; rm -rf "$own"' EXIT
cd "$own"
play() {  # what is tried, then the steps
    echo "$1"
    cat > steps
    "$here/../../tools/drive" steps
}
# It ends with a pause, in which the last step is saved: else the machine's speed decides whether the trouble meets it.
begin='key Enter
type First Person
key Tab
type 1 Mar 1800
key Tab
run sleep 0.4'
file='$HOME/Documents/My Family.vkw'

play "The disk is full while somebody types and chooses titles. When there is room again, all is saved." <<END
$begin
click #130
run prlimit --pid \$PPID --fsize=1:
type Second Spouse
key Tab
expect "The drive is full"
answer OK
menu File > Preferences > Titles
click #7000
key Ctrl+A
type Herr
click OK
expect "The drive is full"
answer Cancel
click #141
type 2
run prlimit --pid \$PPID --fsize=unlimited:
type " Mar 1805"
close
restart
expect #112 = March 1, 1800
expect #130 = Second Spouse
expect #141 = March 2, 1805
menu File > Preferences > Titles
expect #7000 = Herr
END

play "The disk is full when the window is closed." <<END
$begin
run prlimit --pid \$PPID --fsize=1:
click #130
type Second Spouse
close
expect "The drive is full"
answer Cancel
expect "can't be saved right now"
answer No
expect #130 = Second Spouse
run prlimit --pid \$PPID --fsize=unlimited:
close
restart
expect #130 = Second Spouse
END

play "The disk is full at the end, and nothing is left to save: nobody is asked." <<END
$begin
click #130
type Second Spouse
key Tab
run sleep 0.4
run prlimit --pid \$PPID --fsize=1:
menu File > Exit
restart
expect "everything up to the last save"
answer OK
expect #130 = Second Spouse
END

play "The first family file is to lie where the user may not write." <<END
run mkdir -p ~/Documents && chmod 500 ~/Documents
key Enter
expect "that you may write to it"
answer OK
run chmod 700 ~/Documents
key Enter
expect "My Family.vkw - Vinekeep"
END

play "The folder's rights are taken away in the middle, then the file's." <<END
$begin
run chmod 500 \$HOME/Documents
click #130
type Second Spouse
close
expect "that you may write to the folder"
answer OK
restart
expect #130 = Second Spouse
run chmod 700 \$HOME/Documents; chmod 400 "$file"
menu File > Exit
restart
expect "can only be read"
answer OK
expect #130 = Second Spouse
run chmod 000 "$file"
menu File > Exit
restart
expect "You don't have permission"
run chmod 600 "$file"
answer Cancel
expect "backup"
answer Cancel
answer Cancel
menu File > Exit
restart
expect #130 = Second Spouse
menu File > Exit
END

play "Another program puts an older copy in the file's place while the user rests; then somebody deletes the new one, too." <<END
$begin
run cp "$file" older
click #130
type Second Spouse
key Tab
run sleep 0.4
run mv older "$file"
expect "from now on"
answer OK
expect "My Family 2"
key Ctrl+Z
expect not "Second"
key Ctrl+Z
run rm "\$HOME/Documents/My Family 2.vkw"
click #141
type 1 May 1825
key Tab
close
restart
expect #112 = March 1, 1800
expect #130 = Second Spouse
expect #141 = May 1, 1825
END

# So many that not all of them are read at the start.
many='run { echo 0 HEAD; for n in $(seq 2000); do printf "0 @I%d@ INDI\n1 NAME P%d /Name%d/\n" $n $n $n; done; echo 0 TRLR; } > ~/many.ged
key Enter
menu File > Open Family File
file ~/many.ged
click Save
answer OK
answer OK
menu File > Exit
restart'

export BAD_DISK=$own/orders
export LD_LIBRARY_PATH=$(dirname "${VINEKEEP_PROGRAM:-$here/../../build/tools/driven}")/../tests  # LD_PRELOAD takes no blanks
LD_PRELOAD=bad_disk.so play "The drive doesn't answer for a moment: an entry stays in its field until it does." <<END
$many
click #130
type Second Spouse
run echo 'read 1' > \$BAD_DISK
key Tab
expect "can't be read"
answer Cancel
expect #130 = Second Spouse
key Tab
close
restart
answer OK
expect #130 = Second Spouse
END

LD_PRELOAD=bad_disk.so play "The drive stays full until the session ends: a chapter is saved on another one, and the next start tells." <<END
$begin
run mkdir ~/family
menu File > New Family File
run echo "full 1 \$HOME/family" > \$BAD_DISK
file ~/family/ours
expect "The drive is full"
run echo "full 1 /nowhere" > \$BAD_DISK
answer Retry
type Second Person
key Tab
menu Books > New Book
type The Persons
key Enter
double "Text Item"
answer OK
choose #1100 "Text Item"
click Edit
run echo "full 1 \$HOME/family" > \$BAD_DISK
type Once upon a time
run sleep 0.8
expect "The drive is full"
answer OK
type " there was"
terminate
restart
expect "couldn't be saved in its place"
answer OK
expect #101 = Second Person
menu Books > Open Book
answer OK
choose #1100 "Text Item"
click Edit
expect "Once upon a time there was"
END

LD_PRELOAD=bad_disk.so play "The drive fails for good while somebody looks around: the backup copy is offered." <<END
$many
run echo 'read 999' > \$BAD_DISK
key F2
type Name1777
key Enter
expect "can't be read"
answer Cancel
expect "There is a backup copy"
run echo 'read 0' > \$BAD_DISK
answer OK
click Save
expect "many 2.vkw"
END

play "The end of the file is missing: what is typed into the rest is there after the repair." <<END
$many
menu File > New Family File
file other
run rm ~/many.fbk; truncate -s \$((\$(stat -c %s ~/many.vkw) * 8 / 10)) ~/many.vkw
menu File > Open Family File
file ~/many.vkw
answer OK
answer Yes
click #130
type Second Spouse
key Tab
expect "a record that isn't there"
answer OK
expect "is damaged"
answer Yes
click Start
answer Yes
expect repaired
answer OK
click OK
expect #130 = Second Spouse
key F2
type Spouse
expect "Spouse, Second"
END

play "Somebody copies yesterday's file over the open one, in the middle of an entry." <<END
$begin
run cp "$file" yesterday
click #130
type Second Spouse
key Tab
type 1 Mar
run cp yesterday "$file"; sleep 3
type " 1805"
key Tab
expect "from now on"
answer OK
run cmp yesterday "$file"
close
restart
expect "My Family 2"
expect #130 = Second Spouse
expect #141 = March 1, 1805
END

play "Somebody keeps the file under another name, and puts a copy in its place." <<END
$begin
run mv "$file" "\$HOME/Documents/2026.vkw"; sleep 3; cp -p "\$HOME/Documents/2026.vkw" "$file"
click #130
type Second Spouse
close
restart
expect "My Family"
expect #130 = Second Spouse
menu File > Open Family File
file 2026.vkw
expect #101 = First Person
expect not "Second"
END

play "Somebody renames the folder while the file is open, then deletes it; the file can still be compacted." <<END
$begin
run mkdir \$HOME/Family; mv "$file" \$HOME/Family
click #130
type Second Spouse
key Tab
run sleep 0.4
run mv \$HOME/Family \$HOME/Ancestors
type 1 May 1805
close
restart
expect #141 = May 1, 1805
run test -f "\$HOME/Ancestors/My Family.vkw"; rm -r \$HOME/Ancestors
key Ctrl+Alt+C
expect "from now on"
answer OK
expect #130 = Second Spouse
menu File > Exit
restart
expect #141 = May 1, 1805
run test -f "$file"
END

cat > other_user <<END
expect "in use by another window or program"
answer OK
END
play "Somebody else opens the file, too; then other files shall take its place." <<END
$begin
click #130
type Half
run XDG_CONFIG_HOME= "$here/../../tools/drive" other_user "$file"
type way
menu File > New Family File
file My Family
expect "already there"
answer OK
key Esc
menu File > Copy/Export Family File
file My Family
expect "already there"
answer OK
key Esc
expect #130 = Halfway
menu File > Exit
restart
expect #130 = Halfway
END
