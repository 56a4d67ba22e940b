/*
 * Reports a Fibre Channel port and its traffic counters. Both properties() methods have the
 * adapter read again before they fetch the port, and the other objects of that adapter then show
 * the new reading too, since they share it. The keys() methods use what was last read. Speeds and
 * port types come from the adapter as numbers and are translated by the tables at the top.
 */
#include "Ports.h"

#include "LookUp.h"
#include "ProviderFramework/util/CimValues.h"

namespace TRV {

namespace {

/// Of several speeds, the highest.
uint64_t portSpeedToBitsPerSecond(uint32_t mask) {
    constexpr uint32_t NOT_NEGOTIATED = 0x8000;
    constexpr uint64_t GIGABIT = 1'000'000'000;
    // The first match wins, so the rows are sorted by speed and not by bit: bit 4 stands for 10
    // gigabits and bit 8 for only 4. A mask of 28 (16 + 8 + 4) thus gives 10,000,000,000.
    // NOT_NEGOTIATED comes first so that it yields 0 whatever other bits are set.
    constexpr struct {
        uint32_t bit;
        uint64_t gigabits;
    } SPEEDS[] = {{NOT_NEGOTIATED, 0}, {32, 16}, {4, 10}, {16, 8}, {8, 4}, {2, 2}, {1, 1}};
    for (auto const& speed : SPEEDS) {
        if ((mask & speed.bit) != 0) {
            return speed.gigabits * GIGABIT;
        }
    }
    // An empty mask and one with only unlisted bits, such as 64, end here and look the same as a
    // speed that isn't negotiated.
    return 0;
}

// Numbers that are not in the list, such as 4, are shown as "Unknown" by properties().
constexpr std::pair<int, char const*> PORT_TYPES[] = {
    {2, "Other"},
    {3, "Not Present"},
    {5, "Fabric"},
    {6, "Public Loop"},
    {7, "FL Port"},
    {8, "Fabric Port"},
    {9, "Fabric Expansion Port"},
    {10, "Generic Fabric Port"},
    {20, "Private Loop"},
    {21, "Point to Point"},
};

}  // namespace

void TRV_FCHBAFCPort::keys(KeyWriter& key) {
    key.text("SystemCreationClassName", CLASS_FCHBA_COMPUTER_SYSTEM)
        .text("SystemName", _adapter.nodeWWNtoString())
        .creationClass()
        .text("DeviceID", portId());
}

void TRV_FCHBAFCPort::properties(PropertyWriter& property) {
    // PortType has this value for every port; the actual kind is told by the text in
    // OtherPortType.
    constexpr uint16_t OTHER = 1;
    constexpr uint16_t FIBRE_CHANNEL = 4;

    // This has to come before port(), so that the index is checked against the new list and the
    // reference isn't one from before the update. DeviceID and SystemName are also built
    // afterwards and so match the other values.
    _adapter.updateAll();
    FcHbaPort const& now = port();
    PortStatus const status = getPortStatus();
    std::string name = "Fibre Channel Port " + std::to_string(_adapterNumber);
    // The second adapter of a card gives "Fibre Channel Port 2" if it has a single port, and
    // "Fibre Channel Port 2-1" for port number 1 if it has more.
    if (_adapter.ports.size() > 1) {
        name += "-" + std::to_string(now.getPortNumber());
    }
    property.uint16("PortNumber", now.getPortNumber())
        .text("ElementName", name)
        .operationalStatus({static_cast<uint16_t>(status.status)}, {status.description})
        .enabledDefaultAndState()
        .keys({"CreationClassName"})
        .text("DeviceID", portId())
        .text("SystemName", _adapter.nodeWWNtoString())
        .keys({"SystemCreationClassName"})
        .uint64("MaxSpeed", portSpeedToBitsPerSecond(now.getPortSupportedSpeed()))
        .uint16("PortType", OTHER)
        .text("OtherPortType", lookUp(PORT_TYPES, now.getPortType(), "Unknown"))
        .uint64("Speed", portSpeedToBitsPerSecond(now.getPortSpeed()))
        .uint16("UsageRestriction", USAGE_NOT_RESTRICTED)
        .uint16("LinkTechnology", FIBRE_CHANNEL)
        .text("PermanentAddress", now.portWWNtoString())
        .uint64("SupportedMaximumTransmissionUnit", now.getPortMaxFrameSize());
}

void TRV_FCHBAFCPortStatistics::keys(KeyWriter& key) {
    key.text("InstanceID", portId());
}

void TRV_FCHBAFCPortStatistics::properties(PropertyWriter& property) {
    // The adapter counts words while the properties are in bytes: 1000 words are shown as 4000.
    // The 64-bit type keeps the product from being computed in 32 bits.
    constexpr uint64_t BYTES_PER_WORD = 4;

    property.text("ElementName", _adapter.getModelDescription());
    _adapter.updateAll();
    FcHbaPort const& now = port();
    property.text("InstanceID", portId())
        .interval("SampleInterval", 0)
        .uint64("BytesTransmitted", now.getTxWords() * BYTES_PER_WORD)
        .uint64("BytesReceived", now.getRxWords() * BYTES_PER_WORD)
        .uint64("PacketsTransmitted", now.getTxFrames())
        .uint64("PacketsReceived", now.getRxFrames())
        .uint64("CRCErrors", now.getInvalidCRCCount())
        .uint64("DumpedFrames", now.getDumpedFrames())
        .uint64("ErrorFrames", now.getErrorFrames())
        .uint64("InvalidTransmissionWords", now.getInvalidTxWordCount())
        .uint64("LinkFailures", now.getLinkFailureCount())
        .uint64("LIPCount", now.getLIPCount())
        .uint64("LossOfSignalCounter", now.getLossOfSignalCount())
        .uint64("LossOfSyncCounter", now.getLossOfSyncCount())
        .uint64("NOSCount", now.getNOSCount())
        .uint64("PrimitiveSeqProtocolErrCount", now.getPrimitiveSeqProtocolErrCount());
}

}  // namespace TRV
