/*
 * Creates and deletes individuals and reads and writes their names; the functions for dates and
 * lines of facts hand over to the Fact_ functions. Own name and alternate name share ReadName and
 * WriteName, which differ only by the NameField they get. A name change takes the individual out
 * of the name index before writing and enters him again afterwards. Deletion works from the
 * outside in: what the record points to goes first, the record itself last.
 */
#include "model/people/individual.h"

#include <algorithm>

#include "model/facts/facts.h"
#include "model/facts/first_facts.h"
#include "model/kin/family_links.h"
#include "model/names/name_format.h"
#include "model/people/deletion.h"
#include "model/people/new_record.h"
#include "model/people/side_record.h"
#include "model/sources/citations.h"
#include "storage/books/book_care.h"
#include "storage/indexes/name_index.h"
#include "storage/objects/attachment.h"
#include "storage/records/chain.h"

namespace {

// A name takes 46 bytes in the record, and a chain for the rest when it is longer.
struct NameField {
    FieldPlace start, overflow;
    FIELDCODE code;
};
// FIELDCODE_NONE as the side means the record itself; the alternate name has its place in a side
// record.
constexpr NameField own_name{{FIELDCODE_NONE, IndName}, {FIELDCODE_NONE, IndNameOverflow}, IND_NAME};
constexpr NameField aka{IndAka, IndAkaOverflow, IND_AKA};

NameValue ReadName(const FamilyFile& file, RecordNo n, const NameField& field) {
    const std::uint8_t* start = Side_Read(file, IndRef(n), field.start);
    // Without a side record there is no name to read.
    if (!start) return {};
    StoredName stored{};
    std::copy_n(start, IndNameInline, stored.begin());
    std::size_t size = IndNameInline;
    if (const RecordNo rest = Side_GetWord(file, IndRef(n), field.overflow)) {
        // If the chain can't be read, the size stays at the inline part and the name is cut there
        // instead of lost.
        if (Chain_ReadAt(file, rest, 0, std::span(stored).subspan(IndNameInline))) size = stored.size();
    }
    return Name_FromStored(std::span(stored).first(size));
}

void WriteName(FamilyFile& file, RecordNo n, const NameField& field, const NameValue& name) {
    const std::size_t size = Name_StoredSize(name);
    const StoredName stored = size ? Name_ToStored(name) : StoredName{};
    // A long name hands over all the rest of the fixed array, not just the bytes in use, and
    // ReadName accordingly takes the full size. A short one hands over an empty rest, together
    // with the old chain.
    const auto rest =
        size > IndNameInline ? std::span(stored).subspan(IndNameInline) : std::span<const std::uint8_t>();
    // The number that Chain_Write returns must be stored, as it may differ from the old one.
    Side_SetWord(file, IndRef(n), field.overflow,
                 Chain_Write(file, Side_GetWord(file, IndRef(n), field.overflow), rest, field.code, n));
    Side_Write(file, IndRef(n), field.start, std::span(stored).first(IndNameInline));
}

}  // namespace

// Sets only the fields that don't start out as zero; the others stay as the caller's record has
// them.
void Ind_Initialise(std::uint8_t* record) {
    for (int birth_and_death : {0, 4}) Store32(record + IndDates + birth_and_death, Date1stHalfEmpty);
    Store16(record + IndFlagsOffset, IndInCalendar | IndInBooks | ParentageNatural << IndFatherShift |
                                         ParentageNatural << IndMotherShift);
}

RecordNo Ind_New(FamilyFile& file) {
    const RecordNo n = Ind_TakeRecord(file);
    Ind_Initialise(Ind_GetForWrite(file, n));
    // Comes after Ind_Initialise, so that the index meets a finished record.
    NameNdx_Insert(file, n);
    return n;
}

RecordNo Ind_NewBlock(FamilyFile& file, RecordNo count) {
    const RecordNo first = Ind_TakeBlock(file, count);
    for (RecordNo i = 0; i < count; ++i) Ind_Initialise(Ind_GetForWrite(file, first + i));
    return first;
}

