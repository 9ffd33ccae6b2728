#pragma once
// The outline descendant tree: a row for each descendant and spouse, each generation indented further. Its
// pages are those of a table report.

void Outline_EnterView();
