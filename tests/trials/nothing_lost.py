"""An open family file in each state meets each event. Afterwards all that was entered stands in the file that the next
start opens, or in one that the user was told of.

nothing_lost.py                 plays the whole table and prints it
nothing_lost.py STATE EVENT [N] one pair, with what the user reads; in the middle of a write, the N-th one
"""
import concurrent.futures
import configparser
import os
import pathlib
import re
import shutil
import subprocess
import sys
import tempfile
import time

HERE = pathlib.Path(__file__).resolve().parent
PROGRAM = pathlib.Path(os.environ.get("VINEKEEP_PROGRAM") or HERE / "../../build/tools/driven").resolve()
BUILD = PROGRAM.parent.parent

# In the file is First Person. How the user gets to the state, and who must be there in the end. Where the steps have
# a place for an event, it comes in the middle of a write to the disk, else after them.
ENTERED = "click #130\ntype Second Spouse\nkey Tab\nrun sleep 0.4\n"
ONE, BOTH = {"First Person"}, {"First Person", "Second Spouse"}
CHAPTER = "Once upon a time"  # in a book
NO_FILE = "key Enter\n"  # the program is started without one
DAMAGED = (NO_FILE + "menu File > Open Family File\nfile {folder}/family.vkw\nanswer OK\n"
           'expect "There is a backup copy"\nanswer Cancel\nexpect "open what is left"\nanswer Yes\n')
STATES = {
    "created": (NO_FILE + "menu File > New Family File\nfile {folder}/family\ntype First Person\nkey Tab\n" + ENTERED,
                BOTH),
    "looked at": ("", ONE),
    "typed into": ("click #130\ntype Second Spouse\n", BOTH),
    "saved for undo": (ENTERED, BOTH),
    "undone, redone": (ENTERED + "key Ctrl+Z 2\n", BOTH),
    "dialog open": (ENTERED + "key F2\n", BOTH),
    "long job": (ENTERED + "menu Edit > Find and Replace\ntype Person\nkey Tab\ntype Parson\n{event}"
                 'click "Replace All"\nanswer OK\n', {"First Parson", "Second Spouse"}),
    "replacing": (ENTERED + "menu Edit > Find and Replace\ntype s\nkey Tab\ntype x\nclick #1006\n"
                  'click Find\nclick Replace\nanswer OK\nexpect Firxt\n', {"Firxt Person", "Second Spouse"}),
    "append under review": ("run printf '0 HEAD\\n0 @A@ INDI\\n1 NAME First /Person/\\n0 @B@ INDI\\n1 NAME Third "
                            "/Person/\\n0 TRLR\\n' > {folder}/other.ged\nmenu File > Append/Merge Family File\n"
                            "file {folder}/other.ged\nanswer OK\nanswer OK\nclick #105\nanswer OK\nclick #1003\n"
                            'answer No\nexpect "Stop merging"\n', {"First Person", "Third Person"}),
    "text of a book open": ("menu Books > New Book\ntype The Persons\nkey Enter\ndouble \"Text Item\"\nanswer OK\n"
                            f'double "Text Item"\ntype {CHAPTER}\nrun sleep 0.8\n', ONE | {CHAPTER}),
    "closing": (ENTERED + "{event}", BOTH),
    "damage seen": (DAMAGED + ENTERED, BOTH),
    "repaired": (DAMAGED + "key Ctrl+Alt+Shift+Left\nclick Start\nanswer Yes\nanswer No\n"
                 "expect repaired\nanswer OK\nclick OK\n" + ENTERED, BOTH),
    "converted": ('expect "brought up to date"\nanswer OK\n' + ENTERED, BOTH),
}

# What is done to the file before the program starts.
BEFORE = {
    "created": "rm family.*",
    "damage seen": "truncate -s -5000 family.vkw; cp family.vkw yesterday",
    "converted": "mv older family.vkw",
}
BEFORE["repaired"] = BEFORE["damage seen"]

# A command of the shell, or a step of the user. "yesterday" is the file as it was before.
EVENTS = {
    "command": "",
    "Undo": "key Ctrl+Z 2",
    # Of a job that lasts for certain: a slow disk copies the file before anything is merged.
    "Stop": ("run echo 'slow 300' > orders\nmenu People > Merge Duplicate Individuals\nanswer OK\nstop\n"
             "run echo 'slow 0' > orders"),
    "termination": "run kill -TERM $PPID",
    "kill": "run kill -KILL $PPID",
    "full disk": "run prlimit --pid $PPID --fsize=1:; (sleep 2; prlimit --pid $PPID --fsize=unlimited:) &",
    "replaced": "run cp yesterday new; mv new family.vkw",
    "deleted": "run rm family.vkw",
    "renamed": "run mv family.vkw kept.vkw",
    "overwritten": "run cp yesterday family.vkw",
    "cut short": "run truncate -s 100000 family.vkw",
}

# Before the user can begin another job.
CLOSE_DIALOGS = {"dialog open": "key Esc\n", "long job": "answer OK\nkey Esc\n", "replacing": "key Esc\n",
                 "append under review": 'click "Stop merging"\nanswer OK\nkey Esc\nanswer OK\nanswer OK\n',
                 "text of a book open": "close\nmenu View > Family Page\n"}
# Closing the program would answer that all of it shall be taken back.
KEEP = {"append under review": 'click "Stop merging"\n'}

# What stands in a field that the user hasn't left isn't entered yet, and a job that never ended has changed nothing.
UNLESS = {("typed into", "kill"): ONE, ("long job", "kill"): {"Second Spouse"},
          ("long job", "termination"): {"Second Spouse"}, ("text of a book open", "Undo"): ONE}
WRITES = range(1, 18, 4)  # the program is killed at each of these

