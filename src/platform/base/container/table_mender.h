#pragma once
// Puts the chains of a container right, after a wrong bit in a table led one of them into another or nowhere,
// or made a place look free that isn't. Each stream gets the rest of its own places back when it can be
// found, else it keeps what can be read, and touches no other.

#include <set>
#include <utility>

#include "platform/base/container/container.h"

class TableMender {
  public:
    explicit TableMender(Container& container) : container_(container) {}

    void Mend();
    // After that: what still breaks off ends there, and what nobody uses is free again.
    void TidyUp();

  private:
    using StreamChain = Container::StreamChain;
    // Each answers whether it could do something for the stream.
    using Step = bool (TableMender::*)(ChainTable& table, const TableWalk& walk, const StreamChain& stream);

    bool MendOne(ChainTable& table);
    std::uint32_t LastOfDirectory(const TableWalk& walk);
    bool CutEnd(ChainTable& table, const TableWalk& walk, const StreamChain& stream);
    bool EndEarly(ChainTable& table, const TableWalk& walk, const StreamChain& stream);
    bool MoveAside(ChainTable& table, const TableWalk& walk, const StreamChain& stream);
    bool WasTried(std::uint32_t place) const;
    void SetNext(ChainTable& table, std::uint32_t place, std::uint32_t next);
    void SetFirst(const StreamChain& stream, std::uint32_t first);
    void FreeCutOff(ChainTable& table);
    void CutShort(const StreamChain& stream);

    Container& container_;
    // What is done once, since it may not help: places of the directory that were led elsewhere, and the
    // first ones of streams that were moved aside.
    std::vector<std::uint32_t> tried_;
    // Links of the table. Where its list names a sector twice, each link changes another one as well, and
    // they would be made again and again.
    std::set<std::pair<std::uint32_t, std::uint32_t>> made_;
    bool repeats_ = false;
    std::vector<std::uint32_t> cut_off_;  // places behind the end of a chain, where something may follow
};
