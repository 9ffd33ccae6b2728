#include "search/location/place_search.h"

#include <algorithm>
#include <array>
#include <bit>
#include <climits>
#include <tuple>

#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "search/location/place_text.h"
#include "texts/search.h"

namespace {

// Hundreds of places share some names, and each word may fork every chain. No real text comes near this.
constexpr int kMostSteps = 3'000'000;

// A place that a run of words may name.
struct Name : LocCandidate {
    std::size_t at = 0;  // its first word's place in the text
    LocKind kind = LocNone;
    std::array<LocNode, LocTown + 1> line{};      // itself and the places around it, by kind
    unsigned part = 0, last_part = 0;             // two for "Frankfurt (Oder)"
    bool begins_part = false, ends_part = false;  // but for small words

    bool FillsPart() const { return begins_part && ends_part; }
    bool LiesIn(const Name& other) const { return kind > other.kind && line[other.kind] == other.node; }
};

// Names of the text whose places lie within each other.
struct Chain {
    const Name *first = nullptr, *innermost = nullptr, *last = nullptr;
    unsigned kinds = 0;  // a bit for each that is taken: one line of the tree has one place of a kind
    unsigned parts = 0;  // a bit for each that a name fills
    int left_out = 0;    // parts that name a region which doesn't hold the place
    int size = 0, words = 0, weak = 0;
    bool followed = false;  // the last name is, by a word of another meaning
    bool loose = false;     // such a word stands beside the name of a town

    auto Rank() const {
        const int whole_parts = std::popcount(parts);
        return std::tuple(whole_parts - left_out, whole_parts, size, words);
    }
    // "Wales, United Kingdom" names one country twice, "Upper Bavaria, Bayern" one state.
    bool Repeats(const Name& name) const {
        const bool may_repeat = name.kind == LocCountry || (name.kind <= LocCounty && !name.weak);
        return may_repeat && kinds >> name.kind & 1 && innermost->line[name.kind] == name.node;
    }
    bool Takes(const Name& name) const {
        if (name.weak == LocFormerState && size < 2 && (!innermost || innermost->kind == LocTown))
            return false;
        // The Washington of "Washington Street, Boston" is no county that Boston might lie in.
        if (followed && !last->LiesIn(name)) return false;
        return !innermost || Repeats(name) ||
               (!(kinds >> name.kind & 1) && (innermost->LiesIn(name) || name.LiesIn(*innermost)));
    }
    Chain With(const Name& name) const {
        const bool repeats = Repeats(name);
        Chain chain = *this;
        if (!first) chain.first = &name;
        if (!innermost || name.kind > innermost->kind) chain.innermost = &name;
        chain.last = &name;
        chain.followed = false;
        chain.kinds |= 1u << name.kind;
        if (name.FillsPart()) chain.parts |= 1u << name.part | 1u << name.last_part;
        if (!repeats || name.kind == LocCountry) {
            chain.size += 1 + (name.part != name.last_part);
            chain.words += name.words;
        }
        if (!repeats) chain.weak += name.weak;
        const bool goes_on = last && last->last_part == name.part;
        chain.loose |= !name.begins_part && !goes_on && name.kind > LocState;
        return chain;
    }
};

// As the look-up compares names: "Scottsbluff" lies in the county of "Scotts Bluff".
std::u16string LettersOf(const std::u16string& name) {
    std::u16string letters;
    for (const PlaceWord& word : PlaceWords_Split(name, PlaceText::kMostWords)) letters += word.key;
    return letters;
}

// Capitals of states with a county or another town of that name.
bool IsCapitalWithNamesake(LocNode place) {
    constexpr std::u16string_view capitals[] = {u"Boise, Ada Co., ID", u"Des Moines, Polk Co., IA",
                                                u"Jackson, Hinds Co., MS", u"Lansing, Ingham Co., MI",
                                                u"Lincoln, Lancaster Co., NE"};
    return std::ranges::count(capitals, LocDb::Instance().FormatPlace(place, LocName::Placed)) > 0;
}

class Search {
  public:
    Search(std::u16string_view text, bool case_tells) : text_(text, case_tells) {
        for (std::size_t at = 0; at < text_.Words().size(); ++at) LookUp(at);
        DropPartsOfRegions();
        for (const std::vector<Name>& names : names_)
            for (const Name& name : names)
                if (name.kind <= LocCounty && name.FillsPart()) regions_.push_back(&name);
        for (std::size_t at = 0; at < names_.size(); ++at) TakeNames({}, at);
    }

