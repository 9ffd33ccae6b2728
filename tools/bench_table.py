#!/usr/bin/env python3
"""Prints what was asked of the program beside what was measured.

bench_table.py TARGETS RESULT...    RESULT: what a benchmark wrote with --benchmark_out_format=json

The machine decides how long something takes, so a limit that is missed is a reason to look, not an error.
"""
import json
import sys

IN_MS = {"ns": 1e-6, "us": 1e-3, "ms": 1.0, "s": 1e3}

measured = {}
for path in sys.argv[2:]:
    with open(path, encoding="utf-8") as result:
        for run in json.load(result)["benchmarks"]:
            if "cpu_time" in run:
                measured[run["name"]] = run["cpu_time"] * IN_MS[run["time_unit"]]


def show(value):
    return f"{value:,.0f}" if value >= 100 else f"{value:.3g}"


print(f"{'':58}{'asked':>10}{'measured':>12}   ms of processor time")
with open(sys.argv[1], encoding="utf-8") as targets:
    for line in targets:
        if line.startswith("#") or not line.strip():
            continue
        name, limit, unit, what = line.rstrip("\n").split("\t")
        limit = float(limit) * IN_MS[unit]
        value = measured.get(name)
        told = "not run" if value is None else show(value)
        print(f"{what:58}{show(limit):>10}{told:>12}{'   missed' if value and value > limit else ''}")
