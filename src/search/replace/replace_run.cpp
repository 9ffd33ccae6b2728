/*
 * Searches texts handed over one at a time and stores what replaces the occurrences. Walk calls
 * the caller's function, which passes its texts to Search; Search has Ask put an occurrence to the
 * user unless all are to be replaced, and Replace checks and stores the result. They share
 * action_, the last answer: Close or Restart in it makes Search return false, so that the walk can
 * end. unasked_ covers the changes since the last question, so an error takes back only those.
 * Names need more than splicing, because a new text can change which words are read as the
 * surname.
 */
#include "search/replace/replace_run.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "model/names/name_endings.h"
#include "model/names/name_value.h"
#include "platform/base/errors/error.h"
#include "platform/base/message.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/composing.h"
#include "platform/base/text/locale.h"
#include "storage/pages/undo.h"
#include "texts/search.h"
#include "texts/undo.h"

namespace {

// Must differ from 0, which means stored, and from the numbers of user texts, which are refusals
// to be shown.
constexpr int Declined = -1;  // by the user, who needs no message

MessageAnswer Tell(int text, int style) {
    const WaitBoxHold hidden;
    return Message_Show(String_Load(static_cast<std::uint32_t>(text)), style, AnswerOk);
}

std::u16string Replace_Splice(const std::u16string& text, std::span<const TextSpan> occurrences,
                              std::u16string_view replacement) {
    // The occurrences must be in ascending order and not overlap. With "a cat, a cat", spans at 2
    // and 9 of length 3 and "dog", it copies "a ", "dog", ", a ", "dog" and then the empty rest.
    std::u16string spliced;
    std::size_t from = 0;
    for (const TextSpan& occurrence : occurrences) {
        spliced.append(text, from, occurrence.start - from).append(replacement);
        from = occurrence.End();
    }
    return spliced.append(text, from);
}

// Where a place of the text lies after the replacement. None when it was in the midst of what was replaced,
// and neither side of it stands there again.
std::optional<std::size_t> PlaceAfter(std::u16string_view text, std::size_t place,
                                      std::span<const TextSpan> occurrences,
                                      std::u16string_view replacement) {
    std::size_t moved = place;
    for (const TextSpan& occurrence : occurrences) {
        if (occurrence.start >= place) break;
        if (occurrence.End() <= place) {
            // The difference may wrap below zero when the replacement is shorter, but unsigned
            // addition still brings `moved` to the right place.
            moved += replacement.size() - occurrence.length;
            continue;
        }
        const std::u16string_view before = text.substr(occurrence.start, place - occurrence.start),
                                  behind = text.substr(place, occurrence.End() - place);
        // The place lies inside the occurrence. In "karl halsen", replaced by "karl peter halsen",
        // place 5 has "halsen" behind it; that stands at 11 after a blank, so the place moves to
        // 11. With "karl berg" there is no "halsen", but the start "karl " is still there, so it
        // stays at 5.
        std::size_t at = replacement.rfind(behind);
        if (at == replacement.npos || (at && behind[0] != u' ' && replacement[at - 1] != u' ')) {
            if (!replacement.starts_with(before)) return {};
            at = before.size();
        }
        moved += at - before.size();
    }
    return moved;
}

// "Smith John", typed the wrong way round, becomes "John Smith" or "Smith, John": what was given names is
// none any more.
bool IsTurnedRound(std::u16string_view given, std::u16string_view surname, std::u16string_view before) {
    // With "Smith, John" the old surname "John" now begins at 7, and "Smith, " before it has the
    // comma.
    if (!given.empty() && before.find(u',') != before.npos) return true;
    // The blanks at both ends let only whole words match, so "Jo" isn't found in "John". With
    // "John Smith" the span starts at 0 and covers both words, so the former given name "Smith"
    // turns up in it.
    const std::u16string words = u' ' + std::u16string(surname) + u' ';
    while (!given.empty()) {
        const std::size_t end = std::min(given.find(u' '), given.size());
        if (end && words.find(u' ' + std::u16string(given.substr(0, end)) + u' ') != words.npos) return true;
        given.remove_prefix(std::min(end + 1, given.size()));
    }
    return false;
}

// A name is read anew from its text, but what replaces a part of the surname is surname, and the rest stays
// what it was: "Karl Halsen" becomes "Karl \Halsen Berg\". "Jr." ends a name wherever it comes from.
std::u16string SpliceName(const std::u16string& text, std::span<const TextSpan> occurrences,
                          std::u16string_view replacement) {
    const std::u16string spliced = Replace_Splice(text, occurrences, replacement);
    const NameValue old = Name_SetText(text), name = Name_SetText(spliced);
    const std::u16string_view old_surname = Name_GetPart(old, NameSurname);
    // Without both a surname and given names there is no border between them to keep.
    if (old_surname.empty() || Name_GetPart(old, NameGiven).empty()) return spliced;
    const std::size_t old_first = old.parts[NameSurname].first;
    // Small letters let PlaceAfter recognize words whose case was changed. If the conversion
    // changes the length, the letters stay as they are, since the positions must fit the original
    // text too.
    const auto lower = [](std::u16string_view letters) {
        const std::u16string small = String_Convert(letters, CharLower);
        return small.size() == letters.size() ? small : std::u16string(letters);
    };
    const std::u16string small_text = lower(text), small_replacement = lower(replacement);
    const auto place = [&](std::size_t at) {
        return PlaceAfter(small_text, at, occurrences, small_replacement);
    };
    const auto begin = place(old_first), behind = place(old_first + old_surname.size());
    if (!begin || !behind || *begin >= *behind) return spliced;
    std::u16string_view surname = std::u16string_view(spliced).substr(*begin, *behind - *begin);
    if (IsTurnedRound(std::u16string_view(text).substr(0, old_first), surname, spliced.substr(0, *begin)))
        return spliced;
    // What follows a comma isn't surname. The loop then drops endings from the back: "Halsen Berg
    // Jr." leaves "Halsen Berg".
    surname = surname.substr(0, surname.find(u','));
    for (std::size_t blank; (blank = surname.rfind(u' ')) != surname.npos;) {
        const std::u16string_view word = surname.substr(blank + 1);
        if (!Name_IsGeneration(word) && !Name_IsNeverAName(word)) break;
        surname = surname.substr(0, surname.find_last_not_of(u' ', blank) + 1);
    }
    // Marks are added only when the plain text would be read differently, and never to a text that
    // already has some.
    if (surname.empty() || Name_GetPart(name, NameSurname) == surname || spliced.find(u'\\') != spliced.npos)
        return spliced;
    return spliced.substr(0, *begin) + u'\\' + std::u16string(surname) + u'\\' +
           spliced.substr(*begin + surname.size());
}

std::u16string WithFullBreaks(std::u16string_view text) {
    std::u16string shown;
    for (std::size_t i = 0; i < text.size(); ++i) {
        // The \r of a pair is skipped and its \n writes both, so a pair doesn't become two breaks.
        if (text[i] == u'\r' && i + 1 < text.size() && text[i + 1] == u'\n') continue;
        shown += text[i] == u'\r' || text[i] == u'\n' ? std::u16string_view(u"\r\n") : text.substr(i, 1);
    }
    return shown;
}

// How many characters the first words take.
template <class Iterator>
std::size_t LengthOfWords(Iterator first, Iterator last) {
    constexpr int words = 25;
    // First finishes a word that the occurrence cuts through, which doesn't count towards the 25.
    // Only blanks part words, and a short text simply ends at `last`.
    Iterator at = std::find(first, last, u' ');
    for (int word = 0; word < words; ++word)
        at = std::find(std::find_if(at, last, [](char16_t c) { return c != u' '; }), last, u' ');
    return static_cast<std::size_t>(at - first);
}

}  // namespace

