#include "search/texts/record_texts.h"

#include <algorithm>

#include "model/facts/fact_order.h"
#include "model/facts/facts.h"
#include "model/facts/first_facts.h"
#include "model/fields/field_text.h"
#include "model/kin/family_ops.h"
#include "model/people/attachment_list.h"
#include "model/sources/citations.h"
#include "model/sources/footnote.h"
#include "model/sources/notes.h"
#include "platform/base/text/locale.h"
#include "storage/objects/attachment.h"
#include "storage/records/line.h"
#include "storage/styles/style.h"

namespace {

struct Lister {
    void Add(RecordText place, std::u16string text) {
        if (text.empty() && place.kind != RecordText::CitationFootnote) return;
        place.text = std::move(text);
        texts.push_back(std::move(place));
    }

    void AddCitations(FIELDCODE field, int occurrence) {
        int position = 0;
        for (Citation& citation : Cite_Read(file, record, field, occurrence)) {
            Add({RecordText::CitationText, field, occurrence, position}, std::move(citation.text));
            Add({RecordText::CitationPage, field, occurrence, position}, std::move(citation.page));
            Add({RecordText::CitationFootnote, field, occurrence, position}, std::move(citation.footnote));
            ++position;
        }
    }

    void AddFact(FIELDCODE code, bool has_alternates) {
        const FIELDCODE field = Field_FactPart(code, FactText);
        for (int occurrence = has_alternates ? Fact_Count(file, record, code) : 1; occurrence-- > 0;) {
            FactValue value = Fact_Get(file, record, code, occurrence);
            Add({RecordText::Field, field, occurrence},
                field == IND_NAME ? std::move(value.name.text) : Line_ReadPart(file, value.line, field));
            if (value.citations) AddCitations(field, occurrence);
        }
    }

    void AddLine(FIELDCODE field) {
        if (const RecordNo line = Ind_GetFactLine(file, record.number, field))
            Add({RecordText::Field, field}, Line_ReadPart(file, line, field));
    }

    // What an individual has beside facts.
    void AddOwnFields() {
        if (Ind_HasAka(file, record.number))
            Add({RecordText::Field, IND_AKA}, Ind_GetName(file, record.number, IND_AKA).text);
        Add({RecordText::Field, IND_TITLE}, Ind_GetTitle(file, record.number));
        if (Ind_GetFactLine(file, record.number, IND_STREET_1))
            for (FIELDCODE field = IND_STREET_1; field <= IND_PHONE; ++field) AddLine(field);
        for (const FIELDCODE field : {IND_DEATH_CAUSE, IND_MEDICAL}) {
            AddLine(field);
            if (First_GetCites(file, record, field)) AddCitations(field, 0);
        }
    }

    void AddAttachments() {
        const int count = Rec_GetAttchCount(file, record);
        for (int position = AttchFixedPositions + 1; position <= count; ++position)
            if (const RecordNo attachment = Rec_GetAttch(file, record, position))
                for (const FIELDCODE field : {ATTCH_CAPTION, ATTCH_CATEGORY, ATTCH_DESCRIPTION})
                    Add({.kind = RecordText::Attachment, .field = field, .attachment = attachment},
                        Attch_GetText(file, attachment, field));
        if (count) Add({RecordText::Note}, Note_GetReadable(file, record).text);
    }

