/*
 * Works out whom a descendant descends from and writes that line as names with generation numbers.
 * The constructor gathers the root's forefathers once; Of then climbs from a person to the root
 * through people already written, and on through those forefathers. As Of enters its person in
 * written_, calls must come in report order, root first.
 */
#include "reports/narrative/lineage_text.h"

#include <algorithm>

#include "model/kin/family_links.h"
#include "platform/base/resources/texts.h"
#include "reports/document/report_doc.h"
#include "texts/reports.h"

namespace {

// A, B, ... Z, AA, AB, from 0 on.
std::u16string Letters(std::size_t number) {
    // Works from the last letter, counting from 1: 26 becomes 27, gives A, leaves 26 / 26 = 1 and
    // gives A again, so AA.
    std::u16string letters;
    for (++number; number > 0; number = (number - 1) / 26)
        letters.insert(0, 1, static_cast<char16_t>(u'A' + (number - 1) % 26));
    return letters;
}

}  // namespace

LineageText::LineageText(const FamilyFile& file, RecordNo root, bool immigrant)
    : file_(file), root_(root), immigrant_(immigrant) {
    // The 0 in the set ends the walk where no father is recorded; the root and the fathers already
    // met end it where the links run in a circle.
    std::unordered_set<RecordNo> met = {0, root};  // somebody may be his own ancestor
    for (RecordNo father = Rec_GetFather(file, root, false); met.insert(father).second;
         father = Rec_GetFather(file, father, false))
        forefathers_.push_back(father);
}

// With two forefathers the root's 1 becomes 3, and the arguments 0 and -1 give those two 2 and 1.
std::u16string LineageText::Generation(int of_report) const {
    return ToUtf16(std::to_string(of_report + (immigrant_ ? 0 : std::ssize(forefathers_))));
}

// The parent first. Of two parents who both descend from the root it follows the father.
std::vector<RecordNo> LineageText::LineUpToRoot(RecordNo individual) const {
    std::vector<RecordNo> line;
    while (individual != root_) {
        const RecordNo father = Rec_GetFather(file_, individual, false);
        const RecordNo mother = Rec_GetMother(file_, individual, false);
        const auto is_next = [&](RecordNo parent) {
            return written_.contains(parent) && std::ranges::find(line, parent) == line.end();
        };
        individual = is_next(father) ? father : mother;
        // The line ends where neither parent was written, or where the parent is already in it,
        // which keeps a circle from looping forever.
        if (!is_next(individual)) break;
        line.push_back(individual);
    }
    return line;
}

RichPiece LineageText::Of(RecordNo individual, const Sentences& sentences, std::uint32_t emphasis) {
    RichPiece names;
    RecordNo child = individual;
    const auto add = [&](RecordNo parent, const std::u16string& generation) {
        const RichPiece name =
            sentences.Name(parent, {.emphasis = emphasis, .generation = generation, .descendant = child});
        names += names.empty() ? name : Report_Text(Text::NextPhrase, {name});
        child = parent;
    };
    const std::vector<RecordNo> line = LineUpToRoot(individual);
    for (std::size_t i = 0; i < line.size(); ++i) add(line[i], Generation(static_cast<int>(line.size() - i)));
    for (std::size_t i = 0; i < forefathers_.size(); ++i)
        add(forefathers_[i], immigrant_ ? Letters(i) : Generation(-static_cast<int>(i)));
    written_.insert(individual);
    return names.empty() ? names : Report_Text(Text::Lineage, {names});
}
