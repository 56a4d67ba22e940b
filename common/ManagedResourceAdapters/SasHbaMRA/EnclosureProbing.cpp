// What lies behind expanders and in enclosures.

#include "ManagedResourceAdapters/SasHbaMRA/Probing.h"
#include "ManagedResourceAdapters/SasHbaMRA/Requests.h"
#include "ManagedResourceAdapters/SasHbaMRA/SasHbaMRA.h"

using namespace sas;

namespace {

/// An entry for a device that isn't on the adapter's own phy, but reached through it.
CsmiPhyEntry entryBehind(uint8_t phy, uint8_t deviceType, uint8_t protocols, SasAddress const& address) {
    CsmiPhyEntry entry{};
    entry.identify.phyIdentifier = phy;
    entry.attached.deviceType = deviceType & CsmiIdentify::deviceTypeBits;
    entry.attached.targetProtocols = protocols;
    entry.attached.sasAddress = address;
    return entry;
}

/// Whether this update has yet to ask the drive. One that has moved here from a phy of the adapter has only
/// been missed there.
bool awaitsUpdate(SasPhyDrvRecord const* drive) {
    return !drive || !drive->seen || (!drive->refreshed && drive->boxId == SasPosition::onAdapter);
}

void moveBehindExpander(SasPhyDrvRecord* drive, SasPosition position) {
    // A drive in a box goes to its expander's phy and back to its slot in every update.
    if (!drive->isInBox() && drive->position() != position) {
        setText(drive->locationText, "");
    }
    drive->setPosition(position);
}

}  // namespace

// ---- Enclosure services

namespace {

enum Page : uint8_t { configurationPage = 1, statusPage = 2, additionalStatusPage = 10 };
using PageData = std::array<uint8_t, 2048>;
constexpr size_t pageHeaderLength = 8;

enum ElementType : uint8_t { powerSupply = 2, cooling = 3, temperatureSensor = 4, arrayDevice = 23 };
enum StatusCode : uint8_t {
    ok = 1,
    critical,
    noncritical,
    unrecoverable,
    notInstalled,
    unknown,
    notAvailable
};

/// How the status codes of one type of element rank; those that aren't listed don't count.
enum Rank : uint8_t { ignored, lowest, second, third, degraded, failed };
constexpr std::pair<uint8_t, Rank> powerRanks[] = {
    {ok, second},          {critical, failed}, {noncritical, degraded}, {unrecoverable, failed},
    {notInstalled, third}, {unknown, lowest},  {notAvailable, lowest}};
constexpr std::pair<uint8_t, Rank> coolingRanks[] = {{ok, third},
                                                     {critical, failed},
                                                     {noncritical, degraded},
                                                     {unrecoverable, failed},
                                                     {notInstalled, failed},
                                                     {unknown, second},
                                                     {notAvailable, second}};
constexpr std::pair<uint8_t, Rank> temperatureRanks[] = {{ok, third},
                                                         {critical, failed},
                                                         {noncritical, degraded},
                                                         {unrecoverable, failed},
                                                         {notInstalled, second},
                                                         {unknown, second},
                                                         {notAvailable, second}};

/// The elements of one type together.
class Elements {
  public:
    void add(Rank rank) {
        if (rank != ignored) {
            _smallest = std::min(_smallest, rank);
            _largest = std::max(_largest, rank);
        }
    }

    /// They have failed only when all have. The type says which ranks stand for "ok" and for "other".
    template <typename Status>
    Status status(Rank okRank, Rank otherRank) const {
        if (_largest >= degraded) {
            return _smallest == failed ? Status::Failed : Status::Degraded;
        }
        if (_largest == okRank) {
            return Status::Ok;
        }
        return _largest == otherRank && _smallest != failed ? Status::Other : Status::NotInstalled;
    }

