/*
 * Fills a temporary family file with random people and commits it; the file is closed and deleted
 * when its owner goes. The random numbers have fixed seeds, so the same count gives the same
 * people in each run, and two files made alike hold equal people. The names come from one list
 * that is built at first use and shared by all files of the process. Nobody has relatives here:
 * benchmarks that need families add them afterwards.
 */
#pragma once
// A family file with people as they are in a large one: a name, and a birth and a death with their places.

#include <random>
#include <string>
#include <vector>

#include "model/model_startup.h"
#include "model/people/individual.h"
#include "platform/base/files/files.h"
#include "storage/file/lifecycle.h"
#include "storage/pages/undo.h"

inline constexpr RecordNo many = 100000;

// Names as they are in a family file: few given names, some thousand surnames of quite different frequency.
inline const std::vector<NameValue>& Names() {
    static const std::vector<NameValue> names = [] {
        const char16_t* syllables[] = {u"an",  u"ber", u"dal", u"er",  u"gar", u"hol", u"jon", u"ki",
                                       u"lin", u"mar", u"nor", u"ols", u"per", u"ri",  u"sen", u"ton"};
        const char16_t* given[] = {u"Anna", u"Anna Maria", u"Elizabeth", u"Jean",   u"John",
                                   u"José", u"John Henry", u"Mary",      u"Thomas", u"William"};
        std::mt19937 random(1);
        std::vector<NameValue> all;
        for (int i = 0; i < 20000; ++i) {
            std::u16string surname;
            // The lower of two draws favours the front of the list: "an" comes up in 31 of 256
            // cases, "ton" in 1.
            for (int n = 0; n < 3; ++n) surname += syllables[std::min(random() % 16, random() % 16)];
            surname[0] -= 'a' - 'A';
            all.push_back(Name_SetText(given[random() % 10] + (u' ' + surname)));
        }
        return all;
    }();
    return names;
}

struct People {
    explicit People(RecordNo count) {
        Db_Startup();
        Model_Startup();
        file = Db_Create(path);
        for (RecordNo i = 0; i < count; ++i) {
            const RecordNo n = Ind_New(*file);
            Ind_SetName(*file, n, IND_NAME, SomeName());
            for (const int fact : {0, 1}) {
                Ind_SetFactDate(*file, n, IND_DATE_0 + fact, SomeDate());
                Ind_SetFactLine(*file, n, IND_LINE_0 + fact, u"Voss, Hordaland, Norway");
            }
            Cache_CommitIfSpilled(*file);
        }
        Cache_Commit(*file);
    }
    ~People() {
        Db_Close(file);
        File_Delete(path);
    }
    const NameValue& SomeName() { return Names()[random() % Names().size()]; }
    DateValue SomeDate() { return DateSet(1700 + static_cast<int>(random() % 300), 5, 1, DatePlain); }

    // Numbers the paths, so that two files can be open at the same time, as when one is appended
    // to another.
    static inline int made = 0;
    std::string path = File_TempFile("bench" + std::to_string(++made) + ".vkw");
    std::unique_ptr<FamilyFile> file;
    std::mt19937 random{2};
};
