#include "tables/items/item_list.h"

#include <cstdio>
#include <map>
#include <sstream>

#include "boxes/box_formats.h"
#include "model/fields/field_lists.h"
#include "platform/base/resources/resource_file.h"
#include "platform/base/resources/text_table.h"
#include "platform/base/system.h"
#include "storage/file/preferences.h"
#include "storage/styles/style.h"
#include "texts/tables.h"

namespace {

// clang-format off
constexpr ItemsKind kKinds[] = {
    {PermAncestorTree,     "ancestors",   Text::AncestorTreeItems},
    {PermDescendantTree,   "boxes",       Text::DescendantTreeItems},
    {PermFamilyGroupSheet, "sheet",       Text::GroupSheetItems, Text::SheetPartsLabel},
    {PermList,             "columns",     Text::ReportItems,     Text::ReportColumnsLabel},
    {PermOutline,          "outline",     Text::OutlineItems,    Text::OutlineRowLabel},
    {PermLabels,           "boxes",       Text::LabelItems,      Text::LabelContentsLabel, 11000010},
    {PermScrapbook,        "scrapbook",   Text::ScrapbookItems,  Text::ScrapbookCellLabel, 11020000},
    {PermAllInOneTree,     "boxes",       Text::AllInOneItems},
    {PermRegister,         "columns",     Text::ReportItems,     Text::ReportColumnsLabel},
    {PermNgs,              "columns",     Text::ReportItems,     Text::ReportColumnsLabel},
    {PermAhnentafel,       "columns",     Text::ReportItems,     Text::ReportColumnsLabel},
    {PermVerticalTree,     "boxes",       Text::AncestorTreeItems},
    {PermFanAncestor,      "fans",        Text::AncestorFanItems},
    {PermFanDescendant,    "plain_boxes", Text::DescendantFanItems},
    {PermFanBoth,          "plain_boxes", Text::HourglassFanItems},
    {PermHourglass,        "boxes",       Text::HourglassTreeItems},
    {PermTimeline,         "plain_boxes", Text::TimelineItems},
    {PermMap,              "map",         Text::MapItems,        Text::MapItemsLabel},
};
// clang-format on

// A brace stands as FIELDCODE_LAST, which ends a section.
using Lists = std::map<std::string, std::vector<FIELDCODE>, std::less<>>;

// A word is a brace, the name of a list read so far, or a field with an optional range of offsets.
// If field X has the number 100, X gives 100 and X+1..3 gives 101, 102 and 103. Lists are looked
// up first, so a list hides a field of the same name, and it has to stand above the lists that use
// it.
void AddWord(const TextTable& fields, const Lists& lists, const std::string& word,
             std::vector<FIELDCODE>& list) {
    if (word == "{" || word == "}") return list.push_back(FIELDCODE_LAST);
    if (const auto other = lists.find(word); other != lists.end())
        return void(list.insert(list.end(), other->second.begin(), other->second.end()));
    const std::string name = word.substr(0, word.find('+'));
    int first = 0, last = 0;
    std::sscanf(word.c_str() + name.size(), "+%d..%d", &first, &last);
    // The tab ends the name in the row, so that a longer name with the same beginning doesn't
    // match.
    const auto field = std::ranges::find_if(
        fields.Rows(), [&](const TextTable::Row& row) { return row.text.starts_with(name + '\t'); });
    // An unknown word is logged and passed over; the rest of the list still loads.
    if (field == fields.Rows().end()) return Log("item_lists.txt: what is " + word + "?");
    for (int i = first; i <= last; ++i) list.push_back(static_cast<FIELDCODE>(field->number) + i);
}

const Lists& AllLists() {
    // Built at the first call and not changed afterwards, so references into the lists stay good.
    static const Lists all = [] {
        const TextTable fields = TextTable_Load("fields.tsv");
        Lists lists;
        std::vector<FIELDCODE>* list = nullptr;
        std::istringstream text(Resource_ReadFile("data/item_lists.txt").value_or(""));
        for (std::string line; std::getline(text, line);) {
            if (line.starts_with('[')) {
                // The pointer stays good while more lists are added, since a std::map doesn't move
                // its elements. A name that comes twice goes on with the same list. "[width 125]"
                // gives "width 125"; a name with a blank can't be used as a word in another list.
                list = &lists[line.substr(1, line.find(']') - 1)];
            } else if (list && !line.starts_with('#')) {
                std::istringstream words(line);
                for (std::string word; words >> word;) AddWord(fields, lists, word, *list);
            }
        }
        return lists;
    }();
    return all;
}

float DefaultWidth(FIELDCODE code) {
    if (Field_IsCustomFact(code)) return 1;
    constexpr std::string_view width = "width ";
    // A field in the list "width 125" starts with a width of 1.25. What follows the prefix has to
    // begin with a number, or std::stoi throws. A field in two such lists gets the one whose name
    // sorts first.
    for (const auto& [name, codes] : AllLists())
        if (name.starts_with(width) && std::ranges::count(codes, code))
            return static_cast<float>(std::stoi(name.substr(width.size()))) / 100;
    return 1.25f;
}

// How a new item writes its date; nothing leaves it to the view's own setting.
std::optional<unsigned> DefaultDateFlags(int style_index, FIELDCODE code) {
    constexpr unsigned one_line = DateLineDateAndPlace | DateLineCaption,
                       two_lines = DateLinePlaceBelow | DateLineCaption,
                       brief = DateLineDateAndPlace | DateLineShortCaption | DateLinePlaceCaption;
    // Reports and maps are answered before the kind of field is looked at, so there a field that
    // isn't a date gets flags too.
    if (style_index == PermList) return DateLineDate;
    if (style_index == PermMap) return one_line;
    if (Field_GetType(code) != FieldType::Date || style_index == PermScrapbook) return {};
    const FIELDCODE base = Field_BaseField(code);
    const bool vital = base == IND_DATE_0 || base == IND_DATE_1 || base == MRG_DATE_0,
               ending = base == MRG_DATE_1 || base == MRG_DATE_2;
    if (style_index == PermOutline)
        return vital ? brief : ending ? one_line | DateLinePlaceCaption : one_line;
    // IND_DATE_1, for example, is brief on a timeline but left to the view on a vertical tree,
    // while a date that is neither vital nor ending gets two lines on both.
    if (vital &&
        (style_index == PermAncestorTree || style_index == PermFanAncestor || style_index == PermTimeline))
        return brief;
    return vital || ending ? std::nullopt : std::optional(two_lines);
}

// A fact that is only kept out of the lists is still the file's.
bool IsAvailable(const ItemsOwner& owner, const std::vector<FIELDCODE>& available, FIELDCODE code) {
    return std::ranges::count(available, code) ||
           (Field_IsCustomFact(code) && Field_IsFactDefined(owner.file, code));
}

}  // namespace

