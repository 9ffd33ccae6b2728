/*
 * The fixture puts sample bytes on disk, passes them to the matching importer together with the
 * open family file, and gives the text of the import's log back to the test. Dos and Single write
 * to `source`, Multi writes to `folder`, and a further import overwrites those files. Fact and
 * PlacesAndSources turn the resulting records into short strings for comparison, while Refusal
 * runs an import on trial and undoes it.
 */
#pragma once
// A family file that files of the older formats are read into.

#include "../merge/merge_test.h"
#include "exchange/oldformats/dos_convert.h"
#include "exchange/oldformats/multi_db.h"
#include "exchange/oldformats/single_db.h"
#include "model/fields/field_lists.h"
#include "model/fields/fields.h"
#include "model/kept_family.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "old_samples.h"
#include "storage/file/preferences.h"
#include "storage/styles/style.h"

struct OldFormatsFixture : MergeTest {
    // A folder that was not created is no error for remove_all, and a link inside is removed
    // without its target.
    ~OldFormatsFixture() override { std::filesystem::remove_all(folder); }

    // The log is read before it is deleted, and one that can't be read counts as empty.
    std::string Log(const OldImported& imported) {
        const std::string log = File_ReadAll(imported.log).value_or("");
        File_Delete(imported.log);
        told += "======== log of an import\n" + log;
        return log;
    }
    std::string Dos(const std::string& bytes) {
        return Log(OldFile_Convert(OldFile_Load(WriteBytes(source, bytes)), {*file, path, true}));
    }
    std::string Multi(const MultiSample& sample) {
        return Log(MultiDb_Import(sample.Write(folder), {*file, path, true}));
    }
    std::string Single(const std::string& bytes) {
        return Log(SingleDb_Import(WriteBytes(source, bytes), {*file, path, true}));
    }
    // The error, after which all is taken back.
    template <class Import>
    int Refusal(Import import) {
        Cache_SetHold(*file, true);
        const int error = ErrorOf(import);
        if (!error) TearDown();
        Cache_SetHold(*file, false);
        Cache_Rollback(*file);
        return error;
    }
    // Answers date and text with a bar between them, such as "1921|" for a burial without a place.
    // Occurrences count from 0.
    std::string Fact(RecordRef record, std::u16string_view label, int occurrence = 0) const {
        const FIELDCODE fact =
            (record.marriage ? Field_MrgFactByLabel : Field_IndFactByLabel)(*file, label, FactDate);
        return ToUtf8(Rec_GetFieldText(*file, record, fact, occurrence) + u'|' +
                      Rec_GetFieldText(*file, record, Field_FactPart(fact, FactText), occurrence));
    }

    // What is known of every fact but the name: "Birth York (Register)".
    std::string PlacesAndSources(RecordRef record) const {
        std::u16string all;
        for (const FactTally& fact : Field_ListFacts(*file, record)) {
            if (fact.code == IND_NAME) continue;
            all += Field_GetLabel(file.get(), fact.code) + u' ' +
                   Rec_GetFieldText(*file, record, Field_FactPart(fact.code, FactText)) + u" (";
            // Text and page follow each other without a blank, so "Wed" and "p. 7" read "(Wedp.
            // 7)".
            for (const Citation& citation : Cite_Read(*file, record, fact.code))
                all += citation.text + citation.page;
            all += u") ";
        }
        return ToUtf8(all);
    }

    // The slash at the end lets tests append a file name directly.
    const std::string source = File_TempFile("older.bin"), folder = File_TempFile("SMITH") + "/";
    std::string told;  // all logs
};
using OldFormatsTest = KeptFamily<OldFormatsFixture>;