    PlaceResult Result() {
        PlaceResult result;
        if (best_.empty()) return result;
        result.names = best_[0].size;
        // A large city may be known by an old name: but not where another large city has it.
        const auto is_city = [](const Chain& chain) { return chain.innermost->kind == LocMajorCity; };
        const int fewest_weak = std::ranges::min(best_, {}, &Chain::weak).weak;
        int weak_of_cities = INT_MAX;
        for (const Chain& chain : best_)
            if (is_city(chain)) weak_of_cities = std::min(weak_of_cities, chain.weak);
        std::erase_if(best_, [&](const Chain& chain) {
            return chain.weak > (is_city(chain) ? weak_of_cities : fewest_weak);
        });
        // "Decatur, Adams, Indiana" isn't the Adams in the county of Decatur.
        const auto place_in_text = [](const Chain& chain) { return chain.innermost->at; };
        const std::size_t first = place_in_text(std::ranges::min(best_, {}, place_in_text));
        for (const Chain& chain : best_)
            if (chain.innermost->at == first) result.places.push_back(chain.innermost->node);
        std::ranges::sort(result.places);
        result.places.erase(std::ranges::unique(result.places).begin(), result.places.end());
        Resolve(result);
        // "Jackson, Mississippi" is no county.
        if (const auto capital = std::ranges::find_if(result.places, IsCapitalWithNamesake);
            capital != result.places.end() && text_.AreSmall(0, first))
            result.places = {LocNode(*capital)};
        return result;
    }

    // The place that is written just so, and how many names that takes.
    PlaceResult WrittenAs(std::u16string_view text) const {
        if (!names_.empty())
            for (const Name& name : names_[0])
                if (name.ends_part && db_.FormatPlace(name.node, LocName::Placed) == text)
                    return {{name.node}, static_cast<int>(std::ranges::count(text, u',')) + 1};
        return {};
    }

  private:
    void LookUp(std::size_t at) {
        const std::span<const PlaceWord> words = text_.Words();
        const auto [begin, end] = text_.PartAround(at);
        // A word in brackets may belong to the name.
        const bool bracket =
            end < words.size() && words[end].ends_part && *(words[end].text.data() - 1) == u'(';
        const bool ship = text_.IsShip(begin, end);
        std::vector<Name>& names = names_.emplace_back();
        for (const LocCandidate& candidate : db_.Lookup(words.subspan(at, end - at + bracket))) {
            const std::size_t behind = at + candidate.words;
            if (ship && (at > begin || behind < end)) continue;  // "Ship Bottom" is a town
            Name name{candidate, at, db_.GetNodeKind(candidate.node)};
            for (LocNode node = name.node; node; node = db_.GetParent(node))
                name.line[db_.GetNodeKind(node)] = node;
            name.part = text_.PartOf(at);
            name.last_part = text_.PartOf(behind - 1);
            name.begins_part = text_.AreSmall(begin, at);
            name.ends_part = behind > end || text_.AreSmall(behind, end);
            names.push_back(name);
        }
    }

    // "Upper Canada" isn't all of Canada, nor "Washington County" the state.
    void DropPartsOfRegions() {
        for (std::size_t begin = 0, end = 0; begin < names_.size(); begin = end) {
            end = text_.PartAround(begin).second;
            const auto words = static_cast<int>(end - begin);
            std::vector<LocNode> whole;
            for (const Name& name : names_[begin])
                if (name.kind <= LocCounty && name.words == words) whole.push_back(name.node);
            if (whole.empty()) continue;
            for (std::size_t at = begin; at < end; ++at)
                std::erase_if(names_[at], [&](const Name& name) {
                    return name.kind <= LocCounty && name.words < words &&
                           std::ranges::find(whole, name.node) == whole.end();
                });
        }
    }

