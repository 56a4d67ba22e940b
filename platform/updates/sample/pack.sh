#!/bin/sh
# Packs files of the folder "content" as unsigned.pkg, and signs that with private.pem as sample.pkg.
# Usage: pack.sh FILE…
set -eu
{
    printf '#!/bin/sh\necho "This package is installed through the object manager."\nexit 1\n'
    tar --format=ustar -C content -cz "$@"
} >unsigned.pkg
openssl dgst -sha256 -sign private.pem -out signature unsigned.pkg
cat unsigned.pkg signature >sample.pkg
