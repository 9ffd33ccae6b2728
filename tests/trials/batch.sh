#!/usr/bin/env bash
# The batch processor as its operator runs it: a week's post through all stages, to the files of a CD.
# PICTURES names a folder for pictures of its dialogs.
set -eu
here=$(cd "$(dirname "$0")" && pwd)
. "$here/../../tools/world"
program=${VINEKEEP_PROGRAM:-$here/../../build/tools/driven}
own=$(mktemp -d)
trap 'rm -rf "$own"' EXIT
export XDG_CONFIG_HOME=$own/config
root=$own/root post=$own/post pictures=${PICTURES:-$own}
cd "$own"

fail() { echo "line ${BASH_LINENO[-2]}: $*"; exit 1; }
has() { grep -qaF -- "$2" "$1" || { cat "$1"; fail "no \"$2\" in $1"; }; }
same() { [ "$1" = "$2" ] || fail "\"$1\", not \"$2\""; }
names() { ls "$1" | xargs; }
make() { python3 "$here/batch_post.py" "$@"; }
ends() {  # exit code, command
    local wanted=$1 code=0; shift
    "$@" > said 2>&1 || code=$?
    [ $code = "$wanted" ] || { cat said; fail "ended with $code, not $wanted"; }
}
alone() { env -u DISPLAY -u WAYLAND_DISPLAY -u QT_QPA_PLATFORM "$program" --batch "$@"; }
play() {  # exit code, stage and switches; the script comes on standard input
    local wanted=$1; shift
    cat > script
    ends "$wanted" "$here/../../tools/drive" script --batch "$@"
}
# The program is killed before a file or folder gets a name that ends so. What Enter presses at the next start leads
# to the same CD. tests/rpx/week/killed_test.cpp kills at every write.
killed_at() {  # the name, stage and switches; the script comes on standard input
    local name=$1; shift
    { echo "run echo 'name $name kill -9 \$PPID' > $BAD_DISK"; cat; } |
        LD_LIBRARY_PATH=$(dirname "$program")/../tests LD_PRELOAD=bad_disk.so play 137 "$@"
}
export BAD_DISK=$own/orders
refused=90

# ---- before anything is set up ----
ends $refused alone
for stage in LOAD IN MUNGE INDEX RPXALL CMVCONV; do has said "  $stage "; done
ends $refused alone SKELTREEOUT
play $refused LOAD <<END
expect scripts/batch-setup
answer OK
END

# ---- one file, without a display ----
mkdir "one file"
make family Berg > "one file/the bergs.ged"
ends 0 alone RPXALL "-INFILE:one file/the bergs.ged" -LOG:run.log -quick
has said "Ignored: -quick"
same "$(names "one file")" "30.CMV 40.CMV 50.CMV BADWORDS.TXT BOGONS.TXT OUT.INI the bergs.ged"
has "one file/OUT.INI" "ID=0"
has run.log "Finished Munge Stage"
cp "one file/40.CMV" "one file/50.CMV" .
echo damaged > "one file/bad.vkw"
ends 24 alone RPXALL "-INFILE:one file/bad.vkw"
has "one file/OUT.INI" "bad.vkw: FILE_BAD"
same "$(names "one file")" "OUT.INI bad.vkw the bergs.ged"

# A damaged file isn't published as if it were whole, a book keeps nobody off, and a folder takes one run at a time.
make family Moor large > moor.ged
ends 0 alone RPXALL -INFILE:moor.ged -OUTDIR:moor
ends 0 alone CMVCONV moor/50.CMV
head -c $(($(stat -c %s moor/50.vkw) * 7 / 10)) moor/50.vkw > half.vkw
ends 25 alone RPXALL -INFILE:half.vkw -OUTDIR:moor
has moor/OUT.INI "The end of the file is missing; Data lost by damage: "
same "$(names moor)" "50.vkw OUT.INI"
cat > script <<END
patience 40
answer OK
menu Books > New Book
type The Moors
key Enter
expect "Outline for The Moors"
terminate
END
ends 0 "$here/../../tools/drive" script moor/50.vkw
exec 9> moor/.vinekeep-run
flock 9
ends $refused alone RPXALL -INFILE:moor/50.vkw
has said "Another run is using the folder"
exec 9>&-
ends 0 alone RPXALL -INFILE:moor/50.vkw

