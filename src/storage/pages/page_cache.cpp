/*
 * Keeps pages of the family file in memory, so that records are read and changed here and reach
 * the streams only with a commit. A request finds its Place by stream and number; a missing page
 * is read, and unchanged pages form a list by last use, from whose old end they are dropped. The
 * first change takes a page out of that list and keeps it until it is settled or dropped. A commit
 * calls Cache_WriteChangedPages first and Cache_SettlePages after the container's own commit.
 * After an undo the changed versions stay, hidden behind the committed ones, for a redo.
 */
#include "storage/pages/page_cache.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/message.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/base/system.h"
#include "storage/file/lifecycle.h"
#include "storage/file/streams.h"
#include "storage/pages/undo.h"
#include "texts/shared.h"

namespace {

constexpr std::size_t min_limit = 64, max_limit = 4096;
// Shared by all open files, though each has a cache of its own. A new value drops nothing by
// itself; it counts when DropOldest runs next.
std::size_t page_limit = max_limit;

struct Page {
    alignas(16) std::uint8_t bytes[PageSize];
    FileStream stream;
    std::uint32_t number;
    Page *newer, *older;  // unchanged pages only, by their last use
};

// While an action is undone a page may be there in both versions.
struct Place {
    // Each page lies on the heap, so its address survives both a growing table and the move from
    // one pointer to the other.
    std::unique_ptr<Page> clean, changed;
};

}  // namespace

struct PageCache {
    std::vector<Place> places[FileStreamCount];
    std::vector<Page*> changed;
    // clean_count must equal the length of the list: DropOldest goes by it and would otherwise
    // follow a null oldest.
    std::size_t clean_count = 0, most_clean = 0;
    std::uint32_t reads = 0;
    Page *newest = nullptr, *oldest = nullptr;
    std::array<std::uint32_t, 8> recent_aux{};

    // The Place is good until the next call for the same stream, which may enlarge the table and
    // move it.
    Place& At(const FamilyFile& file, FileStream stream, std::uint32_t page) {
        if (stream == StreamAux && recent_aux[0] != page) {
            // The last entry isn't searched, because it is the one that falls out otherwise. With
            // 5, 3, 9 in front, asking for 9 gives 9, 5, 3 and leaves the rest alone.
            const auto known = std::find(recent_aux.begin(), recent_aux.end() - 1, page);
            std::move_backward(recent_aux.begin(), known, known + 1);
            recent_aux[0] = page;
        }
        std::vector<Place>& table = places[stream];
        if (page >= table.size()) {
            if (page >= EndOfPages) Db_RaiseBadRecord(file);
            // Some spare places, so that a growing file doesn't enlarge the table for each page:
            // page 100 makes 126.
            table.resize(page + 1 + page / 4);
        }
        return table[page];
    }

    // Only for a page in the list. Its own links stay as they were and mean nothing until
    // LinkNewest sets both.
    void Unlink(Page& page) {
        (page.newer ? page.newer->older : newest) = page.older;
        (page.older ? page.older->newer : oldest) = page.newer;
        --clean_count;
    }

    void LinkNewest(Page& page) {
        page.newer = nullptr;
        page.older = newest;
        (newest ? newest->newer : oldest) = &page;
        newest = &page;
        ++clean_count;
    }

    void DropOldest(std::size_t limit) {
        while (clean_count > limit) {
            Page& page = *oldest;
            Unlink(page);
            places[page.stream][page.number].clean.reset();
        }
    }

    // Asks the machine now and then, because other programs want memory, too.
    void CountRead() {
        if (reads++ % max_limit) return;
        const long free_kb = std::min(SysInfo_FreeMemoryKb(), SysInfo_FreeAddressSpaceKb());
        // Pages already held count as available, or the share would shrink as the cache fills:
        // 6,000 held and 250,000 free give 64,000.
        most_clean = (clean_count + static_cast<std::size_t>(free_kb) * 1024 / PageSize) / 4;
    }

    // Changed pages take their room from the others, up to the share that reading needs.
    std::size_t CleanLimit() const {
        const std::size_t limit = page_limit < max_limit ? page_limit : std::max(page_limit, most_clean);
        // With a limit of 1,024, 300 changed pages leave 724 for the others; 1,000 leave an
        // eighth, 128, instead of 24. The inner min keeps the unsigned difference from wrapping
        // when more pages are changed than the limit allows.
        return std::max({min_limit, limit / 8, limit - std::min(limit, changed.size())});
    }

    // The page must be out of the list already. Trimming follows its entry, because one more
    // changed page can lower CleanLimit.
    Page& AddChanged(Place& place, std::unique_ptr<Page> page) {
        place.changed = std::move(page);
        changed.push_back(place.changed.get());
        DropOldest(CleanLimit());
        return *place.changed;
    }
};

