#pragma once
// Something in every field of a record that a user can fill, and all that a record holds as one text:
// whatever moves records about must bring all of it.

#include <map>
#include <set>

#include "model/facts/fact_labels.h"
#include "model/facts/facts.h"
#include "model/fields/field_lists.h"
#include "model/fields/field_text.h"
#include "model/people/marriage.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "platform/base/resources/text_table.h"
#include "platform/base/resources/texts.h"

// The field's name in the code: what is kept of a file stays the same when its users read another word. A
// fact that the file has a label for goes by that.
inline std::string FieldName(const FamilyFile& file, FIELDCODE code) {
    // What a marriage's kind and status are called is their business.
    if (const FactNo fact = Fact_Number(code); fact != FactNone && fact >= FactMarriageKind)
        return FieldName(file, Fact_FieldCode(FactMarriage0 + (fact >= FactMarriageStatus), Fact_Part(code)));
    static const TextTable names = TextTable_Load("fields.tsv");
    const std::string_view row = names.Find(static_cast<std::uint32_t>(code));
    if (!row.empty()) return std::string(row.substr(0, row.find('\t')));
    constexpr std::string_view parts[] = {"", ", text", ", citations"};
    return ToUtf8(FactLabel_GetText(file, Fact_Number(code))) + std::string(parts[Fact_Part(code)]);
}

inline std::set<FIELDCODE> EveryFieldOf(const FamilyFile& file, RecordRef record) {
    const std::vector<FIELDCODE> facts = Field_BuildFactList(file, {.with_parts = true, .all = true});
    std::set<FIELDCODE> codes(facts.begin(), facts.end());
    for (FIELDCODE code = IND_NAME; code < FIELDCODE_LAST; ++code) codes.insert(code);
    std::erase_if(codes, [&](FIELDCODE code) {
        return Field_GetClass(code) != (record.marriage ? FieldClass::Marriage : FieldClass::Individual) ||
               Field_GetCaption(&file, code, Caption::Name).empty();  // only the program's own business
    });
    return codes;
}

// `letter` tells the texts of two such records apart; later letters have later dates and larger numbers.
inline void FillEveryField(FamilyFile& file, RecordRef record, char16_t letter = u'A') {
    const RecordNo source =
        Cite_NewSourceWithFields(file, {.title = record.marriage ? u"Banns" : u"Parish register"});
    if (record.marriage) Mrg_SetStatus(file, record.number, StatusAnnulled);  // the first of its facts
    int year = 1800 + letter - u'A';
    std::map<FIELDCODE, std::u16string> typed;
    for (const FIELDCODE code : EveryFieldOf(file, record)) {
        const std::u16string number = ToUtf16(std::to_string(code));
        std::u16string text;
        switch (Field_GetType(code)) {
            case FieldType::Date: text = ToUtf16(std::to_string(++year)); break;
            case FieldType::Number: text = letter == u'A' ? u"7" : u"8"; break;
            case FieldType::Name: text = std::u16string(u"Ann ") + letter + number; break;
            case FieldType::Text:
            case FieldType::Title:
            case FieldType::RefNum: text = letter + number; break;
            case FieldType::Citations:
                EXPECT_TRUE(Cite_Add(file, record, code,
                                     {.source = source, .page = std::u16string(u"p. ") + letter + number}));
                continue;
            default: continue;
        }
        EXPECT_TRUE(Rec_SetFieldText(file, record, code, 0, text, nullptr)) << code;
        // What is typed of a marriage's kind and status takes the place of its first two facts.
        const FIELDCODE fact = Field_FactPart(code, FactDate);
        if (Field_IsFactField(code) && fact != MRG_DATE_0 && fact != MRG_DATE_1) typed[code] = text;
    }
    for (const auto& [code, text] : typed) EXPECT_EQ(Rec_GetFieldText(file, record, code), text) << code;
    Note_Set(file, record, u"A note.");
}

// A line for each field that holds something, with all its occurrences.
inline std::string EveryField(const FamilyFile& file, RecordRef record) {
    std::set<std::string> lines;
    for (const FIELDCODE code : EveryFieldOf(file, record)) {
        std::u16string values;
        const int count = Fact_Number(code) == FactNone ? 1 : Fact_Count(file, record, code);
        for (int i = 0; i < count; ++i) {
            std::u16string value = Rec_GetFieldText(file, record, code, i);
            if (Field_GetType(code) == FieldType::Flag && Ind_GetFlag(file, record.number, code))
                value = u"yes";
            if (Field_GetType(code) == FieldType::Citations)
                for (const Citation& citation : Cite_Read(file, record, code, i))
                    value += (citation.source ? Cite_GetSourceTitle(file, citation.source) + u' ' : u"") +
                             citation.page + citation.text + citation.footnote;
            if (!value.empty()) values += u" | " + value;
        }
        if (!values.empty()) lines.insert(FieldName(file, code) + ToUtf8(values) + '\n');
    }
    std::string all = ToUtf8(Note_Get(file, record)) + '\n';
    for (const std::string& line : lines) all += line;
    return all;
}
