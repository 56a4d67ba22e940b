#include "UpdateServer.h"

#include <netinet/in.h>
#include <signal.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <fstream>
#include <optional>
#include <sstream>
#include <system_error>

#include "Machine/Machine.h"

namespace sim {

namespace fs = std::filesystem;

namespace {

constexpr char LOOPBACK[] = "127.0.0.1";
constexpr size_t CHUNK_SIZE = 65536;
constexpr size_t LONGEST_REQUEST = 8192;

void exemptFromProxies() {
    char const* others = getenv("no_proxy");
    others = others != nullptr ? others : getenv("NO_PROXY");
    std::string const list = others != nullptr ? others : "";
    if (list != "*" && !list.starts_with(LOOPBACK + std::string(","))) {
        setenv("no_proxy", (LOOPBACK + ("," + list)).c_str(), 1);
    }
}

/// Empty when the client leaves before its end.
std::string readRequest(int connection) {
    std::string head;
    while (!head.ends_with("\r\n\r\n")) {
        char byte = 0;
        if (head.size() == LONGEST_REQUEST || TEMP_FAILURE_RETRY(recv(connection, &byte, 1, 0)) != 1) {
            return {};
        }
        head += byte;
    }
    return head;
}

bool sendAll(int connection, std::string_view data) {
    while (!data.empty()) {
        ssize_t const count = TEMP_FAILURE_RETRY(send(connection, data.data(), data.size(), MSG_NOSIGNAL));
        if (count <= 0) {
            return false;
        }
        data.remove_prefix(static_cast<size_t>(count));
    }
    return true;
}

void sendHead(int connection, std::string const& status, uintmax_t length = 0) {
    sendAll(connection, "HTTP/1.1 " + status + "\r\nContent-Length: " + std::to_string(length) +
                            "\r\nConnection: close\r\n\r\n");
}

void sendFile(int connection, fs::path const& path) {
    std::ifstream file(path, std::ios::binary);
    std::vector<char> chunk(CHUNK_SIZE);
    while (file.read(chunk.data(), CHUNK_SIZE).gcount() > 0 &&
           sendAll(connection, {chunk.data(), static_cast<size_t>(file.gcount())})) {
    }
}

}  // namespace

fs::path sampleUpdates() {
    return UPDATES_OUTPUT;
}

void trustSampleKey(Machine& machine) {
    constexpr char TRUSTED_KEY[] = "/etc/cim/TRVJQInstaller.pem";
    std::ostringstream key;
    key << std::ifstream(sampleUpdates() / "public.pem").rdbuf();
    machine.writeFile(TRUSTED_KEY, key.str());
    fs::permissions(machine.locate(TRUSTED_KEY), fs::perms::owner_read | fs::perms::owner_write);
}

UpdateServer::UpdateServer(uint16_t port) : _listener(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    sockaddr_in own{};
    own.sin_family = AF_INET;
    own.sin_port = htons(port);
    own.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof own;
    int const on = 1;
    if (setsockopt(_listener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on) != 0 ||
        bind(_listener, reinterpret_cast<sockaddr*>(&own), size) != 0 || listen(_listener, SOMAXCONN) != 0 ||
        getsockname(_listener, reinterpret_cast<sockaddr*>(&own), &size) != 0) {
        int const error = errno;
        close(_listener);
        throw std::system_error(error, std::generic_category(), "port " + std::to_string(port));
    }
    _port = ntohs(own.sin_port);
    exemptFromProxies();
    for (char const* const name : {"sample.pkg", "unsigned.pkg"}) {
        _resources[name] = {.file = sampleUpdates() / name};
    }

    // The server's threads leave all signals to the program's own.
    sigset_t all;
    sigset_t before;
    sigfillset(&all);
    pthread_sigmask(SIG_BLOCK, &all, &before);
    _acceptor = std::thread(&UpdateServer::acceptConnections, this);
    pthread_sigmask(SIG_SETMASK, &before, nullptr);
}

UpdateServer::~UpdateServer() {
    shutdown(_listener, SHUT_RDWR);
    _acceptor.join();
    close(_listener);
    for (auto const& connection : _connections) {
        shutdown(connection.first, SHUT_RDWR);
    }
    stall(false);
    for (auto& [connection, thread] : _connections) {
        thread.join();
        close(connection);
    }
}

std::string UpdateServer::address() const {
    return LOOPBACK + (":" + std::to_string(_port));
}

void UpdateServer::serve(std::string const& name, std::string content) {
    std::lock_guard const lock(_mutex);
    _resources[name] = {.content = std::move(content)};
}

void UpdateServer::redirect(std::string const& name, std::string const& location) {
    std::lock_guard const lock(_mutex);
    _resources[name] = {.location = location};
}

void UpdateServer::stall(bool on) {
    std::lock_guard const lock(_mutex);
    _stalls = on;
    _resumed.notify_all();
}

std::vector<std::string> UpdateServer::requests() const {
    std::lock_guard const lock(_mutex);
    return _requests;
}

void UpdateServer::acceptConnections() {
    for (;;) {
        int const connection = accept4(_listener, nullptr, nullptr, SOCK_CLOEXEC);
        if (connection >= 0) {
            _connections.emplace_back(connection, [this, connection] {
                answer(connection);
                shutdown(connection, SHUT_WR);
            });
        } else if (errno != EINTR && errno != ECONNABORTED) {
            return;
        }
    }
}

void UpdateServer::answer(int connection) {
    std::string const request = readRequest(connection);
    std::string method;
    std::string target;
    std::istringstream(request) >> method >> target;
    if (method != "GET" || !target.starts_with('/')) {
        return sendHead(connection, "400 Bad Request");
    }

    std::optional<Resource> resource;
    {
        std::lock_guard const lock(_mutex);
        _requests.push_back(request);
        if (auto const found = _resources.find(target.substr(1)); found != _resources.end()) {
            resource = found->second;
        }
    }
    std::error_code missing;
    uintmax_t const length = !resource                ? 0
                             : resource->file.empty() ? resource->content.size()
                                                      : fs::file_size(resource->file, missing);
    if (!resource || missing) {
        return sendHead(connection, "404 Not Found");
    }
    if (!resource->location.empty()) {
        return sendHead(connection, "302 Found\r\nLocation: " + resource->location);
    }

    sendHead(connection, "200 OK", length);
    {
        std::unique_lock lock(_mutex);
        _resumed.wait(lock, [this] { return !_stalls; });
    }
    if (resource->file.empty()) {
        sendAll(connection, resource->content);
    } else {
        sendFile(connection, resource->file);
    }
}

}  // namespace sim
