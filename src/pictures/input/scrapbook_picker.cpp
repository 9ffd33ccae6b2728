/*
 * Lets the user choose a person and then one of the pictures in that person's scrapbook or in
 * those of the marriages, and also sends a picture to the upload service. Picker marks the owners
 * of what is on offer, shows an index of them alone, and then fills a list whose item data are
 * attachment numbers. The person chosen last is kept in question_ and steers each new filling. The
 * upload falls back on the same picker when it was given no picture.
 */
#include "pictures/input/scrapbook_picker.h"

#include "model/kin/family_links.h"
#include "model/names/record_names.h"
#include "model/people/attachment_list.h"
#include "model/people/marriage.h"
#include "pictures/picture_services.h"
#include "pictures/store/stored_picture.h"
#include "platform/base/files/scoped_files.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/input.h"
#include "search/index/people_index_dialog.h"
#include "storage/styles/style.h"
#include "texts/pictures.h"
#include "viewkit/controls/picture_preview.h"
#include "viewkit/dialogs/option_dialog.h"

namespace {

constexpr char kDialog[] = "VKWDlgInsertScrapbookPicture";
constexpr int kPersonHelp = 19520000;
enum Control {
    Preview = 201,
    ShowsPreview = 202,
    Pictures = 206,
    Heading = 207,
    OtherPerson = 208,
    ShowsCaption = 209
};

class Picker {
  public:
    Picker(FamilyFile& file, const ScrapbookQuestion& question) : file_(file), question_(question) {}

    // The person comes first: leaving the index ends everything with an empty choice. `choice` is
    // filled in `accept`, while the controls can still be read, so a dialog that is cancelled
    // leaves attachment 0.
    ScrapbookChoice Run(Window owner) {
        if (!ChoosePerson(owner)) return {};
        ScrapbookChoice choice;
        const auto accept = [&](OptionDialog& dialog) {
            choice = {Selected(dialog), dialog.IsOn(ShowsCaption)};
            return true;
        };
        const auto message = [](OptionDialog& dialog, unsigned what, WParam wParam, LParam) {
            // The control's id is in the low word and the notification in the high word. OK is
            // posted and not sent, so the list box is done with its double click before the dialog
            // acts on it.
            if (what == WM_COMMAND && wParam == MakeLong(Pictures, LBN_DBLCLK))
                Window_PostMessage(dialog.window(), WM_COMMAND, IDOK);
            return std::optional<LResult>();
        };
        const auto asks_caption = [&](const OptionDialog&) { return question_.asks_caption; };
        OptionDlg_Run(owner, &file_, file_.IsReadOnly() ? 0 : Style_GetPermanent(file_, PermScrapbook),
                      {.dialog = kDialog,
                       .action = -1,
                       .options = {Option_Check(ShowsPreview, Opt::PreviewPicture),
                                   Option_Check(ShowsCaption, Opt::PreviewCaption).When(asks_caption)},
                       .changed = [&](OptionDialog& dialog, int control) { OnCommand(dialog, control); },
                       .accept = accept,
                       .message = message});
        return choice;
    }

  private:
    // Record 0 must not reach Attch_GetType, hence the test before it.
    bool IsOffered(RecordNo attachment) const {
        return Obj_IsPicture(file_, attachment) ||
               (question_.with_objects && attachment && Attch_GetType(file_, attachment) == AttchOle);
    }

    // Attachments know their owners, and there are far fewer of them than of people.
    void MarkOwners() {
        // The marks are shared work space of the file, so old ones go first. A marriage's picture
        // marks both partners, and a missing one is 0 and passed over: husband 3 without a wife
        // marks only 3.
        file_.marks.Clear();
        for (RecordNo n = 1; n < Aux_GetCount(file_); ++n) {
            if (!Attch_IsAttch(file_, n) || !IsOffered(n)) continue;
            const RecordNo marriage = Attch_GetMrgOwner(file_, n);
            for (const RecordNo person :
                 {marriage ? Rec_GetHusband(file_, marriage) : Attch_GetIndOwner(file_, n),
                  marriage ? Rec_GetWife(file_, marriage) : 0})
                if (person) file_.marks.Set(person, true);
        }
    }

    // Called at the start and again for another person, so the marks are set anew each time. The
    // marked lists are needed in both orders while the index runs and are freed after it, whether
    // or not somebody was chosen. Cancelling returns false and leaves question_.individual as it
    // was.
    bool ChoosePerson(Window owner) {
        MarkOwners();
        if (!file_.marks.Count()) return MsgBox_Warning(owner, Text::NobodyHasPicture), false;
        for (const IndOrder order : {IndOrder::ByName, IndOrder::ByBirth})
            NameNdx_BuildMarkedList(file_, order);
        const RecordNo chosen = IndIndex_Run(owner, file_,
                                             {.title = String_Load(Text::WhosePicture),
                                              .selected = question_.individual,
                                              .list = IndList::Marked,
                                              .can_go_to_family = false,
                                              .can_change_options = false,
                                              .help_topic = kPersonHelp})
                                    .individual;
        for (const IndOrder order : {IndOrder::ByName, IndOrder::ByBirth})
            NameNdx_FreeMarkedList(file_, order);
        if (chosen) question_.individual = chosen;
        return chosen;
    }

