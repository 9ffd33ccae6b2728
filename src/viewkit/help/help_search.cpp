// The search for help.

#include <algorithm>
#include <numeric>
#include <utility>

#include "platform/base/text/composing.h"
#include "platform/base/text/locale.h"
#include "viewkit/help/help_file.h"

namespace {

using Words = std::vector<std::u16string>;

// They say nothing about the subject of a question.
constexpr std::u16string_view kFillWords[] = {
    u"a",  u"an", u"and", u"are", u"can", u"do", u"does", u"for", u"from", u"have", u"how",   u"i",   u"in",
    u"is", u"it", u"me",  u"my",  u"of",  u"on", u"or",   u"the", u"to",   u"what", u"where", u"with"};

// A word's forms differ in these. What is left must be long enough to mean something.
constexpr struct {
    std::u16string_view text;
    std::size_t shortest_stem;
} kEndings[] = {{u"ies", 4}, {u"ions", 4}, {u"ion", 4}, {u"ing", 3}, {u"ed", 4},
                {u"es", 4},  {u"s", 3},    {u"e", 4},   {u"y", 4}};

// In small letters without accents. A hyphen or apostrophe within a word is passed over: "e-mail" is "email".
Words WordsOf(std::u16string_view text) {
    Words words;
    bool within = false;
    for (const char16_t c : Text_PlainLetters(text)) {
        if (within && (c == u'-' || c == u'\'')) continue;
        const bool before = std::exchange(within, Char_Type(c) & (CharIsLetter | CharIsDigit));
        if (!within) continue;
        if (!before) words.emplace_back();
        words.back() += c;
    }
    return words;
}

std::u16string_view StemOf(std::u16string_view word) {
    for (const auto& [ending, shortest] : kEndings)
        if (word.ends_with(ending) && word.size() >= ending.size() + shortest && !word.ends_with(u"ss"))
            return word.substr(0, word.size() - ending.size());
    return word;
}

struct TopicWords {
    Words title, keys, text;

    // A title says more than a key, and a key more than a word of the text. 0 where the word doesn't stand.
    int Weight(std::u16string_view stem) const {
        const auto has = [&](const Words& words) {
            return std::ranges::any_of(words, [&](const auto& word) { return word.starts_with(stem); });
        };
        return has(title) ? 9 : has(keys) ? 4 : has(text) ? 1 : 0;
    }
};

struct Rating {
    int words = 0;  // how many of those that were typed
    double weight = 0;
};

}  // namespace

std::vector<int> HelpFile_Search(const HelpTopics& topics, std::u16string_view typed) {
    std::vector<int> places(topics.size());
    std::iota(places.begin(), places.end(), 0);
    Words wanted = WordsOf(typed);
    std::erase_if(wanted, [](const auto& word) { return std::ranges::count(kFillWords, word) > 0; });
    if (wanted.empty() || topics.empty()) return places;

    std::vector<TopicWords> words;
    for (const HelpTopic& topic : topics)
        words.push_back({WordsOf(topic.title), WordsOf(topic.keys), WordsOf(topic.text)});
    std::vector<Rating> ratings(topics.size());
    for (const std::u16string& word : wanted) {
        std::vector<int> weights;
        for (const TopicWords& topic : words) weights.push_back(topic.Weight(StemOf(word)));
        // A word that few topics have tells more than one that stands everywhere.
        const auto found = std::ranges::count_if(weights, [](int weight) { return weight > 0; });
        for (const int place : places)
            if (weights[place]) {
                ++ratings[place].words;
                ratings[place].weight += static_cast<double>(weights[place]) / static_cast<double>(found);
            }
    }
    const int most = std::ranges::max(ratings, {}, &Rating::words).words;
    std::erase_if(places, [&](int place) { return !most || ratings[place].words < most; });
    std::ranges::stable_sort(places, [&](int a, int b) {
        if (ratings[a].weight != ratings[b].weight) return ratings[a].weight > ratings[b].weight;
        return topics[a].title.size() < topics[b].title.size();
    });
    return places;
}
