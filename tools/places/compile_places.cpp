// Turns the table of places (resources/places/README.md) into the block that is linked into the program.
//
//   compile_places REGIONS BLOCK < places.tsv

#include <unicode/unistr.h>

#include <algorithm>
#include <cmath>
#include <fstream>
#include <iostream>
#include <map>
#include <set>
#include <sstream>
#include <stdexcept>
#include <tuple>

#include "search/location/locdb.h"

namespace {

using Names = std::vector<std::u16string>;

// The default kind is for row 0, which stands above all others as the root of the tree.
struct Row {
    PlaceBlock::Node node{.kind = LocNone};
    Names names, weak_names;  // the first is the one that is shown
};

// Empty parts in the middle are kept, so columns and line numbers stay in step: "a;;b" gives
// three. A separator at the very end adds none, and empty text gives no parts at all.
std::vector<std::string> Split(const std::string& text, char separator) {
    std::vector<std::string> parts;
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t end = std::min(text.find(separator, at), text.size());
        parts.push_back(text.substr(at, end - at));
        at = end + 1;
    }
    return parts;
}

// From UTF-8 to UTF-16, with empty parts kept as empty names.
Names ToNames(const std::string& text, char separator) {
    Names names;
    for (const std::string& part : Split(text, separator)) {
        const icu::UnicodeString name = icu::UnicodeString::fromUTF8(part);
        names.emplace_back(name.getBuffer(), name.length());
    }
    return names;
}

std::vector<PlaceWord> WordsOf(std::u16string_view name) { return PlaceWords_Split(name, name.size()); }

// The first row stands for no place.
std::vector<Row> ReadRows(std::istream& in, std::string& shown_names) {
    // The columns of the table from left to right; Columns is how many there are.
    enum { Kind, Parent, Name, Latitude, Longitude, OtherNames, WeakNames, Region, Columns };
    // 59.91 becomes 5991. A cell without a number makes std::stod throw, which ends the run with a
    // message.
    const auto hundredths = [](const std::string& text) { return std::lround(std::stod(text) * 100); };
    std::vector<Row> rows(1);
    std::string line;
    // The first line holds the headings and is skipped.
    for (std::getline(in, line); std::getline(in, line);) {
        std::vector<std::string> cells = Split(line, '\t');
        // Split gives no part for an empty last cell; this fills up what lacks at the end with
        // empty ones.
        cells.resize(Columns);
        const std::size_t parent = std::stoul(cells[Parent]);
        const int kind = std::stoi(cells[Kind]);
        // A parent must stand earlier and be of a lower kind, so the tree has no circles and
        // Around comes to an end. Only towns may lie beyond row 65535; as a town can't be a
        // parent, every parent's number fits into 16 bits.
        if (parent >= rows.size() || rows[parent].node.kind >= kind || kind > LocTown ||
            (kind < LocTown && rows.size() > UINT16_MAX))
            throw std::runtime_error("out of its order in the tree: " + line);
        Row& row = rows.emplace_back();
        // Where the name begins in shown_names, in bytes. Nothing parts the names there: one ends
        // where the next row's begins.
        row.node.name = shown_names.size();
        row.node.parent = parent;
        row.node.latitude = hundredths(cells[Latitude]);
        row.node.longitude = hundredths(cells[Longitude]);
        row.node.kind = kind;
        // 0 means that the region, if there is one, is that of a place further up; Around finds
        // it.
        row.node.region = cells[Region].empty() ? 0 : std::stoi(cells[Region]);
        // The shown name goes first, so names[0] exists for every row that is read, even with no
        // other names.
        row.names = ToNames(cells[Name] + ';' + cells[OtherNames], ';');
        row.weak_names = ToNames(cells[WeakNames], ';');
        shown_names += cells[Name];
    }
    if (rows.size() == 1) throw std::runtime_error("no places");
    return rows;
}

// As it is typed where the keyboard lacks the letters: "Wuerttemberg".
std::u16string SpelledOut(std::u16string_view name) {
    // Letters that are not listed stay as they are, so a name without any of these comes back
    // unchanged and MakeKeys adds no second key.
    static const std::map<char16_t, std::u16string_view> letters = {
        {u'ä', u"ae"}, {u'ö', u"oe"}, {u'ü', u"ue"}, {u'ø', u"oe"}, {u'å', u"aa"},
        {u'Ä', u"Ae"}, {u'Ö', u"Oe"}, {u'Ü', u"Ue"}, {u'Ø', u"Oe"}, {u'Å', u"Aa"}};
    std::u16string spelled;
    for (const char16_t& c : name)
        spelled += letters.contains(c) ? letters.at(c) : std::u16string_view(&c, 1);
    return spelled;
}

