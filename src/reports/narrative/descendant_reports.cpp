/*
 * Writes the descendants of a root person in two formats that share one course. DescendantReport
 * tells each entry in a paragraph with its marriages and notes, then lists the children marriage
 * by marriage. Register and NgsQuarterly supply what differs: the form, the number before a child
 * and the details behind the name. For each child, ChildNumber runs before AddChildDetails, and in
 * NgsQuarterly it also fixes the number that the child's own paragraph will show later.
 */
#include "model/kin/family_links.h"
#include "reports/narrative/genealogy_reports.h"
#include "reports/narrative/lineage_text.h"
#include "reports/narrative/narrative_report.h"
#include "storage/styles/style.h"
#include "texts/reports.h"

namespace {

// `columns` is a reference, and form_ copies it as such. What it refers to has to outlive the
// report, so pass one of the constants and not a temporary.
struct DescendantForm {
    const ChildColumns& columns;
    bool small_capitals = false;
    bool indented = false;         // the first line of a person's paragraph
    bool counter_goes_on = false;  // i, ii, iii over all marriages of a parent
    std::uint32_t couple = 0;      // emphasis of the names that a paragraph is about
    std::uint32_t lineage = 0;
};

class DescendantReport : public NarrativeReport {
  protected:
    DescendantReport(const ReportInput& input, const DescendantForm& form)
        : NarrativeReport(
              input,
              GenerationList_Descendants(input.file, input.root,
                                         Style_GetValue(input.file, input.style, Opt::Generations) & 0xFFFF),
              form.columns, form.small_capitals),
          form_(form),
          lineage_(input.file, input.root, Setting(Opt::Immigrant)) {}

    // What stands before a child's counter. `entry` is the child's own, if it has one.
    virtual RichPiece ChildNumber(std::optional<std::size_t> entry) = 0;
    // Behind the name, with the full stop. A child with an entry of its own is told in full there.
    virtual void AddChildDetails(RichPiece& text, RecordNo child, RecordNo parent, bool has_entry) = 0;

    // The sentences about each marriage with a known spouse, and about that spouse.
    RichPiece Marriages(RecordNo individual, std::uint32_t emphasis, bool spouse_parents) {
        RichPiece text;
        const std::vector<RecordNo> marriages = Rec_GetMarriages(file(), individual);
        for (std::size_t i = 0; i < marriages.size(); ++i) {
            const RecordNo spouse = Rec_GetSpouse(file(), individual, marriages[i]);
            if (!spouse) continue;
            // A single marriage gets 0 in place of a number. With several, those without a known
            // spouse still count: if the second of three has none, the spouses are numbered 1 and
            // 3.
            const RichPiece name = sentences_.Spouse(spouse, marriages.size() > 1 ? i + 1 : 0, emphasis);
            text += sentences_.Marriage(individual, marriages[i], name, {.spouse_parents = spouse_parents});
            text += sentences_.SpouseLife(spouse, individual);
        }
        return text;
    }

  private:
    void WriteEntry(std::size_t index) final {
        const RecordNo person = list_.entries()[index].individual;
        BeginPerson(form_.indented);
        RichPiece subject = EntryNumber(index);
        subject += sentences_.Name(
            person,
            {.emphasis = form_.couple, .generation = lineage_.Generation(list_.entries()[index].generation)});
        subject += lineage_.Of(person, sentences_, form_.lineage);
        sentences_.AddNameSources(subject, person);
        out().Add(sentences_.Life(person, subject));
        out().Add(Marriages(person, form_.couple, true));
        WriteNotes(person, false);

        // WriteChildren raises the counter through a reference. Marriages with three and two
        // children count 1 to 3 and 4 to 5 if counter_goes_on is set, otherwise 1 to 3 and 1 to 2.
        int counter = 0;
        for (const RecordNo marriage : Rec_GetMarriages(file(), person)) {
            if (!form_.counter_goes_on) counter = 0;
            WriteChildren(index, marriage, counter);
        }
    }

    void WriteNotes(RecordNo individual, bool of_child) {
        std::vector<RecordNo> marriages = Rec_GetMarriages(file(), individual);
        // Keeps the notes in step with Marriages, which says nothing about a marriage without a
        // known spouse.
        std::erase_if(marriages,
                      [&](RecordNo marriage) { return !Rec_GetSpouse(file(), individual, marriage); });
        WriteNotesAndFacts(individual, marriages, of_child);
    }