    // Whether one of the names that begin there belongs to the chain.
    bool TakeNames(const Chain& chain, std::size_t at) {
        bool taken = false;
        steps_ += static_cast<int>(names_[at].size());
        for (const Name& name : names_[at])
            if (chain.Takes(name)) taken |= Extend(chain.With(name), at + name.words);
        return taken;
    }

    // Whether the names may stand as they do.
    bool Extend(Chain chain, std::size_t from) {
        for (std::size_t at = from; at < names_.size() && steps_ < kMostSteps; ++at) {
            if (TakeNames(chain, at)) return true;
            if (text_.PartOf(at) != chain.last->last_part) continue;
            if (text_.MakesAnother(at)) return false;
            chain.followed |= !text_.StaysNear(at);
            chain.loose |= chain.followed && chain.last->kind == LocTown;
        }
        // "Trinity Church" is not the parish of Trinity.
        if (chain.size == 1 && !chain.innermost->ends_part) return false;
        // "Clapham Hill, England" may be far from any Clapham. Within a county or state it is near enough.
        if (chain.loose && !(chain.kinds & (1u << LocState | 1u << LocCounty))) return false;
        chain.left_out = LeftOut(chain);
        if (!best_.empty() && chain.Rank() > best_[0].Rank()) best_.clear();
        if (best_.empty() || chain.Rank() == best_[0].Rank()) best_.push_back(chain);
        return true;
    }

    // What stands outside of the place in the text should hold it. The text goes from small to large, or the
    // other way round.
    int LeftOut(const Chain& chain) {
        const bool reversed = chain.first->kind < chain.innermost->kind;
        const Name& outermost = reversed ? *chain.first : *chain.last;
        const auto is_outside = [&](const Name& region, const Name& of) {
            return reversed ? region.part < of.part : region.part > of.part;
        };
        unsigned left_out = 0;
        steps_ += static_cast<int>(regions_.size());
        for (const Name* region : regions_)
            if (is_outside(*region, *chain.innermost) &&
                (is_outside(*region, outermost) || region->LiesIn(outermost)))
                left_out |= 1u << region->part;
        return std::popcount(left_out & ~chain.parts);
    }

    // Or one that lies in no county, as Virginia's cities do.
    bool IsTownOfItsCounty(LocNode town) const {
        LocNode county = town;
        while (db_.GetNodeKind(county) > LocCounty) county = db_.GetParent(county);
        if (db_.GetNodeKind(county) != LocCounty) return true;
        const std::u16string name = LettersOf(db_.NameOf(town)), around = LettersOf(db_.NameOf(county));
        return around.starts_with(name) || around == u"county" + name;  // as Ireland writes them
    }

    void Resolve(PlaceResult& result) const {
        std::vector<LocNode>& places = result.places;
        const auto is_town = [&](LocNode node) { return db_.GetNodeKind(node) > LocCounty; };
        // Who means the county around a town of its name says so. "Franklin, Ohio" may be a county or a town
        // elsewhere.
        std::erase_if(places, [&](LocNode county) {
            return db_.GetNodeKind(county) == LocCounty && std::ranges::any_of(places, [&](LocNode town) {
                       return is_town(town) && db_.Relation(town, county) > 0;
                   });
        });

        std::size_t well_known = 0;
        for (const LocKind kind : {LocMajorCity, LocCountry, LocState}) {
            std::vector<LocNode> of_kind = places;
            std::erase_if(of_kind, [&](LocNode node) { return db_.GetNodeKind(node) != kind; });
            if (of_kind.size() == 1 && well_known == 0) {
                places = of_kind;
                return;
            }
            well_known += of_kind.size();
        }
        if (result.names == 1 && well_known == 0) places.clear();
        // Of several towns, the one that gave its county the name.
        const auto is_seat = [&](LocNode node) { return is_town(node) && IsTownOfItsCounty(node); };
        if (places.size() > 1 && std::ranges::count_if(places, is_seat) == 1)
            places = {*std::ranges::find_if(places, is_seat)};
    }

