#pragma once
// A family file, and short ways to put people into it.

#include <optional>
#include <vector>

#include "model/facts/facts.h"
#include "model/fields/field_text.h"
#include "model/model_test.h"
#include "model/people/attachment_list.h"
#include "model/people/marriage.h"
#include "storage/objects/attachment.h"

using People = std::vector<RecordNo>;

inline DateValue Date(std::u16string_view text) { return DateFromString(nullptr, text).date; }

// A user who gives up at every question.
struct Refusals : FieldQuestions {
    std::optional<int> AskCentury(int) override { return {}; }
    std::optional<std::u16string> CorrectDate(FIELDCODE, std::u16string_view, int) override { return {}; }
    std::optional<Sex> AskSex() override { return {}; }
    bool Confirm(int) override { return false; }
    void Warn(int text) override { told = text; }
    int told = 0;
};

struct SearchTest : ModelTest {
    RecordNo Person(std::u16string_view name, Sex sex = SexMale, std::u16string_view born = {},
                    std::u16string_view died = {}) {
        const RecordNo n = Rec_NewInd(*file, sex);
        Ind_SetName(*file, n, IND_NAME, Name_SetText(name));
        Ind_SetFactDate(*file, n, IND_DATE_0, Date(born));
        Ind_SetFactDate(*file, n, IND_DATE_1, Date(died));
        return n;
    }
    RecordNo Family(RecordNo husband, RecordNo wife, const People& children = {}) {
        const RecordNo marriage = Rec_NewMrg(*file);
        if (husband) Rec_AddMarriage(*file, husband, marriage, true);
        if (wife) Rec_AddMarriage(*file, wife, marriage, false);
        for (const RecordNo child : children) Rec_AddChild(*file, child, {marriage, {}, {}});
        return marriage;
    }
    RecordNo Picture(RecordNo individual, std::u16string_view caption) {
        const RecordNo picture = Attch_Create(*file, individual);
        Attch_SetIndOwner(*file, picture, individual);
        Attch_SetText(*file, picture, ATTCH_CAPTION, caption);
        const int slot = AttchFixedPositions + 1 + Rec_GetScrapbookCount(*file, IndRef(individual));
        Rec_SetAttch(*file, IndRef(individual), slot, picture);
        return picture;
    }
    FIELDCODE Fact(std::u16string_view label, FactPart part) {
        return Field_FactPart(Field_IndFactByName(*file, label), part);
    }
    std::string Field(RecordRef record, FIELDCODE field, int occurrence = 0) const {
        return ToUtf8(Rec_GetFieldText(*file, record, field, occurrence));
    }
    std::string Name(RecordNo n) const { return Field(IndRef(n), IND_NAME); }
};
