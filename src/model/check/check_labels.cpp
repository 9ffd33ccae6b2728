// The tests of the fact labels.
#include "model/check/check_model.h"
#include "model/facts/label_record.h"
#include "platform/base/errors/error.h"
#include "storage/records/line.h"

namespace {

constexpr std::uint32_t fewest_labels = 20;
constexpr FactNo unnumbered = FactNone;

struct ListCheck {
    CheckContext& context;
    int base;
    std::u16string kind;
    bool marriage;
    std::vector<FactLabel> good = {};
    bool sound = true;

    void Report(int offset, std::u16string_view message, FactNo number = unnumbered) {
        Check_LogError(context, base + offset, message, {kind, static_cast<long long>(number)});
        sound = false;
    }

    void Entry(const LabelEntryBytes& entry) {
        FactLabel label;
        label.number = Load16(entry.data() + EntNumber);
        label.line = Load32(entry.data() + EntLine);
        label.may_rename = Load32(entry.data() + EntMayRename) != 0;
        label.renamed = Load32(entry.data() + EntRenamed) != 0;
        label.foreign = Load32(entry.data() + EntForeign) != 0;
        label.listed = Load32(entry.data() + EntListed) != 0;
        if (!label.line) {
            Report(6, u"NULL %s fact line (%lu)", label.number);
        } else if (!Chain_Check(context, label.line, FACT_LABEL, base, 2) ||
                   !Line_Check(context, label.line, FACT_LABEL, 1, base)) {
            Report(7, u"Zero length %s fact label (%lu)", label.number);
        } else {
            label.text = Line_ReadPart(context.file, label.line, FACT_LABEL);
            if (label.text.empty()) Report(8, u"Zero length %s fact label (%lu)", label.number);
        }
        if (label.text.size() > FactLabelMaxLength) {
            Report(9, u"%s fact label too long (%lu)", label.number);
            label.text.resize(FactLabelMaxLength);
        }
        if (label.text.empty()) label.text = u"Unknown" + ToUtf16(std::to_string(label.number));
        if (Fact_IsOfMarriage(label.number) == marriage) good.push_back(label);
    }

    void List(RecordNo list, std::uint32_t count) {
        const std::uint32_t size = AltChain_GetSize(context.file, list);
        if (size <= 1) return Report(3, u"Empty list of %s labels");
        if (size % LabelEntrySize) Report(4, u"List of %s labels has invalid structure");
        // Beyond the count too, up to the end mark: the count may be what is damaged.
        for (std::uint32_t slot = 0; slot < size / LabelEntrySize; ++slot) {
            LabelEntryBytes entry;
            AltChain_Read(context.file, list, slot * LabelEntrySize, entry);
            const bool is_end = Load16(entry.data() + EntNumber) == FactNone ||
                                Load32(entry.data() + EntCode) == 0 ||
                                Load16(entry.data() + EntTag) != LabelEntryTag;
            if (is_end && slot >= count) return;
            if (is_end) Report(5, u"Null terminator in %s facts label");
            if (slot == count) Report(10, u"No Null terminator in %s facts label");
            if (!is_end) Entry(entry);
        }
        Report(10, u"No Null terminator in %s facts label");
    }
};

}  // namespace

void FactLabel_Check(CheckContext& context) {
    const FamilyFile& file = context.file;
    ListCheck individuals{context, 20000, u"Individual", false}, marriages{context, 20020, u"Marriage", true};
    bool readable = Check_Subject(context, CheckSubject::File, 0, [&] {
        if (!Aux_CheckRef(context, file.header.Get32(HdrFactLabels), FACT_LABEL, 20000)) {
            individuals.sound = false;
            return;
        }
        for (ListCheck* check : {&individuals, &marriages}) {
            const std::uint8_t* record = Aux_Get(file, file.header.Get32(HdrFactLabels));
            const RecordNo list = Load32(record + RecLists + 4 * check->marriage);
            const std::uint32_t count = Load16(record + RecCounts + 2 * check->marriage);
            if (!list || count < fewest_labels) {
                Check_LogError(context, check->marriage ? 20002 : 20001, u"Not enough %s fact labels defined",
                               {check->kind});
                check->sound = false;
            }
            // One damaged list must not hide the other.
            if (list && !Error_Try([&] { check->List(list, count); }))
                check->Report(4, u"List of %s labels has invalid structure");
        }
    });
    if (readable && individuals.sound && marriages.sound) return;
    // The labels that can be read keep their numbers: facts are found by them.
    if (context.fix) FactLabel_Rebuild(*context.fix, individuals.good, marriages.good);
}
