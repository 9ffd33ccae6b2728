/*
 * Builds the list of fact labels in a fixed order: kinds and statuses of marriages, the user's
 * names from older files, the standard facts, and last the facts known by tag. The order matters,
 * because AddText passes over a number that is there already and AddTag adopts a label that has
 * the right name. Names are compared without regard to case, and individuals and marriages each
 * have names of their own.
 */
#include "model/facts/default_labels.h"

#include <algorithm>
#include <iterator>

#include "model/fields/field_values.h"
#include "model/fields/fields.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "storage/file/preferences.h"
#include "texts/model.h"

namespace {

// The facts that exchange files know, by tag. A fact that has a number already keeps it.
constexpr int individual_tags[] = {5,   213, 16, 60,  15, 65,  17,  69,  18, 214, 20, 215, 19, 216,
                                   23,  80,  25, 81,  27, 89,  31,  91,  35, 97,  36, 98,  40, 103,
                                   211, 105, 44, 107, 51, 161, 212, 116, 52, 122, 53, 130};
constexpr int marriage_tags[] = {12, 217, 48, 49, 54, 76, 73, 74, 75, 77, 113, 218};
// Ordinances of one church, and the number of one country's social insurance.
constexpr int foreign_tags[] = {15, 36, 53, 215, 161, 113, 116};

class List {
  public:
    // The pointer holds only until the next label is added, since the vector may move.
    FactLabel* Find(bool marriage, std::u16string_view name) {
        const auto found = std::ranges::find_if(labels, [&](const FactLabel& label) {
            return Fact_IsOfMarriage(label.number) == marriage &&
                   Locale_StringCompare(label.text, name, IgnoreCase) == 0;
        });
        return found == labels.end() ? nullptr : &*found;
    }
    void AddText(int text, FactNo number, bool may_rename) {
        // So a name of the user's wins: if AddOwn has given fact 2 a label, the standard text for
        // 2 is not added.
        if (std::ranges::find(labels, number, &FactLabel::number) != labels.end()) return;
        const std::u16string name = String_Load(static_cast<std::uint32_t>(text));
        // The user may have given that name to another fact.
        Add(number, Unique(name, [&](const auto& n) { return Find(Fact_IsOfMarriage(number), n); }),
            may_rename);
    }
    // The user's own name for a fact. It can't be that of another fact or of a fixed field.
    void AddOwn(const std::u16string& text, FactNo number) {
        if (text.empty()) return;
        const auto taken = [&](const std::u16string& name) {
            return Find(Fact_IsOfMarriage(number), name) || Field_CodeByName(name, Caption::Name) ||
                   Field_CodeByName(name, Caption::Label);
        };
        Add(number, Unique(text, taken), true);
    }
    // Texts lie as far apart as the tags: tag 16 is 11 behind the first tag, 5, so its text is
    // FirstTagFact + 11. A label with that name keeps its number but can no longer be renamed;
    // otherwise the next custom number is taken. The order of the tag tables therefore decides the
    // numbers.
    void AddTag(int tag, bool marriage, bool is_foreign) {
        const std::u16string name =
            String_Load(static_cast<std::uint32_t>(Text::FirstTagFact + tag - individual_tags[0]));
        FactLabel* label = Find(marriage, name);
        if (!label) label = Add(next_custom_[marriage]++, name, false);
        label->may_rename = false;
        label->foreign = is_foreign;
        label->listed = !is_foreign;
    }

    std::vector<FactLabel> labels;

  private:
    FactLabel* Add(FactNo number, const std::u16string& text, bool may_rename) {
        labels.push_back({.number = number, .text = text, .may_rename = may_rename});
        return &labels.back();
    }
    // A name that is taken gets the next number, and room for it.
    template <class Taken>
    std::u16string Unique(const std::u16string& text, Taken taken) {
        // The suffix counter runs on through the whole list: the first clash gives "(2)", and a
        // clash of quite another name after it "(3)".
        std::u16string name = text.substr(0, FactLabelMaxLength);
        while (taken(name)) {
            const std::u16string suffix = u" (" + ToUtf16(std::to_string(next_suffix_++)) + u")";
            name = text.substr(0, FactLabelMaxLength - suffix.size()) + suffix;
        }
        return name;
    }

    int next_suffix_ = 2;
    // Indexed by `marriage`: individuals count from 2048, marriages from 3072.
    FactNo next_custom_[2] = {FactCustom, FactCustomMarriage};
};

}  // namespace

std::vector<FactLabel> FactLabel_GetDefaults(const FamilyFile& file) {
    List list;
    // Kinds begin at 1, so the first gets number 4097; statuses begin at 0, with number 4112.
    for (int kind = 1; kind <= FldValue_Last(ValueTable::MarriageKind); ++kind)
        list.AddText(Text::FirstMarriageKind + kind - 1, FactMarriageKind + kind, false);
    for (int status = 0; status <= FldValue_Last(ValueTable::MarriageStatus); ++status)
        list.AddText(Text::FirstMarriageStatus + status, FactMarriageStatus + status, false);
    // Slots 0 to 12 name the facts 2 to 14, as birth and death have no slot. Slot 13 belongs to
    // the marriage's third fact, number 18.
    for (int slot = 0; slot < 13; ++slot) list.AddOwn(DBPrefsGetLabelSlot(file, slot), slot + 2);
    list.AddOwn(DBPrefsGetLabelSlot(file, 13), FactMarriage0 + 2);

    // Birth and death, 0 and 1, can't be renamed.
    for (int fact = 0; fact <= 14; ++fact) list.AddText(Text::IndividualFact + fact, fact, fact > 1);
    list.AddText(Text::SealingToSpouse, FactMarriage0 + 2, true);
    list.AddText(Text::IndividualFact + FactName, FactName, false);
    const auto is_foreign = [&](int tag) {
        return !Db_IsDefaultLocale(file) && std::ranges::find(foreign_tags, tag) != std::end(foreign_tags);
    };
    for (const int tag : individual_tags) list.AddTag(tag, false, is_foreign(tag));
    for (const int tag : marriage_tags) list.AddTag(tag, true, is_foreign(tag));
    // The move is needed because returning a member of a local object would copy it.
    return std::move(list.labels);
}
