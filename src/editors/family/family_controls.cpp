/*
 * Builds the table of the page's controls and finds a control in it by id. Three constant lists
 * describe the husband, the marriage and the first child row; the wife and the other rows are
 * copies of them with shifted ids. The copying is done once, at the first call, and also fills in
 * owner and tooltip. Afterwards the table doesn't change, so references into it stay valid while
 * the program runs.
 */
#include "editors/family/family_controls.h"

#include <array>
#include <vector>

#include "texts/help.h"

namespace {

using enum PageControlKind;

// TipOf tells dates from places by these limits, so DateLimit and PlaceLimit must stay different.
constexpr int NameLimit = 48, DateLimit = 49, PlaceLimit = 256;

// Tooltips: the husband's and, with WifeTips, the wife's; the marriage's; the children's; of the marks.
constexpr int WifeTips = 3;

// In the short form a row gives id, kind, field, limit and the mark for sources. Date and place of
// a fact share one mark: 112 and 114 both name 115.
constexpr PageControl kHusband[] = {
    {.id = 100, .tip = Tip::Caption},
    {101, Edit, IND_NAME, NameLimit, 102},
    {102, Cites, IND_NAME},
    {103, Alternates, IND_NAME},
    {104, SearchMark},
    {.id = 106, .kind = Button, .tip = Tip::More},
    {107, Text},
    {.id = 108, .kind = Button, .tip = Tip::Spouses},
    {.id = 110, .kind = Button, .tip = Tip::Scrapbook},
    {111, Text},
    {112, Edit, IND_DATE_0, DateLimit, 115},
    {.id = 113, .tip = Tip::Caption},
    {114, Edit, IND_LINE_0, PlaceLimit, 115},
    {115, Cites, IND_LINE_0},
    {116, Alternates, IND_DATE_0},
    {117, Text},
    {118, Edit, IND_DATE_1, DateLimit, 121},
    {.id = 119, .tip = Tip::Caption},
    {120, Edit, IND_LINE_1, PlaceLimit, 121},
    {121, Cites, IND_LINE_1},
    {122, Alternates, IND_DATE_1},
    {123, Text},
    {124, Edit, ThirdFactDate, DateLimit, 127},
    {.id = 125, .tip = Tip::Caption},
    {126, Edit, ThirdFactText, PlaceLimit, 127},
    {127, Cites, ThirdFactText},
    {128, Alternates, ThirdFactDate},
};
// The husband's last id, 128, becomes 157 for the wife, so 158 is the first one free.
constexpr PageControl kMarriage[] = {
    {.id = 158, .tip = Tip::Caption},
    {159, Edit, MRG_DATE_0, DateLimit, 166},
    {.id = 161, .kind = Button, .tip = Tip::MarriageMore},
    {.id = 163, .kind = Button, .tip = Tip::MarriageScrapbook},
    {164, Text},
    {165, Edit, MRG_LINE_0, PlaceLimit, 166},
    {166, Cites, MRG_LINE_0},
    {167, Alternates, MRG_DATE_0},
    {168, Text},
    {169, Combo, MRG_KIND},
};
// The ids 170 to 179 use up the whole RowOffset of 10; one more control would collide with the
// next row.
constexpr PageControl kChild[] = {
    {170, Edit, IND_NAME, NameLimit, 178},
    {171, Edit, IND_SEX, 1},
    {172, Edit, IND_DATE_0, DateLimit, 174},
    {173, Edit, IND_LINE_0, PlaceLimit},
    {174, Cites, IND_DATE_0},
    {175, SearchMark},
    {.id = 176, .kind = Button, .tip = Tip::ChildMore},
    {.id = 177, .kind = Button, .tip = Tip::ChildScrapbook},
    {178, Cites, IND_NAME},
    {179, Text},
};

int TipOf(const PageControl& control, PageOwner owner) {
    const bool wife = owner == PageOwner::Wife;
    switch (control.kind) {
        // Relies on the help texts of the wife's buttons standing three after the husband's.
        case Button: return control.tip + (wife ? WifeTips : 0);
        case Text: return control.tip;
        case Cites: return Tip::Cites;
        case Alternates: return Tip::Alternates;
        case SearchMark: return Tip::SearchMark;
        case Combo: return Tip::Kind;
        case Edit:
            if (control.field == IND_NAME) return wife ? Tip::WifesName : Tip::FamilyName;
            // The sex field, with its limit of 1, is neither date nor place and gets no tip.
            return control.limit == DateLimit ? Tip::Date : control.limit == PlaceLimit ? Tip::Place : 0;
        default: return control.tip;
    }
}

std::vector<PageControl> MakeTable() {
    std::vector<PageControl> table;
    const auto add = [&table](std::span<const PageControl> rows, PageOwner owner, int offset) {
        // Each row is a copy, so the constant lists can serve several owners.
        for (PageControl row : rows) {
            row.owner = owner;
            row.tip = TipOf(row, owner);
            row.id += offset;
            // Zero means that there is no mark and must not be shifted into an id.
            if (row.cites) row.cites += offset;
            table.push_back(row);
        }
    };
    add(kHusband, PageOwner::Husband, 0);
    add(kHusband, PageOwner::Wife, WifeOffset);
    add(kMarriage, PageOwner::Marriage, 0);
    // With id 0, InRow gives the bare offset: 30 for row 3, but 140 for row 4, whose name field is
    // thus 310.
    for (int row = 0; row < MostRows; ++row) add(kChild, PageOwner::Child, InRow(0, row));
    return table;
}

}  // namespace

std::span<const PageControl> FamPage_Controls() {
    static const std::vector<PageControl> table = MakeTable();
    return table;
}

// For an unknown id the result has id 0, kind Text and no owner, so callers needn't test for null.
const PageControl& FamPage_Control(int id) {
    static const PageControl none;
    for (const PageControl& control : FamPage_Controls())
        if (control.id == id) return control;
    return none;
}
