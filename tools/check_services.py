#!/usr/bin/env python3
"""Names the services that nobody fills in, and those that nobody uses: tools/check_services.py ROOT

A service (src/viewkit/view/view_services.h) that stayed empty does nothing, without a word.
"""
import re
import sys
from pathlib import Path

DECLARATION = re.compile(r"^ +Service<[^;]*>\s+(\w+);", re.MULTILINE)


def main(root):
    sources = {path: path.read_text() for path in Path(root, "src").rglob("*") if path.suffix in (".cpp", ".h")}
    everything = "\n".join(sources.values())
    faults = []
    for path, text in sources.items():
        for name in DECLARATION.findall(text):
            filled_in = len(re.findall(rf"[.>]{name} =(?!=)", everything))
            if not filled_in:
                faults.append(f"{path}: nobody fills in {name}")
            if len(re.findall(rf"[.>]{name}\b", everything)) == filled_in:
                faults.append(f"{path}: nobody uses {name}")
    return "\n".join(faults) or 0


if __name__ == "__main__":
    sys.exit(main(sys.argv[1]))
