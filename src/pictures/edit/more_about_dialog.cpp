/*
 * Shows the texts of an attachment and what its owner uses it for in a dialog, then stores what
 * the user changed. Read fills an Info from the family file, Ask lets the dialog write into a
 * copy, and Scrap_RunInfoDialog compares that copy with the first reading before it stores
 * anything. The texts belong to the whole ring of attachments that share an object, so WriteTexts
 * runs for each member of it. The flags and slots belong to the one attachment and go through
 * WriteChoices.
 */
#include "pictures/edit/more_about_dialog.h"

#include "model/fields/field_questions_dialog.h"
#include "model/people/attachment_list.h"
#include "pictures/edit/shared_change.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/input.h"
#include "texts/pictures.h"
#include "texts/undo.h"
#include "viewkit/dialogs/option_dialog.h"
#include "viewkit/fastfields/completion_edit.h"

namespace {

enum Control {
    Caption = 101,
    Category = 102,
    Date = 103,
    Description = 104,
    Type = 105,
    // The slot boxes take the numbers 201 to 206, one for each of kSlots, and InPrint follows at
    // once.
    FirstSlot = 201,
    InPrint = 207,
    DiscLabel = 301,  // and in turn its value, the number's label, ...
    InShow = 308,
};
// Box i stands for slot kFirstSlot + i of the owner's record, so the six boxes are slots 2 to 7.
constexpr int kFirstSlot = 2, kSlots = 6;

// What all attachments that share an object have alike.
struct Texts {
    std::u16string caption, category, description;
    DateValue date = DateEmpty;
    int type = ObjTypeOther;
    bool operator==(const Texts&) const = default;
};

struct Info {
    Texts texts;
    std::array<bool, kSlots> preferred{};
    bool in_show = false, in_print = false;
    bool operator==(const Info&) const = default;
};

// Attachment 0 gives the defaults: no texts, type ObjTypeOther and no box ticked, the one for the
// show included.
Info Read(const FamilyFile& file, RecordNo attachment, RecordRef owner) {
    if (!attachment) return {};
    Info info{.texts = {Attch_GetText(file, attachment, ATTCH_CAPTION),
                        Attch_GetText(file, attachment, ATTCH_CATEGORY),
                        Attch_GetText(file, attachment, ATTCH_DESCRIPTION), Attch_GetDate(file, attachment),
                        Attch_GetObjType(file, attachment)},
              .in_show = !Attch_GetFlag(file, attachment, ATTCH_NOT_IN_SHOW),
              .in_print = Attch_GetFlag(file, attachment, ATTCH_IN_SCRAPBOOK)};
    // Without an owner there are no slots to look at, and all of `preferred` stays false.
    for (int i = 0; owner.number && i < kSlots; ++i)
        info.preferred[i] = Rec_GetAttch(file, owner, kFirstSlot + i) == attachment;
    return info;
}

void WriteTexts(FamilyFile& file, RecordNo attachment, const Texts& texts) {
    Attch_SetText(file, attachment, ATTCH_CAPTION, texts.caption);
    Attch_SetText(file, attachment, ATTCH_CATEGORY, texts.category);
    Attch_SetText(file, attachment, ATTCH_DESCRIPTION, texts.description);
    Attch_SetDate(file, attachment, texts.date);
    Attch_SetObjType(file, attachment, texts.type);
}

// Slots are written only where the box changed. A box that was ticked before meant that the slot
// held this attachment, so writing 0 never empties a slot that another attachment holds; ticking a
// box replaces whatever was there.
void WriteChoices(FamilyFile& file, RecordNo attachment, RecordRef owner, const Info& info,
                  const Info& before) {
    Attch_SetFlag(file, attachment, ATTCH_NOT_IN_SHOW, !info.in_show);
    Attch_SetFlag(file, attachment, ATTCH_IN_SCRAPBOOK, info.in_print);
    for (int i = 0; i < kSlots; ++i)
        if (info.preferred[i] != before.preferred[i])
            Rec_SetAttch(file, owner, kFirstSlot + i, info.preferred[i] ? attachment : 0);
}

// For anything but a Photo CD picture whose data can be read, the labels are greyed and the values
// stay as the dialog has them.
void ShowDisc(const OptionDialog& dialog, const FamilyFile& file, RecordNo attachment) {
    const bool from_disc = attachment && Attch_GetType(file, attachment) == PicturePhotoCd;
    const std::optional<AttchData> data = from_disc ? Obj_ReadAttchData(file, attachment) : std::nullopt;
    // Labels and values alternate from 301 on: labels at 301, 303 and 305, their values at 302,
    // 304 and 306.
    for (const int label : {DiscLabel + 0, DiscLabel + 2, DiscLabel + 4})
        Window_Enable(dialog.Item(label), data.has_value());
    if (!data) return;
    Window_SetText(dialog.Item(DiscLabel + 1), data->disc);
    Window_SetText(dialog.Item(DiscLabel + 3), ToUtf16(std::to_string(data->number)));
    Window_SetText(dialog.Item(DiscLabel + 5), String_Load(Text::FirstResolution + data->resolution));
}

// The options hold pointers into `info`, so the dialog's entries land there directly. After false
// the caller must not use `info`.
bool Ask(FamilyFile& file, RecordNo attachment, Window window, RecordRef owner, bool read_only, Info& info) {
    const auto when = [read_only](bool possible) {
        return [enabled = possible && !read_only](const OptionDialog&) { return enabled; };
    };
    const int kind = attachment ? Attch_GetType(file, attachment) : AttchNone;
    // For these three kinds the type follows from where the picture came from, so the list can't
    // be used.
    const bool type_is_known = kind == PictureFromFile || kind == PictureTwoColors || kind == PicturePhotoCd;
    std::vector<OptionEntry> types;
    // This counts on the type numbers being consecutive and on their names standing in the same
    // order from ObjTypeNames on.
    for (int type = ObjTypePhotoCd; type <= ObjTypeOther; ++type)
        types.push_back({.value = type, .text = String_Load(ObjTypeNames + type)});
    // The date is edited as text; `info` gets a new one only through `accept`.
    std::u16string date = DateToString(&file, info.texts.date);

    OptionForm form{
        .dialog = "VKWDLGSCRAPINFO",
        .options = {
            Option_Text(Caption, &info.texts.caption, 255),
            Option_Text(Category, &info.texts.category, 80),
            Option_Text(Date, &date, 49),
            Option_Text(Description, &info.texts.description, 254),
            Option_List(Type, &info.texts.type, types).Otherwise(ObjTypeOther).When(when(!type_is_known)),
            Option_Check(InShow, &info.in_show).When(when(owner.number)),
            Option_Check(InPrint, &info.in_print).When(when(owner.number)),
        }};
    for (int i = 0; i < kSlots; ++i)
        form.options.push_back(Option_Check(FirstSlot + i, &info.preferred[i]).When(when(owner.number)));
    form.prepare = [&](OptionDialog& dialog) {
        for (const int field : {Caption, Category, Date, Description})
            Edit_SetReadOnly(dialog.Item(field), read_only);
        if (!read_only) FastField_Attach(&file, dialog.Item(Category), ATTCH_CATEGORY);
        ShowDisc(dialog, file, attachment);
    };
    form.accept = [&](OptionDialog& dialog) {
        FastField_Learn(dialog.Item(Category));
        // A date that was left alone isn't parsed again, so the stored value stays exactly as it
        // was.
        if (!dialog.HasChanged(Date)) return true;
        DialogQuestions questions(file, dialog.window());
        std::u16string typed = Window_GetText(dialog.Item(Date));
        const std::optional<DateValue> meant =
            FldValue_ResolveDateError(file, ATTCH_DATE_ORIGIN, typed, &questions);
        if (meant) info.texts.date = *meant;
        if (!meant) Focus_Set(dialog.Item(Date));
        return meant.has_value();
    };
    // Must be copied before the dialog runs, since that writes into `info.texts` itself.
    const Texts before = info.texts;
    if (!OptionDlg_Run(window, nullptr, 0, form) || read_only) return false;
    // A text that the user left alone stays as it is, or it would count as a change for all that share it.
    for (const auto text : {&Texts::caption, &Texts::category, &Texts::description})
        if (info.texts.*text != before.*text) info.texts.*text = String_Trim(info.texts.*text);
    return true;
}

}  // namespace

