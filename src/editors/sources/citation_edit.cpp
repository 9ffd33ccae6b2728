/*
 * Edits one citation of a fact in memory and writes it on request. Show reads the citation and its
 * source; the setters change these copies, and Store compares the citation with the one read
 * before it writes. Show drops what isn't stored, so Store has to come before a move to another
 * position. Writes go through one SourceAction, which also tells Finish whether there is anything
 * to tidy.
 */
#include "editors/sources/citation_edit.h"

#include <algorithm>
#include <utility>

#include "model/facts/fact_order.h"
#include "model/kin/family_ops.h"
#include "model/sources/footnote.h"
#include "platform/base/text/locale.h"

namespace {

// Line ends alone are no text.
std::u16string Tidy(std::u16string_view text) {
    return std::ranges::all_of(text, [](char16_t c) { return c <= u' '; }) ? std::u16string()
                                                                           : String_Trim(text);
}

// The shows_text switch doesn't count: a citation with nothing but that is still blank.
bool IsBlank(const Citation& citation) {
    return !citation.source && citation.text.empty() && citation.page.empty() && citation.footnote.empty();
}

}  // namespace

CitationEdit::CitationEdit(FamilyFile& file, const CitedFact& fact, bool in_callers_action)
    : file_(file), action_(file, in_callers_action), fact_(fact) {
    Show(1);
}

void CitationEdit::Show(int position) {
    const std::vector<Citation> all = Cite_Read(file_, fact_.record, fact_.code, fact_.occurrence);
    count_ = static_cast<int>(all.size());
    // With three citations, 9 becomes 4, the new one, and 0 becomes 1. A fact without citations
    // gives position 1, which is new as well.
    position_ = std::clamp(position, 1, count_ + 1);
    citation_ =
        position_ <= count_ ? all[static_cast<std::size_t>(position_ - 1)] : Citation{.shows_text = true};
    // The source has to be read first, because the automatic footnote is built from it.
    TakeSource(citation_.source);
    if (citation_.footnote == AutomaticFootnote()) citation_.footnote.clear();
    // Copied after the footnote was cleared, so that clearing alone doesn't count as a change in
    // Store.
    stored_ = citation_;
}

std::u16string CitationEdit::AutomaticFootnote() const {
    // Built from a copy without the user's footnote, so that his wording has no part in the
    // automatic one.
    Citation plain = citation_;
    plain.footnote.clear();
    return SrcFmt_BuildCitation(source_, plain, FootnotePlain);
}

std::u16string CitationEdit::Footnote() const {
    return citation_.footnote.empty() ? AutomaticFootnote() : citation_.footnote;
}

void CitationEdit::SetPage(std::u16string_view page) { citation_.page = Tidy(page); }
void CitationEdit::SetText(std::u16string_view text) { citation_.text = Tidy(text); }

void CitationEdit::SetFootnote(std::u16string_view footnote) {
    citation_.footnote = Tidy(footnote);
    // Compared with the source, page and text as they are now, so set those first. A footnote
    // equal to the automatic one is kept empty and goes on following them.
    if (citation_.footnote == AutomaticFootnote()) citation_.footnote.clear();
}

void CitationEdit::SetSourceFields(const MasterSource& fields) {
    source_ = fields;
    source_changed_ = true;
}

// Fields given by SetSourceFields and not yet stored are lost here.
void CitationEdit::TakeSource(RecordNo source) {
    citation_.source = source;
    source_ = Cite_ReadSource(file_, source);
    source_changed_ = false;
}

void CitationEdit::TakeSourceByTitle(const std::u16string& title) {
    const RecordNo found = Cite_FindSourceByTitle(file_, title);
    TakeSource(found ? found : Cite_NewSourceWithFields(action_.Change(), {.title = title}));
}

bool CitationEdit::RenameSource(const std::u16string& title) {
    const RecordNo other = Cite_FindSourceByTitle(file_, title);
    // Finding the citation's own source is no conflict, so its title can be written a little
    // differently.
    if (other && other != citation_.source) return false;
    // Read afresh, so that the title alone changes in the file; other edited fields wait in
    // source_ for Store.
    MasterSource fields = Cite_ReadSource(file_, citation_.source);
    source_.title = fields.title = title;
    Cite_WriteSource(action_.Change(), citation_.source, fields);
    return true;
}

CitationEdit::Result CitationEdit::Store() {
    const bool is_new = position_ > count_;
    if (citation_ != stored_) {
        // A blank new citation is simply not made, which counts as success. A stored one that was
        // emptied is left in the file, and the caller has to decide about Delete.
        if (IsBlank(citation_)) return is_new ? Stored : Emptied;
        if (citation_.footnote.empty() && !SrcFmt_Fits(source_, citation_)) return TooLong;
        const auto& [record, code, occurrence] = fact_;
        FamilyFile& file = action_.Change();
        if (!(is_new ? Cite_Add(file, record, code, citation_, occurrence)
                     : Cite_Replace(file, record, code, position_ - 1, citation_, occurrence)))
            return TooLong;
        // Adds 1 for a new citation: position 4 with a count of 3 becomes 4 of 4, and the next
        // Store replaces it instead of adding another.
        count_ += is_new;
        stored_ = citation_;
    }
    // Source fields are written even if the citation itself is unchanged. The mark is cleared
    // along with the test, so a second Store doesn't repeat the write.
    if (std::exchange(source_changed_, false)) Cite_WriteSource(action_.Change(), citation_.source, source_);
    return Stored;
}

bool CitationEdit::Delete() {
    const auto& [record, code, occurrence] = fact_;
    // Counted before deleting: a lower count afterwards shows that the occurrence went with its
    // citation.
    const int occurrences = Fact_Count(file_, record, code);
    Cite_Delete(action_.Change(), record, code, position_ - 1, occurrence);
    fact_gone_ = Fact_Count(file_, record, code) < occurrences;
    // count_ is still the old count here. Deleting 3 of 3 shows 2; deleting 1 of 1 asks for 0,
    // which Show turns into 1, a new citation.
    if (!fact_gone_) Show(std::min(position_, count_ - 1));
    return !fact_gone_;
}

bool CitationEdit::Finish() {
    if (!action_.HasChanged()) return false;
    const auto& [record, code, occurrence] = fact_;
    FamilyFile& file = action_.Change();
    // If the occurrence is gone, its number may now belong to the next one, which must not be
    // deleted. The count is checked because a new occurrence may not have been made.
    if (!fact_gone_ && occurrence < Fact_Count(file, record, code) &&
        Fact_IsEmpty(Fact_Get(file, record, code, occurrence)))
        Fact_Delete(file, record, code, occurrence);
    // Sorting can give the occurrence another number, so it comes after the last use of that
    // number.
    Fact_Sort(file, record);
    if (record.marriage) Rec_ResortMarriage(file, record.number);
    return true;
}
