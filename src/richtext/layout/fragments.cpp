/*
 * Places the text of one line as fragments, each with one format and one direction, listed from
 * left to right as they are seen. DirectionRuns cuts the text by direction, NextFragment cuts
 * further by format, small capitals and blanks, and AddText sets the order and the widths. Place
 * joins these stretches with the tabs, then aligns or stretches the line, and mirrors it last if
 * the paragraph runs from the right. Rich_OffsetX finds places inside the finished fragments.
 */
#include "richtext/layout/fragments.h"

#include <algorithm>

#include "platform/base/text/direction.h"

namespace {

bool BeginsPiece(const RichMark& mark) { return mark.kind == MarkKind::Name || mark.kind == MarkKind::Piece; }
bool EndsPiece(const RichMark& mark) {
    return mark.kind == MarkKind::NameEnd || mark.kind == MarkKind::PieceEnd;
}

// What the program writes is put together from pieces, and runs from left to right whatever they are.
bool RunsFromRight(const RichParagraph& paragraph) {
    return std::ranges::none_of(paragraph.marks, BeginsPiece) && Text_RunsFromRight(paragraph.text);
}

// As Text_DirectionRuns, with the paragraph's pieces.
std::vector<DirectionRun> DirectionRuns(const RichParagraph& paragraph, std::size_t begin, std::size_t end,
                                        bool from_right) {
    std::vector<DirectionRun> runs = Text_DirectionRuns(paragraph.text, begin, end, from_right);
    // Without marks, or when all of the line runs from left to right anyway, the pieces need not
    // be looked at.
    if (paragraph.marks.empty() || (runs.size() == 1 && !runs[0].from_right)) return runs;
    constexpr std::size_t around = 200;  // enough to tell how the line's edges run
    const std::size_t from = begin - std::min(begin, around),
                      to = std::min(end + around, paragraph.text.size());
    // A second text with signs where pieces begin and end. `places` leads from it back to the
    // paragraph: for "ab" as one piece it holds 0, 0, 1, 2, 2.
    std::u16string text;
    std::vector<std::size_t> places;  // in the paragraph, of each character
    std::size_t first = 0, last = 0;
    auto mark = std::ranges::lower_bound(paragraph.marks, from, {}, &RichMark::at);
    // Goes on to `to` itself, so that marks at the end are taken and a run's end has an entry in
    // `places`, too.
    for (std::size_t at = from; at <= to; ++at) {
        for (; mark != paragraph.marks.end() && mark->at <= at; ++mark) {
            if (!BeginsPiece(*mark) && !EndsPiece(*mark)) continue;
            text += BeginsPiece(*mark) ? TextPieceBegin : TextPieceEnd;
            places.push_back(at);
        }
        // Follows the signs for marks at this place, so those at the line's begin stand before
        // `first` and those at its end before `last`.
        if (at == begin) first = text.size();
        if (at == end) last = text.size();
        if (at < to) text += paragraph.text[at];
        places.push_back(at);
    }
    runs = Text_DirectionRuns(text, first, last, from_right);
    for (DirectionRun& run : runs) run = {places[run.begin], places[run.end], run.from_right};
    return runs;
}

// Good for one call of Place, which moves the fragments out.
class LinePlacer {
  public:
    LinePlacer(RichMetrics& metrics, const RichParagraph& paragraph, const RichLine& line)
        : metrics_(metrics),
          paragraph_(paragraph),
          line_(line),
          from_right_(RunsFromRight(paragraph)),
          x_(line.left) {}

    std::vector<Fragment> Place() {
        const ParaFormat& format = metrics_.doc().para_formats[paragraph_.format];
        const ParaAlign align = format.align;
        // The last line and a line that ends in a line break keep their natural width.
        const bool justified =
            align == ParaAlign::Justified && !line_.last && paragraph_.text[line_.end] != kRichLineBreak;
        std::size_t at = line_.begin;
        for (const TabJump& tab : line_.tabs) {
            // Blanks before a tab need not stand apart, because only the text behind the last tab
            // is stretched.
            AddText(at, tab.at, false);
            fragments_.push_back(
                {tab.at, tab.at + 1, FormatAt(tab.at), x_, tab.to - x_, false, false, tab.dots});
            x_ = tab.to;
            at = tab.at + 1;
        }
        const std::size_t behind_tabs = fragments_.size();
        AddText(at, line_.end, justified);
        // An empty line still gets a fragment without width, so that a caret finds its place
        // there.
        if (fragments_.empty()) fragments_.push_back({at, at, FormatAt(at), x_});

        // A line that is too wide is not pulled to the left.
        const int spare = std::max(line_.right - x_, 0);
        if (justified) Spread(spare, behind_tabs);
        // Spread has already used up the space of a justified line. A right-aligned one from the
        // right needs no shift, as Mirror brings it to the right edge.
        const int shift = align == ParaAlign::Center                  ? spare / 2
                          : align == ParaAlign::Right && !from_right_ ? spare
                                                                      : 0;
        for (Fragment& fragment : fragments_) fragment.x += shift;
        // The right indent is added again to get the width of the whole column, so that the
        // indents change sides.
        if (from_right_) Mirror(line_.right + format.right_indent);
        return std::move(fragments_);
    }

