#pragma once
// A TCP server on loopback that plays a script with each who connects, in a thread of its own.

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <functional>
#include <string>
#include <thread>

class ScriptedServer {
  public:
    struct Peer {
        int socket;
        // False when the other side has closed.
        bool Say(std::string_view bytes) const {
            return send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL) > 0;
        }
        // Fewer when the other side has closed.
        std::string Hear(std::size_t count) const {
            std::string bytes(count, '\0');
            bytes.resize(std::max<ssize_t>(0, recv(socket, bytes.data(), count, MSG_WAITALL)));
            return bytes;
        }
    };

    // The connection is closed when the script ends.
    explicit ScriptedServer(std::function<void(const Peer&)> script) {
        sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}};
        socklen_t size = sizeof address;
        bind(listener_, reinterpret_cast<sockaddr*>(&address), size);
        getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
        listen(listener_, 4);
        port_ = ntohs(address.sin_port);
        thread_ = std::thread([this, script] {
            for (int peer; (peer = accept(listener_, nullptr, nullptr)) >= 0; close(peer)) script({peer});
        });
    }
    ~ScriptedServer() {
        shutdown(listener_, SHUT_RDWR);
        thread_.join();
        close(listener_);
    }
    int port() const { return port_; }

  private:
    const int listener_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    int port_ = 0;
    std::thread thread_;
};
