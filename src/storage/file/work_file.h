#pragma once

#include "platform/base/files/files.h"
#include "storage/file/lifecycle.h"

// A new family file in the run's private folder. It is gone again however the work ends.
struct WorkFile {
    explicit WorkFile(std::string_view name) : path(File_TempFile(name)) {
        File_Delete(path);
        file = Db_CreateWork(path);
    }
    ~WorkFile() {
        if (file) Db_Abandon(*file);
        file.reset();
        File_Delete(path);
    }

    const std::string path;
    std::unique_ptr<FamilyFile> file;  // none once it was closed
};
