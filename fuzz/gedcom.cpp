// Any bytes as a GEDCOM file: the import takes them, logs what it doesn't understand, or refuses them with an
// error.

#include <cstddef>
#include <cstdint>
#include <string>

#include "exchange/gedcom/import/import.h"
#include "model/fields/field_text.h"
#include "model/kin/family_ops.h"
#include "model/model_startup.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "storage/file/lifecycle.h"
#include "storage/pages/undo.h"

namespace {

// Random bytes rarely make a line. So half of the inputs choose among these, in any order and nesting.
constexpr const char* kLines[] = {
    "@I1@ INDI",
    "@I2@ INDI",
    "@I3@ INDI",
    "@F1@ FAM",
    "@F2@ FAM",
    "@S1@ SOUR",
    "@N1@ NOTE loose",
    "@R1@ REPO",
    "NAME John /Smith/ Jr.",
    "NAME //",
    "GIVN J",
    "SURN S",
    "NICK Jack",
    "_AKA Tim /Rose/",
    "SEX M",
    "SEX F",
    "SEX ?",
    "BIRT",
    "DEAT Y",
    "BURI",
    "OCCU baker",
    "EVEN",
    "TYPE Comet",
    "DATE 5 MAR 1850",
    "DATE ABT 1731/32",
    "DATE BET 1 JAN 1900 AND",
    "DATE (who knows)",
    "DATE ABT 5.3.1850",
    "DATE 3/4/185?",
    "PLAC A, B, C",
    "ADDR Street 1",
    "CONT more",
    "CONC more",
    "CITY X",
    "POST 1",
    "PHON 1",
    "EMAIL a@@b.c",
    "HUSB @I1@",
    "WIFE @I2@",
    "CHIL @I3@",
    "CHIL @I1@",
    "FAMC @F1@",
    "FAMS @F2@",
    "FAMS @F9@",
    "PEDI adopted",
    "SOUR @S1@",
    "SOUR text",
    "PAGE 7",
    "TEXT word",
    "TITL T",
    "AUTH A",
    "PUBL P",
    "REPO @R1@",
    "NOTE @N1@",
    "NOTE here",
    "MARR",
    "DIV Y",
    "REFN 7",
    "ASSO @I2@",
    "RELA friend",
    "ADOP",
    "ADOP HUSB",
    "TIME 10:00",
    "@VOID@ x",
    "_OWN x",
    "CHAR ANSEL",
    "TRLR",
    "HEAD",
};

std::string Lines(const std::uint8_t* data, std::size_t size) {
    std::string text = "0 HEAD\n1 CHAR UTF-8\n";
    for (std::size_t i = 0; i + 1 < size; i += 2) {
        text += std::to_string(data[i] % 5) + " " + kLines[data[i + 1] % std::size(kLines)];
        if (data[i] >= 250) text += std::string(data[i + 1] * 20u, 'x');
        text += '\n';
    }
    return text;
}

}  // namespace

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    Db_Startup();
    Model_Startup();
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size < 2) return 0;
    const std::string bytes = data[0] & 1 ? Lines(data + 1, size - 1)
                                          : std::string(reinterpret_cast<const char*>(data + 1), size - 1);
    // One file serves all inputs: what an import did is thrown away again.
    static const std::string path = File_TempFile("fuzz.vkw");
    static std::unique_ptr<FamilyFile> file;
    if (!file) file = Db_Create(path);
    Undo_BeginAction(*file, 1);
    Error_Try([&] {
        const GedContent content = Ged_OpenContent(bytes);
        GedImporter import(*file, content);
        import.Scan();
        import.Run({});
        for (RecordNo n = 1; n < Ind_GetTableSize(*file); ++n)
            if (Ind_IsInUse(*file, n))
                Rec_GetFieldText(*file, IndRef(n), IND_NAME), Rec_GetParentLinks(*file, n);
    });
    UndoAction(*file).TakeBack();
    if (Ind_GetCount(*file) > 0) {  // a long one was saved on the way
        Db_Close(file);
        File_Delete(path);
    }
    return 0;
}
