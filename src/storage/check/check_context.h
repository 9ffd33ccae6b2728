#pragma once
// For the tests behind check.h. They live with the records they test; each module enters its own at start-up.
//
// A test reports what it finds. When the file is repaired (`context.fix`), it also mends it, and answers
// whether what it tested can be used now.

#include <functional>
#include <string_view>
#include <vector>

#include "platform/base/dates/date.h"
#include "platform/base/resources/texts.h"
#include "storage/check/check.h"
#include "storage/records/aux_record.h"
#include "storage/records/field_code.h"

struct CheckContext {
    const FamilyFile& file;
    FamilyFile* fix = nullptr;  // the same file, while it is repaired

    // The record under test. Chains and side records must belong to it.
    CheckSubject subject = CheckSubject::File;
    std::uint64_t number = 0;
    int occurrence = 0;  // of the alternate or custom fact under test, from 1; labels in messages show it

    CheckReport report;

    // As what, and how often, the records of AUX.DB are referred to: a repair believes many links more than
    // one damaged record.
    struct AuxClaim {
        std::uint8_t type = 0;   // 255: as several things
        std::uint8_t count = 0;  // up to 255
    };
    std::vector<AuxClaim> claims;         // in this run
    std::vector<AuxClaim> claims_before;  // in the check before a repair
    MarkSet used;                         // records that somebody has already
};

// The passes, in this order. The storage has its own; a pass that nobody entered is left out.
enum class CheckPass {
    Header,  // counts and reserved areas
    Preferences,
    FactLabels,
    Individuals,
    AuxRecords,  // marriages and attachments
    Links,       // repairs only: what individuals, marriages and attachments know of one another
    Styles,
    Books,
    Journal,     // the research journal
    NameSearch,  // the name search's report; checks only
    Objects,
    Notes,
    Indexes,
    Count
};
void Check_SetPass(CheckPass pass, void (*run)(CheckContext& context));
// What a field is called in messages.
void Check_SetLabels(std::u16string (*label)(const FamilyFile& file, FIELDCODE field));
std::u16string Check_FieldLabel(const CheckContext& context, FIELDCODE field);
// A test of each stored picture or object, for the module that knows what is in it.
void Check_SetObjectTest(void (*test)(CheckContext& context, FILEID id, RecordNo attachment));

// Reports one finding about the subject. The message is a pattern for Text_Format.
void Check_LogError(CheckContext& context, int test, std::u16string_view message,
                    const std::vector<TextArg>& arguments = {});
inline TextArg Check_Number(std::uint64_t n) { return static_cast<long long>(n); }

// False when the tests met what can't be read. The user's Stop is no damage: it goes on to the caller.
bool Check_Attempt(const std::function<void()>& tests);
// The tests of one record. When reading it raises an error, that is a finding too, 99990, and the check goes
// on behind it. False then.
bool Check_Subject(CheckContext& context, CheckSubject subject, std::uint64_t number,
                   const std::function<void()>& tests);

// Sets the subject, and puts the former one back at the end of the scope.
class CheckScope {
  public:
    CheckScope(CheckContext& context, CheckSubject subject, std::uint64_t number)
        : context_(context), subject_(context.subject), number_(context.number) {
        context.subject = subject;
        context.number = number;
    }
    ~CheckScope() {
        context_.subject = subject_;
        context_.number = number_;
    }
    CheckScope(const CheckScope&) = delete;
    CheckScope& operator=(const CheckScope&) = delete;

  private:
    CheckContext& context_;
    CheckSubject subject_;
    std::uint64_t number_;
};

// Each adds its own small number to the base test number. 0 is sound.
//
// A record of the type that belongs to the subject: base + 1 out of range, 2 free, 3 of another type, 4 of
// another owner, 5 used twice.
bool Aux_CheckRef(CheckContext& context, RecordNo n, FIELDCODE type, int base);
// A chain of elements of the size: also base + 5 too long, 6 too short, 7 with a broken element.
bool Chain_Check(CheckContext& context, RecordNo head, FIELDCODE type, int base,
                 std::size_t element_size = 1);
// A line's characters and the number of its texts: base + 8 and 9. False when the line must be emptied.
bool Line_Check(CheckContext& context, RecordNo head, FIELDCODE field, int parts, int base);
// Of a date: base + 1.
bool Check_DateValue(CheckContext& context, FIELDCODE field, int base, DateValue date);
// A style with all that it owns. `name` follows the messages about the style, `place` those about its moved
// boxes. False when it can't be used.
bool Style_Check(CheckContext& context, RecordNo style, const std::u16string& name,
                 const std::u16string& place = {});
// An attachment's own data and its ring; whose it is, is up to the model.
void Attch_Check(CheckContext& context, RecordNo n);
int Attch_GetOwnerKind(const FamilyFile& file, RecordNo n);  // as it is stored
void Check_Objects(CheckContext& context);

void Check_Startup();  // Db_Startup calls it
