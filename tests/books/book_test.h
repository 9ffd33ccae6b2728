/*
 * Gives each test a family file with one book, starts the modules whose views and reports the
 * book's items use, and answers message boxes without a user. Tests add people and items through
 * the file, then lend it to the main window with InWorkspace for whatever needs an AppState. What
 * the boxes said gathers in messages.
 */
#pragma once
// A family with a book, in a main window that answers its message boxes.

#include <deque>

#include "Tree/chart_test.h"
#include "books/books_startup.h"
#include "books/contents/book_list.h"
#include "books/text/text_item.h"
#include "boxes/boxes_startup.h"
#include "charts/charts_startup.h"
#include "platform/ui/dialogs/msgbox.h"
#include "reports/reports_startup.h"
#include "richtext/builder.h"
#include "treeviews/treeviews_startup.h"
#include "viewkit/box_view.h"
#include "viewkit/viewkit_startup.h"

struct BookTest : ChartTest {
    BookTest() {
        Viewkit_Startup();
        Boxes_Startup();
        Reports_Startup();
        Charts_Startup();
        Treeviews_Startup();
        Books_Startup();
        MsgBox_SetAnswer([this](const std::u16string& text, unsigned style) -> int {
            messages += ToUtf8(text) + "\n";
            if (!answers.empty()) {
                const int next = answers.front();
                answers.pop_front();
                return next;
            }
            // The low three bits are the kind of buttons. From MB_YESNOCANCEL on, Yes confirms;
            // below that, OK.
            return (style & 7) >= MB_YESNOCANCEL ? IDYES : IDOK;
        });
    }
    // The answer function holds this fixture's address and mustn't outlive it.
    ~BookTest() override { MsgBox_SetAnswer(nullptr); }

    // The workspace has the file meanwhile. -> the error raised
    int InWorkspace(const std::function<void(AppState&)>& work) {
        main.owner.file = std::move(file);
        const int error = ErrorOf([&] { work(main.owner); });
        file = std::move(main.owner.file);
        return error;
    }

    RecordNo Named(std::u16string_view name, Sex sex = SexMale) {
        const RecordNo person = Person(sex);
        Ind_SetName(*file, person, IND_NAME, Name_SetText(name));
        return person;
    }
    BookItem Add(BookItemKind kind, std::u16string title, RecordNo person = 0) {
        return BookList_Add(*file, book, BookMaxItems, {kind, title}, {person, 0});
    }
    static BookText TextOf(std::u16string_view plain) {
        BookText text;
        RichBuilder out(text.doc);
        out.BeginParagraph({}, {});
        out.Add(plain);
        return text;
    }
    std::string Titles(const FamilyFile& in, RecordNo of) {
        std::string all;
        for (const BookItem& item : Book_GetItems(in, of)) all += ToUtf8(Book_GetItemTitle(in, item)) + ";";
        return all;
    }

    // Made before the constructor's body runs, and so before the modules are started.
    const RecordNo book = BookList_NewBook(*file, u"Müller {1} \\ 李", u"Ann");
    MainWindow main;
    std::string messages;
    std::deque<int> answers;  // to the next message boxes, which are confirmed otherwise
};
