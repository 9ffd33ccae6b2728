#pragma once
// Family links for searches that go through the whole file and meet everyone many times: each record is read
// once.

#include <memory_resource>
#include <span>

#include "model/family_links.h"

class FamilyGraph {
  public:
    explicit FamilyGraph(const FamilyFile& file);
    FamilyGraph(const FamilyGraph&) = delete;

    struct Person {
        std::span<const ParentLink> parents;
        std::span<const RecordNo> marriages;
    };
    struct Family {
        RecordNo husband = 0, wife = 0;
        std::span<const RecordNo> children;
    };
    // They live as long as the graph.
    const Person& PersonOf(RecordNo individual);
    const Family& FamilyOf(RecordNo marriage);

  private:
    template <class T>
    std::span<const T> Keep(const std::vector<T>& list);

    const FamilyFile& file_;
    std::pmr::monotonic_buffer_resource memory_;
    std::vector<const Person*> people_;
    std::vector<const Family*> families_;
};
