#pragma once
// The one way by which a file leaves for the web service. The caller has the user's word for it (consent.h).

#include <cstdint>
#include <optional>
#include <string>

#include "online/upload/upload_kinds.h"
#include "platform/ui/windows/window.h"
#include "texts/online.h"

// Each is the number of the text that tells it.
enum UploadResult : int {
    UploadDone = Text::UploadDone,  // the server has said so
    UploadFileFault = Text::UploadFileFault,
    UploadStopped = 6581,  // by the user: shows nothing
    UploadFailed = Text::UploadFailed,
    UploadUnanswered = Text::UploadUnanswered,  // it may have arrived
    UploadFileMissing = Text::UploadFileMissing,
};

// Sends it under the progress box, and tells the user how it went. Leaves no file of its own behind.
// UploadForPartner only prepares the request; UploadMenuQuery takes no file and tells nothing.
UploadResult Upload_Post(const std::string& path, int kind, const std::optional<std::u16string>& title = {},
                         const std::optional<std::u16string>& description = {});
inline UploadResult Upload_File(const std::string& path, int kind) { return Upload_Post(path, kind); }
// Codes that aren't those of an upload are told as UploadFailed.
void Upload_ShowResult(int result, const std::u16string& reason = {});

// The number under which the last upload left its request for the partner; 0 when it left none.
std::uint16_t Upload_GetRequestAtom();
// "host:2:path of the request", once; that file is the taker's then. Empty for an unknown number.
std::string Upload_TakeRequest(std::uint16_t atom);

// Starts the program, with the file unless that is empty, and deletes `to_delete` when it has ended. False:
// it wasn't started, and the user has read why.
bool Upload_RunSubmitter(Window owner, const std::string& program, const std::string& file = {},
                         const std::string& to_delete = {});
