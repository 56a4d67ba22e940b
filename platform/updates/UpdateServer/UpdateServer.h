#pragma once

#include <condition_variable>
#include <cstdint>
#include <filesystem>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace sim {

class Machine;

/// The folder in which the build has left "sample.pkg", "unsigned.pkg", "public.pem" and "private.pem".
std::filesystem::path sampleUpdates();
/// Makes the machine trust who signed the sample package.
void trustSampleKey(Machine& machine);

/// A small HTTP server on the loopback address. It has the two sample packages from the start, and answers
/// 404 for what it doesn't have.
class UpdateServer {
  public:
    /// 0 takes a free port. Exempts the address from any proxy, by the process's environment: no other thread
    /// may read that meanwhile. Throws std::system_error.
    explicit UpdateServer(uint16_t port = 0);
    ~UpdateServer();

    /// "127.0.0.1:8080"
    std::string address() const;

    // Names are paths without their first slash.
    void serve(std::string const& name, std::string content);
    /// The location is a URI, or a path with its first slash.
    void redirect(std::string const& name, std::string const& location);

    /// While this is on, every answer with content waits behind its head.
    void stall(bool on);
    /// The heads of all requests so far.
    std::vector<std::string> requests() const;

  private:
    /// One of them.
    struct Resource {
        std::string content = {};
        std::filesystem::path file = {};
        std::string location = {};
    };

    void acceptConnections();
    void answer(int connection);

    int const _listener;
    uint16_t _port = 0;

    mutable std::mutex _mutex;
    std::condition_variable _resumed;
    std::map<std::string, Resource> _resources;
    std::vector<std::string> _requests;
    bool _stalls = false;

    /// The acceptor's until it is joined.
    std::vector<std::pair<int, std::thread>> _connections;
    std::thread _acceptor;
};

}  // namespace sim
