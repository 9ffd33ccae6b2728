#include "platform/base/container/journal.h"

#include <algorithm>
#include <cstring>
#include <random>

#include "platform/base/packing/packer.h"

namespace {

// Fields of the container's header that are 0 in a closed file: each holds the number of the 4,096-byte block
// where an area of the journal begins.
constexpr std::uint64_t kPointers[2] = {34, 52};

constexpr char kMagic[8] = {'V', 'K', 'J', 'O', 'U', 'R', 'N', '1'};

// The start of an entry. The runs follow it, and from the next sector on their content.
struct Head {
    char magic[8];
    std::uint64_t number;  // of the commit
    std::uint64_t length;  // head, runs and content
    std::uint32_t runs;
    std::uint32_t checksum;  // of all but this word
};
static_assert(sizeof(Head) == 32);

std::uint64_t ContentStart(std::uint64_t runs) {
    return RoundUp(sizeof(Head) + runs * sizeof(SectorRun), kSectorSize);
}

std::uint32_t Checksum(const Head& head, const std::vector<SectorRun>& runs) {
    std::uint32_t sum = crc32(&head, offsetof(Head, checksum), 0xFFFFFFFF);
    return crc32(runs.data(), runs.size() * sizeof(SectorRun), sum);
}

}  // namespace

CommitJournal::CommitJournal(Source& source) : source_(source), current_(FindArea(0)), other_(FindArea(1)) {
    if (other_.last > current_.last) std::swap(current_, other_);
    // The other area counts only while it is whole up to where the current one begins. Else something was
    // written over it, and that happens only when its commits are in their places.
    if (other_.last + 1 != current_.first) other_.used = 0;
    last_ = current_.last;
    // Numbers of different runs never follow each other: an old entry can't be taken for the next one.
    if (!last_) last_ = std::uint64_t{std::random_device{}()} << 24;
}

CommitJournal::Area CommitJournal::FindArea(int pointer) {
    Area area{pointer};
    std::uint32_t block = 0;
    if (source_.Size() >= kSectorSize) source_.Read(kPointers[pointer], &block, sizeof block);
    area.start = block * kBlockSize;
    std::uint64_t number = 0;
    while (std::uint64_t length = area.start ? Check(area, number) : 0) {
        if (area.used && number != area.last + 1) break;
        if (!area.used) area.first = number;
        area.last = number;
        area.used += length;
    }
    return area;
}

// The length of the area's next entry when it is whole and sound, else 0.
std::uint64_t CommitJournal::Check(const Area& area, std::uint64_t& number) {
    std::uint64_t start = area.start + area.used;
    Head head;
    if (start + sizeof head > source_.Size()) return 0;
    source_.Read(start, &head, sizeof head);
    if (std::memcmp(head.magic, kMagic, sizeof kMagic) != 0 || head.length > source_.Size() - start ||
        head.length < ContentStart(head.runs) || head.number == 0)
        return 0;
    std::vector<SectorRun> runs(head.runs);
    source_.Read(start + sizeof head, runs.data(), runs.size() * sizeof(SectorRun));
    std::uint64_t length = ContentStart(head.runs);
    for (SectorRun run : runs) {
        length += run.count * kSectorSize;
        if ((std::uint64_t{run.first} + run.count) * kSectorSize > area.start)
            return 0;  // content lies before
    }
    if (length != head.length) return 0;
    std::uint32_t sum = Checksum(head, runs);
    std::vector<std::uint8_t> piece(64 * 1024);
    for (std::uint64_t at = ContentStart(head.runs); at < length; at += piece.size()) {
        std::size_t count = std::min<std::uint64_t>(piece.size(), length - at);
        source_.Read(start + at, piece.data(), count);
        sum = crc32(piece.data(), count, sum);
    }
    if (sum != head.checksum) return 0;
    number = head.number;
    return length;
}

void CommitJournal::Replay(const Area& area, const Put& put) {
    std::vector<std::uint8_t> piece(64 * 1024);
    for (std::uint64_t entry = 0; entry < area.used;) {
        Head head;
        source_.Read(area.start + entry, &head, sizeof head);
        std::vector<SectorRun> runs(head.runs);
        source_.Read(area.start + entry + sizeof head, runs.data(), runs.size() * sizeof(SectorRun));
        std::uint64_t at = area.start + entry + ContentStart(head.runs);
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
        entry += head.length;
    }
}

void CommitJournal::Replay(const Put& put) {
    Replay(other_, put);
    Replay(current_, put);
}

void CommitJournal::Restore() {
    JoinedWrites writes(source_);
    auto put = [&](std::uint64_t offset, const void* bytes, std::size_t count) {
        WriteHome(writes, offset, bytes, count);
    };
    if (other_.used) {
        Replay(other_, put);
        writes.Finish();
        source_.Flush();  // what follows may be written over this area
        other_.used = 0;
    }
    Replay(current_, put);
    writes.Finish();
}

