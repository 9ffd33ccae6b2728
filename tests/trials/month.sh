#!/usr/bin/env bash
# A month of a genealogist: he imports, types, merges, mends, draws and makes a book of it all. Whatever is done to the
# file afterwards, the check finds nothing and the book prints to the same text. The private copy tells nothing of the
# living.
#
# By hand: KEEP names a folder for the files.
set -eu
here=$(cd "$(dirname "$0")" && pwd)
. "$here/../../tools/world"
own=${KEEP:-$(mktemp -d)}; [ -n "${KEEP:-}" ] || trap 'rm -rf "$own"' EXIT
cd "$own"

play() {  # file; the steps come on standard input
    { echo 'patience 40'; cat; echo terminate; } > steps
    "$here/../../tools/drive" steps "$1"
}
check() { printf '%s\n' 'key Ctrl+Shift+F6' 'click Start' 'expect "No errors"' 'click OK'; }
print_book() {  # name of the PDF file
    printf '%s\n' 'menu View > Books' 'key Ctrl+P' 'click "Print to File"' 'answer OK' "file $own/$1.pdf" \
        'expect "Outline for"' "run cd $own && pdftotext -layout $1.pdf && pdfimages -list $1.pdf | grep -c ' image ' >> $1.txt"
}
same_book() { check; print_book "$1"; echo "run cd $own && diff book.txt $1.txt"; }
go_to() { printf '%s\n' 'key F2' "type $1" 'key Enter'; }
add() { printf '%s\n' "choose #1101 \"$1\"" 'click #1001'; }

person() {  # key, name, sex, year and place of birth, year of death, more lines
    printf '0 @%s@ INDI\n1 NAME %s\n1 SEX %s\n1 BIRT\n2 DATE %s\n2 PLAC %s\n' "${@:1:5}"
    [ -z "$6" ] || printf '1 DEAT\n2 DATE %s\n' "$6"
    printf '%b' "${7:-}"
}
family() {  # husband, wife, children
    printf '0 @F%s@ FAM\n1 HUSB @%s@\n1 WIFE @%s@\n' "$1" "$1" "$2"
    printf '1 CHIL @%s@\n' "${@:3}"
}
{
    printf '0 HEAD\n1 CHAR UTF-8\n'
    person Stray 'Nobody /Stray/' M 1700 'Oslo, Norway' 1750
    person Otto 'Otto /Berg/' M 1860 'Boston, Massachusetts' 1930
    person Olga 'Olga /Åhl/' F 1862 'Chicago, Illinois' 1940
    person Adam 'Adam /Berg/' M 1890 'Denver, Colorado' 1970
    person Eva 'Dr. Eva /Lind/' F 1895 'Seattle, Washington' 1980
    person Karl 'Karl /Berg/' M 1930 'Austin, Texas' 2005
    person Ida 'Ida /Moe/' F 1945 'Miami, Florida' 2010
    person Liv 'Liv /Berg/' F 1980 'Tucson, Arizona' '' '1 OCCU Secret agent\n1 NOTE A secret note.\n'
    family Otto Olga Adam; family Adam Eva Karl; family Karl Ida Liv
    printf '0 TRLR\n'
} > berg.ged
{
    printf '0 HEAD\n1 CHAR UTF-8\n'
    person Otto 'Otto /Berg/' M 1860 'Boston, Massachusetts' 1930 '1 OCCU Miller\n'
    person Nils 'Nils /Berg/' M 1830 'Portland, Maine' 1900
    person Sara 'Sara /Dvořák/' F 1835 'Albany, New York' 1910
    family Nils Sara Otto
    printf '0 TRLR\n'
} > cousin.ged
HOME=$own "$here/../pictures/samples/make"

# ---- the first week: facts, a source, a note, photos, a to-do ----
play berg.ged <<END
click Save
answer OK
answer OK
$(go_to 'berg, liv')
menu View > Scrapbook
menu Picture > Insert Picture from File
file $own/photo.png
click OK
key Ctrl+M
type A secret smile
answer OK
menu View > Family Page
$(go_to 'berg, adam')
click #112
key Ctrl+S
type Parish Register
click OK
click #106
type Occupation
key Enter
type 1920
key Enter
type Smithy
key Enter
click #905
type He shod every horse in the valley.
key Ctrl+T
type Ask about the secret of the smithy
click OK
menu View > Scrapbook
menu Picture > Insert Picture from File
file $own/turned.jpg
click OK
key Ctrl+M
type The old mill
answer OK
menu View > Family Page
END

