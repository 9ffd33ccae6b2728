// Every dialog keeps what was chosen, and nothing after Cancel. The whole program runs: each dialog of
// options that the menus offer in each kind of view, and each other one that remembers, is filled in at
// random and opened again.

#include <fstream>
#include <functional>
#include <map>
#include <random>
#include <set>

#include "books/contents/book_list.h"
#include "books/dialogs/book_dialogs.h"
#include "books/dialogs/item_dialogs.h"
#include "exchange/gedcom/export/export_dialog.h"
#include "exchange/gedcom/import/import_append.h"
#include "exchange/gedcom/import/import_dialog.h"
#include "exchange/gedcom/submitter.h"
#include "pictures/store/object_change.h"
#include "platform/base/resources/texts.h"
#include "scrapbook/scrapbook_list.h"
#include "shell/files/file_chooser_dialog.h"
#include "shell/views/option_controls.h"
#include "shell/whole_program.h"
#include "storage/styles/style.h"
#include "storage/styles/view_type.h"
#include "viewkit/command_ids.h"
#include "viewkit/view/view_base.h"

namespace {

constexpr int kPreferences[] = {CommandLabelPrefs,      CommandDatePrefs,      CommandTitlePrefs,
                                CommandRefNumberPrefs,  CommandFactsPagePrefs, CommandErrorCheckPrefs,
                                CommandSpellingPrefs,   CommandFastfieldPrefs, CommandPicturePrefs,
                                CommandNameSearchPrefs, CommandHelpToolPrefs};
constexpr int kOfViews[] = {CommandPageSetup,  CommandZoom,   CommandPeopleToInclude,
                            CommandItems,      CommandTitle,  CommandGenerations,
                            CommandOptions,    CommandFormat, CommandBoxStyles,
                            CommandTextStyles, CommandSort,   CommandMaximumWidths};

// No options: whose boxes the other controls are about, and what only some printers can do.
constexpr int kWhoseBoxes = 1020, kEndlessPaper = 103;

std::string Shown(Window control) {
    if (IsSwitch(control)) return Button_GetCheck(control) ? "on" : "off";
    return ToUtf8(Window_GetText(control));
}

// Fills in each dialog when OnDialog reports it, and leaves it by the button that Open was given.
// Open runs one dialog from start to end; Try pairs two such runs, one confirmed and one
// cancelled, and compares what was seen.
class OptionDialogs : public WholeProgram {
  protected:
    void SetUp() override {
        WholeProgram::SetUp();
        main.show_help = [this](LParam topic) { topics += std::to_string(topic) + " "; };
    }

    int Below(int n) { return static_cast<int>(random() % static_cast<unsigned>(n)); }

    // A switch is clicked half of the time, a field has one character chosen and altered if it is
    // a digit, and a combo box gets any of its rows. Empty fields and characters other than digits
    // stay as they are.
    void Change(Window control) {
        const int id = Window_Id(control);
        if (IsSwitch(control) && id != kEndlessPaper) {
            if (Below(2)) Window_SendMessage(control, BM_CLICK);
        } else if (IsField(control) && !Window_GetText(control).empty()) {
            std::u16string text = Window_GetText(control);
            char16_t& digit = text[static_cast<std::size_t>(Below(static_cast<int>(text.size())))];
            if (digit < u'0' || digit > u'9') return;
            // 0 and 1 go up, 9 goes down, the others either way. No new 0 arises and the length
            // stays: "10" becomes "20" or "11", never "00".
            digit += digit <= u'1' || (digit < u'9' && Below(2)) ? 1 : -1;
            Window_SetText(control, text);
        } else if (const int rows = Combo_Count(control); rows && id != kWhoseBoxes) {
            Combo_SetSel(control, Below(rows));
            // Setting the selection from code sends no CBN_SELCHANGE on Windows, so the dialog has
            // to be told as if the user had chosen.
            Window_SendCommand(Window_Parent(control), Window_Id(control), CBN_SELCHANGE, control);
        }
    }

    static std::map<int, std::string> ContentsOf(Window dialog) {
        std::map<int, std::string> contents;
        for (const Window control : ControlsOf(dialog)) contents[Window_Id(control)] = Shown(control);
        return contents;
    }

