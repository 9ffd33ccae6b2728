#pragma once
// Words with emphasis and marks, but without a font yet: what sentences are put together from. Text is only
// ever text here; nothing in it can pass for a command.

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "richtext/document.h"

// Added to the font that the piece is written in.
enum Emphasis : std::uint32_t { RichBold = 1, RichItalic = 2, RichRaised = 4, RichSmallCaps = 8 };

class RichPiece {
  public:
    RichPiece() = default;
    RichPiece(std::u16string_view text, std::uint32_t emphasis = 0) { Add(text, emphasis); }
    RichPiece(const std::u16string& text) { Add(text); }
    RichPiece(const char16_t* text) { Add(text); }

    void Add(std::u16string_view text, std::uint32_t emphasis = 0);
    void AddPiece(const RichPiece& piece, std::uint32_t emphasis = 0);
    void Mark(MarkKind kind, std::uint32_t value = 0, LinkTarget target = LinkTarget::Entry);
    RichPiece& operator+=(const RichPiece& piece) {
        AddPiece(piece);
        return *this;
    }
    // Adds a full stop, unless there is one: "Jr." gets no second, also when a raised mark stands behind it.
    void EndSentence();

    bool empty() const { return text_.empty(); }
    const std::u16string& text() const { return text_; }
    const std::vector<RichRun>& runs() const { return runs_; }  // their format is the emphasis
    const std::vector<RichMark>& marks() const { return marks_; }

  private:
    std::u16string text_;
    std::vector<RichRun> runs_;
    std::vector<RichMark> marks_;
};

RichPiece Rich_Link(const RichPiece& piece, LinkTarget target, std::uint32_t number);
RichPiece Rich_Number(long long number, std::uint32_t emphasis = 0);

// As Text_Format, with pieces for arguments. An empty one takes the blank before its placeholder away with
// it, and a full stop behind a placeholder is added as by EndSentence.
RichPiece Rich_Format(std::u16string_view format, std::initializer_list<RichPiece> arguments);
