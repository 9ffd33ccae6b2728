/*
 * Moves the caret and changes the text, keeping the layout and the undo steps in line with it.
 * Changes go through Edit, which saves the paragraphs concerned, runs the change, lays them out
 * again and counts the revision; Swap does the same for undo and redo. Both end in Select, which
 * forgets the goal column, the chosen typing format and the current run, so whoever needs one of
 * these afterwards has to put it back. Offsets count UTF-16 units, and caret moves go by whole
 * characters.
 */
#include "books/text/text_editing.h"

#include <algorithm>

#include "platform/base/text/locale.h"
#include "richtext/builder.h"
#include "richtext/layout/caret.h"

namespace {

constexpr std::size_t kMostSteps = 2000;

// From the start of a paragraph it goes to the end of the one before, and at the start of the text
// it stays. A character of two units at 3 and 4 is left from 5 to 3, never to its middle.
RichPosition Before(const RichTextDoc& doc, RichPosition at) {
    if (at.offset > 0)
        return {at.paragraph, Text_CharacterStart(doc.paragraphs[at.paragraph].text, at.offset - 1)};
    return at.paragraph > 0 ? RichPosition{at.paragraph - 1, doc.paragraphs[at.paragraph - 1].text.size()}
                            : at;
}

RichPosition Behind(const RichTextDoc& doc, RichPosition at) {
    const std::u16string& text = doc.paragraphs[at.paragraph].text;
    if (at.offset == text.size())
        return at.paragraph + 1 < doc.paragraphs.size() ? RichPosition{at.paragraph + 1, 0} : at;
    // Takes at least one unit, then goes on until a character starts or the paragraph ends.
    do ++at.offset;
    while (at.offset < text.size() && Text_CharacterStart(text, at.offset) != at.offset);
    return at;
}

// Over the characters that are, or aren't, part of words. It stays in its paragraph.
RichPosition Skip(const RichTextDoc& doc, RichPosition at, bool forward, bool words) {
    const std::u16string& text = doc.paragraphs[at.paragraph].text;
    while (forward ? at.offset < text.size() : at.offset > 0) {
        const RichPosition next = forward ? Behind(doc, at) : Before(doc, at);
        // The character passed begins at the smaller of the two positions, whichever way the walk
        // goes. The loop's condition keeps both in one paragraph, so comparing offsets there is
        // enough.
        if (Text_IsWordCharacter(text[std::min(at, next).offset]) != words) break;
        at = next;
    }
    return at;
}

// Both ways to the beginning of a word.
RichPosition NextWord(const RichTextDoc& doc, RichPosition at, bool forward) {
    // Forward it passes the word and then the blanks, backward the blanks and then the word. In
    // "one two", 1 leads forward to 4, and 4 leads back to 0. Nothing is passed only at the
    // paragraph's edge, and then the caret crosses it.
    const RichPosition far = Skip(doc, Skip(doc, at, forward, forward), forward, !forward);
    return far != at ? far : forward ? Behind(doc, at) : Before(doc, at);
}

struct LineOnPage {
    std::size_t page;
    PageLine line;
};

// The caret's own line, or the one above or below it.
std::optional<LineOnPage> LineNear(const RichLayout& layout, RichPosition at, int step) {
    const std::size_t page = layout.PageOf(at);
    const std::vector<PageLine> lines = layout.LinesOf(page);
    const auto start_of = [](const PageLine& line) { return RichPosition{line.paragraph, line.begin}; };
    // The last line that starts at or before the position is its own, so a position where two
    // lines meet belongs to the second. With lines starting at 0, 40 and 80, position 40 finds
    // index 2 - 1 = 1. This needs the lines in text order.
    const auto wanted = std::ranges::upper_bound(lines, at, {}, start_of) - lines.begin() - 1 + step;
    if (wanted >= 0 && wanted < std::ssize(lines)) return LineOnPage{page, lines[wanted]};
    // Page 0 with step -1 wraps round to a huge number, which the next test catches.
    const std::size_t other = page + step;
    if (other >= layout.page_count()) return std::nullopt;  // also before the first
    const std::vector<PageLine> others = layout.LinesOf(other);
    return LineOnPage{other, step < 0 ? others.back() : others.front()};
}

// The end of a line that was broken inside a word is the next one's beginning.
RichPosition Within(const RichTextDoc& doc, const PageLine& line, RichPosition at) {
    // Where the line ends at 10 and the next starts at 10, position 10 would show on the next
    // line, so the caret stops one character earlier.
    return !line.last && at.offset == line.next && at.offset > line.begin ? Before(doc, at) : at;
}

}  // namespace

