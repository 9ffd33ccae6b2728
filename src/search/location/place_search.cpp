#include "search/location/place_search.h"

#include <algorithm>
#include <array>
#include <tuple>

#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "texts/search.h"

namespace {

constexpr std::size_t kLongestText = 512, kMostWords = 32;
// Hundreds of places share some names, and each word may fork every chain. No real text comes near this.
constexpr int kMostSteps = 3'000'000;

// A place that a run of words may name.
struct Name : LocCandidate {
    std::size_t at = 0;  // its first word's place in the text
    LocKind kind = LocNone;
    std::array<LocNode, LocTown + 1> line{};  // itself and the places around it, by kind
    bool ends_part = false, fills_part = false;
    bool has_bracket = false;  // "Frankfurt (Oder)"

    bool LiesIn(const Name& other) const { return kind > other.kind && line[other.kind] == other.node; }
};

// Names of the text whose places lie within each other.
struct Chain {
    const Name* innermost = nullptr;
    const Name* last = nullptr;
    unsigned kinds = 0;  // a bit for each that is taken: one line of the tree has one place of a kind
    int whole_parts = 0, size = 0, words = 0, weak = 0;

    auto Rank() const { return std::tuple(whole_parts, size, words); }
    // `skipped`: words that name no place stand between. The Washington of "Washington Street, Boston" is no
    // county that Boston might lie in.
    bool Takes(const Name& name, bool skipped) const {
        if (!innermost) return true;
        if (skipped && !last->ends_part && !last->LiesIn(name)) return false;
        return !(kinds >> name.kind & 1) && (innermost->LiesIn(name) || name.LiesIn(*innermost));
    }
    Chain With(const Name& name) const {
        return {innermost && innermost->kind > name.kind ? innermost : &name,
                &name,
                kinds | 1u << name.kind,
                whole_parts + name.fills_part,
                size + 1 + name.has_bracket,
                words + name.words,
                weak + name.weak};
    }
};

// As the look-up compares names: "Scottsbluff" lies in the county of "Scotts Bluff".
std::u16string LettersOf(const std::u16string& name) {
    std::u16string letters;
    for (const PlaceWord& word : PlaceWords_Split(name, kMostWords)) letters += word.key;
    return letters;
}

class Search {
  public:
    explicit Search(std::u16string_view text) {
        const std::vector<PlaceWord> words = PlaceWords_Split(text.substr(0, kLongestText), kMostWords);
        for (std::size_t at = 0; at < words.size(); ++at) LookUp(words, at);
        for (std::size_t at = 0; at < words.size(); ++at)
            for (const Name& name : names_[at]) Extend(Chain().With(name), at + name.words);
    }

    PlaceResult Result() {
        PlaceResult result;
        if (best_.empty()) return result;
        result.names = best_[0].size;
        const int fewest_weak = std::ranges::min(best_, {}, &Chain::weak).weak;
        std::erase_if(best_, [&](const Chain& chain) {
            return chain.weak > fewest_weak && chain.innermost->kind != LocMajorCity;
        });
        // "Decatur, Adams, Indiana" isn't the Adams in the county of Decatur.
        const auto place_in_text = [](const Chain& chain) { return chain.innermost->at; };
        const std::size_t first = place_in_text(std::ranges::min(best_, {}, place_in_text));
        for (const Chain& chain : best_)
            if (chain.innermost->at == first) result.places.push_back(chain.innermost->node);
        std::ranges::sort(result.places);
        result.places.erase(std::ranges::unique(result.places).begin(), result.places.end());
        Resolve(result);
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
    void LookUp(std::span<const PlaceWord> words, std::size_t at) {
        std::size_t in_part = 1;
        while (!words[at + in_part - 1].ends_part) ++in_part;
        // A word in brackets may belong to the name.
        const std::size_t next = at + in_part;
        const bool bracket =
            next < words.size() && words[next].ends_part && *(words[next].text.data() - 1) == u'(';
        std::vector<Name>& names = names_.emplace_back();
        for (const LocCandidate& candidate : db_.Lookup(words.subspan(at, in_part + bracket))) {
            Name name{candidate, at, db_.GetNodeKind(candidate.node)};
            for (LocNode node = name.node; node; node = db_.GetParent(node))
                name.line[db_.GetNodeKind(node)] = node;
            name.has_bracket = name.words > static_cast<int>(in_part);
            name.ends_part = name.has_bracket || name.words == static_cast<int>(in_part);
            name.fills_part = name.ends_part && (at == 0 || words[at - 1].ends_part);
            names.push_back(name);
        }
    }

    void Extend(const Chain& chain, std::size_t from) {
        for (std::size_t at = from; at < names_.size() && steps_ < kMostSteps; ++at) {
            bool taken = false;
            steps_ += static_cast<int>(names_[at].size());
            for (const Name& name : names_[at]) {
                if (!chain.Takes(name, at > from)) continue;
                taken = true;
                Extend(chain.With(name), at + name.words);
            }
            if (taken) return;
        }
        // "Trinity Church" is not the parish of Trinity.
        if (chain.size == 1 && !chain.innermost->ends_part) return;
        if (!best_.empty() && chain.Rank() > best_[0].Rank()) best_.clear();
        if (best_.empty() || chain.Rank() == best_[0].Rank()) best_.push_back(chain);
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
        // Who means the county says so, and then it is the only one that was found.
        const auto is_town = [&](LocNode node) { return db_.GetNodeKind(node) > LocCounty; };
        if (std::ranges::any_of(places, is_town))
            std::erase_if(places, [&](LocNode node) { return db_.GetNodeKind(node) == LocCounty; });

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
    std::vector<std::vector<Name>> names_;  // by the word that they begin with
    std::vector<Chain> best_;               // all of one rank
    int steps_ = 0;
};

// Someone who types no capitals at all leaves out those of names, too: "leeds, england" is Leeds. They go
// where a part begins, so that the "in" of "born in a barn" becomes no state.
std::u16string WithCapitals(std::u16string_view text) {
    std::u16string capitals(text);
    if (String_Convert(text, CharLower) != text) return capitals;
    bool begins_part = true;
    for (const PlaceWord& word : PlaceWords_Split(text, kMostWords)) {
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
    if (fold) return Find(Match_FoldText(*fold, Match_NormalizeBlanks(text), u" ,()/"));
    if (IsUnknown(text)) return {.unknown = true};
    if (const std::size_t slash = text.rfind(u'/'); slash != text.npos && slash > 0) {
        const std::u16string_view choice = text.substr(slash + 1);
        if (IsUnknown(choice)) return {.unknown = true};
        Search search(choice);
        // A county or state, written out, must not turn into the town of its name.
        if (PlaceResult exact = search.WrittenAs(String_Trim(choice)); exact.One()) return exact;
        if (PlaceResult result = search.Result(); result.One()) return result;
    }
    return Search(WithCapitals(text)).Result();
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
