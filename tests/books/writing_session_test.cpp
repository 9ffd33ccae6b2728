// A text as somebody writes it: what it looks like after each step, and again when the steps are undone and
// done again.

#include <gtest/gtest.h>

#include "books/text/text_editing.h"
#include "books/text/text_pictures.h"
#include "richtext/builder.h"
#include "richtext/even_measurer.h"
#include "richtext/whole_document.h"
#include "support/kept_text.h"

namespace {

using Move = CaretMove;

// Lines of twenty letters, four to a page.
struct WritingSession : testing::Test {
    WritingSession() {
        RichBuilder(text.doc).BeginParagraph({}, {});
        layout.LayOut({4000, 1600});
    }
    // A line for each paragraph, and where the selection begins and the caret stands.
    std::string State() const {
        std::string all;
        for (const std::string& line : InLines(text.doc)) all += "  " + line + "\n";
        const auto place = [](RichPosition at) {
            return std::to_string(at.paragraph) + ":" + std::to_string(at.offset);
        };
        // The caret is written beside the range because it can stand at either end of it. With the
        // heading selected from its start this gives "0:0 to 0:8, caret 0:8 on page 1"; PageOf
        // counts from 0.
        const RichRange range = editing.selection();
        all += "  " + (editing.HasSelection() ? place(range.begin) + " to " + place(range.end) + ", " : "") +
               "caret " + place(editing.caret()) + " on page " +
               std::to_string(layout.PageOf(editing.caret()) + 1);
        if (editing.SelectedPicture()) all += ", a picture";
        // The format for the next letter is named only where it differs from plain text of 24 half
        // points, which is 12 points.
        const CharFormat next = editing.char_format();
        if (next.bold || next.italic || next.half_points != 24) all += ", to type in " + InWords(next);
        return all + "\n";
    }
    // Hands over one key at a time, as a keyboard would. Whether the letters of a word are undone
    // together or singly can thus be seen in the kept text.
    void Type(std::u16string_view keys) {
        for (const char16_t key : keys) editing.Type({&key, 1});
    }
    // Turns bold over instead of setting it, so the second call, before the plain letters, takes
    // it off again.
    void Bold() {
        editing.ChangeCharacters([](CharFormat& format) { format.bold = !format.bold; });
    }
    void Larger() {
        editing.ChangeCharacters([](CharFormat& format) { format.half_points += 8; });
    }
    void Align(ParaAlign align) {
        editing.ChangeParagraphs([&](ParaFormat& format) { format.align = align; });
    }
    // With extend the selection grows through all the moves; without it the first move gives the
    // selection up.
    void Go(std::initializer_list<Move> moves, bool extend = false) {
        for (const Move move : moves) editing.Move(move, extend);
    }

    // Members are initialised in the order of their declaration: layout is made from text and
    // measurer, and editing from text and layout, so these four can't change places.
    BookText text;
    EvenMeasurer measurer;
    RichLayout layout{text.doc, measurer};
    TextEditing editing{text, layout};
    BookText copied;
};

TEST_F(WritingSession, EachStepDoesWhatItSaysAndCanBeTakenBack) {
    // Each step begins with the caret, selection and format that the step before left behind, so
    // none can be moved or taken out without changing the ones after it. The names become the
    // headings of the kept text.
    const std::pair<const char*, std::function<void()>> steps[] = {
        {"types a heading", [&] { Type(u"The mill\r"); }},
        {"types on", [&] { Type(u"It stood by the river and burned down."); }},
        {"centres the heading", [&] { Go({Move::TextStart}), Align(ParaAlign::Center); }},
        {"makes it bold", [&] { Go({Move::LineEnd}, true), Bold(); }},
        {"makes it larger", [&] { Larger(); }},
        {"begins a paragraph behind it", [&] { Go({Move::Right}), Type(u"\r"); }},
        {"types plain letters", [&] { Bold(), Type(u"1850"); }},
        {"goes down twice",
         [&] {
             Go({Move::Down, Move::Down});
         }},
        {"selects a word", [&] { editing.SelectWord(editing.caret()); }},
        {"copies it to the end",
         [&] {
             // The copy has to be taken first, because going to the end of the text gives up the
             // selection.
             copied = BookText_Copy(text, editing.selection());
             Go({Move::TextEnd}), editing.Insert(copied);
         }},
        {"puts a picture behind it",
         [&] {
             // The object's number 0 is the index of the one picture that comes with it. Going
             // left with extend then selects just the object, and the next step types with it
             // selected.
             editing.Insert(BookText{BookText_OfPicture({0, 900, 700}, {}), {{.attachment = 7}}});
             Go({Move::Left}, true);
         }},
        {"types beside the selected picture", [&] { Type(u" (1)"); }},
        {"selects the picture and two letters",
         [&] {
             // The caret stands behind " (1)". Two moves bring it between "(" and "1", and the
             // three extending ones take in "(", the space and the picture.
             Go({Move::Left, Move::Left}), Go({Move::Left, Move::Left, Move::Left}, true);
         }},
        {"copies the picture to the front",
         [&] {
             copied = BookText_Copy(text, editing.selection());
             Go({Move::TextStart}), editing.Insert(copied);
         }},
        {"types over a word that was selected backwards",
         [&] {
             // The caret ends up before the place where the selection began, and typing must
             // replace the word all the same.
             Go({Move::TextEnd, Move::Up, Move::LineEnd}), Go({Move::WordLeft}, true), Type(u"new");
         }},
        {"deletes the word before", [&] { editing.Erase(Move::WordLeft); }},
        {"deletes the next letters", [&] { editing.Erase(Move::Right), editing.Erase(Move::Right); }},
        {"joins two paragraphs",
         [&] {
             Go({Move::TextStart, Move::LineEnd}), editing.Erase(Move::Right);
         }},
        {"pastes plain lines over a selection across paragraphs",
         [&] {
             // In pasted plain text "\n" parts the lines, while a typed paragraph ends with "\r".
             Go({Move::LineStart}), Go({Move::Down, Move::Right}, true), editing.Insert(u"one\ntwo");
         }},
        {"aligns all to the right",
         [&] { editing.Select(Rich_WholeRange(text.doc)), Align(ParaAlign::Right); }},
        {"deletes everything", [&] { editing.Erase(Move::Left); }},
    };
    std::string all;
    for (const auto& [name, step] : steps) {
        step();
        // The parentheses are needed: name is a plain char pointer, and two of those can't be
        // added, so the string has to come from State first.
        all += name + ("\n" + State());
    }
    // Runs until nothing is left to undo, so the number of undo steps is part of the kept text.
    // The redo loop below records only where it ends, which should be the state after the last
    // step.
    for (int back = 1; editing.CanUndo(); ++back) {
        editing.Undo();
        all += "undo " + std::to_string(back) + "\n" + State();
    }
    while (editing.CanRedo()) editing.Redo();
    all += "all done again\n" + State();
    ExpectAsKept("writing_session", all);
}

}  // namespace
