#pragma once
// Family links of the whole file, read once in the order of the records: for searches that meet everybody,
// and many people many times. Where a link of a damaged file leads nowhere, there is nobody: 0.

#include <span>

#include "model/kin/family_links.h"

class FamilyGraph {
  public:
    explicit FamilyGraph(const FamilyFile& file);

    std::span<const ParentLink> ParentsOf(RecordNo individual) const {
        return std::span(parents_).subspan(people_[individual].parents,
                                           people_[individual + 1].parents - people_[individual].parents);
    }
    std::span<const RecordNo> MarriagesOf(RecordNo individual) const {
        return std::span(marriages_)
            .subspan(people_[individual].marriages,
                     people_[individual + 1].marriages - people_[individual].marriages);
    }
    struct Family {
        RecordNo husband = 0, wife = 0;
        std::span<const RecordNo> children;
    };
    // Of a marriage that some individual names.
    Family FamilyOf(RecordNo marriage) const {
        const FamilyRow* row = &families_[family_of_[marriage]];
        return {row->husband, row->wife,
                std::span(children_).subspan(row->children, row[1].children - row->children)};
    }

  private:
    bool ReadFamily(const FamilyFile& file, RecordNo marriage);

    // Where each list begins; it ends where the next one begins.
    struct PersonRow {
        std::uint32_t parents = 0, marriages = 0;
    };
    struct FamilyRow {
        RecordNo husband = 0, wife = 0;
        std::uint32_t children = 0;
    };
    std::vector<PersonRow> people_;
    std::vector<FamilyRow> families_;
    std::vector<std::uint32_t> family_of_;  // by marriage; 0 for none
    std::vector<ParentLink> parents_;
    std::vector<RecordNo> marriages_, children_;
};