RecordRef Obj_GetOwner(const FamilyFile& file, RecordNo attachment) {
    const RecordNo marriage = Attch_GetMrgOwner(file, attachment);
    return marriage ? MrgRef(marriage) : IndRef(Attch_GetIndOwner(file, attachment));
}

// Trimming in Ask can undo a change: "Boat" retyped as "Boat " comes back as "Boat", equals
// `before`, and nothing is stored.
RecordNo Scrap_RunInfoDialog(FamilyFile& file, RecordNo attachment, Window window, RecordRef owner,
                             bool read_only) {
    const Info before = Read(file, attachment, owner);
    Info info = before;
    if (!Ask(file, attachment, window, owner, read_only, info) || info == before) return 0;
    // A new attachment needs a text or a date. A type or ticked boxes alone don't make one.
    if (!attachment && info.texts == Texts{.type = info.texts.type}) return 0;
    const bool reworded = info.texts != before.texts;
    // The question comes up only when texts change that other attachments may share; flags and
    // slots concern this attachment alone.
    const bool alone = attachment && reworded && Obj_AskAlone(file, attachment, window);
    const bool stored = Obj_RunAction(file, Undo::PictureInformation, [&] {
        // The assignment reaches the parameter itself, so the steps below and the return value use
        // the new number.
        if (!attachment) attachment = Obj_NewCaptionedAttch(file, {});
        // Must come before the ring is read, or the new texts would still go to the attachments
        // that the user wanted to leave alone.
        if (alone) Obj_Unshare(file, attachment);
        if (reworded)
            for (const RecordNo each : Obj_GetRing(file, attachment)) WriteTexts(file, each, info.texts);
        WriteChoices(file, attachment, owner, info, before);
    });
    return stored ? attachment : 0;
}