ReplaceRun::ReplaceRun(FamilyFile& file, ReplaceRequest& request, ReplaceAction action, ReplaceQuestion ask)
    : file_(file), request_(request), action_(action), ask_(std::move(ask)) {
    Compile();
}

ReplaceRun::~ReplaceRun() {
    if (unasked_) unasked_->Keep();
}

void ReplaceRun::Compile() {
    pattern_ =
        TextPattern(request_.find, {.match_case = request_.match_case, .whole_words = request_.whole_words});
}

bool ReplaceRun::Walk(const std::function<void()>& walk) {
    try {
        // A restart begins the count anew for the new text. refused_ needs no reset: it fills only
        // under ReplaceAll, after which no question can ask for a restart.
        for (walk(); action_ == ReplaceAction::Restart; walk()) {
            action_ = ReplaceAction::FindNext;
            found_ = false;
            count_ = 0;
        }
        // The last replacements have no later question to confirm them.
        Confirm();
    } catch (const ProgramError&) {
        if (unasked_) {
            unasked_->TakeBack();
            Cache_SetHold(file_, false);
        }
        throw;
    }
    return action_ != ReplaceAction::Close;
}

void ReplaceRun::Confirm() {
    if (!unasked_) return;
    unasked_->Keep();
    Undo_Save(file_);
    // Opened again at once, so that later replacements can be taken back on their own, and Replace
    // doesn't take this for the first one of the run.
    unasked_.emplace(file_);
}

void ReplaceRun::Ask(const FileText& text, TextSpan occurrence) {
    const WaitBoxHold hidden;
    Confirm();
    // A copy, because ask_ may change the object that request_ refers to.
    const std::u16string sought = request_.find;
    action_ = ask_({text.label, text.text, occurrence});
    if (request_.find != sought)
        action_ = request_.find.empty() ? ReplaceAction::Close : ReplaceAction::Restart;
    // The two options may have changed even if the text to find didn't.
    Compile();
}

