/*
 * Turns the fields and notes of records into rows of cells, and appends them to the last block of
 * a sheet. Begin must therefore come before anything that adds a row, and AddToRow needs a row to
 * extend. The public settings, such as whose and empty_rows, are shared state: a builder sets
 * them, and they hold for later rows until they are changed.
 */
#include "reports/fgs/sheet_writer.h"

#include "model/people/marriage.h"
#include "model/sources/notes.h"
#include "storage/styles/style.h"
#include "texts/reports.h"

namespace {

constexpr int kLdsDates = 0x1C1;  // 05 Mar 1850

}  // namespace

SheetWriter::SheetWriter(const SheetSource& source, const SheetFamily& family, Sheet& sheet)
    : source(source),
      file(source.file),
      family(family),
      sheet(sheet),
      facts(source.file),
      walk_(source.file, FactOrder::ByCaption) {
    // The flag is read only here, so sheet.lds must be set before the writer is made.
    if (sheet.lds) format_ = {.date_format = kLdsDates, .name = {NameUpperFull}};
}

bool SheetWriter::Setting(StyleKey key) const { return Style_GetValue(file, source.style, key) != 0; }

SheetBlock& SheetWriter::Begin(SheetBlock block) { return sheet.blocks.emplace_back(std::move(block)); }

void SheetWriter::AddToRow(std::vector<SheetCell> cells) {
    std::ranges::move(cells, std::back_inserter(block().rows.back().cells));
}

std::u16string SheetWriter::Text(FIELDCODE code, int occurrence) const {
    FieldFormat format = format_;
    format.occurrence = occurrence;
    return code ? Field_FormatAll(file, whose, code, format) : u"";
}

std::u16string SheetWriter::Name(RecordNo individual) const {
    return Field_FormatAll(file, {individual}, IND_NAME, format_);
}

std::u16string SheetWriter::NameAmongWords(RecordNo person) const {
    FieldFormat format = format_;
    format.name.placeholder = true;
    return Field_FormatAll(file, {person}, IND_NAME, format);
}

SheetCell SheetWriter::Label(FIELDCODE code, int number) const {
    return {SlotLabel, Field_GetCaption(&file, code, Caption::Report, whose.marriage, {number, true}),
            TextAlignment::Right};
}

SheetCell SheetWriter::Word(int text, bool bold) {
    return {SlotLabel, String_Load(text), TextAlignment::Right, bold};
}

void SheetWriter::Line(SheetCell label, std::u16string value, SheetSlot slot) {
    // The value is as bold as its label, which is moved into the row below.
    const bool bold = label.bold;
    if (!value.empty() || empty_rows)
        Add({std::move(label), {slot, std::move(value), TextAlignment::Left, bold}});
}

void SheetWriter::Citations(FIELDCODE fact, int occurrence, SheetSlot slot) {
    const FIELDCODE code = Field_FactPart(fact, FactCitations);
    // The text is tested here and not left to Line, so a fact without citations gets no row even
    // when empty_rows is on.
    if (std::u16string text = citations ? Text(code, occurrence) : u""; !text.empty())
        Line(Label(code), std::move(text), slot);
}

std::vector<RecordedFact> SheetWriter::FactsOf(RecordRef record) const {
    std::vector<RecordedFact> recorded = walk_.FactsOf(record);
    std::erase_if(recorded, [&](const RecordedFact& fact) {
        return !Field_IsFactField(fact.code) || (preferred_only && fact.occurrence > 0);
    });
    return recorded;
}

int SheetWriter::NumberOf(const RecordedFact& fact) const {
    // Occurrences count from 0 and labels from 1: the second of three gets 2. With preferred_only
    // the others aren't shown, so a number would only puzzle.
    return fact.count > 1 && !preferred_only ? fact.occurrence + 1 : 0;
}

bool SheetWriter::IsUnwed(RecordNo marriage) const {
    // Marriage 0 counts as married, so a form without a record gets the heading for marriage
    // notes.
    const int kind = marriage ? Mrg_GetKind(file, marriage) : MarriageMarried;
    return kind == MarriageFriends || kind == MarriagePartners;
}

void SheetWriter::Notes(RecordRef record) {
    const int heading = !record.marriage         ? Text::SheetNotes
                        : IsUnwed(record.number) ? Text::RelationshipNotes
                                                 : Text::MarriageNotes;
    std::u16string text = record.number ? Note_GetReadable(file, record).text : u"";
    std::ranges::replace(text, u'\t', u' ');
    // Only the modes that consist of notes set this. A batch passes over a sheet without text, but
    // a blank form counts as having some.
    if (source.mode == SheetPersonNotes || source.mode == SheetMarriageNotes)
        sheet.has_text = !text.empty() || family.blank;
    Rule(SheetThinRule);
    Add({{SlotFull, String_Load(heading), TextAlignment::Left, true}});
    // Without notes the heading and both rules still stand; a blank form also gets an empty row.
    if (!text.empty() || family.blank) Add({{SlotFull, std::move(text)}});
    Rule(SheetThinRule);
}
