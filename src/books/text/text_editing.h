#pragma once
// What the user does with a text: the caret and the selection, typing, formats, and any number of steps back
// and forth. It keeps the layout up to date, and needs no window.

#include <optional>

#include "books/text/text_item.h"
#include "richtext/layout/pages.h"

enum class CaretMove { Left, Right, WordLeft, WordRight, Up, Down, LineStart, LineEnd, TextStart, TextEnd };

class TextEditing {
  public:
    TextEditing(BookText& text, RichLayout& layout) : text_(text), doc_(text.doc), layout_(layout) {}

    // Counts the changes, those by undo too.
    std::uint64_t revision() const { return revision_; }

    // ---- the selection ----
    RichPosition caret() const { return selection_.caret; }
    RichRange selection() const;
    bool HasSelection() const { return selection_.anchor != selection_.caret; }
    std::optional<TextPicture> SelectedPicture() const;  // when nothing else is selected
    void Select(RichRange range);
    void SelectWord(RichPosition at);
    void MoveTo(RichPosition at, bool extend);
    void Move(CaretMove move, bool extend);

    // ---- changes: each takes the selection's place, but new text goes behind a selected picture ----
    void Type(std::u16string_view typed);  // what is typed in one go is taken back word by word
    void Erase(CaretMove towards);         // the selection, or else as far as that move goes
    void Insert(std::u16string_view plain);
    // False, and nothing is changed, when the text would have too many pictures.
    bool Insert(const BookText& more);
    bool HasRoomFor(std::size_t pictures) const;
    void Replace(std::span<const TextSpan> spans, std::u16string_view replacement);  // of the flat text

    // ---- formats ----
    CharFormat char_format() const;  // of the selection's beginning, or of what will be typed
    const ParaFormat& para_format() const;
    void ChangeCharacters(const std::function<void(CharFormat&)>& change);
    void ChangeParagraphs(const std::function<void(ParaFormat&)>& change);

    // ---- undo ----
    bool CanUndo() const { return !undo_.empty(); }
    bool CanRedo() const { return !redo_.empty(); }
    void Undo() { Swap(undo_, redo_); }
    void Redo() { Swap(redo_, undo_); }

  private:
    struct Selection {
        RichPosition anchor, caret;
    };
    // `paragraphs` stood where `count` stand now. Formats keep their numbers, so they can be put back as they
    // are.
    struct Step {
        std::size_t first, count;
        std::vector<RichParagraph> paragraphs;
        Selection selection;
    };
    enum class Run { None, Typing, Erasing };

    RichPosition Target(CaretMove move);
    void LeavePicture();  // as it is selected when it is new
    // Changes no paragraph outside the range; answers the new selection.
    void Edit(RichRange range, Run run, const std::function<Selection()>& change);
    void ReplaceSelection(const RichTextDoc& with, Run run);
    RichTextDoc AsTyped(std::u16string_view plain) const;
    void Swap(std::vector<Step>& from, std::vector<Step>& to);

    BookText& text_;
    RichTextDoc& doc_;
    RichLayout& layout_;
    Selection selection_;
    std::optional<int> goal_x_;         // while the caret goes up and down
    std::optional<CharFormat> typing_;  // chosen without a selection, for what is typed next
    std::vector<Step> undo_, redo_;
    Run run_ = Run::None;  // that the last step may go on with
    std::uint64_t revision_ = 0;
};
