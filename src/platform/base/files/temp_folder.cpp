// The run's private folder for temporary files. It may hold the family's data, so nothing of it outlasts the
// run: what one that was killed has left behind, the next one removes.
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>

#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"

namespace {

constexpr std::string_view kPrefix = "vinekeep-run-";

// A run holds its folder's lock as long as it lives, however it ends. -1 when another one does.
int Lock(const std::string& folder) {
    const int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
    if (handle < 0) return -1;
    struct stat found;
    if (fstat(handle, &found) == 0 && found.st_uid == geteuid() && flock(handle, LOCK_EX | LOCK_NB) == 0)
        return handle;
    close(handle);
    return -1;
}

void RemoveLeftBehind(const std::string& parent) {
    std::error_code error;
    for (std::filesystem::directory_iterator at(parent, error), end; !error && at != end;
         at.increment(error)) {
        const std::string folder = at->path().string();
        if (!at->path().filename().string().starts_with(kPrefix)) continue;
        const int handle = Lock(folder);
        if (handle < 0) continue;
        std::error_code ignored;
        std::filesystem::remove_all(folder, ignored);
        close(handle);
    }
}

// Made at the first question, removed with all it holds when the program ends.
class TempFolder {
  public:
    TempFolder() {
        std::error_code error;
        std::string parent = std::filesystem::temp_directory_path(error).string();
        if (error) parent = "/tmp";
        RemoveLeftBehind(parent);
        // Another run that starts now may take it for left behind before it is locked.
        do {
            path_ = parent + "/" + std::string(kPrefix) + "XXXXXX";
            if (!mkdtemp(path_.data())) {
                DBErrorDosSet(errno);
                Error(ErrorCantReplace);
            }
            lock_ = Lock(path_);
        } while (lock_ < 0 || !std::filesystem::exists(path_, error));
        // A folder inside it, because settings lock the folder that they are written to.
        files_ = path_ + "/files/";
        if (mkdir(files_.c_str(), S_IRWXU) != 0) {
            DBErrorDosSet(errno);
            Error(ErrorCantReplace);
        }
    }
    ~TempFolder() {
        std::error_code error;
        if (getpid() == owner_) std::filesystem::remove_all(path_, error);  // not when a forked child ends
    }
    const std::string& Path() const { return files_; }

  private:
    std::string path_, files_;
    int lock_ = -1;
    pid_t owner_ = getpid();
};

}  // namespace

const std::string& File_TempDirPath() {
    static TempFolder folder;
    return folder.Path();
}
