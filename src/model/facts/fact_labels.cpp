/*
 * Keeps the fact labels of a family file. In the file, one record points to two lists of entries
 * of fixed size, for individuals and for marriages, and each entry points to a line with its text.
 * Load reads them once into a state kept with the file, and lookups use that; changes write to the
 * file and alter the state in step. Undo, redo and opening make the state stale. Damaged lists are
 * rescued for reading and written anew by Mend before a change. The hooks at the end supply labels
 * to new and older files.
 */
#include "model/facts/fact_labels.h"

#include <algorithm>

#include "model/facts/default_labels.h"
#include "model/facts/label_record.h"
#include "model/fields/field_values.h"
#include "model/fields/fields.h"
#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "storage/file/file_hooks.h"
#include "storage/file/streams.h"
#include "storage/pages/undo.h"
#include "storage/records/aux_record.h"
#include "storage/records/line.h"
#include "texts/shared.h"

namespace {

// New labels are numbered from these on, the lowest free number first.
struct Numbers {
    // Both ends count as usable; `full` is the error raised when none between them is free.
    FactNo first, last;
    int full;
};
constexpr std::uint32_t UsualListSize = 5 * LabelEntrySize;  // files count on it: it shapes a list's tree
// Individuals can use 2048 to 3070, so their numbers never reach those of marriages, which begin
// at 3072.
constexpr Numbers individual_numbers{FactCustom, FactCustomMarriage - 2, ErrorTooManyFactLabels};
constexpr Numbers marriage_numbers{FactCustomMarriage, 3582, ErrorTooManyMarriageLabels};

struct Labels {
    bool loaded = false;
    bool rescued = false;   // the file's lists are damaged: the next change writes them anew
    bool upgraded = false;  // by this opening
    // Indexed by `marriage`: 0 for individuals, 1 for marriages. The position in a list is the
    // slot in the file.
    std::vector<FactLabel> lists[2];
};

// The number may come from a damaged header, so range and type are tested before any bytes of the
// record are read.
bool IsLabelRecord(const FamilyFile& file, RecordNo n) {
    return n && n < Aux_GetCount(file) && Aux_GetType(file, n) == FACT_LABEL &&
           Load16(Aux_Get(file, n) + RecTag) == LabelRecordTag &&
           Load16(Aux_Get(file, n) + RecSize) == LabelRecordSize;
}

// Gives 0 also when the header's number leads to something else, so callers need only test for 0.
RecordNo Record(const FamilyFile& file) {
    const RecordNo record = file.header.Get32(HdrFactLabels);
    return IsLabelRecord(file, record) ? record : 0;
}

// The labels of a file whose header lost them.
RecordNo FindRecord(const FamilyFile& file) {
    for (RecordNo n = 1; n < Aux_GetCount(file); ++n)
        if (IsLabelRecord(file, n)) return n;
    return 0;
}

// A label with the number FactNone becomes the entry that ends a list, with code 0 and never
// listed. Fact 2049 gets code 2054, because each custom fact takes six codes from 2048 on.
LabelEntryBytes ToEntry(const FactLabel& label) {
    LabelEntryBytes entry{};
    Store16(entry.data() + EntTag, LabelEntryTag);
    Store16(entry.data() + EntVersion, LabelEntryVersion);
    Store16(entry.data() + EntSize, LabelEntrySize);
    Store16(entry.data() + EntNumber, static_cast<std::uint16_t>(label.number));
    const bool ends = label.number == FactNone;
    Store32(entry.data() + EntCode, static_cast<std::uint32_t>(Fact_FieldCode(label.number, FactDate)));
    Store16(entry.data() + EntMark, ends ? 0xFFFF : 0xFFFE);
    Store32(entry.data() + EntLine, label.line);
    Store32(entry.data() + EntMayRename, label.may_rename);
    Store32(entry.data() + EntRenamed, label.renamed);
    Store32(entry.data() + EntForeign, label.foreign);
    Store32(entry.data() + EntListed, !ends && label.listed);
    return entry;
}

// False when something of them is damaged.
bool ReadLists(const FamilyFile& file, Labels& labels) {
    for (const bool marriage : {false, true}) {
        if (!Record(file)) return true;
        const RecordNo list = FactLabel_GetList(file, marriage);
        const std::uint32_t count = Load16(Aux_Get(file, Record(file)) + RecCounts + 2 * marriage);
        // A count without a list is damage; a list of 0 with a count of 0 is just a kind without
        // labels.
        if (!list && count) return false;
        // Reads one entry more than the count. With a count of 3, slots 0 to 2 must hold labels
        // and slot 3 must not; anything else means that the count and the list disagree.
        for (std::uint32_t slot = 0; list && slot <= count; ++slot) {
            LabelEntryBytes entry;
            AltChain_Read(file, list, slot * LabelEntrySize, entry);
            std::optional<FactLabel> label = FactLabel_FromEntry(entry.data());
            if (label.has_value() != (slot < count)) return false;
            if (!label) break;
            label->text = Line_ReadPart(file, label->line, FACT_LABEL);
            if (label->text.empty()) return false;
            labels.lists[marriage].push_back(*std::move(label));
        }
    }
    return true;
}

// Gives the labels in memory and reads them first if needed. Callers may change what it returns,
// but must then write the same to the file.
Labels& Load(const FamilyFile& file) {
    Labels& labels = File_State<Labels>(file);
    if (labels.loaded) return labels;
    for (auto& list : labels.lists) list.clear();
    labels.rescued = !Db_ReadDamaged([&] { return ReadLists(file, labels); });
    if (labels.rescued) {
        // ReadLists may have stopped halfway, and what it had added would otherwise stand there
        // twice.
        for (auto& list : labels.lists) list.clear();
        for (const FactLabel& label : FactLabel_Rescue(file))
            labels.lists[Fact_IsOfMarriage(label.number)].push_back(label);
    }
    // Set only at the end, so that after an error the next call reads again from the start.
    labels.loaded = true;
    return labels;
}

// Only marks the state as stale; the next Load clears and refills the lists. Pointers and
// references into them must not be kept beyond that.
void Forget(FamilyFile& file) { File_State<Labels>(file).loaded = false; }

// Before version 2 of the record its counts could be wrong. The lists tell by themselves where they end.
void Recount(FamilyFile& file) {
    if (!Record(file) || Load16(Aux_Get(file, Record(file)) + RecVersion) >= LabelRecordVersion) return;
    for (int kind = 0; kind < 2; ++kind) {
        const RecordNo list = Load32(Aux_Get(file, Record(file)) + RecLists + 4 * kind);
        // The size of the list is the upper limit, in case no closing entry is found.
        const std::uint32_t slots = list ? AltChain_GetSize(file, list) / LabelEntrySize : 0;
        std::uint32_t count = 0;
        for (LabelEntryBytes entry; count < slots; ++count) {
            AltChain_Read(file, list, count * LabelEntrySize, entry);
            if (Load16(entry.data() + EntTag) != LabelEntryTag ||
                Load16(entry.data() + EntNumber) == FactNone)
                break;
        }
        Store16(Aux_GetForWrite(file, Record(file)) + RecCounts + 2 * kind,
                static_cast<std::uint16_t>(count));
    }
    // With the version raised, the count isn't done again at the next opening.
    Store16(Aux_GetForWrite(file, Record(file)) + RecVersion, LabelRecordVersion);
    File_State<Labels>(file).upgraded = true;
}

// Writes one slot and keeps what is in memory in step with it.
void Store(FamilyFile& file, bool marriage, std::size_t slot, const FactLabel& label) {
    // Writes to the file alone; Append, FactLabel_SetText and FactLabel_Delete change the list in
    // memory themselves.
    std::uint8_t* record = Aux_GetForWrite(file, Record(file));
    RecordNo list = Load32(record + RecLists + 4 * marriage);
    // A list is made only when its first entry is written, so a kind without labels may have none.
    if (!list) {
        list = AltChain_Create(file, UsualListSize);
        Store32(Aux_GetForWrite(file, Record(file)) + RecLists + 4 * marriage, list);
    }
    AltChain_Write(file, list, static_cast<std::uint32_t>(slot) * LabelEntrySize, ToEntry(label));
}

void StoreCount(FamilyFile& file, bool marriage, std::size_t count) {
    Store16(Aux_GetForWrite(file, Record(file)) + RecCounts + 2 * marriage,
            static_cast<std::uint16_t>(count));
}

// For a fact without a label this is the size of the list, one past the last slot.
std::size_t FindSlot(const FamilyFile& file, FactNo fact) {
    const std::vector<FactLabel>& list = FactLabel_List(file, Fact_IsOfMarriage(fact));
    return static_cast<std::size_t>(std::ranges::find(list, fact, &FactLabel::number) - list.begin());
}

// Points into the state in memory, so it holds only until labels are added, deleted or read again.
FactLabel* Find(const FamilyFile& file, FactNo fact) {
    std::vector<FactLabel>& list = Load(file).lists[Fact_IsOfMarriage(fact)];
    const std::size_t slot = FindSlot(file, fact);
    return slot < list.size() ? &list[slot] : nullptr;
}

bool IsSameName(std::u16string_view a, std::u16string_view b) {
    return Locale_StringCompare(a, b, IgnoreCase) == 0;
}

// Makes " baptism " into "Baptism". The second trim is there because the cut may fall right behind
// a blank.
std::u16string Normal(std::u16string_view name) {
    std::u16string normal = String_Trim(name);
    if (!normal.empty()) normal[0] = Char_To(normal[0], CharUpper);
    return String_Trim(normal.substr(0, Text_CharacterStart(normal, FactLabelMaxLength)));
}

// With 2048 and 2050 taken the answer is 2049, so the number of a deleted label can come back.
// Labels outside the range, such as standard facts and kinds of marriage, don't count.
FactNo NextNumber(const FamilyFile& file, bool marriage) {
    const Numbers& numbers = marriage ? marriage_numbers : individual_numbers;
    std::vector<bool> taken(static_cast<std::size_t>(numbers.last - numbers.first + 1));
    for (const FactLabel& label : FactLabel_List(file, marriage))
        if (label.number >= numbers.first && label.number <= numbers.last)
            taken[static_cast<std::size_t>(label.number - numbers.first)] = true;
    const auto free = std::ranges::find(taken, false);
    if (free == taken.end()) Error(numbers.full);
    return numbers.first + static_cast<FactNo>(free - taken.begin());
}

// Every record of the labels, also those to which nothing leads any more.
void FreeAll(FamilyFile& file) {
    for (RecordNo n = 1; n < Aux_GetCount(file); ++n) {
        const FIELDCODE type = Aux_GetType(file, n);
        const bool entry = type == AUX_ALTCHAIN && Load16(Aux_Get(file, n) + EntTag) == LabelEntryTag &&
                           Load16(Aux_Get(file, n) + EntSize) == LabelEntrySize;
        if (entry || (type == FACT_LABEL && Aux_GetOwner(file, n) == 0)) Aux_Free(file, n);
    }
}

void CreateRecord(FamilyFile& file) {
    const RecordNo n = Aux_Alloc(file, FACT_LABEL, 0);
    std::uint8_t* record = Aux_GetForWrite(file, n);
    Store16(record + RecTag, LabelRecordTag);
    Store16(record + RecVersion, LabelRecordVersion);
    Store16(record + RecSize, LabelRecordSize);
    Store16(record + RecCounters, FactCustom);
    Store16(record + RecCounters + 2, FactCustomMarriage);
    file.header.Set32(HdrFactLabels, n);
    Cache_MarkChanged(file);
    // What was in memory belonged to the former record.
    Forget(file);
}

// Writes the label behind the others of its kind.
void Append(FamilyFile& file, FactLabel label) {
    const bool marriage = Fact_IsOfMarriage(label.number);
    std::vector<FactLabel>& list = Load(file).lists[marriage];
    label.line = Line_WritePart(file, 0, 0, FACT_LABEL, label.text);
    Store(file, marriage, list.size(), label);
    Store(file, marriage, list.size() + 1, {});
    StoreCount(file, marriage, list.size() + 1);
    list.push_back(std::move(label));
}

// A change of damaged lists must find its slot.
void Mend(FamilyFile& file) {
    const Labels& labels = Load(file);
    if (!labels.rescued) return;
    // A copy, because `labels` refers to the state that FactLabel_Rebuild empties and fills again.
    std::vector<FactLabel> all = labels.lists[0];
    all.insert(all.end(), labels.lists[1].begin(), labels.lists[1].end());
    FactLabel_Rebuild(file, all);
}

// Mends before it searches, since rebuilding replaces the labels that a pointer would lead to.
FactLabel* FindForWrite(FamilyFile& file, FactNo fact) {
    Mend(file);
    return Find(file, fact);
}

}  // namespace