namespace {

std::unique_ptr<Page> MakePage(FileStream stream, std::uint32_t number) {
    // Not make_unique: it would clear the bytes that are about to be read.
    std::unique_ptr<Page> page(new Page);
    page->stream = stream;
    page->number = number;
    return page;
}

void ReadPage(const FamilyFile& file, Page& page) {
    CompoundStream* stream = file.streams[page.stream].get();
    if (!stream) Error(ErrorStreamNotOpened);
    std::size_t done = 0;
    Db_Retry(file, [&] {
        return stream->ReadAt(std::uint64_t{page.number} * PageSize, page.bytes, PageSize, done);
    });
    // The stream may end within the page or before it: after 1,000 bytes the other 3,096 become
    // zeros instead of whatever the memory held.
    std::memset(page.bytes + done, 0, PageSize - done);
}

// The page as it counts now: after an undo the committed version, else the changed one where there is one.
Page& VisiblePage(const FamilyFile& file, Place& place, FileStream stream, std::uint32_t number) {
    PageCache& cache = *file.pages;
    if (place.changed && file.undo.state != UndoUndone) return *place.changed;
    if (!place.clean) {
        std::unique_ptr<Page> page = MakePage(stream, number);
        // The page isn't entered yet, so an error raised here leaves the cache as it was.
        ReadPage(file, *page);
        cache.CountRead();
        // One less makes room for the page that is linked next. CleanLimit is at least 64, so this
        // can't wrap.
        cache.DropOldest(cache.CleanLimit() - 1);
        place.clean = std::move(page);
        cache.LinkNewest(*place.clean);
    } else if (cache.newest != place.clean.get()) {
        cache.Unlink(*place.clean);
        cache.LinkNewest(*place.clean);
    }
    return *place.clean;
}

}  // namespace

FamilyFile::FamilyFile() : pages(std::make_unique<PageCache>()) {}
FamilyFile::~FamilyFile() {
    Db_Abandon(*this);
    if (!private_copy.empty()) File_RemoveTempFile(private_copy);
}

void Cache_Init() {
    const long share = std::min(SysInfo_MemoryKb() / 4, SysInfo_FreeAddressSpaceKb() / 2);
    const long kb = Ini_GetLong(ToUtf8(String_Load(Text::PreferencesSection)),
                                ToUtf8(String_Load(Text::CacheSizeKey)), share);
    // A setting of 8,000 KB gives 2,000 pages; zero or less ends as the smallest limit, 64 pages.
    Cache_SetPageLimit(kb > 0 ? static_cast<std::size_t>(kb) * 1024 / PageSize : 0);
}

void Cache_SetPageLimit(std::size_t pages) { page_limit = std::clamp(pages, min_limit, max_limit); }

std::size_t Cache_GetSizeKB() { return page_limit * PageSize / 1024; }

bool Cache_Check(const FamilyFile* file, bool report) {
    int broken = 0;
    const auto rule = [&](int number, bool holds) { broken += Db_Verify(holds, number, !report); };
    if (file) {
        const PageCache& cache = *file->pages;
        std::size_t clean = 0, changed = 0;
        for (const std::vector<Place>& table : cache.places) {
            clean += std::ranges::count_if(table, [](const Place& place) { return place.clean != nullptr; });
            changed +=
                std::ranges::count_if(table, [](const Place& place) { return place.changed != nullptr; });
        }
        const auto place_of = [&](const Page* page) -> const Place& {
            return cache.places[page->stream][page->number];
        };
        std::size_t listed = 0;
        bool placed = true, linked = true;
        const Page* newer = nullptr;
        // The bound ends the walk even if broken links form a circle; listed is then clean + 1,
        // and rule 703 fails.
        for (const Page* page = cache.newest; page && listed <= clean;
             newer = page, page = page->older, ++listed) {
            placed &= place_of(page).clean.get() == page;
            linked &= page->newer == newer;
        }
        for (const Page* page : cache.changed) placed &= place_of(page).changed.get() == page;
        rule(703, listed == clean && clean == cache.clean_count && changed == cache.changed.size());
        // A read-only file keeps what its opening changed.
        rule(713, changed == 0 || file->undo.state != UndoNothing || file->read_only);
        rule(720, placed);
        rule(721, linked && newer == cache.oldest);
    }
    if (report) Message_Show(u"Completed", MessageOk | MessageNotice, AnswerOk, u"CacheCheck");
    return broken == 0;
}

const std::uint8_t* Cache_PageForRead(const FamilyFile& file, FileStream stream, std::uint32_t page) {
    return VisiblePage(file, file.pages->At(file, stream, page), stream, page).bytes;
}