# ---- LOAD ----
printf '12,1234567,Zorn,62701\n' > customers.csv
"$here/../../scripts/batch-setup" "$root" customers.csv > /dev/null
mkdir -p "$post"/{a,b,e,f,g,h}.sub
make family Zorn | tee "$post/a.sub/copy.ged" > "$post/a.sub/Zorn.GED"
echo '||3/4/2020||Zorn|Sue||||Springfield|il|62701|USA||217 555 0100' > "$post/a.sub/submitter.inf"
ends 0 alone CMVCONV 40.CMV
mv 40.vkw "$post/b.sub/old.vkw"
make backup 50.CMV "$post/c.sub/berg.fbc"
make backup 50.CMV "$post"/{d3,d1,d2}.sub/berg.fbc
echo damaged > "$post/e.sub/mine.vkw"
echo PK > "$post/f.sub/all.zip"
make family Deer bogus > "$post/g.sub/deer.ged"
cp half.vkw "$post/h.sub/half.vkw"
play 0 LOAD -folders "-source:$post" <<END
patience 40
click Start
expect Type the number of the mailing
answer OK
type 12
picture $pictures/stack.png
looks batch_dialog_stack
click Start
expect Zipped files on disk
picture $pictures/rejects.png
looks batch_dialog_rejects
answer OK
expect Submissions 00000001 to 00000007 were taken in
picture $pictures/load.png
answer OK
click Exit
END
same "$(names "$post")" '00000101.L2$ 00000201.L3$ 00000301.L4$ 00000401.L5$ 00000402.M6$ 00000403.M7$ 00000500.L5$ 00000601.L7$ 00000701.L8$ f.sub'
same "$(names "$root/held")" "00000005.dat 00000005.vkw 00000007.chk"
for private in incoming/00000001.dat originals/00000000/00000001.ged loaded/00000000/00000001.vkw Load.log; do
    same "$(stat -c %a "$root/$private")" 600
done
has "$root/incoming/00000007.dat" "STATUS:             O"
for line in "CITY:               Springfield" 0000000012 "Duplicate: copy.ged"; do has "$root/incoming/00000001.dat" "$line"; done

# The counter is set back, and the program is killed when a volume gets its id.
mkdir -p more/a.sub
make family Late > more/a.sub/late.ged
printf 00000002 > "$root/SEQUENCE.DAT"
play 32 LOAD -folders -source:more <<END
patience 40
click Unsolicited
click Start
expect a submission number that is in use
answer OK
answer OK
END
test -f "$root/loaded/00000000/00000002.vkw"
printf 00000008 > "$root/SEQUENCE.DAT"
killed_at 'L9$' LOAD -folders -source:more <<END
patience 40
click Unsolicited
click Start
END
play 0 LOAD -folders -source:more <<END
expect "00000008 - 00000008 may be bad"
key Enter
key Enter
key Enter
click Exit
END
has "$root/held/00000008.ged" Late
same "$(ls more)" a.sub

# ---- IN ----
{
    cat <<END
patience 40
expect #133 = IL
expect #136 = (217) 555-0100
expect 217 555 0100
click Unsolicited
expect not 12
click #112
type 12
run echo He has called >> $root/originals/00000000/00000001.inf
expect not He has called
click Reload
expect He has called
click #145
type first
key Tab
type second
key Tab
type third
key Tab
type fourth
click Exit Program
answer No
click #101
type 7654321
picture $pictures/entry.png
looks batch_dialog_entry
click Done - Go To Next Submission
expect The street is missing
answer Yes
type 1 Qzxsecret Street
key Enter
expect id is not in the map of mailing 12
answer No
type 1234567
key Enter
expect Submissions 00000001 to 00000001
answer OK
END
    printf '%s\n' "expect 00000002" "click Skip Verification" "click #1"
} | killed_at 'I3$' IN -folders "-source:$post"
{
    cat <<END
patience 40
expect "RPXIn was not properly terminated"
key Enter
picture $pictures/daily.png
grey Overwrite
key Enter
expect Submissions 00000002 to 00000002
key Enter
END
    for n in 3 4 5 6 7; do printf '%s\n' "expect 0000000$n" "click Skip Verification" "click #1" "answer OK"; done
    printf '%s\n' "expect No submissions are waiting" "answer OK"
} | play 0 IN -folders "-source:$post"
same "$(python3 -c 'import csv, sys; print(*(len(row) for row in csv.reader(open(sys.argv[1]))))' "$root"/loaded/qa*.txt)" "51 51 51 51 51 51 51"
for columns in '"0000000012","1234567","ZOR62701"' '"1 Qzxsecret Street","","Springfield","IL","62701","USA"' \
    '"first","second","third","fourth"'; do
    has "$root"/loaded/qa*.txt "$columns"
