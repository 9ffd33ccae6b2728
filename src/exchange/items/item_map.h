#pragma once
// "Items to Include": the kinds of data that go from one form into another, and the field that each goes to.
// Every exchange derives its own; items_dialog.h lets the user change it.

#include <string>
#include <string_view>
#include <vector>

#include "storage/family_file.h"
#include "storage/records/field_code.h"

class ItemMap {
  public:
    virtual ~ItemMap() = default;

    struct Item {
        int source;        // what the exchange knows it by: a tag, a field
        FIELDCODE target;  // 0: it is left out
    };
    static constexpr FIELDCODE NewFact = -1;  // as target: a fact of the item's own name, still to be made

    const std::vector<Item>& All() const { return items_; }
    void SetTarget(std::size_t item, FIELDCODE target) { items_[item].target = target; }
    // Where the item could go without meeting another.
    std::vector<FIELDCODE> FreeTargets(std::size_t item) const;

    struct Words {
        int title, sources, targets;  // numbers of texts
        int help, field_help;  // topics, the second for the dialog that changes one item
    };
    virtual Words GetWords() const = 0;
    virtual std::u16string CodeOf(std::size_t) const { return {}; }  // a short word before the name
    virtual std::u16string NameOf(std::size_t item) const = 0;
    virtual std::u16string TargetName(std::size_t item, FIELDCODE target) const = 0;
    virtual bool IsFixed(std::size_t) const { return false; }  // it can neither be changed nor left out

    virtual bool MakesFacts() const { return false; }
    virtual bool CanBeFact(std::size_t) const { return false; }
    // The fact of that name, made when there is none. 0 when it can't take the item.
    virtual FIELDCODE FactNamed(std::size_t, std::u16string_view) { return FIELDCODE_NONE; }

  protected:
    virtual std::vector<FIELDCODE> Targets(std::size_t item) const = 0;  // taken or not
    // The file's facts by their names, without birth, death and the ways in which a marriage begins.
    static std::vector<FIELDCODE> FurtherFacts(const FamilyFile& file, bool marriage);

    std::vector<Item> items_;
};
