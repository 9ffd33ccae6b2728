/*
 * Gathers the texts for the boxes on the program, the family file and the computer, and counts the
 * marriages between relatives. The first two boxes are lists of control numbers with texts, which
 * one small dialog class puts in place, and the third hands its values to a ready-made dialog. All
 * of it reads from the application state when the command comes. The count walks through the
 * auxiliary records under a wait box, and turns into an estimate when an error breaks it off.
 */
#include "shell/help/about.h"

#include <filesystem>

#include "model/kin/family_links.h"
#include "model/kin/relations.h"
#include "model/people/marriage.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/progress.h"
#include "platform/base/system.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/printing/printer.h"
#include "platform/ui/windows/input.h"
#include "shell/start/edition.h"
#include "storage/file/file_services.h"
#include "storage/records/aux_record.h"
#include "storage/records/ind_record.h"
#include "storage/styles/style.h"
#include "texts/labels.h"
#include "texts/shell.h"
#include "viewkit/controls/bitmap_button.h"
#include "viewkit/dialogs/dialog_object.h"
#include "viewkit/view/view_base.h"

namespace {

using ShownTexts = std::vector<std::pair<int, std::u16string>>;  // by control

// Shows texts, and perhaps a picture.
class InfoBox : public DialogObject {
  public:
    explicit InfoBox(ShownTexts texts, std::string picture = {})
        : texts_(std::move(texts)), picture_(std::move(picture)) {}

  private:
    void OnOpen() override {
        // The picture's control is touched only when a picture was named, so a dialog without
        // control 100 can use this class too, as long as it passes no name.
        constexpr int picture = 100;
        for (const auto& [control, text] : texts_) SetText(control, text);
        if (!picture_.empty()) BmPicture_SetBitmapName(Item(picture), ToUtf16(picture_));
    }
    void OnClick(int id) override {
        if (id == IDOK || id == IDCANCEL) End(1);
    }

    ShownTexts texts_;
    std::string picture_;
};

// Tokens are replaced once, after the parts are joined, so the replacement sees the whole text and
// not its single pieces.
std::u16string Joined(std::initializer_list<int> texts) {
    std::u16string all;
    for (const int text : texts) all += String_Load(text);
    return Text_ReplaceTokens(all);
}

std::u16string Number(std::uint64_t number) { return ToUtf16(std::to_string(number)); }

// Can be asked about a record of another kind: that is simply false. So is a marriage with only
// one partner known, as there is nobody to compare.
bool IsBetweenRelatives(const FamilyFile& file, RecordNo record) {
    if (!Mrg_IsMrg(file, record)) return false;
    const RecordNo husband = Rec_GetHusband(file, record), wife = Rec_GetWife(file, record);
    return husband && wife && Kin_ShareAncestor(file, husband, wife);
}

}  // namespace

void About_Run(const CommandCall& call) {
    enum { Purpose = 101, Terms, Notes, Sources };
    const EditionTraits traits = Edition_Traits();
    const int edition = Vkw_Edition();
    const Window owner = call.main.app.main_window;
    // With Ctrl held down this edition opens a different dialog, which gets two texts only, and
    // the usual one is left out.
    if (edition == EditionSleuth && Key_IsDown(VK_CONTROL)) {
        InfoBox({{Purpose, Joined({Text::Libraries})}, {Terms, Joined({Text::PlacesFrom})}}, traits.picture)
            .Run("VKXDLGABOUT", owner);
        return;
    }
    // These two editions refer to the license; the others show the program's name, the user's file
    // and the thanks in the same control.
    const bool has_license = edition == EditionViewer || edition == EditionArchive;
    InfoBox({{Purpose, Joined({edition == EditionDisc ? Text::PurposeOfDisc : Text::Purpose})},
             {Terms, has_license ? Joined({Text::ReadLicense})
                                 : Joined({Text::ProgramNameLine, Text::YourFile, Text::Thanks})},
             {Notes, Joined({Text::NotesStayHere})},
             {Sources, Joined({Text::PlacesFrom})}},
            traits.picture)
        .Run(Label(traits.is_viewer ? Name::ViewerDialog : Name::MainDialog), owner);
}