  private:
    Rank _smallest = failed;
    Rank _largest = lowest;
};

template <typename Status>
SasCondition conditionOf(Status status) {
    constexpr std::pair<Status, SasCondition> conditions[] = {{Status::Other, SasCondition::Other},
                                                              {Status::Degraded, SasCondition::Degraded},
                                                              {Status::Failed, SasCondition::Failed}};
    return lookUp(conditions, status, SasCondition::Ok);
}

void readStatuses(SasBoxRecord* box, ByteView const& configuration, ByteView const& status) {
    constexpr size_t typeCountAt = 10;
    constexpr size_t descriptorLengthAt = 11;
    constexpr size_t entryLength = 4;
    constexpr uint8_t statusCodeBits = 0x0F;
    ByteView const types = configuration.part(descriptorLengthAt + 1 + configuration[descriptorLengthAt],
                                              configuration[typeCountAt] * entryLength);
    Elements supplies;
    Elements fans;
    Elements sensors;
    size_t offset = pageHeaderLength;
    for (size_t header = 0; types.holds(header, entryLength); header += entryLength) {
        uint8_t const type = types[header];
        uint8_t const count = types[header + 1];
        if (type == arrayDevice) {
            box->driveBays = count;
        }
        // Element 0 stands for all of its type.
        for (size_t element = 0; element <= count; element++, offset += entryLength) {
            uint8_t const code = status[offset] & statusCodeBits;
            if (type == powerSupply) {
                supplies.add(lookUp(powerRanks, code, ignored));
            } else if (type == cooling) {
                fans.add(lookUp(coolingRanks, code, ignored));
            } else if (type == temperatureSensor) {
                sensors.add(lookUp(temperatureRanks, code, ignored));
            } else if (type == arrayDevice) {
                box->slotStatus[element] = code;
            }
        }
    }
    box->powerStatus = supplies.status<SasBoxPartStatus>(second, lowest);
    box->temperatureStatus = sensors.status<SasBoxPartStatus>(third, second);
    box->fanStatus = fans.status<SasFanStatus>(third, second);
    box->powerCondition = conditionOf(box->powerStatus);
    box->temperatureCondition = conditionOf(box->temperatureStatus);
    box->fanCondition = conditionOf(box->fanStatus);
    box->statusesRead = true;
}

SasCarrierStatus carrierStatusIn(SasBoxRecord const* box, uint32_t slot) {
    constexpr std::pair<uint8_t, SasCarrierStatus> statuses[] = {
        {ok, SasCarrierStatus::Authenticated}, {noncritical, SasCarrierStatus::NotAuthenticated}};
    if (!box->carrierSupported) {
        return SasCarrierStatus::NoCarrier;
    }
    return lookUp(statuses, ByteView(box->slotStatus)[slot], SasCarrierStatus::Unknown);
}

void processSlotPhy(SasHbaRecord* hba, CsmiPhyEntry const* enclosure, SasBoxRecord const* box, uint32_t slot,
                    ByteView const& phy) {
    constexpr size_t protocolsAt = 3;
    constexpr size_t attachedAddressAt = 4;
    constexpr size_t addressAt = 12;
    if (phy.address(attachedAddressAt) == SasAddress{}) {
        return;
    }
    CsmiPhyEntry const entry =
        entryBehind(enclosure->identify.phyIdentifier, phy[0], phy[protocolsAt], phy.address(addressAt));
    SasPosition const position{SasPosition::inBox + box->boxNumber, slot};
    SasPhyDrvRecord* const drive = FindPhyDrvBySasAddress(hba->phyDrvList, entry.attached.sasAddress);
    bool const awaited = awaitsUpdate(drive);
    if (drive) {
        moveBehindExpander(drive, position);
        // A box that has just returned may not have told of its slots yet.
        if (box->statusesRead || drive->carrierAuthStatus != SasCarrierStatus::NotAuthenticated) {
            drive->carrierAuthStatus = carrierStatusIn(box, slot);
        }
    }
    if (awaited) {
        ProcessPhyDevice(hba, &entry, position, true);
    }
}

void processSlots(SasHbaRecord* hba, CsmiPhyEntry const* enclosure, SasBoxRecord const* box,
                  ByteView const& page) {
    constexpr uint8_t hasElementIndex = 0x10;
    constexpr uint8_t descriptorTypeBits = 0xC0;
    constexpr size_t phyLength = 28;
    size_t const end = std::min<size_t>(page.bigEndian<uint16_t>(2), page.size());
    uint32_t slot = 0;
    for (size_t offset = pageHeaderLength; offset < end;) {
        ByteView const descriptor = page.part(offset, 2 + page[offset + 1]);
        offset += descriptor.size();
        // Both the descriptor and its protocol's part have a header of this length.
        size_t const headerLength = descriptor[0] & hasElementIndex ? 4 : 2;
        ByteView const protocolPart = descriptor.part(headerLength);
        if (protocolPart[1] & descriptorTypeBits) {
            continue;
        }
        slot++;
        ByteView const phys = protocolPart.part(headerLength, protocolPart[0] * phyLength);
        for (size_t phy = 0; phys.holds(phy, phyLength); phy += phyLength) {
            processSlotPhy(hba, enclosure, box, slot, phys.part(phy, phyLength));
        }
    }
}

}  // namespace

