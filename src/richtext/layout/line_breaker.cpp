/*
 * Breaks one line off a paragraph at a time. Rich_BreakLine builds a LineBreaker for one starting
 * offset, and its Break first takes words, then works out where the following line begins and how
 * high this one is. WordEnds hands out the words, and it and line_.end must move on together,
 * since each word is measured from line_.end to the end just handed out. Tabs aren't measured but
 * jump to a stop, which may need the width of the text behind them.
 */
#include "richtext/layout/line_breaker.h"

#include <algorithm>

#include "platform/base/text/line_ends.h"
#include "platform/base/text/locale.h"

namespace {

// A paragraph may be megabytes long, so its words are looked for in so many characters at a time.
constexpr std::size_t kWindow = 192;

// Behind the first character, with its accents.
std::size_t FirstCharacterEnd(std::u16string_view text) {
    // Starts at 1, so the result is never 0. A letter with one combining accent gives 2.
    std::size_t end = 1;
    while (end < text.size() && Text_CharacterStart(text, end) != end) ++end;
    return end;
}

// Where the words end, one after the other. A word begins with the blanks before it; a tab or a line break is
// a word of its own.
class WordEnds {
  public:
    WordEnds(std::u16string_view text, std::size_t begin) : text_(text), at_(begin) {}

    // Reads text_[at_], so callers check that text is left before they call.
    std::size_t Next() {
        if (IsStop(text_[at_])) return ++at_;
        while (next_ < ends_.size() && window_ + ends_[next_].length <= at_) ++next_;
        if (next_ == ends_.size()) ReadWindow();
        return at_ = window_ + ends_[next_].length;
    }

    static bool IsStop(char16_t c) { return c == u'\t' || c == kRichLineBreak; }

  private:
    void ReadWindow() {
        // The window begins where a word does, so a word at its edge is read whole by the next
        // window unless it is longer than a window itself.
        std::u16string_view window = text_.substr(at_, kWindow);
        window = window.substr(0, std::ranges::find_if(window, IsStop) - window.begin());
        window_ = at_;
        next_ = 0;
        ends_ = Text_LineEnds(window, u"-\uFFFC", u" ");
        // A short window ended at a stop or at the text's end, so what remains is a whole word. A
        // full one without an end is cut before the character at index 191, which may go on behind
        // the window; at least 1 keeps the words advancing.
        if (window.size() < kWindow)
            ends_.push_back({window.size()});
        else if (ends_.empty())
            ends_.push_back({std::max<std::size_t>(Text_CharacterStart(window, kWindow - 1), 1)});
    }

    std::u16string_view text_;
    std::size_t at_;
    std::size_t window_ = 0;
    std::vector<LineEnd> ends_;
    std::size_t next_ = 0;
};

class LineBreaker {
  public:
    LineBreaker(RichMetrics& metrics, const RichParagraph& paragraph, std::size_t begin, int column_width)
        : metrics_(metrics),
          paragraph_(paragraph),
          text_(paragraph.text),
          format_(metrics.doc().para_formats[paragraph.format]) {
        line_.begin = line_.end = begin;
        // Leaves room of at least 1 whatever the indents are: with a column of 1000 and a right
        // indent of 1200, right is 1 and left is 0.
        line_.right = std::clamp(column_width - format_.right_indent, 1, std::max(column_width, 1));
        line_.left =
            std::clamp(format_.left_indent + (begin == 0 ? format_.first_indent : 0), 0, line_.right - 1);
    }

    RichLine Break() {
        TakeWords();
        const bool is_broken = line_.end < text_.size() && text_[line_.end] == kRichLineBreak;
        // A line break is stepped over alone, and blanks behind it stay. Otherwise the blanks at
        // the end are skipped; if nothing else follows, the search gives npos and the text's size
        // is taken.
        line_.next =
            is_broken ? line_.end + 1 : std::min(text_.find_first_not_of(u' ', line_.end), text_.size());
        // A line break at the paragraph's very end isn't the last line: an empty one follows,
        // beginning at the text's size.
        line_.last = !is_broken && line_.next == text_.size();
        const FontExtent extent = metrics_.Extent(paragraph_, line_.begin, line_.end);
        line_.ascent = extent.ascent;
        // Spacing is in percent: 80 + 20 at 150 gives 150. The ascent isn't scaled, so the
        // additional room lies below the text.
        line_.height = std::max(1, (extent.ascent + extent.descent) * format_.line_spacing / 100);
        // Moves the result out, so Break works once for each object.
        return std::move(line_);
    }

