#include "exchange/gedcom/import/import_dialog.h"

#include "exchange/gedcom/import/import_items.h"
#include "exchange/items/items_dialog.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/dialogs/msgbox.h"
#include "texts/exchange.h"
#include "viewkit/dialogs/text_viewer.h"

namespace {

constexpr int DropUnderscores = 1001, SpacePlaces = 1002, KeepStart = 1003, KeepEnd = 1004,
              ItemsButton = 1005;

constexpr int LogColumns = 80;

// People in a full family file: each takes nine of its AuxMaxRecords records on average.
constexpr long long kUsualRoom = 450000;

struct ImportQuestion {
    GedImportOptions& options;
    GedItems items;
    bool chose_items = false;
};

LResult OptionsProc(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        Window_SetLong(dialog, SLOT_USER, lParam);
        const GedImportOptions& options = FromParam<ImportQuestion>(lParam)->options;
        Dialog_Check(dialog, DropUnderscores, options.drop_underscores);
        Dialog_Check(dialog, SpacePlaces, options.space_places);
        Dialog_Check(dialog, options.keep_place_start ? KeepStart : KeepEnd, 1);
    }
    if (message == WM_COMMAND && HiWord(wParam) == BN_CLICKED) {
        auto& question = *FromParam<ImportQuestion>(Window_GetLong(dialog, SLOT_USER));
        switch (LoWord(wParam)) {
            case ItemsButton: question.chose_items |= ImpMap_RunItemsDialog(dialog, question.items); return 0;
            case IDOK:
                question.options.drop_underscores = Dialog_IsChecked(dialog, DropUnderscores) != 0;
                question.options.space_places = Dialog_IsChecked(dialog, SpacePlaces) != 0;
                question.options.keep_place_start = Dialog_IsChecked(dialog, KeepStart) != 0;
                Dialog_End(dialog, 1);
                return 0;
            case IDCANCEL: Dialog_End(dialog, 0); return 0;
            case ID_HELP: DlgBoxPostHelpMsg(dialog); return 0;
        }
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

}  // namespace

GedAskImport Ged_AskOptions(Window owner, const std::string& path) {
    return [owner, path](FamilyFile& file, const GedImporter& import, GedImportOptions& options) {
        const auto people = static_cast<long long>(import.CountPeople());
        // It depends on what is told about them, so the user may try.
        if (people > kUsualRoom && MsgBox_StringId(owner, Text::TooManyToImport, MB_YESNO | MB_ICONQUESTION,
                                                   {}, {File_Title(path), people, kUsualRoom}) != IDYES)
            return false;
        ImportQuestion question{options, GedItems(file, import, GedOrigin::File)};
        if (!VkwDlg_Box("VKWDlgGEDImpOptions", owner, OptionsProc, AsParam(&question))) return false;
        if (question.chose_items) options.facts = question.items.Finish();
        return true;
    };
}

GedAskImport Ged_AskItems(Window owner) {
    return [owner](FamilyFile& file, const GedImporter& import, GedImportOptions& options) {
        GedItems items(file, import, GedOrigin::Archive);
        if (!ImpMap_RunItemsDialog(owner, items)) return false;
        options.facts = items.Finish();
        return true;
    };
}

void Ged_ShowResult(Window owner, const std::string& path, const std::string& target,
                    const GedImported& result) {
    const std::u16string from = File_Title(path), to = File_Title(target);
    const long long warnings = result.warnings;
    if (!warnings) {
        MsgBox_StringId(owner, Text::ImportDone, MB_OK | MB_ICONINFORMATION, {}, {from, to});
        return;
    }
    if (MsgBox_StringId(owner, Text::DoneWithLog, MB_YESNO | MB_ICONQUESTION, {}, {from, to, warnings}) !=
        IDYES)
        return;
    const std::u16string title = Text_Format(String_Load(Text::ImportLogTitle), {ToUtf16(result.log)});
    if (!TextView_ShowFile(owner, title, result.log, LogColumns))
        MsgBox_StringId(owner, Text::ImportLogCantBeShown, MB_OK | MB_ICONEXCLAMATION, {},
                        {ToUtf16(result.log)});
}