std::uint8_t* Cache_PageForWrite(FamilyFile& file, FileStream stream, std::uint32_t page) {
    // This must come first: after an undo it drops the undone action's pages. Otherwise one of
    // them would be returned below, and what was undone would be back.
    Cache_MarkChanged(file);
    PageCache& cache = *file.pages;
    Place& place = cache.At(file, stream, page);
    if (place.changed) return place.changed->bytes;
    // The unchanged page itself becomes the changed one, without a copy. The committed bytes are
    // still in the stream, where an undo reads them again.
    cache.Unlink(VisiblePage(file, place, stream, page));
    return cache.AddChanged(place, std::move(place.clean)).bytes;
}

std::uint8_t* Cache_NewPage(FamilyFile& file, FileStream stream, std::uint32_t page) {
    Cache_MarkChanged(file);
    PageCache& cache = *file.pages;
    Place& place = cache.At(file, stream, page);
    if (place.clean) {
        cache.Unlink(*place.clean);
        place.clean.reset();
    }
    // A page that was changed before keeps its address, which callers may hold; only its bytes are
    // cleared.
    if (!place.changed) cache.AddChanged(place, MakePage(stream, page));
    std::memset(place.changed->bytes, 0, PageSize);
    return place.changed->bytes;
}

std::array<std::uint32_t, 8> Cache_RecentAuxPages(const FamilyFile& file) { return file.pages->recent_aux; }

// With a limit of 1,024 this is true from 769 changed pages on.
bool Cache_IsFull(const FamilyFile& file) { return file.pages->changed.size() > page_limit * 3 / 4; }

void Cache_DropChangedPages(FamilyFile& file) {
    PageCache& cache = *file.pages;
    for (const Page* page : cache.changed) {
        const std::unique_ptr<Page> gone = std::move(cache.places[page->stream][page->number].changed);
    }
    cache.changed.clear();
}

std::vector<ChangedPage> Cache_GetChangedPages(const FamilyFile& file) {
    std::vector<ChangedPage> pages;
    for (const Page* page : file.pages->changed) pages.push_back({page->stream, page->number, page->bytes});
    // Cache_WriteChangedPages needs this order: the pages of a stream lie together, the highest
    // number last.
    std::ranges::sort(pages, {}, [](const ChangedPage& page) { return std::pair(page.stream, page.number); });
    return pages;
}

void Cache_WriteChangedPages(FamilyFile& file) {
    const std::vector<ChangedPage> changed = Cache_GetChangedPages(file);
    for (std::size_t i = 0; i < changed.size(); ++i) {
        const ChangedPage& page = changed[i];
        CompoundStream* stream = file.streams[page.stream].get();
        if (!stream) Error(ErrorStreamNotOpened);
        if (i == 0 || changed[i - 1].stream != page.stream) {
            // Room for the whole stream at once: on a full disk this fails before anything is written.
            std::size_t last = i;
            while (last + 1 < changed.size() && changed[last + 1].stream == page.stream) ++last;
            // Pages 3 and 7 need 8 * 4,096 = 32,768 bytes. A longer stream isn't cut.
            const std::uint64_t size = (std::uint64_t{changed[last].number} + 1) * PageSize;
            if (stream->Size() < size) Db_Retry(file, [&] { return stream->SetSize(size); });
        }
        std::size_t done = 0;
        Db_Retry(file, [&] {
            return stream->WriteAt(std::uint64_t{page.number} * PageSize, page.bytes, PageSize, done);
        });
        if (done != PageSize) Db_RaiseStorageError(file, STG_E_WRITEFAULT, 0);
    }
}

void Cache_SettlePages(FamilyFile& file) {
    PageCache& cache = *file.pages;
    for (Page* page : cache.changed) {
        Place& place = cache.places[page->stream][page->number];
        // After an undo an older version may have been read. It must leave the list before the
        // next line destroys it.
        if (place.clean) cache.Unlink(*place.clean);
        place.clean = std::move(place.changed);
        cache.LinkNewest(*place.clean);
    }
    cache.changed.clear();
    // Only after the clearing, since changed pages would still lower the limit.
    cache.DropOldest(cache.CleanLimit());
}

// Reads each page again outside the cache, so the order of use stays as it is. True when no
// unchanged page is in memory.
bool Cache_IsCurrent(const FamilyFile& file) {
    for (const Page* page = file.pages->newest; page; page = page->older) {
        const std::unique_ptr<Page> stored = MakePage(page->stream, page->number);
        ReadPage(file, *stored);
        if (std::memcmp(stored->bytes, page->bytes, PageSize) != 0) return false;
    }
    return true;
}
