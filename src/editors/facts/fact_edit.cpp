/*
 * Turns what was typed on a facts page into changes of one record. Typed text is tidied and
 * compared with the row first, so that retyping the same thing leaves no undo action, and a row
 * that is left with nothing is deleted. Writes that can disturb the order end in Settle, which
 * sorts the record and finds the fact again. A place from before a change is therefore stale, and
 * callers have to go on with the one that is returned.
 */
#include "editors/facts/fact_edit.h"

#include <algorithm>

#include "model/facts/fact_labels.h"
#include "model/facts/fact_order.h"
#include "model/fields/judgements.h"
#include "model/kin/family_ops.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "storage/pages/undo.h"
#include "texts/editors.h"
#include "texts/shared.h"
#include "texts/undo.h"

namespace {

// With 1499 occurrences one more is accepted, with 1500 the name is refused.
constexpr int MostOfAFact = 1500;  // occurrences

// False also for a fact without a label, which is then treated like a fixed one: it can't be
// renamed for everybody.
bool IsUsersOwn(const FamilyFile& file, bool marriage, FactNo fact) {
    const std::vector<FactLabel>& labels = FactLabel_List(file, marriage);
    const auto found = std::ranges::find(labels, fact, &FactLabel::number);
    return found != labels.end() && found->may_rename;
}

// Tabs are taken out wherever they stand, blanks only at the ends. The result can be empty, and
// callers test for that.
std::u16string Tidy(std::u16string_view typed) {
    std::u16string name(typed);
    std::erase(name, u'\t');
    return String_Trim(name);
}

// A new fact can't be called like a fixed field, such as "Height": lists would show the two alike.
std::u16string Facts_NormaliseFactName(std::u16string name, bool marriage) {
    // Needs a name that isn't empty; AcceptName has returned before for one that is.
    name[0] = Char_To(name[0], CharUpper);
    if (const FIELDCODE field = Field_CodeByName(name, Caption::Name);
        field && Fact_Number(field) == FactNone)
        name += u" " + String_Trim(String_Load(marriage ? Text::MarriageFactSuffix : Text::FactSuffix));
    // The cut falls on the start of a character, so that no surrogate pair is split. It can leave
    // a blank at the end, hence the second trim.
    name.resize(Text_CharacterStart(name, std::min(name.size(), FactLabelMaxLength)));
    return String_Trim(name);
}

}  // namespace

// ---- names of facts ----

FIELDCODE FactEdit::Find(std::u16string_view name) const {
    return Fact_FieldCode(FactLabel_Find(file_, record_.marriage, name), FactDate);
}

FIELDCODE FactEdit::FindOrAdd(std::u16string_view name) {
    return Fact_FieldCode(FactLabel_FindOrAdd(file_, record_.marriage, name), FactDate);
}

std::optional<std::u16string> FactEdit::AcceptName(std::u16string_view typed) const {
    const bool marriage = record_.marriage;
    std::u16string name = Tidy(typed);
    if (name.empty()) return {};
    // Only a name that this kind of record doesn't know yet is looked up among the labels of the
    // other kind. A fixed label there refuses it, while a label of the user's own may exist for
    // both kinds.
    if (!Find(name)) {
        const FactNo other = FactLabel_Find(file_, !marriage, name);
        if (other != FactNone && !IsUsersOwn(file_, !marriage, other)) {
            if (ask_) ask_->TellOtherKind(marriage);
            return {};
        }
        name = Facts_NormaliseFactName(name, marriage);
    }
    // Looked up again, because the capital, the suffix or the cut may have turned the name into
    // one that exists.
    const FIELDCODE code = Find(name);
    if (!code) return name;
    if (Fact_Count(file_, record_, code) >= MostOfAFact) return Refuse(Text::TooManyOfAFact), std::nullopt;
    // An existing label wins with its stored spelling over the typed one.
    return FactLabel_GetText(file_, Fact_Number(code));
}

