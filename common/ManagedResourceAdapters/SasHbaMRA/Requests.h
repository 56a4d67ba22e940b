// The SCSI, ATA and SMP requests that an adapter passes on to the devices behind it.
#pragma once

#include "ManagedResourceAdapters/SasHbaMRA/Support.h"

namespace sas {

// CDB bytes that an initializer leaves out are zero. `dataLength` is kept apart from any
// allocation length inside the CDB, so a change to one calls for a look at the other.
struct SspRequest {
    uint8_t cdbLength;
    std::array<uint8_t, 16> cdb;
    uint32_t dataLength;
};

struct StpRequest {
    uint8_t command;
    uint8_t lbaLow;
    uint8_t sectors;
    uint32_t dataLength;
};

struct SmpRequest {
    uint8_t function;
    uint32_t length;
    /// Of the expander, for a function that is about one.
    uint8_t phy = 0;
};

namespace request {

// clang-format off
constexpr SspRequest inquiry               = {6,  {0x12, 0x00, 0x00, 0x00, 0x74}, 116};
// Bit 0 of byte 1 asks for the vital product data page named in byte 2 instead of the standard
// data; byte 4 is the allocation length, here 0x74 = 116.
constexpr SspRequest tapeVendorPage        = {6,  {0x12, 0x01, 0xCC, 0x00, 0x74}, 116};
constexpr SspRequest arrayIdentification   = {6,  {0x12, 0x01, 0x85, 0x00, 0x3C}, 60};
constexpr SspRequest serialNumber          = {6,  {0x12, 0x01, 0x80, 0x00, 0xFF}, 255};
constexpr SspRequest capacity              = {10, {0x25}, 8};
constexpr SspRequest longCapacity          = {16, {0x9E, 0x10, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0x20}, 32};
// 0x08 in byte 1 suppresses the block descriptors, so the page follows the mode header directly.
// The length has a single byte, hence at most 255.
constexpr SspRequest exceptionsControlPage = {6,  {0x1A, 0x08, 0x1C, 0x00, 0xFF}, 255};
constexpr SspRequest geometryPage          = {6,  {0x1A, 0x08, 0x04, 0x00, 0xFF}, 255};
constexpr SspRequest grownDefects          = {10, {0x37, 0x00, 0x0D, 0, 0, 0, 0, 0x00, 0x04}, 255};
// Byte 2 joins the page control for cumulative values with the page code: 0x40 | 0x2F = 0x6F.
// Bytes 7 and 8 hold the length, 0x04B4 = 1204.
constexpr SspRequest exceptionsLog         = {10, {0x4D, 0x00, 0x6F, 0, 0, 0, 0, 0x04, 0xB4}, 1204};
constexpr SspRequest supportedLogs         = {10, {0x4D, 0x00, 0x40, 0, 0, 0, 0, 0x00, 0xFC}, 252};
constexpr SspRequest workloadLog           = {10, {0x4D, 0x00, 0x76, 0, 0, 0, 0, 0x00, 0x80}, 128};

constexpr StpRequest identifyDevice        = {0xEC, 0x00, 0, 512};
constexpr StpRequest logDirectory          = {0x2F, 0x00, 1, 512};
constexpr StpRequest sataWorkloadLog       = {0x2F, 0xB6, 1, 128};

constexpr SmpRequest reportGeneral         = {0x00, 4};
constexpr SmpRequest reportManufacturer    = {0x01, 4};
// clang-format on

constexpr SspRequest carrierData(uint8_t bay) {
    return {10, {0x26, 0x00, bay, 0, 0, 0, 0x23, 0x00, 0x10}, 16};
}
// The length is split most significant byte first, and `dataLength` is six more: 258 gives 0x01,
// 0x02 and 264. `6U` keeps the sum unsigned, since an int would be a narrowing error within the
// braces.
constexpr SspRequest diagnosticPage(uint8_t page, uint16_t length) {
    return {
        6, {0x1C, 0x01, page, static_cast<uint8_t>(length >> 8), static_cast<uint8_t>(length)}, length + 6U};
}
constexpr SmpRequest discover(uint8_t phy) {
    return {0x10, 12, phy};
}

}  // namespace request

/// Empty when the request wasn't answered.
class Reply : public ByteView {
  public:
    // The failure must not be 0, or `answered` would take the empty reply for a success.
    explicit Reply(int failure) : result(failure) {}
    // The reply owns the buffer that its view looks into, so a view taken from it must not outlive
    // it.
    Reply(Owned<void> buffer, std::span<uint8_t const> data) : ByteView(data), _buffer(std::move(buffer)) {}

    bool answered() const { return result == 0; }

    int const result = 0;

  private:
    Owned<void> _buffer;
};

CsmiDestination destinationOf(CsmiPhyEntry const*);
CsmiDestination destinationOf(SasPhyDrvRecord const*);
CsmiDestination destinationOf(SasExpanderRecord const*);

Reply ask(SasHbaRecord*, CsmiDestination const&, SspRequest const&);
Reply ask(SasHbaRecord*, CsmiDestination const&, StpRequest const&);
/// The response frame from its first byte.
Reply ask(SasHbaRecord*, CsmiDestination const&, SmpRequest const&);

/// Standard INQUIRY data.
struct Inquiry : ByteView {
    enum PeripheralType : uint8_t { disk = 0, tape = 1, enclosure = 13 };
    static constexpr size_t vendorAt = 8;
    static constexpr size_t vendorLength = 8;
    static constexpr size_t productLength = 16;
    static constexpr size_t revisionLength = 4;

    using ByteView::ByteView;

    // The upper three bits are a qualifier and are masked off: 0x6D gives 13, an enclosure.
    uint8_t peripheralType() const { return (*this)[0] & 0x1F; }
    std::string_view vendor() const { return text(vendorAt, vendorLength); }
    std::string_view product() const { return text(16, productLength); }
    std::string_view revision() const { return text(32, revisionLength); }
    bool hasTapeVendorPage() const { return ((*this)[41] & 0x0F) == 0x0C; }
    bool supportsCarriers() const { return ((*this)[54] & 0x04) != 0; }
};

}  // namespace sas
