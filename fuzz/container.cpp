// A sound container with damage anywhere: every call gives an answer, in time and with little memory.
#include <cstdint>
#include <cstring>

#include "platform/base/container/fake_disk.h"
#include "platform/base/container/compound_file.h"

namespace {

void Put(CompoundStorage& storage, std::u16string_view name, std::size_t size) {
    std::unique_ptr<CompoundStream> stream;
    std::vector<std::uint8_t> bytes(size, 'x');
    std::size_t done = 0;
    if (storage.CreateStream(name, false, stream) == S_OK) stream->WriteAt(0, bytes.data(), size, done);
}

// Small, but with trees, large and small streams, and a journal when nobody closed it.
FakeDisk SoundContainer(bool closed) {
    FakeDisk disk;
    std::unique_ptr<CompoundStorage> root, below;
    StgCreateDocfileOnILockBytes(std::make_unique<FakeDiskSource>(disk), root);
    for (char16_t name = u'a'; name < u'i'; ++name) Put(*root, {&name, 1}, name * 10u);
    Put(*root, u"large", 20000);
    root->CreateStorage(u"below", false, below);
    Put(*below, u"one", 5000);
    Put(*below, u"two", 50);
    below.reset();
    root->Commit();
    Put(*root, u"last", 600);
    root->Commit();
    FakeDisk left = disk;
    root.reset();
    return closed ? disk : left;
}

void ReadAll(CompoundStorage& storage, int depth) {
    std::vector<std::uint8_t> bytes(1 << 16);
    std::size_t done = 0;
    for (const CompoundElement& element : storage.Elements()) {
        std::unique_ptr<CompoundStorage> below;
        std::unique_ptr<CompoundStream> stream;
        if (element.kind == 1 && depth < 5 && storage.OpenStorage(element.name, below) == S_OK)
            ReadAll(*below, depth + 1);
        if (element.kind == 2 && storage.OpenStream(element.name, stream) == S_OK)
            stream->ReadAt(0, bytes.data(), bytes.size(), done);
    }
}

}  // namespace

// The input is a list of damages: two bytes of place, one of new content. Its first byte says what to damage.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static const FakeDisk closed = SoundContainer(true), left = SoundContainer(false);
    if (size < 4) return 0;
    FakeDisk disk = data[0] & 1 ? closed : left;
    if (data[0] & 2) disk.bytes.resize(disk.bytes.size() * data[1] / 256);
    for (std::size_t i = 1; i + 3 <= size; i += 3) {
        std::size_t place = data[i] | data[i + 1] << 8;
        // Most of the file is content; what is telling lies in the first sector of its blocks.
        if (data[0] & 4) place = place % 512 + place / 512 * 4096;
        if (place < disk.bytes.size()) disk.bytes[place] = data[i + 2];
    }
    disk.Save();

    FakeDisk other;
    std::unique_ptr<CompoundStorage> root, copy;
    if (StgOpenStorageOnILockBytes(std::make_unique<FakeDiskSource>(disk), StgReadWrite, root)) return 0;
    ReadAll(*root, 0);
    if (StgCreateDocfileOnILockBytes(std::make_unique<FakeDiskSource>(other), copy) == S_OK)
        root->CopyTo(*copy);
    root->DestroyElement(u"large");
    root->DestroyElement(u"below");
    root->RenameElement(u"c", u"d2");
    Put(*root, u"new", 300);
    Put(*root, u"new and large", 30000);
    root->DestroyElement(u"b");
    if (root->Commit()) return 0;
    root.reset();
    if (StgOpenStorageOnILockBytes(std::make_unique<FakeDiskSource>(disk), StgRead, root) == S_OK)
        ReadAll(*root, 0);
    return 0;
}
