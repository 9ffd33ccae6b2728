/*
 * Reads and changes settings files that others may change at the same time. Get answers from
 * values that Refresh reads again when the file looks different. Put and RemoveSection go through
 * Rewrite, which locks the folder, reads the file afresh, changes its text and writes it back.
 * Puts that couldn't be written stay in unwritten_, where Get sees them first and the next Rewrite
 * applies them again.
 */
#include "platform/base/settings/ini_file.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <set>

#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"

namespace {

std::string_view Trim(std::string_view text) {
    // The length is given because the blanks include a NUL, which would end a plain literal.
    constexpr std::string_view blanks(" \t\r\n\0", 5);
    const std::size_t first = text.find_first_not_of(blanks);
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

// Only ASCII letters change, so UTF-8 names keep their bytes and the locale plays no part.
std::string Lower(std::string_view text) {
    std::string lower(text);
    for (char& c : lower) {
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    }
    return lower;
}

bool SameName(std::string_view a, std::string_view b) { return a.size() == b.size() && Lower(a) == Lower(b); }

// "A\B" lies in "A", "AB" doesn't. A section shorter than top fails the first comparison, so the
// index behind it stays in range.
bool LiesIn(std::string_view section, std::string_view top) {
    return SameName(section.substr(0, top.size()), top) &&
           (section.size() == top.size() || section[top.size()] == '\\');
}

struct Line {
    enum Kind { Other, Section, Value } kind = Other;
    std::string_view name, value;
};

Line ReadLine(std::string_view text) {
    text = Trim(text);
    if (text.empty() || text[0] == ';' || text[0] == '#') return {};
    // Without a closing bracket the rest of the line is the name.
    if (text[0] == '[') return {Line::Section, Trim(text.substr(1, text.find(']') - 1)), {}};
    const std::size_t equals = text.find('=');
    if (equals == text.npos) return {};
    std::string_view value = Trim(text.substr(equals + 1));
    // Only one matching pair goes, so quotes inside it survive. The size check keeps a lone quote
    // from counting as both ends.
    if (value.size() > 1 && (value[0] == '"' || value[0] == '\'') && value.back() == value[0]) {
        value = value.substr(1, value.size() - 2);
    }
    return {Line::Value, Trim(text.substr(0, equals)), value};
}

// Calls each(start, end, line) for every line; end stands behind the line break.
template <class Each>
void ForLines(std::string_view text, Each each) {
    for (std::size_t start = text.starts_with("\xEF\xBB\xBF") ? 3 : 0; start < text.size();) {
        // A last line without a break ends at the end of the text: for "a=1" this is min(npos, 2)
        // + 1 = 3.
        const std::size_t end = std::min(text.find('\n', start), text.size() - 1) + 1;
        each(start, end, ReadLine(text.substr(start, end - start)));
        start = end;
    }
}

std::string Quoted(std::string_view value) {
    std::string text(value);
    std::replace_if(
        text.begin(), text.end(), [](char c) { return c == '\n' || c == '\r' || c == '\0'; }, ' ');
    // Quotes are added where ReadLine would otherwise strip something: blanks at the ends, or
    // quotes that belong to the value.
    const bool needed = Trim(text).size() != text.size() || text.starts_with('"') || text.starts_with('\'');
    return needed ? '"' + text + '"' : text;
}

bool GoodName(std::string_view name, std::string_view forbidden) {
    return Trim(name).size() == name.size() && name.find_first_of(forbidden) == name.npos &&
           name.find_first_of(std::string_view("\r\n\0", 3)) == name.npos;
}

// Replaces the key's first line in the section. A missing key goes behind the section's last
// value, a missing section to the end of the text. In "[a]\nx=1\n; note\n", a new y is inserted at
// 8, behind x and before the comment.
void SetLine(std::string& text, std::string_view section, std::string_view key, const std::string& line) {
    bool inside = false, found = false;
    std::size_t from = text.npos, to = 0;  // the line to replace; or where the section's last one ends
    // The walk only notes positions; the text is changed afterwards, since the lines point into
    // it.
    ForLines(text, [&](std::size_t start, std::size_t end, const Line& old) {
        if (found) return;
        if (old.kind == Line::Section) {
            inside = SameName(old.name, section);
            if (inside) from = to = end;
        } else if (inside && old.kind == Line::Value) {
            found = SameName(old.name, key);
            from = found ? start : end;
            to = end;
        }
    });
    const std::string_view line_end = text.find("\r\n") != text.npos ? "\r\n" : "\n";
    std::string fresh = line + std::string(line_end);
    if (from == text.npos) {
        if (!text.empty() && text.back() != '\n') text += line_end;
        if (!text.empty()) text += line_end;
        text += '[' + std::string(section) + ']' + std::string(line_end) + fresh;
        return;
    }
    // An insertion behind a last line without a break needs one first, or both would run together.
    if (from == to && from > 0 && text[from - 1] != '\n') fresh = std::string(line_end) + fresh;
    text.replace(from, to - from, fresh);
}

// Keeps the other runs of the program out while one changes a file in the folder.
class FolderLock {
  public:
    // Tries 200 times, 10 ms apart, then goes on without the lock after about two seconds.
    // O_CLOEXEC keeps a program started meanwhile from holding the lock on.
    explicit FolderLock(const std::string& folder)
        : handle_(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {
        // A run that hangs must not hang the others.
        for (int tries = 0; handle_ >= 0 && flock(handle_, LOCK_EX | LOCK_NB) != 0 && tries < 200; ++tries) {
            usleep(10000);
        }
    }
    ~FolderLock() {
        if (handle_ >= 0) close(handle_);
    }
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

  private:
    int handle_;
};

std::set<IniFile*>& UnwrittenFiles() {
    // Never destroyed, so that an IniFile destroyed at exit can still take itself out.
    static std::set<IniFile*>& files = *new std::set<IniFile*>;
    return files;
}

}  // namespace

void IniFile::Refresh() {
    // The state is taken before the text is read: a change in between leaves an older stamp, and
    // the next call reads again. A missing file has an empty stamp.
    struct stat now {};
    std::string stamp;
    if (stat(path_.c_str(), &now) == 0) {
        stamp = std::to_string(now.st_ino) + ' ' + std::to_string(now.st_size) + ' ' +
                std::to_string(now.st_mtim.tv_sec) + ' ' + std::to_string(now.st_mtim.tv_nsec);
    }
    if (stamp == stamp_) return;
    const std::optional<std::string> text = File_ReadAll(path_);
    if (!text && !stamp.empty()) return;  // the next call tries again
    stamp_ = stamp;
    values_.clear();
    std::string section;
    ForLines(text.value_or(""), [&](std::size_t, std::size_t, const Line& line) {
        // Values above the first section get a name without '\n', which no Get asks for.
        if (line.kind == Line::Section) section = Lower(line.name) + '\n';
        // emplace keeps the first of several equal keys, the same one that SetLine replaces.
        if (line.kind == Line::Value) values_.emplace(section + Lower(line.name), line.value);
    });
}

std::optional<std::string> IniFile::Get(std::string_view section, std::string_view key) {
    const std::string name = Lower(section) + '\n' + Lower(key);
    // Read back through ReadLine, so the value looks as it will when it comes from the file.
    if (const auto kept = unwritten_.find(name); kept != unwritten_.end())
        return std::string(ReadLine(kept->second.line).value);
    Refresh();
    const auto found = values_.find(name);
    if (found == values_.end()) return std::nullopt;
    return found->second;
}

bool IniFile::Rewrite(const std::function<void(std::string& text)>& change) {
    // Locked before reading, so that a change by another run isn't overwritten with older text.
    FolderLock lock(File_Split(path_).folder);
    const std::optional<std::string> old = File_ReadAll(path_);
    // What is there but can't be read is not replaced.
    if (!old && File_Exists(path_)) return NoteWritten(false);
    std::string text = old.value_or("");
    // Earlier puts come before the new change, so a removal also catches what they add.
    for (const auto& [name, value] : unwritten_) SetLine(text, value.section, value.key, value.line);
    if (change) change(text);
    stamp_.clear();  // two quick changes may leave a file that looks like the one that was read
    // Settings that can't be kept stop nobody's work.
    const bool written = text == old.value_or("") || Error_Try([&] {
                             SafeFile file(path_);
                             file.Write(text);
                             file.Commit();
                         });
    return NoteWritten(written);
}

// Keeps the set of unwritten files in step: this object is in it exactly while unwritten_ holds
// something.
bool IniFile::NoteWritten(bool written) {
    if (written) unwritten_.clear();
    unwritten_.empty() ? UnwrittenFiles().erase(this) : UnwrittenFiles().insert(this).second;
    return written;
}

IniFile::~IniFile() { UnwrittenFiles().erase(this); }

bool IniFile::AreWritten() {
    // Loops over a copy, because Rewrite takes files out of the set.
    for (IniFile* file : std::set(UnwrittenFiles())) file->Rewrite();
    return UnwrittenFiles().empty();
}

bool IniFile::Put(std::string_view section, std::string_view key, std::string_view value) {
    // Refuses names that ReadLine would take for something else, such as a key that begins like a
    // comment. Nothing is remembered then.
    if (!GoodName(section, "]") || !GoodName(key, "=") || key.empty() ||
        std::string_view("[;#").find(key[0]) != key.npos) {
        return false;
    }
    // Stored before writing, so a failure loses nothing. Names that differ only in case share an
    // entry, and the last put wins.
    unwritten_[Lower(section) + '\n' + Lower(key)] = {std::string(section), std::string(key),
                                                      std::string(key) + '=' + Quoted(value)};
    return Rewrite();
}

bool IniFile::RemoveSection(std::string_view section) {
    bool removed = false;
    // Otherwise, if writing fails, a later attempt would put these values back into the section.
    std::erase_if(unwritten_, [&](const auto& entry) { return LiesIn(entry.second.section, section); });
    const bool written = Rewrite([&](std::string& text) {
        std::string kept;
        bool inside = false;
        ForLines(text, [&](std::size_t start, std::size_t end, const Line& line) {
            if (line.kind == Line::Section) {
                inside = LiesIn(line.name, section);
                removed = removed || inside;
            }
            // Comments below a removed header go with it; what stands before the first section
            // stays.
            if (!inside) kept.append(text, start, end - start);
        });
        text = kept;
    });
    return written && removed;
}
