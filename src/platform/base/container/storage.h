/*
 * Declares the objects that callers work with, each a share in one Container and the id of an
 * entry in its directory. The shared pointer keeps the Container object alive until the last of
 * them is gone, in whatever order they go. A Storage makes the streams and storages below it and
 * passes its own share on to them. The content of entries stays in the container, but a Stream
 * also keeps its size and chain at hand.
 */
#pragma once
// What callers hold of a container: the root, the storages below it and their streams.

#include "platform/base/container/container.h"

class Stream : public CompoundStream {
  public:
    Stream(std::shared_ptr<Container> container, std::uint32_t id);
    ~Stream() override;
    StgResult ReadAt(std::uint64_t offset, void* buffer, std::size_t count, std::size_t& done) override;
    StgResult WriteAt(std::uint64_t offset, const void* bytes, std::size_t count, std::size_t& done) override;
    StgResult SetSize(std::uint64_t size) override;
    // Answers from the member without going to the container, so it can't report a failure.
    std::uint64_t Size() const override { return size_; }

  private:
    void CheckWritable() const;
    void Refresh();
    void CheckChain(std::uint64_t end);
    void Resize(std::uint64_t size, std::uint64_t written_from);
    void Zero(std::uint64_t from, std::uint64_t to);

    std::shared_ptr<Container> container_;
    std::uint32_t id_;
    std::uint64_t size_;
    Chain chain_;
    std::uint32_t mended_;  // the container's count when the chain was read
};

class Storage : public CompoundStorage {
  public:
    Storage(std::shared_ptr<Container> container, std::uint32_t id);
    ~Storage() override;
    StgResult SetClass(const ClassId& id) override;
    ClassId GetClass() const override;
    StgResult CreateStream(std::u16string_view name, bool replace,
                           std::unique_ptr<CompoundStream>& out) override;
    StgResult CreateStorage(std::u16string_view name, bool replace,
                            std::unique_ptr<CompoundStorage>& out) override;
    StgResult OpenStream(std::u16string_view name, std::unique_ptr<CompoundStream>& out) override;
    StgResult OpenStorage(std::u16string_view name, std::unique_ptr<CompoundStorage>& out) override;
    StgResult DestroyElement(std::u16string_view name) override;
    StgResult RenameElement(std::u16string_view old_name, std::u16string_view new_name) override;
    std::vector<CompoundElement> Elements() const override;
    StgResult CopyTo(CompoundStorage& other) override;
    StgResult Commit() override;
    bool ReadOnly() const override { return container_->read_only; }
    // Lends the container without a share in it: the reference is good only as long as something
    // still holds one.
    Container& GetContainer() const { return *container_; }
    bool IsCutShort() const { return container_->cut_short; }

  private:
    void CheckWritable() const;
    // What Elements does, but with the result, so that CopyTo can tell a short list from a whole
    // one.
    StgResult List(std::vector<CompoundElement>& elements) const;
    // `depth` counts the levels from the storage where the public call began, which passes 0.
    StgResult CopyTo(CompoundStorage& other, int depth);
    std::uint32_t FindFree(std::u16string_view name, EntryKind kind);
    std::uint32_t Create(std::u16string_view name, bool replace, EntryKind kind);

    std::shared_ptr<Container> container_;
    std::uint32_t id_;
};
