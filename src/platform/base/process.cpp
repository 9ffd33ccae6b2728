/*
 * Starts programs and talks to them over their three standard streams. Process_Run serves all
 * three in one thread with calls that don't block, so a program that fills one stream while we
 * feed another can't bring both to a standstill. It goes on until both output streams are closed
 * and the program has ended, or until a limit cuts it short. Child then ends whatever still runs,
 * on each way out, exceptions included. Process_Start leaves the waiting to a detached thread
 * instead.
 */
#include "platform/base/process.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <iterator>
#include <thread>
#include <utility>

namespace {

using Clock = std::chrono::steady_clock;
constexpr int kTurnMilliseconds = 20;
constexpr std::size_t kMostErrors = 1 << 20;

// A socket in place of a pipe: writing to a program that has gone fails without a signal.
struct Channel {
    // -1 marks an end that is closed or was never opened. Spawn and poll rely on it.
    int ours = -1, theirs = -1;
    Channel() {
        int ends[2];
        if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) == 0) ours = ends[0], theirs = ends[1];
    }
    ~Channel() { Close(ours), Close(theirs); }
    Channel(const Channel&) = delete;
    Channel& operator=(const Channel&) = delete;
    static void Close(int& end) {
        if (end >= 0) close(std::exchange(end, -1));
    }
};

// In a process group of its own, so that it can be ended with its helpers, and isn't ended with us. A stream
// of -1 leads nowhere. -> 0 when it couldn't be started.
pid_t Spawn(const std::vector<std::string>& arguments, std::initializer_list<int> streams) {
    if (arguments.empty()) return 0;
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    // The position in the list is the stream's number in the program: input 0, output 1, errors 2.
    for (int number = 0; const int stream : streams) {
        if (stream < 0)
            posix_spawn_file_actions_addopen(&actions, number++, "/dev/null", O_RDWR, 0);
        else
            posix_spawn_file_actions_adddup2(&actions, stream, number++);
    }
    // The family file's lock mustn't live on in a program that outlives us.
    posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    // With no group named, the program's own id becomes the id of its group; that is why Child can
    // signal -id_.
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETPGROUP);
    std::vector<char*> words;
    for (const std::string& argument : arguments) words.push_back(const_cast<char*>(argument.c_str()));
    words.push_back(nullptr);
    pid_t id = 0;
    if (posix_spawnp(&id, words[0], &actions, &attributes, words.data(), environ) != 0) id = 0;
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&actions);
    return id;
}

// Ends the program unless it has ended by itself.
class Child {
  public:
    explicit Child(pid_t id) : id_(id) {}
    ~Child() {
        if (HasEnded()) return;
        kill(-id_, SIGTERM);  // a scanner gets a moment to park its head
        // 50 turns of 20 ms, so about a second at most. The poll has nothing to watch and just
        // sleeps.
        for (int turn = 0; turn < 50 && !HasEnded(); ++turn) poll(nullptr, 0, kTurnMilliseconds);
        if (HasEnded()) return;
        kill(-id_, SIGKILL);
        // Collects the killed program, which would otherwise stay behind as a zombie.
        waitpid(id_, nullptr, 0);
    }
    Child(const Child&) = delete;
    Child& operator=(const Child&) = delete;

    bool HasEnded() {
        int status = 0;
        // 0 means it is still running; an error counts as ended, too. id_ then becomes 0, so that
        // an id the system may give to another process is neither waited for nor signalled. A
        // program ended by a signal leaves the exit code at -1.
        const pid_t ended = id_ ? waitpid(id_, &status, WNOHANG) : 0;
        if (ended > 0 && WIFEXITED(status)) exit_code_ = WEXITSTATUS(status);
        if (ended != 0) id_ = 0;
        return id_ == 0;
    }
    int ExitCode() const { return exit_code_; }

  private:
    pid_t id_;
    int exit_code_ = -1;
};

// Must see errno before another call can change it. EAGAIN and EINTR just mean to try again next
// turn.
bool IsOver(ssize_t done) { return done == 0 || (done < 0 && errno != EAGAIN && errno != EINTR); }

