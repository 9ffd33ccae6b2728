#pragma once
// A text file of [sections] with key=value lines. People edit it by hand and several runs of the program
// write it: lines that aren't ours, comments and order stay, and each Put changes its one line in the file as
// it stands at that moment.

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

class IniFile {
  public:
    explicit IniFile(std::string path) : path_(std::move(path)) {}
    ~IniFile();

    // The value without surrounding blanks and quotes; nothing when the key is missing. Sees what others
    // wrote.
    std::optional<std::string> Get(std::string_view section, std::string_view key);
    // False when the file can't be written; it is unharmed then, and the value holds as long as this object.
    // The next call tries again. Line breaks and NULs in a value become blanks.
    bool Put(std::string_view section, std::string_view key, std::string_view value);
    // Removes the section and those below it ("name\..."); true when there was one.
    bool RemoveSection(std::string_view section);

    // Of all files: has each got what was put into it? Tries again where it hasn't.
    static bool AreWritten();

  private:
    struct Value {
        std::string section, key, line;
    };
    void Refresh();
    bool NoteWritten(bool written);
    bool Rewrite(const std::function<void(std::string& text)>& change = {});

    std::string path_;
    std::string stamp_;  // tells whether the file has changed since it was read
    std::unordered_map<std::string, std::string> values_;  // by "section\nkey" in lower case
    std::map<std::string, Value> unwritten_;               // by the same
};