void FileStatus_Run(const CommandCall& call) {
    enum { People = 1006, Size, Name, Records = 1010 };
    const std::u16string none = String_Load(Text::NoFile);
    // Without an open file all four controls say so. Otherwise the whole list is replaced, so no
    // control keeps this text.
    ShownTexts texts{{Name, none}, {Size, none}, {People, none}, {Records, none}};
    if (const FamilyFile* file = call.main.app.file.get()) {
        const std::uint64_t bytes = Db_GetFileSize(*file);
        // Whole kilobytes, rounded down: 5,000 bytes give 4 KB, and 1,000 bytes give 0 KB. A size
        // of 0 bytes counts as not known.
        texts = {{Name, Main_GetFileTitle(call.main)},
                 {Size, bytes ? Number(bytes / 1024) + u" KB" : String_Load(Text::SizeUnknown)},
                 {People, Number(Ind_GetCount(*file))},
                 {Records, Number(Aux_GetInUse(*file))}};
    }
    InfoBox(std::move(texts)).Run("VKWDlgStatus", call.main.app.main_window);
}

void SysInfo_Run(const CommandCall& call) {
    const AppState& app = call.main.app;
    PrinterNames printer;
    // The printer names are kept in the style of the view, inside the file. Both a file and a
    // style index other than 0 are needed before they can be read.
    if (const int index = View_StyleIndexOfType(app.view_kind); app.file && index) {
        const auto name = [&](StyleKey key) {
            return ToUtf8(Style_GetString(*app.file, Style_GetPermanent(*app.file, index), key));
        };
        printer = {name(Opt::PrinterDriver), name(Opt::PrinterName), name(Opt::PrinterPort)};
    }
    // The default printer steps in only when all three names are empty. A style that names just a
    // port keeps it, and isn't mixed with the default.
    if (printer.driver.empty() && printer.device.empty() && printer.port.empty())
        printer.device = Printer_Default().device;
    // With an error code to fill, read_symlink gives an empty path instead of throwing, so the box
    // opens even where the link can't be read.
    std::error_code unknown;
    Dlg_SysInfo(app.main_window,
                String_Load(Vkw_Edition() == EditionDisc ? Text::TitleOfDisc : Text::SystemInformation),
                std::filesystem::read_symlink("/proc/self/exe", unknown),
                app.file ? File_Split(app.file->path).folder : std::string(), printer.device, printer.driver,
                printer.port);
}

std::uint64_t Stats_CountRelated(const FamilyFile& file) {
    // The loop ends before this number and begins at 1, so record 0 is never looked at.
    const RecordNo end = Aux_GetCount(file);
    std::uint64_t related = 0;
    // Declared outside the try block, because the estimate needs to know how far the loop came.
    RecordNo record = 1;
    try {
        const WaitBoxScope box(Text::Counting);
        WaitBox_SetRange(0, 100);
        for (; record < end; ++record) {
            WaitBox(record, end);
            related += IsBetweenRelatives(file, record);
        }
    } catch (const ProgramError&) {
        // Assumes that the rest is like the part already seen: 6 found on reaching record 300 of
        // 1000 give 6 * 1000 / 300 = 20. Multiplying first keeps the fraction from being lost, and
        // the division is sound because record begins at 1.
        return related * end / record;
    }
    return related;
}

void Stats_ShowRelated(const CommandCall& call) {
    // A file must be open when this command runs.
    const FamilyFile& file = *call.main.app.file;
    const std::uint64_t related = Stats_CountRelated(file);
    // The second number is the count of people, not of marriages, so the two don't make a share of
    // all marriages.
    MsgBox_String(call.main.app.main_window, u"RNQ: " + Number(related) + u" / " + Number(Ind_GetCount(file)),
                  MB_OK);
}