done
same "$(ls "$post" | grep -c '\.I')" 7

# ---- MUNGE ----
munge_steps() {  # those in the options dialog and after it
    cat <<END
patience 40
type 7
picture $pictures/number.png
click Start
file $own/trees.lst
$1
END
}
munge() { munge_steps "$2" | play "$1" MUNGE; }  # exit code, steps
ls "$root"/loaded/00000000/*.vkw > trees.lst
munge 0 "looks batch_dialog_options
click Preliminary Run Defaults
picture $pictures/options.png
looks batch_dialog_preliminary
answer OK
expect Processing took
answer OK
expect The tree has too few individuals
answer OK
expect Processed: 5
picture $pictures/status.png
click OK"
for finding in bullshit '"Bambi" is a fictional' '"Grey Mare" has an animal' '"Eva Lind" was too young'; do
    has "$root/cd/bogn0007.txt" "$finding"
done
has "$root/cd/bogntrig.txt" "WHAT A LOAD OF BULLSHIT."
has "$root/cd/munge0007.log" "status forbids its use"
same "$(names "$root/cd")|$(names "$root/version30")" "bogn0007.txt bogntrig.txt munge0007.log|"

grep 6.vkw trees.lst > last && mv last trees.lst
munge 0 "click Bogon Rejection
answer OK
answer No
expect Processing took
answer OK
expect looks like an animal pedigree
answer OK
click OK"
same "$(names "$root/working")|$(names "$root/version30")" "|"

ls "$root"/loaded/00000000/*.vkw > trees.lst
munge_steps "$(printf 'key Enter\n%.0s' 1 2 3 4 5)" | killed_at /00000003.vkw MUNGE
for outcome in "Processed: 3" "Skipped: 5"; do
    munge 0 "$(printf 'key Enter\n%.0s' 1 2 3 4 5)
expect Processing took
answer OK
answer OK
expect $outcome
click OK"
done
for problem in "name can't be standardized (a" "note was shortened to make room for the facts (Max Long)"; do
    has "$root/cd/munge0007.log" "$problem"
done
same "$(xargs < "$root/cd/done0007.txt" | tr -d '\r')" "00000001 00000002 00000003 00000004 00000006"
has "$root/cd/stndchng.txt" 'became Name "Zorn, Otto", Title (such as Dr.) "Dr."'

# ---- INDEX ----
echo 6 > "$root/cd/remove.lst"
killed_at 0002.CMV INDEX <<END
patience 40
type 10000
click Start
expect Type a CD number from 1 to 9999
answer OK
key Ctrl+A
type 7
click Start
END
has "$root/cd/index0007.log" "The tree is left off the CD"
play 0 INDEX <<END
type 7
key Enter
expect Indexing took
key Enter
END
same "$(cut -f1,3 "$root/cd/cont0007.txt" | xargs)" "1 2 2 3 3 4 4 1"
has "$root/cd/cont0007.txt" "Zorn, Lind (IL) 1"
has "$root/cd/indx0007.txt" "$(printf 'Zorn\tAnn\t7\t0004\t4\tPrivate')"

# ---- what is published ----
mkdir published
cp "$root"/cd/{cont,indx,file}0007.txt published
for folder in cd version29 version30; do
    for container in "$root/$folder"/*.CMV; do
        copy=published/$folder-${container##*/}
        cp "$container" "$copy"
        ends 0 alone CMVCONV "$copy"
    done
done
same "$(ls published/*.vkw | wc -l)" 12
for word in zxsecret Deer; do
    if cat published/*.{txt,vkw} | tr -d '\0' | grep -qa $word; then fail "$word is published"; fi
done
ends 12 alone CMVCONV "$copy"
head -c 1000 "$copy" > cut.CMV
ends 127 alone CMVCONV cut.CMV
test ! -e cut.vkw
