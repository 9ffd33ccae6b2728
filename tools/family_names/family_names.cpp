// Lists the people of a family file as the program would find them at its next start. The file stays as it
// is.
#include <cstdio>
#include <filesystem>

#include "model/model_startup.h"
#include "model/people/individual.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "storage/file/lifecycle.h"
#include "storage/records/ind_record.h"

int main(int count, char** arguments) {
    if (count < 2) return std::puts("family_names FILE"), 2;
    String_Initialize();
    Db_Startup();
    Model_Startup();
    const std::string copy = File_TempFile("copy.vkw");
    try {
        std::filesystem::copy_file(arguments[1], copy);
        const std::unique_ptr<FamilyFile> file = Db_Open(copy);
        for (RecordNo n = 1; n < Ind_GetTableSize(*file); ++n)
            if (Ind_IsInUse(*file, n)) std::puts(ToUtf8(Ind_GetName(*file, n).text).c_str());
        return 0;
    } catch (const std::exception& error) {
        return std::puts(error.what()), 1;
    }
}
