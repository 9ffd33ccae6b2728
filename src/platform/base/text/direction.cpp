/*
 * Finds out which way paragraphs and the parts of their lines run, and writes that into a text as
 * direction marks. Text_Sentence sends its text arguments through Text_AsPiece before they are
 * formatted. For a line that is drawn by itself, Text_LineOf finds the paragraph around it, asks
 * LineOrder for ICU's levels and turns them into marks; Text_DirectionRuns takes the runs from the
 * same class instead. Lines without letters from the right, in paragraphs that run from the left,
 * go round ICU altogether.
 */
#include "platform/base/text/direction.h"

#include <unicode/ubidi.h>
#include <unicode/utf16.h>

#include <algorithm>
#include <memory>
#include <utility>

#include "texts/shared.h"

namespace {

constexpr char16_t kLeftMark = 0x200E, kRightMark = 0x200F;
constexpr char16_t kRunsRight = 0x202D, kRunsLeft = 0x202E, kRunsEnd = 0x202C;  // whatever the letters are

// Letters, digits and accents of the scripts that run from right to left; the four are halves of rare ones.
bool IsFromRight(char16_t c) {
    // The first comparison already settles Latin, Greek and Cyrillic text.
    return c >= 0x590 && (c < 0x900 || (c >= 0xFB1D && c < 0xFE00) || (c >= 0xFE70 && c < 0xFEFF) ||
                          c == 0xD802 || c == 0xD803 || c == 0xD83A || c == 0xD83B);
}

// How a bracket at the line's edge runs is decided by the words around it: the nearest are enough, and a long
// paragraph would take its time for each of its lines.
constexpr std::size_t kAround = 200;

using Bidi = std::unique_ptr<UBiDi, decltype(&ubidi_close)>;

// Null where the library fails. `from`: where its text begins within the paragraph.
class LineOrder {
  public:
    // The paragraph isn't copied: ICU keeps pointing into it, so it must outlive this object. With
    // begin 500 and end 560, ICU sees 300 to 760 and the line is 200 to 260 within that.
    LineOrder(std::u16string_view paragraph, std::size_t begin, std::size_t end, bool from_right) {
        const std::size_t from = begin - std::min(begin, kAround);
        const std::u16string_view part = paragraph.substr(from, end + kAround - from);
        // The direction comes from the caller, because the first letter of the paragraph may lie
        // outside this part.
        ubidi_setPara(whole_.get(), part.data(), static_cast<std::int32_t>(part.size()),
                      from_right ? UBIDI_RTL : UBIDI_LTR, nullptr, &error_);
        ubidi_setLine(whole_.get(), static_cast<std::int32_t>(begin - from),
                      static_cast<std::int32_t>(end - from), line_.get(), &error_);
    }

    // Of each character; odd ones run from right to left.
    const UBiDiLevel* Levels() {
        // The levels belong to line_ and are gone with this object.
        const UBiDiLevel* const levels = ubidi_getLevels(line_.get(), &error_);
        return U_SUCCESS(error_) ? levels : nullptr;
    }
    std::vector<DirectionRun> Runs(std::size_t begin) {
        std::vector<DirectionRun> runs;
        const std::int32_t count = ubidi_countRuns(line_.get(), &error_);
        // ICU counts runs from the left as they are seen, and their starts from the beginning of
        // the line; `begin` turns these into places in the paragraph.
        for (std::int32_t i = 0; U_SUCCESS(error_) && i < count; ++i) {
            std::int32_t start = 0, length = 0;
            const bool from_right = ubidi_getVisualRun(line_.get(), i, &start, &length) == UBIDI_RTL;
            runs.push_back({begin + start, begin + start + length, from_right});
        }
        return runs;
    }

  private:
    // line_ refers to whole_, so it must be declared behind it: it is then closed first.
    Bidi whole_{ubidi_open(), ubidi_close}, line_{ubidi_open(), ubidi_close};
    // ICU's functions do nothing once this holds a failure, so it is enough to look at it after
    // the last call.
    UErrorCode error_ = U_ZERO_ERROR;
};

}  // namespace

bool Text_HasFromRight(std::u16string_view text) { return std::ranges::any_of(text, IsFromRight); }

