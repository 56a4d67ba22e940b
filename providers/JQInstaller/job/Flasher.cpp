#include "Flasher.h"

#include <dlfcn.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <memory>
#include <new>

#include "../Files.h"
#include "StayingLibraries.h"
#include "Unpacker.h"
#include "Verification.h"

namespace TRV {

namespace {

using Texts = std::vector<std::string>;

constexpr char FLASH_LIBRARY[] = "flash.so";
constexpr size_t MOST_ARGUMENTS = 11;
constexpr size_t LONGEST_ARGUMENT = 127;
constexpr size_t COPY_CHUNK_SIZE = 1024;
constexpr mode_t LIBRARY_MODE = 0770;

JobThreadResult loggedFailure(Logger const& logger, char const* text) {
    logger.error("%s", text);
    return {FLASH_FAILED, text};
}

JobThreadResult verify(Logger const& logger, std::string const& packageFile) {
    Verdict const verdict = verifyPackage(packageFile);
    if (verdict == Verdict::Trusted) {
        return {};
    }
    return loggedFailure(logger, verdict == Verdict::NoTrustedKey
                                     ? "Package verification failed: no trusted key"
                                     : "Package verification failed: bad signature");
}

JobThreadResult unpack(Logger const& logger, std::string const& packageFile, std::string const& unpackDir) {
    logger.info("installFromURI unpack %s", packageFile.c_str());
    std::string reason;
    try {
        if (_unpackPackage(packageFile, unpackDir)) {
            logger.info("done with unpack");
            return {};
        }
        logger.error("unpack failed");
    } catch (std::bad_alloc const& failure) {
        logger.error("unpack bad alloc exception: %s", failure.what());
        reason = std::string(": ") + failure.what();
    } catch (std::exception const& failure) {
        logger.error("unpack exception: %s", failure.what());
        reason = std::string(": ") + failure.what();
    } catch (...) {
        logger.error("unpack unknown exception");
    }
    return {FLASH_FAILED, "Failed to unpack" + reason};
}

/// The number of bytes; nothing when the copy broke off.
std::optional<int64_t> copyContent(Logger const& logger, OpenFile& from, std::string const& source,
                                   OpenFile& to, std::string const& destination) {
    std::array<char, COPY_CHUNK_SIZE> chunk{};
    for (int64_t total = 0;;) {
        auto const count = from.read(chunk.data(), chunk.size());
        if (!count) {
            logger.error("failed to read file %s", source.c_str());
            return std::nullopt;
        }
        if (*count == 0 ? !to.close() : !to.write(chunk.data(), *count)) {
            logger.error("failed to write file %s", destination.c_str());
            return std::nullopt;
        }
        if (*count == 0) {
            return total;
        }
        total += static_cast<int64_t>(*count);
    }
}

bool copyLibrary(Logger const& logger, std::string const& source, std::string const& destination) {
    logger.info("Copying library %s to %s", source.c_str(), destination.c_str());
    OpenFile from = OpenFile::forReading(source.c_str());
    if (!from.isOpen()) {
        logger.error("failed to open source file %s", source.c_str());
        return false;
    }
    OpenFile to = OpenFile::forWriting(destination.c_str());
    if (!to.isOpen()) {
        logger.error("failed to open file %s", destination.c_str());
        return false;
    }
    auto const total = copyContent(logger, from, source, to, destination);
    if (!total) {
        unlink(destination.c_str());
        return false;
    }
    logger.info("completed copy of dest file %s, total_read = %lld, total_write = %lld", destination.c_str(),
                static_cast<long long>(*total), static_cast<long long>(*total));
    chmod(destination.c_str(), LIBRARY_MODE);
    return true;
}

bool isLibraryName(std::string const& name) {
    return name.find(".so") != std::string::npos && name != FLASH_LIBRARY;
}

/// At any depth.
void findLibraries(std::string const& directory, Texts& found) {
    for (std::string const& name : entriesOf(directory).value_or(Texts())) {
        std::string const path = directory + '/' += name;
        struct stat status {};
        if (lstat(path.c_str(), &status) != 0) {
            continue;
        }
        if (S_ISDIR(status.st_mode)) {
            findLibraries(path, found);
        } else if (S_ISREG(status.st_mode) && isLibraryName(name)) {
            found.push_back(path);
        }
    }
}

void _copyLibraries(Logger const& logger, std::string const& directory, Texts& copied) {
    logger.info("Copying libraries from directory %s", directory.c_str());
    auto const names = entriesOf(directory);
    if (!names) {
        logger.info("Couldn't open dir to search it %s", directory.c_str());
        return;
    }
    for (std::string const& name : *names) {
        if (!isLibraryName(name)) {
            continue;
        }
        logger.info("found file %s", name.c_str());
        std::string const source = directory + '/' += name;
        std::string const destination = LIBRARY_FOLDER + name;
        struct stat status {};
        if (stat(source.c_str(), &status) != 0 || !S_ISREG(status.st_mode)) {
            logger.info("skipping non-file %s", source.c_str());
        } else if (copyLibrary(logger, source, destination)) {
            copied.push_back(destination);
        }
    }
    logger.info("Done with libraries in directory %s", directory.c_str());
}

using Library = std::unique_ptr<void, int (*)(void*)>;

Library load(std::string const& path) {
    return {dlopen(path.c_str(), RTLD_LAZY), dlclose};
}

/// The package's libraries in the library folder, for as long as the flash library runs.
class PackageLibraries {
  public:
    PackageLibraries() = default;
    PackageLibraries(PackageLibraries const&) = delete;
    PackageLibraries& operator=(PackageLibraries const&) = delete;
    ~PackageLibraries() {
        while (!_loaded.empty()) {
            _loaded.pop_back();
        }
        _staying.reset();
        for (std::string const& path : _copied) {
            unlink(path.c_str());
        }
    }