RichRange TextEditing::selection() const {
    return {std::min(selection_.anchor, selection_.caret), std::max(selection_.anchor, selection_.caret)};
}

std::optional<TextPicture> TextEditing::SelectedPicture() const {
    const std::optional<TextPicture> picture = BookText_PictureAt(doc_, selection().begin);
    return picture && picture->range().end == selection().end ? picture : std::nullopt;
}

// The range's end becomes the caret, even if it lies before the beginning: MoveTo passes such
// ranges when the selection grows backwards. As the run ends here, typing after a move starts a
// new undo step.
void TextEditing::Select(RichRange range) {
    selection_ = {range.begin, range.end};
    goal_x_.reset();
    typing_.reset();
    run_ = Run::None;
}

void TextEditing::SelectWord(RichPosition at) {
    Select({Skip(doc_, at, false, true), Skip(doc_, at, true, true)});
}
void TextEditing::MoveTo(RichPosition at, bool extend) { Select({extend ? selection_.anchor : at, at}); }

RichPosition TextEditing::Target(CaretMove move) {
    const RichPosition at = caret();
    switch (move) {
        case CaretMove::Left: return Before(doc_, at);
        case CaretMove::Right: return Behind(doc_, at);
        case CaretMove::WordLeft: return NextWord(doc_, at, false);
        case CaretMove::WordRight: return NextWord(doc_, at, true);
        case CaretMove::TextStart: return {};
        case CaretMove::TextEnd: return Rich_WholeRange(doc_).end;
        case CaretMove::LineStart: return {at.paragraph, LineNear(layout_, at, 0)->line.begin};
        case CaretMove::LineEnd: {
            const PageLine line = LineNear(layout_, at, 0)->line;
            return Within(doc_, line,
                          {at.paragraph, line.last ? doc_.paragraphs[at.paragraph].text.size() : line.end});
        }
        case CaretMove::Up:
        case CaretMove::Down: break;
    }
    // Kept from the first of several moves up or down, so that a short line on the way doesn't
    // change the column for the longer ones after it.
    if (!goal_x_) goal_x_ = Rich_CaretAt(layout_, at).x;
    const std::optional<LineOnPage> near = LineNear(layout_, at, move == CaretMove::Up ? -1 : 1);
    return near ? Within(doc_, near->line, Rich_PositionAt(layout_, near->page, *goal_x_, near->line.top))
                : at;
}

void TextEditing::Move(CaretMove move, bool extend) {
    if (HasSelection() && !extend && (move == CaretMove::Left || move == CaretMove::Right))
        return MoveTo(move == CaretMove::Left ? selection().begin : selection().end, false);
    const RichPosition target = Target(move);
    // Copied after Target, which may just have set it, and before MoveTo, which clears it.
    const std::optional<int> goal_x = goal_x_;
    MoveTo(target, extend);
    if (move == CaretMove::Up || move == CaretMove::Down) goal_x_ = goal_x;
}

