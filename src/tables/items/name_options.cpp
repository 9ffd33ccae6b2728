/*
 * Runs the two dialogs that set how a name is written: one for labels, one for the other views.
 * NameOptDlg_Run ties most rows directly to keys of the style and joins the name format from a
 * list and a capitals box when the form is stored. LabelNameDlg_Run instead loads an ItemFormat,
 * lets its rows work on that local copy through pointers and references, and writes it back in one
 * piece. Both add the same rows for sources and labels and finish in ItemOpt_Run.
 */
#include "tables/items/name_options.h"

#include <utility>

#include "model/fields/item_format.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/ui/controls/controls.h"
#include "storage/file/preferences.h"
#include "tables/items/item_captions.h"
#include "tables/items/item_options.h"
#include "texts/labels.h"
#include "texts/shared.h"
#include "texts/tables.h"

namespace {

// The gaps are in use: 1017 is ItemSources from item_options.h, and 1020 is the second button of
// the pair that starts at Full. Option_Choice gets only the first id of a pair, so AkaInstead and
// AkaWithin must stay next to each other.
enum Controls {
    HouseholdPrefix = 101,
    HouseholdFormat,
    HouseholdCaption,
    PersonPrefix = 106,
    PersonFormat,
    Format = 1000,
    Title,
    UseAka,
    Capitals,
    Wrap,
    StandardNumber,
    ReferenceNumber,
    FirstNumber,
    FirstNumberCaption,
    Sample,
    Married = 1016,
    WithLabel = 1018,
    Full,
    FullSample = 1021,
    ShortSample,
    EmptyLabels,
    AkaInstead,
    AkaWithin,
};
constexpr NameFormatControls kFormat{Format, Capitals};
constexpr int kLongestWord = 25;

// Whoever ticks the other name wants to see it in place of the first.
void BeginInsteadOfName(OptionDialog& dialog, int control) {
    // Value 0 is the first button of the pair, AkaInstead. Unticking leaves the choice alone.
    if (control == UseAka && dialog.IsOn(UseAka)) dialog.Show(AkaInstead, std::int64_t{0});
}

// The label before an alternate name, or before the sources of a name.
void AddLabelRows(const ChosenItem& item, std::vector<Option>& options) {
    // An alternate name carries the label itself, so its label rows are always offered. For other
    // names the label belongs to the sources, and its rows wait until those are ticked.
    const bool aka = item.code == IND_AKA, sources = !item.In({PermList, PermMap});
    const auto offered = [=](const OptionDialog& dialog) {
        return aka || (sources && dialog.IsOn(ItemSources));
    };
    // Includes `offered`, because a label box that is ticked but not offered must not enable the
    // rows below it. The rules run after this function has returned, hence the captures by value.
    const auto labelled = [=](const OptionDialog& dialog) {
        return offered(dialog) && dialog.IsOn(WithLabel);
    };
    options.insert(options.end(),
                   {
                       Option_Check(ItemSources, item.Key(Opt::Sources)).When(Option_If(sources)),
                       Option_Check(WithLabel, item.Key(Opt::Label)).When(offered),
                       Option_Choice(Full, 2, item.Key(Opt::ShortLabel))
                           .Otherwise(0)
                           .With(FullSample)
                           .With(ShortSample)
                           .When(labelled),
                       Option_Check(EmptyLabels, item.Key(Opt::EmptyLabels)).When(labelled),
                   });
}

void ShowSample(const OptionDialog& dialog, const ChosenItem& item) {
    // Built from the controls and not from the style, so the sample shows choices that aren't
    // stored yet. Without a selected row it falls back to NameFull.
    NameSample sample{.format = kFormat.Chosen(dialog).value_or(NameFull),
                      .number = dialog.IsOn(ReferenceNumber),
                      .title = dialog.IsOn(Title)};
    if (dialog.IsOn(UseAka)) sample.aka = dialog.IsOn(AkaWithin) ? AkaUse::Within : AkaUse::Instead;
    const std::u16string number =
        dialog.IsOn(StandardNumber) ? Text_Format(u"%d ", {dialog.Number(FirstNumber, 1)}) : u"";
    Window_SetText(dialog.Item(Sample), number + ItemCaption_Name(sample, u"\n"));
    // The wording beside the title box depends on whether married names are used. The dialog for
    // alternate names keeps its own wording.
    if (item.code != IND_AKA)
        Window_SetText(dialog.Item(Title),
                       String_Load(dialog.IsOn(Married) ? Text::TitlesWithMrs : Text::Titles));
}

// ---- the names on labels ----

// In the order of their samples, from Text::FirstHousehold on.
std::vector<ItemFormatPart> HouseholdForms() {
    // The position in this vector is the number of the text, so a form can't be inserted or moved
    // without doing the same to the texts. Positions 0 to 6 put the husband first, 7 to 13 repeat
    // them with the wife first, and 14 to 17 are the four added at the end.
    std::vector<ItemFormatPart> forms;
    for (const bool wife_first : {false, true}) {
        for (const auto& [style, married] : {std::pair{int{NameMiddleInitial}, true},
                                             {NameFirstAndLast, true},
                                             {NameMiddleInitial, false},
                                             {NameFirstAndLast, false},
                                             {NameGivenOnly, false},
                                             {NameSurnameAndFirst, true}})
            forms.push_back(
                {.style = style, .married_name = married, .wife_first = wife_first, .joint = true});
        forms.push_back({.style = NameWithoutSuffix,
                         .married_name = true,
                         .wife_first = wife_first,
                         .joint = true,
                         .with_children = true});
    }
    forms.insert(forms.end(), {{.style = NameLastOnly, .married_name = true},
                               {.style = NameLastOnly, .married_name = true, .plural = true},
                               {.style = NameMiddleInitial, .married_name = true},
                               {.style = NameMiddleInitial, .married_name = true, .wife_first = true}});
    return forms;
}

// Swaps only the four fields for words and leaves the rest of the form. With an empty `words` it
// strips them, which makes a part comparable with the plain forms.
ItemFormatPart WithWordsOf(ItemFormatPart form, const ItemFormatPart& words) {
    form.prefix_kind = words.prefix_kind;
    form.prefix_text = words.prefix_text;
    form.caption_kind = words.caption_kind;
    form.caption_text = words.caption_text;
    return form;
}

Option HouseholdList(ItemFormatPart& part) {
    const std::vector<ItemFormatPart> forms = HouseholdForms();
    std::vector<OptionEntry> entries;
    for (int i = 0; i < std::ssize(forms); ++i)
        entries.push_back({.value = i, .text = String_Load(Text::FirstHousehold + i)});
    // Strips the words and looks for an equal form: given names only with the wife first is
    // position 7 + 4 = 11. A part that equals none of them gives 18, a value that no entry has.
    const auto read = [forms, &part] {
        return std::ranges::find(forms, WithWordsOf(part, {})) - forms.begin();
    };
    // Takes all but the words from the chosen form. The prefix and caption rows write to the same
    // part, so neither may overwrite the other. The forms are captured by value because the local
    // vector is gone by then; `part` must outlive the option.
    const auto write = [forms, &part](std::ptrdiff_t i) { part = WithWordsOf(forms[i], part); };
    return Option_List(HouseholdFormat, {read, write}, entries);
}

// A word before or behind the name: one of a list, each with its kind, or any that is typed.
struct WordChoice {
    int control;
    // Refers into the caller's ItemFormatPart, as `own` does, so writing a row changes that part
    // at once.
    int& kind;
    std::u16string& own;
    std::vector<std::pair<int, std::u16string>> words;

