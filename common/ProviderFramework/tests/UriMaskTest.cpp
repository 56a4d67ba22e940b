/*
 * Compares masked texts with a table of inputs, among them texts that merely look like credentials
 * and have to stay as they are.
 */
#include <gtest/gtest.h>

#include "ProviderFramework/util/UriMask.h"

namespace {

TEST(UriMask, HidesWhoWhateverThePasswordHolds) {
    constexpr struct {
        char const* text;
        char const* masked;
    } CASES[] = {
        {"mail root@host, ratio 1:2", "mail root@host, ratio 1:2"},
        {"root@host asks for http://host:80/a", "root@host asks for http://host:80/a"},
        {"URI=http://bob:s3#cret@h/p", "URI=http://***@h/p"},
        {"http://bob:a/b?c d://e@f@h/p", "http://***@h/p"},
        {"ftp://root@host", "ftp://***@host"},
        {"{http://a:b@h/x, https://c:d@e@i/y}", "{http://***@i/y}"},
        {"http://", "http://"},
        {"bob:secret@host/p", "***@host/p"},
        {"http:/bob:s@cret@host/p", "***@host/p"},
        {"bob:secret@host/p?from=http://h", "***@host/p?from=http://h"},
        {"host:80/p", "host:80/p"},
    };
    for (auto const& test : CASES) {
        EXPECT_EQ(TRV::maskUriCredentials(test.text), test.masked);
    }
}

}  // namespace
