/*
 * Builds a source file with six people, four marriages, a citation, a note and a picture, for
 * tests that copy it into a second file. Tests mark the people first and call Copy after, which
 * leaves the new file open as target until the destructor closes and deletes it. The record
 * numbers kept as members belong to the source file; a copied record's number comes from the
 * CopiedPeople that Copy returns.
 */
#pragma once
// A small family with all that hangs on it, and a second file to copy it into.

#include "model/copy/copy_people.h"
#include "model/fields/field_text.h"
#include "model/model_test.h"
#include "model/people/attachment_list.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "storage/file/old_formats.h"
#include "storage/objects/object_store.h"

// Two wives, a child of each, and a child's wife who isn't copied:
//   first = man = second
//       son   daughter
//       son = stranger
struct CopyPeopleTest : ModelTest {
    CopyPeopleTest() {
        const auto set = [&](RecordRef record, FIELDCODE code, std::u16string text) {
            EXPECT_TRUE(Rec_SetFieldText(*file, record, code, 0, text, nullptr)) << code;
        };
        const auto person = [&](Sex sex, const char16_t* name) {
            const RecordNo n = Rec_NewInd(*file, sex);
            set(IndRef(n), IND_NAME, name);
            return n;
        };
        stranger = person(SexFemale, u"Vigdis Dahl");
        man = person(SexMale, u"Olav Berg");
        first = person(SexFemale, u"Kari Lund");
        second = person(SexFemale, u"Anna Vik");
        son = person(SexMale, u"Nils Berg");
        daughter = person(SexFemale, u"Liv Berg");
        // Zero stands for no wife or no child, so one helper also makes the childless marriage and
        // the one where the man has no partner.
        const auto family = [&](RecordNo husband, RecordNo wife, RecordNo child) {
            const RecordNo marriage = Rec_NewMrg(*file);
            Rec_AddMarriage(*file, husband, marriage, true, false);
            if (wife) Rec_AddMarriage(*file, wife, marriage, false, false);
            if (child) Rec_AddChild(*file, child, {marriage});
            return marriage;
        };
        with_first = family(man, first, son);
        with_second = family(man, second, daughter);
        with_stranger = family(son, stranger, 0);
        alone = family(man, 0, 0);
        // It is the man's second marriage, so a copy that lost the preference and fell back on his
        // first would show.
        Ind_SetNumber(*file, man, IND_PREF_MRG, Rec_FindMarriage(*file, with_second, man));
        Mrg_SetKind(*file, with_second, MarriagePartners);
        for (const RecordNo marriage : {with_second, alone}) set(MrgRef(marriage), MRG_DATE_0, u"3 Jun 1901");
        set(MrgRef(with_second), MRG_LINE_0, std::u16string(100, u'x'));
        // An uncited source made first keeps the cited book from being the first source, so a
        // mix-up of source numbers can show.
        Cite_NewSourceWithFields(*file, {.title = u"Another"});
        const RecordNo book = Cite_NewSourceWithFields(*file, {.title = u"Parish book"});
        Cite_Add(*file, MrgRef(with_second), MRG_DATE_0, {book, u"", u"17", u"", false});
        Note_Set(*file, IndRef(daughter), u"Sailed in 1923.");

        // One picture that the family and the son show, and that he prefers.
        const RecordNo picture = Attch_Create(*file, 0);
        const FILEID id = ObjStore_NewFileId(*file, ObjKind::Storage);
        std::unique_ptr<CompoundStorage> storage;
        EXPECT_EQ(file->storage->CreateStorage(ObjStore_StreamName(id), true, storage), S_OK);
        // The storage only has to exist; it is let go here, before the picture takes its id.
        storage.reset();
        Attch_SetObj(*file, picture, id);
        Attch_SetType(*file, picture, AttchOle);
        Attch_SetText(*file, picture, ATTCH_CAPTION, u"The farm");
        Attch_SetIndOwner(*file, picture, son);
        Rec_SetAttch(*file, IndRef(son), 10, picture);
        Rec_SetAttch(*file, IndRef(son), 2, picture);
        // The family shows the picture through a second attachment record, so that one record
        // names the son as owner and the other the marriage.
        const RecordNo again = Attch_Duplicate(*file, picture, 0);
        Attch_SetMrgOwner(*file, again, with_second);
        Rec_SetAttch(*file, MrgRef(with_second), 10, again);
        Cache_Commit(*file);
    }
    ~CopyPeopleTest() override {
        Db_Close(target);
        File_Delete(target_path);
    }
    // Adds to the marks already set and clears none; a test that wants fewer people calls
    // Cache_ClearMarks first.
    void Mark(std::vector<RecordNo> people) {
        for (const RecordNo n : people) Ind_SetFlag(*file, n, IND_TEMP_1, true);
    }
    // Closes the new file in the wanted format and opens it again, so that tests see what was read
    // back from disk. Tests that copy more than once close the target and delete its file in
    // between.
    CopiedPeople Copy(const CopyPeople& how) {
        target = Db_CreateVersion(target_path, true, how.version);
        CopiedPeople copied = Db_CopyMarked(*file, *target, how);
        Db_CloseAsVersion(target, how.version);
        target = Db_Open(target_path);
        return copied;
    }
    std::u16string Name(RecordNo n) const { return Rec_GetFieldText(*target, IndRef(n), IND_NAME); }

    const std::string target_path = File_TempFile("copy.vkw");
    std::unique_ptr<FamilyFile> target;
    RecordNo stranger, man, first, second, son, daughter, with_first, with_second, with_stranger, alone;
};
