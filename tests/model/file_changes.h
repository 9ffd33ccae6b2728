/*
 * Turns the state of a family file into lines of text that can be compared before and after a
 * step. Everything joins two halves: WholeFile is handed FieldsAndFacts, which writes the lines of
 * one record, and FileLists adds what belongs to no single record. SourcesOf gives the citations
 * for both the plain fields and the facts. The functions take the file as const and return plain
 * strings, so two states can be held side by side.
 */
#pragma once
// What a step changes in a family file, line by line: so a test looks at everything, also at what nobody
// thought of.

#include "model/facts/fact_labels.h"
#include "model/journal/journal.h"
#include "model/people/attachment_list.h"
#include "model/whole_file.h"
#include "storage/file/preferences.h"
#include "storage/indexes/groups.h"
#include "support/what_changed.h"

// Each citation starts with the separator, so callers append the result as it is. Source "Census"
// with page "4" gives " | Census 4", and a citation without a source, number 0, starts with its
// own text.
inline std::u16string SourcesOf(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence) {
    std::u16string all;
    for (const Citation& citation : Cite_Read(file, record, code, occurrence))
        all += u" | " + (citation.source ? Cite_GetSourceTitle(file, citation.source) + u" " : u"") +
               citation.page + citation.text + citation.footnote;
    return all;
}

// The fields of a record, and a line for each occurrence of its facts, an empty one too.
inline std::string FieldsAndFacts(const FamilyFile& file, RecordRef record) {
    // Worked out once, on the first call, and kept for later ones, so the choice of codes comes
    // from the first file and record handed in.
    static const auto other_fields = [&](bool of_marriage) {
        std::set<FIELDCODE> codes = EveryFieldOf(file, {record.number, of_marriage});
        // Facts are left to the loop further down, which writes them by occurrence.
        std::erase_if(codes, [](FIELDCODE code) { return Field_IsFactField(code); });
        // These say once more what others do.
        for (const FIELDCODE code :
             {IND_NAME, IND_NAME_SOURCE, IND_CITYSTZIP, IND_ZIPCITY, IND_ADDR_MULTILINE})
            codes.erase(code);
        return codes;
    };
    static const std::set<FIELDCODE> codes[] = {other_fields(false), other_fields(true)};
    std::string all = ToUtf8(Note_Get(file, record)) + "\n";
    // The flag of the record serves as index: 0 for people, 1 for marriages.
    for (const FIELDCODE code : codes[record.marriage]) {
        const bool on = Field_GetType(code) == FieldType::Flag && Ind_GetFlag(file, record.number, code);
        std::u16string value = on ? u"yes" : Rec_GetFieldText(file, record, code);
        if (Field_GetType(code) == FieldType::Citations) value = SourcesOf(file, record, code, 0);
        // Empty fields are left out, so filling or emptying one shows as a line more or less.
        // Citations bring their own separator and must not get a second.
        if (!value.empty())
            all += FieldName(file, code) + (value.starts_with(u" | ") ? "" : " | ") + ToUtf8(value) + "\n";
    }
    for (const FactTally& fact : Field_ListFacts(file, record))
        for (int i = 0; i < fact.count; ++i) {
            all += FieldName(file, fact.code);
            // IND_NAME gets no date column, the other facts have date and text even when both are
            // empty.
            for (const FactPart part : {FactDate, FactText})
                if (part == FactText || fact.code != IND_NAME)
                    all += " | " + ToUtf8(Rec_GetFieldText(file, record, Field_FactPart(fact.code, part), i));
            all += ToUtf8(SourcesOf(file, record, fact.code, i)) + "\n";
        }
    return all;
}

// Beside the records: their orders, groups, the journal, the names of facts, and who is shown next.
inline std::string FileLists(const FamilyFile& file) {
    std::string all = "== lists\n";
    // Numbers come in the order of the list, so a mere change of order shows too. An apostrophe
    // marks a variant entry: " 3 5'" is person 3, then a variant of person 5.
    const auto people = [&](const char* what, std::uint32_t count, auto get) {
        all += std::string(what) + ":";
        for (std::uint32_t i = 0; i < count; ++i) {
            const IndEntry entry = get(i);
            all += " " + std::to_string(entry.individual) + (entry.variant ? "'" : "");
        }
        all += "\n";
    };
    for (const auto& [what, order] :
         {std::pair("by name", IndOrder::ByName), std::pair("by birth", IndOrder::ByBirth)})
        people(what, NameNdx_GetCount(file, IndList::All, order),
               [&](std::uint32_t i) { return NameNdx_GetAt(file, i, IndList::All, order); });
    // Starts with GroupCommon and ends when Group_NextList gives 0. A group that is no list is not
    // handed on as the place to continue from; 0 goes in its stead.
    for (GroupNo group = GroupCommon; group; group = Group_NextList(file, Group_IsList(group) ? group : 0))
        people(("group " + std::to_string(group)).c_str(), Group_GetSize(file, group),
               [&](std::uint32_t i) { return Group_GetMember(file, group, i); });
    all += "shown next: " + std::to_string(DBPrefsGetCurrentInd(file)) + "\n";
    for (const RecordNo source : Cite_ListSources(file))
        all += "source \"" + ToUtf8(Cite_GetSourceTitle(file, source)) + "\" is cited " +
               std::to_string(Source_GetUseCount(file, source)) + " times\n";
    for (const bool of_marriage : {false, true})
        for (const FactLabel& label : FactLabel_List(file, of_marriage))
            all += (of_marriage ? "fact of marriages: " : "fact: ") + ToUtf8(label.text) +
                   (label.listed ? "\n" : " (not offered)\n");
    const JournalReader journal(file);
    // Records without a type are passed over and positions are not written. Three stars on a
    // finished item give "to do: *** done", then date, category and note.
    for (const TODOREC& item : journal.Records())
        if (item.Type())
            all += "to do: " + std::string(static_cast<std::size_t>(item.Stars()), '*') +
                   (item.Flag(TODO_DONE) ? " done " : " ") + ToUtf8(DateToString(&file, item.Date())) + " " +
                   ToUtf8(journal.GetText(item, TODO_CATEGORY) + u": " + journal.GetText(item, TODO_NOTE1)) +
                   "\n";
    for (int title = 0; title < PrefTitleCount; ++title)
        all += "title: " + ToUtf8(DBPrefsGetTitleText(&file, title)) + "\n";
    return all + "children are younger than " + std::to_string(DBPrefsGetChildAge(&file)) + "\n";
}

inline std::string Everything(const FamilyFile& file) {
    return WholeFile(file, FieldsAndFacts) + FileLists(file);
}