# ---- the second: the cousin's file, errors, a tree to frame ----
play berg.vkw <<END
menu File > Append/Merge Family File
file $own/cousin.ged
answer OK
answer OK
click #105
answer OK
click #1003
answer No
answer Merge
answer OK
answer Done
answer OK
answer OK
menu Edit > Find Error
answer OK
expect "may include a title"
click AutoFix
click "Find next"
expect "No more errors"
answer OK
$(go_to 'berg, karl')
menu View > Ancestor Tree > Standard
drag "Nils Berg" to "Nils Berg" at 200,150
menu View > Family Page
answer Yes
click Save
END

# ---- the third: the book ----
play berg.vkw <<END
$(go_to 'berg, adam')
menu Books > New Book
type The Bergs
key Enter
$(add 'Table of Contents')
$(add Index)
$(add 'Text Item')
click Preface
answer OK
$(add 'Ancestor Tree of Adam Berg')
$(add 'Descendant Tree of Adam Berg')
$(add 'Ancestor Fan of Adam Berg')
$(add 'Genealogy Report')
answer OK
$(add 'Family Group Sheet')
$(add Map)
menu Books > Book Properties
click #1013
answer OK
double Preface
key Ctrl+End
key Enter
type It began at the mill.
key Enter
menu Picture > Insert From Scrapbook
answer OK
click #209
answer OK
close
menu View > Family Page
# The picture is turned later. It stays in the text.
menu View > Scrapbook
menu Picture > Edit Picture
answer No
click #1104
click OK
menu View > Family Page
$(go_to 'stray')
menu People > Delete Individual
answer Yes
$(check)
$(print_book book)
END
for text in 'It began at the mill' 'The old mill' 'shod every horse' 'Smithy' 'Parish Register' 'Dvořák' 'Tucson'; do
    grep -q "$text" book.txt || { echo "the book lacks: $text"; exit 1; }
done

# ---- the fourth: looking after the file ----
play berg.vkw <<END
menu View > Family Page
key Ctrl+Alt+C
$(same_book compacted)
menu File > Backup Family File
answer OK
answer OK
menu File > Restore From Backup
file $own/berg.fbc
file $own/restored
expect "restored.vkw"
$(same_book restored)
menu View > Family Page
menu File > Copy/Export Family File
file $own/copy
menu File > Open Family File
file $own/copy.vkw
expect "copy.vkw"
$(same_book copy)
menu View > Family Page
menu Books > Saved Views
click Open
expect "Nils Berg"
menu View > Family Page
menu File > New Family File
file $own/joined
menu File > Append/Merge Family File
file $own/copy.vkw
answer OK
click #105
answer OK
answer OK
click #1004
$(check)
$(print_book joined)
END
# From the report on, facts name the file that they came from.
diff -w <(sed '/Generation 1/q' book.txt) <(sed '/Generation 1/q' joined.txt)

# The book's starting page becomes 0.
python3 - <<'END'
import struct
whole = open('restored.vkw', 'rb').read()
numbers = struct.pack('<4I', 4, 0, 2, 2)  # Roman front matter of one page, and one item behind the title page
assert b'\1\0\0\0' + numbers in whole
open('damaged.vkw', 'wb').write(whole.replace(b'\1\0\0\0' + numbers, bytes(4) + numbers))
END
play damaged.vkw <<END
key Ctrl+Shift+F11
click Start
expect "Try to fix them?"
answer Yes
expect "Everything is repaired."
answer OK
click OK
$(same_book repaired)
END

play copy.vkw <<END
menu File > Preferences > Privatize
click "Privatize information"
answer OK
answer OK
$(check)
$(print_book private | sed '1a answer OK')
run cp $own/copy.vkp $own/private.vkp
END
grep -q 'The old mill' private.txt
tr -d '\0' < private.vkp | grep -aq 'shod every horse'
if { cat private.txt; tr -d '\0' < private.vkp; } | grep -aio -e 'secret.......' -e Tucson; then echo "the private copy tells this"; exit 1; fi
