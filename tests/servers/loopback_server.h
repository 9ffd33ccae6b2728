#pragma once
// One of the servers in this folder, for as long as the object lives. It ends with its standard input, so it
// doesn't outlive a test that crashes either.

#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <thread>

#include "platform/base/files/files.h"
#include "support/paths.h"

class LoopbackServer {
  public:
    explicit LoopbackServer(const std::string& script, const std::string& option = {}) {
        setenv("no_proxy", "127.0.0.1", 1);
        folder_ = std::string(mkdtemp(folder_.data())) + '/';
        // The system's own Python is the one that has the packages.
        const std::string command = "exec /usr/bin/python3 \"" + SourceFolder() + "/tests/servers/" + script +
                                    "\" '" + folder_ + "' " + option + " >'" + folder_ + "port'";
        input_ = popen(command.c_str(), "we");
        for (int turn = 0; turn < 3000 && !Kept("port").ends_with('\n'); ++turn)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        port_ = std::atoi(Kept("port").c_str());
    }
    ~LoopbackServer() {
        End();
        std::filesystem::remove_all(folder_);
    }
    LoopbackServer(const LoopbackServer&) = delete;
    LoopbackServer& operator=(const LoopbackServer&) = delete;

    void End() {
        if (input_) pclose(std::exchange(input_, nullptr));
    }
    int port() const { return port_; }
    std::string Address(const std::string& scheme = "http") const {
        return scheme + "://127.0.0.1:" + std::to_string(port_);
    }
    std::string Path(const std::string& name) const { return folder_ + name; }
    std::string Kept(const std::string& name) const { return File_ReadAll(Path(name)).value_or("(nothing)"); }
    void Answer(const std::string& status) const { std::ofstream(Path("status")) << status; }

  private:
    std::string folder_ = (std::filesystem::temp_directory_path() / "server-XXXXXX").string();
    FILE* input_ = nullptr;
    int port_ = 0;
};
