/*
 * Searches lists of paths, finds the new ones and writes them as text for logs or users. The
 * searches rest on `kavrel::indexOf` and on path equality, which ignores the status, and both text
 * functions share one joining loop.
 */
#include "ManagedResourceAdapters/KavrelMRA/records/KavrelPhysicalPath.h"

#include "ManagedResourceAdapters/KavrelMRA/records/RecordRules.h"

namespace {

template <typename Entry>
std::string listed(KavrelPhysicalPaths const& paths, Entry const& entry) {
    std::string text;
    char const* separator = "";
    for (KavrelPhysicalPath const& path : paths) {
        // The separator is empty for the first entry and a comma from then on, so three paths get
        // two commas and an empty list gives an empty text.
        text += std::exchange(separator, ",");
        text += entry(path);
    }
    return text;
}

}  // namespace

char const* KavrelPhysicalPath::statusToStr(KavrelPhysicalPathStatusEnum value) {
    using enum KavrelPhysicalPathStatusEnum;
    return kavrel::textOf(
        value,
        {{Active, "Active"}, {Passive, "Passive"}, {Error, "Error"}, {NotConfigured, "Not Configured"}});
}

int32_t findPortInPathsList(std::string const& port, KavrelPhysicalPaths const& paths) {
    return kavrel::indexOf(paths, [&](KavrelPhysicalPath const& path) { return path.getPort() == port; });
}

bool isPortInPaths(std::string const& port, KavrelPhysicalPaths const& paths) {
    return findPortInPathsList(port, paths) >= 0;
}

bool isPathInPaths(KavrelPhysicalPath const& path, KavrelPhysicalPaths const& paths) {
    return std::ranges::find(paths, path) != paths.end();
}

void findNewKQPhysicalPaths(KavrelPhysicalPaths const& lastSeen, KavrelPhysicalPaths const& current,
                            KavrelPhysicalPaths& out) {
    // Replaces whatever `out` held. A path that merely went from Active to Error is not new.
    out = kavrel::lackingIn(lastSeen, current, isPathInPaths);
}

std::string pathsToPortStr(KavrelPhysicalPaths const& paths) {
    return listed(paths, [](KavrelPhysicalPath const& path) { return path.getPort(); });
}

std::string pathsToUserStr(KavrelPhysicalPaths const& paths, int32_t bay) {
    // Bay 0 is a real bay and is printed; only negative numbers drop the text.
    std::string const bayText = bay < 0 ? "" : " Bay: " + std::to_string(bay);
    return listed(paths, [&](KavrelPhysicalPath const& path) {
        return "Port: " + path.getPort() + " Box: " + std::to_string(path.getBoxNumber()) + bayText;
    });
}
