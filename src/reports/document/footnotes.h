#pragma once
// Citations as formatted text, with titles in italics.

#include <unordered_map>

#include "model/sources/citations.h"
#include "model/sources/sources.h"
#include "richtext/piece.h"

class Footnotes {
  public:
    // A footnote is one paragraph: `line_end` takes the place of the line ends in it.
    explicit Footnotes(const FamilyFile& file, char16_t line_end = kRichLineBreak)
        : file_(file), line_end_(line_end) {}

    RichPiece Of(Citation citation);
    const MasterSource& Source(RecordNo source);  // each is read once
    bool some_were_cut() const { return some_were_cut_; }

  private:
    const FamilyFile& file_;
    const char16_t line_end_;
    std::unordered_map<RecordNo, MasterSource> sources_;
    bool some_were_cut_ = false;
};
