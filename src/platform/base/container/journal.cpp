#include "platform/base/container/journal.h"

#include <algorithm>
#include <cstring>

#include "platform/base/packer.h"

namespace {

// Fields of the container's header that are 0 in a closed file: each holds the number of the 4,096-byte block
// where a journal begins.
constexpr std::uint64_t kPointers[2] = {34, 52};

constexpr char kMagic[8] = {'V', 'K', 'J', 'O', 'U', 'R', 'N', '1'};
constexpr std::uint64_t kLeastRoom = 128 * 1024;  // so that small commits find their journal's place again

struct Head {
    char magic[8];
    std::uint64_t sequence;
    std::uint64_t length;  // head, runs and content
    std::uint32_t runs;
    std::uint32_t checksum;  // of all but this word
};
static_assert(sizeof(Head) == 32);

std::uint64_t ContentStart(std::uint64_t runs) { return RoundUp(sizeof(Head) + runs * sizeof(SectorRun), kSectorSize); }

std::uint32_t PointerTo(std::uint64_t start) { return static_cast<std::uint32_t>(start / kBlockSize); }

std::uint32_t Checksum(const Head& head, const std::vector<SectorRun>& runs) {
    std::uint32_t sum = crc32(&head, offsetof(Head, checksum), 0xFFFFFFFF);
    return crc32(runs.data(), runs.size() * sizeof(SectorRun), sum);
}

}  // namespace

Journal::Journal(Source& source) : source_(source) {
    std::uint64_t found[2];
    for (int which : {0, 1}) {
        std::uint32_t block = 0;
        if (source_.Size() >= kSectorSize) source_.Read(kPointers[which], &block, sizeof block);
        places_[which].start = block * kBlockSize;
        found[which] = Check(places_[which]);
        if ((found[which] & 1) != static_cast<unsigned>(which)) found[which] = 0;
    }
    sequence_ = std::max(found[0], found[1]);
    // An older journal counts only beside its direct follower.
    for (int which : {0, 1})
        if (found[which] + 1 < sequence_ || found[which] == 0) places_[which].room = 0;
}

// The number of the commit whose whole and sound journal lies there, else 0.
std::uint64_t Journal::Check(Place& place) {
    Head head;
    if (!place.start || place.start + sizeof head > source_.Size()) return 0;
    source_.Read(place.start, &head, sizeof head);
    if (std::memcmp(head.magic, kMagic, sizeof kMagic) != 0 || head.length > source_.Size() - place.start ||
        head.length < ContentStart(head.runs))
        return 0;
    std::vector<SectorRun> runs(head.runs);
    source_.Read(place.start + sizeof head, runs.data(), runs.size() * sizeof(SectorRun));
    std::uint64_t length = ContentStart(head.runs);
    for (SectorRun run : runs) {
        length += run.count * kSectorSize;
        if ((std::uint64_t{run.first} + run.count) * kSectorSize > place.start) return 0;  // content lies before
    }
    if (length != head.length) return 0;
    std::uint32_t sum = Checksum(head, runs);
    std::vector<std::uint8_t> piece(64 * 1024);
    for (std::uint64_t at = ContentStart(head.runs); at < length; at += piece.size()) {
        std::size_t count = std::min<std::uint64_t>(piece.size(), length - at);
        source_.Read(place.start + at, piece.data(), count);
        sum = crc32(piece.data(), count, sum);
    }
    if (sum != head.checksum) return 0;
    place.room = std::max(length, kLeastRoom);
    return head.sequence;
}

void Journal::Replay(const Place& place, const Put& put) {
    if (!place.room) return;
    Head head;
    source_.Read(place.start, &head, sizeof head);
    std::vector<SectorRun> runs(head.runs);
    source_.Read(place.start + sizeof head, runs.data(), runs.size() * sizeof(SectorRun));
    std::uint64_t at = place.start + ContentStart(head.runs);
    std::vector<std::uint8_t> piece(64 * 1024);
    for (SectorRun run : runs) {
        std::uint64_t offset = run.first * kSectorSize, end = offset + run.count * kSectorSize;
        while (offset < end) {
            std::size_t count = std::min<std::uint64_t>(piece.size(), end - offset);
            source_.Read(at, piece.data(), count);
            put(offset, piece.data(), count);
            offset += count;
            at += count;
        }
    }
}

void Journal::Replay(const Put& put) {
    Replay(places_[(sequence_ + 1) & 1], put);
    Replay(places_[sequence_ & 1], put);
}

