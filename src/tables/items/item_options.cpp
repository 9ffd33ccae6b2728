/*
 * Chooses the options dialog for one item from its field code and the kind of view, then runs it.
 * ItemOpt_DialogProc answers a function pointer, and that function describes its controls as an
 * OptionForm whose settings are keyed by the item's line. ItemOpt_Run completes the form with
 * title and acceptance, runs it on the owner's style and tells whether OK was pressed. The helpers
 * at the end build rules and rows that several of these dialogs share.
 */
#include "tables/items/item_options.h"

#include "platform/base/resources/texts.h"
#include "storage/styles/style.h"
#include "texts/tables.h"

namespace {

// A column shows every occurrence of its fact, or the preferred one.
bool FactOptDlg_Run(const ChosenItem& item) {
    // The box asks the opposite of what is stored: ticked means that AllOccurrences is off.
    return ItemOpt_Run(
        item, {.dialog = "VKWDLGREPCOLFORMAT",
               .options = {Option_Check(ItemOnlyPreferred, item.Key(Opt::AllOccurrences)).Inverted()}});
}

bool TextOptDlg_Run(const ChosenItem& item) {
    enum {
        WithLabel = 1009,
        Full = 1010,
        FullSample = 1012,
        ShortSample = 1013,
        EmptyLabels = 1015,
        Wrap = 1018
    };
    // Joins two conditions: the control must apply to this item at all, and the label must be
    // ticked. For IND_DEATH_CAUSE the choice of full or short label stays off even with the label
    // ticked.
    const auto with_label_if = [](bool offered) {
        return offered ? Option_IsOn(WithLabel) : Option_If(false);
    };
    // Field_FactPart giving back the same code is taken as having no citations part, so the
    // sources box is then never enabled.
    const bool has_sources = Field_FactPart(item.code, FactCitations) != item.code;
    return ItemOpt_Run(
        item,
        {.dialog = "VKWDLGTEXTFORMAT",
         .options =
             {
                 Option_Check(WithLabel, item.Key(Opt::Label)),
                 Option_Choice(Full, 2, item.Key(Opt::ShortLabel))
                     .Otherwise(1)
                     .With(FullSample)
                     .With(ShortSample)
                     .When(with_label_if(item.code != IND_DEATH_CAUSE)),
                 Option_Check(EmptyLabels, item.Key(Opt::EmptyLabels)).When(Option_IsOn(WithLabel)),
                 Option_Check(ItemSources, item.Key(Opt::Sources)).When(with_label_if(has_sources)),
                 ItemOpt_WordWrap(item, Wrap, {PermOutline}),
             },
         .prepare = [&](OptionDialog& dialog) { ItemOpt_ShowLabels(item, dialog, FullSample, item.code); }});
}

// Zero is allowed here, whereas NameOptDlg_Run starts the same setting at 1.
bool NumberOptDlg_Run(const ChosenItem& item) {
    constexpr int number = 1001;
    return ItemOpt_Run(item, {.dialog = "VKWDLGSTDNUMFMT",
                              .options = {Option_Number(number, item.Key(Opt::FirstNumber), 0, 999999)}});
}

bool CustomOptDlg_Run(const ChosenItem& item) {
    constexpr int text = 101, wrap = 1018, longest = 80;
    return ItemOpt_Run(
        item,
        {.dialog = "VKWDLGCUSTOMOPTION",
         .options = {Option_Text(text, item.Key(Opt::CustomText), longest),
                     Option_Check(wrap, item.Key(Opt::WordWrap)).When(Option_If(!item.In({PermOutline})))}});
}

}  // namespace

// Key() puts the line into the property, so two items with the same code keep separate values. The
// line counts from 1.
std::uint32_t ChosenItem::Get(StyleKey property) const {
    return Style_GetValue(owner.file, owner.style, Key(property));
}
void ChosenItem::Set(StyleKey property, std::uint32_t value) const {
    Style_SetValue(owner.file, owner.style, Key(property), value);
}
bool ChosenItem::In(std::initializer_list<int> style_indexes) const {
    return std::ranges::count(style_indexes, owner.style_index) != 0;
}