PATIENCE = 60  # seconds for one play, which takes two or three on a quiet machine
END = time.monotonic() + 240  # of the whole table, before the test's own limit hides which pair it was


def play(folder, steps, *arguments, **more):
    """What the scripted user saw, and the program's result: None when it had to be ended."""
    (folder / "steps").write_text(steps)
    seconds = max(1, min(PATIENCE, int(END - time.monotonic())))
    environment = dict(os.environ, XDG_CONFIG_HOME=str(folder / "config"), BAD_DISK=str(folder / "orders"),
                       VINEKEEP_PROGRAM=str(PROGRAM), VINEKEEP_DRIVE_TIMEOUT=str(seconds), **more)
    began = time.monotonic()
    played = subprocess.run([HERE / "../../tools/drive", "steps", *arguments], cwd=folder, env=environment,
                            stdout=subprocess.PIPE, stderr=subprocess.STDOUT, text=True)
    return played.stdout, None if time.monotonic() - began >= seconds else played.returncode


def people(file):
    if not file.is_file():  # a message may name a folder
        return set()
    listed = subprocess.run([BUILD / "tools/family_names", file], stdout=subprocess.PIPE, text=True)
    texts = {CHAPTER} if CHAPTER.encode("utf-16le") in file.read_bytes() else set()
    return set(listed.stdout.splitlines()) | texts


def next_files(folder):
    """What the next start opens, and the backup copies that it will tell of."""
    settings = configparser.ConfigParser(strict=False)
    settings.read(folder / "config/vinekeep/VKW.INI")
    kept = [name for section in settings.values() for name in section.get("KeptBackup", "").split("\t") if name]
    return [folder / name for name in [settings.get("LastFile", "File", fallback="family.vkw"), *kept]]


def script(state, event, write):
    steps, _ = STATES[state]
    happens = EVENTS[event]
    if "{event}" in steps and event not in ("command", "Undo", "Stop"):  # the user can do nothing in a write
        command = happens.removeprefix("run ").replace("$PPID", "$(cat pid)")
        order = f"run echo $PPID > pid; echo 'write {write} {command}' > orders\n"
        return steps.replace("{event}", order) + "leave\n"
    if event == "Stop":
        steps += CLOSE_DIALOGS.get(state, "")
    if state == "long job" and event == "Undo":
        happens = ""  # it would take back what the table looks for
    keep = "" if event in ("Stop", "kill", "termination") else KEEP.get(state, "")
    return steps.replace("{event}", "") + happens + "\n" + keep + "leave\n"


def outcome(family, state, event, write=2):
    """Empty when all is well."""
    if time.monotonic() > END:
        return f"{state}, {event}: no time was left for it"
    with tempfile.TemporaryDirectory() as name:
        folder = pathlib.Path(name)
        for file in family.iterdir():
            shutil.copy(file, folder)
        subprocess.run(BEFORE.get(state, "true"), shell=True, cwd=folder, check=True)
        steps = script(state, event, write).replace("{folder}", name)
        # LD_PRELOAD itself takes no blanks.
        bad_disk = {"LD_PRELOAD": "bad_disk.so", "LD_LIBRARY_PATH": str(BUILD / "tests")}
        seen, result = play(folder, steps,
                            *([] if STATES[state][0].startswith(NO_FILE) else ["family.vkw"]),
                            **(bad_disk if "orders" in steps else {}))
        told = "\n".join(re.findall("^told: (.*)$", seen, re.M))
        expected = UNLESS.get((state, event), STATES[state][1])
        files = next_files(folder) + [file for file in folder.iterdir() if str(file) in told]
        if STATES[state][0].startswith(DAMAGED):
            files.append(folder / "family.fbk")  # which was offered before the damaged file was opened
        found = [people(file) for file in files]
        ended = result is not None and ("ended before" in seen or result in (0, 137))
        if ended and expected <= set().union(*found):
            return "" if len(sys.argv) < 3 else f"well\n{result} {told}"
        hung = "didn't end\n" if result is None else ""
        return f"{state}, {event}: {hung}{files} {found}\n{told}\n{seen[:300]}\n{seen[-700:]}"


def tell(*pair):
    """Says at once what is lost, whatever becomes of the other pairs."""
    lost = outcome(*pair)
    if lost:
        print(lost, flush=True)
    return lost


def main():
    with tempfile.TemporaryDirectory() as name:
        family = pathlib.Path(name) / "family"
        family.mkdir()
        play(family, "key Enter\ntype First Person\nkey Tab\nmenu File > Copy/Export Family File\n"
             f"file {family}/family\nmenu File > Copy/Export Family File\n"
             f'choose #1136 "Family Files, Format 29 (*.vkw)"\nfile {family}/older\nanswer OK\nleave\n')
        (family / "older.vkw").rename(family / "older")
        play(family, "leave\n", "family.vkw")  # makes the backup copy
        shutil.copy(family / "family.vkw", family / "yesterday")
        shutil.rmtree(family / "config")
        if len(sys.argv) >= 3:
            return print(outcome(family, *sys.argv[1:]))
        with concurrent.futures.ThreadPoolExecutor(os.cpu_count()) as pool:
            results = {(state, event): [pool.submit(tell, family, state, event, write) for write in
                                        (WRITES if event == "kill" and "{event}" in steps else [2])]
                       for state, (steps, _) in STATES.items() for event in EVENTS}
        lost = {pair: "\n".join(each.result() for each in all) for pair, all in results.items()}
        print(" " * 20, *EVENTS)
        for state in STATES:
            print(f"{state:20}", *(("LOST" if lost[state, event].strip() else "ok").center(len(event))
                                   for event in EVENTS))
        sys.exit(any(each.strip() for each in lost.values()))


main()
