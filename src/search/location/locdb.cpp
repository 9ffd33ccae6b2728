/*
 * Answers questions about the tree of places directly from the table in the program: names,
 * parents, coordinates and regions by node, and nodes by the words of a name. Lookup hashes the
 * first words of a text and finds the entries by binary search; most other methods climb from a
 * node through its parents until they reach 0. The one shared instance is built on first use and
 * its public methods are const.
 */
#include "search/location/locdb.h"

#include <algorithm>
#include <tuple>

#include "model/facts/place_format.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "texts/search.h"

const LocDb& LocDb::Instance() {
    static const LocDb instance;
    return instance;
}

LocDb::LocDb()
    : block_(PlaceBlock_Get()),
      county_short_(String_Convert(String_Load(Text::CountyShort), CharLower)),
      county_long_(String_Convert(String_Load(Text::County), CharLower)) {
    // Named needs only block_, which is declared first and so is already set. Until united_states_
    // is found, IsInUnitedStates can't be relied on.
    for (const PlaceBlock::Key& entry : Named(PlaceWords_Split(u"United States", kLongestName)))
        if (entry.weak == LocOwnName) united_states_ = entry.node;
}

const PlaceBlock::Node& LocDb::NodeAt(LocNode node) const {
    // The last node only closes the names. It and every number beyond it are read as node 0, so a
    // wrong number gives no place, and NameOf can count on at[1].
    return block_.nodes[node < block_.nodes.size() - 1 ? node : 0];
}

GeoPoint LocDb::GetCoordinates(LocNode node) const {
    return {NodeAt(node).latitude / 100.0, NodeAt(node).longitude / 100.0};
}

std::u16string LocDb::NameOf(LocNode node) const {
    const PlaceBlock::Node* const at = &NodeAt(node);
    return ToUtf16(block_.names.substr(at[0].name, at[1].name - at[0].name));
}

// Springfield is followed by Sangamon, which gets " Co.", and by Illinois, which is shortened
// because it isn't first; Placed stops there. Where no state abbreviation turns up, Placed goes on
// to the top. Node 0 gives an empty text.
std::u16string LocDb::FormatPlace(LocNode node, LocName form, bool abbreviate) const {
    std::u16string text;
    for (; node; node = GetParent(node), abbreviate = true) {
        const std::u16string name = NameOf(node);
        const bool american = IsInUnitedStates(node);
        const std::u16string state =
            american && GetNodeKind(node) == LocState ? Loc2aprx_StateAbbrev(name) : u"";
        if (!text.empty()) text += u", ";
        text += abbreviate && !state.empty() ? state : name;
        if (american && GetNodeKind(node) == LocCounty) text += u" Co.";
        if (form == LocName::Alone || (form == LocName::Placed && !state.empty())) break;
    }
    return text;
}

std::span<const PlaceBlock::Key> LocDb::Named(std::span<const PlaceWord> words) const {
    // Needs the keys in ascending order. The projection returns a copy, as a key in a packed entry
    // may not be aligned for a reference.
    const auto found = std::ranges::equal_range(block_.keys, PlaceKey_Of(words), {},
                                                [](const PlaceBlock::Key& entry) { return entry.key; });
    return {found.begin(), found.end()};
}

std::vector<LocCandidate> LocDb::Lookup(std::span<const PlaceWord> words) const {
    std::vector<LocCandidate> found;
    for (std::size_t count = 1; count <= std::min(words.size(), kLongestName); ++count) {
        const auto capitals = static_cast<unsigned>(PlaceKey_Capitals(words.first(count)));
        // The word for county may belong to the name or not, so both readings are offered:
        // "Sangamon County" gives the county once with one word taken and once with two.
        const bool county_follows =
            count < words.size() && (words[count].key == county_short_ || words[count].key == county_long_);
        const int taken = static_cast<int>(count);
        for (const PlaceBlock::Key& entry : Named(words.first(count))) {
            // Drops entries that ask for more capitals than were typed.
            if (entry.capitals > capitals) continue;
            found.push_back({entry.node, taken, entry.weak});
            if (county_follows && GetNodeKind(entry.node) == LocCounty)
                found.push_back({entry.node, taken + 1, entry.weak});
        }
    }
    // A place may be found under several spellings; the best one counts.
    std::ranges::sort(found, {}, [](const LocCandidate& c) { return std::tuple(c.words, c.node, c.weak); });
    const auto twins =
        std::ranges::unique(found, {}, [](const LocCandidate& c) { return std::pair(c.words, c.node); });
    found.erase(twins.begin(), twins.end());
    return found;
}

int LocDb::LevelsUpTo(LocNode node, LocNode ancestor) const {
    for (int levels = 1; (node = GetParent(node)) != 0; ++levels)
        if (node == ancestor) return levels;
    return 0;
}

// At most one of the two terms isn't 0. From a town to the state above its county it gives 2, and
// the other way round -2.
int LocDb::Relation(LocNode a, LocNode b) const { return LevelsUpTo(a, b) - LevelsUpTo(b, a); }

LocNode LocDb::CommonAncestor(LocNode a, LocNode b) const {
    while (a && a != b && !LevelsUpTo(b, a)) a = GetParent(a);
    return a;
}

std::uint16_t LocDb::CodeOfNode(LocNode node) const {
    const LocKind kind = GetNodeKind(node);
    // The code is the node's own number, so places that aren't towns must be numbered below 65536.
    return kind == LocNone || kind == LocTown ? 0 : static_cast<std::uint16_t>(node);
}

int LocDb::RegionOfNode(LocNode node, bool inherit) const {
    while (inherit && node && !NodeAt(node).region) node = GetParent(node);
    return NodeAt(node).region;
}