    const LocDb& db_ = LocDb::Instance();
    const PlaceText text_;
    std::vector<std::vector<Name>> names_;  // by the word that they begin with
    std::vector<const Name*> regions_;      // those that fill a part
    std::vector<Chain> best_;               // all of one rank
    int steps_ = 0;
};

// Someone who types no capitals at all leaves out those of names, too: "leeds, england" is Leeds. They go
// where a part begins, so that the "in" of "born in a barn" becomes no state.
std::u16string WithCapitals(std::u16string_view text) {
    std::u16string capitals(text);
    if (String_Convert(text, CharLower) != text) return capitals;
    bool begins_part = true;
    for (const PlaceWord& word : PlaceWords_Split(text, PlaceText::kMostWords)) {
        char16_t& first = capitals[word.text.data() - text.data()];
        if (begins_part) first = Char_To(first, CharUpper);
        begins_part = word.ends_part;
    }
    return capitals;
}

bool IsUnknown(std::u16string_view text) { return text.empty() || text == u"?"; }

// All that may be said of a place without saying more than its heading on a map does.
std::u16string KnownWords(LocNode place) {
    const LocDb& db = LocDb::Instance();
    std::u16string known = String_Load(Text::CountryWords) + u' ' + db.FormatPlace(place, LocName::Placed);
    for (LocNode node = place; node; node = db.GetParent(node)) {
        if (db.GetNodeKind(node) == LocState)
            known += u' ' + db.NameOf(node) + u' ' + db.FormatPlace(node, LocName::Alone, true);
        if (db.GetNodeKind(node) == LocCounty) known += u' ' + String_Load(Text::County);
    }
    return known;
}

}  // namespace

PlaceResult PlaceSearch::Find(std::u16string_view text, std::optional<FoldTable> fold) {
    text = text.substr(0, text.find(BehindPlace));
    if (fold) return Find(Match_FoldText(*fold, Match_NormalizeBlanks(text), u" ,()/"));
    const bool case_tells =
        text != String_Convert(text, CharLower) && text != String_Convert(text, CharUpper);
    if (IsUnknown(text)) return {.unknown = true};
    PlaceResult whole = Search(WithCapitals(text), case_tells).Result();
    if (const std::size_t slash = text.rfind(u'/'); slash != text.npos && slash > 0) {
        const std::u16string_view choice = text.substr(slash + 1);
        if (IsUnknown(choice)) return {.unknown = true};
        Search search(choice, case_tells);
        // A county or state, written out, must not turn into the town of its name.
        if (PlaceResult exact = search.WrittenAs(String_Trim(choice)); exact.One()) return exact;
        PlaceResult result = search.Result();
        // "Frankfurt/Main, Germany" is more than Germany.
        if (result.One() && LocDb::Instance().Relation(whole.One(), result.One()) <= 0) return result;
    }
    return whole;
}

std::u16string LocDb_TrimPlace(std::u16string_view text) {
    if (const std::size_t end = text.find(BehindPlace); end != text.npos) {
        std::u16string before = LocDb_TrimPlace(text.substr(0, end));
        return before.append(text.substr(before.empty() ? end + BehindPlace.size() : end));
    }
    const LocNode place = PlaceSearch::Find(text).One();
    if (!place) return std::u16string(text);
    const std::u16string known_text = KnownWords(place);
    const std::vector<PlaceWord> known = PlaceWords_Split(known_text, known_text.size());
    const std::vector<PlaceWord> words = PlaceWords_Split(text, text.size());

    const auto is_known = [&](const PlaceWord& word) {
        return std::ranges::any_of(known, [&](const PlaceWord& other) {
            return PlaceWord_SpelledOut(other) == PlaceWord_SpelledOut(word) &&
                   PlaceKey_Capitals({&other, 1}) <= PlaceKey_Capitals({&word, 1});
        });
    };
    std::size_t kept = words.size();
    while (kept > 0 && is_known(words[kept - 1])) --kept;
    if (kept == words.size()) return std::u16string(text);
    if (kept == 0) return {};
    const std::u16string_view before(text.data(), words[kept].text.data());
    // "Königsberg (today Kaliningrad, Russia)" stays whole.
    if (std::ranges::count(before, u'(') > std::ranges::count(before, u')')) return std::u16string(text);
    return std::u16string(before.substr(0, before.find_last_not_of(u",;: /") + 1));
}
