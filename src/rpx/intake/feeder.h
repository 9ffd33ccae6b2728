#pragma once
// Where volumes come from: a folder of folders, a drive that is fed by hand, or the disk loader. volumes.h is
// the way to use them. Each step answers a tool code.

#include <memory>
#include <optional>
#include <set>
#include <string>

#include "rpx/base/operator.h"
#include "rpx/base/tool_error.h"

class RpxFeeder {
  public:
    virtual ~RpxFeeder() = default;

    virtual int InsertNext(char letter) = 0;  // STACK_EMPTY when there is none
    virtual int Release(bool /*accepted*/) { return RPX_NONE; }
    virtual int CheckEnd() { return RPX_NONE; }
    virtual void Beep() {}

    virtual std::string Root() const = 0;  // of the current volume, with a slash
    virtual std::string Name() const = 0;
    virtual std::optional<std::string> GetLabel() const = 0;  // none: the volume can't be read
    virtual int SetLabel(const std::string& label) = 0;
    virtual int CheckWritable() const { return RPX_NONE; }
};

// What the two kinds of drives share. A label can't be written without rights, so ours is a file in the root.
class RpxDriveFeeder : public RpxFeeder {
  public:
    std::string Name() const override;
    std::optional<std::string> GetLabel() const override;
    int SetLabel(const std::string& label) override;
    int CheckWritable() const override;
    std::string Root() const override;  // empty without a disk

  protected:
    virtual char Drive() const = 0;
    void Flush() const;  // before the disk may leave the drive
};

// `taken`: folders that were current once, and aren't taken again.
std::unique_ptr<RpxFeeder> RpxFeeder_Folders(const std::string& folder, std::set<std::string>& taken);
// `prompts`: the operator is asked for each disk. Raises STACK_SUB_ILLEGAL.
std::unique_ptr<RpxFeeder> RpxFeeder_ByHand(RpxOperator& op, const std::string& mount_point, bool prompts);
// Tries the ports that the ini key LoaderPorts names. Raises what the loader's state stands for.
std::unique_ptr<RpxFeeder> RpxFeeder_Loader(RpxOperator& op);

std::string Rpx_LabelAsName(const std::string& label);  // "00000103.L4$"