    // The same window coming a second time means that it didn't close after its button was
    // pressed; it is then cancelled without being filled in again. Otherwise its contents are
    // read, changed and read again.
    void OnDialog(Window dialog) override {
        const bool refused = dialog == done;
        if (!refused) {
            title = ToUtf8(Window_GetText(dialog));
            if (const Window help = Dialog_Item(dialog, ID_HELP); Window_IsEnabled(help)) {
                topic += ToUtf8(Dialog_GetItemText(dialog, ID_HELP_TOPIC)) + " ";
                Window_SendCommand(dialog, ID_HELP, BN_CLICKED, help);
            }
            found = ContentsOf(dialog);
            for (const Window control : ControlsOf(dialog))
                if (Window_IsEnabled(control)) Change(control);  // another one may have greyed it
            // Read afresh after all the changes, since one control can alter or grey another.
            left = ContentsOf(dialog);
        }
        // A grey button can't confirm anything. The text put in `told` makes Try treat this round
        // as not stored, and the dialog is cancelled.
        const bool may_leave = Window_IsEnabled(Dialog_Item(dialog, leaves_by));
        if (!may_leave) told += "it can't be confirmed like this\n";
        const int button = refused || !may_leave ? IDCANCEL : leaves_by;
        done = dialog;
        Window_SendCommand(dialog, button, BN_CLICKED, Dialog_Item(dialog, button));
    }

    // Resets what belongs to one opening. The random generator goes on from where it was, so
    // repeated openings get different choices.
    void Open(const std::function<void()>& open, int button) {
        found.clear();
        left.clear();
        told.clear();
        done = nullptr;
        leaves_by = button;
        topic.clear();
        topics.clear();
        open();
        Run();
        EXPECT_EQ(topics, topic) << title << " has a Help button";
    }

    // What became of the choices that could be seen both times.
    static std::string Lost(const std::map<int, std::string>& before, const std::map<int, std::string>& now,
                            const std::set<int>& anew = {}) {
        // Controls present in just one of the two maps are passed over, because another choice may
        // have greyed or hidden them.
        std::string lost;
        for (const auto& [id, text] : now)
            if (const auto was = before.find(id);
                was != before.end() && was->second != text && !anew.contains(id))
                lost += "  #" + std::to_string(id) + ": " + was->second + " became " + text + "\n";
        return lost;
    }

    // Those in `anew` begin anew each time.
    void Try(const std::function<void()>& open, const std::string& where, const std::set<int>& anew = {}) {
        random.seed(1);  // an option that another dialog gets changes nothing here
        // With two rounds wanted, up to twenty are tried, as random choices may be refused with a
        // message. Too few accepted ones fail the test at the end and show those messages.
        int kept = 0;
        std::string messages;
        std::map<int, std::string> cancelled;
        for (int round = 0; round < 10 * rounds && kept < rounds; ++round) {
            Open(open, IDOK);
            // `cancelled` holds what the dialog showed before its last changes were cancelled, so
            // any difference now means that they were stored. It is empty in the first round and
            // after a refused one, and then nothing is compared.
            EXPECT_EQ(Lost(cancelled, found), "") << title << " kept what was cancelled (" << where << ")";
            // Copied because the next Open clears `left` and `told`.
            const std::map<int, std::string> chosen = left;
            const std::string message = told;
            // This opening shows whether the confirmed choices were stored. It also changes the
            // controls again before it cancels, which the next round checks.
            Open(open, IDCANCEL);
            cancelled.clear();
            messages += message;
            if (!message.empty()) continue;  // the user knows that something else was stored
            ++kept;
            cancelled = found;
            EXPECT_EQ(Lost(chosen, found, anew), "") << title << " (" << where << ")";
        }
        EXPECT_EQ(kept, rounds) << title << " (" << where << ")\n" << messages;
    }
    void Try(int command) {
        if (Main_IsCommandEnabled(main, command))
            Try([&] { Main_SendCommand(main, command); },
                "command " + std::to_string(command) + ", view " + std::to_string(main.app.view_kind));
    }

