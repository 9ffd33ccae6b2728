/*
 * Carries out the calls on storages as work on the entries of the container's directory. The calls
 * run their work in Container::Run, so the checks can simply throw an StgFailure and the caller
 * gets a result. A Storage keeps just the id of its entry and a share in the container, and reads
 * the entry anew when it needs it. The container's `open` set tells which ids are held, and those
 * can be neither opened again nor renamed. New and renamed elements are checked first and then put
 * into the tree inside Container::Change.
 */
#include "platform/base/container/storage.h"

#include <algorithm>

#include "platform/base/container/cut_short.h"
#include "platform/base/container/table_check.h"
#include "platform/base/container/table_mender.h"

namespace {

constexpr std::size_t kLongestName = 31;

void CheckName(std::u16string_view name) {
    // The length of 5 keeps the 0 character in the set, which the literal alone would end at. 31
    // characters leave room for the final 0 in the entry's 32.
    if (name.empty() || name.size() > kLongestName ||
        name.find_first_of(std::u16string_view(u"/\\:!\0", 5)) != name.npos)
        throw StgFailure{STG_E_INVALIDNAME};
}

// Needs a name that CheckName has passed, since the copy has no bound of its own. The array is
// cleared first, or a shorter new name would leave the end of the old one behind. "abc" gives a
// `name_size` of 8: three characters and the final 0, two bytes each.
void SetName(DirectoryEntry& entry, std::u16string_view name) {
    std::fill(std::begin(entry.name), std::end(entry.name), u'\0');
    std::copy(name.begin(), name.end(), entry.name);
    entry.name_size = static_cast<std::uint16_t>((name.size() + 1) * sizeof(char16_t));
}

StgResult CopyStream(CompoundStream& from, CompoundStream& to) {
    if (StgResult result = to.SetSize(from.Size())) return result;
    // At most 1 MiB at a time. For an empty stream the piece is empty, too, but then the loop,
    // which steps by its size, never starts.
    std::vector<std::uint8_t> piece(std::min<std::uint64_t>(from.Size(), 1 << 20));
    for (std::uint64_t at = 0; at < from.Size(); at += piece.size()) {
        std::size_t read = 0, written = 0;
        if (StgResult result = from.ReadAt(at, piece.data(), piece.size(), read)) return result;
        if (StgResult result = to.WriteAt(at, piece.data(), read, written)) return result;
        if (written != read) return STG_E_WRITEFAULT;
    }
    return S_OK;
}

}  // namespace

bool StgIsCutShort(const CompoundStorage& root) { return static_cast<const Storage&>(root).IsCutShort(); }

StgResult StgCheckTable(const CompoundStorage& root, StgTableFaults& faults) {
    Container& container = static_cast<const Storage&>(root).GetContainer();
    return container.Run([&] {
        // The counts are added to what `faults` holds already; nothing is reset here.
        for (ChainTable* table : container.Tables()) {
            const TableWalk walk = container.Walk(*table);
            for (const auto& [id, chain] : container.ChainsIn(*table)) {
                if (walk.IsSound(chain)) continue;
                // An unsound chain counts as `longer` when the walk finds it alone and with just
                // as many places as its length says. Every other unsound one is `crossed`.
                const bool is_whole = walk.IsAlone(chain) && walk.PlacesOf(chain).size() == chain.length;
                ++(is_whole ? faults.longer : faults.crossed);
            }
            faults.stray += static_cast<int>(walk.Strays().size());
        }
        // What was put right with a loss lies in order now.
        if (container.has_losses) faults.crossed = std::max(faults.crossed, 1);
    });
}

StgResult StgMendTable(CompoundStorage& root) {
    Container& container = static_cast<Storage&>(root).GetContainer();
    return container.Run([&] {
        TableMender mender(container);
        mender.Mend();
        mender.TidyUp();
        // Reached only when both steps went through. After a failure the mark stays, and
        // StgCheckTable goes on reporting at least one crossed chain.
        container.has_losses = false;
    });
}

bool StgHasLosses(const CompoundStorage& root) {
    return static_cast<const Storage&>(root).GetContainer().has_losses;
}

