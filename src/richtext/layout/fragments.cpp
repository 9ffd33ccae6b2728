#include "richtext/layout/fragments.h"

#include <unicode/ubidi.h>

#include <algorithm>
#include <memory>

namespace {

struct DirectionRun {
    std::size_t begin, end;
    bool right_to_left;
};

// From left to right. Paragraphs themselves always run that way.
std::vector<DirectionRun> DirectionRuns(std::u16string_view text, std::size_t begin, std::size_t end) {
    constexpr char16_t kFirstHebrew = 0x590;
    if (std::ranges::all_of(text.substr(begin, end - begin), [](char16_t c) { return c < kFirstHebrew; }))
        return {{begin, end, false}};
    // How a bracket at the line's edge runs is decided by the words around it: the nearest are enough, and a
    // long paragraph would take its time for each of its lines.
    constexpr std::size_t kAround = 200;
    const std::size_t from = begin - std::min(begin, kAround);
    const std::u16string_view part = text.substr(from, end + kAround - from);
    const auto open = [] {
        return std::unique_ptr<UBiDi, decltype(&ubidi_close)>(ubidi_open(), ubidi_close);
    };
    const auto whole = open(), order = open();
    UErrorCode error = U_ZERO_ERROR;
    ubidi_setPara(whole.get(), part.data(), static_cast<std::int32_t>(part.size()), UBIDI_LTR, nullptr,
                  &error);
    ubidi_setLine(whole.get(), static_cast<std::int32_t>(begin - from), static_cast<std::int32_t>(end - from),
                  order.get(), &error);
    const std::int32_t count = ubidi_countRuns(order.get(), &error);
    if (U_FAILURE(error)) return {{begin, end, false}};
    std::vector<DirectionRun> runs;
    for (std::int32_t i = 0; i < count; ++i) {
        std::int32_t start = 0, length = 0;
        const bool backwards = ubidi_getVisualRun(order.get(), i, &start, &length) == UBIDI_RTL;
        runs.push_back({begin + start, begin + start + length, backwards});
    }
    return runs;
}

class LinePlacer {
  public:
    LinePlacer(RichMetrics& metrics, const RichParagraph& paragraph, const RichLine& line)
        : metrics_(metrics), paragraph_(paragraph), line_(line), x_(line.left) {}

    std::vector<Fragment> Place() {
        const ParaAlign align = metrics_.doc().para_formats[paragraph_.format].align;
        const bool justified =
            align == ParaAlign::Justified && !line_.last && paragraph_.text[line_.end] != kRichLineBreak;
        std::size_t at = line_.begin;
        for (const TabJump& tab : line_.tabs) {
            AddText(at, tab.at, false);
            fragments_.push_back(
                {tab.at, tab.at + 1, FormatAt(tab.at), x_, tab.to - x_, false, false, tab.dots});
            x_ = tab.to;
            at = tab.at + 1;
        }
        const std::size_t behind_tabs = fragments_.size();
        AddText(at, line_.end, justified);
        if (fragments_.empty()) fragments_.push_back({at, at, FormatAt(at), x_});

        const int spare = std::max(line_.right - x_, 0);
        if (justified) Spread(spare, behind_tabs);
        const int shift = align == ParaAlign::Center ? spare / 2 : align == ParaAlign::Right ? spare : 0;
        for (Fragment& fragment : fragments_) fragment.x += shift;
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
        if (format.object.number >= 0 || (blanks_apart && text[begin] == u' ')) return fragment;
        limit = std::min<std::size_t>(limit, run.end);
        while (fragment.end < limit && !(blanks_apart && text[fragment.end] == u' ') &&
               Rich_IsSmallCapital(format, text[fragment.end]) == fragment.small_capitals)
            ++fragment.end;
        return fragment;
    }

    void AddText(std::size_t begin, std::size_t end, bool blanks_apart) {
        for (const DirectionRun& run : DirectionRuns(paragraph_.text, begin, end)) {
            const std::size_t first = fragments_.size();
            for (std::size_t at = run.begin; at < run.end; at = fragments_.back().end)
                fragments_.push_back(NextFragment(at, run.end, blanks_apart || run.right_to_left));
            if (run.right_to_left) std::reverse(fragments_.begin() + first, fragments_.end());
            for (std::size_t i = first; i < fragments_.size(); ++i) {
                Fragment& fragment = fragments_[i];
                fragment.right_to_left = run.right_to_left;
                fragment.x = x_;
                x_ += fragment.width = metrics_.Width(paragraph_, fragment.begin, fragment.end);
            }
        }
    }

    void Spread(int spare, std::size_t first) {
        const auto is_blank = [&](const Fragment& f) { return paragraph_.text[f.begin] == u' '; };
        int blanks = static_cast<int>(std::count_if(fragments_.begin() + first, fragments_.end(), is_blank));
        int shift = 0;
        for (std::size_t i = first; i < fragments_.size(); ++i) {
            fragments_[i].x += shift;
            if (!is_blank(fragments_[i])) continue;
            const int share = (spare - shift) / blanks--;
            fragments_[i].width += share;
            shift += share;
        }
    }

    RichMetrics& metrics_;
    const RichParagraph& paragraph_;
    const RichLine& line_;
    std::vector<Fragment> fragments_;
    int x_;
};

}  // namespace

std::vector<Fragment> Rich_PlaceLine(RichMetrics& metrics, const RichParagraph& paragraph,
                                     const RichLine& line) {
    return LinePlacer(metrics, paragraph, line).Place();
}

int Rich_OffsetX(RichMetrics& metrics, const RichParagraph& paragraph, const Fragment& fragment,
                 std::size_t offset) {
    const int before =
        offset >= fragment.end ? fragment.width : metrics.Width(paragraph, fragment.begin, offset);
    return fragment.x + (fragment.right_to_left ? fragment.width - before : before);
}
