// Whatever names somebody in the settings of views, saved views and books: who is meant after people were
// copied, merged, deleted or hidden.

#include "merge_test.h"
#include "model/copy/copy_people.h"
#include "search/tools/privatize.h"
#include "storage/books/book_care.h"
#include "storage/books/books.h"
#include "storage/objects/attachment.h"
#include "storage/objects/attachment_origin.h"
#include "storage/objects/object_store.h"
#include "storage/styles/placed_items.h"

namespace {

// Built from the list of all style keys, so a new key that names a person or a marriage is set and
// checked by these tests without a change here.
constexpr std::pair<StyleKey, StyleKind> keys[] = {
#define STYLE_KEY(name, number, kind) {number, StyleKind::kind},
    STYLE_KEYS(STYLE_KEY)
#undef STYLE_KEY
};

struct NamedPeople : MergeTest {
    // Puts Anna into every kind of place that can name somebody. The people themselves are members
    // declared further down, but members are initialised before this body runs, so their numbers
    // are ready.
    NamedPeople() {
        const BookItem item =
            Book_InsertItem(*file, Book_GetSavedViews(*file), BookKind_FromView(3, PermAncestorTree));
        const RecordNo tree = Style_GetPermanent(*file, PermAncestorTree);
        Book_SetItemPerson(*file, item, {anna, marriage});
        Book_SetItemStyle(*file, item, Style_CopyToFile(*file, tree, *file));
        // Three styles get the same content: the permanent tree, the copy that belongs to the
        // saved view, and the style of the book around it. Code that cares for only one of them
        // leaves a second answer in Named.
        for (const RecordNo style : {tree, Book_GetItemStyle(*file, item), Book_GetStyle(*file, item.book)}) {
            for (const auto& [key, kind] : keys)
                if (kind == StyleKind::Individual || kind == StyleKind::Marriage)
                    Style_SetValue(*file, style, key, kind == StyleKind::Marriage ? marriage : anna);
            for (const StyleKey title : {Opt::Title, Opt::FamilyTitle})
                Style_SetString(*file, style, title, u"A tree");
            BoxDelta_StoreBoxes(*file, style, PlacedKind::Ancestors, {{anna, 1, 1, {5, 6}}});
            // The picture belongs to the style and has no person's record as its owner, so its
            // origin is what ties it to Anna. It gets an object storage of its own, so that a copy
            // has something to carry over.
            const RecordNo picture = Attch_Create(*file, 0);
            Attch_SetFlag(*file, picture, ATTCH_STYLE_OWNER, true);
            const FILEID id = ObjStore_NewFileId(*file, ObjKind::Storage);
            std::unique_ptr<CompoundStorage> storage;
            file->storage->CreateStorage(ObjStore_StreamName(id), true, storage);
            Attch_SetType(*file, picture, AttchOle);
            Attch_SetObj(*file, picture, id);
            Attch_SetOrigin(*file, picture, {anna});
            BoxDelta_StorePictures(*file, style, {{picture, 1, 50, 3, 4}});
        }
        Cache_Commit(*file);
    }

    // Tells a cleared reference from a dangling one: 0 is "nobody", while a number whose record is
    // no longer in use is "unknown". No expected text holds "unknown", so a reference left behind
    // fails the test.
    static std::string WhoIs(const FamilyFile& in, RecordNo n) {
        return !n ? "nobody" : Ind_IsInUse(in, n) ? ToUtf8(Ind_GetName(in, n).text) : "unknown";
    }
    // Each answer once, for all settings together.
    static std::string Named(const FamilyFile& in) {
        // The set sorts the answers and drops repeats, so expected texts are in alphabetical
        // order. Three styles that all name Anna give one "Anna Berg"; if one of them still named
        // her after a merge, both names would appear.
        std::set<std::string> told;
        for (const RecordNo style : Book_ListStyles(in)) {
            for (const auto& [key, kind] : keys) {
                const RecordNo n = Style_GetValue(in, style, key);
                // A setting of 0 adds nothing, so forgotten people vanish from the text. Only the
                // saved view below reports "nobody", because its item stays when its person goes.
                if (n && kind == StyleKind::Individual) told.insert(WhoIs(in, n));
                // A marriage is told by its wife, so the couple of Per and Anna reads "couple Anna
                // Berg" and shows when the wife was replaced.
                if (n && kind == StyleKind::Marriage)
                    told.insert(Mrg_IsMrg(in, n) ? "couple " + WhoIs(in, Rec_GetWife(in, n)) : "unknown");
            }
            for (const StyleKey title : {Opt::Title, Opt::FamilyTitle})
                if (!Style_GetString(in, style, title).empty()) told.insert("titled");
            for (const MovedBox& box : BoxDelta_LoadBoxes(in, style, PlacedKind::Ancestors))
                told.insert("moved " + WhoIs(in, box.individual));
            for (const PlacedPicture& picture : BoxDelta_LoadPictures(in, style))
                told.insert("photo of " + WhoIs(in, Attch_GetOrigin(in, picture.attachment)[0]));
        }
        for (const BookItem& item : Book_GetItems(in, Book_GetSavedViews(in)))
            told.insert("saved for " + WhoIs(in, Book_GetItemPerson(in, item).individual));
        std::string all;
        for (const std::string& one : told) all += (all.empty() ? "" : ", ") + one;
        return all;
    }
    std::string NamedInCopy(const std::function<void(FamilyFile& target)>& copy) {
        copy(*other);
        return Named(*other);
    }