void Journal::Restore(bool after_crash) {
    JoinedWrites writes(source_);
    auto put = [&](std::uint64_t offset, const void* bytes, std::size_t count) { WriteHome(writes, offset, bytes, count); };
    const Place& older = places_[(sequence_ + 1) & 1];
    if (after_crash && older.room) {
        Replay(older, put);
        writes.Finish();
        // The newer one's sectors may lie where the older journal is.
        source_.Flush();
    }
    Replay(places_[sequence_ & 1], put);
    writes.Finish();
}

void Journal::WriteHome(JoinedWrites& writes, std::uint64_t offset, const void* bytes, std::size_t count) const {
    if (offset == 0) {
        std::uint8_t header[kSectorSize];
        std::memcpy(header, bytes, sizeof header);
        for (int which : {0, 1}) {
            std::uint32_t block = PointerTo(places_[which].start);
            std::memcpy(header + kPointers[which], &block, sizeof block);
        }
        writes.Write(0, header, sizeof header);
        offset = sizeof header;
        bytes = static_cast<const std::uint8_t*>(bytes) + sizeof header;
        count -= sizeof header;
    }
    if (count) writes.Write(offset, bytes, count);
}

Journal::Place Journal::FindPlace(std::uint64_t length, std::uint64_t end) const {
    const Place &last = places_[sequence_ & 1], &before = places_[(sequence_ + 1) & 1];
    std::uint64_t room = std::max(length, kLeastRoom);
    auto clear = [&](std::uint64_t start) { return start + room <= last.start || start >= last.start + last.room; };
    if (before.room >= length && before.start >= end) return before;
    // The content may grow a little before the journal has to move again.
    std::uint64_t start = RoundUp(end + std::clamp<std::uint64_t>(end / 64, 64 * 1024, 4 << 20), kBlockSize);
    if (!clear(start)) start = RoundUp(last.start + last.room, kBlockSize);
    return {start, room};
}

void Journal::SetPointer(int which, std::uint64_t start) {
    std::uint32_t block = PointerTo(start);
    source_.Write(kPointers[which], &block, sizeof block);
}

// The pointer to a new place may reach the disk before the journal does. A journal that was left there long ago
// would then count.
void Journal::WipeOldJournal(std::uint64_t start) {
    Head head;
    source_.Read(start, &head, sizeof head);
    if (std::memcmp(head.magic, kMagic, sizeof kMagic) != 0) return;
    head = {};
    source_.Write(start, &head, sizeof head);
    source_.Flush();
}

void Journal::Append(const std::vector<SectorRun>& runs, const std::function<void(const Put&)>& content,
                     std::uint64_t end) {
    Head head{{}, sequence_ + 1, ContentStart(runs.size()), static_cast<std::uint32_t>(runs.size()), 0};
    std::copy(std::begin(kMagic), std::end(kMagic), head.magic);
    for (SectorRun run : runs) head.length += run.count * kSectorSize;
    int which = head.sequence & 1;
    Place place = FindPlace(head.length, end);
    source_.GrowTo(place.start + place.room);
    if (places_[which].start != place.start) WipeOldJournal(place.start);

    head.checksum = Checksum(head, runs);
    JoinedWrites writes(source_);
    std::uint64_t at = place.start + ContentStart(runs.size());
    content([&](std::uint64_t, const void* bytes, std::size_t count) {
        head.checksum = crc32(bytes, count, head.checksum);
        writes.Write(at, bytes, count);
        at += count;
    });
    writes.Finish();
    std::vector<std::uint8_t> start(ContentStart(runs.size()));
    std::memcpy(start.data(), &head, sizeof head);
    if (!runs.empty()) std::memcpy(start.data() + sizeof head, runs.data(), runs.size() * sizeof(SectorRun));
    source_.Write(place.start, start.data(), start.size());
    if (places_[which].start != place.start) SetPointer(which, place.start);
    places_[which] = {place.start, 0};  // whatever was there is gone; not yet a commit
    source_.Flush();
    places_[which] = place;
    sequence_ = head.sequence;
}

void Journal::Clear(std::uint64_t end) {
    // The older journal is forgotten first: alone it would take the content back by one commit.
    int newest = sequence_ & 1;
    for (int which : {1 - newest, newest}) {
        if (places_[which].start) SetPointer(which, 0);
        places_[which] = {};
        if (which != newest) source_.Flush();
    }
    sequence_ = 0;
    source_.SetSize(end);
    source_.Flush();
}
