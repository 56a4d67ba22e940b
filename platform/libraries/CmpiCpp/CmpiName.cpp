#include "CmpiCpp/CmpiName.h"

#include <algorithm>
#include <ostream>

namespace CmpiCpp {

namespace {

char lower(char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c;
}

}  // namespace

bool CmpiName::equal(std::string_view a, std::string_view b) {
    return a.size() == b.size() && (a == b || std::equal(a.begin(), a.end(), b.begin(), [](char x, char y) {
                                        return lower(x) == lower(y);
                                    }));
}

std::ostream& operator<<(std::ostream& out, CmpiName const& name) {
    return out << name.str();
}

}  // namespace CmpiCpp
