#!/usr/bin/env bash
# Whatever happens to an open family file, in whatever state it is: all that was entered is there at the next start.
exec "$(dirname "$0")/../../tools/world" python3 "$(dirname "$0")/nothing_lost.py" "$@"
