#pragma once

#include <string>

namespace TRV {

/// The public key, in PEM form, of those whose packages the host installs.
inline constexpr char TRUSTED_KEY_FILE[] = "/etc/cim/TRVJQInstaller.pem";

enum class Verdict { Trusted, NoTrustedKey, BadSignature };

/// A signed package ends with an RSA signature (PKCS #1 v1.5, SHA-256) over all bytes before it, as long as
/// the key's modulus. The key is read anew for each package; it counts only when it has at least 2048 bits
/// and nobody but root can have written it.
Verdict verifyPackage(std::string const& packageFile);

/// The SHA-256 digest of a file's bytes. Throws std::runtime_error when the file can't be read.
std::string digestOf(std::string const& path);

/// Comes before every use of libcrypto, libcurl's too: it must not be torn down at the process's exit, when a
/// job's thread may still be inside it.
void initialiseCrypto();

}  // namespace TRV
