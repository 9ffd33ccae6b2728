/*
 * Tests individuals, marriages, sources and attachments one by one and, when the context has a
 * file to fix, repairs the damage on the spot. For a person or marriage, the links to side records
 * and chains come first, because the field tests read through them; a record whose links can't be
 * followed is left there. The tables give the fields, places and test numbers, and the functions
 * below walk through them. Two-sided links are only reported here, and only without a fix, since
 * the links pass mends them with both sides in view. Reading goes through context.file and writing
 * through context.fix.
 */
#include <algorithm>
#include <array>

#include "model/check/check_model.h"
#include "model/facts/first_facts.h"
#include "model/fields/field_values.h"
#include "model/fields/fields.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "model/people/new_record.h"
#include "model/people/side_record.h"
#include "model/sources/citations.h"
#include "model/sources/sources.h"
#include "platform/base/progress.h"
#include "storage/indexes/name_index.h"
#include "storage/objects/attachment.h"
#include "storage/records/chain.h"

namespace {

struct SideTest {
    FIELDCODE side;
    int test;
};
// A side record that leads to others stands before them.
constexpr SideTest ind_sides[] = {{IND_GROUP_A, 11000}, {IND_GROUP_B, 12000}, {IND_GROUP_C, 13000},
                                  {IND_GROUP_D, 14000}, {IND_GROUP_E, 15000}, {IND_GROUP_H, 18000},
                                  {IND_GROUP_I, 18010}, {IND_GROUP_J, 18020}};
constexpr SideTest mrg_sides[] = {{MRG_GROUP_M, 20100}, {MRG_GROUP_O, 20200}};

// `count` links that follow one another, with the field codes and tests.
struct ChainTest {
    // The place of the first link; each further one stands four bytes on. The row {IND_GROUP_A,
    // 28} with a count of 7 covers the offsets 28 to 52, the codes from IND_LINE_2 to IND_LINE_2 +
    // 6 and the tests 11510 to 11570.
    FieldPlace place;
    FIELDCODE type;
    int test;
    std::size_t element = 1;
    int count = 1;
};
// FIELDCODE_NONE as the side means the record itself and not one of its side records.
constexpr FieldPlace Own(int offset) { return {FIELDCODE_NONE, offset}; }
constexpr ChainTest ind_chains[] = {
    {Own(IndLines), IND_LINE_0, 10510, 2, 2},
    {Own(IndAddress), IND_STREET_1, 10530, 2},
    {Own(IndAttchs), IND_ATTCHS, 10540, 4},
    {Own(IndNameOverflow), IND_NAME, 10550, 2},
    {Own(IndMoreMarriages), IND_GROUP_G, 17000, 4},
    {{IND_GROUP_A, 28}, IND_LINE_2, 11510, 2, 7},
    {{IND_GROUP_B, 24}, IND_LINE_9, 12510, 2, 6},
    {IndOldAttchs, IND_ATTCHS, 12570, 4},
    {{IND_GROUP_B, 52}, IND_NAME_SOURCE, 12580, 2},
    {{IND_GROUP_C, 0}, IND_SOURCE_2, 13510, 2, 13},
    {IndIds, IND_GROUP_C, 13640},
    {{IND_GROUP_D, 0}, IND_SOURCE_0, 14510, 2, 2},
    {{IND_GROUP_D, 8}, IND_DEATH_CAUSE, 14530, 2, 2},
    {{IND_GROUP_D, 16}, IND_MEDICAL, 14550, 2, 2},
    {IndAkaOverflow, IND_AKA, 15510, 2},
    {IndNameFormat, IND_NAMEEXT, 15520},
    {IndMoreParents, IND_GROUP_E, 15530, 5},
};
constexpr ChainTest mrg_chains[] = {
    {Own(MrgLines), MRG_LINE_0, 20510, 2, 2},      {Own(MrgAttchs), MRG_ATTCHS, 20530, 4},
    {Own(MrgMoreChildren), MRG_GROUP_N, 20540, 4}, {{MRG_GROUP_M, 0}, MRG_LINE_2, 20110, 2},
    {{MRG_GROUP_M, 4}, MRG_SOURCE_0, 20120, 2, 3}, {MrgReserved, MRG_ATTCHS, 20150},
};

// The two tables differ in length and so in type; a span lets one loop walk either. It refers to
// the constant tables, which outlive it.
template <class T, std::size_t a, std::size_t b>
std::span<const T> Of(RecordRef record, const T (&individual)[a], const T (&marriage)[b]) {
    return record.marriage ? std::span<const T>(marriage) : std::span<const T>(individual);
}

// The link to a side record is forgotten, without a look at what it leads to.
void ClearSide(FamilyFile& file, RecordRef record, FIELDCODE side) {
    // The link to MRG_GROUP_O is stored in two halves at different places. Both must be cleared,
    // or the half that is left would still be read as a record number.
    if (side != MRG_GROUP_O) return Side_SetWord(file, record, Place_OfSide(side), 0);
    Store16(Aux_GetForWrite(file, record.number) + MrgGroupOLow, 0);
    Side_Write(file, record, MrgGroupOHigh, std::array<std::uint8_t, 2>{});
}

// Consecutive fields have tests ten apart: {IND_DATE_2, 7, 11010} runs from 11010 to 11070.
struct FieldTest {
    FIELDCODE first;
    int count, test;
};
constexpr FieldTest ind_dates[] = {{IND_DATE_0, 2, 10010}, {IND_DATE_2, 7, 11010}, {IND_DATE_9, 6, 12010}};
constexpr FieldTest mrg_dates[] = {{MRG_DATE_0, 3, 20010}};
constexpr FieldTest ind_lines[] = {{IND_LINE_0, 2, 10030},      {IND_PHONE, 1, 10050},
                                   {IND_LINE_2, 7, 11110},      {IND_LINE_9, 6, 12110},
                                   {IND_DEATH_CAUSE, 1, 14030}, {IND_MEDICAL, 1, 14050}};
constexpr FieldTest mrg_lines[] = {{MRG_LINE_0, 2, 20040}, {MRG_LINE_2, 1, 22010}};
constexpr FieldTest ind_cites[] = {{IND_NAME_SOURCE, 1, 12170},
                                   {IND_SOURCE_2, 13, 13010},
                                   {IND_SOURCE_0, 2, 14010},
                                   {IND_DEATH_CAUSE_SOURCE, 1, 14040},
                                   {IND_MEDICAL_SOURCE, 1, 14060}};
constexpr FieldTest mrg_cites[] = {{MRG_SOURCE_0, 3, 22020}};

// A stored name's text. A NUL in its midst is damage, and hides what follows.
std::u16string WholeText(const FamilyFile& file, RecordNo n, FieldPlace place, FieldPlace overflow) {
    const std::uint8_t* start = Side_Read(file, IndRef(n), place);
    Bytes stored(start, start + IndNameInline);
    const Bytes rest = Chain_Read(file, Side_GetWord(file, IndRef(n), overflow));
    stored.insert(stored.end(), rest.begin(), rest.end());
    // Text is made of two-byte units, so an odd last byte is dropped. Zero units at the end are
    // only filling and are cut off, but never into what stands before NameTextAt. Zeros still left
    // inside become question marks: A, 0, B, 0, 0 gives "A?B".
    std::size_t end = stored.size() & ~std::size_t{1};
    while (end > NameTextAt && Load16(&stored[end - 2]) == 0) end -= 2;
    for (std::size_t at = NameTextAt; at < end; at += 2)
        if (Load16(&stored[at]) == 0) Store16(&stored[at], u'?');
    return Name_FromStored(stored).text;
}

void CheckName(CheckContext& context, RecordNo n, FIELDCODE code, FieldPlace place, FieldPlace overflow,
               int test) {
    const std::uint8_t* words = Side_Read(context.file, IndRef(n), place);
    // Without a place to read there is no name to test.
    if (!words) return;
    std::array<int, NamePartCount> parts;
    for (int i = 0; i < NamePartCount; ++i) parts[i] = Load16(words + 2 * i);
    const NameValue name = Ind_GetName(context.file, n, code);
    const int length = static_cast<int>(name.text.size());
    for (const int part : parts) {
        // Each word packs two positions in the text: the low six bits hold the first, the next six
        // the last. The word 323 is 5 * 64 + 3, so it runs from 3 to 5 and needs a text of at
        // least 5 characters.
        const int first = part & 63, last = part >> 6 & 63;
        if (last >= first && last <= length) continue;
        Check_LogError(context, test, u"corrupted %s for IND (%lu)",
                       {Check_FieldLabel(context, code), static_cast<long long>(n)});
        // One bad part condemns the whole division of the name, so the first one found ends the
        // test, with or without a repair.
        if (!context.fix) return;
        // The text is still there: its parts are found anew.
        const NameValue mended = Name_SetText(WholeText(context.file, n, place, overflow));
        // The place may be zeroed only now, after WholeText has read the text from it.
        Side_Write(*context.fix, IndRef(n), place, std::array<std::uint8_t, IndNameInline>{});
        Ind_SetName(*context.fix, n, code, mended);
        return;
    }
}

// What lay in a lost sector reads as zeros.
bool IsWiped(const FamilyFile& file, RecordRef record) {
    // Only the first row of dates is used, since those lie in the record itself: 8 bytes for an
    // individual, 12 for a marriage. The flags, or the kind and status, must be zero too before
    // the record counts as wiped out.
    const std::uint8_t* own = Side_Read(file, record, Own(0));
    const auto no_date = [&](const FieldTest& dates) {
        const std::uint8_t* at = own + Place_OfDate(dates.first).offset;
        return std::all_of(at, at + 4 * dates.count, [](std::uint8_t byte) { return byte == 0; });
    };
    return record.marriage ? no_date(mrg_dates[0]) && own[MrgKindStatus] == 0
                           : no_date(ind_dates[0]) && Load16(own + IndFlagsOffset) == 0;
}

void CheckWiped(CheckContext& context, RecordRef record) {
    if (!IsWiped(context.file, record)) return;
    Check_LogError(context, record.marriage ? 20006 : 10006, u"a record (%lu) that was wiped out",
                   {Check_Number(record.number)});
    // The record is set up afresh, like a new one. Check_RecordFields calls this before its other
    // tests, so that they see the fresh values and not the zeros.
    if (!context.fix) return;
    if (record.marriage)
        Mrg_Initialise(Aux_GetForWrite(*context.fix, record.number));
    else
        Ind_Initialise(Ind_GetForWrite(*context.fix, record.number));
}

// `highest` is itself allowed. The finding gets test + 1, so a bad MRG_KIND is 20091. `mend` takes
// its record from context.number, so the context's subject must be the record whose value is
// passed in.
void CheckRange(CheckContext& context, FIELDCODE field, int test, int value, int highest,
                void (*mend)(FamilyFile&, RecordNo)) {
    if (value <= highest) return;
    Check_LogError(context, test + 1, u"an out-of-range %s (%lu)",
                   {Check_FieldLabel(context, field), static_cast<long long>(value)});
    if (context.fix) mend(*context.fix, static_cast<RecordNo>(context.number));
}

void CheckIndividuals(CheckContext& context) {
    const FamilyFile& file = context.file;
    RecordNo living = 0;
    for (RecordNo n = 1; n < Ind_GetTableSize(file); ++n) {
        if (n % 64 == 0) WaitBox(n, Ind_GetTableSize(file));
        if (!Ind_IsInUse(file, n)) continue;
        // Counted before any test, so that a damaged record still counts as one in use.
        ++living;
        Check_Subject(context, CheckSubject::Individual, n, [&] {
            const RecordRef record = IndRef(n);
            if (!Check_RecordChains(context, record)) return;
            Check_RecordFields(context, record);
            if (!context.fix) Check_RecordLinks(context, record);
            Fact_CheckFieldRefs(context, record);
        });
    }
    // The count in the header is kept separately from the records. When the two disagree the
    // records are believed, and the repair stores their number.
    if (living == Ind_GetCount(file)) return;
    Check_LogError(context, 19000, u"Actual individual count %d different from indInUse %d",
                   {static_cast<long long>(living), static_cast<long long>(Ind_GetCount(file))});
    if (context.fix) context.fix->header.Set32(HdrIndCount, living);
}

void CheckAuxRecords(CheckContext& context) {
    const FamilyFile& file = context.file;
    // Records of other kinds get no test of their own here; side records are tested from the
    // record that links to them.
    for (RecordNo n = 1; n < Aux_GetCount(file); ++n) {
        if (n % 64 == 0) WaitBox(n, Aux_GetCount(file));
        if (Mrg_IsMrg(file, n)) {
            Check_Subject(context, CheckSubject::Marriage, n, [&] {
                const RecordRef record = MrgRef(n);
                if (!Check_RecordChains(context, record)) return;
                Check_RecordFields(context, record);
                if (!context.fix) Check_RecordLinks(context, record);
                Fact_CheckFieldRefs(context, record);
            });
        } else if (Aux_GetType(file, n) == AUX_SRC) {
            Check_Subject(context, CheckSubject::Source, n, [&] { Source_Check(context, n); });
        } else if (Attch_IsAttch(file, n)) {
            Check_Subject(context, CheckSubject::Attachment, n, [&] {
                Attch_Check(context, n);
                if (!context.fix) Check_AttchOwner(context, n);
            });
        }
    }
}

}  // namespace