int ProcessSes(SasHbaRecord* hba, CsmiPhyEntry const* entry, SasBoxRecord* box) {
    auto const read = [&](Page page, PageData& data) {
        return SspReceiveDiagnosticResults(hba, entry, page, data.data(), sizeof(data));
    };
    PageData configuration;
    PageData page;
    if (int const result = read(configurationPage, configuration)) {
        return result;
    }
    if (read(statusPage, page) == 0) {
        readStatuses(box, ByteView(configuration), ByteView(page));
    }
    if (int const result = read(additionalStatusPage, page)) {
        return result;
    }
    processSlots(hba, entry, box, ByteView(page));
    return 0;
}

// ---- Expanders

SasExpanderRecord* AddExpander(SasHbaRecord* hba, CsmiPhyEntry const* entry, SasPosition position) {
    SasExpanderRecord* head = hba->expanderList;
    auto* const expander =
        FindExpanderBySasAddress(head, entry->attached.sasAddress) ? nullptr : allocate<SasExpanderRecord>();
    if (expander) {
        expander->expanderNumber = ++hba->deviceCounter;
        expander->position = position;
        expander->phyIdentifier = entry->identify.phyIdentifier;
        expander->linkRate = entry->linkRate;
        expander->protocols = entry->attached.targetProtocols & CsmiIdentify::protocolBits;
        expander->sasAddress = entry->attached.sasAddress;
        hba->expanderList = InsertExpander(&head, expander);
    }
    return expander;
}

int CsmiSmpReportGeneral(SasHbaRecord* hba, SasExpanderRecord* expander) {
    constexpr size_t numberOfPhysAt = 9;
    Reply const reply = ask(hba, destinationOf(expander), request::reportGeneral);
    if (reply.answered()) {
        expander->numberOfPhys = reply[numberOfPhysAt];
    }
    return reply.result;
}

int CsmiSmpReportManufacturerInformation(SasHbaRecord* hba, CsmiPhyEntry const* entry,
                                         SasManufacturerInformation& information) {
    Reply const reply = ask(hba, destinationOf(entry), request::reportManufacturer);
    reply.part(4).copyTo(information);
    return reply.result;
}

int CsmiSmpDiscover(SasHbaRecord* hba, SasExpanderRecord* expander, uint8_t phy) {
    constexpr size_t deviceTypeAt = 12;
    constexpr size_t protocolsAt = 15;
    constexpr size_t ownAddressAt = 16;
    constexpr size_t attachedAddressAt = 24;
    constexpr size_t flagsAt = 43;
    constexpr uint8_t virtualPhy = 0x80;

    Reply const reply = ask(hba, destinationOf(expander), request::discover(phy));
    CsmiPhyEntry entry = entryBehind(expander->phyIdentifier, reply[deviceTypeAt], reply[protocolsAt],
                                     reply.address(attachedAddressAt));
    entry.identify.sasAddress = reply.address(ownAddressAt);
    CsmiIdentify const& device = entry.attached;
    SasPosition const position{expander->expanderNumber, phy};
    if (device.deviceType == CsmiIdentify::noDevice || device.sasAddress == expander->sasAddress) {
        return reply.result;
    }
    if (device.deviceType != CsmiIdentify::endDevice) {
        if (SasExpanderRecord* const added = AddExpander(hba, &entry, position)) {
            added->inherited = expander->inherited;
        }
    } else if (reply[flagsAt] & virtualPhy) {
        ProcessBox(hba, &entry, position);
    } else if (SasPhyDrvRecord* const drive = FindPhyDrvBySasAddress(hba->phyDrvList, device.sasAddress);
               awaitsUpdate(drive) && (device.targetProtocols & (CsmiIdentify::ssp | CsmiIdentify::sata))) {
        if (drive) {
            moveBehindExpander(drive, position);
        }
        ProcessPhyDevice(hba, &entry, position, true);
    }
    return 0;
}

int ProcessExpanders(SasHbaRecord* hba) {
    auto const unexplored = [](SasExpanderRecord const& expander) { return !expander.explored; };
    int result = 0;
    while (SasExpanderRecord* const expander = SasList(hba->expanderList).find(unexplored)) {
        expander->explored = true;
        if ((expander->protocols & CsmiIdentify::smp) && CsmiSmpReportGeneral(hba, expander) == 0) {
            for (uint8_t phy = 0; phy < expander->numberOfPhys; phy++) {
                result = CsmiSmpDiscover(hba, expander, phy);
            }
        }
    }
    return result;
}
