#include "model/model_startup.h"

#include <span>

#include "model/check/check_model.h"
#include "model/check/old_repairs.h"
#include "model/copy/copy_people.h"
#include "model/facts/fact_labels.h"
#include "model/fields/fields.h"
#include "model/journal/journal.h"
#include "model/names/name_format.h"
#include "model/people/deletion.h"
#include "model/people/individual.h"
#include "model/sources/sources.h"
#include "model/user_info.h"
#include "platform/base/dates/date.h"
#include "storage/file/lifecycle.h"
#include "storage/file/streams.h"
#include "storage/indexes/name_index.h"
#include "storage/styles/style_defaults.h"

void Model_Startup() {
    FactLabels_Startup();
    Db_SetRebuild(Db_CopyEverybody);
    Check_ModelStartup();
    OldRepairs_Startup();
    Journal_Startup();
    Rec_AddDeletionListener([](FamilyFile& file, RecordRef gone) {
        if (!gone.marriage) UserInfo_ForgetInd(file, gone.number);
    });
    FunctionSet_Global_String([](const FamilyFile* file, int code) { return Field_GetLabel(file, code); });
    // Who or what has a damaged name or date has a place in the orders too: else the file couldn't be opened
    // to mend it.
    SourceNdx_SetTitles([](const FamilyFile& file, RecordNo source) {
        return Db_ReadDamaged([&] { return Cite_GetSourceTitle(file, source); });
    });
    Style_SetFieldMapper([](const FamilyFile& source, FIELDCODE code, FamilyFile& target) {
        const FactNo fact = Fact_Number(code);
        if (!Field_IsCustomFact(code) || fact >= FactMarriageKind) return code;
        const FactNo mapped = FactLabel_MapToFile(source, fact, target);
        return mapped == fact ? code : Fact_FieldCode(mapped, Fact_Part(code));
    });
    SourceNdx_SetDeletedTest(Source_IsDeleted);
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
