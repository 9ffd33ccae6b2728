/*
 * Turns the people of a label style into label rows: one per person, per couple or per household.
 * LabelRows_Collect reads the mode and the group from the style and hands the people one by one to
 * a Collector, whose labelled_ marks link the calls: whoever an earlier row covers is skipped. So
 * the order of the people matters: of two partners at one address, the first to come gets the
 * couple's row.
 */
#include "reports/labels/label_rows.h"

#include "model/kin/family_links.h"
#include "model/kin/household.h"
#include "model/people/included_people.h"
#include "storage/records/marks.h"
#include "storage/styles/style.h"
#include "tables/layout/row_layout.h"

namespace {

class Collector {
  public:
    Collector(const FamilyFile& file, GroupNo group) : file_(file), group_(group) {}

    void Add(RecordNo person, NameItemMode mode) {
        // Tested once per person and not per row, so somebody with two marriages can still get two
        // couple rows.
        if (labelled_.Has(person)) return;
        if (mode == NameOfIndividual) AddRow(person, 0, 0);
        if (mode == NameOfPartners) AddCouples(person);
        if (mode == NameOfFamily) AddHouseholds(person);
    }

    std::vector<LabelRow> rows;

  private:
    bool IsMember(RecordNo person) const { return person && Group_IsMember(file_, person, group_); }
    bool LivesWith(RecordNo other, RecordNo person) const {
        return IsMember(other) && Rec_SameAddress(file_, person, other);
    }

    // `spouse`: who may be named beside the person.
    void AddRow(RecordNo person, RecordNo marriage, RecordNo spouse) {
        const RecordNo holder = Rec_AddressHolder(file_, person);
        // Person 12 at an address held by 7 gives true, but false if 7 is the `spouse`. Without a
        // holder, 0, it is false.
        rows.push_back({person, marriage, holder && holder != person && holder != spouse});
        labelled_.Set(person, true);
    }

    void AddCouples(RecordNo person) {
        for (const RecordNo marriage : Rec_GetMarriages(file_, person)) {
            const RecordNo spouse = Rec_GetSpouse(file_, person, marriage);
            if (!spouse || Rec_IsMrgStatusApart(file_, marriage)) continue;
            AddRow(person, marriage, spouse);
            // A spouse at another address stays unmarked and may still get a couple row of their
            // own.
            if (Rec_SameAddress(file_, person, spouse)) labelled_.Set(spouse, true);
        }
    }

    // Who lives with a parent or grandparent belongs to that household.
    bool HasAncestorAtHome(RecordNo person) const {
        if (!Rec_AddressHolder(file_, person)) return false;
        // Numbers 2 and 3 are the parents, 4 to 7 the grandparents. Those outside the group don't
        // count, since LivesWith asks for membership.
        for (int number = 2; number <= 7; ++number)
            if (LivesWith(Rec_AncestorByNumber(file_, person, number, false), person)) return true;
        return false;
    }

    bool HasChildAtHome(RecordNo person, RecordNo marriage) const {
        return std::ranges::any_of(Rec_GetChildren(file_, marriage),
                                   [&](RecordNo child) { return LivesWith(child, person); });
    }

    bool HeadsHousehold(RecordNo person, RecordNo marriage) const {
        if (HasAncestorAtHome(person)) return false;
        const RecordNo spouse = Rec_GetSpouse(file_, person, marriage);
        // A spouse who is unknown, lives elsewhere, is outside the group or has a label already
        // can't make this a household; then it takes a child at home.
        if (!LivesWith(spouse, person) || labelled_.Has(spouse)) return HasChildAtHome(person, marriage);
        return !HasAncestorAtHome(spouse);
    }

    void AddHousehold(RecordNo head, RecordNo marriage) {
        const RecordNo spouse = Rec_GetSpouse(file_, head, marriage);
        const bool together = spouse && Rec_SameAddress(file_, head, spouse);
        if (together) labelled_.Set(spouse, true);
        // A spouse at home but outside the group keeps the marriage on the row, yet isn't passed
        // as `spouse`, so an address that they hold counts as borrowed.
        AddRow(head, together || HasChildAtHome(head, marriage) ? marriage : 0,
               LivesWith(spouse, head) ? spouse : 0);
    }

    void AddHouseholds(RecordNo person) {
        bool covered = false;
        const std::vector<RecordNo> marriages =
            Rec_AddressHolder(file_, person) ? Rec_GetMarriages(file_, person) : std::vector<RecordNo>();
        // Goes backwards, so that the last marriage in the list wins if several would do. Without
        // an address holder there is nothing to go through, and the person gets a plain row at the
        // end.
        for (auto marriage = marriages.rbegin(); marriage != marriages.rend(); ++marriage) {
            const RecordNo husband = Rec_GetHusband(file_, *marriage);
            const bool with_spouse = LivesWith(Rec_GetSpouse(file_, person, *marriage), person);
            covered |= with_spouse;
            // A couple's label comes with the husband.
            if ((husband != person && with_spouse) || !HeadsHousehold(person, *marriage)) continue;
            return AddHousehold(person, *marriage);  // one label, however often its head married
        }
        // Somebody covered by a spouse at home, or living with a parent or grandparent, gets no
        // row here.
        if (!covered && !HasAncestorAtHome(person)) AddRow(person, 0, 0);
    }

    const FamilyFile& file_;
    const GroupNo group_;
    MarkSet labelled_;
};

bool GoesByAka(const FamilyFile& file, RecordNo style) {
    const std::vector<std::uint32_t> items = Style_EnumValues(file, style);
    // A missing item gives a line one past the end: with four items it is 5, and the size test
    // below makes the result false.
    const auto line = static_cast<StyleKey>(std::ranges::find(items, IND_NAME) - items.begin() + 1);
    const ItemFormat format = Style_GetItemOptions(file, style, Opt::NameOptions | line);
    return line <= items.size() && format.use_aka && format.aka_mode == AkaInPlace;
}

}  // namespace

NameItemMode LabelRows_Mode(const FamilyFile& file, RecordNo style) {
    const std::uint32_t mode = Style_GetValue(file, style, Opt::LabelsPer);
    return mode == NameOfIndividual || mode == NameOfPartners ? NameItemMode(mode) : NameOfFamily;
}

std::vector<LabelRow> LabelRows_Collect(FamilyFile& file, RecordNo style) {
    const std::vector<RecordNo> people =
        GoesByAka(file, style) ? Style_IncludedPeopleByAka(file, style) : Style_IncludedPeople(file, style);
    const NameItemMode mode = LabelRows_Mode(file, style);
    Collector collector(file, Style_GetValue(file, style, Opt::Group));
    for (std::size_t i = 0; i < people.size(); ++i) {
        RowLayout_Progress(i, people.size());
        collector.Add(people[i], mode);
    }
    // Members aren't moved implicitly on return; without std::move the rows would be copied.
    return std::move(collector.rows);
}