// Accepts an entry only if its tag is right and its code is the one that follows from its number.
// The closing entry has no code and so gives none. The text is not filled in; only its line is.
std::optional<FactLabel> FactLabel_FromEntry(const std::uint8_t* entry) {
    FactLabel label;
    label.number = Load16(entry + EntNumber);
    const auto code = static_cast<std::uint32_t>(Fact_FieldCode(label.number, FactDate));
    if (Load16(entry + EntTag) != LabelEntryTag || !code || Load32(entry + EntCode) != code) return {};
    label.line = Load32(entry + EntLine);
    label.may_rename = Load32(entry + EntMayRename) != 0;
    label.renamed = Load32(entry + EntRenamed) != 0;
    label.foreign = Load32(entry + EntForeign) != 0;
    label.listed = Load32(entry + EntListed) != 0;
    return label;
}

RecordNo FactLabel_GetList(const FamilyFile& file, bool marriage) {
    return Record(file) ? Load32(Aux_Get(file, Record(file)) + RecLists + 4 * marriage) : 0;
}

// The reference shows later changes too, so copy the list before changing labels while going
// through it.
const std::vector<FactLabel>& FactLabel_List(const FamilyFile& file, bool marriage) {
    return Load(file).lists[marriage];
}

std::u16string FactLabel_GetText(const FamilyFile& file, FactNo fact) {
    const FactLabel* label = Find(file, fact);
    return label ? label->text : std::u16string();
}
bool FactLabel_Exists(const FamilyFile& file, FactNo fact) { return Find(file, fact) != nullptr; }

