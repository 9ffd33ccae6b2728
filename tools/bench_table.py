#!/usr/bin/env python3
"""Prints what was asked of the program beside what was measured.

bench_table.py TARGETS RESULT...    RESULT: what a benchmark wrote with --benchmark_out_format=json

The machine decides how long something takes, so a limit that is missed is a reason to look, not an error.
"""
import json
import sys

IN_MS = {"ns": 1e-6, "us": 1e-3, "ms": 1.0, "s": 1e3}

measured = {}  # benchmark, or benchmark@counter
for path in sys.argv[2:]:
    with open(path, encoding="utf-8") as result:
        for run in json.loads(result.read() or '{"benchmarks": []}')["benchmarks"]:  # a filter may leave none
            if "cpu_time" in run:
                measured[run["name"]] = run["cpu_time"] * IN_MS[run["time_unit"]]
            measured.update({f"{run['name']}@{key}": value for key, value in run.items() if isinstance(value, float)})


def show(value):
    return f"{value:,.0f}" if value >= 100 else f"{value:.3g}"


print(f"{'':64}{'asked':>14}{'measured':>14}   (times: of the processor)")
with open(sys.argv[1], encoding="utf-8") as targets:
    for line in targets:
        if line.startswith("#") or not line.strip():
            continue
        name, limit, unit, what = line.rstrip("\n").split("\t")
        at_least = limit.startswith(">")
        limit = float(limit.lstrip(">"))
        value = measured.get(name)
        if unit == "MB/s" and value is not None:
            value /= 1e6
        missed = value is not None and (value < limit if at_least else value > limit)
        asked = f"{'> ' if at_least else ''}{show(limit)} {unit}"
        told = "not run" if value is None else f"{show(value)} {unit}"
        print(f"{what:64}{asked:>14}{told:>14}{'   missed' if missed else ''}")
