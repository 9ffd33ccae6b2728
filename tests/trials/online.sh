#!/usr/bin/env bash
# The user and the web service: a real server on loopback, and stand-ins for two browsers.
set -eu
here=$(cd "$(dirname "$0")" && pwd)
. "$here/../../tools/world"
own=$(mktemp -d)
trap 'rm -rf "$own"' EXIT

export no_proxy=127.0.0.1 OWN=$own KEPT=$own/kept XDG_DATA_HOME=$own/data XDG_CONFIG_HOME=$own/config
mkdir -p "$KEPT" "$XDG_DATA_HOME/applications" "$XDG_CONFIG_HOME/vinekeep" "$own/my tools"
# It ends with its standard input, which this script holds.
coproc SERVER { /usr/bin/python3 "$here/../servers/web_server.py" "$KEPT"; }
read -r port <&"${SERVER[0]}"
export HOST=http://127.0.0.1:$port

for browser in Usual Other; do
    printf '#!/bin/sh\necho "%s $1" >> "%s/opened"\n' $browser "$own" > "$own/$browser"
    printf '[Desktop Entry]\nType=Application\nName=%s Browser\nExec=%s %%u\n' $browser "$own/$browser" \
        > "$XDG_DATA_HOME/applications/$browser.desktop"
done
printf '[Default Applications]\nx-scheme-handler/https=Usual.desktop\nx-scheme-handler/http=Usual.desktop
[Added Associations]\nx-scheme-handler/https=Usual.desktop;Other.desktop;\n' > "$XDG_CONFIG_HOME/mimeapps.list"
printf '#!/bin/sh\ncp "$1" "%s/handed.ged" && echo "$1" > "%s/handed"\n' "$own" "$own" > "$own/my tools/count people"
# soon COMMAND: until it succeeds, for what another program does.
printf '#!/bin/sh\nfor n in $(seq 200); do sh -c "$1" && exit; sleep 0.1; done; exit 1\n' > "$own/soon"
chmod +x "$own"/{Usual,Other,soon} "$own/my tools/count people"

cat > "$XDG_CONFIG_HOME/vinekeep/VKW.INI" <<END
[Menus]
1=Mine||32
2=Count People|$own/my tools/count people|88
3=Secrets|file:///etc/passwd|64
[QNS]
ServerName=127.0.0.1
ServerPort=$port
END

play() {  # the script comes on standard input
    sed "s|@HOST|$HOST|g" > "$own/script"
    "$here/../../tools/drive" "$own/script"
}

play <<'END'
patience 30
key Enter
type Al Day
key Tab
type 1900
key Tab
menu View > Publishing Center
click "Create Your Home Page"
expect "Browser Setup"
answer OK
menu View > Family Page
grey Internet > Contribute to Commonvine

# Without a host, Go Online asks for one.
menu Internet > Go Online
type ftp://example.org
click Continue
expect "the address of a web service"
answer OK
type @HOST
click Continue
expect "Desktop's default browser"
choose #14 "Other Browser"
click Continue
expect "has set up Other Browser"
answer OK
menu Internet > Go Online
run "$OWN/soon" 'grep -qx "Other $HOST/" "$OWN/opened"'

# Each item shows its own page.
run rm "$OWN/opened"
menu Internet > Contact a Contributor
menu Internet > Find a Person on the Web
menu Internet > Order Archive Discs
menu Internet > Write to a Relative
menu Internet > Write to an Agency
menu Internet > Online Library
menu Internet > Technical Support
run "$OWN/soon" 'test "$(sed "s|Other $HOST||" "$OWN/opened" | sort | xargs)" = "/contact /discs /find /letters/agency /letters/relative /library /support"'

menu Internet > Mine > Secrets
expect "was not opened"
answer OK
menu Internet > Mine > Count People
run "$OWN/soon" 'test -s "$OWN/handed" && ! test -e "$(cat "$OWN/handed")"' && grep -q 'Al /Day/' "$OWN/handed.ged"

menu File > Contribute to Commonvine
click Online
answer No
run ! test -e "$KEPT/1"

menu Internet > Contribute to Commonvine
answer Yes
expect "will be sent to @HOST. Living people are not hidden."
type Ann
key Tab 2
type Lee
key Tab
type 1 Elm Street
key Tab 2
type Salem
key Tab
type Oregon
key Tab
type 97301
click OK
expect "has accepted it"
answer OK
run grep -qx CMV "$KEPT/1/FILE_TYPE" && cp "$KEPT/1/uploaded_file" ~/Documents/sent.fbc

