/*
 * Carries one individual or one marriage from an open family file into a record of another. Both
 * entry functions build a Copier, which holds the two files, the two record references and the
 * options. For an individual it copies raw fields and chains first, then citations that belong to
 * no numbered fact, then the facts; a marriage has only facts to copy here. The target's format
 * picks the path: up to format 29 facts are squeezed into the standard fields, later formats leave
 * them to Fact_CopyFirst and Fact_CopyFurther. MarkIndex stands apart and translates individuals'
 * numbers between the files.
 */
#include "model/copy/copy_record.h"

#include <algorithm>

#include "model/facts/fact_labels.h"
#include "model/facts/fact_order.h"
#include "model/facts/first_facts.h"
#include "model/fields/report_text.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "model/people/side_record.h"
#include "platform/base/text/locale.h"
#include "storage/indexes/name_index.h"
#include "storage/records/line.h"

namespace {

// What older formats hold of a text or of a fact's citations.
constexpr std::size_t old_text_length = 81, old_citation_length = 256;
// Two limits, because format 29 already has citations that point to master sources, while format
// 28 gets them as plain text.
constexpr int last_old_format = 29, last_without_sources = 28;

// Data that is copied as it stands, but for facts.
struct Range {
    FieldPlace place;
    int size;
};
// Copied as raw bytes. The second range runs from the height to the end of the group's body, so
// that whatever stands behind the height goes along.
constexpr Range ranges[] = {{{FIELDCODE_NONE, IndName}, IndNameInline},
                            {{IND_GROUP_D, IndHeight.offset}, AuxBodySize - IndHeight.offset},
                            {IndAka, IndNameInline}};
// Each of these fields holds the number of a chain, which means nothing in another file. So the
// chain is copied and the field gets the number of the copy.
constexpr FieldPlace chains[] = {{FIELDCODE_NONE, IndAddress},
                                 {FIELDCODE_NONE, IndNameOverflow},
                                 IndIds,
                                 Place_OfLine(IND_DEATH_CAUSE),
                                 Place_OfLine(IND_MEDICAL),
                                 IndAkaOverflow,
                                 IndNameFormat};

// Made for a single record. It keeps references to both files and to the options, so these must
// outlive it.
struct Copier {
    const FamilyFile& source;
    const RecordRef from;
    FamilyFile& target;
    const RecordRef to;
    const RecordCopy& how;

    bool IsOld() const { return how.version <= last_old_format; }

    void CopyOwnData() {
        for (const auto& [place, size] : ranges) {
            const std::uint8_t* bytes = Side_Read(source, from, place);
            // Where the source has nothing at that place, the target's new record stays as it is.
            if (bytes) Side_Write(target, to, place, std::span(bytes, static_cast<std::size_t>(size)));
        }
        for (const FieldPlace place : chains) {
            Side_SetWord(target, to, place,
                         Chain_CopyToFile(source, Side_GetWord(source, from, place), target, to.number));
        }
        Ind_SetSex(target, to.number, Ind_GetSex(source, from.number));
        for (const FIELDCODE flag : {IND_IN_CALENDAR, IND_IN_BOOKS, IND_DONT_MAKE_SAME}) {
            Ind_SetFlag(target, to.number, flag, Ind_GetFlag(source, from.number, flag));
        }
        Ind_SetNumber(target, to.number, IND_NAME_FMT, Ind_GetNumber(source, from.number, IND_NAME_FMT));
        if (how.version > last_without_sources) CopyCitations(IND_NAME_SOURCE, 0, IND_NAME_SOURCE);
        // The two texts went over with the chains above. They are no numbered facts, so CopyFacts
        // never comes to their citations.
        for (const FIELDCODE cited : {IND_DEATH_CAUSE, IND_MEDICAL}) CopyCitations(cited, 0, cited);
    }

    // Format 28 gets text; without a source map nothing is written; otherwise the list is copied
    // and its sources get the target's numbers.
    void CopyCitations(FIELDCODE code, int occurrence, FIELDCODE to_code) {
        if (how.version <= last_without_sources) return CopyCitationsAsText(code, occurrence, to_code);
        if (!how.sources) return;
        const RecordNo list =
            Chain_CopyToFile(source, Cite_GetChain(source, from, code, occurrence), target, to.number);
        const FIELDCODE field = Field_FactPart(to_code, FactCitations);
        // The list hangs on the field of `to_code`, which can differ from the one it came from
        // when an old format puts another fact there.
        if (list) Chain_SetType(target, list, field);
        First_SetCites(target, to, to_code, list);
        // Comes last because it is told the record and the field, not the list, so the list must
        // already be attached.
        Cite_RemapSources(target, to, field, *how.sources);
    }

