// What the system tells of itself.

#include <sys/utsname.h>

#include <cerrno>
#include <cstdlib>
#include <cstring>

#include "Machine/Host.h"
#include "posix/Posix.h"

namespace {

std::optional<std::string> hostName() {
    return sim::host::answer("hostName", "localhost");
}

template <size_t Size>
void put(char (&field)[Size], std::string const& text) {
    field[text.copy(field, Size - 1)] = '\0';
}

}  // namespace

POSIX_OVER(int, gethostname, char* name, size_t size) {
    if (!sim::host::loaded) {
        return next_gethostname(name, size);
    }
    std::optional<std::string> const text = hostName();
    if (!text || text->size() >= size) {
        errno = text ? ENAMETOOLONG : EFAULT;
        return -1;
    }
    memcpy(name, text->c_str(), text->size() + 1);
    return 0;
}

POSIX(int, __gethostname_chk, char* name, size_t size, size_t room) {
    if (size > room) {
        abort();
    }
    return host_gethostname(name, size);
}

POSIX_OVER(int, uname, utsname* system) {
    if (!sim::host::loaded) {
        return next_uname(system);
    }
    std::optional<std::string> const name = hostName();
    std::optional<std::string> const machine = sim::host::answer("machine", "x86_64");
    if (!name || !machine) {
        errno = EFAULT;
        return -1;
    }
    *system = {};
    put(system->nodename, *name);
    put(system->machine, *machine);
    return 0;
}
