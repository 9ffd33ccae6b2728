#include "model/model_startup.h"

#include <span>

#include "model/check_model.h"
#include "model/copy_people.h"
#include "model/fact_labels.h"
#include "model/fields.h"
#include "model/individual.h"
#include "model/name_format.h"
#include "model/old_repairs.h"
#include "model/sources.h"
#include "platform/base/date.h"
#include "storage/lifecycle.h"
#include "storage/name_index.h"
#include "storage/streams.h"
#include "storage/style_defaults.h"

void Model_Startup() {
    FactLabels_Startup();
    Db_SetRebuild(Db_CopyEverybody);
    Check_ModelStartup();
    OldRepairs_Startup();
    FunctionSet_Global_String([](const FamilyFile* file, int code) { return Field_GetLabel(file, code); });
    // Who or what has a damaged name or date has a place in the orders too: else the file couldn't be opened
    // to mend it.
    SourceNdx_SetTitles([](const FamilyFile& file, RecordNo source) {
        return Db_ReadDamaged([&] { return Cite_GetSourceTitle(file, source); });
    });
    NameNdx_SetPeople({
        .name = [](const FamilyFile& file, IndEntry entry) -> StoredNameBytes {
            return Db_ReadDamaged([&] {
                return Name_ToStored(Ind_GetName(file, entry.individual, entry.variant ? IND_AKA : IND_NAME));
            });
        },
        .text =
            [](std::span<const std::uint8_t> name) {
                return Name_Format(Name_FromStored(name), NameSurnameFirst);
            },
        .has_aka = [](const FamilyFile& file,
                      RecordNo n) { return Db_ReadDamaged([&] { return Ind_HasAka(file, n); }); },
        .birth =
            [](const FamilyFile& file, RecordNo n) {
                return Db_ReadDamaged([&] { return Ind_GetFactDate(file, n, IND_DATE_0); }).first;
            },
    });
    Style_SetFactLookup([](const FamilyFile& file, const std::u16string& label, bool marriage) {
        return marriage ? Field_MrgFactByLabel(file, label, FactDate)
                        : Field_IndFactByLabel(file, label, FactDate);
    });
}
