/*
 * Gives the imports of old formats their common ways to make records, add facts and links, and
 * note what didn't fit. The log grows in memory while two counters tell errors from warnings.
 * NewPerson and NewFamily also list what they make, and SetCurrent and Finish work on these lists.
 * Finish comes last, since it sorts, removes empty families and writes the log.
 */
#include "exchange/oldformats/old_import.h"

#include "exchange/import_common.h"
#include "model/facts/fact_labels.h"
#include "model/facts/fact_order.h"
#include "model/facts/facts.h"
#include "model/fields/fields.h"
#include "model/kin/family_ops.h"
#include "model/kin/relations.h"
#include "model/names/record_names.h"
#include "model/people/marriage.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "texts/exchange.h"
#include "texts/labels.h"

namespace {

std::u16string LineEnd() { return ToUtf16(Label(Name::LineEnd)); }

// A first line holds up to 80 characters, the later ones 76 behind the indent of 4. The break
// falls on the last blank that fits; without one, or with only a leading one, the text is cut at
// full width. So 100 characters without a blank become 80 and 20.
std::u16string Wrapped(std::u16string_view text) {
    constexpr std::size_t columns = 80;
    constexpr std::u16string_view indent = u"    ";
    std::u16string lines;
    for (std::size_t room = columns; text.size() > room; room = columns - indent.size()) {
        const std::size_t blank = text.rfind(u' ', room),
                          end = blank == text.npos || blank == 0 ? room : blank;
        lines.append(text.substr(0, end)).append(LineEnd()).append(indent);
        // The blank at the break is dropped, but after a cut within a word no character may be
        // lost.
        text.remove_prefix(end + (end == blank));
    }
    return lines.append(text).append(LineEnd());
}

}  // namespace

OldImport::OldImport(const std::string& source, const OldTarget& target)
    : file(target.file), is_new(target.is_new), path_(target.path) {
    // The heading is there from the start, so Finish must go by the counters and not by whether
    // the text is empty.
    log_ = LineEnd() +
           Wrapped(Text_Format(String_Load(Text::OldImportLogTitle), {ToUtf16(source), ToUtf16(path_)})) +
           LineEnd() + LineEnd();
}

// The prefix also picks the counter: "please check" counts as an error, any other as a warning.
void OldImport::Log(int prefix, const std::u16string& text) {
    ++(prefix == Text::OldImportPleaseCheck ? result_.errors : result_.warnings);
    log_ += Wrapped(String_Load(prefix) + text);
}

void OldImport::Warn(const std::u16string& text) { Log(Text::OldImportWarning, text); }
void OldImport::Warn(int text, RecordRef record) { Warn(Text_Format(String_Load(text), {NameOf(record)})); }

std::u16string OldImport::NameOf(RecordRef record) const {
    return record.marriage ? Rec_CoupleName(file, record.number, 0, {.placeholder = true})
                           : Rec_IndName(file, record.number, NameFull);
}

std::u16string OldImport::DateHead(RecordRef record, FIELDCODE fact) const {
    return Text_Format(String_Load(Text::FactOf),
                       {Field_GetCaption(&file, fact, Caption::Heading), NameOf(record)});
}

void OldImport::LogDate(RecordRef record, FIELDCODE fact, DateFault fault) {
    // Only a warning, because the date is kept; the other faults are errors and tell that it was
    // left out.
    if (fault == DateFault::DoubleYear)
        return Warn(DateHead(record, fact) + String_Load(Text::DoubleYear) + String_Load(Text::PleaseCheck));
    Log(Text::OldImportPleaseCheck,
        DateHead(record, fact) + String_Load(fault == DateFault::Year ? Text::Year : Text::Impossible) +
            String_Load(Text::LeftOut));
}

// Counts as an error even when the date is kept; is_kept changes only the end of the message.
void OldImport::LogDate(RecordRef record, FIELDCODE fact, const std::u16string& unread_text, bool is_kept) {
    Log(Text::OldImportPleaseCheck, DateHead(record, fact) +
                                        Text_Format(String_Load(Text::NotUnderstood), {unread_text}) +
                                        String_Load(is_kept ? Text::PleaseCheck : Text::LeftOut));
}

DateValue OldImport::Checked(RecordRef record, FIELDCODE fact, DateValue date) {
    if (Rpx_IsDateValid(date)) return date;
    LogDate(record, fact, DateFault::Impossible);
    return DateEmpty;
}

// A person made in another way would miss the sorting and the search for own ancestors in Finish.
RecordNo OldImport::NewPerson(Sex sex) { return people.emplace_back(Rec_NewInd(file, sex)); }
RecordNo OldImport::NewFamily() { return families.emplace_back(Rec_NewMrg(file)); }

FIELDCODE OldImport::FactNamed(std::u16string_view label, bool of_marriage) {
    const FactNo fact = FactLabel_FindOrAdd(file, of_marriage, label);
    // A name has no date.
    return fact == FactName ? FactNamed(std::u16string(label) + u" 2", of_marriage)
                            : Fact_FieldCode(fact, FactDate);
}

int OldImport::AddFact(RecordRef record, FIELDCODE fact, DateValue date, std::u16string_view text) {
    // Counted once, before anything is stored, so that date and text go to the same occurrence.
    // With two there already, numbered 0 and 1, the new one is 2.
    const int occurrence = Fact_Count(file, record, fact);
    if (date != DateEmpty) Fact_SetDate(file, record, fact, occurrence, date);
    if (const std::u16string trimmed = String_Trim(text); !trimmed.empty())
        Fact_SetLineText(file, record, fact, occurrence, trimmed);
    return occurrence;
}

void OldImport::LinkChild(RecordNo child, const ParentLink& link) {
    // Relies on the order of LinkResult: what comes after WasThere was refused. A link that was
    // there already gives no warning.
    if (Import_LinkChild(file, child, link) > LinkResult::WasThere) Warn(Text::LinkLeftOut, IndRef(child));
}

void OldImport::LinkSpouse(RecordNo individual, RecordNo family, bool as_husband) {
    if (Import_LinkSpouse(file, individual, family, as_husband) > LinkResult::WasThere)
        Warn(Text::LinkLeftOut, IndRef(individual));
}

void OldImport::SetCurrent(RecordNo individual, RecordNo marriage) {
    if (!is_new || people.empty()) return;
    DBPrefsSetCurrentInd(file, individual ? individual : people.front());
    // A marriage counts only together with its person. Otherwise the preferred marriage of the
    // current person is taken, who must therefore be set first.
    DBPrefsSetCurrentMrg(
        file, individual && marriage ? marriage : Rec_GetPrefMarriage(file, DBPrefsGetCurrentInd(file)));
}

// Warnings about own ancestors must come before the log is written. A family without partners and
// children is deleted, but its number stays in families, so that list is not for use afterwards.
OldImported OldImport::Finish(bool always) {
    for (const RecordNo individual : Kin_FindOwnAncestors(file, people))
        Warn(Text::OwnAncestor, IndRef(individual));
    for (const RecordNo individual : people) Fact_Sort(file, IndRef(individual));
    for (const RecordNo family : families) {
        Fact_Sort(file, MrgRef(family));
        if (!Rec_GetSpouse(file, 0, family) && !Rec_GetChildCount(file, family)) Mrg_Delete(file, family);
    }
    Cache_MarkChanged(file);
    if (always || result_.errors || result_.warnings)
        result_.log =
            Import_WriteLog(File_SetExt(path_, Label(Name::OldImportLogExtension)), ToUtf8(log_), file.path);
    return result_;
}