  private:
    void TakeWords() {
        WordEnds words(text_, line_.begin);
        int x = line_.left;
        while (line_.end < text_.size() && text_[line_.end] != kRichLineBreak) {
            const std::size_t end = words.Next();
            if (text_[line_.end] == u'\t') {
                const TabJump jump = Jump(x);
                // A tab past the margin goes to the next line, but as the first character it is
                // taken, or the line would never advance.
                if (jump.to > line_.right && line_.end > line_.begin) return;
                line_.tabs.push_back(jump);
                x = jump.to;
            } else {
                x += metrics_.Width(paragraph_, line_.end, end);
                if (x > line_.right) {
                    // Only a word that is alone on its line is cut; another one waits for the next
                    // line.
                    if (line_.end == line_.begin) line_.end = CutWord(end);
                    return;
                }
            }
            line_.end = end;
        }
    }

    // As much as fits of a word that is wider than the line.
    std::size_t CutWord(std::size_t end) {
        const std::u16string_view word = text_.substr(line_.begin, end - line_.begin);
        std::size_t fits = 0, too_many = word.size();
        // Bisection: `fits` characters fit and `too_many` don't, which the caller has found for
        // the whole word. Of 10 characters with room for 6 it tries 5, 7 and 6.
        while (too_many - fits > 1) {
            const std::size_t middle = (fits + too_many) / 2;
            const int width = metrics_.Width(paragraph_, line_.begin, line_.begin + middle);
            (width <= line_.right - line_.left ? fits : too_many) = middle;
        }
        // Goes back to the start of a character that the cut would split, but takes the first one
        // even if it is too wide.
        return line_.begin + std::max(Text_CharacterStart(word, fits), FirstCharacterEnd(word));
    }

    // Word by word, as the line adds it up: else a text that ends at the margin might not fit by a rounding.
    int WidthUpToTab(std::size_t begin) {
        WordEnds words(text_, begin);
        int width = 0;
        // Stops once the width is past the margin: a right-aligned tab then can't move its text
        // back anyway.
        while (begin < text_.size() && !WordEnds::IsStop(text_[begin]) && width <= line_.right) {
            const std::size_t end = words.Next();
            width += metrics_.Width(paragraph_, begin, end);
            begin = end;
        }
        return width;
    }

    TabStop StopBehind(int x) const {
        // Needs the tabs sorted by position. A stop exactly at x doesn't count, so a tab always
        // moves on.
        const auto own = std::ranges::upper_bound(format_.tabs, x, {}, &TabStop::position);
        const bool hangs = x < format_.left_indent;  // the indent is a stop then
        // With x at 200 and the indent at 600, an own stop at 400 wins, but one at 900 gives way
        // to the indent.
        if (own != format_.tabs.end() && !(hangs && format_.left_indent < own->position)) return *own;
        return {hangs ? format_.left_indent : (x / kRichDefaultTab + 1) * kRichDefaultTab};
    }

    TabJump Jump(int x) {
        const TabStop stop = StopBehind(x);
        if (stop.align == TabAlign::Left) return {line_.end, stop.position, stop.dots};
        const int width = WidthUpToTab(line_.end + 1);
        // For a stop at 1000 and text 300 wide, the text begins at 700 if right-aligned and at 850
        // if centred. It never begins before x, so it can't run over what stands there.
        const int to =
            std::min(stop.position, line_.right) - (stop.align == TabAlign::Right ? width : width / 2);
        return {line_.end, std::max(x, to), stop.dots};
    }

    RichMetrics& metrics_;
    const RichParagraph& paragraph_;
    const std::u16string_view text_;
    const ParaFormat& format_;
    RichLine line_;
};

}  // namespace

RichLine Rich_BreakLine(RichMetrics& metrics, const RichParagraph& paragraph, std::size_t begin,
                        int column_width) {
    return LineBreaker(metrics, paragraph, begin, column_width).Break();
}