    std::mt19937 random;
    int rounds = 2;
    int leaves_by = IDCANCEL;
    std::string title, topic, topics;  // of help: wanted and shown
    std::map<int, std::string> found, left;  // by the control's id, when the dialog opened and when it closed
    Window done = nullptr;
};

// The kind of view has a copy of its options meanwhile.
class OwnStyle {
  public:
    // The members are initialised in the order of their declaration, so `before_` can use
    // `number_`. When either is 0 there is no style to replace, and the destructor restores none.
    OwnStyle(MainState& main, int kind)
        : main_(main),
          number_(View_StyleIndexOfType(kind)),
          before_(number_ ? Style_GetPermanent(*main.app.file, number_) : 0) {
        if (before_)
            Style_SetPermanent(*main.app.file, number_,
                               Style_CopyToFile(*main.app.file, before_, *main.app.file));
    }
    // The view is left first, so that it isn't showing while its style is exchanged.
    ~OwnStyle() {
        Main_ShowView(main_, EmptyView);
        if (before_) Style_SetPermanent(*main_.app.file, number_, before_);
    }
    // A second object would put the old style back once more, at a time of its own.
    OwnStyle(const OwnStyle&) = delete;
    OwnStyle& operator=(const OwnStyle&) = delete;

  private:
    MainState& main_;
    const int number_;
    const RecordNo before_;
};

TEST_F(OptionDialogs, KeepWhatWasChosen) {
    constexpr int memory = 6902;  // kept in whole pages
    Try([&] { Main_SendCommand(main, CommandStartupPrefs); }, "startup", {memory});
    for (const int command : kPreferences) Try(command);
    for (int kind = AncestorTree; kind <= MapView; ++kind) {
        for (const int command : kOfViews) {
            // Made before the view is shown, so that the view starts with the copy, and destroyed
            // after each command, so that the next one starts from the original options.
            const OwnStyle style(main, kind);
            Main_ShowView(main, kind);
            Run();
            if (main.app.view_kind == kind && main.chart) Try(command);
        }
    }
}

// These go to work when they are confirmed, or stand behind a button of another dialog.
class ChoicesForAJob : public OptionDialogs {
  protected:
    struct Job {
        std::string name;
        std::function<void()> open;
        std::set<int> anew = {};  // controls that begin anew each time
        int way_in = 0;           // the button that leads to the dialog
    };

    // With a `way_in`, the first dialog is merely the outer one: its button is posted, and the
    // next dialog is filled in. Once that has set `done`, whatever still appears is cancelled, the
    // outer dialog included. Without a `way_in` the first dialog is filled in at once.
    void OnDialog(Window dialog) override {
        if (way_in && !outer) {
            outer = dialog;
            Window_PostMessage(dialog, WM_COMMAND, static_cast<WParam>(way_in));
        } else if (done) {
            Window_SendCommand(dialog, IDCANCEL, BN_CLICKED, Dialog_Item(dialog, IDCANCEL));
        } else if (dialog != outer) {
            OptionDialogs::OnDialog(dialog);
            refusal = told;
        }
    }
    // Keeps a reference to the job, which must outlive the function returned.
    std::function<void()> Opening(const Job& job) {
        return [this, &job] {
            outer = nullptr;
            way_in = job.way_in;
            refusal.clear();
            job.open();
            told = refusal;  // and not what the work told
        };
    }