  private:
    std::uint32_t FormatAt(std::size_t at) const { return paragraph_.runs[paragraph_.RunAt(at)].format; }

    Fragment NextFragment(std::size_t begin, std::size_t limit, bool blanks_apart) const {
        const std::u16string& text = paragraph_.text;
        const RichRun& run = paragraph_.runs[paragraph_.RunAt(begin)];
        const CharFormat& format = metrics_.doc().char_formats[run.format];
        Fragment fragment{begin, begin + 1, run.format};
        fragment.small_capitals = Rich_IsSmallCapital(format, text[begin]);
        // An object is a fragment by itself, and so is a blank where blanks stand apart, even if
        // its neighbours share its format.
        if (format.object.number >= 0 || (blanks_apart && text[begin] == u' ')) return fragment;
        limit = std::min<std::size_t>(limit, run.end);
        while (fragment.end < limit && !(blanks_apart && text[fragment.end] == u' ') &&
               Rich_IsSmallCapital(format, text[fragment.end]) == fragment.small_capitals)
            ++fragment.end;
        return fragment;
    }

    void AddText(std::size_t begin, std::size_t end, bool blanks_apart) {
        const std::size_t first = fragments_.size();
        for (const DirectionRun& run : DirectionRuns(paragraph_, begin, end, from_right_)) {
            const std::size_t first_of_run = fragments_.size();
            for (std::size_t at = run.begin; at < run.end; at = fragments_.back().end) {
                fragments_.push_back(NextFragment(at, run.end, blanks_apart || run.from_right));
                fragments_.back().right_to_left = run.from_right;
            }
            // Fragments were cut in the text's order; within a run from the right the last one is
            // seen first.
            if (run.from_right) std::reverse(fragments_.begin() + first_of_run, fragments_.end());
        }
        // In a paragraph from the right x_ counts from the right edge until Mirror, so the whole
        // stretch is turned round here and Mirror turns it back.
        if (from_right_) std::reverse(fragments_.begin() + first, fragments_.end());
        for (std::size_t i = first; i < fragments_.size(); ++i) {
            fragments_[i].x = x_;
            x_ += fragments_[i].width = metrics_.Width(paragraph_, fragments_[i].begin, fragments_[i].end);
        }
    }

    // A paragraph from right to left is placed as seen in a mirror, so its indents and tabs count from the
    // right, too.
    void Mirror(int column_width) {
        // In a column 1000 wide, a fragment at 100 with width 200 goes to 700.
        for (Fragment& fragment : fragments_) fragment.x = column_width - fragment.x - fragment.width;
        std::ranges::reverse(fragments_);
    }

    void Spread(int spare, std::size_t first) {
        // Relies on AddText having set blanks apart, so that a fragment beginning with a blank is
        // nothing but that blank.
        const auto is_blank = [&](const Fragment& f) { return paragraph_.text[f.begin] == u' '; };
        int blanks = static_cast<int>(std::count_if(fragments_.begin() + first, fragments_.end(), is_blank));
        int shift = 0;
        for (std::size_t i = first; i < fragments_.size(); ++i) {
            fragments_[i].x += shift;
            if (!is_blank(fragments_[i])) continue;
            // Sharing out what is left each time loses nothing to rounding: 10 over three blanks
            // gives 3, 3 and 4. Without a blank this line is never reached.
            const int share = (spare - shift) / blanks--;
            fragments_[i].width += share;
            shift += share;
        }
    }

    RichMetrics& metrics_;
    const RichParagraph& paragraph_;
    const RichLine& line_;
    const bool from_right_;
    std::vector<Fragment> fragments_;
    // Where the next fragment goes.
    int x_;
};

}  // namespace

std::vector<Fragment> Rich_PlaceLine(RichMetrics& metrics, const RichParagraph& paragraph,
                                     const RichLine& line) {
    return LinePlacer(metrics, paragraph, line).Place();
}

int Rich_OffsetX(RichMetrics& metrics, const RichParagraph& paragraph, const Fragment& fragment,
                 std::size_t offset) {
    // At the end the fragment's own width counts, since it includes what a tab or Spread has given
    // it.
    const int before =
        offset >= fragment.end ? fragment.width : metrics.Width(paragraph, fragment.begin, offset);
    // For a fragment at 100 with width 60 and 20 before the offset, this gives 120, or 140 from
    // right to left.
    return fragment.x + (fragment.right_to_left ? fragment.width - before : before);
}