    void WriteChildren(std::size_t index, RecordNo marriage, int& counter) {
        const std::vector<RecordNo> children = Narrative_ChildrenOf(file(), marriage);
        if (children.empty()) return;
        const RecordNo parent = list_.entries()[index].individual;
        const RecordNo partner = Rec_GetSpouse(file(), parent, marriage);
        // Husband and wife can both be descendants with entries. Their children are listed at the
        // earlier one, and the later one just points there: for entries 4 and 9, the list stands
        // at 4. An unknown partner, 0, has no entry, so the children are listed here. Returning
        // before ChildNumber also keeps NgsQuarterly from numbering the same children twice.
        if (const std::optional<std::size_t> other = list_.IndexOf(partner); other && *other < index) {
            BeginChildrenHeading();
            const RichPiece number = LinkTo(*other, BigNum_ToText(list_.entries()[*other].number));
            return out().Add(
                Report_Text(children.size() == 1 ? Text::ChildElsewhere : Text::ChildrenElsewhere,
                            {number, sentences_.Name(partner)}));
        }
        WriteChildrenHeading(marriage, parent, children.size());
        const int generation = list_.entries()[index].generation + 1;
        for (const RecordNo child : children) {
            const std::optional<std::size_t> entry = list_.FindInGeneration(child, generation);
            BeginChild(ChildNumber(entry), ++counter);
            // Only the first child of a marriage carries the generation; the others get an empty
            // text.
            RichPiece text = sentences_.Name(
                child, {.generation = child == children[0] ? lineage_.Generation(generation) : u""});
            // With an entry, WriteEntry adds these sources in the child's own paragraph.
            if (!entry) sentences_.AddNameSources(text, child);
            AddChildDetails(text, child, parent, entry.has_value());
            out().Add(text);
            if (!entry) WriteNotes(child, true);
        }
    }

    const DescendantForm form_;
    LineageText lineage_;
};

// Numbers only the children who have entries, with the numbers that GenerationList_Descendants
// gave them; the others get just the counter. Life and marriages of a child are phrases of one
// sentence, so the full stop comes after both.
class Register : public DescendantReport {
  public:
    explicit Register(const ReportInput& input)
        : DescendantReport(input, {.columns = kRegisterColumns,
                                   .small_capitals = true,
                                   .counter_goes_on = true,
                                   .lineage = RichItalic}) {}

  private:
    RichPiece ChildNumber(std::optional<std::size_t> entry) override {
        return entry ? LinkTo(*entry, BigNum_ToText(list_.entries()[*entry].number) + u".") : RichPiece();
    }

    void AddChildDetails(RichPiece& text, RecordNo child, RecordNo parent, bool has_entry) override {
        const RichPiece life = sentences_.LifePhrases(child, parent, kShortPhrases, !has_entry);
        text += life;
        if (!has_entry) text += sentences_.MarriagePhrases(child, kShortPhrases, !life.empty(), true);
        text.EndSentence();
    }
};

class NgsQuarterly : public DescendantReport {
  public:
    explicit NgsQuarterly(const ReportInput& input)
        : DescendantReport(input, {.columns = kWideColumns, .indented = true, .couple = RichBold}) {}

  private:
    // Everybody is listed as a child before his own paragraph is written, which has the number from here.
    RichPiece ChildNumber(std::optional<std::size_t> entry) override {
        // Counts each listed child, with or without an entry. If the last number was 7, this child
        // is 8.
        last_number_ = BigNum_Increment(last_number_);
        // Replaces the number from GenerationList_Descendants, which counts only people with
        // entries. It has to happen before the child's own paragraph is written, or that would
        // show another number than this list.
        if (entry) list_.SetNumber(*entry, last_number_);
        // Child 8 gets "+", a tab and 8 if it has an entry, otherwise only the tab and 8, so that
        // the numbers line up.
        RichPiece number = entry ? LinkTo(*entry, u"+") : RichPiece();
        return number += u"\t" + BigNum_ToText(last_number_);
    }

    void AddChildDetails(RichPiece& text, RecordNo child, RecordNo parent, bool has_entry) override {
        text += sentences_.LifePhrases(child, parent, kLongPhrases, !has_entry);
        // The sentence ends before the marriages, since Marriages adds whole sentences and not
        // phrases as in Register.
        text.EndSentence();
        if (!has_entry) text += Marriages(child, 0, false);
    }

    BigNum last_number_;
};

}  // namespace

std::unique_ptr<ReportDoc> RegisterRpt_Create(const ReportInput& input) {
    return std::make_unique<Register>(input);
}
std::unique_ptr<ReportDoc> NgsRpt_Create(const ReportInput& input) {
    return std::make_unique<NgsQuarterly>(input);
}