void TextEditing::Edit(RichRange range, Run run, const std::function<Selection()>& change) {
    const std::size_t first = range.begin.paragraph, count = range.end.paragraph - first + 1;
    // A run goes on only while it stays in the same paragraphs; the step then keeps the text from
    // before its first change. undo_ can't be empty when run_ is set, because Swap ends the run
    // through Select.
    const bool goes_on =
        run != Run::None && run == run_ && undo_.back().first == first && undo_.back().count == count;
    if (!goes_on) {
        if (undo_.size() == kMostSteps) undo_.erase(undo_.begin());
        const auto from = doc_.paragraphs.begin() + first;
        undo_.push_back({first, count, {from, from + count}, selection_});
    }
    redo_.clear();
    const std::size_t before = doc_.paragraphs.size();
    const Selection after = change();
    // How many paragraphs now stand in place of the saved ones. Erasing the break between two of
    // five paragraphs gives 2 + 4 - 5 = 1.
    undo_.back().count = count + doc_.paragraphs.size() - before;
    layout_.LayOutAgain(first, first + undo_.back().count - 1);
    Select({after.anchor, after.caret});
    // Has to follow Select, which ends any run.
    run_ = run;
    ++revision_;
}

void TextEditing::Swap(std::vector<Step>& from, std::vector<Step>& to) {
    if (from.empty()) return;
    Step step = std::move(from.back());
    from.pop_back();
    const auto first = doc_.paragraphs.begin() + step.first, end = first + step.count;
    // The opposite step must copy the present paragraphs before they are erased. After a paragraph
    // was split in two, undo takes a step with count 2 and one saved paragraph, and leaves one
    // with count 1 and two saved for redo.
    to.push_back({step.first, step.paragraphs.size(), {first, end}, selection_});
    doc_.paragraphs.insert(doc_.paragraphs.erase(first, end), step.paragraphs.begin(), step.paragraphs.end());
    layout_.LayOutAgain(step.first, step.first + step.paragraphs.size() - 1);
    Select({step.selection.anchor, step.selection.caret});
    ++revision_;
}

RichTextDoc TextEditing::AsTyped(std::u16string_view plain) const {
    RichTextDoc typed;
    RichBuilder out(typed);
    out.BeginParagraph(para_format(), char_format());
    out.Add(plain);
    return typed;
}

void TextEditing::ReplaceSelection(const RichTextDoc& with, Run run) {
    const RichRange range = selection();
    Edit(range, run, [&] {
        const RichPosition end = Rich_Replace(doc_, range, with).end;
        return Selection{end, end};
    });
}

void TextEditing::LeavePicture() {
    if (SelectedPicture()) MoveTo(selection().end, false);
}

void TextEditing::Type(std::u16string_view typed) {
    LeavePicture();
    ReplaceSelection(AsTyped(typed), Run::Typing);
    // The blank still belongs to the step of its word, and the next letter begins another: "to be"
    // is taken back as "be" and then "to ".
    if (typed == u" " || typed == u"\r") run_ = Run::None;
}

void TextEditing::Insert(std::u16string_view plain) {
    LeavePicture();
    ReplaceSelection(AsTyped(plain), Run::None);
}

void TextEditing::Erase(CaretMove towards) {
    const RichPosition target = Target(towards);
    const RichRange range =
        HasSelection() ? selection() : RichRange{std::min(caret(), target), std::max(caret(), target)};
    // At either end of the text there may be nothing to erase, and then no undo step is made.
    if (range.begin == range.end) return;
    Edit(range, HasSelection() ? Run::None : Run::Erasing, [&] {
        Rich_ReplaceText(doc_, range, {});
        return Selection{range.begin, range.begin};
    });
}

bool TextEditing::HasRoomFor(std::size_t pictures) const {
    const RichRange replaced = selection();
    const auto stays = [&](const TextPicture& picture) {
        return picture.at < replaced.begin || picture.at >= replaced.end;
    };
    // Pictures inside the selection are about to go and don't count. Text without pictures passes
    // whatever the number already there.
    return pictures == 0 ||
           std::ranges::count_if(BookText_FindPictures(doc_), stays) + pictures <= BookMaxObjects;
}

