#include "InstallRequest.h"

#include <algorithm>
#include <cstdlib>
#include <set>

#include "Arguments.h"
#include "CmpiCpp/CmpiArray.h"
#include "Files.h"
#include "ProviderFramework/util/UriMask.h"

namespace TRV {

using CmpiCpp::CmpiArray;
using CmpiCpp::CmpiData;

namespace {

/// URI, InstallOptions, InstallOptionValues and the target, which isn't read.
constexpr uint32_t ARGUMENT_COUNT = 4;

enum OptionCode : uint16_t {
    DEFER_RESET = 2,
    INSTALL = 4,
    REBOOT = 7,
    USE_FILE = 32769,
    DISCOVERY = 32770,
    EXEC_TIME = 32773
};

struct InstallOption {
    uint16_t code;
    bool goesWithDiscovery;
    char const* flasherOption = nullptr;
    std::string JobFiles::*file = nullptr;  // follows the flasher option
};

/// In the order of the flash library's arguments.
constexpr InstallOption INSTALL_OPTIONS[] = {
    {DEFER_RESET, false},
    {INSTALL, false},
    {3, false, "-f"},
    {11, true, "-s"},
    {REBOOT, false, "-r"},
    {6, false, "-e"},
    {USE_FILE, false, "-u", &JobFiles::use},
    {DISCOVERY, true, "-d", &JobFiles::discovery},
    {32771, false, "-g"},
    {32772, false, "-m"},
    {EXEC_TIME, true},
};

using Codes = std::set<uint16_t>;

[[noreturn]] void refuseParameter(Logger const& logger, std::string const& text) {
    refuse(logger, CMPI_RC_ERR_INVALID_PARAMETER, text + " InstallFromURI(): ");
}

CmpiArray arrayOf(Logger const& logger, CmpiData const& value, char const* name, CMPIType type) {
    logger.info("installFromURI checking %s", name);
    if (value.isNull() || !value.isArray() || value.getType() != type) {
        logger.error("Invalid %s parameter in InstallFromURI(): ", name);
        throw CmpiCpp::CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER);
    }
    logger.info("installFromURI saving %s", name);
    auto array = value.as<CmpiArray>();
    logger.info("installFromURI %s array size = %u type = %d", name, array.getSize(), array.getType());
    return array;
}

std::string textOf(CmpiData const& value) {
    return value.isNull() ? "" : value.as<std::string>();
}

uint16_t readCode(Logger const& logger, CmpiArray const& options, uint32_t index) {
    CmpiData const element = options.getElementAt(index);
    logger.info("installFromURI InstallOptions %u element type %d", index, element.getType());
    logger.info("installFromURI getting InstallOption element %u as CMPIUint16", index);
    uint16_t const code = element.isNull() ? 0 : element.as<uint16_t>();
    logger.info("installFromURI getting InstallOption element[%u] = %d", index, code);
    if (std::ranges::count(INSTALL_OPTIONS, code, &InstallOption::code) == 0) {
        refuseParameter(logger, "Invalid or unsupported value for InstallOptions parameter in");
    }
    return code;
}

void writeUseFile(Logger const& logger, CmpiData const& value, std::string const& path) {
    logger.info("installFromURI validating InstallOptionValues for OrvaneFile option");
    logger.info("installFromURI InstallOptionValues for OrvaneFile option element type %d", value.getType());
    std::string const content = textOf(value);
    if (content.empty()) {
        refuseParameter(logger, "Missing InstallOptionValues value in");
    }
    OpenFile file = OpenFile::forWriting(path.c_str());
    if (!file.isOpen()) {
        refuseParameter(logger, "Cannot create file for Use File option value in ");
    }
    if (!file.write(content.data(), content.size()) || !file.close()) {
        refuseParameter(logger, "Cannot write use file data for Use File option value in ");
    }
}

int32_t readExecTime(Logger const& logger, CmpiData const& value) {
    logger.info("installFromURI validating InstallOptionValues for ExecTime");
    logger.info("installFromURI InstallOptionValues for ExecTime element type %d ", value.getType());
    std::string const text = textOf(value);
    if (text.empty()) {
        refuseParameter(logger, "Missing InstallOptionValues value for ExecTime in");
    }
    long long const number = strtoll(text.c_str(), nullptr, 10);
    int32_t const seconds = std::in_range<int32_t>(number) ? static_cast<int32_t>(number) : 0;
    logger.error("ExecTime unconverted value = %s", text.c_str());
    logger.error("ExecTime converted value = %d", seconds);
    if (seconds == 0) {
        refuseParameter(logger, "Invalid InstallOptionValues value for ExecTime in");
    }
    return seconds;
}

void checkCombination(Logger const& logger, Codes const& given) {
    if (!given.contains(INSTALL) && !given.contains(DISCOVERY)) {
        refuseParameter(logger, "Missing install discovery option in");
    }
    if (given.contains(DISCOVERY) && std::ranges::any_of(INSTALL_OPTIONS, [&](InstallOption const& option) {
            return given.contains(option.code) && !option.goesWithDiscovery;
        })) {
        refuseParameter(logger, "install option found in discovery request");
    }
    if (given.contains(DEFER_RESET) && given.contains(REBOOT)) {
        refuseParameter(logger, "mutually exclusive install option reboot and defer reset found");
    }
}

std::vector<std::string> flasherOptions(Codes const& given, JobFiles const& files) {
    std::vector<std::string> options;
    for (InstallOption const& option : INSTALL_OPTIONS) {
        if (given.contains(option.code) && option.flasherOption != nullptr) {
            options.emplace_back(option.flasherOption);
            if (option.file != nullptr) {
                options.push_back(files.*option.file);
            }
        }
    }
    return options;
}

}  // namespace

