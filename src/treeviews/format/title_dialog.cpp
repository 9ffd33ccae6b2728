// Contents > Title & Footnote, for every chart and report. One template has all groups; those that a view
// lacks are taken out.

#include <algorithm>

#include "boxes/chart_title.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/input.h"
#include "storage/file/preferences.h"
#include "storage/styles/view_type.h"
#include "texts/labels.h"
#include "texts/treeviews.h"
#include "texts/undo.h"
#include "treeviews/format/format_common.h"
#include "treeviews/format/format_dialogs.h"

namespace {

// Automatic and Custom must stay consecutive, as they are the two buttons of one choice.
enum {
    Automatic = 1001,
    Custom = 1002,
    Preview = 1003,
    TitleField = 1004,
    Footnote = 1005,
    FootnoteBox = 1006
};
enum { PageNumber = 1008, StartCaption = 1009, Start = 1010, EveryPage = 1021, Date = 1023, Time = 1024 };
enum { FootnoteFrame = 1101, PageFrame = 1102, PreparerFrame = 1103, WardCaption = 1104, Subtitle = 1105 };
constexpr int LongestTitle = 100, LongestFootnote = 254;

// Powers of two, so that one number holds any mix of groups: page number, date and choice together
// are 2 + 4 + 8 = 14.
enum Group {
    HasFootnote = 1,
    HasPageNumber = 2,
    HasDate = 4,
    HasChoice = 8,
    HasEveryPage = 16,
    HasPreparer = 32
};

bool IsOneOf(int index, std::initializer_list<int> indexes) {
    return std::ranges::find(indexes, index) != indexes.end();
}

// Tells which groups a view has. The first match wins, so the single indexes stand before the
// ranges. A plain list gets 14 + 1 + 16 = 31; what matches nothing gets a footnote and the choice
// of title.
int GroupsOf(int index) {
    constexpr int pages = HasPageNumber | HasDate | HasChoice;
    if (index == PermCalendar) return HasFootnote;
    if (index == PermFamilyGroupSheet) return pages | HasPreparer;
    if (index == PermMap) return pages | HasFootnote;
    if (index == PermScrapbook) return HasPageNumber | HasChoice | HasEveryPage;
    if (index >= PermRegister && index <= PermBibliography && index != PermBooks) return pages;
    if ((index >= PermArchiveIndex && index <= PermLdsMarriage) ||
        IsOneOf(index, {PermKinship, PermList, PermOutline, PermKinseekerReport, PermAlternateFacts,
                        PermResearchJournal}))
        return pages | HasFootnote | HasEveryPage;
    return HasFootnote | HasChoice;
}

// Fields about the preparer and their settings. RemoveGroups picks the last two by position, 6 and
// 7, so new rows must not push them from there.
constexpr struct {
    int control;
    StyleKey key;
} kPreparer[] = {
    {1012, Opt::UserFirstName},  {1014, Opt::UserAddress1}, {1015, Opt::UserAddress2},
    {1016, Opt::UserCity},       {1018, Opt::UserPhone},    {1020, Opt::UserDate},
    {1042, Opt::UserMiddleName}, {1044, Opt::UserLastName}};  // the last two: stake and unit number

// A title of the user's own belongs to whom it was typed for; views of nobody in particular keep it.
OptionPlace CustomChoice(ViewState& view) {
    const bool of_nobody = Box_IsAboutNobody(view);
    const bool family = view.family_rooted && !of_nobody;
    const StyleKey key = family ? Opt::TitleFamily : Opt::TitleIndividual;
    // For views of nobody the flag counts as 1, so the owner is never 0 there. With 0 a custom
    // title would be stored as if it were the automatic one.
    const RecordNo owner =
        family ? view.primary_marriage : std::max<RecordNo>(view.primary_individual, of_nobody);
    // Both functions outlive this call, so they copy the key and the owner and refer to the view
    // alone. A title typed for person 12 doesn't count as custom once the view is about 15.
    return {[=, &view] {
                const RecordNo stored = view.Setting(key);
                return stored && (of_nobody || stored == owner);
            },
            [=, &view](bool custom) {
                // The two settings are written together and stay opposite: a custom title stores
                // its owner and false, an automatic one 0 and true.
                Style_SetValue(*view.owner->file, view.style, key, custom ? owner : 0);
                Style_SetValue(*view.owner->file, view.style, Opt::AutomaticTitle, !custom);
            }};
}

// From the bottom up, so that each group ends where the buttons, or a group that stays, begin.
void RemoveGroups(const ViewState& view, int groups, OptionDialog& dialog) {
    if (!(groups & HasPreparer))
        dialog.Collapse(PreparerFrame, IDOK);
    else if (!DBPrefsIsLdsLayout(view.owner->file.get()))
        dialog.Hide({WardCaption, WardCaption + 2, kPreparer[6].control, kPreparer[7].control});
    if (!(groups & HasDate)) dialog.Hide({Date, Time});
    if (!(groups & HasEveryPage)) dialog.CollapseRow(EveryPage);
    // Reaches down to OK and so would take the preparer's group along. That can't happen, as the
    // one view with that group has page numbers too.
    if (!(groups & HasPageNumber)) dialog.Collapse(PageFrame, IDOK);
    if (!(groups & HasFootnote)) dialog.Collapse(FootnoteFrame, PageFrame);
    // The calendar alone lacks the choice. It keeps the subtitle and loses both buttons; the
    // others see the automatic title as a preview.
    if (groups & HasChoice) {
        dialog.Hide({Subtitle});
        Window_SetText(dialog.Item(Preview), Box_GetAutoTitle(view));
    } else {
        dialog.Hide({Custom});
        dialog.CollapseRow(Automatic);
    }
}

}  // namespace