    int way_in = 0;
    Window outer = nullptr;
    std::string refusal;
};

// Tries each job's dialog, notes what they all show, reopens the file and expects the same again.
TEST_F(ChoicesForAJob, AreThereTheNextTimeAndInTheReopenedFile) {
    constexpr int destination = 1001, charset = 1002, version = 1006, submitter = 1007, index_options = 105;
    const std::string ged = File_TempFile("job.ged");
    // The inner function copies `readers`, a parameter that is gone by the time the job runs.
    const auto write = [&](GedReaders readers) {
        return [=, this] { Ged_ExportWithUser(main.app.main_window, *main.app.file, ged, readers); };
    };
    // Imports one person into a new file, with options that the user is asked for. Cancelling ends
    // in the exception, after which the work file is still closed and both files are deleted.
    const auto append = [&] {
        const std::string work = File_TempFile("job.vkw"), more = File_TempFile("more.ged");
        std::ofstream(more) << "0 HEAD\n1 CHAR UTF-8\n0 @I1@ INDI\n1 NAME Ann\n0 TRLR\n";
        std::unique_ptr<FamilyFile> file = Db_Create(work);
        const UndoAction action(*main.app.file, 0);
        try {
            Ged_ImportForAppend(*file, *main.app.file, more, Ged_AskOptions(main.app.main_window, more));
        } catch (const ProgramError&) {  // cancelled
        }
        Db_Close(file);
        for (const std::string& path : {work, more}) File_Delete(path);
    };
    const auto book = [&] { return BookList_GetCurrent(*main.app.file); };
    const Job jobs[] = {
        {"GEDCOM for others", write(GedReaders::AnyProgram), {destination, charset}},
        {"GEDCOM as last time", write(GedReaders::AsLastTime), {version, charset}},
        {"submitter", write(GedReaders::AnyProgram), {}, submitter},
        {"import", append},
        {"index", [&] { Main_SendCommand(main, CommandIndex), Run(); }, {}, index_options},
        {"errors to find", [&] { Main_SendCommand(main, CommandFindErrors), Run(); }},
        {"slide show",
         [&] {
             Main_SendCommand(main, CommandSlideShow), Run();
             Main_ShowView(main, FamilyPage);
         }},
        {"book", [&] { BookPropsDlg_Run(main.app.main_window, *main.app.file, book()); }},
        {"header and footer", [&] { BookHeaderDlg_Run(main.app.main_window, *main.app.file, book()); }},
        {"item of a book",
         [&] {
             ItemPropsDlg_Run(main.app.main_window, *main.app.file,
                              Book_GetItems(*main.app.file, book()).back());
         }},
    };
    {
        // Gives the dialogs something to work on: a current book with an item, an object with a
        // caption, and export texts. The digits matter, because Change skips empty fields and
        // alters nothing but digits.
        const UndoAction action(*main.app.file, 0);
        BookList_SetCurrent(*main.app.file, BookList_NewBook(*main.app.file, u"Book 1", u"Ann 1"));
        BookList_Add(*main.app.file, book(), BookMaxItems, {BookPlaceholder, u"Map 1"}, {});
        Scrap_InsertAt(*main.app.file, IndRef(main.app.individual), 0,
                       {Obj_NewCaptionedAttch(*main.app.file, u"Mill")});
        for (const StyleKey key : {GedKeyStake, GedKeyUnit, GedKeyComment1, GedKeyComment2})
            Style_SetString(*main.app.file, Style_GetPermanent(*main.app.file, PermGedcomExport), key, u"1");
    }
    rounds = 12;  // some choices are grey beside most others
    for (const Job& job : jobs) Try(Opening(job), job.name, job.anew);
    std::vector<std::map<int, std::string>> kept;  // some have choices in common
    // A second pass, once all jobs have been tried: a later job may have changed a choice that an
    // earlier one shares.
    for (const Job& job : jobs) {
        Open(Opening(job), IDCANCEL);
        kept.push_back(found);
        EXPECT_FALSE(found.empty()) << job.name;
    }
    Main_ShowView(main, EmptyView);
    Main_CloseFile(main, Changes::Keep);
    ASSERT_TRUE(Main_OpenPath(main, path));
    Run();
    for (std::size_t i = 0; i < std::size(jobs); ++i) {
        Open(Opening(jobs[i]), IDCANCEL);
        EXPECT_EQ(found, kept[i]) << jobs[i].name;
    }

    // What is proposed for other programs doesn't replace the destination of last time.
    const std::string proposed = "Any program";
    // Each round notes the destination of last time, then confirms the export for others with
    // random choices. It ends when the noted one isn't the proposal but the confirmed one is.
    // Reopening must then still show the noted one.
    std::string before;
    for (int round = 0; round < 100 && (before == proposed || left[destination] != proposed); ++round) {
        Open(Opening(jobs[1]), IDCANCEL);
        before = found[destination];
        Open(Opening(jobs[0]), IDOK);
    }
    Open(Opening(jobs[1]), IDCANCEL);
    EXPECT_NE(before, proposed);
    EXPECT_EQ(found[destination], before);
    File_Delete(ged);
}

}  // namespace