std::optional<std::u16string> FactEdit::ConfirmName(std::u16string_view typed) const {
    const auto name = AcceptName(typed);
    // An existing name needs no question. A new one needs a yes, and so it is refused when there
    // is nobody to ask.
    return name && (Find(*name) || (ask_ && ask_->ConfirmNewFact(*name))) ? name : std::nullopt;
}

// A name has no date, and less room than a comment.
bool FactEdit::ConfirmAsName(bool has_date, bool too_long) const {
    if (!has_date && !too_long) return true;
    // Too long alone gives NameIsCut, a date alone NameLosesDate, and both together NameLosesBoth.
    return ask_ && Fields()->Confirm(!has_date  ? Text::NameIsCut
                                     : too_long ? Text::NameLosesBoth
                                                : Text::NameLosesDate);
}

FactEdit::Result FactEdit::Refuse(int warning) const {
    if (ask_) Fields()->Warn(warning);
    return {};
}

// ---- after a change ----

// Sorting gives alternates other numbers: the occurrence is found again by what it holds.
FactPlace FactEdit::Settle(FactPlace place) {
    // Read before the sort, while the old occurrence number still holds. With code 0 the value
    // stays empty, and the method only sorts.
    const FactValue value = place.code ? Fact_Get(file_, record_, place.code, place.occurrence) : FactValue{};
    Fact_Sort(file_, record_);
    if (record_.marriage) Rec_ResortMarriage(file_, record_.number);
    if (Fact_IsEmpty(value)) return {};
    const auto holds_it = [&](int occurrence) {
        const FactValue other = Fact_Get(file_, record_, place.code, occurrence);
        return other.date == value.date && other.line == value.line && other.citations == value.citations;
    };
    // The old place is tried first, so that among equal alternates the fact stays where it was.
    if (holds_it(place.occurrence)) return place;
    // Searches from the last occurrence down and stops at 0 without testing it. With three
    // occurrences it tests 2 and 1, and what matches neither is taken to be at 0.
    place.occurrence = Fact_Count(file_, record_, place.code) - 1;
    while (place.occurrence > 0 && !holds_it(place.occurrence)) --place.occurrence;
    return place;
}

FactPlace FactEdit::Prefer(FactPlace place) {
    Fact_MakeFirst(file_, record_, place.code, place.occurrence);
    // Fact_MakeFirst has brought the fact to occurrence 0, so Settle starts from there and not
    // from the old number.
    return Settle({place.code, 0});
}

void FactEdit::TellDate(FactPlace place) const {
    // Alternates behind the first one aren't reported.
    if (!ask_ || !place.code || place.occurrence > 0) return;
    if (place.code == IND_DATE_0 || place.code == IND_DATE_1) ask_->DateStored(record_.number);
    if (Field_BaseField(place.code) != MRG_DATE_0) return;
    // A marriage is checked through its partners; a missing one has record number 0 and is
    // skipped.
    for (const RecordNo partner : {Rec_GetHusband(file_, record_.number), Rec_GetWife(file_, record_.number)})
        if (partner) ask_->DateStored(partner);
}

// ---- a row ----

FactEdit::Result FactEdit::Delete(const FactRow& row) {
    if (row.IsPrimaryName()) return Refuse(Text::NameMustStay);
    const UndoAction action(file_, Undo::DeleteFact);
    // Remembered before the deletion and written back when no MRG_DATE_0 is left.
    const int kind = record_.marriage ? Mrg_GetKind(file_, record_.number) : 0;
    Fact_Delete(file_, record_, row.place.code, row.place.occurrence);
    if (record_.marriage && !Fact_Count(file_, record_, MRG_DATE_0))
        Mrg_SetKind(file_, record_.number, kind);  // partners stay partners
    // Gives a place with code 0, by which callers see that the row is gone.
    return Settle({});
}

