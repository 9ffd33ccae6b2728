/*
 * Gathers text whose emphasis is kept in runs and whose marks are offsets, both beside the
 * characters. Words go in through Add, which keeps the runs in step, and the joining functions are
 * built on it and on Mark. A run holds just its end, so it begins where the one before it ends.
 */
#include "richtext/piece.h"

#include "platform/base/resources/texts.h"
#include "platform/base/text/direction.h"

void RichPiece::Add(std::u16string_view text, std::uint32_t emphasis) {
    // Empty text must not make a run: EndSentence reads the character before a run's end.
    if (text.empty()) return;
    text_ += text;
    if (runs_.empty() || runs_.back().format != emphasis) runs_.push_back({0, emphasis});
    runs_.back().end = static_cast<std::uint32_t>(text_.size());
}

void RichPiece::AddPiece(const RichPiece& piece, std::uint32_t emphasis) {
    // Marks go first, while text_ still has its old length: behind 5 characters, a mark at 3 moves
    // to 8.
    for (RichMark mark : piece.marks_) {
        mark.at += static_cast<std::uint32_t>(text_.size());
        marks_.push_back(mark);
    }
    std::uint32_t begin = 0;
    for (const RichRun& run : piece.runs_) {
        Add(std::u16string_view(piece.text_).substr(begin, run.end - begin), run.format | emphasis);
        begin = run.end;
    }
}

void RichPiece::Mark(MarkKind kind, std::uint32_t value, LinkTarget target) {
    marks_.push_back({kind, value, target, static_cast<std::uint32_t>(text_.size())});
}

void RichPiece::EndSentence() {
    // Raised runs are passed over to find the last ordinary character, but a new stop still goes
    // to the very end, behind them.
    auto run = runs_.rbegin();
    while (run != runs_.rend() && (run->format & RichRaised)) ++run;
    if (run == runs_.rend() || text_[run->end - 1] != u'.') Add(u".", 0);
}

RichPiece Rich_Link(const RichPiece& piece, LinkTarget target, std::uint32_t number) {
    RichPiece link;
    link.Mark(MarkKind::Link, number, target);
    link += piece;
    link.Mark(MarkKind::LinkEnd);
    return link;
}

RichPiece Rich_Number(long long number, std::uint32_t emphasis) {
    return {ToUtf16(std::to_string(number)), emphasis};
}

RichPiece Rich_Format(std::u16string_view format, std::initializer_list<RichPiece> arguments) {
    // Text_Format reads the placeholders: it gets a noncharacter for each piece, and tells where they land.
    constexpr char16_t kFirstStandIn = 0xFDD0;
    std::vector<TextArg> stand_ins;
    for (std::size_t i = 0; i < arguments.size(); ++i)
        stand_ins.emplace_back(std::u16string(1, static_cast<char16_t>(kFirstStandIn + i)));
    const std::u16string pattern = Text_Format(format, stand_ins);

    RichPiece result;
    std::size_t begin = 0;
    // The step past the end writes the last words: pattern[size] is a null character, whose
    // difference wraps to an index that no argument has.
    for (std::size_t at = 0; at <= pattern.size(); ++at) {
        const std::size_t which = static_cast<std::size_t>(pattern[at] - kFirstStandIn);
        const RichPiece* argument = which < arguments.size() ? arguments.begin() + which : nullptr;
        if (!argument && at < pattern.size()) continue;
        std::u16string_view words = std::u16string_view(pattern).substr(begin, at - begin);
        // With begin above 0, a placeholder stands right before these words. After "Jr." and an
        // empty piece, the blank is gone and the stop isn't doubled.
        if (begin > 0 && words.starts_with(u'.')) {
            result.EndSentence();
            words.remove_prefix(1);
        }
        if (argument && argument->empty() && words.ends_with(u' ')) words.remove_suffix(1);
        result.Add(words);
        const bool from_right = argument && Text_HasFromRight(argument->text());
        if (from_right) result.Mark(MarkKind::Piece);
        if (argument) result += *argument;
        if (from_right) result.Mark(MarkKind::PieceEnd);
        begin = at + 1;
    }
    return result;
}
