/*
 * Searches one tree for bogus data, counts the findings by kind and turns the counts into a
 * verdict. Bogon_CheckTree takes a Scan through the submitter, each record and the parts that
 * belong to the whole file, and End must come last because it judges the sums. Counting and
 * writing are kept apart, so a report that can't be written changes no verdict.
 */
#include "rpx/clean/bogon_report.h"

#include <map>

#include "model/names/name_format.h"
#include "model/people/individual.h"
#include "rpx/base/family_files.h"
#include "rpx/clean/tree_texts.h"
#include "texts/batch.h"
#include "texts/labels.h"

namespace {

// Lives for one tree and keeps references to the rules, the file and the report, which must
// outlive it.
class Scan {
  public:
    Scan(const BogonRules& rules, const FamilyFile& file, RpxNumber number, RpxAppendFile& report)
        : rules_(rules), file_(file), number_(number), report_(report), finder_(rules, file) {}

    // Only the last name is looked at, and its first bad word is enough, since one finding already
    // makes the tree bogus.
    void Submitter(const RpxSubmitData& record) {
        if (const std::string words = rules_.FindWords(ToUtf16(record.last), true); !words.empty())
            BadWords("submitter", "submission information", words);
    }

    // Findings in a marriage are reported under the person whom Rpx_PersonOf picks for it. The
    // checks of names are for individuals alone.
    void Record(RecordRef record) {
        const BadTextFound found = [&](const BadText& text) {
            BadWords(Rpx_PersonText(file_, Rpx_PersonOf(file_, record)), Bogon_FieldName(text.fact),
                     text.words);
        };
        if (!record.marriage) Names(record.number, found);
        finder_.InFacts(record, found);
        finder_.InFields(record, found);
        finder_.InRest(record, found);
    }

    void WholeFile() {
        finder_.InSources([&](const std::u16string& title, const BadText& text) {
            BadWords(ToUtf8(title), Bogon_FieldName(text.field), text.words);
        });
        // Preferences belong to no person, so that column stays empty and the key stands for the
        // field.
        finder_.InPreferences(
            [&](const std::string& key, const BadText& text) { BadWords("", key, text.words); });
    }

    RpxError End(const BogonLimits& limits) {
        using Finding = BogonFinding;
        // A limit of 0 still takes one finding, or else every tree would be bogus.
        const auto reached = [](std::size_t count, std::size_t limit) { return count > 0 && count >= limit; };
        // Fictional and mythical names share a limit: with 2, one of each is enough. Animal words
        // and young parents are not added up: with limits of 2, one of each is too few.
        const std::pair<bool, int> verdicts[] = {
            {reached(counts_[Finding::BadWords], 1), RPX_TREE_BOGON_TRIGGER},
            {reached(counts_[Finding::Fictional] + counts_[Finding::Mythical], limits.names),
             RPX_TREE_BOGON_FICTIONAL},
            {reached(counts_[Finding::AnimalWord], limits.animals) ||
                 reached(counts_[Finding::YoungParent], limits.young_parents),
             RPX_TREE_BOGON_ANIMAL}};
        RpxError result;
        // Goes on after a hit, so each verdict reached gets its warning and the last one is
        // returned. One bad word and one animal word under the default limits write two warnings
        // and answer RPX_TREE_BOGON_ANIMAL.
        for (const auto& [is_reached, code] : verdicts) {
            if (!is_reached) continue;
            result = {code, Rpx_NumberText(number_)};
            Write(RpxName::Warning, result.Text());
        }
        Rpx_Try(RPX_BOGON_WRITE, "", [&] { report_.Flush(); });
        return result;
    }

  private:
    void Names(RecordNo n, const BadTextFound& found) {
        if (rules_.IsTooYoungParent(file_, n))
            OfPerson(BogonFinding::YoungParent, RpxName::YoungParent, n, Ind_GetName(file_, n).text);
        // Name and other name are judged separately, so a person can count twice for the same
        // kind. Too young a parent counts once, before this loop.
        for (const FIELDCODE field : {IND_NAME, IND_AKA}) {
            const std::u16string name = Name_Format(Ind_GetName(file_, n, field), NameFull);
            if (name.empty()) continue;
            finder_.InName(n, field, found);
            const BogonFinding finding =
                rules_.CheckName(name, DateGetYear(Ind_GetFactDate(file_, n, IND_DATE_0)));
            // CheckName answers only None, Fictional or Mythical, so whatever is not Fictional
            // here is Mythical.
            if (finding != BogonFinding::None)
                OfPerson(finding, finding == BogonFinding::Fictional ? RpxName::Fictional : RpxName::Mythical,
                         n, name);
            if (rules_.HasAnimalWord(name)) OfPerson(BogonFinding::AnimalWord, RpxName::Animal, n, name);
        }
    }

    void OfPerson(BogonFinding finding, int text, RecordNo n, const std::u16string& judged) {
        ++counts_[finding];
        Write(RpxName::Bogon,
              Rpx_Text(text, judged, Rpx_PersonText(file_, n), Bogon_FieldName(FIELDCODE_NONE)));
    }

    void BadWords(const std::string& person, const std::string& field, const std::string& words) {
        ++counts_[BogonFinding::BadWords];
        Write(RpxName::Bogon, Rpx_Text(RpxName::BadWords, person, field, words));
    }

    // The verdict stands without the report.
    void Write(int kind, const std::string& message) {
        // The error that Rpx_Try answers is dropped on purpose, here and at the flush.
        Rpx_Try(RPX_BOGON_WRITE, "", [&] { report_.Add(Rpx_ReportLine(kind, message)); });
    }

    const BogonRules& rules_;
    const FamilyFile& file_;
    const RpxNumber number_;
    RpxAppendFile& report_;
    BadTextFinder finder_;
    // A kind without findings has no entry, and reading it with [] gives 0.
    std::map<BogonFinding, std::size_t> counts_;
};

}  // namespace

RpxError Bogon_CheckTree(const BogonRules& rules, const FamilyFile& file, RpxNumber number,
                         const RpxSubmitData* submitter, const BogonLimits& limits, RpxAppendFile& report) {
    Scan scan(rules, file, number, report);
    if (submitter) scan.Submitter(*submitter);
    for (const RecordRef record : Rpx_ListRecords(file)) scan.Record(record);
    scan.WholeFile();
    return scan.End(limits);
}

// Rpx_OneLine is applied to the message because names and titles come from the tree, and each
// finding has to stay one line.
std::string Rpx_ReportLine(int kind, const std::string& message) {
    return Rpx_Text(RpxName::BogonLine, Rpx_Text(kind), Rpx_OneLine(message)) + Label(Name::LineEnd);
}

std::string Rpx_PersonText(const FamilyFile& file, RecordNo individual) {
    return ToUtf8(
        Name_Format(individual ? Ind_GetName(file, individual) : NameValue(), {.placeholder = true}));
}