FactEdit::Result FactEdit::SetDate(const FactRow& row, std::u16string typed) {
    typed = String_Trim(typed);
    // No value means that the typed text didn't become a date. That is a refusal, unlike
    // DateEmpty, which is a valid way to clear the field.
    const auto date = FldValue_ResolveDateError(file_, row.place.code, typed, Fields());
    if (!date) return {};
    if (*date == row.date) return row.place;
    // Without a text and citations the date was all that the fact had, so clearing it deletes the
    // fact.
    if (*date == DateEmpty && row.text.empty() && !row.citations) return Delete(row);
    UndoAction action(file_, Undo::ChangeFact);
    typed = DateToString(&file_, *date);
    if (!Rec_SetFieldText(file_, record_, row.place.code, row.place.occurrence, typed, nullptr)) return {};
    const FactPlace place = Settle(row.place);
    // Kept before TellDate, so that the checks it starts come after a finished change.
    action.Keep();
    TellDate(place);
    return place;
}

FactEdit::Result FactEdit::SetText(const FactRow& row, std::u16string_view typed) {
    std::u16string text = row.IsName() ? Name_CollapseBlanks(typed) : String_Trim(typed);
    if (text == row.text) return row.place;
    if (row.IsPrimaryName()) {
        // An emptied primary name comes here too and never reaches the deletion below.
        if (!ask_ || !ask_->ConfirmRename(record_.number, text)) return {};
    } else if (text.empty() && row.date == DateEmpty && !row.citations) {
        return Delete(row);
    }
    UndoAction action(file_, row.IsPrimaryName() ? Undo::RenamePerson : Undo::ChangeFact);
    const auto [code, occurrence] = row.place;
    if (!Rec_SetFieldText(file_, record_, Field_FactPart(code, FactText), occurrence, text, nullptr))
        return {};
    const FactPlace place = Settle(row.place);
    action.Keep();
    // row.text is still the text from before the change, which the checks compare with the stored
    // one.
    if (row.IsName() && ask_) ask_->NameStored(record_.number, place.occurrence, Name_SetText(row.text));
    return place;
}

FactEdit::Result FactEdit::SetFactName(const FactRow& row, std::u16string_view typed) {
    const FIELDCODE from = row.place.code;
    if (Tidy(typed).empty()) return Delete(row);
    // Tested ahead of the primary name, so that typing its own label again isn't met with a
    // warning.
    if (Find(Tidy(typed)) == from) return row.place;
    if (row.IsPrimaryName()) return Refuse(Text::NameMustStay);
    const auto name = ConfirmName(typed);
    if (!name) return {};
    FIELDCODE to = Find(*name);
    // Compared once more, since ConfirmName may have led the typed name back to the label it came
    // from.
    if (to == from) return row.place;
    const bool own = IsUsersOwn(file_, record_.marriage, Fact_Number(from));
    if (own && !ask_) return {};
    // A no doesn't cancel the change: only this row then moves to the other name.
    const bool for_all = own && ask_->RenameForAll(row.name, *name);
    // Nobody knows what the others' facts hold.
    if (to == IND_NAME &&
        !ConfirmAsName(for_all || row.date != DateEmpty, for_all || row.text.size() > NameMaxLength))
        return {};

    const UndoAction action(file_, Undo::ChangeFactName);
    // A name that no label has yet is simply written into the old label. The facts keep their
    // code, and the row its place.
    if (for_all && !to) {
        FactLabel_SetText(file_, Fact_Number(from), *name);
        return row.place;
    }
    if (!to) to = FindOrAdd(*name);
    // This row first, so that it can be found again.
    const int before = Fact_Count(file_, record_, to);
    Fact_Move(file_, record_, from, to, row.place.occurrence);
    const int count = Fact_Count(file_, record_, to);
    // With 2 occurrences before and 3 after the move, the row is at occurrence 2. If the count
    // didn't grow, nothing arrived and the code stays 0.
    FactPlace place = count > before ? FactPlace{to, count - 1} : FactPlace{};
    if (for_all) {
        while (Fact_Count(file_, record_, from) > 0) Fact_Move(file_, record_, from, to, 0);
        // The record's own facts have gone ahead one by one, always from occurrence 0 as the rest
        // move up. The label is deleted last, when no fact should need it any more.
        Fact_MoveAll(file_, from, to);
        FactLabel_Delete(file_, Fact_Number(from));
    }
    return Settle(place);
}