// Turns the wording of reports into the name of a label. For individuals only birth and death are
// known. For marriages a kind is tried first; kind 0 doesn't count, so such a name is tried as a
// status. A name that fits nothing comes back unchanged.
std::u16string FactLabel_TranslateStdName(bool marriage, std::u16string_view name) {
    if (!marriage) {
        for (const FIELDCODE code : {IND_DATE_0, IND_DATE_1})
            if (IsSameName(name, Field_GetName(code, Caption::Report)))
                return Field_GetName(code, Caption::Name);
    } else if (const auto kind = FldValue_Parse(ValueTable::MarriageKind, name, ValueForm::Long);
               kind && *kind) {
        return FldValue_Text(ValueTable::KindLabel, *kind);
    } else if (const auto status = FldValue_Parse(ValueTable::MarriageStatus, name, ValueForm::Long)) {
        return FldValue_Text(ValueTable::StatusLabel, *status);
    }
    return std::u16string(name);
}

FactNo FactLabel_Find(const FamilyFile& file, bool marriage, std::u16string_view name) {
    const auto find = [&](const std::u16string& text) -> FactNo {
        for (const FactLabel& label : FactLabel_List(file, marriage))
            if (IsSameName(label.text, text)) return label.number;
        return FactNone;
    };
    // A label that is really called so goes before another wording.
    const std::u16string normal = Normal(name);
    const FactNo found = find(normal);
    return found != FactNone ? found : find(FactLabel_TranslateStdName(marriage, normal));
}

