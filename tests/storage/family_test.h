#pragma once
// A family file in the run's temporary folder, for tests of everything that works on one.

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <memory>
#include <set>
#include <string>

#include "platform/base/error.h"
#include "platform/base/files.h"
#include "platform/base/message.h"
#include "storage/lifecycle.h"
#include "storage/page_cache.h"
#include "storage/undo.h"

class FamilyTest : public testing::Test {
  protected:
    FamilyTest() {
        Db_Startup();
        Cache_SetPageLimit(64);  // the least, so that pages come and go
        file = Db_Create(path);
    }
    ~FamilyTest() override {
        ErrorClear();
        Db_Close(file);
        File_Delete(path);
        Message_SetWindow(nullptr);
    }

    void Reopen() {
        Db_Close(file);
        file = Db_Open(path);
    }

    const std::string path = File_TempFile("test.vkw");
    std::unique_ptr<FamilyFile> file;
};

// The code of the error that the call raises, 0 for none. Nothing stays pending.
template <class Call>
int ErrorOf(Call call) {
    try {
        call();
    } catch (const ProgramError& error) {
        ErrorClear();
        return error.code();
    }
    return 0;
}
