/*
 * Looks up a typed name in the file's name index, first as typed and then turned surname first,
 * and takes a place below the number of entries as a hit.
 */
#include "search/index/typed_name.h"

#include "model/names/name_format.h"

std::uint32_t TypedName_Find(const FamilyFile& file, std::u16string_view typed, std::u16string_view previous,
                             IndList list) {
    const std::uint32_t count = NameNdx_GetCount(file, list);
    for (const std::u16string& text : {std::u16string(typed), TypedName_SurnameFirst(typed)}) {
        if (text.empty()) continue;
        const std::u16string_view shorter = std::u16string_view(text).substr(0, text.size() - 1);
        if (const std::uint32_t place = NameNdx_FindPrefix(file, text, shorter, list); place < count)
            return place;
    }
    // Without a hit, the caller's previous text is used in place of the shortened one.
    return NameNdx_FindPrefix(file, typed, previous, list);
}

std::u16string TypedName_SurnameFirst(std::u16string_view typed) {
    return Name_Format(Name_SetText(std::u16string(typed)), NameSurnameFirst);
}
