#pragma once
// The controls of the family page, as a table: what each is for, and whose it is.
//
// The husband's controls have ids from 100, the wife's the same plus 29; the marriage's begin at 158, those
// of the first four child rows at 170, 180, 190 and 200. The dialog templates VKWDLGFAMPAG and VKXDLGFAMPAG
// place them. Where the window has room for more rows, the page makes them like the first one, with ids from
// 310.

#include <span>

#include "model/facts/fact_codes.h"

enum class PageOwner { None, Husband, Wife, Marriage, Child };  // Child: of the row that the id tells
enum class PageControlKind { Edit, Text, Button, Cites, Alternates, SearchMark, Combo };

// The individuals' third fact on the page, burial, has another number in every file.
inline constexpr FIELDCODE ThirdFactDate = -1, ThirdFactText = -2;

struct PageControl {
    int id = 0;
    PageControlKind kind = PageControlKind::Text;
    FIELDCODE field = FIELDCODE_NONE;
    int limit = 0;  // characters of an edit field
    int cites = 0;  // the mark that shows whether the field has sources
    PageOwner owner = PageOwner::None;
    // Tooltip, a text of the help library; a mark has it while it shows, a field while it is empty.
    int tip = 0;
};

std::span<const PageControl> FamPage_Controls();
const PageControl& FamPage_Control(int id);  // without id, when there is none

inline constexpr int WifeOffset = 29, RowOffset = 10, TemplateRows = 4, MostRows = 16;
inline constexpr int MostChildren = 99;
inline constexpr int RowUnits = 14;  // dialog units from one row to the next
// clang-format off
enum PageControlId : int {
    // the husband's, and the wife's with WifeOffset
    HusbandCaption = 100, HusbandName = 101, HusbandSpousesText = 107, HusbandMore = 106, HusbandSpouses = 108,
    HusbandScrapbook = 110, HusbandFirst = 105, HusbandLast = 128, BirthDate = 112, BirthPlace = 114, DeathDate = 118,
    DeathPlace = 120, BurialDate = 124, BurialPlace = 126,
    WifeName = HusbandName + WifeOffset, WifeSpouses = HusbandSpouses + WifeOffset,
    // the marriage's
    MarriageCaption = 158, MarriageDate = 159, MarriageMore = 161, MarriageScrapbook = 163, PlaceCaption = 164,
    MarriagePlace = 165, MarriageKindCombo = 169, MarriageFirst = 158, MarriageLast = 169,
    // the first child row's, and the others' with RowOffset
    ChildName = 170, ChildSex = 171, ChildDate = 172, ChildMore = 176, ChildScrapbook = 177, ChildPlace = 173, ChildNumber = 179,
    ChildLast = 209, ChildrenCaption = 210,
    ChildScroll = 215, TabCommand = 216,
};
// clang-format on

// Between the ids of the template's last row and the next one, besides RowOffset.
inline constexpr int MoreRowsOffset = 100;
constexpr int InRow(int id, int row) {
    return id + RowOffset * row + (row < TemplateRows ? 0 : MoreRowsOffset);
}  // row from 0
constexpr bool IsChildControl(int id) {
    return (id >= ChildName && id <= ChildLast) ||
           (id >= InRow(ChildName, TemplateRows) && id < InRow(ChildName, MostRows));
}
constexpr int RowOf(int id) { return (id - ChildName - (id > ChildLast ? MoreRowsOffset : 0)) / RowOffset; }
constexpr int InFirstRow(int id) { return ChildName + (id - ChildName) % RowOffset; }
// A partner's control as the husband's, a child's as that of the first row.
constexpr int AsFirstOfItsKind(int id) {
    if (IsChildControl(id)) return InFirstRow(id);
    return id >= HusbandCaption + WifeOffset && id < MarriageFirst ? id - WifeOffset : id;
}
constexpr bool IsNameField(int id) {
    return id == HusbandName || id == WifeName || (IsChildControl(id) && InFirstRow(id) == ChildName);
}