    const FamilyFile& file;
    RecordRef record;
    std::vector<RecordText> texts = {};
};

// How a marriage ended is still known without a date and a place.
bool Vanishes(const FamilyFile& file, RecordRef record, const RecordText& place) {
    if (!Field_IsFactField(place.field) || !Rec_FactIsBare(file, record, place.field, place.occurrence))
        return false;
    if (place.field == MRG_LINE_1 && place.occurrence == 0) return false;
    return Field_IsCustomFact(place.field) || Fact_Count(file, record, place.field) > 1;
}

void StoreField(FamilyFile& file, RecordRef record, const RecordText& place, std::u16string text) {
    if (text.empty() && Vanishes(file, record, place)) {
        Fact_Delete(file, record, place.field, place.occurrence);
        if (place.field == MRG_LINE_0) Rec_ResortMarriage(file, record.number);
    } else if (Field_GetType(place.field) != FieldType::Text) {
        Rec_SetFieldText(file, record, place.field, place.occurrence, text, nullptr);
    } else {
        Fact_SetLineText(file, record, place.field, place.occurrence, text);
    }
}

bool StoreCitation(FamilyFile& file, RecordRef record, const RecordText& place, std::u16string text) {
    Citation citation =
        Cite_Read(file, record, place.field, place.occurrence).at(static_cast<std::size_t>(place.citation));
    (place.kind == RecordText::CitationText   ? citation.text
     : place.kind == RecordText::CitationPage ? citation.page
                                              : citation.footnote) = std::move(text);
    return Cite_Replace(file, record, place.field, place.citation, citation, place.occurrence);
}

void StoreNote(FamilyFile& file, RecordRef record, std::u16string_view text) {
    const RecordNo note = Rec_GetAttch(file, record, AttchNotePosition);
    if (note && text.empty()) {  // its font goes with it
        const RecordNo style = Style_GetPermanent(file, PermNotes);
        Style_SetFont(file, style, Opt::Font | SlotSmallText, {}, {note});
        Style_RemoveValues(file, style, SlotSmallText, {note});
    }
    Note_Set(file, record, text);
}

}  // namespace

std::vector<FIELDCODE> Rec_ListFactCodes(const FamilyFile& file, RecordRef record) {
    std::vector<FIELDCODE> codes;
    codes.reserve(8);
    if (!record.marriage) codes.push_back(IND_NAME);
    const FIELDCODE last = record.marriage ? MRG_DATE_2 : IND_DATE_14;
    for (FIELDCODE code = record.marriage ? MRG_DATE_0 : IND_DATE_0; code <= last; ++code)
        if (First_GetLine(file, record, code) || First_GetDate(file, record, code) != DateEmpty ||
            First_GetCites(file, record, code))
            codes.push_back(code);
    if (!Fact_HasFieldRefs(file, record)) return codes;
    for (const FactOccurrence& further : Fact_ListFurther(file, record))
        if (const FIELDCODE code = Field_BaseField(further.code);
            std::ranges::find(codes, code) == codes.end())
            codes.push_back(code);
    return codes;
}

std::vector<RecordText> Rec_ListTexts(const FamilyFile& file, RecordRef record) {
    Lister lister{file, record};
    lister.texts.reserve(8);
    const bool has_alternates = Fact_HasFieldRefs(file, record);
    for (const FIELDCODE code : Rec_ListFactCodes(file, record)) lister.AddFact(code, has_alternates);
    if (!record.marriage) lister.AddOwnFields();
    lister.AddAttachments();
    return std::move(lister.texts);
}

std::size_t Rec_GetTextLimit(const RecordText& place) {
    switch (place.kind) {
        case RecordText::Note: return NoTextLimit;
        case RecordText::CitationText: return 2000;
        case RecordText::CitationPage: return 256;
        case RecordText::CitationFootnote: return FootnoteMaxLength;
        default: break;
    }
    switch (place.field) {
        case IND_NAME:
        case IND_AKA: return NameMaxLength;
        case IND_TITLE: return TitleMaxLength;
        case IND_ZIP: return 10;
        case IND_MEDICAL: return 200;
        case IND_DEATH_CAUSE:
        case ATTCH_CATEGORY: return 80;
        case ATTCH_CAPTION: return 255;
        case ATTCH_DESCRIPTION: return 254;
        default: return Field_IsAddress(place.field) ? 80 : 256;
    }
}

bool Rec_StoreText(FamilyFile& file, RecordRef record, const RecordText& place, std::u16string_view text) {
    switch (place.kind) {
        case RecordText::Field: StoreField(file, record, place, String_Trim(text)); return true;
        case RecordText::Attachment: Attch_SetText(file, place.attachment, place.field, text); return true;
        case RecordText::Note: StoreNote(file, record, text); return true;
        default: return StoreCitation(file, record, place, String_Trim(text));
    }
}