// `may_rename` applies only to a label that is added; one that is found keeps its own setting.
FactNo FactLabel_FindOrAdd(FamilyFile& file, bool marriage, std::u16string_view name, bool may_rename) {
    const FactNo found = FactLabel_Find(file, marriage, name);
    if (found != FactNone) return found;
    return FactLabel_Add(file, marriage, FactLabel_TranslateStdName(marriage, Normal(name)), FactNone,
                         may_rename);
}

// Takes the name as it is and doesn't look whether another label has it; FactLabel_FindOrAdd does
// both. FactNone as number asks for the lowest free one.
FactNo FactLabel_Add(FamilyFile& file, bool marriage, std::u16string_view name, FactNo number,
                     bool may_rename) {
    Mend(file);
    if (number == FactNone) number = NextNumber(file, marriage);
    Append(file, {.number = number, .text = std::u16string(name), .may_rename = may_rename});
    return number;
}

// False means that there is no such label or that it can't be renamed. An empty name changes
// nothing but still gives true.
bool FactLabel_SetText(FamilyFile& file, FactNo fact, std::u16string_view name) {
    FactLabel* label = FindForWrite(file, fact);
    if (!label || !label->may_rename) return false;
    if (name.empty()) return true;
    label->text = name.substr(0, Text_CharacterStart(name, FactLabelMaxLength));
    label->renamed = true;
    // Hands over the old line and keeps the number that comes back, so the entry must be stored
    // after this.
    label->line = Line_WritePart(file, 0, label->line, FACT_LABEL, label->text);
    Store(file, Fact_IsOfMarriage(fact), FindSlot(file, fact), *label);
    return true;
}