    void CopyCitationsAsText(FIELDCODE code, int occurrence, FIELDCODE to_code) {
        std::u16string text =
            Field_FormatAll(source, Field_GetRow(from), Field_FactPart(code, FactCitations),
                            {.occurrence = occurrence, .citation_texts = true, .join = Join::Blanks});
        // Cuts at the start of a character, so that one made of two UTF-16 units isn't split.
        text.resize(Text_CharacterStart(text, old_citation_length));
        const FIELDCODE field = Field_FactPart(to_code, FactCitations);
        First_SetCites(target, to, to_code, Line_WritePart(target, to.number, 0, field, text));
    }

    // Into the fields of a standard fact.
    void CopyFact(const OldFact& fact, FIELDCODE to_code) {
        // Read with the fact's own code and occurrence but written under `to_code`: a second
        // occurrence of one fact can fill the place of another.
        const DateValue date = Fact_GetDate(source, from, fact.code, fact.occurrence);
        const FIELDCODE field = Field_FactPart(fact.code, FactText);
        std::u16string text =
            Line_ReadPart(source, Fact_GetLine(source, from, fact.code, fact.occurrence), field);
        if (IsOld()) text.resize(Text_CharacterStart(text, old_text_length));
        // Going to the old form and back leaves now what an old format can hold: a range becomes
        // "about" its first year.
        First_SetDate(target, to, to_code, IsOld() ? DateNew(DateOld(date)) : date);
        First_SetText(target, to, to_code, text);
        CopyCitations(fact.code, fact.occurrence, to_code);
    }

    // Of an individual birth and death, of a marriage how it began and ended are the same facts in every
    // file. The others go by their labels.
    void CopyFacts(FIELDCODE first, FIELDCODE last) {
        for (const FIELDCODE code : {first, first + 1}) CopyFact({code, 0}, code);
        // For an individual this covers codes IND_DATE_2 to IND_DATE_14, for a marriage only
        // MRG_DATE_2. In old formats a place for which `old_facts` names no fact stays empty.
        for (FIELDCODE code = first + 2; code <= last; ++code) {
            if (!IsOld()) {
                Fact_CopyFirst(source, from, code, target, to, how.sources);
            } else if (const OldFact fact = how.old_facts ? how.old_facts(code) : OldFact(); fact.code) {
                CopyFact(fact, code);
            }
        }
        if (!IsOld()) Fact_CopyFurther(source, from, target, to, how.sources, how.version);
    }
};

}  // namespace

// UpTo searches by halving, so the marks must come in ascending order. Marked records that are not
// in use are dropped, or they would take up numbers in the target.
MarkIndex::MarkIndex(const FamilyFile& file) : everyone_(false) {
    for (std::uint32_t i = 0; i < file.marks.Count(); ++i) {
        const RecordNo n = file.marks.Nth(i);
        if (Ind_IsInUse(file, n)) marked_.push_back(n);
    }
}

// With 3, 7 and 9 marked, UpTo(7) is 2, the number of 7's copy. UpTo(8) is 2 as well, so whether 8
// is marked must be asked elsewhere.
RecordNo MarkIndex::UpTo(RecordNo n) const {
    if (everyone_) return n;
    return static_cast<RecordNo>(std::ranges::upper_bound(marked_, n) - marked_.begin());
}

// The way back: with 3, 7 and 9 marked, rank 2 gives 7, and ranks 0 and 4 give 0. When everyone is
// copied the rank is returned unchecked.
RecordNo MarkIndex::Nth(RecordNo rank) const {
    if (everyone_) return rank;
    return rank > 0 && rank <= marked_.size() ? marked_[rank - 1] : 0;
}

void Ind_CopyToFile(const FamilyFile& source, RecordNo n, FamilyFile& target, RecordNo to,
                    const RecordCopy& how) {
    Copier copier{source, IndRef(n), target, IndRef(to), how};
    // First: who waits to be sorted in needn't be looked for in the orders when the birth date is set.
    NameNdx_Insert(target, to);
    copier.CopyOwnData();
    // The date codes stand for the facts; Field_FactPart derives the codes of texts and citations
    // from them.
    copier.CopyFacts(IND_DATE_0, IND_DATE_14);
}

void Mrg_CopyToFile(const FamilyFile& source, RecordNo n, FamilyFile& target, RecordNo to,
                    const RecordCopy& how) {
    Mrg_SetRefNum(target, to, Mrg_GetRefNum(source, n));
    Copier{source, MrgRef(n), target, MrgRef(to), how}.CopyFacts(MRG_DATE_0, MRG_DATE_2);
    // Last, because a first fact brings a kind of its own.
    Mrg_SetKind(target, to, Mrg_GetKind(source, n));
    Mrg_SetStatus(target, to, Mrg_GetStatus(source, n));
}
