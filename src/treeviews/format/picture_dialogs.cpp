// The picture behind a chart, and the properties of the pictures and captions that are placed on it.

#include <utility>

#include "boxes/placed_pictures.h"
#include "model/people/attachment_list.h"
#include "pictures/input/insert_picture.h"
#include "pictures/store/object_change.h"
#include "pictures/store/stored_picture.h"
#include "platform/base/errors/kept_error.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/file/preferences.h"
#include "storage/objects/attachment.h"
#include "storage/pages/undo.h"
#include "texts/labels.h"
#include "texts/treeviews.h"
#include "texts/undo.h"
#include "treeviews/format/format_common.h"
#include "treeviews/format/format_dialogs.h"

namespace {

// A picture that is chosen is in the file at once. Its action stays open, so that OK makes one step of it
// all, and any other end of the dialog takes it back.
class ChosenPicture {
  public:
    explicit ChosenPicture(FamilyFile& file) : file_(file) {}
    // Without a chosen picture there is nothing to release or undo. Otherwise the hold on the
    // cache goes first, and the action is taken back unless Keep() was called. That step is
    // wrapped because an exception that left a destructor would end the program.
    ~ChosenPicture() {
        if (!attachment_) return;
        Cache_SetHold(file_, false);
        if (!kept_) EvenWhenFailing([this] { action_->TakeBack(); });
    }
    ChosenPicture(const ChosenPicture&) = delete;
    ChosenPicture& operator=(const ChosenPicture&) = delete;

    // Returns false when the insertion yields 0, and an earlier choice then stays in force. A
    // second choice goes on with the action that is already open, so that one undo step covers
    // them all.
    bool Choose(Window owner) {
        const RecordNo chosen = Pic_InsertFromFile(file_, 0, owner, false);
        if (!chosen) return false;
        if (!action_) action_.emplace(file_);
        Cache_SetHold(file_, true);
        // The exchange makes the new picture current and hands back the one before it. On the
        // first choice that is 0, and nothing is detached.
        if (const RecordNo before = std::exchange(attachment_, chosen)) Rec_DetachAttch(file_, before);
        Attch_SetFlag(file_, chosen, ATTCH_IS_PICCAPT, true);
        return true;
    }
    RecordNo attachment() const { return attachment_; }
    void Keep() { kept_ = true; }

  private:
    FamilyFile& file_;
    std::optional<UndoAction> action_;
    RecordNo attachment_ = 0;
    bool kept_ = false;
};

// A caption has its width as its one property. The limits are nearly the same length in both
// systems: 12 inches are 30.48 cm. The label of the unit that isn't in use is hidden.
bool CaptionPropDlg_Run(ViewState& view) {
    enum { InInches = 1005, InCm = 1006, Width = 1007 };
    const bool metric = DBPrefsIsMetric(view.owner->file.get());
    return OptionDlg_Run(view, {.dialog = Label(Name::CaptionPropertiesTemplate),
                                .action = Undo::CaptionProperties,
                                .options = {Option_Length(Width, Opt::CaptionWidth, 0.5, metric ? 30 : 12)},
                                .prepare = [&](OptionDialog& d) { d.Hide({metric ? InInches : InCm}); }});
}

}  // namespace

