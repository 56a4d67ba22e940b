#include "devices/SasAdapter/Domain.h"

#include "Machine/Bytes.h"

namespace sim::sas {
namespace {

bool isReached(json const& adapter, json const* element) {
    // More steps than there are expanders would be a circle.
    for (size_t steps = 0; steps <= part(adapter, "expanders").size(); steps++) {
        if (element->empty() || element->value("pulled", false)) {
            return false;
        }
        if (!element->contains("expander")) {
            return true;
        }
        element = &part(part(adapter, "expanders"), element->at("expander"));
    }
    return false;
}

template <typename Matches>
Target const* findIn(std::vector<Target> const& targets, Matches const& matches) {
    auto const found = std::ranges::find_if(targets, matches);
    return found == targets.end() ? nullptr : &*found;
}

}  // namespace

SasAddress addressOf(json const& element) {
    uint64_t value = std::stoull(element.value("sasAddress", "0"), nullptr, 16);
    SasAddress address;
    for (auto byte = address.rbegin(); byte != address.rend(); ++byte, value >>= 8) {
        *byte = static_cast<uint8_t>(value);
    }
    return address;
}

CsmiIdentify Target::identify() const {
    CsmiIdentify identify{};
    identify.deviceType = kind == Expander ? 0x20 : 0x10;
    identify.targetProtocols = kind == Expander ? 0x02 : isSata() ? 0x01 : 0x08;
    identify.sasAddress = addressOf(description);
    return identify;
}

Domain::Domain(json const& adapter) : adapter(adapter) {
    constexpr std::pair<Target::Kind, char const*> kinds[] = {{Target::Drive, "drives"},
                                                              {Target::Tape, "tapes"},
                                                              {Target::Expander, "expanders"},
                                                              {Target::Enclosure, "enclosures"}};
    for (auto const& [kind, key] : kinds) {
        for (auto const& [name, element] : part(adapter, key).items()) {
            if (isReached(adapter, &element)) {
                targets.push_back({kind, name, element});
            }
        }
    }
}

Target const* Domain::onPhy(std::string const& expander, unsigned phy) const {
    return findIn(targets, [&](Target const& target) {
        unsigned const first = target.description.value("phy", 0U);
        return target.description.value("expander", "") == expander && phy >= first &&
               phy < first + target.description.value("width", 1U);
    });
}

Target const* Domain::at(SasAddress const& address) const {
    return findIn(targets, [&](Target const& target) { return addressOf(target.description) == address; });
}

Target const* Domain::named(Target::Kind kind, std::string const& name) const {
    return findIn(targets, [&](Target const& target) { return target.kind == kind && target.name == name; });
}

}  // namespace sim::sas