bool FactLabel_Delete(FamilyFile& file, FactNo fact) {
    Mend(file);
    const bool marriage = Fact_IsOfMarriage(fact);
    std::vector<FactLabel>& list = Load(file).lists[marriage];
    const std::size_t slot = FindSlot(file, fact);
    if (slot == list.size()) return false;
    Chain_Free(file, list[slot].line);
    // The last label takes the free place, so that the others keep theirs.
    list[slot] = list.back();
    list.pop_back();
    // If the last label was the one deleted, there is nothing to move and the closing entry takes
    // its slot.
    if (slot < list.size()) Store(file, marriage, slot, list[slot]);
    Store(file, marriage, list.size(), {});
    StoreCount(file, marriage, list.size());
    return true;
}

// Gives the number that the fact has in the target, and adds a label there if none fits. Up to
// format 31 the name can't be a fact with alternatives, so it becomes a custom fact called after
// its label with a suffix.
FactNo FactLabel_MapToFile(const FamilyFile& source, FactNo fact, FamilyFile& target, int version) {
    constexpr int last_without_alternate_names = 31;
    if (fact == FactName && version <= last_without_alternate_names)
        return FactLabel_FindOrAdd(target, false,
                                   FactLabel_GetText(source, fact) + u" " + String_Load(Text::FactSuffix));
    // These numbers mean the same in every file: the marriage's first two facts and, from format
    // 32 on, the name.
    if (fact == FactMarriage0 || fact == FactMarriage0 + 1 || fact == FactName) return fact;
    const std::u16string text = FactLabel_GetText(source, fact);
    // Two facts with one name stay two.
    if (text.empty() || FactLabel_GetText(target, fact) == text) return fact;
    return FactLabel_FindOrAdd(target, Fact_IsOfMarriage(fact), text);
}

// The order of `labels` becomes the order of the slots. Don't pass the file's own FactLabel_List:
// the first Append reads the lists anew and would empty it.
void FactLabel_Rebuild(FamilyFile& file, const std::vector<FactLabel>& labels) {
    FreeAll(file);
    CreateRecord(file);
    for (const FactLabel& label : labels) Append(file, label);
}

bool FactLabel_WasUpgraded(const FamilyFile& file) { return File_State<Labels>(file).upgraded; }

void FactLabels_Startup() {
    constexpr int first_with_labels = 30, first_with_name_label = 32;  // formats
    FileHooks hooks;
    hooks.create = [](FamilyFile& file, const NewFile& how) {
        if (how.full && how.version >= first_with_labels)
            FactLabel_Rebuild(file, FactLabel_GetDefaults(file));
    };
    hooks.open = [](FamilyFile& file, const OpenedFile& how) {
        Forget(file);
        // A record to which the header no longer leads is looked for before new labels are made.
        if (!Record(file)) file.header.Set32(HdrFactLabels, FindRecord(file));
        // Must come before FactLabel_Exists below, which loads the lists and relies on the counts.
        Recount(file);
        if (!Record(file))
            FactLabel_Rebuild(file, how.version >= first_with_labels ? FactLabel_Rescue(file)
                                                                     : FactLabel_GetDefaults(file));
        // Formats 30 and 31 have labels but none for the name, so it is added from the defaults.
        if (how.version >= first_with_name_label || FactLabel_Exists(file, FactName)) return;
        for (const FactLabel& label : FactLabel_GetDefaults(file))
            if (label.number == FactName) FactLabel_Add(file, false, label.text, FactName, label.may_rename);
    };
    // Both change the bytes in the file behind the back of the state in memory.
    hooks.undo = hooks.redo = Forget;
    File_SetHooks(FileModule::FactLabels, hooks);
}
