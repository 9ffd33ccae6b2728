/*
 * Takes paths apart and builds them, makes temporary files, and finds, removes or walks files by
 * pattern. File_Split and File_Build are the base: the functions that change a name or extension
 * split the path, change a part and build it again. Pattern folds case once for the pattern and
 * once for each name, and serves File_RemoveFiles, File_FindFirst and File_Walk. These differ in
 * what they pass over: the first leaves folders alone, the second finds them too, the third goes
 * down into them.
 */
#include <fcntl.h>
#include <unicode/uchar.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <random>
#include <ranges>

#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"

namespace {

std::u16string Folded(std::string_view name) {
    std::u16string text = ToUtf16(name);
    // Folds unit by unit, so the length stays the same and '?' stands for one UTF-16 unit.
    for (char16_t& unit : text) unit = static_cast<char16_t>(u_foldCase(unit, U_FOLD_CASE_DEFAULT));
    return text;
}

class Pattern {
  public:
    // Taken literally, "*.*" would ask for a dot and miss names without one.
    explicit Pattern(std::string_view pattern) : pattern_(pattern == "*.*" ? u"*" : Folded(pattern)) {}

    // A star first stands for nothing and grows when the rest doesn't fit. "*ab" against "aab":
    // the first a fits, then b meets a; the star takes one character, matching starts again at the
    // second a, and "ab" fits.
    bool Matches(std::string_view file_name) const {
        std::u16string name = Folded(file_name);
        // After a mismatch only the last star takes one more character, so the time stays length x length.
        std::size_t at = 0, in = 0, star = std::u16string::npos, star_at = 0;
        while (at < name.size()) {
            // Asked before the plain comparison, so a star in the pattern stays a wildcard even
            // when the name has a star there.
            if (in < pattern_.size() && pattern_[in] == u'*') {
                star = in++;
                star_at = at;
            } else if (in < pattern_.size() && (pattern_[in] == u'?' || pattern_[in] == name[at])) {
                ++in, ++at;
            } else if (star != std::u16string::npos) {
                in = star + 1;
                at = ++star_at;
            } else {
                return false;
            }
        }
        // The name is used up, so whatever remains of the pattern may only be stars, which can
        // stand for nothing.
        return pattern_.find_first_not_of(u'*', in) == std::u16string::npos;
    }

  private:
    std::u16string pattern_;
};

std::string_view WithoutDot(std::string_view extension) {
    return extension.starts_with('.') ? extension.substr(1) : extension;
}

}  // namespace

FileName File_Split(const std::string& path) {
    std::size_t name = path.rfind('/') + 1;  // npos + 1 is 0
    std::size_t dot = path.rfind('.');
    // A dot counts only inside the last part, with something on both sides. "/a/b.txt" gives "b"
    // and "txt"; ".profile", "b." and the folder dot in "a.b/c" give no extension. The dot then
    // stays in the name, so File_Build restores the same path.
    bool has_extension = dot != std::string::npos && dot > name && dot + 1 < path.size();
    if (!has_extension) dot = path.size();
    return {path.substr(0, name), path.substr(name, dot - name), has_extension ? path.substr(dot + 1) : ""};
}

std::string File_Build(const FileName& parts) {
    std::string path = parts.folder;
    if (!path.empty() && path.back() != '/') path += '/';
    path += parts.name;
    if (!parts.extension.empty()) path.append(".").append(WithoutDot(parts.extension));
    return path;
}

std::string File_FreeName(const std::string& path) {
    FileName parts = File_Split(path);
    // Each try starts from the first name, so "b.txt" leads to "b 2.txt" and then "b 3.txt", not
    // "b 2 3.txt". No file is made here.
    const std::string name = parts.name;
    std::string free = path;
    for (int n = 2; File_Exists(free); ++n) {
        parts.name = name + " " + std::to_string(n);
        free = File_Build(parts);
    }
    return free;
}

std::string File_SetExt(const std::string& path, std::string_view extension) {
    FileName parts = File_Split(path);
    if (parts.name.empty()) Error(ErrorBadFileName);
    // An empty extension takes away the old one, dot included, because File_Build then adds none.
    parts.extension = WithoutDot(extension);
    return File_Build(parts);
}

bool File_CheckExt(const std::string& path, std::string_view extension) {
    return Folded(File_Split(path).extension) == Folded(WithoutDot(extension));
}

std::string File_ModulePath() {
    std::error_code error;
    std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe", error);
    return error ? "./" : program.parent_path().string() + "/";
}

std::u16string File_Title(const std::string& path) {
    // Without a slash rfind gives npos, and npos + 1 is 0, the whole path. The cut to 256 comes
    // after the conversion and so counts UTF-16 units.
    return ToUtf16(std::string_view(path).substr(path.rfind('/') + 1)).substr(0, 256);
}

std::string File_TempFile(std::string_view name) { return File_TempDirPath() + std::string(name); }

