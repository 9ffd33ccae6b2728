/*
 * Makes, deletes and reads the AUX records that stand for marriages. Dates, lines and the
 * reference number go through the fact and side-record functions, to which MrgRef says that the
 * number is a marriage's; kind and status share one byte of the record itself and are handled
 * here. Mrg_New allocates and then initialises, and Mrg_Delete frees what hangs on the record
 * before the record.
 */
#include "model/people/marriage.h"

#include <algorithm>

#include "model/facts/facts.h"
#include "model/facts/first_facts.h"
#include "model/people/attachment_list.h"
#include "model/people/deletion.h"
#include "model/people/new_record.h"
#include "model/people/side_record.h"
#include "model/sources/citations.h"
#include "storage/records/chain.h"

void Mrg_Initialise(std::uint8_t* record) {
    for (int fact = 0; fact < MrgStandardFacts; ++fact)
        Store32(record + MrgDates + 4 * fact, Date1stHalfEmpty);
    // StatusNone is 3, so the byte becomes 0x30: kind 0 in the low half, and in the high half not
    // 0, which would be StatusAnnulled.
    record[MrgKindStatus] = StatusNone << 4;
}

RecordNo Mrg_New(FamilyFile& file, RecordNo individual) {
    const RecordNo n = Aux_Alloc(file, AUX_MRG, individual);
    Mrg_Initialise(Aux_GetForWrite(file, n));
    return n;
}

void Mrg_Delete(FamilyFile& file, RecordNo n) {
    if (!n) return;
    const RecordRef marriage = MrgRef(n);
    Fact_DeleteAll(file, marriage);
    const RecordNo attachments = Side_GetWord(file, marriage, {FIELDCODE_NONE, MrgAttchs});
    // The attachments are deleted through the chain that lists them, so the chain goes after them.
    Attch_DeleteList(file, attachments, 0, n);
    Chain_Free(file, attachments);
    for (int fact = 0; fact < MrgStandardFacts; ++fact) {
        Chain_Free(file, First_GetLine(file, marriage, MRG_LINE_0 + fact));
        Cite_FreeChain(file, First_GetCites(file, marriage, MRG_SOURCE_0 + fact));
    }
    Chain_Free(file, Side_GetWord(file, marriage, MrgReserved));
    Chain_Free(file, Side_GetWord(file, marriage, {FIELDCODE_NONE, MrgMoreChildren}));
    for (const FieldPlace place : MrgUnusedRecords) {
        const RecordNo unused = Side_GetWord(file, marriage, place);
        // These words can hold whatever a file brought. A number is followed only when it is in
        // range and its record names this marriage as owner; otherwise another's record could be
        // freed.
        if (unused && unused < Aux_GetCount(file) && Aux_GetOwner(file, unused) == n) Aux_Free(file, unused);
    }
    // MRG_GROUP_O goes first, because the high half of its number stands in MRG_GROUP_M; with that
    // freed, the number couldn't be read.
    for (const FIELDCODE side : {MRG_GROUP_O, MRG_GROUP_M})
        Aux_Free(file, Side_GetNumber(file, marriage, side));
    Aux_Free(file, n);
    Rec_TellDeletion(file, marriage);
}

bool Mrg_IsMrg(const FamilyFile& file, RecordNo n) {
    // The range is tested before the type, which is read from the record itself.
    return n != 0 && n < Aux_GetCount(file) && Aux_GetType(file, n) == AUX_MRG;
}

DateValue Mrg_GetFactDate(const FamilyFile& file, RecordNo n, FIELDCODE code, int occurrence) {
    return Fact_GetDate(file, MrgRef(n), code, occurrence);
}

void Mrg_SetFactDate(FamilyFile& file, RecordNo n, FIELDCODE code, DateValue date, int occurrence) {
    Fact_SetDate(file, MrgRef(n), code, occurrence, date);
}

RecordNo Mrg_GetFactLine(const FamilyFile& file, RecordNo n, FIELDCODE code, int occurrence) {
    return Fact_GetLine(file, MrgRef(n), code, occurrence);
}

void Mrg_SetFactLine(FamilyFile& file, RecordNo n, FIELDCODE code, std::u16string_view text, int occurrence) {
    Fact_SetLineText(file, MrgRef(n), code, occurrence, text);
}

int Mrg_GetKind(const FamilyFile& file, RecordNo n) { return Aux_Get(file, n)[MrgKindStatus] & 15; }
int Mrg_GetStatus(const FamilyFile& file, RecordNo n) { return Aux_Get(file, n)[MrgKindStatus] >> 4; }

void Mrg_SetKind(FamilyFile& file, RecordNo n, int kind) {
    std::uint8_t& both = Aux_GetForWrite(file, n)[MrgKindStatus];
    // Only the low half changes: 0x32 with kind 5 becomes 0x35. The mask keeps a kind above 15
    // from running into the status.
    both = static_cast<std::uint8_t>((both & 0xF0) | (kind & 15));
}
void Mrg_SetStatus(FamilyFile& file, RecordNo n, int status) {
    std::uint8_t& both = Aux_GetForWrite(file, n)[MrgKindStatus];
    both = static_cast<std::uint8_t>((both & 15) | (status & 15) << 4);
}

bool Mrg_GivesSurname(const FamilyFile& file, RecordNo n) {
    const int kind = Mrg_GetKind(file, n);
    return kind != MarriageFriends && kind != MarriagePartners && kind != MarriageSingle;
}

std::u16string Mrg_GetRefNum(const FamilyFile& file, RecordNo n) { return Side_GetRefNum(file, MrgRef(n)); }
void Mrg_SetRefNum(FamilyFile& file, RecordNo n, std::u16string_view text) {
    Side_SetRefNum(file, MrgRef(n), text);
}

bool Mrg_HasData(const FamilyFile& file, RecordNo n) {
    const RecordRef marriage = MrgRef(n);
    // Starts behind fact 0, the marriage itself, whose date and place don't count.
    for (int fact = 1; fact < MrgStandardFacts; ++fact) {
        if (First_GetDate(file, marriage, MRG_DATE_0 + fact) != DateEmpty) return true;
        if (First_GetLine(file, marriage, MRG_LINE_0 + fact) ||
            First_GetCites(file, marriage, MRG_SOURCE_0 + fact))
            return true;
    }
    return Mrg_GetStatus(file, n) != StatusNone || !Mrg_GetRefNum(file, n).empty() ||
           Rec_HasNote(file, marriage) || Fact_HasFieldRefs(file, marriage);
}
