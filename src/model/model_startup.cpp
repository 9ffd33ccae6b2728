#include "model/model_startup.h"

#include <span>

#include "model/fact_labels.h"
#include "model/fields.h"
#include "model/individual.h"
#include "model/name_format.h"
#include "model/sources.h"
#include "platform/base/date.h"
#include "storage/name_index.h"
#include "storage/style_defaults.h"

void Model_Startup() {
    FactLabels_Startup();
    FunctionSet_Global_String([](const FamilyFile* file, int code) { return Field_GetLabel(file, code); });
    SourceNdx_SetTitles(Cite_GetSourceTitle);
    NameNdx_SetPeople({
        .name = [](const FamilyFile& file, IndEntry entry) -> StoredNameBytes {
            return Name_ToStored(Ind_GetName(file, entry.individual, entry.variant ? IND_AKA : IND_NAME));
        },
        .text =
            [](std::span<const std::uint8_t> name) {
                return Name_Format(Name_FromStored(name), NameSurnameFirst);
            },
        .has_aka = Ind_HasAka,
        .birth = [](const FamilyFile& file,
                    RecordNo n) { return Ind_GetFactDate(file, n, IND_DATE_0).first; },
    });
    Style_SetFactLookup([](const FamilyFile& file, const std::u16string& label, bool marriage) {
        return marriage ? Field_MrgFactByLabel(file, label, FactDate)
                        : Field_IndFactByLabel(file, label, FactDate);
    });
}