void Receive(int& end, std::string& into) {
    if (end < 0) return;
    char block[65536];
    const ssize_t done = recv(end, block, sizeof block, MSG_DONTWAIT);
    if (done > 0) into.append(block, static_cast<std::size_t>(done));
    if (IsOver(done)) Channel::Close(end);
}

void Send(int& end, std::string_view& rest) {
    if (end < 0) return;
    const ssize_t done = send(end, rest.data(), rest.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
    if (done > 0) rest.remove_prefix(static_cast<std::size_t>(done));
    // Closing our end tells the program that its input is complete. With no input at all this
    // happens on the first call.
    if (IsOver(done) || rest.empty()) Channel::Close(end);
}

}  // namespace

ProcessResult Process_Run(const ProcessCall& call) {
    Channel input, output, errors;
    const pid_t id = Spawn(call.arguments, {input.theirs, output.theirs, errors.theirs});
    if (!id) return {};
    Child child(id);
    // While we held copies of the program's ends, reading would never report the end of its
    // output.
    for (Channel* channel : {&input, &output, &errors}) Channel::Close(channel->theirs);

    ProcessResult result{.started = true};
    std::string_view rest = call.input;
    const Clock::time_point last = Clock::now() + std::chrono::seconds(call.most_seconds);
    const auto is_whole = [&] {
        return !call.last_output.empty() && result.output.ends_with(call.last_output);
    };
    Clock::time_point last_partial = Clock::now();
    while (output.ours >= 0 || errors.ours >= 0 || !child.HasEnded()) {
        pollfd ends[] = {{input.ours, POLLOUT, 0}, {output.ours, POLLIN, 0}, {errors.ours, POLLIN, 0}};
        // poll skips ends that are -1. Once the output is closed it waits just 1 ms, so that the
        // end of the program is noticed soon.
        poll(ends, std::size(ends), output.ours >= 0 ? kTurnMilliseconds : 1);
        Send(input.ours, rest);
        Receive(output.ours, result.output);
        Receive(errors.ours, result.errors);
        // Drops the oldest half megabyte and keeps the latest messages.
        if (result.errors.size() > kMostErrors) result.errors.erase(0, kMostErrors / 2);
        // The output is left out and the exit code stays -1; Child ends the program on return.
        if (result.output.size() > call.most_output || (call.most_seconds && Clock::now() > last))
            return {.started = true, .errors = std::move(result.errors)};
        // Moves along for as long as the output isn't whole, so the wait counts from the moment it
        // became so. Further output that no longer ends with last_output starts it anew.
        if (!is_whole()) last_partial = Clock::now();
        if (Clock::now() - last_partial > std::chrono::seconds(call.seconds_to_end)) {
            result.exit_code = 0;
            return result;
        }
        if (call.waiting) call.waiting(result.errors);
    }
    result.exit_code = child.ExitCode();
    return result;
}

bool Process_Start(const std::vector<std::string>& arguments, std::function<void(int exit_code)> ended) {
    const pid_t id = Spawn(arguments, {-1, -1, -1});
    if (!id) return false;
    // Waits for the program so that it doesn't remain as a zombie. An exception that leaves
    // `ended` would terminate this process.
    std::thread([id, ended = std::move(ended)] {
        int status = 0;
        while (waitpid(id, &status, 0) < 0 && errno == EINTR) continue;
        if (ended) ended(WIFEXITED(status) ? WEXITSTATUS(status) : -1);
    }).detach();
    return true;
}

bool Process_IsInstalled(const std::string& program) {
    const char* const path = std::getenv("PATH");
    for (std::string_view rest = path ? path : ""; !rest.empty();) {
        const std::string folder(rest.substr(0, rest.find(':')));
        // The last folder has no colon behind it, hence the minimum: "/usr/bin:/bin" loses 9
        // characters, then 4 rather than 5. Empty entries are passed over.
        rest.remove_prefix(std::min(folder.size() + 1, rest.size()));
        if (!folder.empty() && access((folder + '/' + program).c_str(), X_OK) == 0) return true;
    }
    return false;
}
