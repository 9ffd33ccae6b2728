#include "model/names/names_in_file.h"

#include <algorithm>

#include "model/people/individual.h"
#include "platform/base/text/locale.h"
#include "storage/indexes/name_index.h"

bool Name_IsSurnameOf(const FamilyFile& file, std::u16string_view surname) {
    if (surname.empty()) return false;
    // In the order of names "Berg, Eva" stands before "Berg Holm, Al" and "Bergen, Cy".
    const IndEntry first = NameNdx_GetAt(file, NameNdx_FindPrefix(file, surname));
    if (!first.individual) return false;
    const NameValue name = Ind_GetName(file, first.individual, first.variant ? IND_AKA : IND_NAME);
    return Locale_StringCompare(Name_GetPart(name, NameSurname), surname, IgnoreCaseAndAccents) == 0;
}

bool Name_IsGivenNameOf(const FamilyFile& file, std::u16string_view word) {
    const RecordNo end = Ind_GetTableSize(file);
    for (RecordNo n = 1; n < end; ++n) {
        if (!Ind_IsInUse(file, n)) continue;
        const NameValue name = Ind_GetName(file, n);
        for (const NamePart part : {NameGiven, NameMiddle}) {
            std::u16string_view names = Name_GetPart(name, part);
            while (names.size() >= word.size()) {
                const std::size_t blank = std::min(names.find(u' '), names.size());
                if (blank == word.size() &&
                    Locale_StringCompare(names.substr(0, blank), word, IgnoreCase) == 0)
                    return true;
                names.remove_prefix(std::min(blank + 1, names.size()));
            }
        }
    }
    return false;
}
