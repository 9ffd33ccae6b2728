// The tests of the fact labels.
#include "model/check/check_model.h"
#include "model/facts/label_record.h"
#include "platform/base/errors/error.h"
#include "storage/records/line.h"

namespace {

// A count of 19 is reported as too few; 20 passes.
constexpr std::uint32_t fewest_labels = 20;
// Fills the number's place in messages about a whole list, since Report passes two arguments every
// time.
constexpr FactNo unnumbered = FactNone;

// The findings on one of the two lists. `sound` starts true and is cleared by each report;
// FactLabel_Check reads it at the end to decide whether to rebuild.
struct ListCheck {
    CheckContext& context;
    int base;
    std::u16string kind;
    bool sound = true;

    void Report(int offset, std::u16string_view message, FactNo number = unnumbered) {
        Check_LogError(context, base + offset, message, {kind, static_cast<long long>(number)});
        sound = false;
    }

    void Label(const FactLabel& label) {
        // Each test relies on those before it: the text is read only once the chain has passed,
        // and its length is judged only when it is legible and its line is in order.
        if (!label.line) return Report(6, u"NULL %s fact line (%lu)", label.number);
        if (!Chain_Check(context, label.line, FACT_LABEL, base, 2))
            return Report(7, u"Zero length %s fact label (%lu)", label.number);
        const std::u16string text = Line_ReadPart(context.file, label.line, FACT_LABEL);
        if (!FactLabel_IsLegible(text))
            return Report(11, u"Illegal WCHAR in %s fact label (%lu)", label.number);
        if (!Line_Check(context, label.line, FACT_LABEL, 1, base))
            return Report(7, u"Zero length %s fact label (%lu)", label.number);
        if (text.empty()) Report(8, u"Zero length %s fact label (%lu)", label.number);
        if (text.size() > FactLabelMaxLength) Report(9, u"%s fact label too long (%lu)", label.number);
    }

    void List(RecordNo list, std::uint32_t count) {
        const std::uint32_t size = AltChain_GetSize(context.file, list);
        if (size <= 1) return Report(3, u"Empty list of %s labels");
        // Reported, but the whole entries are still checked; the division below drops the odd
        // bytes at the end.
        if (size % LabelEntrySize) Report(4, u"List of %s labels has invalid structure");
        // Beyond the count too, up to the end mark: the count may be what is damaged.
        for (std::uint32_t slot = 0; slot < size / LabelEntrySize; ++slot) {
            LabelEntryBytes entry;
            AltChain_Read(context.file, list, slot * LabelEntrySize, entry);
            // No label means an end mark. With a count of 20, one in slot 20 ends the list
            // properly, while one in slot 7 is reported and the loop goes on. A label in slot 20
            // is reported once as a missing end mark, and the labels from there on are checked
            // too.
            const std::optional<FactLabel> label = FactLabel_FromEntry(entry.data());
            if (!label && slot >= count) return;
            if (!label) Report(5, u"Null terminator in %s facts label");
            if (slot == count) Report(10, u"No Null terminator in %s facts label");
            if (label) Label(*label);
        }
        // Reached only if no slot from the count onwards held the end mark.
        Report(10, u"No Null terminator in %s facts label");
    }
};

}  // namespace

void FactLabel_Check(CheckContext& context) {
    const FamilyFile& file = context.file;
    // The offsets go up to 11, so the numbers of persons' tests end at 20011, before those of
    // marriages begin at 20020.
    ListCheck individuals{context, 20000, u"Individual"}, marriages{context, 20020, u"Marriage"};
    const bool readable = Check_Subject(context, CheckSubject::File, 0, [&] {
        if (!Aux_CheckRef(context, file.header.Get32(HdrFactLabels), FACT_LABEL, 20000)) {
            individuals.sound = false;
            return;
        }
        for (ListCheck* check : {&individuals, &marriages}) {
            const bool marriage = check == &marriages;
            const std::uint8_t* record = Aux_Get(file, file.header.Get32(HdrFactLabels));
            // `marriage` serves as an index of 0 or 1: the list numbers are 4 bytes apart and the
            // counts 2.
            const RecordNo list = Load32(record + RecLists + 4 * marriage);
            const std::uint32_t count = Load16(record + RecCounts + 2 * marriage);
            // A short count doesn't end the check: if there is a list, its labels are still looked
            // at below.
            if (!list || count < fewest_labels) {
                Check_LogError(context, marriage ? 20002 : 20001, u"Not enough %s fact labels defined",
                               {check->kind});
                check->sound = false;
            }
            // One damaged list must not hide the other.
            if (list && !Error_Try([&] { check->List(list, count); }))
                check->Report(4, u"List of %s labels has invalid structure");
        }
    });
    if (!context.fix) return;
    // Damage in either list, or a check that couldn't be finished, rebuilds the labels of both
    // kinds. Rescue is an argument, so it runs on the old record before Rebuild begins.
    if (!readable || !individuals.sound || !marriages.sound)
        FactLabel_Rebuild(*context.fix, FactLabel_Rescue(file));
    // Before any fact gets a new number: it mustn't be one that somebody's facts have.
    FactLabel_NameAll(*context.fix);
}