Storage::Storage(std::shared_ptr<Container> container, std::uint32_t id)
    : container_(std::move(container)), id_(id) {
    // From here until the destructor, FindFree and RenameElement refuse this id.
    container_->open.insert(id);
}

Storage::~Storage() {
    container_->open.erase(id_);
    // Storages below may still share the container when the root goes. The object lives on for
    // them, but it is closed here all the same.
    if (id_ == Directory::kRoot) container_->Close();
}

void Storage::CheckWritable() const {
    if (container_->read_only) throw StgFailure{STG_E_ACCESSDENIED};
}

StgResult Storage::SetClass(const ClassId& id) {
    return container_->Run([&] {
        CheckWritable();
        DirectoryEntry entry = container_->directory.Get(id_);
        // The same class again leaves the directory untouched.
        if (entry.class_id == id) return;
        entry.class_id = id;
        container_->directory.Put(id_, entry);
    });
}

ClassId Storage::GetClass() const {
    ClassId id;
    container_->Run([&] { id = container_->directory.Get(id_).class_id; });
    return id;
}

// The element of that name and kind, when nobody holds it.
std::uint32_t Storage::FindFree(std::u16string_view name, EntryKind kind) {
    std::uint32_t found = container_->directory.Find(id_, name);
    // An element of the other kind answers like a missing one: a stream asked for as a storage is
    // STG_E_FILENOTFOUND. CopyTo builds on that.
    if (found == kNoEntry || container_->directory.Get(found).kind != kind)
        throw StgFailure{STG_E_FILENOTFOUND};
    // Two objects for one id can't be allowed: the destructor of the first would take the id out
    // of `open` while the second still uses it.
    if (container_->open.contains(found)) throw StgFailure{STG_E_ACCESSDENIED};
    return found;
}

// Gives the id of a new, empty element in this storage. The name and the right to write are
// checked before an old element is destroyed, so a bad call costs nothing. With `replace` an
// element of either kind gives way.
std::uint32_t Storage::Create(std::u16string_view name, bool replace, EntryKind kind) {
    CheckWritable();
    CheckName(name);
    std::uint32_t found = container_->directory.Find(id_, name), created = kNoEntry;
    if (found != kNoEntry) {
        if (!replace) throw StgFailure{STG_E_FILEALREADYEXISTS};
        container_->Destroy(id_, found);
    }
    if (!container_->directory.HasRoom()) container_->MakeSure();
    container_->sectors.Reserve(1);
    container_->Change([&] {
        DirectoryEntry entry;
        SetName(entry, name);
        entry.kind = kind;
        // A new stream has no sectors, so its chain ends where it begins. Its size stays 0 from
        // the entry's defaults.
        entry.first = kind == EntryKind::Stream ? kChainEnd : 0;
        created = container_->directory.Add(entry);
        container_->directory.Insert(id_, created);
    });
    return created;
}

StgResult Storage::CreateStream(std::u16string_view name, bool replace,
                                std::unique_ptr<CompoundStream>& out) {
    // Create runs before the Stream is made, and `out` is set last: when either throws, it keeps
    // what it held.
    return container_->Run(
        [&] { out = std::make_unique<Stream>(container_, Create(name, replace, EntryKind::Stream)); });
}

StgResult Storage::CreateStorage(std::u16string_view name, bool replace,
                                 std::unique_ptr<CompoundStorage>& out) {
    return container_->Run(
        [&] { out = std::make_unique<Storage>(container_, Create(name, replace, EntryKind::Storage)); });
}

StgResult Storage::OpenStream(std::u16string_view name, std::unique_ptr<CompoundStream>& out) {
    return container_->Run(
        [&] { out = std::make_unique<Stream>(container_, FindFree(name, EntryKind::Stream)); });
}

StgResult Storage::OpenStorage(std::u16string_view name, std::unique_ptr<CompoundStorage>& out) {
    return container_->Run(
        [&] { out = std::make_unique<Storage>(container_, FindFree(name, EntryKind::Storage)); });
}

