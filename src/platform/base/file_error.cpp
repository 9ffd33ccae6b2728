// The last failed file operation, and the error that stands for it.
#include <cerrno>

#include "platform/base/error.h"

namespace {

int last = 0;

}  // namespace

int DBErrorDosCode() { return last; }
void DBErrorDosClear() { last = 0; }

// Several errno values share one code, so callers can't get the errno back from it.
void DBErrorDosSet(int errno_value) {
    switch (errno_value) {
        case 0: last = 0; break;
        case ENOENT: last = 2; break;
        case ENOTDIR: last = 3; break;
        case EMFILE:
        case ENFILE: last = 4; break;
        case EACCES:
        case EPERM:
        case EROFS: last = 5; break;
        case ENOSPC:
        case EDQUOT: last = 8; break;
        case EWOULDBLOCK:
        case EBUSY:
        case ETXTBSY: last = 32; break;
        case EEXIST: last = 80; break;
        // An errno without a case becomes 31, which DBErrorWin32 has no case for, so it ends as
        // error 524.
        default: last = 31; break;
    }
}

// Goes by the code that DBErrorDosSet kept: ENOTDIR is kept as 3 and raises 521, the same as
// ENOENT. 524 remains for 0 and 31.
void DBErrorWin32(int retry) {
    int code = 524;
    switch (last) {
        case 2:
        case 3: code = 521; break;
        case 4: code = 533; break;
        case 5: code = 509; break;
        case 8: code = 530; break;
        case 32: code = 532; break;
        case 80: code = 520; break;
    }
    Error(code, retry);
}

void DBErrorDos(int, int retry) { DBErrorWin32(retry); }