    // The functions capture `this`, so the WordChoice must stay in place for as long as the option
    // is used.
    Option Row() const {
        const auto read = [this] {
            const auto word =
                std::ranges::find_if(words, [this](const auto& each) { return each.first == kind; });
            // A kind that isn't in the list is shown by its own text.
            return word == words.end() ? own : word->second;
        };
        const auto write = [this](const std::u16string& text) {
            const auto word =
                std::ranges::find_if(words, [&](const auto& each) { return each.second == text; });
            // Typing a listed word is the same as picking it, and the first match wins if two
            // entries read alike. Something else, such as "Dr.", becomes ItemOwnText with that
            // text, and an empty field that matches no entry becomes kind 0.
            kind = word != words.end() ? word->first : text.empty() ? 0 : ItemOwnText;
            // Needs the new kind from the line above. Own text is cleared for a listed word, so no
            // stale text stays behind in the format.
            own = kind == ItemOwnText ? text : u"";
        };
        return Option_Text(control, {read, write}, kLongestWord);
    }
    void Fill(const OptionDialog& dialog) const {
        for (const auto& word : words) Combo_Add(dialog.Item(control), word.second);
        // CB_LIMITTEXT restrains typing only; an entry picked from the list isn't cut by it.
        Window_SendMessage(dialog.Item(control), CB_LIMITTEXT, kLongestWord);
    }
};

// "[Mr./Mrs./Ms.]"
std::u16string EachTitle(const FamilyFile& file) {
    std::vector<std::u16string> titles;
    std::u16string text;
    for (const int which : {TitleMarriedMan, TitleMan, TitleMarriedWoman, TitleWoman}) {
        const std::u16string title = DBPrefsGetTitleText(&file, which);
        // Titles that are empty or already there are skipped: if both men's titles are "Mr.", it
        // appears once. With no titles at all the result is "[]".
        if (title.empty() || std::ranges::count(titles, title)) continue;
        // The slash depends on `titles` being filled already, so the title is added to it only
        // afterwards.
        text += (titles.empty() ? u"" : u"/") + title;
        titles.push_back(title);
    }
    return u'[' + text + u']';
}

}  // namespace