void CommitJournal::WriteHome(JoinedWrites& writes, std::uint64_t offset, const void* bytes,
                              std::size_t count) const {
    if (offset == 0) {
        std::uint8_t header[kSectorSize];
        std::memcpy(header, bytes, sizeof header);
        for (const Area* area : {&current_, &other_}) {
            auto block = static_cast<std::uint32_t>(area->start / kBlockSize);
            std::memcpy(header + kPointers[area->pointer], &block, sizeof block);
        }
        writes.Write(0, header, sizeof header);
        offset = sizeof header;
        bytes = static_cast<const std::uint8_t*>(bytes) + sizeof header;
        count -= sizeof header;
    }
    if (count) writes.Write(offset, bytes, count);
}

CommitJournal::Area CommitJournal::NewArea(std::uint64_t length, std::uint64_t end) {
    std::uint64_t current_end = current_.start + current_.used, start = 0;
    auto try_from = [&](std::uint64_t from) {
        start = RoundUp(from, kBlockSize);
        if (start < current_end && start + length > current_.start) start = RoundUp(current_end, kBlockSize);
        source_.GrowTo(start + length);
    };
    try {
        // The content may grow a little before the journal has to move again.
        try_from(end + std::clamp<std::uint64_t>(end / 64, 64 * 1024, 4 << 20));
    } catch (const StgFailure&) {
        try_from(end);  // but on a full disk
    }
    // The pointer may reach the disk before the entry does. One that was left there long ago would then
    // count.
    Head head;
    source_.Read(start, &head, sizeof head);
    if (std::memcmp(head.magic, kMagic, sizeof kMagic) == 0) {
        head = {};
        source_.Write(start, &head, sizeof head);
        source_.Flush();
    }
    return {other_.pointer, start};
}

void CommitJournal::SetPointer(const Area& area, std::uint64_t start) {
    auto block = static_cast<std::uint32_t>(start / kBlockSize);
    source_.Write(kPointers[area.pointer], &block, sizeof block);
}

void CommitJournal::Append(const std::vector<SectorRun>& runs, const std::function<void(const Put&)>& content,
                           std::uint64_t end) {
    // An entry that failed must neither be taken for the next one nor be followed by it: that one gets an
    // area of its own, with a gap in the numbers before it.
    if (failed_) last_ += 2;
    Head head{{}, last_ + 1, ContentStart(runs.size()), static_cast<std::uint32_t>(runs.size()), 0};
    std::copy(std::begin(kMagic), std::end(kMagic), head.magic);
    for (SectorRun run : runs) head.length += run.count * kSectorSize;

    // Flushing all now and then keeps the journal short.
    std::uint64_t most = std::clamp<std::uint64_t>(end / 4, 4 << 20, 64 << 20);
    bool fits = !failed_ && current_.used && current_.start >= end && current_.used + head.length <= most;
    if (fits) {
        source_.GrowTo(current_.start + current_.used + head.length);
    } else {
        Area next = NewArea(head.length, end);
        SetPointer(next, next.start);
        other_ = next;
    }
    Area& area = fits ? current_ : other_;
    std::uint64_t start = area.start + area.used;
    head.checksum = Checksum(head, runs);
    failed_ = true;
    JoinedWrites writes(source_);
    std::uint64_t at = start + ContentStart(runs.size());
    content([&](std::uint64_t, const void* bytes, std::size_t count) {
        head.checksum = crc32(bytes, count, head.checksum);
        writes.Write(at, bytes, count);
        at += count;
    });
    writes.Finish();
    std::vector<std::uint8_t> first(ContentStart(runs.size()));
    std::memcpy(first.data(), &head, sizeof head);
    if (!runs.empty()) std::memcpy(first.data() + sizeof head, runs.data(), runs.size() * sizeof(SectorRun));
    source_.Write(start, first.data(), first.size());
    if (fits) {
        source_.Flush(start, head.length);
    } else {
        source_.Flush();
        current_.used = 0;  // all its commits are in their places now
        std::swap(current_, other_);
    }
    current_.used += head.length;
    last_ = head.number;
    failed_ = false;
    source_.SetMark(start, &head, sizeof head);
}

void CommitJournal::Clear(std::uint64_t end) {
    // The older area is forgotten first: alone it would take the content back.
    for (Area* area : {&other_, &current_}) {
        if (area == &current_) source_.Flush();
        if (area->start) SetPointer(*area, 0);
        *area = {area->pointer};
    }
    source_.SetSize(end);
    source_.SetMark(0, nullptr, 0);
    source_.Flush();
}