FactEdit::Result FactEdit::MakePreferred(const FactRow& row) {
    if (row.preferred) return row.place;
    if (row.IsName() && row.text.empty()) return Refuse(Text::EmptyNamePreferred);
    const UndoAction action(file_, Undo::ChangeFact);
    return Prefer(row.place);
}

// ---- a new fact ----

FactEdit::Result FactEdit::Add(NewFact fact, bool surely) {
    // Even `surely` goes through AcceptName; it only saves the question about a new name.
    const auto name = surely ? AcceptName(fact.name) : ConfirmName(fact.name);
    if (!name) return {};
    const bool is_name = Find(*name) == IND_NAME;
    fact.date = String_Trim(fact.date);
    fact.text = is_name ? Name_CollapseBlanks(fact.text) : String_Trim(fact.text);
    if (is_name && !ConfirmAsName(!fact.date.empty(), fact.text.size() > NameMaxLength)) return {};
    // A fact that has no label yet takes the dates that any fact of its kind takes.
    const FIELDCODE like = Find(*name) ? Find(*name) : record_.marriage ? MRG_DATE_2 : IND_DATE_14;
    // Whatever date was typed for a name is dropped here, after the user has agreed to that.
    const auto date = is_name ? DateEmpty : FldValue_ResolveDateError(file_, like, fact.date, Fields());
    if (!date || (*date == DateEmpty && fact.text.empty())) return {};

    UndoAction action(file_, Undo::AddFact);
    FactPlace place{FindOrAdd(*name)};
    // The count is the number of the first free occurrence: with 2 present, the date and the text
    // both go to occurrence 2.
    place.occurrence = Fact_Count(file_, record_, place.code);
    if (*date != DateEmpty) Fact_SetDate(file_, record_, place.code, place.occurrence, *date);
    if (!fact.text.empty()) Fact_SetLineText(file_, record_, place.code, place.occurrence, fact.text);
    if (is_name || *date != DateEmpty) Rec_ForgetJudgements(file_, record_, place.code);
    place = fact.preferred ? Prefer(place) : Settle(place);
    action.Keep();
    if (is_name && ask_) ask_->NameStored(record_.number, place.occurrence, {});
    if (*date != DateEmpty) TellDate(place);
    return place;
}

// Uses only the name and `preferred` of the fact; its date and text are ignored.
FactEdit::Result FactEdit::AddCited(const NewFact& fact, const std::function<void(FactPlace)>& cite) {
    const auto name = ConfirmName(fact.name);
    if (!name) return {};
    UndoAction action(file_, Undo::AddFact);
    const FIELDCODE code = FindOrAdd(*name);
    const int before = Fact_Count(file_, record_, code);
    cite({code, before});
    if (Fact_Count(file_, record_, code) == before) {
        // Takes back a label too that FindOrAdd has just made.
        action.TakeBack();
        return {};
    }
    // Sorted already: without a date and a text it stands before all other alternates.
    FactPlace place{code, 0};
    const auto is_bare = [](const FactValue& value) {
        return value.date == DateEmpty && !value.line && value.name.text.empty();
    };
    // Tests occurrences 0 to before - 1 for the first one without date and text. When none is
    // bare, the loop ends at `before`, the last one.
    while (place.occurrence < before && !is_bare(Fact_Get(file_, record_, code, place.occurrence)))
        ++place.occurrence;
    // A bare name isn't made the preferred one, just as MakePreferred refuses an empty name.
    return fact.preferred && code != IND_NAME ? Prefer(place) : place;
}