// One key for each name of a place and one more where SpelledOut changes it. Row 0 is left out,
// and so are names without words.
std::vector<PlaceBlock::Key> MakeKeys(const std::vector<Row>& rows) {
    std::vector<PlaceBlock::Key> keys;
    for (std::uint32_t node = 1; node < rows.size(); ++node) {
        const auto add = [&](std::u16string_view name, unsigned weak) {
            if (const std::vector<PlaceWord> words = WordsOf(name); !words.empty())
                keys.push_back(
                    {PlaceKey_Of(words), node, static_cast<unsigned>(PlaceKey_Capitals(words)), weak});
        };
        for (const bool own : {true, false})
            for (const std::u16string& name : own ? rows[node].names : rows[node].weak_names) {
                // Among the weak names, a leading "~" marks the one of a former state.
                const LocWeakness weak = own                      ? LocOwnName
                                         : name.starts_with(u'~') ? LocFormerState
                                                                  : LocOldName;
                add(name, weak);
                if (const std::u16string spelled = SpelledOut(name); spelled != name) add(spelled, weak);
            }
    }
    // Stable, so places with the same key stay in the order of the table, and a place's own names
    // stay before its weak ones.
    std::ranges::stable_sort(keys, {}, [](const PlaceBlock::Key& entry) { return entry.key; });
    return keys;
}

// The words that tell a region. Of equal ones the first counts.
class RegionWords {
  public:
    // The order of the steps decides who gets a word, as Add ignores what has been entered before:
    // regions, then states, countries, major cities and last the towns that tell nothing.
    RegionWords(const Names& regions, const std::vector<Row>& rows) {
        for (std::size_t region = 1; region < regions.size(); ++region) {
            const std::vector<PlaceWord> words = WordsOf(regions[region]);
            // Of a longer name the last two words count, since Add takes no more than two.
            Add(std::span(words).last(std::min<std::size_t>(words.size(), 2)), RegionWordName, region);
        }
        // States first: in a family file, Georgia is more often the one of Atlanta.
        for (const LocKind kind : {LocState, LocCountry})
            for (const Row& row : rows)
                if (row.node.kind == kind && row.node.region)
                    for (const std::u16string& name : row.names)
                        Add(WordsOf(name), RegionWordName, row.node.region);
        for (const Row& row : rows)
            if (const int region = Around(rows, row).node.region; row.node.kind == LocMajorCity && region)
                Add(WordsOf(row.names[0]), RegionWordPlace, region);

        // New London says nothing of England.
        const std::set<std::string> telling = entered_;
        // Enters region 0 for towns of two words if either word tells a region by itself. A pair
        // that is already there, such as the name of a state, keeps its region.
        for (const Row& row : rows) {
            // Around stops at the first place with a region, so this passes towns that have one of
            // their own.
            if (row.node.kind != LocTown || Around(rows, row).node.kind != LocState) continue;
            const std::vector<PlaceWord> words = WordsOf(row.names[0]);
            if (words.size() == 2 && (telling.contains(Plain(words[0])) || telling.contains(Plain(words[1]))))
                Add(words, RegionWordPlace, 0);
        }
    }
    const std::string& List() const { return list_; }

  private:
    // The state or country that gives a place its region.
    static const Row& Around(const std::vector<Row>& rows, const Row& row) {
        // Climbs from parent to parent and gives back the topmost place if none has a region, so
        // callers still have to test for 0.
        return row.node.region || !row.node.parent ? row : Around(rows, rows[row.node.parent]);
    }
    static std::string Plain(const PlaceWord& word) { return {word.key.begin(), word.key.end()}; }

    void Add(std::span<const PlaceWord> words, RegionWordKind kind, int region) {
        if (words.empty() || words.size() > 2) return;
        const std::string text = Plain(words[0]) + (words.size() == 2 ? ' ' + Plain(words[1]) : "");
        // Kind and region share one number, the region in the low 8 bits: region 17 adds 17 to 256
        // times the kind. Regions must therefore stay below 256.
        if (entered_.insert(text).second) list_ += text + ',' + std::to_string(kind * 256 + region) + '\n';
    }

    std::set<std::string> entered_;
    std::string list_;
};

// Copies the items as they lie in memory, so they must be plain data, and whoever reads the block
// needs the same layout and byte order.
template <class Items>
void Write(std::ostream& out, const Items& items) {
    out.write(reinterpret_cast<const char*>(std::data(items)), std::size(items) * sizeof items[0]);
}

}  // namespace

int main(int argc, char** argv) try {
    if (argc != 3) throw std::runtime_error("usage: compile_places REGIONS BLOCK < places.tsv");
    std::ios::sync_with_stdio(false);
    const std::string regions = (std::ostringstream() << std::ifstream(argv[1]).rdbuf()).str();
    std::string names;
    const std::vector<Row> rows = ReadRows(std::cin, names);
    const std::vector<PlaceBlock::Key> keys = MakeKeys(rows);
    const std::string words = RegionWords(ToNames(regions, '\n'), rows).List();
    std::vector<PlaceBlock::Node> nodes;
    for (const Row& row : rows) nodes.push_back(row.node);
    // A closing entry that is no place: it gives the last name its end.
    nodes.push_back({.name = static_cast<std::uint32_t>(names.size())});

    std::ofstream out(argv[2], std::ios::binary);
    // The lengths are what parts the sections, so they must come in the order in which these are
    // written. The nodes include the closing one; names, regions and words are counted in bytes.
    const PlaceBlock::Header header[] = {
        {keys.size(), nodes.size(), names.size(), regions.size(), words.size()}};
    Write(out, header);
    Write(out, keys);
    Write(out, nodes);
    Write(out, names + regions + words);
    // Flushing brings out late errors, such as a full disk. A file that could not be opened is
    // noticed here too.
    if (!out.flush()) throw std::runtime_error("can't write the block");
    return 0;
} catch (const std::exception& error) {
    std::cerr << "compile_places: " << error.what() << '\n';
    return 1;
}