bool ViewFmt_RunTitleFootnote(ViewState& view) {
    FamilyFile& file = *view.owner->file;
    const int groups = GroupsOf(view.style_index);
    const bool wall_map = view.style_index == PermMap && view.Setting(Opt::MapLayout) == 1;
    // Worked out once and copied into the rule, since neither the book nor the stored map layout
    // is edited in this dialog. Items of a book and wall maps get no page numbers, date or time of
    // their own.
    const auto own_pages = [free = !ViewFmt_IsBookItem(view) && !wall_map](const OptionDialog&) {
        return free;
    };
    // Date and time share the setting PrintDate, with a bit for each, so that one can change
    // without the other.
    OptionForm form{
        .dialog = Label(Name::TitleDialogTemplate),
        .title = Text_Format(String_Load(Text::TitleFor), {String_Load(ViewType_Name(view.type))}),
        .action = Undo::TitleAndFootnote,
        .options = {Option_Choice(Automatic, 2, CustomChoice(view)),
                    Option_Text(TitleField, view.family_rooted ? Opt::FamilyTitle : Opt::Title, LongestTitle),
                    Option_Text(Footnote, Opt::Footnote, LongestFootnote),
                    Option_Check(FootnoteBox, Opt::FootnoteBox),
                    Option_Check(PageNumber, Opt::PageNumbers).When(own_pages),
                    Option_Number(Start, Opt::FirstPage, 1, BoxLastFirstPage)
                        .With(StartCaption)
                        .NeededFor(PageNumber, 1)
                        .When(own_pages),
                    Option_Check(Date, Opt::PrintDate).Bit(2).When(own_pages),
                    Option_Check(Time, Opt::PrintDate).Bit(1).When(own_pages),
                    Option_Check(EveryPage, Opt::TitleOnEveryPage)},
        .prepare = [&](OptionDialog& d) { RemoveGroups(view, groups, d); }};
    // Added for all views, including those where RemoveGroups takes the fields out of the
    // template.
    for (const auto& [control, key] : kPreparer)
        form.options.push_back(Option_Text(control, key, LongestTitle));
    form.changed = [](OptionDialog& d, int control) {
        // Typing a title selects the custom button, and selecting that button puts the cursor into
        // the field.
        if (control == TitleField) d.Show(Custom, std::int64_t{1});
        if (control == Custom) Focus_Set(d.Item(TitleField));
    };
    // The footnote is drawn with the lines that the user saw.
    form.stored = [&](OptionDialog& d) {
        if (!d.HasChanged(Footnote)) return;
        // Makes the edit control put its soft line breaks into the text that it returns, so it
        // must be sent before the text is read. An unchanged footnote skips this and stays as
        // stored.
        Window_SendMessage(d.Item(Footnote), EM_FMTLINES, true);
        Style_SetString(file, view.style, Opt::Footnote, Window_GetText(d.Item(Footnote)));
    };
    return OptionDlg_Run(view, form);
}
