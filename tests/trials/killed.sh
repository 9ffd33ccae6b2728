#!/usr/bin/env bash
# The program is killed while people are typed in and saved, again and again. At the next start the file opens, and all
# that was typed is there, but for the last step. What the killed program had in its folder of temporary files is gone.
set -eu
here=$(cd "$(dirname "$0")" && pwd)
. "$here/../../tools/world"
own=$(mktemp -d); trap 'rm -rf "$own"' EXIT
cd "$own"
mkdir tmp; export TMPDIR=$own/tmp
program=${VINEKEEP_PROGRAM:-$here/../../build/tools/driven}
rounds=${1:-15} people=60
RANDOM=${2:-$$}
echo "seed ${2:-$$}"

# Its process number, for the kill.
cat > killable <<END
#!/bin/sh
echo \$\$ > "$own/pid"
exec "$program" "\$@"
END
chmod +x killable

printf 'key Enter\ntype First Person\nkey Tab\nmenu File > Copy/Export Family File\nfile %s/family\nmenu File > Exit\n' "$own" > begin
"$here/../../tools/drive" begin

fail() { echo "round $round, killed after $delay s, $told people typed: $*"; exit 1; }

for ((round = 1; round <= rounds; round++)); do
    for ((i = 1; i <= people; i++)); do
        printf 'menu People > Add Unrelated Individual\ntype R%dP%d Doe\nkey Tab\ntype 3 Mar 18%02d\nkey Tab\ntree\n' $round $i $i
    done > typing
    rm -f pid; : > typed
    VINEKEEP_PROGRAM=$own/killable "$here/../../tools/drive" typing family.vkw > typed 2> errors & driver=$!
    until [ -s typed ]; do sleep 0.01; done  # the first one is there
    delay=0.$(printf %03d $((RANDOM % 1000)))
    sleep "$delay"
    kill -KILL "$(cat pid)" 2> /dev/null || true
    wait $driver 2> /dev/null || true
    told=$(grep -c '^VKWClassGeneric' typed)

    # The next start says what happened.
    cat > next <<END
expect "not closed properly"
answer OK
menu File > Copy/Export Family File
choose #1136 "GEDCOM Files (*.ged)"
file $own/all$round.ged
answer OK
menu File > Exit
END
    "$here/../../tools/drive" next family.vkw || fail "the file doesn't open"
    ! compgen -G "$TMPDIR/vinekeep-run-*" || fail "temporary files are left"
    for ((before = 1; before <= round; before++)); do
        found=$(grep -c "^1 NAME R${before}P[0-9]* /Doe/" all$round.ged || true)
        [ $before = $round ] || [ "$found" = "$(cat count$before)" ] || fail "of round $before are left $found"
    done
    echo "after $delay s: $told typed, $found saved"
    echo "$found" > count$round
    [ "$found" -ge $((told - 1)) ] || fail "in the file are $found"
    dates=$(grep -A9 "^1 NAME R${round}P" all$round.ged | grep -c '^2 DATE 3 MAR 18' || true)
    [ "$dates" -ge $((found - 1)) ] || fail "$found in the file, but $dates births"
done
echo "$rounds times, $(grep -c '^1 NAME' all$rounds.ged) people"

# Another program wrote over the file while the disk was full. When there is room again, all is saved before a message
# tells of it, which may stand there for hours.
cp family.vkw yesterday
cat > typing <<END
menu People > Add Unrelated Individual
type Anna Late
key Tab
run sleep 0.5
run prlimit --pid \$PPID --fsize=1:; prlimit --fsize=unlimited cp yesterday family.vkw; sleep 3
menu People > Add Unrelated Individual
type Berta Late
key Tab
run prlimit --pid \$PPID --fsize=unlimited:; sleep 1
answer Retry
expect "from now on"
run kill -KILL \$PPID
END
"$here/../../tools/drive" typing family.vkw 2>&1 | cat > typed || true
late=$("$(dirname "$program")/family_names" "family 2.vkw" | grep -c ' Late$' || true)
[ "$late" = 2 ] || { cat typed; echo "of two people typed before a message are left $late"; exit 1; }