// Null for a style without a row in kKinds, which callers have to expect; else a pointer into that
// table.
const ItemsKind* Items_KindOf(int style_index) {
    const auto kind = std::ranges::find(kKinds, style_index, &ItemsKind::style_index);
    return kind == std::end(kKinds) ? nullptr : kind;
}

std::vector<FIELDCODE> ItemsDlg_LoadAvailable(const FamilyFile& file, int style_index) {
    const ItemsKind* kind = Items_KindOf(style_index);
    if (!kind) return {};
    const bool sleuth = Vkw_Edition() == EditionSleuth;
    std::string_view name = kind->list;
    if (style_index == PermFamilyGroupSheet && DBPrefsIsLdsLayout(&file)) name = "lds_sheet";
    if (style_index == PermHourglass && sleuth) name = "plain_boxes";
    const auto list = AllLists().find(name);
    if (list == AllLists().end()) return {};
    // A list without braces is offered as it stands; only one with sections is expanded for the
    // file and thinned out below.
    if (!std::ranges::count(list->second, FIELDCODE_LAST)) return list->second;

    const bool columns = style_index == PermList;
    std::vector<FIELDCODE> codes = Field_ExpandFieldList(
        file, {.with_parts = columns, .order = columns ? Caption::Heading : Caption::Name}, list->second);
    Field_DropMrgKindFact(codes);
    if (sleuth)
        std::erase_if(codes, [](FIELDCODE code) { return Field_GetType(code) == FieldType::Citations; });
    return codes;
}

