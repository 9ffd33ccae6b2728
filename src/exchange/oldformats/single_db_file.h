#pragma once
// Finds the records of a single-file database. They lie in blocks, each of which holds one type.

#include <array>
#include <functional>
#include <vector>

#include "exchange/oldformats/record_file.h"

inline constexpr std::size_t SingleDbHeaderSize = 1536;

class SingleDbFile {
  public:
    enum Type {
        Person = 2,
        Family,
        NoteBlock,
        ChildLink,
        CitationRecord,
        Source,
        Repository,
        TypeCount = 11
    };
    explicit SingleDbFile(const std::string& path);

    const FileRecord& header() const { return header_; }
    FileRecord Read(Type type, std::uint32_t number) const;  // from 1
    std::u16string String(std::uint32_t offset) const;       // empty for 0
    // Calls back with each record of a chain, whose next number stands at `next_at`. It ends at 0; with
    // `may_close` also where it comes back to the first.
    void ForEachInChain(Type type, std::uint32_t first, std::size_t next_at, bool may_close,
                        const std::function<void(const FileRecord&)>& each) const;

  private:
    const RecordFile file_;
    const FileRecord header_;
    std::array<std::vector<std::uint64_t>, TypeCount> blocks_;  // where those of each type begin
};
