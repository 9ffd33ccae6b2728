#pragma once
// Makes both orders of individuals anew, with the tabs, by sorting everybody at once. For name_index.cpp.

#include <string>
#include <vector>

#include "storage/indexes/name_index.h"

class IndexBuilder {
  public:
    explicit IndexBuilder(FamilyFile& file);
    void Add(RecordNo individual);  // in any order, each once; it doesn't touch the trees
    void Build();

  private:
    // An entry with what it sorts by. It is kept small: there is one for every name in the file.
    struct Listed {
        IndEntry entry;
        std::uint32_t birth;
        std::uint32_t text_at, text_size;  // in texts_
        std::uint32_t by_name = 0;         // its position in that order
    };
    std::u16string_view TextOf(const Listed& listed) const {
        return {&texts_[listed.text_at], listed.text_size};
    }
    void BuildTree(IndOrder order);
    void SetTabs();

    FamilyFile& file_;
    std::vector<Listed> all_;
    std::u16string texts_;
};