# People, a chart and a report from their own views; each offers the contribution afterwards.
menu Internet > Publish People on Home Page
click OK
expect "The people that you chose (1)"
click Publish
answer OK
expect "also like to contribute"
answer No
run grep -q 'Al /Day/' "$KEPT/2/uploaded_file"
menu View > Hourglass Tree > Standard
menu File > Publish on Home Page
expect "The people of this tree"
click Publish
answer OK
answer No
run grep -qx VOVAV "$KEPT/3/FILE_TYPE" && grep -q 'Al Day' "$KEPT/3/title"
menu View > Genealogy Report
run echo 500 > "$KEPT/status"
menu Internet > Publish Report on Home Page
click Publish
expect "status 500"
answer OK
expect not "also like to contribute"
run rm "$KEPT/status" && grep -qx RTF "$KEPT/4/FILE_TYPE"

# The wizards, by keys and by mouse.
menu View > Publishing Center
run wc -l < "$OWN/opened" > "$OWN/before"
click "Create Your Home Page"
key Esc
run sleep 1; wc -l < "$OWN/opened" | cmp - "$OWN/before"
menu View > Family Page
menu View > Publishing Center
key Tab
expect "on a page of your own"
key Enter
expect "People on your home page: 1"
key Enter
expect "Hide the facts of living people"
key Enter
expect "will be sent to @HOST"
expect "keep only their names"
key Enter
answer OK
run grep -qx HP "$KEPT/5/FILE_TYPE" && "$OWN/soon" 'grep -qx "Other $HOST/home-pages/mine" "$OWN/opened"'
click "Add Reports and Trees"
choose #101 "Ancestor Tree of Al Day"
click Send
answer OK
run grep -qx VOVAV "$KEPT/6/FILE_TYPE" && grep -q 'Al Day' "$KEPT/6/title"
click "Add Reports and Trees"
choose #101 "Medical Information"
expect "This report will be sent"
click Send
answer OK
run grep -qx MEDICALREP "$KEPT/7/FILE_TYPE" && ! test -e "$KEPT/8"

# A book.
click "Create a Book"
type Our Story
click OK
menu Internet > Publish Book on Home Page
expect "will be sent to @HOST"
answer OK
answer Yes
answer Yes
# Cancel in the contributor's dialog ends the contribution alone.
answer Yes
answer Yes
click Cancel
expect "has accepted it"
answer OK
run grep -qx BOOK "$KEPT/8/FILE_TYPE"

# A picture.
run cd ~/Documents && $TESTS/pictures/samples/make
menu View > Family Page
menu View > Scrapbook
menu Picture > Insert Picture from File
file turned.jpg
click OK
menu Internet > Publish Picture on Home Page
expect "will be sent to @HOST"
type Åsa 教会
click OK
answer OK
run grep -qx PIC "$KEPT/9/FILE_TYPE" && grep -qx 'Åsa 教会' "$KEPT/9/title"

# A saved view is sent with its own settings.
menu View > Ancestor Tree > Standard
menu File > Save View As
type Forebears
key Enter
menu Contents > Title & Footnote
click "Custom title"
click #1004
key Ctrl+A
type The Day Clan
answer OK
menu File > Save View
menu View > Publishing Center
click "Add Reports and Trees"
choose #101 "Forebears*"
click Send
answer OK
run grep -qx VOVAV "$KEPT/10/FILE_TYPE" && grep -q 'The Day Clan' "$KEPT/10/title"

# The other spots.
click "Visit the Home Pages"
run "$OWN/soon" 'grep -qx "Other $HOST/home-pages" "$OWN/opened"'
click "Update Your Home Page"
expect "Step 1 of 3"
click Cancel
click "Add a Picture"
click Cancel
click "Open a Book"
expect "Our Story"
click Cancel
click "Publish a Book"
click OK
expect "whole family file"
answer Cancel
# With the contribution both go as one.
menu Internet > Publish Book on Home Page
answer OK
answer Yes
answer Yes
expect "will be sent to @HOST"
click OK
expect "has accepted it"
answer OK
run grep -qx BOOKCMV "$KEPT/11/FILE_TYPE"
menu View > Family Page

menu File > Restore From Backup
file sent.fbc
file Received
expect "Received.vkw - Vinekeep"
expect "Al Day"

# A match leads to the page on which its disc is sold.
run made_up_report ~/Documents/found.vkw
menu File > Open Family File
file found.vkw
answer Yes
right "Marriage index"
click "Order This Disc"
run "$OWN/soon" 'grep -qx "Other $HOST/discs/order?disc=20" "$OWN/opened"'

# The web server waits for a question that the name search never asks. Stop leaves the report on the screen.
menu Edit > Update Source List
stop
expect "Marriage index"

# The 25th start offers to go online. A browser that is gone leaves the default one.
run sed -i 's/^Launch=.*/Launch=24/; s/^BrowserPath=.*/BrowserPath=gone.desktop/' "$XDG_CONFIG_HOME/vinekeep/VKW.INI"
menu File > Exit
restart
patience 30
click #2004
click Go Online Now!
run "$OWN/soon" 'grep -qx "Usual $HOST/" "$OWN/opened"' && grep -qx Show=0 "$XDG_CONFIG_HOME/vinekeep/VKW.INI"
END
