/*
 * Runs whole imports and exports against the family file that the base fixture provides. Both add
 * their outcome to one running text, while the number of warnings and the list of losses describe
 * the latest run.
 */
#pragma once
// A family file that GEDCOM is read into and written from.

#include "exchange/gedcom/export/export.h"
#include "exchange/gedcom/import/import.h"
#include "model/fields/field_text.h"
#include "model/model_test.h"
#include "storage/file/preferences.h"

struct GedcomTest : ModelTest {
    // -> the log
    std::string ImportAll(const std::string& bytes, const GedImportOptions& options = {}) {
        const GedContent content = Ged_OpenContent(bytes);
        GedImporter import(*file, content);
        import.Scan();
        import.Run(options);
        warnings = import.Log().Warnings();
        const std::string log = import.Log().Text({});
        told += "======== log of an import\n" + log;
        return log;
    }
    // The first of the lines is line 3 of the file.
    std::string Import(const std::string& lines) {
        // The lines must end with a line break, or TRLR would be joined to the last one.
        return ImportAll("0 HEAD\n1 CHAR UTF-8\n" + lines + "0 TRLR\n");
    }

    std::string Export(const GedExportOptions& options) {
        const std::string out = File_TempFile("out.ged");
        losses.clear();
        // The callback keeps the losses and answers true, whatever was lost.
        Ged_Export(*file, out, options,
                   [&](const std::vector<GedLoss>& lost) { return losses = lost, true; });
        const std::string text = File_ReadAll(out).value_or("");
        told += "======== written\n" + text;
        return text;
    }
    std::string Export() { return Export(Ged_LoadExportOptions(*file)); }

    // Only the family file is replaced, under the same path; warnings, losses and the collected
    // text stay.
    void StartAnew() {
        TearDown();
        Db_Close(file);
        File_Delete(path);
        file = Db_Create(path);
    }
    static std::string WriteFile(std::string_view name, std::string_view bytes) {
        const std::string written = File_TempFile(name);
        // Binary mode keeps line breaks as given, and the temporary stream is closed before the
        // path is returned.
        std::ofstream(written, std::ios::binary) << bytes;
        return written;
    }

    RecordNo Current() const { return DBPrefsGetCurrentInd(*file); }
    RecordNo Person(std::u16string_view name) const {
        // Numbers start at 1 and the first exact match wins, so 0 can stand for nobody.
        for (RecordNo n = 1; n < Ind_GetTableSize(*file); ++n)
            if (Ind_IsInUse(*file, n) && Ind_GetName(*file, n).text == name) return n;
        ADD_FAILURE() << "nobody is called " << ToUtf8(name);
        return 0;
    }
    std::string Text(RecordNo n, FIELDCODE code, int occurrence = 0) const {
        return ToUtf8(Rec_GetFieldText(*file, IndRef(n), code, occurrence));
    }

    int warnings = 0;
    std::vector<GedLoss> losses;
    std::string told;  // all logs and written files
};
