// Which picture an item shows, where, and what stands in its place for those who have none.

#include <utility>

#include "pictures/input/insert_picture.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "storage/objects/attachment.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "tables/items/item_options.h"
#include "texts/labels.h"
#include "texts/shared.h"
#include "viewkit/controls/picture_preview.h"
#include "viewkit/fastfields/word_lists.h"

namespace {

enum Controls {
    FirstPreferred = 101,
    SecondPreferred,
    ThirdPreferred,
    ByCategory,
    Category,
    Type,
    WithCaption = 201,
    WithDate,
    FirstPlace,
    Missing = 301
};
enum WhenMissing { ShowNothing = 0, ShowSymbol = 4, ShowOwnPicture = 5 };
constexpr int kLongestCategory = 511;
constexpr std::int64_t kByCategory = 3;

// A new attachment, inside the action of Items to Include. 0 when the user cancelled.
RecordNo ChoosePictureFile(FamilyFile& file, Window owner) {
    const CacheHold hold(file);
    const RecordNo picture = Pic_InsertFromFile(file, 0, owner, false);
    for (const FIELDCODE flag : {ATTCH_STYLE_OWNER, ATTCH_IS_PICCAPT})
        if (picture) Attch_SetFlag(file, picture, flag, true);
    return picture;
}

// A picture that was chosen stays beside the style until OK, so that Cancel keeps the one before.
class StandIn {
  public:
    explicit StandIn(const ChosenItem& item)
        : item_(item), when_missing_(static_cast<int>(item.Get(Opt::PictureMissing))) {}

    // True when the user changed something.
    bool Choose(Window owner) {
        enum { Nothing = 101, Symbol = 105, OwnPicture = 106, Preview = 107, ChoosePicture = 201 };
        FamilyFile& file = item_.owner.file;
        RecordNo chosen = 0;
        const auto shown = [&] {
            return chosen ? chosen : picture_ ? picture_ : item_.Get(Opt::MissingPicture);
        };
        const auto changed = [&](OptionDialog& dialog, int control) {
            if (control == ChoosePicture || (control == OwnPicture && !shown())) {
                if (const RecordNo picture = ChoosePictureFile(file, dialog.window())) {
                    Discard(std::exchange(chosen, picture));
                    dialog.Show(Nothing, std::int64_t{ShowOwnPicture});
                    dialog.MarkChanged();
                }
            }
            PicPreview_Show(dialog.Item(Preview), file, shown());
        };
        const bool stored =
            OptionDlg_Run(owner, &file, 0,
                          {.dialog = "VKWDLGOBJOPTMISSING",
                           .action = -1,
                           .options = {Option_Choice(
                               {{ShowNothing, Nothing}, {ShowSymbol, Symbol}, {ShowOwnPicture, OwnPicture}},
                               &when_missing_)},
                           .changed = changed});
        Discard(stored && chosen ? std::exchange(picture_, chosen) : chosen);
        return stored;
    }

    void Store() {
        item_.Set(Opt::PictureMissing, when_missing_);
        if (!picture_) return;
        Discard(item_.Get(Opt::MissingPicture));
        item_.Set(Opt::MissingPicture, std::exchange(picture_, 0));
    }

    void DiscardUnstored() { Discard(std::exchange(picture_, 0)); }

  private:
    void Discard(RecordNo picture) const {
        if (picture && Attch_IsAttch(item_.owner.file, picture)) Attch_Delete(item_.owner.file, picture);
    }

    const ChosenItem& item_;
    int when_missing_;
    RecordNo picture_ = 0;
};

void Prepare(const ChosenItem& item, const OptionDialog& dialog) {
    const Window categories = dialog.Item(Category);
    Combo_Add(categories, String_Load(Text::AllCategories));
    const std::shared_ptr<WordList> words = FastField_GetList(item.owner.file, ATTCH_CATEGORY);
    for (std::size_t i = 0; i < FastField_GetCount(words.get()); ++i)
        Combo_Add(categories, FastField_GetWord(words.get(), i));
    Window_SendMessage(categories, CB_LIMITTEXT, kLongestCategory);
    for (const int further : {SecondPreferred, ThirdPreferred})
        Window_Enable(dialog.Item(further), !item.In({PermList, PermLabels}));
    Window_Enable(dialog.Item(Missing), !item.owner.file.IsReadOnly());
}

}  // namespace

bool PictureOptDlg_Run(const ChosenItem& item) {
    FamilyFile& file = item.owner.file;
    std::vector<OptionEntry> types;
    for (int text = Text::AllCategories; text <= Text::LastType; ++text)
        types.push_back({.value = text - Text::AllCategories + 1, .text = String_Load(text)});
    std::u16string category = Style_GetString(file, item.owner.style, item.Key(Opt::PictureCategory));
    if (category.empty()) category = String_Load(Text::AllCategories);
    StandIn stand_in(item);

    const auto message = [](OptionDialog& dialog, unsigned number, WParam wParam, LParam) {
        const int control = LoWord(wParam), notice = HiWord(wParam);
        if (number == WM_COMMAND && (control == Category || control == Type) &&
            (notice == CBN_EDITCHANGE || notice == CBN_DROPDOWN || notice == CBN_SELCHANGE))
            dialog.Show(FirstPreferred, kByCategory);
        return std::optional<LResult>();
    };
    const bool accepted = ItemOpt_Run(
        item,
        {.dialog = Label(item.In({PermFamilyGroupSheet}) ? Name::SheetTemplate : Name::BoxPictureTemplate),
         .options =
             {
                 Option_Choice(FirstPreferred, 4, item.Key(Opt::PictureChoice)),
                 Option_Text(Category, &category, kLongestCategory),
                 Option_List(Type, item.Key(Opt::PictureType), types),
                 Option_Check(WithCaption, item.Key(Opt::PictureCaption)),
                 Option_Check(WithDate, item.Key(Opt::PictureDate)),
                 Option_Choice(FirstPlace, 3, item.Key(Opt::PictureColumn)),
             },
         .prepare = [&](OptionDialog& dialog) { Prepare(item, dialog); },
         .changed =
             [&](OptionDialog& dialog, int control) {
                 if (control == Missing && stand_in.Choose(dialog.window())) dialog.MarkChanged();
             },
         .stored =
             [&](OptionDialog&) {
                 Style_SetString(file, item.owner.style, item.Key(Opt::PictureCategory), category);
                 stand_in.Store();
             },
         .message = message});
    stand_in.DiscardUnstored();
    return accepted;
}
