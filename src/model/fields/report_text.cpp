/*
 * Builds the printed text of a field for one row of a report or chart. Field_FormatAll is the
 * entry: it sends citations through a loop of footnotes and everything else through ValueText,
 * which picks the record, the attachment or a computed value, and RecordText then goes by the type
 * of the field. WithCaption puts the caption before each finished value, since the choice of
 * caption depends on whether there is a value. An empty string means "nothing to show" at each of
 * these steps, and nothing here changes the file.
 */
#include "model/fields/report_text.h"

#include <algorithm>

#include "model/facts/fact_dates.h"
#include "model/facts/facts.h"
#include "model/fields/field_text.h"
#include "model/kin/family_links.h"
#include "model/kin/household.h"
#include "model/people/marriage.h"
#include "platform/base/resources/texts.h"
#include "storage/objects/attachment.h"
#include "texts/labels.h"
#include "texts/model.h"

namespace {

// Stand in for a number or a reference number that didn't fit, as a cut one would read like
// another number.
constexpr std::u16string_view masked_number = u"*****", masked_reference = u"************";

ValueForm FormOf(const FieldFormat& format) { return format.shortened ? ValueForm::Short : ValueForm::Long; }

std::u16string FootnoteOf(const FamilyFile& file, Citation citation, const FieldFormat& format) {
    // The citation is a copy, so this setting holds for this footnote alone. It can switch the
    // text on but not off.
    citation.shows_text |= format.citation_texts;
    std::u16string text = SrcFmt_BuildCitation(file, citation, FootnoteEmphasis, format.emphasis);
    // Each character is replaced by itself, so a CR LF pair becomes two blanks.
    if (format.join != Join::Lines)
        std::ranges::replace_if(
            text, [](char16_t c) { return c == u'\r' || c == u'\n'; }, u' ');
    return text;
}

// For a relative's code, n is exchanged for that relative and the common end of the function
// formats the name. The occurrence counts for the individual's own name only; for the other codes
// it is set to 0.
std::u16string NameText(const FamilyFile& file, RecordNo n, FIELDCODE code, const FieldFormat& format) {
    NameOptions options = format.name;
    options.occurrence = code == IND_NAME ? format.occurrence : 0;
    if (code == IND_FATHER_AKA || code == IND_MOTHER_AKA || code == IND_SPOUSE_AKA)
        options.aka = AkaUse::Instead;
    switch (code) {
        // Here only the style applies, not the other name options.
        case IND_AKA: return Name_Format(Ind_GetName(file, n, IND_AKA), options.style);
        case IND_PARENTS: {
            // The couple is named as a whole, so 0 is passed in place of one person.
            const RecordNo parents = Rec_GetFirstParents(file, n);
            return parents ? Rec_CoupleName(file, parents, 0, options) : std::u16string();
        }
        case IND_FATHER:
        case IND_FATHER_AKA: n = Rec_GetFather(file, n, false); break;
        case IND_MOTHER:
        case IND_MOTHER_AKA: n = Rec_GetMother(file, n, false); break;
        case IND_SPOUSE:
        case IND_SPOUSE_AKA: n = Ind_GetPrefSpouse(file, n); break;
    }
    // An unknown father, mother or spouse ends up here with number 0.
    if (!n) return {};
    // The preferred marriage is looked up only when the married name or a title is wanted;
    // otherwise the name is made without a marriage.
    return Rec_CoupleName(file, options.married || options.title ? Rec_GetPrefMarriage(file, n) : 0, n,
                          options);
}

std::u16string ParentageText(const FamilyFile& file, RecordNo n, FIELDCODE code, const FieldFormat& format) {
    const ParentLink link = Rec_GetParentLink(file, n, 1);
    // Without parents there is no tie to name, so the result is empty and not a word of the table.
    if (!link.marriage) return {};
    const ParentSide& side = code == IND_PARENTAGES_1 ? link.father : link.mother;
    return FldValue_Text(ValueTable::Parentage, side.parentage, FormOf(format));
}

// The type of the field decides which form applies: dates take the date format, places the place
// form, and words from a table their short form when space is short. Citations don't get here,
// because Field_FormatAll takes them out first.
std::u16string RecordText(const FamilyFile& file, RecordRef record, FIELDCODE code,
                          const FieldFormat& format) {
    const RecordNo n = record.number;
    const auto word = [&](ValueTable table, int value) {
        return FldValue_Text(table, value, FormOf(format));
    };
    switch (Field_GetType(code)) {
        case FieldType::Date:
            return DateToStringFormat(&file, Fact_GetDate(file, record, code, format.occurrence),
                                      format.date_format);
        case FieldType::Text:
            if (Field_IsAddress(code)) {
                // The address may be kept with another person, so it is read from the holder's
                // record; without a holder it is empty.
                const RecordNo holder = Rec_AddressHolder(file, n);
                return holder ? Rec_AddressText(file, holder, code, format.place) : std::u16string();
            }
            // Only the text of a fact is shortened as a place. Other text, which may hold commas
            // of its own, is asked for in full.
            return Loc2aprx_ShortenPlace(Rec_GetFieldText(file, record, code, format.occurrence),
                                         Field_IsFactField(code) ? format.place : PlaceFull);
        case FieldType::Name: return NameText(file, n, code, format);
        case FieldType::Sex: return word(ValueTable::Sex, Ind_GetSex(file, n));
        case FieldType::Parentage: return ParentageText(file, n, code, format);
        case FieldType::MarriageKind: return word(ValueTable::MarriageKind, Mrg_GetKind(file, n));
        case FieldType::MarriageStatus: {
            const int status = Mrg_GetStatus(file, n);
            // No status is shown as nothing, so that the caption for empty fields can apply.
            return status == StatusNone ? std::u16string() : word(ValueTable::MarriageStatus, status);
        }
        case FieldType::RefNum: {
            std::u16string text = Rec_GetFieldText(file, record, code);
            // An empty reference stays empty: asterisks would claim that there is one.
            if (format.shortened && !text.empty()) text = masked_reference;
            return text;
        }
        case FieldType::Measure:
        case FieldType::Title: return Rec_GetFieldText(file, record, code);
        default: return {};
    }
}

std::u16string AgeText(const FamilyFile& file, RecordNo n, FIELDCODE code) {
    const DateValue date = Fact_DateOfAge(file, n, code);
    // Without a date for the event there is no age and no text. With a date but no known age the
    // word for an unknown age is shown, and an age that isn't exact gets the wording for a rough
    // one.
    if (date == DateEmpty) return {};
    const FactAge age = Fact_AgeAtDate(file, n, date);
    if (!age.known) return String_Load(Text::UnknownAge);
    return Text_Format(String_Load(age.exact ? Text::Age : Text::RoughAge), {age.years});
}

// What no record holds.
std::u16string ComputedText(const FamilyFile& file, RecordNo n, FIELDCODE code, const FieldFormat& format) {
    std::u16string text;
    if (Field_IsAge(code)) text = AgeText(file, n, code);
    // A count of 0, or a code that counts nothing, leaves the text as it is, so zero is shown as
    // empty and not as "0".
    if (const int count = Fact_Count(file, n, code).value_or(0)) text = ToUtf16(std::to_string(count));
    if (format.shortened && !text.empty()) text = masked_number;
    return text;
}

std::u16string ValueText(const FamilyFile& file, const FieldRow& row, FIELDCODE code,
                         const FieldFormat& format) {
    // Number 0 means that the field belongs to another class or that the row lacks the record. The
    // cases below then have their turn.
    if (const RecordRef record = Field_GetRecord(row, code); record.number)
        return RecordText(file, record, code, format);
    // Tested before the class, because the general call for attachments isn't given the chosen
    // date format.
    if (code == ATTCH_DATE_ORIGIN && row.attachment)
        return DateToStringFormat(&file, Attch_GetDate(file, row.attachment), format.date_format);
    if (Field_GetClass(code) == FieldClass::Attachment) return Rec_AttchFieldText(file, row.attachment, code);
    return row.individual ? ComputedText(file, row.individual, code, format) : std::u16string();
}

std::u16string WithCaption(const FamilyFile& file, const FieldRow& row, FIELDCODE code,
                           const FieldCaptions& captions, CaptionEnd end, std::u16string value) {
    // The caption for an empty value is a choice of its own, so a view can leave out the caption
    // of a missing value or print it with blank space behind.
    const Caption caption = value.empty() ? captions.of_empty : captions.caption;
    // A value number is printed even without a caption, as "(2)". An unknown father or mother gets
    // no caption, whatever was chosen for empty fields.
    if ((caption == Caption::None && !end.value) ||
        (value.empty() && (code == IND_FATHER || code == IND_MOTHER)))
        return value;
    // The age at marriage is read from the individual, whose row may have no marriage. The
    // caption's words depend on the marriage's kind, so the earliest one is looked up.
    const RecordNo marriage =
        code == RPT_AGEMRG && row.individual ? Fact_EarliestMarriage(file, row.individual) : row.marriage;
    end.colon = captions.colon;
    std::u16string text =
        Field_GetCaption(&file, captions.code ? captions.code : code, caption, marriage, end);
    if (!text.empty() && !value.empty()) text += ToUtf16(Label(Name::Blank));
    return text + value;
}

}  // namespace

