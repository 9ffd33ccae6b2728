#include "search/replace/replace_run.h"

#include <algorithm>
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

constexpr int Declined = -1;  // by the user, who needs no message

MessageAnswer Tell(int text, int style) {
    const WaitBoxHold hidden;
    return Message_Show(String_Load(static_cast<std::uint32_t>(text)), style, AnswerOk);
}

std::u16string Replace_Splice(const std::u16string& text, std::span<const TextSpan> occurrences,
                              std::u16string_view replacement) {
    std::u16string spliced;
    std::size_t from = 0;
    for (const TextSpan& occurrence : occurrences) {
        spliced.append(text, from, occurrence.start - from).append(replacement);
        from = occurrence.End();
    }
    return spliced.append(text, from);
}

// A name is read anew from its text, but what replaces a part of the surname is surname, and the rest stays
// what it was: "Karl Halsen" becomes "Karl \Halsen Berg\". "Jr." ends a name wherever it comes from.
std::u16string SpliceName(const std::u16string& text, std::span<const TextSpan> occurrences,
                          std::u16string_view replacement) {
    const std::u16string spliced = Replace_Splice(text, occurrences, replacement);
    const NameValue old = Name_SetText(text), name = Name_SetText(spliced);
    const std::u16string_view old_surname = Name_GetPart(old, NameSurname);
    if (old_surname.empty() || Name_GetPart(old, NameGiven).empty()) return spliced;
    std::size_t first = old.parts[NameSurname].first, end = first + old_surname.size();
    const std::size_t old_first = first, old_end = end;
    for (const TextSpan& occurrence : occurrences) {
        const bool is_before = occurrence.End() <= old_first, is_behind = occurrence.start >= old_end;
        if (!is_before && !is_behind && (occurrence.start < old_first || occurrence.End() > old_end))
            return spliced;  // of more parts than the surname
        const std::size_t longer = replacement.size() - occurrence.length;
        if (is_before) first += longer;
        if (!is_behind) end += longer;
    }
    std::u16string surname = spliced.substr(first, end - first);
    for (std::size_t blank; (blank = surname.rfind(u' ')) != surname.npos;) {
        if (!Name_IsEnding(std::u16string_view(surname).substr(blank + 1))) break;
        surname.resize(surname.find_last_not_of(u" ,", blank) + 1);
    }
    if (Name_GetPart(name, NameSurname) == surname || spliced.find(u'\\') != spliced.npos) return spliced;
    return spliced.substr(0, first) + u'\\' + surname + u'\\' + spliced.substr(first + surname.size());
}

std::u16string WithFullBreaks(std::u16string_view text) {
    std::u16string shown;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == u'\r' && i + 1 < text.size() && text[i + 1] == u'\n') continue;
        shown += text[i] == u'\r' || text[i] == u'\n' ? std::u16string_view(u"\r\n") : text.substr(i, 1);
    }
    return shown;
}

// How many characters the first words take.
template <class Iterator>
std::size_t LengthOfWords(Iterator first, Iterator last) {
    constexpr int words = 25;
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
        for (walk(); action_ == ReplaceAction::Restart; walk()) {
            action_ = ReplaceAction::FindNext;
            found_ = false;
            count_ = 0;
        }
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
    unasked_.emplace(file_);
}

void ReplaceRun::Ask(const FileText& text, TextSpan occurrence) {
    const WaitBoxHold hidden;
    Confirm();
    const std::u16string sought = request_.find;
    action_ = ask_({text.label, text.text, occurrence});
    if (request_.find != sought)
        action_ = request_.find.empty() ? ReplaceAction::Close : ReplaceAction::Restart;
    Compile();
}

bool ReplaceRun::Search(FileText text) {
    const auto ended = [&] { return action_ == ReplaceAction::Close || action_ == ReplaceAction::Restart; };
    text.limit = std::max(text.limit, text.text.size());
    if (!Text_IsComposed(text.text)) text.text = Text_Compose(text.text);
    bool one_by_one = false;
    for (std::size_t from = 0; !ended();) {
        const std::optional<TextSpan> first = pattern_.Find(text.text, from);
        if (!first) break;
        found_ = true;
        if (action_ != ReplaceAction::ReplaceAll) Ask(text, *first);
        from = first->End();
        if (action_ != ReplaceAction::Replace && action_ != ReplaceAction::ReplaceAll) continue;

        std::vector<TextSpan> occurrences{*first};
        const bool all = action_ == ReplaceAction::ReplaceAll;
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
            from = first->start + request_.replacement.size() +
                   (is_longer && text.text.find(u'\\') <= first->start);
        } else if (refusal == Declined) {
            if (all) action_ = ReplaceAction::Close;
        } else if (occurrences.size() > 1 && refusal != Text::WouldNotFit) {  // some of them may do
            one_by_one = true;
            from = first->start;
        } else if (all) {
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
    ReplacedText replaced{
        (text.is_name ? SpliceName : Replace_Splice)(text.text, occurrences, request_.replacement),
        occurrences, request_.replacement};
    if (text.is_name) {
        const std::u16string name = Name_CollapseBlanks(replaced.text);
        if (Name_IsEmpty(Name_SetText(name))) return Text::NameWouldBeEmpty;
        if (name.size() > NameMaxLength) return Text::NameWouldNotFit;
        told_of_names_ =
            told_of_names_ || Tell(Text::AskAboutNames, int{MessageOkCancel} | MessageWarning) == AnswerOk;
        if (!told_of_names_) return Declined;
    }
    if (!text.is_name && replaced.text.size() > text.limit) return Text::WouldNotFit;
    if (!unasked_) {
        unasked_.emplace(file_, Undo::Replace);  // once undone, it can't be redone
        Cache_SetHold(file_, true);
    }
    if (const int refusal = text.store(replaced)) return refusal;
    text.text = std::move(replaced.text);
    count_ += std::ssize(occurrences);
    changed_ = true;
    return 0;
}

ReplaceSnippet Replace_GetSnippet(std::u16string_view text, TextSpan occurrence) {
    std::u16string_view before = text.substr(0, occurrence.start), after = text.substr(occurrence.End());
    before.remove_prefix(before.size() - LengthOfWords(before.rbegin(), before.rend()));
    after = after.substr(0, LengthOfWords(after.begin(), after.end()));
    const std::u16string shown = WithFullBreaks(before);
    return {shown + std::u16string(text.substr(occurrence.start, occurrence.length)) + WithFullBreaks(after),
            {shown.size(), occurrence.length}};
}