// The list of pictures only grows: undo may bring any of them back.
bool TextEditing::Insert(const BookText& more) {
    LeavePicture();
    RichTextDoc doc = more.doc;
    const std::vector<TextPicture> pictures = BookText_FindPictures(doc);
    if (!HasRoomFor(pictures.size())) return false;
    for (TextPicture picture : pictures) {
        text_.pictures.push_back(more.pictures.at(picture.object.number));
        // Numbers are places in the list of the text they belong to, so they are changed before
        // the texts are joined: with three pictures in the list, the first new one becomes 3.
        picture.object.number = static_cast<int>(text_.pictures.size()) - 1;
        BookText_SetPicture(doc, picture);
    }
    // Whole paragraphs keep their looks, new ones and the one behind them.
    const RichRange range = selection();
    Edit(range, Run::None, [&] {
        const RichParagraph& behind = doc_.paragraphs[range.end.paragraph];
        // True when the last paragraph keeps some of its old text or gets none from the new one;
        // it then keeps its old format. This and the format are read before Rich_Replace, which
        // may invalidate the reference.
        const bool goes_on = range.end.offset < behind.text.size() || doc.paragraphs.back().text.empty();
        const std::uint32_t format = behind.format;
        const RichPosition end = Rich_Replace(doc_, range, doc).end;
        if (doc.paragraphs.size() == 1) return Selection{end, end};
        // Format numbers differ between the two documents, so the format itself is added and its
        // new number used. A single paragraph returned above, and takes on no new looks here.
        if (range.begin.offset == 0)
            doc_.paragraphs[range.begin.paragraph].format =
                doc_.para_formats.Add(doc.para_formats[doc.paragraphs[0].format]);
        if (goes_on) doc_.paragraphs[end.paragraph].format = format;
        return Selection{end, end};
    });
    return true;
}

void TextEditing::Replace(std::span<const TextSpan> spans, std::u16string_view replacement) {
    const RichRange first = BookText_RangeOf(doc_, spans.front());
    Edit({first.begin, BookText_RangeOf(doc_, spans.back()).end}, Run::None, [&] {
        BookText_Replace(doc_, spans, replacement);
        // Needs at least one span, and the spans in text order. Nothing before the first one
        // changes, so its start still holds, and the first replacement ends up selected.
        const RichRange now = BookText_RangeOf(doc_, {spans.front().start, replacement.size()});
        return Selection{now.begin, now.end};
    });
}

CharFormat TextEditing::char_format() const {
    if (typing_) return *typing_;
    RichPosition at = selection().begin;
    // One unit into the selection, so that its first character counts and not the one in front.
    if (HasSelection()) ++at.offset;
    return Rich_TypingFormat(doc_, at);
}

const ParaFormat& TextEditing::para_format() const {
    return doc_.para_formats[doc_.paragraphs[selection().begin.paragraph].format];
}

void TextEditing::ChangeCharacters(const std::function<void(CharFormat&)>& change) {
    // With only a caret in a paragraph that has text, the document stays as it is: the format
    // waits in typing_ for the next text, with no undo step, and is forgotten when the caret
    // moves.
    if (!HasSelection() && !doc_.paragraphs[caret().paragraph].text.empty()) {
        typing_ = char_format();
        run_ = Run::None;
        return change(*typing_);
    }
    Edit(selection(), Run::None,
         [&] { return Rich_ChangeCharacters(doc_, selection(), change), selection_; });
}

void TextEditing::ChangeParagraphs(const std::function<void(ParaFormat&)>& change) {
    RichRange range = selection();
    if (range.end.offset == 0 && HasSelection())
        range.end = Before(doc_, range.end);  // nothing of it is selected
    // Edit clears it, and a format chosen for the next letters should survive a change to the
    // paragraph.
    const std::optional<CharFormat> typing = typing_;
    Edit(range, Run::None, [&] { return Rich_ChangeParagraphs(doc_, range, change), selection_; });
    typing_ = typing;
}