// Splits one stored number into two controls: a style plus NameInCapitals selects the row of that
// style and ticks the box. Only the first `count` entries of NameChoices are offered. A format
// outside them leaves row at -1, so nothing is selected.
void NameFormatControls::AddTo(std::vector<Option>& options, std::uint32_t format, int count) const {
    std::vector<OptionEntry> entries;
    int row = -1;
    bool upper = false;
    for (int i = 0; i < count; ++i) {
        const int style = NameChoices[i];
        entries.push_back({.value = i, .text = ItemCaption_Name({style})});
        // The stored format is unsigned and the styles are int; std::cmp_equal compares them by
        // value, without a sign conversion.
        const bool in_capitals = std::cmp_equal(format, style + NameInCapitals);
        upper |= in_capitals;
        if (in_capitals || std::cmp_equal(format, style)) row = i;
    }
    // Neither control can store the format alone, so both are parts that the caller joins through
    // Chosen().
    options.push_back(Option_List(list, Option_Part(row), entries));
    options.push_back(Option_Check(capitals, Option_Part(upper)));
}

// The reverse of AddTo. Without a selected row there is no answer, and the caller decides what
// that means.
std::optional<int> NameFormatControls::Chosen(const OptionDialog& dialog) const {
    const std::int64_t row = dialog.Number(list);
    if (row < 0) return {};
    return NameChoices[row] + (dialog.IsOn(capitals) ? NameInCapitals : 0);
}

bool NameOptDlg_Run(const ChosenItem& item) {
    const bool aka = item.code == IND_AKA;
    // Numbers are offered only for the main name in these two views; the rows for them are still
    // built but stay disabled.
    const bool numbered = item.code == IND_NAME && item.In({PermAncestorTree, PermFanAncestor});
    // The word wrap row leaves out the timeline for alternate names only. For other names PermMap
    // stands in the list twice, which changes nothing.
    std::vector<Option> options = {
        Option_Check(Title, item.Key(Opt::NameTitle)),
        Option_Check(Married, item.Key(Opt::MarriedNames)),
        Option_Check(UseAka, item.Key(Opt::UseAka)),
        Option_Choice(AkaInstead, 2, item.Key(Opt::AkaPlace)).Otherwise(1).When(Option_IsOn(UseAka)),
        ItemOpt_WordWrap(item, Wrap, {PermList, PermOutline, PermMap, aka ? PermTimeline : PermMap}),
        Option_Check(ReferenceNumber, item.Key(Opt::ReferenceNumber)).When(Option_If(!item.In({PermList}))),
        Option_Check(StandardNumber, item.Key(Opt::StandardNumber)).When(Option_If(numbered)),
        Option_Number(FirstNumber, item.Key(Opt::FirstNumber), 1, 999999)
            .With(FirstNumberCaption)
            .When(Option_If(numbered))
            .NeededFor(StandardNumber, 1),
    };
    // Views without tree names get only the first OneLineNameChoices entries, so those must stay
    // at the front of NameChoices.
    kFormat.AddTo(options, item.Get(Opt::NameFormat),
                  Items_HasTreeNames(item.owner.style_index) ? static_cast<int>(std::size(NameChoices))
                                                             : OneLineNameChoices);
    AddLabelRows(item, options);
    return ItemOpt_Run(item, {.dialog = Label(aka ? Name::AkaTemplate : Name::NameTemplate),
                              .options = options,
                              .prepare =
                                  [&](OptionDialog& dialog) {
                                      ItemOpt_ShowLabels(item, dialog, FullSample,
                                                         aka ? IND_AKA : IND_NAME_SOURCE);
                                      // This edition hides the rows for sources, labels and
                                      // numbers, but not in the dialog for alternate names. Full +
                                      // 1 is the second button of the label pair, which has no
                                      // name of its own.
                                      if (!aka && Vkw_Edition() == EditionSleuth)
                                          dialog.Hide({ItemSources, WithLabel, Full, Full + 1, FullSample,
                                                       ShortSample, EmptyLabels, ReferenceNumber,
                                                       StandardNumber, FirstNumber, FirstNumberCaption});
                                  },
                              .changed =
                                  [&](OptionDialog& dialog, int control) {
                                      // Comes before the sample, because it may change the choice
                                      // between AkaInstead and AkaWithin that the sample reads.
                                      BeginInsteadOfName(dialog, control);
                                      ShowSample(dialog, item);
                                  },
                              .stored =
                                  [&](OptionDialog& dialog) {
                                      // With no row selected the stored format stays as it was, so
                                      // OK doesn't replace a format that the list couldn't show.
                                      if (const auto format = kFormat.Chosen(dialog))
                                          item.Set(Opt::NameFormat, *format);
                                  }});
}