bool BkgPicDlg_Run(ViewState& view) {
    enum {
        Display = 1001,
        FileName = 1002,
        Choose = 1003,
        Centered = 1004,
        Resize = 1006,
        Fade = 1007,
        NameCaption = 1009
    };
    FamilyFile& file = *view.owner->file;
    // Read before the dialog runs, since the stored step overwrites the setting and still needs
    // the old record to delete it.
    const RecordNo current = view.Setting(Opt::Backdrop);
    // Lives until this function returns, so its destructor runs after the dialog has ended and can
    // tell whether Keep() was reached.
    ChosenPicture chosen(file);
    // A picture chosen in this dialog goes before the stored one; 0 means that there is neither.
    const auto picture = [&] { return chosen.attachment() ? chosen.attachment() : current; };
    const auto writable = [&](const OptionDialog&) { return !file.IsReadOnly(); };
    OptionForm form{
        .dialog = Label(Name::BackgroundPictureTemplate),
        .action = Undo::BackgroundPicture,
        .options = {Option_Check(Display, Opt::BackdropShown).When(writable),
                    Option_Plain(Choose).With(NameCaption).With(FileName).When(writable),
                    Option_Choice(Centered, 2, Opt::BackdropTiled).Otherwise(1).When(Option_IsOn(Display)),
                    Option_Check(Resize, Opt::BackdropFitted).When([](const OptionDialog& d) {
                        return d.IsOn(Display) && d.IsOn(Centered);
                    }),
                    Option_Number(Fade, Opt::BackdropFade, 0, 100).Refusal(Text::WrongFade)}};
    // Control 0 is none of the ids above; it is handled as the request to fill in the file name
    // without a click on the button.
    form.changed = [&](OptionDialog& d, int control) {
        if (control == Choose && chosen.Choose(d.window())) {
            d.Show(Display, std::int64_t{1});
            // The new picture is kept in the local object and not in a row of the table, so the
            // dialog has to be told that something changed.
            d.MarkChanged();
        }
        if (picture() && (control == 0 || control == Choose)) {
            // Cuts the path after its last separator: "photos/oak.jpg" shows as "oak.jpg". Without
            // a separator npos + 1 wraps round to 0, and the whole name stays.
            const std::u16string path = Pic_GetFileName(file, picture());
            Window_SetText(d.Item(FileName), path.substr(path.find_last_of(u"/\\") + 1));
        }
    };
    // A backdrop can't be on without a picture. The check box is switched off after the warning,
    // so that a second OK gets through.
    form.accept = [&](OptionDialog& d) {
        if (!d.IsOn(Display) || picture()) return true;
        MsgBox_Warning(d.window(), Text::NoPicture);
        d.Show(Display, std::int64_t{0});
        return false;
    };
    form.stored = [&](OptionDialog& d) {
        // With 5 stored and 9 chosen, Display on stores 9 and deletes 5; Display off stores 0 and
        // deletes both.
        const RecordNo shown = d.IsOn(Display) ? picture() : 0;
        Style_SetValue(file, view.style, Opt::Backdrop, shown);
        for (const RecordNo unused : {current, chosen.attachment()})
            if (unused != shown) Style_DeletePicture(file, unused);
        // Comes last, so that a failure in the steps above still leaves the destructor to take the
        // action back.
        chosen.Keep();
    };
    return OptionDlg_Run(view, form);
}

// Gives false when nothing is selected. An item without an object is a caption and gets the
// caption's dialog instead.
bool PicPropDlg_Run(ViewState& view) {
    enum { Scale = 1001, Fade = 1003 };
    const PlacedPicture* selected = Box_SelectedPicture(view);
    if (!selected) return false;
    if (!Box_PictureHasObject(view, *selected)) return CaptionPropDlg_Run(view);
    FamilyFile& file = *view.owner->file;
    // A copy, so that the rows below don't depend on the list of pictures while the scaling works
    // on it. The scale that is read is therefore the one from the opening of the dialog.
    const PlacedPicture picture = *selected;
    const OptionPlace scale{[&] { return picture.scale; },
                            [&](int percent) { Box_ScaleSelectedPicture(view, percent); }},
        fade{[&] { return Pic_GetFade(file, picture.attachment); },
             [&](int percent) { Pic_SetFade(file, picture.attachment, percent); }};
    return OptionDlg_Run(view, {.dialog = Label(Name::PicturePropertiesTemplate),
                                .action = Undo::PictureProperties,
                                .options = {Option_Number(Scale, scale, 10, 200).Refusal(Text::WrongScale),
                                            Option_Number(Fade, fade, 0, 100).Refusal(Text::WrongFade)}});
}
