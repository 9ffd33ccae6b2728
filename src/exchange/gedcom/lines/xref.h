#pragma once
// The ids of a GEDCOM file and the records they stand for. A record may be referred to before it is defined.

#include <string_view>
#include <unordered_map>
#include <vector>

#include "storage/types.h"

enum class GedXrefKind { Individual, Family, Source };

// Points at nothing on purpose: "I know that there was a father."
inline constexpr std::string_view GedVoid = "VOID";

struct GedXref {
    std::string_view id;  // lives in the file's content
    GedXrefKind kind = GedXrefKind::Individual;
    RecordNo record = 0;   // what the importer made for it
    int line = 0;          // where it is defined, else where it is first referred to
    bool defined = false;  // else it was only referred to
    bool read = false;     // a second record with this id is another one
};

// Ids that follow each other in a file, as I41 and I42, lie side by side in memory.
struct GedIdHash {
    std::size_t operator()(std::string_view id) const {
        std::size_t hash = 0;
        for (const char c : id) hash = hash * 31 + static_cast<unsigned char>(c);
        return hash;
    }
};

class GedXrefs {
  public:
    // An id may stand for one record of each kind. Empty ids are ignored.
    void Add(std::string_view id, GedXrefKind kind, int line, bool defined);
    GedXref* Find(std::string_view id, GedXrefKind kind);
    RecordNo Record(std::string_view id, GedXrefKind kind);  // 0 for an unknown id

    // In the order of the id's bytes, as records are made.
    std::vector<GedXref*> Sorted();
    std::vector<const GedXref*> Undefined() const;  // in no order
    std::size_t Count(GedXrefKind kind) const;

  private:
    static constexpr std::size_t kinds = 3;
    std::unordered_map<std::string_view, GedXref, GedIdHash> entries_[kinds];
};
