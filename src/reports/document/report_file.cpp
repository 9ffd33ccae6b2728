#include "reports/document/report_file.h"

#include "platform/base/errors/error.h"
#include "platform/base/files/scoped_files.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/dialog.h"
#include "richtext/text_writer.h"
#include "texts/reports.h"
#include "viewkit/dialogs/file_dialogs.h"
#include "viewkit/view/view_services.h"

namespace {

enum FileType { RtfFile = 1, TextFile = 2 };  // as in Text::ReportFileTypes

const char* ExtensionOf(int type) { return type == TextFile ? "txt" : "rtf"; }

void RptDoc_Export(const RichTextDoc& doc, const RtfPaper& paper, const std::string& path, int type) {
    SafeFile file(path);
    const WaitBoxScope box(Text::Saving);
    const ByteSink sink = [&](std::string_view bytes) { file.Write(bytes); };
    type == TextFile ? PlainText_Write(doc, sink, WaitBox) : Rtf_Write(doc, sink, paper, WaitBox);
    file.Commit();
}

// The dialog itself adds the extension, so that it asks about the very file that would be replaced.
LResult FollowType(Window page, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) Window_SetLong(page, SLOT_RECORD, lParam);
    auto* dialog = FromParam<FileDialog>(Window_GetLong(page, SLOT_RECORD));
    if (dialog && message == WM_COMMAND && LoWord(wParam) == FILEDLG_TYPES)
        dialog->default_extension = ExtensionOf(dialog->filter_index);
    return VkwDlg_DefWndProc(page, message, wParam, lParam);
}

}  // namespace

void RptView_SaveDialog(Window owner, const RichTextDoc& doc, const RtfPaper& paper, int title) {
    FileDialog dialog{.owner = owner,
                      .filter = String_Load(Text::ReportFileTypes),
                      .title = String_Load(title),
                      .flags = OFN_OVERWRITEPROMPT | OFN_HIDEREADONLY | OFN_ENABLEHOOK | OFN_ENABLETEMPLATE,
                      .default_extension = ExtensionOf(RtfFile),
                      .hook = FollowType,
                      .template_name = "VKWDLGSAVELIST95"};
    try {
        if (!CommDlg_GetSaveFileName(dialog)) return;
        // A typed extension says more than the list.
        for (const int type : {RtfFile, TextFile})
            if (File_CheckExt(dialog.path, ExtensionOf(type))) dialog.filter_index = type;
        RptDoc_Export(doc, paper, dialog.path, dialog.filter_index);
    } catch (const ProgramError& error) {
        // A full disk elsewhere is no reason to close the family file, which was only read.
        if (ErrorLevel(error.code()) > LevelClosesFile) throw;
    }
}

bool RptView_Upload(ViewState& view, const RichTextDoc& doc, const RtfPaper& paper, int kind) {
    const ScopedTempFile file;
    RptDoc_Export(doc, paper, file.path(), RtfFile);
    return View_Services().upload(view, file.path(), kind);
}
