// Fact labels of a damaged file. Each entry tells its number by itself, so it is found wherever it lies; new
// files number the standard facts alike, so a lost number still tells its name.
#include <algorithm>
#include <map>
#include <set>

#include "model/facts/default_labels.h"
#include "model/facts/fact_refs.h"
#include "model/facts/label_record.h"
#include "model/people/marriage.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "storage/file/streams.h"
#include "storage/records/ind_record.h"
#include "storage/records/line.h"

namespace {

constexpr FactNo last_custom = 3582;

bool IsCustom(FactNo fact) { return fact >= FactCustom && fact <= last_custom; }

class Rescue {
  public:
    explicit Rescue(const FamilyFile& file) : file_(file), usual_(FactLabel_GetDefaults(file)) {}

    std::vector<FactLabel> Run() {
        FindEntries();
        ReadTexts();
        NameLostTexts();
        AddStandardFacts();
        for (const FactNo fact : FactLabel_NumbersInUse(file_))
            if (!labels_.contains(fact))
                Add({.number = fact, .text = FactLabel_Unknown(fact), .may_rename = true});
        KeepLooseTexts();
        std::vector<FactLabel> all;
        for (const auto& [number, label] : labels_) all.push_back(label);
        return all;
    }

  private:
    void Add(const FactLabel& label) { labels_.insert_or_assign(label.number, label); }

    void FindEntries() {
        for (RecordNo n = 1; n < Aux_GetCount(file_); ++n) {
            if (Aux_IsFree(file_, n)) continue;
            const std::optional<FactLabel> label = FactLabel_FromEntry(Aux_Get(file_, n));
            if (!label) continue;
            // An earlier repair may have left entries behind.
            const bool listed =
                Aux_GetOwner(file_, n) == FactLabel_GetList(file_, Fact_IsOfMarriage(label->number));
            if (listed || !labels_.contains(label->number)) Add(*label);
        }
    }

    void ReadTexts() {
        for (auto& [number, label] : labels_) {
            label.text = Db_ReadDamaged([&] {
                const bool own = label.line && Aux_GetType(file_, label.line) == FACT_LABEL;
                return own ? Line_ReadPart(file_, label.line, FACT_LABEL) : std::u16string();
            });
            const bool own_name = label.may_rename || label.renamed;
            if (label.text.size() > FactLabelMaxLength || (!own_name && !FactLabel_IsLegible(label.text)))
                label.text.clear();
            std::ranges::replace_if(
                label.text, [](char16_t unit) { return !Line_MayHold(FACT_LABEL, unit); }, u' ');
            if (!label.text.empty()) lines_.insert(label.line);
        }
    }

    const FactLabel* Usual(FactNo fact) const {
        const auto found = std::ranges::find(usual_, fact, &FactLabel::number);
        return found == usual_.end() || (IsCustom(fact) && !IsNumberedAsUsual()) ? nullptr : &*found;
    }
    // A file that began with other standard facts gave them other numbers.
    bool IsNumberedAsUsual() const {
        int same = 0, other = 0;
        for (const FactLabel& usual : usual_) {
            const auto found = labels_.find(usual.number);
            if (found == labels_.end() || found->second.may_rename || found->second.text.empty()) continue;
            ++(found->second.text == usual.text ? same : other);
        }
        return same >= other;
    }

    void NameLostTexts() {
        for (auto& [number, label] : labels_) {
            if (!label.text.empty()) continue;
            const FactLabel* usual = label.renamed || label.may_rename ? nullptr : Usual(number);
            label.text = usual ? usual->text : FactLabel_Unknown(number);
        }
    }

    bool HasName(bool marriage, std::u16string_view text) const {
        return std::ranges::any_of(labels_, [&](const auto& entry) {
            return Fact_IsOfMarriage(entry.first) == marriage &&
                   Locale_StringCompare(entry.second.text, text, IgnoreCase) == 0;
        });
    }

    void AddStandardFacts() {
        for (const FactLabel& label : usual_)
            if (!labels_.contains(label.number) && Usual(label.number) &&
                !HasName(Fact_IsOfMarriage(label.number), label.text))
                Add(label);
    }

    // Names of the user's own whose numbers are lost. Which facts they belonged to only he can tell, so they
    // wait in the list for him to choose.
    void KeepLooseTexts() {
        constexpr int length_at = 4;  // 0 in all but a text's first record
        for (RecordNo n = 1; n < Aux_GetCount(file_); ++n) {
            if (Aux_GetType(file_, n) != FACT_LABEL || Aux_GetOwner(file_, n) || lines_.contains(n) ||
                n == file_.header.Get32(HdrFactLabels) || Load32(Aux_Get(file_, n) + length_at) == 0)
                continue;
            const std::u16string text = Db_ReadDamaged([&] { return Line_ReadPart(file_, n, FACT_LABEL); });
            if (text.empty() || text.size() > FactLabelMaxLength || HasName(false, text) ||
                HasName(true, text))
                continue;
            FactNo free = FactCustom;
            while (labels_.contains(free)) ++free;
            if (free < FactCustomMarriage - 1) Add({.number = free, .text = text, .may_rename = true});
        }
    }

    const FamilyFile& file_;
    const std::vector<FactLabel> usual_;
    std::map<FactNo, FactLabel> labels_;
    std::set<RecordNo> lines_;  // texts that belong to a label
};

}  // namespace

bool FactLabel_IsLegible(std::u16string_view text) {
    return std::ranges::all_of(text, [](char16_t unit) { return Line_MayHold(FACT_LABEL, unit); });
}

std::u16string FactLabel_Unknown(FactNo fact) { return u"Unknown" + ToUtf16(std::to_string(fact)); }

std::set<FactNo> FactLabel_NumbersInUse(const FamilyFile& file) {
    std::set<FactNo> numbers;
    const auto add = [&](RecordRef record) {
        for (const FactRef& ref : Db_ReadDamaged([&] { return FactRefs_Read(file, record); }))
            if (IsCustom(ref.fact) && Fact_IsOfMarriage(ref.fact) == record.marriage)
                numbers.insert(ref.fact);
    };
    for (RecordNo n = 1; n < Ind_GetTableSize(file); ++n)
        if (Ind_IsInUse(file, n)) add(IndRef(n));
    for (RecordNo n = 1; n < Aux_GetCount(file); ++n)
        if (Mrg_IsMrg(file, n)) add(MrgRef(n));
    return numbers;
}

std::vector<FactLabel> FactLabel_Rescue(const FamilyFile& file) { return Rescue(file).Run(); }

void FactLabel_NameAll(FamilyFile& file) {
    for (const FactNo fact : FactLabel_NumbersInUse(file))
        if (!FactLabel_Exists(file, fact))
            FactLabel_Add(file, Fact_IsOfMarriage(fact), FactLabel_Unknown(fact), fact, true);
}