// False means that the caller must leave the record alone. That can only happen without a fix, as
// a repair cuts off each link that leads nowhere.
bool Check_RecordChains(CheckContext& context, RecordRef record) {
    const FamilyFile& file = context.file;
    bool sound = true;
    for (const SideTest& side : Of(record, ind_sides, mrg_sides)) {
        if (Aux_CheckRef(context, Side_GetNumber(file, record, side.side), side.side, side.test)) continue;
        if (!context.fix) return false;  // what lies in it can't be read
        ClearSide(*context.fix, record, side.side);
    }
    // Unlike a bad side record, a bad chain doesn't end the test: the other chains can still be
    // reached, so each of them gets its finding in one run.
    for (const ChainTest& row : Of(record, ind_chains, mrg_chains)) {
        for (int i = 0; i < row.count; ++i) {
            const FieldPlace place{row.place.side, row.place.offset + 4 * i};
            if (Chain_Check(context, Side_GetWord(file, record, place), row.type + i, row.test + 10 * i,
                            row.element))
                continue;
            sound = false;
            if (context.fix) Side_SetWord(*context.fix, record, place, 0);
        }
    }
    // In a repair the broken links are zero by now, so the record can be read on even though
    // damage was found.
    return sound || context.fix;
}

void Check_RecordFields(CheckContext& context, RecordRef record) {
    const FamilyFile& file = context.file;
    // Must stay first: it may replace the whole record, and the values read below are taken after
    // that.
    CheckWiped(context, record);
    if (record.marriage) {
        CheckRange(context, MRG_KIND, 20090, Mrg_GetKind(file, record.number),
                   FldValue_Last(ValueTable::MarriageKind),
                   [](FamilyFile& of, RecordNo n) { Mrg_SetKind(of, n, MarriageMarried); });
        CheckRange(context, MRG_STATUS, 20095, Mrg_GetStatus(file, record.number),
                   FldValue_Last(ValueTable::MarriageStatus),
                   [](FamilyFile& of, RecordNo n) { Mrg_SetStatus(of, n, StatusNone); });
    } else {
        CheckName(context, record.number, IND_NAME, Own(IndName), Own(IndNameOverflow), 10001);
        CheckName(context, record.number, IND_AKA, IndAka, IndAkaOverflow, 10002);
        CheckRange(context, IND_SEX, 10060, Ind_GetSex(file, record.number), SexFemale,
                   [](FamilyFile& of, RecordNo n) { Ind_SetSex(of, n, SexUnknown); });
    }
    // A value that fails is emptied in a repair, here and for the lines below. The finding is
    // logged either way.
    for (const FieldTest& row : Of(record, ind_dates, mrg_dates)) {
        for (int i = 0; i < row.count; ++i) {
            const FIELDCODE code = row.first + i;
            if (!Check_DateValue(context, code, row.test + 10 * i, First_GetDate(file, record, code)) &&
                context.fix)
                First_SetDate(*context.fix, record, code, DateEmpty);
        }
    }
    for (const FieldTest& row : Of(record, ind_lines, mrg_lines)) {
        for (int i = 0; i < row.count; ++i) {
            const FIELDCODE code = row.first + i;
            // The phone line holds seven parts, the other lines one.
            const int parts = code == IND_PHONE ? 7 : 1;
            if (!Line_Check(context, First_GetLine(file, record, code), code, parts, row.test + 10 * i) &&
                context.fix)
                First_SetLine(*context.fix, record, code, 0);
        }
    }
    for (const FieldTest& row : Of(record, ind_cites, mrg_cites)) {
        for (int i = 0; i < row.count; ++i) Cite_Check(context, record, row.first + i, 0, row.test + 10 * i);
    }
}