    // The order of declaration is the order of creation: the marriage needs Per and Anna to exist
    // already.
    const RecordNo zoe = Person(*file, u"Zoe Lee", u"1800", SexFemale),
                   anna = Person(*file, u"Anna Berg", u"1995", SexFemale),
                   ann = Person(*file, u"Ann Berg", u"1995", SexFemale),
                   per = Person(*file, u"Per Berg", u"1790"), marriage = Family(*file, per, anna);
    const std::string before =
        "Anna Berg, couple Anna Berg, moved Anna Berg, photo of Anna Berg, saved for Anna Berg, titled";
};

TEST_F(NamedPeople, AreTheSameInACopy) {
    ASSERT_EQ(Named(*file), before);
    for (const RecordNo n : {anna, per}) file->marks.Set(n, true);
    EXPECT_EQ(NamedInCopy([&](FamilyFile& target) { Db_CopyMarked(*file, target, {.preferences = true}); }),
              before);
}

TEST_F(NamedPeople, AreForgottenInACopyWithoutThem) {
    // Per comes along without his wife. The couple must be forgotten too, and the titles with the
    // people they were about.
    for (const RecordNo n : {zoe, per}) file->marks.Set(n, true);
    EXPECT_EQ(NamedInCopy([&](FamilyFile& target) { Db_CopyMarked(*file, target, {.preferences = true}); }),
              "saved for nobody");
}

TEST_F(NamedPeople, AreTheSurvivorsAfterAMerge) {
    // The first one goes and the second survives. Anna's marriage passes to Ann as well, which is
    // why the couple changes its name.
    MergeJob(*file).merger.Merge_Individuals(anna, ann);
    Cache_Commit(*file);
    EXPECT_EQ(Named(*file),
              "Ann Berg, couple Ann Berg, moved Ann Berg, photo of Ann Berg, saved for Ann Berg, titled");
}

TEST_F(NamedPeople, AreForgottenWithWhomIsDeletedAndComeBackWithUndo) {
    const auto remove = [&] {
        // The action ends when the lambda returns, so it is complete before Undo_Toggle is called.
        const UndoAction action(*file, 77);
        Rec_DeleteWithLinks(*file, anna);
    };
    remove();
    Undo_Toggle(*file);
    Cache_Commit(*file);
    EXPECT_EQ(Named(*file), before);
    remove();
    Cache_Commit(*file);
    // The freed number is given out again. Any reference that was not cleared would now name Zach
    // Lee instead of an unknown person, a mistake that is harder to notice.
    EXPECT_EQ(Person(*file, u"Zach Lee"), anna) << "gets her number";
    EXPECT_EQ(Named(*file), "saved for nobody");
}

// Nobody knows any more whether she was living.
TEST_F(NamedPeople, WhoHasLeftTheFileIsNotShownInAPrivateCopy) {
    const RecordNo chart = Style_GetPermanent(*file, PermAncestorTree);
    // Only this chart passes from Anna to Zoe, and marriages map to themselves. The picture keeps
    // its own origin, which the loop sets for each case.
    Style_MapPeople(*file, chart,
                    {[&](RecordNo n) { return n == anna ? zoe : n; }, [](RecordNo n) { return n; }});
    const RecordNo picture = BoxDelta_LoadPictures(*file, chart)[0].attachment;
    for (const auto& [owner, told] : {std::pair(zoe, "photo of Zoe Lee"), {OriginGone, ""}}) {
        Attch_SetOrigin(*file, picture, {owner});
        // The old file object goes before its file is deleted. Each round needs an empty target,
        // or the photo of the first round would still be found in the second.
        other = nullptr;
        File_Delete(other_path);
        other = Db_Create(other_path);
        const std::string shown = NamedInCopy([&](FamilyFile& target) { Privatize_Copy(*file, target); });
        // An empty text is found in any string, so for OriginGone this line proves nothing; the
        // last check of the loop covers that case.
        EXPECT_NE(shown.find(told), shown.npos) << shown;
        EXPECT_EQ(shown.find("photo of Anna"), shown.npos) << shown;
        EXPECT_EQ(shown.find("photo") != shown.npos, owner == zoe) << shown;
    }
}

TEST_F(NamedPeople, LoseTheirTitlesInAPrivateCopy) {
    for (const RecordNo style : Book_ListStyles(*file))
        if (Style_GetValue(*file, style, Opt::TitleIndividual) == anna)
            Style_SetString(*file, style, Opt::Title, u"Forebears of a prisoner");
    const std::string shown = NamedInCopy([&](FamilyFile& target) {
        file->marks.Clear();
        Privatize_Copy(*file, target);
    });
    // Compared with the full list, the photo and the titles are missing: a title is free text and
    // can tell something about Anna even where her name doesn't occur in it.
    EXPECT_EQ(shown, "Anna Berg, couple Anna Berg, moved Anna Berg, saved for Anna Berg");
}

}  // namespace