std::vector<FIELDCODE> Items_Chosen(const ItemsOwner& owner) {
    const std::vector<std::uint32_t> values = Style_EnumValues(owner.file, owner.style);
    return {values.begin(), values.end()};
}

// Items_Append doesn't check this limit, so its callers have to.
int Items_Limit(int style_index) { return style_index == PermList ? 100 : 50; }

NameOptions Style_GetNameOptions(const FamilyFile& file, RecordNo style, unsigned line) {
    const auto value = [&](StyleKey key) { return Style_GetValue(file, style, key | line); };
    return {.style = static_cast<int>(value(Opt::NameFormat)),
            .aka = !value(Opt::UseAka)    ? AkaUse::None
                   : value(Opt::AkaPlace) ? AkaUse::Within
                                          : AkaUse::Instead,
            .married = value(Opt::MarriedNames) != 0,
            .title = value(Opt::NameTitle) != 0};
}

// Also true when nothing is chosen.
bool Items_AreAvailable(const ItemsOwner& owner, const std::vector<FIELDCODE>& available) {
    return std::ranges::all_of(Items_Chosen(owner),
                               [&](FIELDCODE code) { return IsAvailable(owner, available, code); });
}

void Items_DropUnavailable(const ItemsOwner& owner, const std::vector<FIELDCODE>& available) {
    const std::vector<FIELDCODE> chosen = Items_Chosen(owner);
    // Goes from the last line to the first, so that taking one out leaves the numbers still to
    // come unchanged: if 2 and 4 have to go, 4 goes first and 2 is still 2.
    for (auto line = static_cast<unsigned>(chosen.size()); line > 0; --line) {
        const FIELDCODE code = chosen[line - 1];
        if (IsAvailable(owner, available, code)) continue;
        // Here the line stays and only its field is exchanged, so the lines behind it keep their
        // numbers.
        if (code == FGS_FGS_OBJ_PAGE && owner.style_index == PermFamilyGroupSheet)
            Style_SetValue(owner.file, owner.style, Opt::Field | line, FGS_FGS_PAGE);
        else
            Style_RemoveSubIndex(owner.file, owner.style, line);
    }
}

unsigned Items_Append(const ItemsOwner& owner, FIELDCODE code) {
    // Lines count from 1, so the first free one is the count plus 1.
    const auto line = static_cast<unsigned>(Items_Chosen(owner).size()) + 1;
    const auto set = [&](StyleKey key, std::uint32_t value) {
        Style_SetValue(owner.file, owner.style, key | line, value);
    };
    set(Opt::Field, code);
    Style_SetFloat(owner.file, owner.style, Opt::ColumnWidth | line, DefaultWidth(code));
    Style_SetFloat(owner.file, owner.style, Opt::ColumnGap | line, 0.25f);
    constexpr std::uint32_t centred = 2;
    if (code == IND_PHOTO_OBJ || code == MRG_PHOTO_OBJ) set(Opt::Alignment, centred);
    if (const auto flags = DefaultDateFlags(owner.style_index, code)) set(Opt::DateFlags, *flags);

    const bool parent = code == IND_FATHER || code == IND_MOTHER;
    // The first match decides: IND_NAME wraps in a box but not in a report, and a parent gets
    // EmptyLabels only outside reports, outlines and maps. A field that matches nothing has no
    // WordWrap set here.
    if (owner.style_index == PermList || owner.style_index == PermOutline) {
        set(Opt::WordWrap, false);
    } else if (owner.style_index == PermMap || code == IND_NAME) {
        set(Opt::WordWrap, true);
    } else if (parent || code == IND_SPOUSE) {
        set(Opt::WordWrap, false);
        if (parent) set(Opt::EmptyLabels, true);
    }
    return line;
}
