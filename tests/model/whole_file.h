/*
 * Walks a family file three times and joins what it finds into one string: people in number order
 * with their parents and marriages, then marriages with spouses and children, then cited sources.
 * The field text of people and marriages comes from the function passed as `fields`, while sources
 * are read field by field here. The order is fixed, so two results can be compared as plain
 * strings.
 */
#pragma once
// All that a family file says of its people, marriages and sources, as text, to compare with what is kept
// (support/kept_text.h).

#include <functional>
#include <sstream>

#include "model/every_field.h"
#include "model/kin/family_links.h"
#include "storage/records/aux_record.h"
#include "storage/records/ind_record.h"

// `fields` may tell in another way what a record holds.
inline std::string WholeFile(
    const FamilyFile& file,
    const std::function<std::string(const FamilyFile&, RecordRef)>& fields = EveryField) {
    std::string all;
    // Works line by line on what `fields` returns, so a replacement for EveryField has to end a
    // line with " | 0" when nothing is held there.
    const auto tell = [&](RecordRef record) {
        std::istringstream lines(fields(file, record));
        for (std::string line; std::getline(lines, line);)
            if (!line.ends_with(" | 0")) all += line + "\n";  // nothing is told there
    };
    // Record 0 stands for no person; the number in brackets keeps two people of the same name
    // apart.
    const auto who = [&](RecordNo n) {
        return n ? ToUtf8(Ind_GetName(file, n).text) + " [" + std::to_string(n) + "]" : "nobody";
    };
    const auto tie = [](const ParentSide& side) {
        return " " + std::to_string(side.parentage) + (side.left_out ? " (left out)" : "");
    };
    for (RecordNo n = 1; n < Ind_GetTableSize(file); ++n) {
        if (!Ind_IsInUse(file, n)) continue;
        all += "== " + who(n) + " " + ToUtf8(FldValue_Text(ValueTable::Sex, Ind_GetSex(file, n))) + "\n";
        for (const ParentLink& link : Rec_GetParentLinks(file, n))
            all += "child of " + who(Rec_GetHusband(file, link.marriage)) + tie(link.father) + ", " +
                   who(Rec_GetWife(file, link.marriage)) + tie(link.mother) + "\n";
        for (const RecordNo marriage : Rec_GetMarriages(file, n))
            all += "married to " + who(Rec_GetSpouse(file, n, marriage)) +
                   (marriage == Rec_GetPrefMarriage(file, n) ? " (preferred)\n" : "\n");
        tell(IndRef(n));
    }
    // The table also holds records that aren't marriages, hence the test.
    for (RecordNo n = 1; n < Aux_GetCount(file); ++n) {
        if (!Mrg_IsMrg(file, n)) continue;
        all += "== " + who(Rec_GetHusband(file, n)) + " and " + who(Rec_GetWife(file, n)) + "\n";
        for (const RecordNo child : Rec_GetChildren(file, n)) all += "child " + who(child) + "\n";
        tell(MrgRef(n));
    }
    for (const RecordNo source : Cite_ListSources(file)) {
        all += "== source\n";
        // Relies on the codes running without a gap from SRC_TITLE to SRC_MEDIUM.
        for (FIELDCODE code = SRC_TITLE; code <= SRC_MEDIUM; ++code)
            if (const std::u16string text = Cite_GetSourceField(file, source, code); !text.empty())
                all += FieldName(file, code) + " | " + ToUtf8(text) + "\n";
    }
    return all;
}