// Unknown parents are skipped, and the comma is added only when something stands before it: with
// just an adopted mother known the result is "Adopted Mother". A parent whose tie is empty is
// still named by the role.
std::u16string Rec_ParentagesText(const FamilyFile& file, RecordNo individual) {
    std::u16string text;
    const auto add = [&](RecordNo parent, FIELDCODE relation, FIELDCODE role) {
        if (!parent) return;
        if (!text.empty()) text += ToUtf16(Label(Name::Comma)) + u' ';
        if (const std::u16string tie = Field_FormatAll(file, {individual}, relation); !tie.empty())
            text += tie + u' ';
        text += Field_GetCaption(&file, role, Caption::Report);
    };
    add(Rec_GetFather(file, individual, false), IND_PARENTAGES_1, IND_FATHER);
    add(Rec_GetMother(file, individual, false), IND_PARENTAGES_2, IND_MOTHER);
    return text;
}

std::u16string Field_FormatAll(const FamilyFile& file, const FieldRow& row, FIELDCODE code,
                               const FieldFormat& format, const FieldCaptions& captions) {
    // Occurrences count from 0 and captions from 1, so occurrence 1 is "Birth 2". A 0 means no
    // number.
    const CaptionEnd number{.number = captions.numbered ? format.occurrence + 1 : 0};
    if (Field_GetType(code) != FieldType::Citations)
        return WithCaption(file, row, code, captions, number, ValueText(file, row, code, format));

    const RecordRef record = Field_GetRecord(row, code);
    if (!record.number) return {};
    const std::vector<Citation> citations = Cite_Read(file, record, code, format.occurrence);
    std::u16string text;
    for (std::size_t i = 0; i < citations.size(); ++i) {
        // Several citations are numbered 1, 2, 3, and this number takes the place of the
        // occurrence's. A single one gets 0 and keeps the occurrence's number, if that was asked
        // for. With no citations the loop doesn't run, so there isn't even a caption for empty.
        const int place = citations.size() > 1 ? static_cast<int>(i) + 1 : 0;
        if (i) text += format.join == Join::Lines ? u"\r\n" : format.join == Join::Commas ? u", " : u" ";
        text += WithCaption(file, row, code, captions, place ? CaptionEnd{.value = place} : number,
                            FootnoteOf(file, citations[i], format));
    }
    return text;
}
