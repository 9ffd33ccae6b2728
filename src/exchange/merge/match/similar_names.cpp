#include "exchange/merge/match/similar_names.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "model/names/name_equivalents.h"
#include "platform/base/text/locale.h"

namespace {

bool IsInitial(std::u16string_view word) { return word.size() == 1 || (word.size() == 2 && word[1] == u'.'); }

}  // namespace

bool Dup_ApproxContains(std::u16string_view a, std::u16string_view b) {
    constexpr int percent = 33;
    if (b.size() < a.size()) std::swap(a, b);
    const int allowed = percent * static_cast<int>(a.size()) / 100 - static_cast<int>(b.size() - a.size());
    if (allowed < 0) return false;
    // Mistakes in the first i letters of the shorter text, when they end at this letter of the longer one.
    std::vector<int> costs(a.size() + 1);
    std::iota(costs.begin(), costs.end(), 0);
    for (const char16_t letter : b) {
        int diagonal = 0;
        for (std::size_t i = 1; i < costs.size(); ++i)
            diagonal = std::exchange(
                costs[i], std::min({diagonal + (a[i - 1] != letter), costs[i] + 1, costs[i - 1] + 1}));
        if (costs.back() <= allowed) return true;
    }
    return false;
}

SimilarNames::SimilarNames() { WordOf({}); }

SimilarNames::Word SimilarNames::WordOf(std::u16string text) {
    const auto [found, is_new] = numbers_.try_emplace(text, static_cast<Word>(words_.size()));
    if (is_new) words_.push_back({std::move(text)});
    return found->second;
}

SimilarNames::Key SimilarNames::KeyOf(const NameValue& name) {
    Key key;
    if (Name_IsEmpty(name)) return key;
    std::u16string whole;
    for (int part = 0; part < NamePartCount; ++part) {
        const std::u16string_view text = Name_GetPart(name, static_cast<NamePart>(part));
        key.parts[part] = WordOf(String_Convert(text, CharUpper));
        whole.append(text).push_back(u'\n');
    }
    key.exact = WordOf(std::move(whole));
    return key;
}

std::u16string_view SimilarNames::SurnameStart(const Key& key, std::size_t letters) const {
    return std::u16string_view(words_[key.parts[NameSurname]].text).substr(0, letters);
}

bool SimilarNames::IsSameGivenName(Word a, Word b, Sex sex) {
    if (!a || !b) return false;
    if (a == b) return true;
    if (const std::u16string& one = words_[a].text, &other = words_[b].text;
        one[0] == other[0] && (IsInitial(one) || IsInitial(other)))
        return true;
    const std::size_t list = sex <= SexFemale ? sex : SexUnknown;
    if (!words_[a].equivalents[list]) {
        std::vector<Word> forms;
        for (std::u16string& form : Name_Equivalents(words_[a].text, static_cast<Sex>(list)))
            forms.push_back(WordOf(std::move(form)));
        words_[a].equivalents[list] = std::move(forms);
    }
    const std::vector<Word>& forms = *words_[a].equivalents[list];
    return std::ranges::find(forms, b) != forms.end();
}

bool SimilarNames::AreSurnamesNear(Word a, Word b) {
    if (!a || !b || a == b) return true;
    const auto [known, is_new] = near_surnames_.try_emplace(std::uint64_t{a} << 32 | b);
    if (is_new) known->second = Dup_ApproxContains(words_[a].text, words_[b].text);
    return known->second;
}

bool SimilarNames::MayBeGivenName(const Key& a, Word given_of_b, Sex sex) {
    return a.parts[NameGiven] == given_of_b || IsSameGivenName(a.parts[NameGiven], given_of_b, sex) ||
           IsSameGivenName(a.parts[NameMiddle], given_of_b, sex);
}

bool SimilarNames::AreSimilar(const Key& a, const Key& b, Sex sex) {
    if (a.parts[NameSuffix] && b.parts[NameSuffix] && a.parts[NameSuffix] != b.parts[NameSuffix])
        return false;
    const auto same = [&](NamePart of_a, NamePart of_b) {
        return IsSameGivenName(a.parts[of_a], b.parts[of_b], sex);
    };
    const bool given_names_fit =
        same(NameGiven, NameGiven)
            ? !a.parts[NameMiddle] || !b.parts[NameMiddle] || same(NameMiddle, NameMiddle)
            : same(NameGiven, NameMiddle) && same(NameMiddle, NameGiven);
    return given_names_fit && AreSurnamesNear(a.parts[NameSurname], b.parts[NameSurname]);
}