    // `text` names a picture without a caption, by `numbers` and its own.
    void AddPictures(Window list, RecordRef owner, int text, std::vector<TextArg> numbers) const {
        // Makes room for the picture's own number behind those of the caller: {} becomes {3} for
        // the third picture, and {2} becomes {2, 3}.
        numbers.emplace_back();
        for (int number = 1; number <= Rec_GetScrapbookCount(file_, owner); ++number) {
            const RecordNo attachment = Rec_GetAttch(file_, owner, AttchFixedPositions + number);
            // Skipped entries keep their number: with something else in second place, the pictures
            // are called 1 and 3.
            if (!IsOffered(attachment)) continue;
            numbers.back() = 0LL + number;
            const std::u16string caption = Attch_GetText(file_, attachment, ATTCH_CAPTION);
            ListBox_Add(list, caption.empty() ? Text_Format(String_Load(text), numbers) : caption,
                        attachment);
        }
    }

    void Fill(const OptionDialog& dialog) const {
        const Window list = dialog.Item(Pictures);
        ListBox_Clear(list);
        AddPictures(list, IndRef(question_.individual), Text::OwnPicture, {});
        const std::vector<RecordNo> marriages = Rec_GetMarriages(file_, question_.individual);
        // `which` counts the marriages, also those without pictures, so a picture of the second
        // marriage is named with 2 even if the first has none. The numbered wording must directly
        // follow the plain one among the text ids, because it is reached by `text + 1`.
        for (long long which = 1; const RecordNo marriage : marriages) {
            const int text =
                Mrg_IsPartnership(file_, marriage) ? Text::PartnersPicture : Text::MarriagePicture;
            if (marriages.size() == 1)
                AddPictures(list, MrgRef(marriage), text, {});
            else
                AddPictures(list, MrgRef(marriage), text + 1, {which++});
        }
        ListBox_SetSel(list, 0);
        Window_SetText(
            dialog.Item(Heading),
            Text_Format(String_Load(Text::PicturesOf), {Rec_IndName(file_, question_.individual, NameFull)}));
    }

    // No selected row gives 0, which also stands for no choice and for an empty preview.
    static RecordNo Selected(const OptionDialog& dialog) {
        const int row = ListBox_GetSel(dialog.Item(Pictures));
        return row < 0 ? 0 : static_cast<RecordNo>(ListBox_GetData(dialog.Item(Pictures), row));
    }

    void OnCommand(const OptionDialog& dialog, int control) {
        // Control 0 fills the list without asking for a person. If the user cancels the choice of
        // another person, the list stays as it is. Any other change just renews the preview below.
        if (control == 0 || (control == OtherPerson && ChoosePerson(dialog.window()))) {
            Fill(dialog);
            Focus_Set(dialog.Item(Pictures));  // or Enter would ask for a person again
        }
        PicPreview_Show(dialog.Item(Preview), file_, dialog.IsOn(ShowsPreview) ? Selected(dialog) : 0);
    }

    FamilyFile& file_;
    // A copy, because ChoosePerson writes the chosen person into it.
    ScrapbookQuestion question_;
};

}  // namespace

ScrapbookChoice Pic_InsertScrapbookPicture(FamilyFile& file, Window owner,
                                           const ScrapbookQuestion& question) {
    return Picker(file, question).Run(owner);
}

bool Pic_CanUpload() { return Pic_Services().can_upload(); }

void Pic_UploadScrapbookPicture(Window owner, FamilyFile& file, RecordNo individual, RecordNo attachment) {
    constexpr int longest_side = 800;
    constexpr std::size_t title_length = 51;
    // An attachment that isn't a picture brings a warning, and then the user chooses one just as
    // if none had been given.
    if (attachment && !Obj_IsPicture(file, attachment)) MsgBox_Warning(owner, Text::OnlyPictures);
    if (!Obj_IsPicture(file, attachment))
        attachment =
            Pic_InsertScrapbookPicture(file, owner, {.individual = individual, .asks_caption = false})
                .attachment;
    if (!attachment) return;
    // Only the title is cut, to 51 UTF-16 units; the description goes in whole.
    PictureUpload upload{Attch_GetText(file, attachment, ATTCH_CAPTION).substr(0, title_length),
                         Attch_GetText(file, attachment, ATTCH_DESCRIPTION)};
    if (!Pic_Services().describe_upload(owner, upload)) return;
    // This comes after describe_upload, so it also replaces a title that is empty when that call
    // returns.
    if (upload.title.empty()) upload.title = String_Load(Text::UntitledPicture);
    // The file is tied to this scope, so post_upload must have finished with the path when it
    // returns.
    const ScopedTempFile jpeg(File_TempFile("VKWPICTURE.jpg"));
    if (!Obj_ExportPicture(file, attachment, jpeg.path(), longest_side))
        return MsgBox_Warning(owner, Text::ObjectIsDamaged);
    Pic_Services().post_upload(owner, jpeg.path(), upload);
}