InstallRequest readInstallRequest(Logger const& logger, CmpiCpp::CmpiArgs const& in, uint32_t jobNumber) {
    requireArgumentCount(logger, in, ARGUMENT_COUNT, "installFromURI");
    Arguments const arguments(logger, in, "InstallFromURI", ": ");
    InstallRequest request;
    request.uri = arguments.get<std::string>("URI");
    logger.info("::invokeMethod::installFromURI getting InstallOptions");
    auto const options = arrayOf(logger, arguments.get("InstallOptions"), "InstallOptions", CMPI_uint16);
    logger.info("installFromURI getting InstallOptionValues");
    auto const values =
        arrayOf(logger, arguments.get("InstallOptionValues"), "InstallOptionValues", CMPI_string);
    if (options.getSize() != values.getSize()) {
        refuseParameter(logger, "Mismatched InstallOptions and InstallOptionValues parameters in");
    }

    logger.info("validating InstallOption and InstallOptionValues");
    if (int const error = makeWorkingFolders(); error != 0) {
        logger.error("_invokeMethod InstallFromURI() failed to create directory: %d!", error);
        throw CmpiCpp::CmpiStatus(CMPI_RC_ERROR_SYSTEM,
                                  "_invokeMethod InstallFromURI() failed to create directory!");
    }
    JobFiles const files(jobNumber);
    Codes given;
    for (uint32_t i = 0; i < options.getSize(); ++i) {
        uint16_t const code = readCode(logger, options, i);
        given.insert(code);
        if (code == USE_FILE) {
            writeUseFile(logger, values.getElementAt(i), files.use);
            request.useFile = files.use;
        } else if (code == EXEC_TIME) {
            request.execTime = readExecTime(logger, values.getElementAt(i));
        }
    }

    logger.info("installFromURI() with URI = %s", maskUriCredentials(request.uri).c_str());
    for (uint32_t i = 0; i < options.getSize(); ++i) {
        logger.info("installFromURI() with InstallOptions[%u] = %d", i,
                    options.getElementAt(i).as<uint16_t>());
        logger.info("installFromURI() with InstallOptionValues[%u] = %s", i,
                    textOf(values.getElementAt(i)).c_str());
    }
    auto const packageFile = packageFileOf(request.uri);
    if (!request.uri.starts_with("http://") || !packageFile) {
        refuseParameter(logger, "Invalid URI scheme in URI parameter in");
    }
    checkCombination(logger, given);
    request.packageFile = *packageFile;

    logger.info("Setup Jobs");
    request.options = flasherOptions(given, files);
    logger.info("installFromURI() with localfile = %s and %zu options", request.packageFile.c_str(),
                request.options.size());
    for (size_t i = 0; i < request.options.size(); ++i) {
        logger.info("installFromURI() option[%zu] = %s", i, request.options[i].c_str());
    }
    return request;
}

}  // namespace TRV
