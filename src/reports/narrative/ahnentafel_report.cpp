/*
 * Writes the ancestors of a root person as numbered paragraphs. GenerationList_Ancestors supplies
 * the entries: the root at index 0, then couples in pairs, so WriteEntry tells a couple at the
 * father's odd index and does nothing at the mother's. A couple's part has both people, their
 * marriage and notes, and then the children through whom they are in the report.
 */
#include <algorithm>
#include <unordered_set>

#include "model/kin/family_links.h"
#include "reports/narrative/genealogy_reports.h"
#include "reports/narrative/narrative_report.h"
#include "storage/styles/style.h"

namespace {

class Ahnentafel : public NarrativeReport {
  public:
    explicit Ahnentafel(const ReportInput& input)
        : NarrativeReport(
              input,
              GenerationList_Ancestors(input.file, input.root,
                                       Style_GetValue(input.file, input.style, Opt::Generations) & 0xFFFF),
              kWideColumns, false) {
        // Filled from the whole list before anything is written, because WriteCouple also has to
        // know of couples that come later.
        for (const GenerationEntry& entry : list_.entries()) families_.insert(entry.family);
    }

  private:
    // Fathers have the odd entries; the mother behind each is written with him.
    void WriteEntry(std::size_t index) override {
        if (index == 0)
            WriteRoot();
        else if (index % 2 == 1)
            WriteCouple(index);
    }

    void WriteRoot() {
        const RecordNo root = input().root;
        WritePerson(0);
        const std::vector<RecordNo> marriages = Rec_GetMarriages(file(), root);
        for (std::size_t i = 0; i < marriages.size(); ++i) {
            const RecordNo spouse = Rec_GetSpouse(file(), root, marriages[i]);
            if (!spouse) continue;
            // The number counts marriages without a known spouse too: if the first of two has
            // none, the spouse of the second still gets 2.
            out().Add(
                sentences_.Marriage(root, marriages[i], sentences_.Spouse(spouse, i + 1, RichBold), {}));
            out().Add(sentences_.SpouseLife(spouse, root));
            out().Add(Parents(spouse, root, false));
        }
        WriteNotesWithPreferredMarriage(root, false);
    }

    void WriteCouple(std::size_t index) {
        const GenerationEntry& entry = list_.entries()[index];
        // The entry at index + 1 exists because the list adds parents in pairs, with 0 for an
        // unknown one.
        const RecordNo father = entry.individual, mother = list_.entries()[index + 1].individual;
        if (father) WritePerson(index);
        // The sources for her name are left out here, as WritePerson adds them right after.
        if (father && mother)
            out().Add(sentences_.Marriage(father, entry.family, NumberedName(mother, true),
                                          {.spouse_sources = false}));
        if (mother) WritePerson(index + 1);
        // A pair is listed only if at least one of the two is known, so `parent` isn't 0.
        const RecordNo parent = father ? father : mother;
        WriteNotesAndFacts(parent, {entry.family}, false);
        // Takes this couple's own family and those marriages of `parent` that have no entry; a
        // family with an entry has its children written there. Children stand one generation
        // nearer the root: for a couple in generation 4 they are sought in 3.
        for (const RecordNo marriage : Rec_GetMarriages(file(), parent))
            if (marriage == entry.family || !families_.contains(marriage))
                WriteChildren(parent, marriage, entry.generation - 1);
    }

    void WritePerson(std::size_t index) {
        const RecordNo person = list_.entries()[index].individual;
        BeginPerson(true);
        RichPiece subject = EntryNumber(index);
        subject += sentences_.Name(person, {RichBold});
        sentences_.AddNameSources(subject, person);
        out().Add(sentences_.Life(person, subject));
        out().Add(Parents(person, 0, true));
    }

    RichPiece NumberedName(RecordNo individual, bool numbered) const {
        if (!individual) return {};
        // For somebody listed in several generations this is the entry in the earliest. An entry
        // numbered 6 puts "6." before the name.
        const std::optional<std::size_t> entry = list_.IndexOf(individual);
        if (!entry || !numbered) return sentences_.Name(individual);
        // The number stays on the line of its name.
        RichPiece name(BigNum_ToText(list_.entries()[*entry].number) + u".\u00A0", RichBold);
        return name += sentences_.Name(individual, {RichBold});
    }

    RichPiece Parents(RecordNo child, RecordNo partner, bool numbered) const {
        return sentences_.Parents(child, partner, NumberedName(Rec_GetFather(file(), child, false), numbered),
                                  NumberedName(Rec_GetMother(file(), child, false), numbered));
    }

    // Only when one of them is in the report.
    void WriteChildren(RecordNo parent, RecordNo marriage, int generation) {
        const std::vector<RecordNo> children = Narrative_ChildrenOf(file(), marriage);
        // Looks in one generation only, since the same person may be an ancestor by another line
        // too and have an entry elsewhere.
        const auto entry_of = [&](RecordNo child) { return list_.FindInGeneration(child, generation); };
        if (std::ranges::none_of(children, [&](RecordNo child) { return entry_of(child).has_value(); }))
            return;
        WriteChildrenHeading(marriage, parent, children.size());
        int counter = 0;
        for (const RecordNo child : children) {
            const std::optional<std::size_t> entry = entry_of(child);
            RichPiece number = u"\t";
            if (entry) number += LinkTo(*entry, BigNum_ToText(list_.entries()[*entry].number));
            BeginChild(number, ++counter);
            RichPiece text = sentences_.Name(child);
            // A child with an entry gets name sources and notes in the paragraph of that entry;
            // repeating them here would give them twice.
            if (!entry) sentences_.AddNameSources(text, child);
            const RichPiece life = sentences_.LifePhrases(child, parent, kLongPhrases, !entry);
            text += life;
            text += sentences_.MarriagePhrases(child, kLongPhrases, !life.empty(), !entry);
            text.EndSentence();
            out().Add(text);
            if (!entry) WriteNotesWithPreferredMarriage(child, true);
        }
    }

    void WriteNotesWithPreferredMarriage(RecordNo individual, bool of_child) {
        std::vector<RecordNo> marriages;
        // Without a preferred marriage the list stays empty, and the call below is still made for
        // the person's own notes.
        if (const RecordNo preferred = Rec_GetPrefMarriage(file(), individual))
            marriages.push_back(preferred);
        WriteNotesAndFacts(individual, marriages, of_child);
    }

    std::unordered_set<RecordNo> families_;  // those that have entries of their own
};

}  // namespace

std::unique_ptr<ReportDoc> AhnentafelRpt_Create(const ReportInput& input) {
    return std::make_unique<Ahnentafel>(input);
}
