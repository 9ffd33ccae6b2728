#pragma once
// A family file, a web service on loopback, and a user who reads every message.

#include "online/service/service_settings.h"
#include "platform/ui/dialogs/msgbox.h"
#include "search/search_test.h"
#include "servers/loopback_server.h"

struct OnlineTest : SearchTest {
    OnlineTest() {
        Online_SetHostName(server.Address());
        MsgBox_SetAnswer(
            [this](const std::u16string& text, unsigned) { return told.push_back(ToUtf8(text)), IDOK; });
    }
    ~OnlineTest() override {
        Online_SetHostName({});
        MsgBox_SetAnswer(nullptr);
    }

    static std::set<std::filesystem::path> TemporaryFiles() {
        return {std::filesystem::directory_iterator(File_TempDirPath()), {}};
    }

    LoopbackServer server{"web_server.py"};
    std::vector<std::string> told;
};
