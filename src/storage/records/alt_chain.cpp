#include "storage/records/alt_chain.h"

#include <algorithm>
#include <cstring>

#include "storage/file/streams.h"

namespace {

// The root: bytes 0-3 the highest position written, then 13 children, then the level. Other nodes: 14
// children, or 59 bytes of data in a leaf. A subtree of depth d has d levels of nodes above its leaves and
// holds 59 x 14^d bytes. Children 0 to 11 of the root are subtrees of its level; child 12 takes all that lies
// behind them.
constexpr int children_at = 4, level_at = 56;
constexpr int max_level = 6, last_child = 12, last_depth = 7;
constexpr std::uint32_t fan_out = 14;

std::uint64_t Capacity(int depth) {
    std::uint64_t size = AltChainLeafSize;
    while (depth--) size *= fan_out;
    return size;
}

int Level(const FamilyFile& file, RecordNo root) {
    const std::uint8_t* record = Aux_Get(file, root);
    const int level = Load16(record + level_at);
    if (Aux_GetType(file, root) != AUX_ALTCHAIN || level > max_level) Db_RaiseBadRecord(file);
    return level;
}

void CheckNode(const FamilyFile& file, RecordNo node, RecordNo root) {
    if (Aux_GetType(file, node) != AUX_ALTCHAIN || Aux_GetOwner(file, node) != root) Db_RaiseBadRecord(file);
}

// One step on the way to a leaf: where in `node` the next one is named.
struct Step {
    RecordNo node;
    int at;
};

// Walks from the root to the leaf that holds the position; `next` answers the node that a step leads to, 0 to
// stop. Returns the leaf and leaves in `position` the place within it.
template <class Next>
RecordNo Walk(const FamilyFile& file, RecordNo root, std::uint32_t& position, Next next) {
    const int level = Level(file, root);
    const std::uint64_t slot = std::min<std::uint64_t>(position / Capacity(level), last_child);
    std::uint64_t rest = position - slot * Capacity(level);
    RecordNo node = next(Step{root, children_at + 4 * static_cast<int>(slot)});
    for (int depth = slot == last_child ? last_depth : level; node && depth--;) {
        node = next(Step{node, 4 * static_cast<int>(rest / Capacity(depth))});
        rest %= Capacity(depth);
    }
    position = static_cast<std::uint32_t>(rest % AltChainLeafSize);
    return node;
}

}  // namespace

RecordNo AltChain_Create(FamilyFile& file, std::uint32_t size_hint) {
    int level = 0;
    while (level < max_level && size_hint / 12 > Capacity(level)) ++level;
    const RecordNo root = Aux_Alloc(file, AUX_ALTCHAIN, 0);
    Store16(Aux_GetForWrite(file, root) + level_at, static_cast<std::uint16_t>(level));
    return root;
}

void AltChain_Read(const FamilyFile& file, RecordNo root, std::uint32_t position,
                   std::span<std::uint8_t> out) {
    while (!out.empty()) {
        std::uint32_t at = position;
        const RecordNo leaf = Walk(file, root, at, [&](Step step) {
            const RecordNo next = Load32(Aux_Get(file, step.node) + step.at);
            if (next) CheckNode(file, next, root);
            return next;
        });
        const std::size_t count = std::min(out.size(), AltChainLeafSize - position % AltChainLeafSize);
        if (leaf) {
            std::memcpy(out.data(), Aux_Get(file, leaf) + at, count);
        } else {
            std::memset(out.data(), 0, count);
        }
        out = out.subspan(count);
        position += static_cast<std::uint32_t>(count);
    }
}

void AltChain_Write(FamilyFile& file, RecordNo root, std::uint32_t position,
                    std::span<const std::uint8_t> data) {
    if (data.empty()) return;
    const std::uint32_t last = position + static_cast<std::uint32_t>(data.size()) - 1;
    if (last > Load32(Aux_Get(file, root))) Store32(Aux_GetForWrite(file, root), last);
    while (!data.empty()) {
        std::uint32_t at = position;
        const RecordNo leaf = Walk(file, root, at, [&](Step step) {
            RecordNo next = Load32(Aux_Get(file, step.node) + step.at);
            if (next) {
                CheckNode(file, next, root);
            } else {
                next = Aux_Alloc(file, AUX_ALTCHAIN, root);
                Store32(Aux_GetForWrite(file, step.node) + step.at, next);
            }
            return next;
        });
        const std::size_t count = std::min(data.size(), AltChainLeafSize - position % AltChainLeafSize);
        std::memcpy(Aux_GetForWrite(file, leaf) + at, data.data(), count);
        data = data.subspan(count);
        position += static_cast<std::uint32_t>(count);
    }
}

std::uint32_t AltChain_GetSize(const FamilyFile& file, RecordNo root) {
    return root ? Load32(Aux_Get(file, root)) + 1 : 0;
}