StgResult Storage::DestroyElement(std::u16string_view name) {
    return container_->Run([&] {
        CheckWritable();
        std::uint32_t found = container_->directory.Find(id_, name);
        if (found == kNoEntry) throw StgFailure{STG_E_FILENOTFOUND};
        container_->Destroy(id_, found);
    });
}

StgResult Storage::RenameElement(std::u16string_view old_name, std::u16string_view new_name) {
    return container_->Run([&] {
        CheckWritable();
        CheckName(new_name);
        Directory& directory = container_->directory;
        std::uint32_t found = directory.Find(id_, old_name), taken = directory.Find(id_, new_name);
        if (found == kNoEntry) throw StgFailure{STG_E_FILENOTFOUND};
        // Both names may lead to the same element, as when it gets its own name again; that is no
        // clash.
        if (taken != kNoEntry && taken != found) throw StgFailure{STG_E_FILEALREADYEXISTS};
        if (container_->open.contains(found)) throw StgFailure{STG_E_ACCESSDENIED};
        container_->Change([&] {
            // The place in the tree depends on the name, so the element leaves under its old one
            // and comes back under the new one. The entry is read only after Remove: Put writes it
            // whole, and an earlier copy would bring back old links.
            directory.Remove(id_, found);
            DirectoryEntry entry = directory.Get(found);
            SetName(entry, new_name);
            directory.Put(found, entry);
            directory.Insert(id_, found);
        });
    });
}

// Adds to `elements` without clearing it. When reading fails halfway, the ones found so far stay
// in it beside the failing result.
StgResult Storage::List(std::vector<CompoundElement>& elements) const {
    return container_->Run([&] {
        for (std::uint32_t id : container_->directory.Children(id_)) {
            DirectoryEntry entry = container_->directory.Get(id);
            elements.push_back(
                {std::u16string(entry.Name()), static_cast<int>(entry.kind), container_->SizeOf(entry)});
        }
    });
}

std::vector<CompoundElement> Storage::Elements() const {
    std::vector<CompoundElement> elements;
    // The result is dropped, so after a failure this list may be short or empty. Use List where
    // that matters.
    List(elements);
    return elements;
}

StgResult Storage::CopyTo(CompoundStorage& other) { return CopyTo(other, 0); }

// Copies into `other` without emptying it: storages of the same name are merged, streams are
// replaced, and what only `other` has stays. The first failure ends it, and what was copied by
// then remains there. An element that somebody holds open is such a failure, since FindFree
// refuses it.
StgResult Storage::CopyTo(CompoundStorage& other, int depth) {
    constexpr int kDeepest = 100;
    // Depths 0 to 100 are copied. The limit bounds the recursion, whatever the directory says.
    if (depth > kDeepest) return STG_E_READFAULT;
    std::vector<CompoundElement> elements;
    StgResult result = List(elements);  // half a list must not pass for a copy
    if (!result) result = other.SetClass(GetClass());
    for (const CompoundElement& element : elements) {
        if (result) break;
        if (element.kind == static_cast<int>(EntryKind::Storage)) {
            std::unique_ptr<Storage> source;
            std::unique_ptr<CompoundStorage> copy;
            result = container_->Run([&] {
                // Made here rather than by OpenStorage, which gives a CompoundStorage: the call
                // below needs the private CopyTo that takes the depth.
                source = std::make_unique<Storage>(container_, FindFree(element.name, EntryKind::Storage));
            });
            if (result) break;
            result = other.OpenStorage(element.name, copy);
            // Also comes here when `other` has a stream of that name; `true` lets the storage take
            // its place.
            if (result == STG_E_FILENOTFOUND) result = other.CreateStorage(element.name, true, copy);
            if (!result) result = source->CopyTo(*copy, depth + 1);
        } else if (element.kind == static_cast<int>(EntryKind::Stream)) {
            std::unique_ptr<CompoundStream> source, copy;
            result = OpenStream(element.name, source);
            if (!result) result = other.CreateStream(element.name, true, copy);
            if (!result) result = CopyStream(*source, *copy);
        }
    }
    return result;
}

StgResult Storage::Commit() {
    return container_->Run([&] {
        // On a storage below the root this does nothing: a commit is for the whole container.
        if (id_ == Directory::kRoot) container_->Commit();
    });
}
