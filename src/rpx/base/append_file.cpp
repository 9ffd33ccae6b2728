/*
 * Appends to a file and, when a write fails, cuts it back to its former length before raising. Add
 * gathers bytes in waiting_, and Append writes them ahead of its own, so the order of calls is
 * kept. What still waits when the object goes is not written, so its owner must call Flush, Append
 * or Secure first.
 */
#include "rpx/base/append_file.h"

#include <fcntl.h>
#include <unistd.h>

#include <utility>

#include "platform/base/files/files.h"
#include "rpx/base/work_files.h"

void RpxAppendFile::Write(std::string_view bytes) {
    const RpxDescriptor file(open(path_.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0666));
    if (!file) Rpx_RaiseSystemError(write_error_, path_);
    const off_t before = lseek(file.get(), 0, SEEK_END);
    if (file.Write(bytes)) return;
    // Kept aside because ftruncate may change errno, which Rpx_RaiseSystemError reads.
    const int system_error = errno;
    if (ftruncate(file.get(), before) != 0) Rpx_RaiseError(corrupt_error_, path_);
    errno = system_error;
    Rpx_RaiseSystemError(write_error_, path_);
}

void RpxAppendFile::Create() {
    // Even an empty write opens the file with O_CREAT, which makes a missing one and leaves the
    // contents of another alone.
    if (IsOn()) Write({});
}

void RpxAppendFile::Settle(RpxOperator& op, int question, int style) {
    if (IsOn() && op.IsPresent() && File_Exists(path_)) {
        const int answer = op.Ask(Rpx_Text(question, path_), style);
        if (answer == AnswerCancel) Rpx_RaiseError(write_error_, path_);
        // Yes and OK both delete the old file. With No, or with nobody present to ask, it stays
        // and Create leaves it as it is.
        if (answer != AnswerNo) Rpx_DeleteFile(path_);
    }
    Create();
}

void RpxAppendFile::CreateOrKeep(RpxOperator& op, int question) {
    Settle(op, question, MessageYesNoCancel | MessageSecondIsDefault | MessageQuestion);
}

void RpxAppendFile::CreateAnewOrKeep(RpxOperator& op, int question) {
    Settle(op, question, MessageYesNoCancel | MessageQuestion);
}

void RpxAppendFile::CreateAnew(RpxOperator& op, int question) {
    Settle(op, question, MessageOkCancel | MessageWarning);
}

void RpxAppendFile::Append(std::string_view bytes) {
    if (!IsOn()) return;
    // waiting_ is emptied before the write, so a later call doesn't repeat bytes whose write
    // raised.
    const std::string all = std::exchange(waiting_, {}).append(bytes);
    if (!all.empty()) Write(all);
}

void RpxAppendFile::Add(std::string_view bytes) {
    constexpr std::size_t most_waiting = 1 << 16;
    if (IsOn()) waiting_ += bytes;
    if (waiting_.size() >= most_waiting) Flush();
}

void RpxAppendFile::Secure() {
    Flush();
    if (!IsOn()) return;
    const RpxDescriptor file(open(path_.c_str(), O_RDONLY | O_CLOEXEC));
    if (!file || fsync(file.get()) != 0) Rpx_RaiseSystemError(write_error_, path_);
}

std::int64_t RpxAppendFile::Length() const { return std::max<std::int64_t>(Rpx_FileSize(path_), 0); }

void RpxAppendFile::CutBack(std::int64_t length) {
    // The comparison matters, because truncate would lengthen a shorter file with zero bytes.
    if (Length() > length && truncate(path_.c_str(), length) != 0) Rpx_RaiseError(corrupt_error_, path_);
}

void RpxAppendFile::DeleteIfEmpty() {
    if (IsOn() && Length() == 0) File_Delete(path_);
}
