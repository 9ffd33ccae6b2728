/*
 * Loads the facts of a record as sorted rows, and lists the names that a new fact can be given.
 * Facts_LoadRows makes one row for each occurrence of a code and marks which is preferred among
 * its rivals. Rows loaded after a change can be passed through Facts_KeepOrder with those on the
 * screen, so that they don't jump about. A place, made of code and occurrence, leads from a row to
 * its stored fact, and Facts_FindRow leads back. No state is kept here between calls.
 */
#include "editors/facts/fact_rows.h"

#include <algorithm>

#include "model/facts/fact_labels.h"
#include "model/fields/field_lists.h"
#include "model/fields/field_text.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/base/text/locale.h"
#include "storage/file/preferences.h"
#include "texts/labels.h"

namespace {

int CompareWords(std::u16string_view a, std::u16string_view b) { return Locale_StringCompareIDigits(a, b); }

// Equal names, or by date equal dates, names and texts, are settled by putting the preferred fact
// first and then going by occurrence. By name, the text is not compared.
bool ComesFirst(const FactRow& a, const FactRow& b, FactOrder order) {
    const bool by_date = order == FactOrder::ByDate;
    int difference = by_date ? DateCompare(a.date, b.date) : 0;
    if (!difference) difference = CompareWords(a.name, b.name);
    if (!difference && by_date) difference = CompareWords(a.text, b.text);
    if (difference) return difference < 0;
    return std::pair(!a.preferred, a.place.occurrence) < std::pair(!b.preferred, b.place.occurrence);
}

// These say that nothing is known about how a marriage began or ended: they are no events.
bool Facts_IsReservedName(FactNo fact) {
    // Only the list of names leaves these out; a fact of such a kind that is already in the file
    // still gets its row.
    constexpr FactNo reserved[] = {FactMarriageKind + 1,   FactMarriageKind + 6,   FactMarriageKind + 7,
                                   FactMarriageStatus + 3, FactMarriageStatus + 4, FactMarriageStatus + 5,
                                   FactMarriageStatus + 7, FactMarriageStatus + 8};
    return std::ranges::count(reserved, fact) > 0;
}

}  // namespace

FactOrder Facts_GetOrder() {
    // Any value but 1, and a missing one, means by name.
    return Ini_GetInt(Label(Name::WindowSection), Label(Name::Key), 0) == 1 ? FactOrder::ByDate
                                                                            : FactOrder::ByName;
}

// Counts by base field, so facts with different codes but one base are rivals. A stored fact
// counts itself: it has rivals from 2 on, a new one from 1 on.
int Facts_CountRivals(const FamilyFile& file, RecordRef record, FIELDCODE code) {
    return Fact_Count(file, record, Field_BaseField(code));
}

std::vector<FactRow> Facts_LoadRows(const FamilyFile& file, RecordRef record, FactOrder order) {
    std::vector<FactRow> rows;
    for (const auto& [code, count] : Field_ListFacts(file, record)) {
        const FIELDCODE base = Field_BaseField(code);
        // Several codes can share a base, and each has an occurrence 0. To be preferred among
        // rivals, a fact must have the base code itself or the one that the marriage's kind field
        // names.
        const bool leads = base == code || Field_MrgKindField(file, record.number, base) == code;
        const bool has_rivals = Facts_CountRivals(file, record, code) > 1;
        std::u16string name = FactLabel_GetText(file, Fact_Number(code));
        // A fact without a label text is shown under the caption of its field.
        if (name.empty()) name = Field_FactCaption(file, base);
        // Of three occurrences of a leading code, 0 is preferred and 1 and 2 are not. A fact
        // without rivals is preferred whatever its code.
        for (int occurrence = 0; occurrence < count; ++occurrence) {
            const FactValue value = Fact_Get(file, record, code, occurrence);
            rows.push_back({{code, occurrence},
                            name,
                            value.date,
                            Rec_GetFieldText(file, record, Field_FactPart(code, FactText), occurrence),
                            value.citations,
                            !has_rivals || (leads && occurrence == 0),
                            has_rivals});
        }
    }
    std::ranges::stable_sort(rows,
                             [order](const FactRow& a, const FactRow& b) { return ComesFirst(a, b, order); });
    return rows;
}

// Shown A, B, C and loaded C, A, D give A, C, D: known rows keep their order, lost ones drop out,
// and new or altered ones follow at the end.
std::vector<FactRow> Facts_KeepOrder(std::vector<FactRow> rows, const std::vector<FactRow>& shown) {
    std::vector<FactRow> ordered;
    for (const FactRow& old : shown) {
        // Occurrences get other numbers, and a fact that is renamed for everybody another code.
        const auto same = [&](const FactRow& row) {
            return row.date == old.date && row.text == old.text && row.citations == old.citations;
        };
        // A match with the same code goes first, so that two facts with equal contents but
        // different codes aren't swapped.
        auto found = std::ranges::find_if(
            rows, [&](const FactRow& row) { return same(row) && row.place.code == old.place.code; });
        if (found == rows.end()) found = std::ranges::find_if(rows, same);
        if (found == rows.end()) continue;
        ordered.push_back(std::move(*found));
        // Each loaded row can be matched once only; otherwise two identical facts would both find
        // the first one.
        rows.erase(found);
    }
    ordered.insert(ordered.end(), rows.begin(), rows.end());
    return ordered;
}

// Both code and occurrence must agree. Occurrences can be renumbered by a change, so the place has
// to be as new as the rows.
int Facts_FindRow(const std::vector<FactRow>& rows, FactPlace place) {
    const auto found = std::ranges::find(rows, place, &FactRow::place);
    return found == rows.end() ? -1 : static_cast<int>(found - rows.begin());
}

std::vector<std::u16string> Facts_ListNames(const FamilyFile& file, bool marriage) {
    std::vector<std::u16string> names;
    // In the default locale all labels are offered, in others only those marked as listed.
    const bool all = Db_IsDefaultLocale(file);
    for (const FactLabel& label : FactLabel_List(file, marriage))
        if (label.number != FactNone && !label.text.empty() && (all || label.listed) &&
            !Facts_IsReservedName(label.number))
            names.push_back(label.text);
    std::ranges::sort(names, [](const auto& a, const auto& b) { return CompareWords(a, b) < 0; });
    return names;
}