void Ind_Delete(FamilyFile& file, RecordNo n) {
    if (!n) return;
    const RecordRef individual = IndRef(n);
    // Must come while the name can still be read, since the index is given the number alone.
    NameNdx_Delete(file, n);
    // The number can go to a newcomer, who must not inherit the mark.
    file.marks.Set(n, false);
    Fact_DeleteAll(file, individual);

    const RecordNo attachments = Side_GetWord(file, individual, {FIELDCODE_NONE, IndAttchs});
    Attch_DeleteList(file, attachments, n, 0);
    Chain_Free(file, attachments);

    // Relies on the codes of the standard facts' lines and citations being consecutive.
    for (int fact = 0; fact < IndStandardFacts; ++fact) {
        Chain_Free(file, First_GetLine(file, individual, IND_LINE_0 + fact));
        Cite_FreeChain(file, First_GetCites(file, individual, IND_SOURCE_0 + fact));
    }
    for (const FIELDCODE text : {IND_STREET_1, IND_DEATH_CAUSE, IND_MEDICAL}) {
        Chain_Free(file, First_GetLine(file, individual, text));
    }
    for (const FIELDCODE source : {IND_NAME_SOURCE, IND_DEATH_CAUSE_SOURCE, IND_MEDICAL_SOURCE}) {
        Cite_FreeChain(file, First_GetCites(file, individual, source));
    }
    for (const FieldPlace chain : {own_name.overflow, aka.overflow, IndNameFormat, IndMoreParents, IndIds,
                                   IndOldAttchs, FieldPlace{FIELDCODE_NONE, IndMoreMarriages}}) {
        Chain_Free(file, Side_GetWord(file, individual, chain));
    }
    // The side records go after the chains, because the numbers of many chains are read from them.
    for (const FIELDCODE side : {IND_GROUP_A, IND_GROUP_B, IND_GROUP_C, IND_GROUP_D, IND_GROUP_E, IND_GROUP_I,
                                 IND_GROUP_J, IND_GROUP_H}) {
        Aux_Free(file, Side_GetNumber(file, individual, side));
    }
    Ind_ReleaseRecord(file, n);
    // Listeners are told last and find the record already released.
    Rec_TellDeletion(file, individual);
}

NameValue Ind_GetName(const FamilyFile& file, RecordNo n, FIELDCODE code, int occurrence) {
    if (code == IND_AKA) return ReadName(file, n, aka);
    if (code != IND_NAME) return {};
    return occurrence ? Fact_GetName(file, n, occurrence) : ReadName(file, n, own_name);
}

void Ind_SetName(FamilyFile& file, RecordNo n, FIELDCODE code, const NameValue& name, int occurrence) {
    if (code != IND_NAME && code != IND_AKA) return;
    // Alternates of the name leave here, before the index and the books are touched.
    if (code == IND_NAME && occurrence) return Fact_SetName(file, n, occurrence, name);
    const NameField& field = code == IND_NAME ? own_name : aka;
    const NameValue before = ReadName(file, n, field);
    if (name == before) return;
    // The old name must still be in the record here; once it is overwritten, the index could not
    // find the entry by it.
    NameNdx_Delete(file, n);
    WriteName(file, n, field, name);
    NameNdx_Insert(file, n);
    // The books follow the own name only, from its old full form to the new one, so `before` is
    // read ahead of the writing.
    if (code == IND_NAME)
        Book_FollowName(file, n, Name_Format(before, NameFull), Name_Format(name, NameFull));
}

bool Ind_HasAka(const FamilyFile& file, RecordNo n) {
    // The side record alone proves nothing, as it also holds further parents; the name in it must
    // not be empty.
    return Side_GetNumber(file, IndRef(n), IND_GROUP_E) && Name_StoredSize(ReadName(file, n, aka)) != 0;
}

DateValue Ind_GetFactDate(const FamilyFile& file, RecordNo n, FIELDCODE code, int occurrence) {
    return Fact_GetDate(file, IndRef(n), code, occurrence);
}

void Ind_SetFactDate(FamilyFile& file, RecordNo n, FIELDCODE code, DateValue date, int occurrence) {
    Fact_SetDate(file, IndRef(n), code, occurrence, date);
}

RecordNo Ind_GetFactLine(const FamilyFile& file, RecordNo n, FIELDCODE code, int occurrence) {
    return Fact_GetLine(file, IndRef(n), code, occurrence);
}

void Ind_SetFactLine(FamilyFile& file, RecordNo n, FIELDCODE code, std::u16string_view text, int occurrence) {
    Fact_SetLineText(file, IndRef(n), code, occurrence, text);
}
