#pragma once
// One walk over all texts of a tree, for the two reports that look for bad words.

#include <functional>
#include <string>
#include <unordered_map>

#include "model/people/record_ref.h"
#include "rpx/clean/bogon_rules.h"
#include "storage/records/field_code.h"

// A text with bad words in it.
struct BadText {
    FIELDCODE field = FIELDCODE_NONE;  // that holds it
    FIELDCODE fact = FIELDCODE_NONE;   // the fact that it is a part of; else the field again
    std::u16string_view text;
    std::string words;
};
using BadTextFound = std::function<void(const BadText&)>;

class BadTextFinder {
  public:
    BadTextFinder(const BogonRules& rules, const FamilyFile& file) : rules_(rules), file_(file) {}

    // The parts of a record; each report has its own order of them.
    void InName(RecordNo individual, FIELDCODE field, const BadTextFound& found) const;
    void InFacts(RecordRef record, const BadTextFound& found);  // captions, texts, citations
    void InFields(RecordRef record, const BadTextFound& found) const;
    void InRest(RecordRef record, const BadTextFound& found) const;  // other citations, note, scrapbook

    void InSources(const std::function<void(const std::u16string& title, const BadText&)>& found) const;
    // The file's own labels and titles, each with the name of its setting.
    void InPreferences(const std::function<void(const std::string& key, const BadText&)>& found) const;

  private:
    void Search(FIELDCODE field, FIELDCODE fact, std::u16string_view text, const BadTextFound& found) const;
    std::u16string Citations(RecordRef record, FIELDCODE field, int occurrence) const;

    const BogonRules& rules_;
    const FamilyFile& file_;
    std::unordered_map<FIELDCODE, bool> caption_is_bad_;
};

std::string Bogon_FieldName(FIELDCODE field);  // "IND_LINE_0"; "unknown" for one without a name
