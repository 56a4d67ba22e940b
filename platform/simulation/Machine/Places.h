#pragma once

#include <string_view>

namespace sim {

/// Paths that belong to the simulated host, with all that lies below them. A "*" ends a path that only begins
/// so.
struct Place {
    std::string_view path;
    enum { Absent, Folder } atStart = Absent;
};

inline constexpr Place places[] = {
    {"/dev", Place::Folder},
    {"/proc", Place::Folder},
    {"/vmfs", Place::Folder},
    {"/etc/cim", Place::Folder},
    {"/etc/vmware", Place::Folder},
    {"/opt/orvane"},
    {"/usr/share/hwdata"},
    {"/var/lib/dhcp"},
    {"/var/tdy"},
    {"/tmp/tdy"},
    {"/tmp/TRV*"},
    {"/tmp/threadAttached"},
    {"/tmp/downloadDone"},
    {"/tmp/executionDone"},
    {"/tmp/cancelRequested"},
    {"/tmp/tgzFile"},
};

/// What the process itself needs of the places above.
inline constexpr Place ownPlaces[] = {
    {"/dev/null"},  {"/dev/zero"},   {"/dev/full"},         {"/dev/random"}, {"/dev/urandom"},
    {"/dev/stdin"}, {"/dev/stdout"}, {"/dev/stderr"},       {"/dev/fd"},     {"/dev/tty"},
    {"/dev/shm"},   {"/proc/self"},  {"/proc/thread-self"},
};

/// Whether a path without "." and ".." belongs to the simulated host.
bool isClaimed(std::string_view path);

}  // namespace sim
