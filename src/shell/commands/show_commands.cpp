/*
 * Does the work that comes before or in place of showing a view, by looking at the kind of view
 * now on the screen. The two functions that prepare return true if the caller may go on, and false
 * if the command has been dealt with here.
 */
#include "shell/commands/show_commands.h"

#include "platform/ui/dialogs/msgbox.h"
#include "texts/shared.h"
#include "viewkit/view/view_messages.h"

bool Main_PrepareScrapbook(const CommandCall& call) {
    AppState& app = call.main.app;
    if (app.view_kind == ScrapbookView) {
        Main_ForwardCommand(call);
        return false;
    }
    // The general command follows the view: if that shows a family, the scrapbook is the
    // marriage's. The other commands say it themselves.
    app.scrapbook_of_marriage = call.command == CommandScrapbookView
                                    ? Window_SendMessage(app.view, VIEW_SHOWS_FAMILY) != 0
                                    : call.command == CommandMarriageScrapbook;
    return true;
}

bool Main_PrepareBooks(const CommandCall& call) {
    const AppState& app = call.main.app;
    if (Book_Count(*app.file) > 1) return true;  // the first holds the saved views
    if (app.file->IsReadOnly())
        MsgBox_Warning(app.main_window, Text::BookCantBeMade);
    else
        Main_SendCommand(call.main, CommandNewBook);
    return false;
}

void Main_InsertPicture(const CommandCall& call) {
    // A reference, not a copy: Main_SendCommand can change the view, and the last test must see
    // the new kind. If the scrapbook didn't open, the picture isn't forwarded.
    const int& kind = call.main.app.view_kind;
    const bool types_people = kind == FamilyPage || (kind >= FactsPage && kind <= MarriageNotesPage);
    if (types_people) Main_SendCommand(call.main, CommandScrapbookView);
    if (!types_people || kind == ScrapbookView) Main_ForwardCommand(call);
}

void Main_ExportReport(const CommandCall& call) {
    const int kind = call.main.app.view_kind;
    // Other kinds of view are passed over without a message. The range depends on the order of the
    // kinds in their enum.
    if (kind == OutlineTree || kind == KinshipReport || kind == CustomReport || kind == LabelsView ||
        (kind >= RelationshipReport && kind <= AlternateFactsReport))
        Window_PostMessage(call.main.app.view, VIEW_EXPORT);
}