bool Text_RunsFromRight(std::u16string_view paragraph) {
    // Letters inside a piece don't count: a sentence that begins with a Hebrew name as a piece and
    // goes on in English runs from the left.
    int pieces = 0;  // that are open
    for (std::size_t at = 0; at < paragraph.size();) {
        UChar32 c = 0;
        U16_NEXT(paragraph.data(), at, paragraph.size(), c);
        switch (u_charDirection(c)) {
            case U_LEFT_TO_RIGHT:
                if (pieces == 0) return false;
                break;
            case U_RIGHT_TO_LEFT:
            case U_RIGHT_TO_LEFT_ARABIC:
                if (pieces == 0) return true;
                break;
            case U_FIRST_STRONG_ISOLATE:
            case U_LEFT_TO_RIGHT_ISOLATE:
            case U_RIGHT_TO_LEFT_ISOLATE: ++pieces; break;
            case U_POP_DIRECTIONAL_ISOLATE: pieces = std::max(pieces - 1, 0); break;
            default: break;
        }
    }
    // Figures and signs alone have no direction, and count as running from the left.
    return false;
}

std::u16string Text_AsPiece(std::u16string words) {
    if (!Text_HasFromRight(words)) return words;
    const std::u16string joint = u' ' + String_Load(Text::And) + u' ';
    // Parts the names at the first joint that has a letter from the right directly beside it. Each
    // side is then looked at by itself, so a Latin name beside a Hebrew one stays without marks.
    for (std::size_t at = words.find(joint); at != words.npos; at = words.find(joint, at + 1)) {
        const std::size_t next = at + joint.size();
        if (at > 0 && next < words.size() && (IsFromRight(words[at - 1]) || IsFromRight(words[next])))
            return Text_AsPiece(words.substr(0, at)) + joint + Text_AsPiece(words.substr(next));
    }
    return TextPieceBegin + std::move(words) + TextPieceEnd;
}

bool Text_IsDirectionMark(char16_t c) {
    return c == kLeftMark || c == kRightMark || (c >= 0x202A && c <= 0x202E) || (c >= 0x2066 && c <= 0x2069);
}

std::u16string Text_WithoutPieces(std::u16string_view text) {
    std::u16string plain(text);
    std::erase_if(plain, [](char16_t c) { return c == TextPieceBegin || c == TextPieceEnd; });
    return plain;
}

std::u16string Text_Sentence(std::u16string_view format, std::vector<TextArg> arguments) {
    // Numbers among the arguments are left alone.
    for (TextArg& argument : arguments)
        if (auto* const words = std::get_if<std::u16string>(&argument))
            *words = Text_AsPiece(std::move(*words));
    return Text_Format(format, arguments);
}

std::u16string Text_LineOf(std::u16string_view text, std::u16string_view line) {
    // `line` must be a view into `text` itself, not a copy, or this difference means nothing.
    const auto begin = static_cast<std::size_t>(line.data() - text.data());
    const std::size_t start = begin ? text.find_last_of(u"\r\n", begin - 1) + 1 : 0;  // after npos comes 0
    const std::u16string_view paragraph =
        text.substr(start, std::min(text.find_first_of(u"\r\n", begin), text.size()) - start);
    // A whole paragraph has nothing around it that could change its order, so it needs no marks.
    if (line.size() == paragraph.size()) return std::u16string(line);
    const bool from_right = Text_RunsFromRight(paragraph);
    if (!from_right && !Text_HasFromRight(line)) return std::u16string(line);

    LineOrder order(paragraph, begin - start, begin - start + line.size(), from_right);
    const UBiDiLevel* const levels = order.Levels();
    if (!levels) return std::u16string(line);
    // The mark at the front gives the line its paragraph's direction, even if its own first letter
    // runs the other way.
    std::u16string marked(1, from_right ? kRightMark : kLeftMark);
    // ICU's levels start at 0 in a paragraph from the left and at 1 in one from the right, so the
    // loop below doesn't close this first mark.
    int open = from_right;  // the level of what was written last, and one more mark is open for it
    marked += from_right ? kRunsLeft : kRunsRight;
    for (std::size_t i = 0; i < line.size(); ++i) {
        // What the old marks did is already in the levels; here they would upset the new ones.
        if (Text_IsDirectionMark(line[i])) continue;
        // Levels 0, 1, 2, 0 write nothing new, then kRunsLeft, then kRunsRight, then kRunsEnd
        // twice. What is open behind the last character stays so: the end of the paragraph closes
        // it.
        for (; open > levels[i]; --open) marked += kRunsEnd;
        while (open < levels[i]) marked += ++open % 2 ? kRunsLeft : kRunsRight;
        marked += line[i];
    }
    return marked;
}

std::vector<DirectionRun> Text_DirectionRuns(std::u16string_view paragraph, std::size_t begin,
                                             std::size_t end, bool from_right) {
    std::vector<DirectionRun> runs;
    if (from_right || Text_HasFromRight(paragraph.substr(begin, end - begin)))
        runs = LineOrder(paragraph, begin, end, from_right).Runs(begin);
    // Also where ICU fails, so there is at least one run.
    if (runs.empty()) runs.push_back({begin, end, false});
    return runs;
}
