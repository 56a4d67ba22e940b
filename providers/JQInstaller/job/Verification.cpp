#include "Verification.h"

#include <openssl/crypto.h>
#include <openssl/err.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/rsa.h>
#include <sys/stat.h>

#include <algorithm>
#include <memory>
#include <stdexcept>
#include <vector>

#include "../Files.h"

namespace TRV {

namespace {

constexpr int FEWEST_KEY_BITS = 2048;
constexpr size_t CHUNK_SIZE = 65536;

using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;
using DigestContext = std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)>;

bool isRootsAlone(OpenFile const& file) {
    struct stat status {};
    return fstat(file.descriptor(), &status) == 0 && S_ISREG(status.st_mode) && status.st_uid == 0 &&
           (status.st_mode & (S_IWGRP | S_IWOTH)) == 0;
}

/// libcrypto's own way is to ask at the terminal.
int noPassphrase(char*, int, int, void*) {
    return -1;
}

/// Null when there is none.
Key readTrustedKey() {
    Key key(nullptr, EVP_PKEY_free);
    OpenFile const file = OpenFile::forReading(TRUSTED_KEY_FILE);
    if (!isRootsAlone(file)) {
        return key;
    }
    std::unique_ptr<BIO, decltype(&BIO_free)> const source(BIO_new_fd(file.descriptor(), BIO_NOCLOSE),
                                                           BIO_free);
    key.reset(source ? PEM_read_bio_PUBKEY(source.get(), nullptr, noPassphrase, nullptr) : nullptr);
    if (key && (EVP_PKEY_base_id(key.get()) != EVP_PKEY_RSA || EVP_PKEY_bits(key.get()) < FEWEST_KEY_BITS)) {
        key.reset();
    }
    return key;
}

bool isSignedWith(EVP_PKEY* key, std::string const& packageFile) {
    OpenFile package = OpenFile::forReading(packageFile.c_str());
    int const signatureSize = EVP_PKEY_size(key);
    struct stat status {};
    if (fstat(package.descriptor(), &status) != 0 || signatureSize <= 0 || status.st_size < signatureSize) {
        return false;
    }

    DigestContext const check(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    EVP_PKEY_CTX* settings = nullptr;
    if (!check || EVP_DigestVerifyInit(check.get(), &settings, EVP_sha256(), nullptr, key) != 1 ||
        EVP_PKEY_CTX_set_rsa_padding(settings, RSA_PKCS1_PADDING) <= 0) {
        return false;
    }
    std::vector<unsigned char> chunk(CHUNK_SIZE);
    for (uint64_t left = status.st_size - signatureSize; left > 0;) {
        auto const size = static_cast<size_t>(std::min<uint64_t>(left, chunk.size()));
        if (package.read(chunk.data(), size) != size ||
            EVP_DigestVerifyUpdate(check.get(), chunk.data(), size) != 1) {
            return false;
        }
        left -= size;
    }
    std::vector<unsigned char> signature(signatureSize);
    return package.read(signature.data(), signature.size()) == signature.size() &&
           EVP_DigestVerifyFinal(check.get(), signature.data(), signature.size()) == 1;
}

}  // namespace

void initialiseCrypto() {
    OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr);
}

Verdict verifyPackage(std::string const& packageFile) {
    initialiseCrypto();
    Verdict verdict = Verdict::NoTrustedKey;
    if (Key const key = readTrustedKey()) {
        verdict = isSignedWith(key.get(), packageFile) ? Verdict::Trusted : Verdict::BadSignature;
    }
    ERR_clear_error();
    return verdict;
}

std::string digestOf(std::string const& path) {
    initialiseCrypto();
    OpenFile file = OpenFile::forReading(path.c_str());
    DigestContext const context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    bool sound = context && EVP_DigestInit_ex(context.get(), EVP_sha256(), nullptr) == 1;
    std::vector<unsigned char> chunk(CHUNK_SIZE);
    for (std::optional<size_t> count; sound && count != 0u;) {
        count = file.read(chunk.data(), chunk.size());
        sound = count && EVP_DigestUpdate(context.get(), chunk.data(), *count) == 1;
    }
    unsigned size = 0;
    if (!sound || EVP_DigestFinal_ex(context.get(), chunk.data(), &size) != 1) {
        throw std::runtime_error("failed to read file " + path);
    }
    return {chunk.data(), chunk.data() + size};
}

}  // namespace TRV
