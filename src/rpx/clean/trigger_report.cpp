/*
 * Writes report lines for what BadTextFinder turns up, record by record in the order names,
 * fields, facts, rest, and then for sources and preferences. RecordLine builds the line of a
 * record within the callback, while the text it is given still exists. With the report switched
 * off the tree isn't searched at all.
 */
#include "rpx/clean/trigger_report.h"

#include <algorithm>

#include "model/fields/fields.h"
#include "platform/base/text/folding.h"
#include "platform/base/text/locale.h"
#include "rpx/base/family_files.h"
#include "rpx/clean/bogon_report.h"
#include "rpx/clean/tree_texts.h"
#include "texts/batch.h"

namespace {

constexpr const char* EndMark = "TRIGGERTEXTEND";
constexpr std::size_t LineBytes = 496, BeforeWords = 64, ExcerptLength = 127;

// One unit becomes one unit, so a position found in the folded text also holds in the text itself.
std::u16string Folded(std::u16string_view text) {
    std::u16string folded(text);
    std::ranges::transform(folded, folded.begin(), Char_Fold);
    return folded;
}

std::string Excerpt(std::u16string_view note, const std::string& words) {
    // The excerpt starts about 64 units before the words if they stand that far in and the note
    // exceeds 127 units: in a note of 500 with the words at 200 it starts near 136. Words that
    // don't occur in the note as one run get the fixed sentence.
    const std::size_t at = Folded(note).find(Folded(ToUtf16(words)));
    if (at == std::u16string::npos) return "CANNOT RETRIEVE SUBSTRING, SEE NOTES.";
    if (at >= BeforeWords && note.size() > ExcerptLength)
        note.remove_prefix(Text_CharacterStart(note, at - BeforeWords));
    return Rpx_Upper(ToUtf8(note.substr(0, Text_CharacterStart(note, ExcerptLength))));
}

std::string RecordLine(const FamilyFile& file, RecordRef record, const BadText& bad) {
    const RecordNo person = Rpx_PersonOf(file, record);
    const std::string who =
        person ? Rpx_PersonText(file, person) : "Mrg Number " + std::to_string(record.number);
    const std::string field = Field_IsCustomFact(bad.field)
                                  ? ToUtf8(Field_GetCaption(&file, bad.field, Caption::Report))
                                  : Bogon_FieldName(bad.field);
    // The text gets what the other fields leave of 496 bytes: words 10, person 30 and field 20
    // make 63 and leave 433. Taking the smaller value below keeps the unsigned difference from
    // wrapping when they exceed 496.
    const std::size_t used = bad.words.size() + who.size() + field.size() + 3;
    const bool is_note = bad.field == IND_ATTCHS || bad.field == MRG_ATTCHS;
    return Rpx_FieldLine({bad.words, who, field,
                          is_note ? Excerpt(bad.text, bad.words)
                                  : Rpx_Cut(ToUtf8(bad.text), LineBytes - std::min(used, LineBytes)),
                          EndMark});
}

}  // namespace

void Trigger_CheckTree(const BogonRules& rules, const FamilyFile& file, RpxNumber number,
                       RpxAppendFile& report) {
    if (!report.IsOn()) return;
    BadTextFinder finder(rules, file);
    for (const RecordRef record : Rpx_ListRecords(file)) {
        const BadTextFound found = [&](const BadText& bad) { report.Add(RecordLine(file, record, bad)); };
        if (!record.marriage)
            for (const FIELDCODE field : {IND_NAME, IND_AKA}) finder.InName(record.number, field, found);
        finder.InFields(record, found);
        finder.InFacts(record, found);
        finder.InRest(record, found);
    }
    finder.InSources([&](const std::u16string& title, const BadText& bad) {
        report.Add(Rpx_FieldLine({Rpx_NumberText(number), bad.words, "MASTER_SRC", "",
                                  Rpx_Text(RpxName::BadWords, title, Bogon_FieldName(bad.field), bad.words),
                                  EndMark}));
    });
    // A setting takes two lines: the words with its key, then the whole label.
    finder.InPreferences([&](const std::string& key, const BadText& bad) {
        report.Add(
            Rpx_FieldLine({Rpx_Text(RpxName::Text) + Rpx_Text(RpxName::BadWords, "", key, bad.words)}));
        report.Add(Rpx_FieldLine({Rpx_Text(RpxName::WholeLabel) + ToUtf8(bad.text)}));
    });
    report.Flush();
}