bool LabelNameDlg_Run(const ChosenItem& item) {
    FamilyFile& file = item.owner.file;
    // A local copy: changes made through it reach the style only in `stored`, so Cancel needs no
    // undoing here. The rows for word wrap, sources and labels use keys of the style instead.
    ItemFormat format = Style_GetItemOptions(file, item.owner.style, item.Key(Opt::NameOptions));
    ItemFormatPart &household = format.household, &person = format.individual;
    const std::u16string nothing = String_Load(Text::NothingChoice), each_title = EachTitle(file),
                         couple_titles = DBPrefsGetTitleText(&file, TitleMarriedMan) + u' ' +
                                         String_Load(Text::AndBeforeName) +
                                         DBPrefsGetTitleText(&file, TitleMarriedWoman);
    // Kept in an array of its own until ItemOpt_Run returns, since both the rows and `prepare`
    // refer to its elements.
    const WordChoice words[] = {
        {HouseholdPrefix,
         household.prefix_kind,
         household.prefix_text,
         {{PrefixNone, nothing},
          {PrefixHousehold, String_Load(Text::The)},
          {PrefixCoupleTitles, couple_titles},
          {PrefixEachTitle, each_title}}},
        {HouseholdCaption,
         household.caption_kind,
         household.caption_text,
         {{CaptionNone, nothing},
          {CaptionSeveral, String_Load(Text::Family)},
          {CaptionChildren, String_Load(Text::AndFamily)},
          {CaptionByChildren, String_Load(Text::ByChildren)}}},
        {PersonPrefix,
         person.prefix_kind,
         person.prefix_text,
         {{PrefixNone, nothing}, {PrefixEachTitle, each_title}}},
    };
    std::vector<OptionEntry> styles;
    // The value of an entry is the style itself, not its position as in AddTo, so the list can be
    // bound directly to person.style. Capitals are a separate field of the format here.
    for (const int style : std::span(NameChoices).first(OneLineNameChoices))
        styles.push_back({.value = style, .text = ItemCaption_Name({style})});

    std::vector<Option> options = {
        HouseholdList(household),
        Option_List(PersonFormat, &person.style, styles),
        Option_Check(Married, &person.married_name),
        Option_Check(UseAka, &format.use_aka),
        Option_Choice(AkaInstead, 2, &format.aka_mode).When(Option_IsOn(UseAka)),
        Option_Check(Capitals, &format.capitals),
        Option_Check(Wrap, item.Key(Opt::WordWrap)),
    };
    // By reference, because Row() captures the address of the choice; a copy made for the loop
    // would be gone before the dialog runs.
    for (const WordChoice& choice : words) options.push_back(choice.Row());
    AddLabelRows(item, options);
    return ItemOpt_Run(item, {.dialog = "VKWDLGNAMEFORMATLC",
                              .options = options,
                              .prepare =
                                  [&](OptionDialog& dialog) {
                                      // Filling needs the controls, so it waits until the dialog
                                      // exists.
                                      for (const WordChoice& choice : words) choice.Fill(dialog);
                                      ItemOpt_ShowLabels(item, dialog, FullSample, IND_NAME_SOURCE);
                                  },
                              .changed = BeginInsteadOfName,
                              .stored =
                                  [&](OptionDialog&) {
                                      format.default_marker = false;  // only individuals have it
                                      // Household, person and the shared settings go back together
                                      // in this one write.
                                      Style_SetItemOptions(file, item.owner.style, item.Key(Opt::NameOptions),
                                                           format);
                                  }});
}
