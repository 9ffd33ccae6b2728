// All settings of a family file's styles: what an older file's become, and what a copied file gets.

#include "storage/family_test.h"
#include "storage/styles/style_defaults.h"
#include "storage/styles/style_store.h"
#include "support/kept_text.h"
#include "support/what_changed.h"

namespace {

struct WholeStyles : FamilyTest {
    static bool IsNumber(StyleKind kind) {
        return kind == StyleKind::Number || kind == StyleKind::Individual || kind == StyleKind::Marriage;
    }
    // Groups are shown by their size and pictures by whether there is one, because their numbers
    // would differ between two files with equal settings. Whatever else isn't a number is written
    // as the hex digits of its bytes.
    static std::string Shown(const FamilyFile& of, const StyleEntry& entry) {
        const StyleKind kind = Style_KindOf(entry.key);
        if (IsNumber(kind)) return std::to_string(entry.value);
        if (kind == StyleKind::Group) return "group " + std::to_string(Group_GetSize(of, entry.value));
        if (kind == StyleKind::Attachment) return entry.value ? "a picture" : "no picture";
        std::string hex;
        for (const std::uint8_t byte : Style_ReadValue(of, entry)) {
            hex += "0123456789abcdef"[byte >> 4];
            hex += "0123456789abcdef"[byte & 15];
        }
        return hex;
    }
    // Lists only what each permanent style holds itself, not what it takes from its parents. One
    // that can't be loaded leaves just its heading.
    static std::string All(const FamilyFile& of) {
        std::string all;
        for (int n = 0; n < PermanentStyleCount; ++n) {
            all += "== " + std::string(Style_PermanentName(n)) + "\n";
            const StyleTable* table = Style_Load(of, Style_GetPermanent(of, n));
            if (!table) continue;
            for (const StyleEntry& entry : std::vector(table->Entries())) {
                std::ostringstream key;
                // The property in hex and the sub-index in decimal, so key 0x2801 is shown as
                // 2800+1.
                key << std::hex << Style_Property(entry.key) << "+" << std::dec
                    << entry.key - Style_Property(entry.key);
                all += key.str() + " = " + Shown(of, entry) + "\n";
            }
        }
        return all;
    }
    // Every number is the user's own.
    void ChangeAll() {
        for (int n = 0; n < PermanentStyleCount; ++n) {
            const RecordNo style = Style_GetPermanent(*file, n);
            StyleTable table = *Style_Load(*file, style);
            // Goes through a copy of the entries, since Set changes the table's own while the loop
            // runs.
            for (const StyleEntry& entry : std::vector(table.Entries()))
                if (IsNumber(Style_KindOf(entry.key))) table.Set(entry.key, entry.qualifier, 77);
            Style_Save(*file, style, table);
        }
    }
};

TEST_F(WholeStyles, OfEachOlderFormatGetTheseValues) {
    std::string all, last;
    // From the newest format down, each result is compared with the one before, so the kept text
    // has under each format only what changes from that step to the next. The first is compared
    // with the styles as ChangeAll left them.
    for (int version = CurrentFormatVersion; version >= 17; --version) {
        Reopen();
        // Puts the numbers back to 77, so that one which the filling sets shows up in this round
        // again.
        ChangeAll();
        if (last.empty()) last = All(*file);
        Style_SetDefaults(*file, version, false);
        const std::string now = All(*file);
        all += "format " + std::to_string(version) + "\n" + WhatChanged(last, now);
        last = now;
    }
    ExpectAsKept("older_styles", all);
}

// But for groups and pictures, which are the other file's own.
TEST_F(WholeStyles, AreCopiedWithAllThatTheUserChanged) {
    ChangeAll();
    const std::string other_path = File_TempFile("other.vkw");
    std::unique_ptr<FamilyFile> other = Db_Create(other_path);
    // People and marriages keep their numbers, so a difference between the two lists comes from
    // the copying and not from renumbering.
    const auto same = [](RecordNo n) { return n; };
    Style_CopyPermanentToFile(*file, *other, {same, same});
    ExpectAsKept("copied_styles", WhatChanged(All(*file), All(*other)));
    Db_Close(other);
    File_Delete(other_path);
}

}  // namespace
