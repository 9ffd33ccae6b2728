#pragma once
// A family file with a family that is shaped like real ones (tools/lifelike_family): for what grows with the
// relations between people and with what is written about them. many_people.h makes a plainer one.

#include <string>

#include "exchange/gedcom/import/import_file.h"
#include "lifelike_family/lifelike_family.h"
#include "model/model_startup.h"
#include "platform/base/files/files.h"
#include "storage/file/lifecycle.h"

struct LifelikePeople {
    explicit LifelikePeople(int count) {
        Db_Startup();
        Model_Startup();
        const std::string gedcom = path + ".ged";
        SafeFile text(gedcom);
        text.Write(LifelikeFamily(count));
        text.Commit();
        file = Db_Create(path);
        Ged_ImportFile(*file, path, gedcom, [](auto&&...) { return true; });
        File_Delete(gedcom);
    }
    ~LifelikePeople() {
        Db_Close(file);
        File_Delete(path);
    }

    static inline int made = 0;
    std::string path = File_TempFile("lifelike" + std::to_string(++made) + ".vkw");
    std::unique_ptr<FamilyFile> file;
};
