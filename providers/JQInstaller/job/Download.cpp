#include "Download.h"

#include <curl/curl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "../Files.h"
#include "ProviderFramework/util/UriMask.h"
#include "Verification.h"

namespace TRV {

namespace {

constexpr char USER_AGENT[] = "Mozilla/4.0 (compatible; MSIE 6.0; Windows NT 5.1; SV1)";
constexpr long CONNECT_SECONDS = 20;
/// libcurl would follow a circle of them for ever, and no other job can start meanwhile.
constexpr long MOST_REDIRECTS = 50;
constexpr mode_t PACKAGE_MODE = 0700;

/// libcurl's global state and one transfer.
class Curl {
  public:
    Curl() {
        initialiseCrypto();
        _initialised = curl_global_init(CURL_GLOBAL_ALL) == CURLE_OK;
        _handle = _initialised ? curl_easy_init() : nullptr;
    }
    Curl(Curl const&) = delete;
    Curl& operator=(Curl const&) = delete;
    ~Curl() {
        if (_initialised) {
            curl_easy_cleanup(_handle);
            curl_global_cleanup();
        }
    }

    bool isReady() const { return _handle != nullptr; }

    CURLcode fetch(std::string const& uri, OpenFile& file, std::function<bool()> const& shouldStop) {
        curl_easy_setopt(_handle, CURLOPT_URL, uri.c_str());
        curl_easy_setopt(_handle, CURLOPT_WRITEFUNCTION, onData);
        curl_easy_setopt(_handle, CURLOPT_WRITEDATA, &file);
        curl_easy_setopt(_handle, CURLOPT_FOLLOWLOCATION, 1L);
        curl_easy_setopt(_handle, CURLOPT_MAXREDIRS, MOST_REDIRECTS);
        curl_easy_setopt(_handle, CURLOPT_USERAGENT, USER_AGENT);
        curl_easy_setopt(_handle, CURLOPT_CONNECTTIMEOUT, CONNECT_SECONDS);
        curl_easy_setopt(_handle, CURLOPT_TRANSFERTEXT, 0L);
        curl_easy_setopt(_handle, CURLOPT_FAILONERROR, 1L);
        curl_easy_setopt(_handle, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(_handle, CURLOPT_NOPROGRESS, 0L);
        curl_easy_setopt(_handle, CURLOPT_XFERINFOFUNCTION, onProgress);
        curl_easy_setopt(_handle, CURLOPT_XFERINFODATA, &shouldStop);
        return curl_easy_perform(_handle);
    }

    long responseCode() const {
        long code = 0;
        curl_easy_getinfo(_handle, CURLINFO_RESPONSE_CODE, &code);
        return code;
    }

  private:
    static size_t onData(char* data, size_t size, size_t count, void* file) {
        return static_cast<OpenFile*>(file)->write(data, size * count) ? size * count : 0;
    }

    static int onProgress(void* shouldStop, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
        return (*static_cast<std::function<bool()> const*>(shouldStop))() ? 1 : 0;
    }

    bool _initialised = false;
    CURL* _handle = nullptr;
};

JobThreadResult transfer(Logger const& logger, std::string const& uri, std::string const& packageFile,
                         std::function<bool()> const& shouldStop) {
    Curl curl;
    if (!curl.isReady()) {
        logger.error("ERROR: Failed to get URI curl_easy_init() failed");
        return {JOB_COULD_NOT_RUN, "Failed to setup for download"};
    }
    // Root's alone from the start: whoever could open it now could still write to it after its verification.
    OpenFile file = OpenFile::afresh(packageFile.c_str());
    if (!file.isOpen()) {
        logger.error("ERROR: Failed to get URI open local file failed");
        return {JOB_COULD_NOT_RUN, "Failed to save downloaded file."};
    }
    CURLcode const outcome = curl.fetch(uri, file, shouldStop);
    bool const saved = file.close();
    if (outcome == CURLE_OK && saved) {
        chmod(packageFile.c_str(), PACKAGE_MODE);
        return {};
    }

    unlink(packageFile.c_str());
    CURLcode const failure = outcome == CURLE_OK ? CURLE_WRITE_ERROR : outcome;
    char const* const reason = curl_easy_strerror(failure);
    if (failure != CURLE_ABORTED_BY_CALLBACK) {
        logger.error(
            "Error (GetFile): Comunication finished with error. Error Code: %d Error string: %s "
            "ExtendedError: %ld",
            static_cast<int>(failure), reason, curl.responseCode());
    }
    return {JOB_COULD_NOT_RUN, std::string("Failed to download file. ") + reason + "(" +
                                   std::to_string(curl.responseCode()) + ")"};
}

}  // namespace

JobThreadResult _doDownload(Logger const& logger, std::string const& uri,
                            std::function<bool()> const& shouldStop) {
    logger.info("::_doDownload");
    auto const packageFile = packageFileOf(uri);
    if (!packageFile) {
        logger.error("Invalid URI scheme in URI parameter in InstallFromURI(): ");
        return {JOB_COULD_NOT_RUN, "Failed to parse file name for download"};
    }
    logger.info("installFromURI with URI = %s to %s", maskUriCredentials(uri).c_str(), packageFile->c_str());
    JobThreadResult const result = transfer(logger, uri, *packageFile, shouldStop);
    logger.info("return from doDownload");
    return result;
}

}  // namespace TRV
