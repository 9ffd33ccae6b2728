/*
 * Sends a file to the web service and tells the user how it ended. Upload_Post passes through
 * TrySend, which turns lesser program errors into an outcome, to Send, which fills in the form,
 * writes the whole request to a temporary file and posts it. For the partner the request isn't
 * posted but kept under a number, which Upload_GetRequestAtom gives out and Upload_TakeRequest
 * redeems. That number has to be asked for before the next Upload_Post, which resets it.
 */
#include "online/upload/upload.h"

#include <cstdio>
#include <map>

#include "online/service/service_settings.h"
#include "online/upload/upload_request.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/scoped_files.h"
#include "platform/base/process.h"
#include "platform/base/progress.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/dialogs/msgbox.h"
#include "texts/labels.h"
#include "texts/online.h"

namespace {

constexpr int kLastResult = UploadUnanswered;
constexpr int kQuerySeconds = 5;

struct Outcome {
    UploadResult result = UploadDone;
    std::u16string reason = {};
};

// Each waiting entry holds the host, ":2:" and the path of a prepared request, by its number. The
// number 0 means none, so it is never given out.
struct PartnerRequests {
    std::map<std::uint16_t, std::string> waiting;
    std::uint16_t counter = 0;
    std::uint16_t of_last_upload = 0;
} partner;

// What the commoner of the server's answers mean to the user.
constexpr struct {
    int first, last, text;
} kAnswers[] = {{300, 399, Text::ServiceMoved},   {401, 401, Text::ServiceAsksWho},
                {403, 403, Text::ServiceAsksWho}, {404, 404, Text::ServiceIsElsewhere},
                {413, 413, Text::FileTooLarge},   {500, 501, Text::ServiceHasFault},
                {429, 429, Text::ServiceIsBusy},  {503, 503, Text::ServiceIsBusy}};

// A status outside the table gets the ServerSaid text alone: 404 is told as ServiceIsElsewhere
// with ServerSaid behind it, 502 as ServerSaid only.
std::u16string TextOfStatus(int status) {
    for (const auto& answer : kAnswers)
        if (status >= answer.first && status <= answer.last)
            return String_Load(answer.text) + u" " + Text_Format(String_Load(Text::ServerSaid), {status});
    return Text_Format(String_Load(Text::ServerSaid), {status});
}

// The order decides: for a status of 413 together with an error the user reads FileTooLarge, while
// a status of 200 with an error gives the error's own text.
Outcome OutcomeOf(const HttpAnswer& answer) {
    if (answer.accepted()) return {};
    if (answer.unanswered) return {UploadUnanswered};
    // A server that says no may hang up while we still send.
    if (answer.status >= 300 || !answer.error) return {UploadFailed, TextOfStatus(answer.status)};
    return {UploadFailed, ErrorText(answer.error)};
}

Outcome LeaveForPartner(const std::string& request) {
    const std::string kept = File_GetTempFileName("VKW");
    // Renaming takes the request away from the ScopedTempFile in Send, so that it outlives that
    // call.
    if (!File_Rename(request, kept)) return {UploadFileFault};
    // Runs from 1 to 65535 and starts again at 1: 65535 % 65535 + 1 is 1, which keeps 0 free.
    partner.counter = partner.counter % UINT16_MAX + 1;
    partner.of_last_upload = partner.counter;
    partner.waiting[partner.counter] = Online_HostName() + ":2:" + kept;
    return {};
}

Outcome Send(int kind, UploadForm form) {
    if (!Online_IsInstalled()) return {UploadFailed, ErrorText(ErrorNetNoHost)};
    const WaitBoxScope progress(kind == UploadMenuQuery ? Text::AskingWebService : Text::Sending);
    form.cgi_path = Upload_CgiPath(kind);
    const std::string address = Online_Resolve(form.cgi_path);
    // The answer never writes the menu, whose items can run programs.
    if (kind == UploadMenuQuery) return OutcomeOf(Http_Get(address, kQuerySeconds));

    form.unique_id = Online_UniqueID();
    form.version = Online_Version();
    form.file_type = Upload_FileType(kind);
    const ScopedTempFile request;
    // Writing the request fills the first 5 of 100 parts of the progress box, sending it the rest.
    WaitBox_SetRange(0, 5);
    const std::optional<HttpBody> body = Upload_WriteRequest(form, request.path());
    if (!body) return {UploadFileFault};
    if (kind == UploadForPartner) return LeaveForPartner(request.path());
    WaitBox_SetRange(5, 100);
    return OutcomeOf(Http_Post(address, *body));
}

Outcome TrySend(int kind, const UploadForm& form) {
    try {
        const ErrorQuiet one_message;
        return Send(kind, form);
    } catch (const ProgramError& error) {
        // Graver errors go on to the caller; the others end only this upload.
        if (ErrorLevel(error.code()) > LevelClosesFile) throw;
        if (error.code() == ErrorCancelled) return {UploadStopped};
        return {UploadFailed, ErrorText(error.code())};
    }
}

std::optional<std::string> InUtf8(const std::optional<std::u16string>& text) {
    return text ? std::optional(ToUtf8(*text)) : std::nullopt;
}

}  // namespace

UploadResult Upload_Post(const std::string& path, int kind, const std::optional<std::u16string>& title,
                         const std::optional<std::u16string>& description) {
    // Cleared before anything can fail, so that no number of an earlier request passes for this
    // one's.
    partner.of_last_upload = 0;
    const Outcome outcome =
        TrySend(kind, {.title = InUtf8(title), .description = InUtf8(description), .path = path});
    const bool done = outcome.result == UploadDone;
    if (done && Ini_GetBool(Label(Name::ProgramSection), "OnlineUploadVerifyFile", false))
        MsgBox_String(nullptr, u"Debug with INI switch message.  Created file: " + ToUtf16(path), MB_OK);
    // A request prepared for the partner is announced only when it failed, since nothing has been
    // sent yet.
    if (kind != UploadMenuQuery && !(done && kind == UploadForPartner))
        Upload_ShowResult(outcome.result, outcome.reason);
    return outcome.result;
}

void Upload_ShowResult(int result, const std::u16string& reason) {
    if (result == UploadStopped) return;
    if (result < UploadDone || result > kLastResult) result = UploadFailed;
    MsgBox_String(Window_Active(), String_Load(result) + (reason.empty() ? u"" : u"\n\n" + reason),
                  result == UploadDone ? MB_ICONINFORMATION : MB_ICONEXCLAMATION);
}

std::uint16_t Upload_GetRequestAtom() { return partner.of_last_upload; }

std::string Upload_TakeRequest(std::uint16_t atom) {
    const auto request = partner.waiting.extract(atom);
    return request ? request.mapped() : "";
}

bool Upload_RunSubmitter(Window owner, const std::string& program, const std::string& file,
                         const std::string& to_delete) {
    if (!to_delete.empty() && !File_Exists(to_delete)) {
        MsgBox_Warning(owner, UploadFileMissing);
        return false;
    }
    // The very file that is named, not one of its name along PATH.
    std::vector<std::string> arguments{program.starts_with('/') ? program : "./" + program};
    if (!file.empty()) arguments.push_back(file);
    // The name is copied into the callback, which runs after the program has ended, when the
    // caller's string may be gone.
    const bool started = Process_Start(arguments, [to_delete](int) { std::remove(to_delete.c_str()); });
    if (!started) MsgBox_StringId(owner, Text::NotStarted, MB_ICONEXCLAMATION, {}, {ToUtf16(program)});
    return started;
}
