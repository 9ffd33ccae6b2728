/*
 * Hands out submission numbers from a counter file that holds the next free one, and reads numbers
 * back from file names. Allocation reads, advances and writes the counter through one exclusive
 * handle, so two runs can't take the same number.
 */
#include "rpx/submission/sequence.h"

#include "platform/base/files/files.h"
#include "rpx/base/work_files.h"

namespace {

constexpr long long HighestNumber = 99999999;  // names have eight digits

}  // namespace

RpxNumber RpxSeq_Allocate(RpxRun& run, std::size_t count) {
    const std::string path = run.folders.Counter();
    const int handle = Rpx_OpenWaiting(run.op, path, FileReadWriteExclusive, RPX_SEQ_BAD);
    char text[256] = {};
    File_ReadBytes(handle, text, sizeof text - 1);
    const long long first = Rpx_LeadingNumber(text);
    // Checked before anything is written. With 500 in the file and a count of 3, the caller gets
    // 500 to 502 and the file then holds 503.
    bool done = first > 0 && first <= HighestNumber - static_cast<long long>(count);
    if (done) {
        const std::string next =
            Rpx_NumberText(static_cast<RpxNumber>(first + static_cast<long long>(count)));
        done = File_Seek(handle, 0, 0) == 0 &&
               File_WriteBytes(handle, next.data(), next.size()) == std::ssize(next) &&
               File_SetLength(handle, std::ssize(next)) && File_Flush(handle);
    }
    // Closed before the error is raised, or a failure would leave other runs waiting.
    File_Close(handle);
    if (!done) Rpx_RaiseError(RPX_SEQ_BAD, path);
    return static_cast<RpxNumber>(first);
}

RpxNumber RpxSeq_FromFileName(const std::string& path) {
    std::string name = Rpx_FileName(path);
    name = name.substr(0, name.rfind('.'));
    const long long number = Rpx_LeadingNumber(name);
    if (number > 0 && number <= HighestNumber) return static_cast<RpxNumber>(number);
    // Here a name of zeros such as "00000000.dat" is told apart from one without a usable number.
    return !path.empty() && name.find_first_not_of('0') == name.npos ? 0 : RpxNoNumber;
}