bool ReplaceRun::Search(FileText text) {
    const auto ended = [&] { return action_ == ReplaceAction::Close || action_ == ReplaceAction::Restart; };
    // A text that is already too long may still be changed, as long as it doesn't grow.
    text.limit = std::max(text.limit, text.text.size());
    if (!Text_IsComposed(text.text)) text.text = Text_Compose(text.text);
    bool one_by_one = false;
    for (std::size_t from = 0; !ended();) {
        const std::optional<TextSpan> first = pattern_.Find(text.text, from);
        if (!first) break;
        found_ = true;
        if (action_ != ReplaceAction::ReplaceAll) Ask(text, *first);
        // What is passed over, or refused one by one, isn't found again.
        from = first->End();
        if (action_ != ReplaceAction::Replace && action_ != ReplaceAction::ReplaceAll) continue;

        std::vector<TextSpan> occurrences{*first};
        const bool all = action_ == ReplaceAction::ReplaceAll;
        // Under Replace All the rest of the text is gathered and stored in one go.
        while (const auto next =
                   all && !one_by_one ? pattern_.Find(text.text, occurrences.back().End()) : std::nullopt)
            occurrences.push_back(*next);
        const std::size_t end = text.text.size();
        const int refusal = Replace(text, occurrences);
        if (!refusal) {
            // An emptied fact may be gone, and another stand in its place.
            if ((all && !one_by_one) || String_Trim(text.text).empty()) break;
            // The surname may have got marks around it.
            const bool is_longer = text.text.size() > end - first->length + request_.replacement.size();
            // Goes on behind the replacement, or "Halsen" in "Halsen Berg" would be found again.
            // "Karl Halsen" becoming "Karl \Halsen Berg\" has 18 characters, not 11 - 6 + 11 = 16,
            // and its first mark is at 5, so the search goes on at 5 + 11 + 1 = 17.
            from = first->start + request_.replacement.size() +
                   (is_longer && text.text.find(u'\\') <= first->start);
        } else if (refusal == Declined) {
            if (all) action_ = ReplaceAction::Close;
        } else if (occurrences.size() > 1 && refusal != Text::WouldNotFit) {  // some of them may do
            one_by_one = true;
            // Back to the first occurrence: the refused attempt changed nothing.
            from = first->start;
        } else if (all) {
            // A text can be refused several times in a row, but is listed once.
            if (refused_.empty() || refused_.back() != text.label) refused_.push_back(text.label);
            if (refusal == Text::WouldNotFit) break;
        } else {
            Tell(refusal, MessageWarning);
        }
    }
    return !ended();
}

// 0, or why the text stays as it was.
int ReplaceRun::Replace(FileText& text, std::span<const TextSpan> occurrences) {
    // The spans refer to the text before the change, and are only valid during the call of
    // `store`.
    ReplacedText replaced{
        (text.is_name ? SpliceName : Replace_Splice)(text.text, occurrences, request_.replacement),
        occurrences, request_.replacement};
    if (text.is_name) {
        // Blanks are collapsed for the checks only; `store` gets the text as spliced.
        const std::u16string name = Name_CollapseBlanks(replaced.text);
        if (Name_IsEmpty(Name_SetText(name))) return Text::NameWouldBeEmpty;
        if (name.size() > NameMaxLength) return Text::NameWouldNotFit;
        // Asked until the user agrees once, then not again in this run.
        told_of_names_ =
            told_of_names_ || Tell(Text::AskAboutNames, int{MessageOkCancel} | MessageWarning) == AnswerOk;
        if (!told_of_names_) return Declined;
    }
    if (!text.is_name && replaced.text.size() > text.limit) return Text::WouldNotFit;
    // Must come before `store`, so that the first change already belongs to the action and can be
    // taken back.
    if (!unasked_) {
        unasked_.emplace(file_, Undo::Replace);  // once undone, it can't be redone
        Cache_SetHold(file_, true);
    }
    if (const int refusal = text.store(replaced)) return refusal;
    // Only now, so that after a refusal the text here still matches what is stored.
    text.text = std::move(replaced.text);
    count_ += std::ssize(occurrences);
    changed_ = true;
    return 0;
}

ReplaceSnippet Replace_GetSnippet(std::u16string_view text, TextSpan occurrence) {
    std::u16string_view before = text.substr(0, occurrence.start), after = text.substr(occurrence.End());
    // Read backwards, so the words nearest to the occurrence are kept.
    before.remove_prefix(before.size() - LengthOfWords(before.rbegin(), before.rend()));
    after = after.substr(0, LengthOfWords(after.begin(), after.end()));
    const std::u16string shown = WithFullBreaks(before);
    // The start is measured after the breaks were widened: "a\n" before the occurrence becomes
    // three characters, so it starts at 3 instead of 2. The occurrence itself is copied unchanged,
    // so its length still holds.
    return {shown + std::u16string(text.substr(occurrence.start, occurrence.length)) + WithFullBreaks(after),
            {shown.size(), occurrence.length}};
}
