#include <gtest/gtest.h>

#include "ProviderFramework/util/UriMask.h"

namespace {

TEST(UriMask, HidesWhoAndNothingElse) {
    constexpr struct {
        char const* text;
        char const* masked;
    } CASES[] = {
        {"mail root@host, ratio 1:2", "mail root@host, ratio 1:2"},
        {"http://host:80/a@b?c=d@e", "http://host:80/a@b?c=d@e"},
        {"ftp://root@host", "ftp://***@host"},
        {"{http://a:b@h/x, https://c:d@e@i/y}", "{http://***@h/x, https://***@i/y}"},
        {"http://", "http://"},
    };
    for (auto const& test : CASES) {
        EXPECT_EQ(TRV::maskUriCredentials(test.text), test.masked);
    }
}

}  // namespace
