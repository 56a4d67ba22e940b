#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "ManagedResourceAdapters/KavrelMRA/records/ClassLog.h"

enum class KavrelPhysicalPathStatusEnum : int32_t {
    Unknown = 0,
    Active = 2,
    Passive = 3,
    Error = 5,
    /// The one path of a drive or enclosure without multipath data.
    NotConfigured = 6,
};

/// One way from a controller's port to a drive or an enclosure.
class KavrelPhysicalPath {
  public:
    KavrelPhysicalPath() = default;
    explicit KavrelPhysicalPath(Logger const& logger) : _log(logger, "KavrelPhysicalPath") {}
    KavrelPhysicalPath(std::string port, uint32_t boxNumber, KavrelPhysicalPathStatusEnum status)
        : _port(std::move(port)), _boxNumber(boxNumber), _status(status) {}

    std::string const& getPort() const { return _port; }
    void setPort(std::string value) { _port = std::move(value); }
    uint32_t getBoxNumber() const { return _boxNumber; }
    void setBoxNumber(uint32_t value) { _boxNumber = value; }
    KavrelPhysicalPathStatusEnum getStatus() const { return _status; }
    void setStatus(KavrelPhysicalPathStatusEnum value) { _status = value; }

    /// A path stays the same path when its status changes.
    bool operator==(KavrelPhysicalPath const& other) const {
        return _port == other._port && _boxNumber == other._boxNumber;
    }

    static char const* statusToStr(KavrelPhysicalPathStatusEnum);

  private:
    kavrel::RecordLog _log;
    std::string _port;
    uint32_t _boxNumber = 0;
    KavrelPhysicalPathStatusEnum _status{};
};

using KavrelPhysicalPaths = std::vector<KavrelPhysicalPath>;

/// The index of the first path through the port, or -1.
int32_t findPortInPathsList(std::string const& port, KavrelPhysicalPaths const&);
bool isPortInPaths(std::string const& port, KavrelPhysicalPaths const&);
bool isPathInPaths(KavrelPhysicalPath const&, KavrelPhysicalPaths const&);
void findNewKQPhysicalPaths(KavrelPhysicalPaths const& lastSeen, KavrelPhysicalPaths const& current,
                            KavrelPhysicalPaths& out);

/// "1I,2I"
std::string pathsToPortStr(KavrelPhysicalPaths const&);
/// "Port: 1I Box: 1 Bay: 3,Port: 2I Box: 1 Bay: 3"; a negative bay is left out.
std::string pathsToUserStr(KavrelPhysicalPaths const&, int32_t bay);