void Cite_Check(CheckContext& context, RecordRef record, FIELDCODE code, int occurrence, int base) {
    const FamilyFile& file = context.file;
    if (!Cite_HasAny(file, record, code, occurrence)) return;
    SourceMap lost;
    for (const Citation& citation : Cite_Read(file, record, code, occurrence)) {
        const RecordNo source = citation.source;
        // Source 0 is allowed. The number is compared with the table's size before the type is
        // read, so that nothing beyond the table is looked at.
        if (source == 0 || (source < Aux_GetCount(file) && Aux_GetType(file, source) == AUX_SRC)) continue;
        Check_LogError(context, base + 8, u"a %s SRCREF (%lu) referencing invalid Source.",
                       {Check_FieldLabel(context, code), static_cast<long long>(source)});
        // Each lost source is mapped to 0. A source cited twice is logged twice but stands in the
        // map once.
        lost.emplace(source, 0);
    }
    // The citation's own text and page stay.
    if (context.fix && !lost.empty()) Cite_RemapSources(*context.fix, record, code, lost, occurrence);
}

// Nothing is tested here. The functions are only handed over, one for each pass, so this must run
// before a check starts.
void Check_ModelStartup() {
    Check_SetLabels([](const FamilyFile& file, FIELDCODE field) { return Field_GetLabel(&file, field); });
    Check_SetPass(CheckPass::FactLabels, FactLabel_Check);
    Check_SetPass(CheckPass::Individuals, CheckIndividuals);
    Check_SetPass(CheckPass::AuxRecords, CheckAuxRecords);
    Check_SetPass(CheckPass::Links, Check_MendLinks);
    Check_SetPass(CheckPass::Notes, Note_Check);
}
