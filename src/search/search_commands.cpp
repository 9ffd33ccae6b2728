#include "search/search_commands.h"

#include "model/kin/family_links.h"
#include "search/find/find_dialog.h"
#include "search/include/include_dialog.h"
#include "search/include/scope_dialogs.h"
#include "search/replace/replace_dialog.h"
#include "search/rules/error_dialogs.h"
#include "search/tools/calculator_dialogs.h"
#include "search/tools/spelling_commands.h"
#include "storage/styles/style.h"
#include "storage/styles/view_type.h"
#include "viewkit/command_handlers.h"
#include "viewkit/view/view_services.h"

void Search_Startup() {
    Find_Startup();
    Spell_Startup();
    Command_SetHandler(CommandFind, [](AppState& app) { Find_Control(app, FindAction::Open); });
    Command_SetHandler(CommandFindErrors, DataErr_RunFindErrors);
    Command_SetHandler(CommandReplace, Replace_RunCommand);
    Command_SetHandler(CommandSpellCheck, Spell_RunCommand);
    Command_SetHandler(CommandSpellingPrefs, Pref_RunSpellCheck);
    Command_SetHandler(CommandRelationshipCalculator, RelCalc_Run);
    Command_SetHandler(CommandSoundexCalculator, Soundex_RunCalculator);
    View_SetDialog(CommandPeopleToInclude, {}, IndInc_RunScopeDialog);
    View_Services().choose_batch = [](ViewState& view) {
        return IndInc_RunDialog(view.owner->main_window, *view.owner->file, GroupCommon,
                                {view.style, view.style_index, true});
    };
    View_SetDialog(CommandOptions, {PermDataErrors}, DataErrRpt_RunOptions);
}

bool Search_ReturnToFamilyPage(AppState& app) {
    return app.view_kind == FamilyPage || View_Services().show_view(app, FamilyPage);
}

RecordRef Search_GetShownNote(const AppState& app) {
    if (app.view_kind == MarriageNotesPage)
        return MrgRef(app.marriage ? app.marriage : Rec_GetPrefMarriage(*app.file, app.individual));
    return IndRef(app.view_kind == NotesPage ? app.individual : 0);
}
