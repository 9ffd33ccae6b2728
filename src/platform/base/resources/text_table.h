#pragma once
// A file of numbered texts, kept as it was read and looked up without being parsed any further.

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class TextTable {
  public:
    // Reads a file of lines "number[ Name]<TAB>text[<TAB>more]". Lines without a number are passed over.
    // False when the file can't be read; the table is empty then.
    // With a mask, numbers are kept and looked up as number & mask.
    bool Load(const std::string& path, std::uint32_t mask = 0xFFFFFFFF);
    void SetContent(std::string content, std::uint32_t mask);

    // What follows the number, tabs and escapes included; nothing for a missing number.
    std::string_view Find(std::uint32_t number) const;
    // The same, cut at the first tab and with its escapes turned into characters.
    std::string Text(std::uint32_t number) const;

    struct Row {
        std::uint32_t number;
        std::string_view text;
    };
    const std::vector<Row>& Rows() const { return rows_; }

  private:
    std::shared_ptr<const std::string> content_;  // the rows point into it
    std::vector<Row> rows_;                       // by number
    std::uint32_t mask_ = 0xFFFFFFFF;
};

// The table resources/texts/<name>.
TextTable TextTable_Load(const std::string& name, std::uint32_t mask = 0xFFFFFFFF);
// All tables of a folder there as one.
TextTable TextTable_LoadFolder(const std::string& name, std::uint32_t mask);

// \n \r \t \\ and \xNN (a character by its number) become what they stand for.
std::string Text_Unescape(std::string_view text);