// The order of the tests matters. In a PermList view a fact gets FactOptDlg_Run even if its type
// is Date, because that view is settled before the type is looked at. A code that the switch
// doesn't name falls through to the text dialog, so a new code without options needs a case of its
// own.
ItemOptionsDialog ItemOpt_DialogProc(FIELDCODE code, int style_index) {
    if (style_index == PermScrapbook) return nullptr;
    if (style_index == PermList) {
        if (code == IND_NAME || code == IND_SPOUSE || code == IND_AKA) return NameOptDlg_Run;
        return Field_IsFactField(code) ? FactOptDlg_Run : nullptr;
    }
    if (Field_GetType(code) == FieldType::Date) return DateOptDlg_Run;
    switch (code) {
        case IND_NAME:
        case IND_FATHER:
        case IND_MOTHER:
        case IND_SPOUSE: return style_index == PermLabels ? LabelNameDlg_Run : NameOptDlg_Run;
        case IND_AKA: return NameOptDlg_Run;
        case RPT_STANDARDNUM: return NumberOptDlg_Run;
        case RPT_CUSTOMFLD: return CustomOptDlg_Run;
        case RPT_BLANKROW:
        case RPT_LINE:
        case FGS_NOTES_IND:
        case FGS_NOTES_MRG: return nullptr;
        case FGS_FGS_PAGE: return FgsStdPageDlg_Run;
        case FGS_FACTS_IND:
        case FGS_ADDRESS:
        case FGS_MEDICAL:
        case FGS_LINEAGE:
        case FGS_FACTS_MRG: return FgsSectionDlg_Run;
        case IND_PHOTO_OBJ:
        case MRG_PHOTO_OBJ:
        case FGS_FGS_OBJ_PAGE: return PictureOptDlg_Run;
        default: return TextOptDlg_Run;
    }
}

// The form is taken by value because its action and accept are replaced here; whatever a caller
// puts there is lost.
bool ItemOpt_Run(const ChosenItem& item, OptionForm form) {
    bool accepted = false;
    form.action = -1;
    // Only this sets the flag, so a dialog that ends without accepting answers false. The
    // assignment is also the value returned.
    form.accept = [&accepted](OptionDialog&) { return accepted = true; };
    // The caller's prepare is copied into the capture before form.prepare is overwritten, so the
    // new function calls the old one and not itself.
    form.prepare = [&item, prepare = form.prepare](OptionDialog& dialog) {
        const Caption wording = item.In({PermList}) ? Caption::Heading : Caption::Name;
        if (Window_GetText(dialog.window()).empty())
            Window_SetText(dialog.window(),
                           Text_Format(String_Load(Text::OptionsOf),
                                       {Field_GetCaption(&item.owner.file, item.code, wording)}));
        // FactOptDlg_Run, for one, brings no prepare.
        if (prepare) prepare(dialog);
    };
    OptionDlg_Run(item.parent, &item.owner.file, item.owner.style, form);
    return accepted;
}

// The answer is fixed when the row is built and doesn't follow later ticks; Option_IsOn is for
// those.
OptionRule Option_If(bool enabled) {
    return [enabled](const OptionDialog&) { return enabled; };
}

// Writing does nothing, so what the user chose is lost unless `stored` reads it from the dialog,
// as NameOptDlg_Run does for the name format.
OptionPlace Option_Part(std::int64_t shown) {
    return {[shown] { return shown; }, [](std::int64_t) {}};
}

Option ItemOpt_WordWrap(const ChosenItem& item, int control, std::initializer_list<int> not_in) {
    // TreeFormat is read without a line, since it belongs to the whole style. An ancestor tree
    // where it is 0 offers no wrapping.
    const bool fitted_to_page =
        item.In({PermAncestorTree}) && !Style_GetValue(item.owner.file, item.owner.style, Opt::TreeFormat);
    return Option_Check(control, item.Key(Opt::WordWrap))
        .When(Option_If(!fitted_to_page && !item.In(not_in)));
}

// The ids must be consecutive: from 1012, the full label goes to 1012 and the short one to 1013.
// Only the full one is asked for with a colon.
void ItemOpt_ShowLabels(const ChosenItem& item, const OptionDialog& dialog, int first_text, FIELDCODE code) {
    for (const Caption wording : {Caption::Report, Caption::Short})
        Window_SetText(dialog.Item(first_text++), Field_GetCaption(&item.owner.file, code, wording, 0,
                                                                   {.colon = wording != Caption::Short}));
}
