// The reports that pick some of the people, or of the marriages, and give each one row.

#include "model/facts/facts.h"
#include "model/kin/family_links.h"
#include "model/kin/household.h"
#include "model/kin/life_estimate.h"
#include "model/people/included_people.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "model/people/record_sort.h"
#include "platform/base/resources/texts.h"
#include "reports/columns/item_cells.h"
#include "reports/lds_facts.h"
#include "storage/records/aux_record.h"
#include "storage/styles/style.h"

namespace {

using Test = std::function<bool(RecordNo)>;

ReportTable PeopleWho(const ReportSource& source, const Test& passes) {
    const std::vector<RecordNo> people = Style_IncludedPeople(source.file, source.style);
    std::vector<RowPeople> rows;
    for (std::size_t i = 0; i < people.size(); ++i) {
        RowLayout_Progress(i, people.size());
        if (passes(people[i])) rows.push_back({people[i]});
    }
    return ItemCells_Table(ItemCells(source), std::move(rows));
}

std::vector<SortKey> MarriageOrder(const ReportSource& source) {
    const bool ascending = Style_GetValue(source.file, source.style, Opt::SortAscending) != 0;
    switch (Style_GetValue(source.file, source.style, Opt::SortField)) {
        case IND_NAME: return {{MRG_HUSBAND, ascending}, {MRG_WIFE, ascending}, {MRG_DATE_0}};
        case IND_DATE_0: return {{MRG_DATE_0, ascending}, {MRG_HUSBAND}, {MRG_WIFE}};
        default: return {};
    }
}

// Of the whole file, whoever is included.
ReportTable CouplesWho(const ReportSource& source, const Test& passes) {
    const FamilyFile& file = source.file;
    std::vector<FieldRow> couples;
    const RecordNo records = Aux_GetCount(file);
    for (RecordNo n = 1; n < records; ++n) {
        RowLayout_Progress(n, records);
        if (Mrg_IsMrg(file, n) && Rec_GetHusband(file, n) && Rec_GetWife(file, n) && passes(n))
            couples.push_back({Rec_GetHusband(file, n), n});
    }
    std::vector<RowPeople> rows;
    for (const std::size_t i : RecSort_Sort(file, couples, MarriageOrder(source), true))
        rows.push_back({couples[i].individual, couples[i].marriage, Rec_GetWife(file, couples[i].marriage)});
    return ItemCells_Table(ItemCells(source), std::move(rows));
}

// A fact that the file has no label for (code 0) has no date either.
bool LacksADate(const FamilyFile& file, RecordRef record, std::initializer_list<FIELDCODE> codes) {
    return std::ranges::any_of(
        codes, [&](FIELDCODE code) { return !code || Fact_GetDate(file, record, code, 0) == DateEmpty; });
}

}  // namespace

ReportTable Medical_Table(const ReportSource& source) {
    return PeopleWho(source, [&](RecordNo n) {
        return !Field_FormatAll(source.file, {n}, IND_MEDICAL).empty() ||
               !Field_FormatAll(source.file, {n}, IND_DEATH_CAUSE).empty();
    });
}

ReportTable Address_Table(const ReportSource& source) {
    return PeopleWho(source, [&](RecordNo n) { return Rec_AddressHolder(source.file, n) != 0; });
}

ReportTable Birthday_Table(const ReportSource& source) {
    const LifeEstimator estimator = Est_LoadTables();
    return PeopleWho(source, [&, &file = source.file, today = DateSystem()](RecordNo n) {
        const DateValue birth = Ind_GetFactDate(file, n, IND_DATE_0);
        return birth != DateEmpty && !DateIsLDS(birth) && Rec_HasBirthdays(estimator, file, n, today);
    });
}

ReportTable Parentage_Table(const ReportSource& source) {
    return PeopleWho(source, [](RecordNo) { return true; });
}

ReportTable LdsOrdinance_Table(const ReportSource& source) {
    const LdsFacts lds(source.file);
    return PeopleWho(source, [&](RecordNo n) {
        return LacksADate(source.file, IndRef(n),
                          {IND_DATE_0, IND_DATE_1, lds.baptism, lds.endowment, lds.sealing_to_parents});
    });
}

ReportTable Marriage_Table(const ReportSource& source) {
    return CouplesWho(source, [](RecordNo) { return true; });
}

ReportTable LdsSealing_Table(const ReportSource& source) {
    const LdsFacts lds(source.file);
    return CouplesWho(source, [&](RecordNo n) {
        return LacksADate(source.file, MrgRef(n), {MRG_DATE_0, lds.sealing_to_spouse});
    });
}
