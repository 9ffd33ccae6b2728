// What the program asks about a text that it doesn't understand, and what the answer becomes.

#include <gtest/gtest.h>

#include "driver/drive.h"
#include "model/fields/field_questions_dialog.h"
#include "model/fields/field_text.h"
#include "model/kin/family_ops.h"
#include "model/model_startup.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "storage/file/lifecycle.h"
#include "storage/pages/undo.h"

namespace {

TEST(FieldQuestions, AnAnswerIsStoredAsIfItHadBeenTyped) {
    Db_Startup();
    Model_Startup();
    const std::string path = File_TempFile("asked.vkw");
    std::unique_ptr<FamilyFile> file = Db_Create(path);
    Undo_BeginAction(*file, 0);
    const RecordRef person = IndRef(Rec_NewInd(*file, SexUnknown));
    DialogQuestions questions(*file, nullptr);
    // The cases share one person, so each starts from the last stored answer. A plain OK takes
    // what is proposed: F for the sex, 1999 for 99. Where an answer is still not enough, such as
    // 66 for a year, the question comes again until 1066 is given; a range with two short years
    // asks twice.
    const struct {
        FIELDCODE code;
        const char16_t* typed;
        const char* steps;
        const char* stored;  // as it shows afterwards; none when it was refused
    } cases[] = {
        {IND_SEX, u"x", "choose #100 \"Male\"\nclick OK", "M"},
        {IND_SEX, u"x", "click OK", "F"},
        {IND_SEX, u"x", "choose #100 \"Unknown\"\nclick OK", "?"},
        {IND_SEX, u"x", "click Cancel", nullptr},
        {IND_DATE_0, u"5 Mar 99", "click OK", "March 5, 1999"},
        {IND_DATE_0, u"5 Mar 99", "choose #101 \"1799\"\nclick OK", "March 5, 1799"},
        {IND_DATE_0, u"5 Mar 99", "key Ctrl+A\ntype 66\nclick OK\nkey Ctrl+A\ntype 1066\nclick OK",
         "March 5, 1066"},
        {IND_DATE_0, u"97 - 99", "choose #101 \"1897\"\nclick OK\nchoose #101 \"1899\"\nclick OK",
         "1897 - 1899"},
        {IND_DATE_0, u"99", "click Cancel\nexpect #112 = 99\nclick Cancel", nullptr},
        {IND_DATE_0, u"5 Mrz 1850",
         "expect \"Birth\"\nclick OK\nkey Home\ntype 1\nclick OK\n"
         "key Ctrl+A\ntype 15 Mar 1850\nclick OK",
         "March 15, 1850"},
        {IND_DATE_0, u"never", "click Cancel", nullptr},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.steps);
        // Kept because a refused answer must leave the field as it was: after Cancel the sex still
        // shows the ? of the case before.
        const std::u16string before = Rec_GetFieldText(*file, person, c.code);
        std::u16string text = c.typed;
        Drive_Play(c.steps);
        // The call opens the questions itself and returns only when they are answered, so the
        // steps must be queued by then. False means that nothing was stored.
        EXPECT_EQ(Rec_SetFieldText(*file, person, c.code, 0, text, &questions), c.stored != nullptr);
        Drive_Finish();
        EXPECT_EQ(ToUtf8(Rec_GetFieldText(*file, person, c.code)), c.stored ? c.stored : ToUtf8(before));
    }
    // The file is closed before it is deleted from the disk.
    Db_Close(file);
    File_Delete(path);
}

}  // namespace