    void copyFrom(Logger const& logger, std::string const& directory) {
        _copyLibraries(logger, directory, _copied);
    }

    /// Comes between copying and loading. False when the loader would give an earlier package's library.
    bool mayLoad(std::string const& flashLibrary, std::string const& unpackDir) {
        // A flash library with a search path of its own loads the unpacked files, not their copies.
        Texts paths = _copied;
        findLibraries(unpackDir, paths);
        return !_staying.emplace(flashLibrary, paths).areInTheWay();
    }

    /// The loader doesn't use the plug-in's search path for what the flash library needs, but it takes a
    /// library that is loaded already. They may need each other, in any order.
    void loadAll() {
        Texts left = _copied;
        auto const loads = [this](std::string const& path) {
            Library library = load(path);
            if (!library) {
                return false;
            }
            _loaded.push_back(std::move(library));
            return true;
        };
        while (std::erase_if(left, loads) != 0) {
        }
    }

  private:
    Texts _copied;
    std::optional<StayingLibraries> _staying;
    std::vector<Library> _loaded;
};

using FlashFunction = int (*)(int argc, char** argv);

int callFlasher(Logger const& logger, FlashFunction flash, Texts const& arguments) {
    logger.info("Executing flasher");
    std::array<std::array<char, LONGEST_ARGUMENT + 1>, MOST_ARGUMENTS> texts{};
    std::array<char*, MOST_ARGUMENTS + 1> argv{};
    auto const argc = static_cast<int>(std::min(arguments.size(), MOST_ARGUMENTS));
    logger.info("Executing flasher with %d command arguments", argc);
    logger.info("Trying breakup of options\n");
    for (int i = 0; i < argc; ++i) {
        argv[i] = texts[i].data();
        arguments[i].copy(argv[i], LONGEST_ARGUMENT);
        logger.info("Argument %d: %s", i, argv[i]);
    }
    logger.info("Flasher execution thread PID: %d PPID: %d", getpid(), getppid());
    try {
        return flash(argc, argv.data());
    } catch (std::exception const& failure) {
        logger.error("Flasher exception %s", failure.what());
    } catch (...) {
        logger.error("Flasher unknown exception");
    }
    return FLASH_FAILED;
}

/// Taken at once: the next call of the loader ends the text's life.
std::optional<std::string> loaderError() {
    char const* const text = dlerror();
    return text != nullptr ? std::optional<std::string>(text) : std::nullopt;
}

JobThreadResult runFlashLibrary(Logger const& logger, std::string const& path, PackageLibraries& libraries,
                                Texts const& arguments) {
    logger.info("call dlopen for %s", path.c_str());
    Library library = load(path);
    if (!library) {
        libraries.loadAll();
        library = load(path);
    }
    if (!library) {
        auto const error = loaderError();
        logger.error("Failed to load Updex: %s", error.value_or("no extra error info").c_str());
        return {FLASH_FAILED, "Failed to load Updex" + (error ? ": " + *error : "")};
    }

    logger.info("Finding flasher method");
    dlerror();
    auto const flash = reinterpret_cast<FlashFunction>(dlsym(library.get(), "esxi_flash"));
    if (auto const error = loaderError(); error || flash == nullptr) {
        std::string const reason = error.value_or("");
        logger.error("Failed to find flasher method: %s", reason.c_str());
        return {FLASH_FAILED, "Failed to find flasher in Updex: " + reason};
    }

    int const result = callFlasher(logger, flash, arguments);
    logger.info("Results of esxi_flash: %d\n", result);
    logger.info("Finished executing command");
    if (result <= 0) {
        return {};
    }
    int32_t const code = std::min(result, FLASH_FAILED);
    return {code, "Flasher returned error code: " + std::to_string(code)};
}

}  // namespace

JobThreadResult _executeFlasher(Logger const& logger, std::string const& uri, std::string const& unpackDir,
                                Texts const& options) {
    logger.info("::_executeFlasher");
    logger.info("Command line options %zu options", options.size());
    for (size_t i = 0; i < options.size(); ++i) {
        logger.info("options[%zu]=%s", i, options[i].c_str());
    }
    auto const packageFile = packageFileOf(uri);
    if (!packageFile) {
        logger.error("Invalid URI scheme in URI parameter in InstallFromURI(): ");
        return {FLASH_FAILED, "Failed to parse file name to unpack"};
    }
    Unlinker const package(*packageFile);

    if (JobThreadResult const verified = verify(logger, *packageFile); verified.code != JOB_SUCCEEDED) {
        return verified;
    }
    if (packageFile->size() > LONGEST_ARGUMENT) {
        return loggedFailure(logger, "Package file name too long");
    }
    if (JobThreadResult const unpacked = unpack(logger, *packageFile, unpackDir);
        unpacked.code != JOB_SUCCEEDED) {
        return unpacked;
    }

    std::string const folders[] = {unpackDir, unpackDir + "/lib"};
    auto const flashLibraryIn = [](std::string const& folder) { return folder + '/' + FLASH_LIBRARY; };
    auto const* const home = std::ranges::find_if(folders, [&](std::string const& folder) {
        return access(flashLibraryIn(folder).c_str(), F_OK) == 0;
    });
    if (home == std::end(folders)) {
        return loggedFailure(logger, "Failed to find flash.so in Updex");
    }

    PackageLibraries libraries;
    for (std::string const& folder : folders) {
        libraries.copyFrom(logger, folder);
    }
    if (!libraries.mayLoad(flashLibraryIn(*home), unpackDir)) {
        return loggedFailure(logger,
                             "A library of an earlier package is still loaded; restart the object manager");
    }
    Texts arguments = {*packageFile, "-y", unpackDir};
    arguments.insert(arguments.end(), options.begin(), options.end());
    return runFlashLibrary(logger, flashLibraryIn(*home), libraries, arguments);
}

}  // namespace TRV
