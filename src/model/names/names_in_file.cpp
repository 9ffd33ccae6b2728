#include "model/names/names_in_file.h"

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