std::string File_GetTempFileName(std::string_view prefix) {
    // Unlike File_GetTempFileNameIn, which answers with an empty path, this raises an error, so
    // callers needn't test the result.
    std::string path = File_GetTempFileNameIn(File_TempDirPath(), prefix);
    if (path.empty()) Error(ErrorCantReplace);
    return path;
}

std::string File_GetTempFileNameIn(const std::string& folder, std::string_view prefix) {
    static std::mt19937_64 random(std::random_device{}());
    // Not mkstemp: it makes files that only their owner may read, and many a copy takes its target's place.
    for (int tries = 0; tries < 100; ++tries) {
        // Eight hex digits and the end mark.
        char number[9];
        std::snprintf(number, sizeof number, "%08x", static_cast<unsigned>(random()));
        std::string path = File_Build({folder, std::string(prefix) + number, "TMP"});
        // O_EXCL makes looking and creating one step: if the name is taken, open fails with EEXIST
        // and another number is tried. The empty file stays behind and keeps the name taken.
        int handle = open(path.c_str(), O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, 0666);
        if (handle >= 0) {
            close(handle);
            return path;
        }
        // Another number wouldn't help against other errors, such as a missing folder or missing
        // rights.
        if (errno != EEXIST) break;
    }
    DBErrorDosSet(errno);
    return {};
}

void File_RemoveTempFile(const std::string& path) { File_Delete(path); }

int File_RemoveFiles(const std::string& folder, std::string_view pattern) {
    if (pattern.empty()) return 0;
    int removed = 0;
    Pattern names(pattern);
    std::vector<std::string> found;  // a folder may skip names when it changes under the walk
    std::error_code error;
    for (std::filesystem::directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error))
        if (!entry->is_directory(error) && names.Matches(entry->path().filename().string()))
            found.push_back(entry->path().string());
    // File_Delete gives true or false, so the sum counts just the files that went. Those held or
    // set read-only stay.
    for (const std::string& path : found) removed += File_Delete(path);
    return removed;
}

FindResult File_FindFirst(const std::string& folder, std::string_view pattern, std::string& found) {
    found.clear();
    Pattern names(pattern);
    std::error_code error;
    for (std::filesystem::directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        std::string path = entry->path().string();
        // The folder's own order is arbitrary, so all entries are looked at and the smallest path
        // is kept.
        if (names.Matches(entry->path().filename().string()) && (found.empty() || path < found)) found = path;
    }
    // A folder that doesn't exist counts as one without a match, not as a failure.
    if (error == std::errc::no_such_file_or_directory) return FindResult::NotFound;
    if (error) return DBErrorDosSet(error.value()), FindResult::Failed;
    return found.empty() ? FindResult::NotFound : FindResult::Found;
}

namespace {

// They hold nobody's files, and some have no end.
bool IsSystemFolder(const std::filesystem::path& folder) {
    // Compares the whole path, so a folder such as /home/dev is still walked.
    return folder == "/proc" || folder == "/sys" || folder == "/dev" || folder == "/run";
}

bool MatchesAny(const std::vector<Pattern>& patterns, const std::string& name) {
    return std::ranges::any_of(patterns, [&](const Pattern& pattern) { return pattern.Matches(name); });
}

// What can't be read is passed over. False when the walk was stopped.
bool Walk(const std::filesystem::path& folder, const std::vector<Pattern>& names, const WalkStep& each,
          const WalkStep& in_folder) {
    using std::filesystem::file_type;
    // Inner folders wait until this one is read to its end. Its files thus come first, and the
    // folder is closed before the walk goes deeper, so deep trees don't hold one open at each
    // level.
    std::vector<std::filesystem::path> below;
    std::error_code error;
    for (std::filesystem::directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        std::error_code unreadable;
        // Looks at the entry itself. A link is neither a folder nor a regular file here, so it is
        // passed over and can't lead the walk in a circle.
        const file_type type = entry->symlink_status(unreadable).type();
        if (type == file_type::directory && !IsSystemFolder(entry->path())) below.push_back(entry->path());
        if (type == file_type::regular && MatchesAny(names, entry->path().filename().string()) &&
            !each(entry->path().string()))
            return false;
    }
    // After each inner folder `in_folder` hears of this one again. With b and c inside a, it gets
    // a at the start, after b and after c. A false from below ends all levels.
    for (const std::filesystem::path& inner : below)
        if (!Walk(inner, names, each, in_folder) || (in_folder && !in_folder(folder.string()))) return false;
    return true;
}

}  // namespace

void File_Walk(const std::string& folder, std::string_view pattern, const WalkStep& each,
               const WalkStep& in_folder) {
    std::error_code error;
    if (!std::filesystem::is_directory(folder, error) || (in_folder && !in_folder(folder))) return;
    std::vector<Pattern> names;
    // "*.txt;*.doc" gives two patterns. A file that fits both is still reported once.
    for (const auto one : std::views::split(pattern, ';'))
        names.emplace_back(std::string_view(one.begin(), one.end()));
    Walk(folder, names, each, in_folder);
}
