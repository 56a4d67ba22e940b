#include "ManagedResourceAdapters/MemoryMRA/Sources.h"

#include <sys/utsname.h>

#include <span>
#include <string_view>

#include "MakerIds.h"
#include "ManagedResourceAdapters/SharedBmc.h"

namespace {

constinit SharedBmc connection(SharedBmc::SENSORS_AND_FRUS);

/// Which partition owns which cell, as the BMC told it last.
uint8_t cellAssignment[3072];

bool isProduct(BMC_t const& bmc, std::initializer_list<int> products) {
    return bmc.manufacturerId == makerManufacturerId && std::ranges::count(products, bmc.productId) != 0;
}

bool holdsSystemMemory(DmiPhysMemoryArray const& array) {
    constexpr int systemMemory = 3;
    return array.use == systemMemory;
}

}  // namespace

void setMemory(MemoryMRAMemBoardSlotObject& board, uint64_t megabytes) {
    board.setAvailableMemory(static_cast<int32_t>(megabytes));
    board.setTotalMemory(static_cast<int32_t>(megabytes));
}

uint16_t storedFormFactor(unsigned formFactor) {
    constexpr uint16_t codes[] = {1, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 8};
    return formFactor < std::size(codes) ? codes[formFactor] : 1;
}

uint16_t storedMemoryType(unsigned memoryType) {
    constexpr uint16_t codes[] = {0,  1,  0,  2,  6,  7,  8,  9,  10, 11, 12, 13, 14,
                                  15, 16, 17, 18, 19, 20, 21, 21, 0,  0,  0,  24};
    return memoryType < std::size(codes) ? codes[memoryType] : 0;
}

bool isDimm(uint16_t formFactor) {
    return formFactor == 8 || formFactor == 2 || formFactor == 11;
}

uint32_t cycleTime(uint32_t megahertz) {
    return megahertz == 0 ? 0 : std::max<uint32_t>(1, 1000 / megahertz);
}

bool hasExtendedSize(DmiMemoryDevice const& device) {
    return device.size == DmiMemoryDevice::seeExtSize && device.extSize > 0;
}

uint32_t sizeOf(DmiMemoryDevice const& device) {
    return hasExtendedSize(device) ? device.extSize : device.size;
}

bool holdsDimm(DmiMemoryDevice const& device) {
    return device.size != 0 && isDimm(storedFormFactor(device.formFactor));
}

MemoryModuleFacts factsOf(DmiMemoryDevice const& device, physloc_t const& location, std::string bankLabel) {
    return {.location = location,
            .bankLabel = std::move(bankLabel),
            .capacity = sizeOf(device),
            .memoryType = storedMemoryType(device.memoryType),
            .formFactor = storedFormFactor(device.formFactor),
            .dataWidth = device.dataWidth,
            .totalWidth = device.totalWidth,
            .manufacturer = device.manufacturer,
            .partNumber = device.partNumber,
            .serialNumber = device.serialNumber};
}

DmiQZTDIMMLocation const* locationOf(DmiMemoryDevice const& device,
                                     std::vector<DmiQZTDIMMLocation*> const& locations) {
    auto const found = std::ranges::find(locations, device._handle, &DmiQZTDIMMLocation::type17Handle);
    return found == locations.end() ? nullptr : *found;
}

void setPositions(MemoryMRAMemModuleSlotObject& module, DmiMemoryDevice const& device,
                  std::vector<DmiMemoryDeviceMappedAddress*> const& mappings) {
    auto const found =
        std::ranges::find(mappings, device._handle, &DmiMemoryDeviceMappedAddress::memDeviceHandle);
    if (found != mappings.end()) {
        module.setPositionInRow((*found)->partitionRowPosition);
        module.setInterleavePosition((*found)->interleavePosition);
    }
}

MemoryStructures::MemoryStructures(Logger const& logger) : _smBios(logger) {
    if (_smBios.scan() != 0) {
        logger.info("Error in reading SMBIOS info");
        return;
    }
    wereRead = true;
    _smBios.getPhysMemoryArrays(arrays);
    _smBios.getMemoryDevices(_devices);
    _smBios.getMemoryDeviceMappedAddresses(mappings);
    _smBios.getQZTDIMMLocations(locations);
}

std::vector<DmiMemoryDevice*> MemoryStructures::systemDevicesOf(DmiPhysMemoryArray const& array) const {
    std::vector<DmiMemoryDevice*> devices = _devices;
    std::erase_if(devices, [&](DmiMemoryDevice const* device) {
        return !holdsSystemMemory(array) || device->physMemoryArrayHandle != array._handle;
    });
    return devices;
}

bool isX86(Logger const& logger) {
    utsname system{};
    char const* const name = uname(&system) == 0 ? system.machine : "";
    logger.info("machine is %s", name);
    std::string_view const machine = name;
    return machine.starts_with("x86_64") || machine.starts_with("i386") || machine.starts_with("i686");
}

bool readConfiguration(_RESMEM_CONFIG& configuration) {
    return readRecord(configuration) && configuration.boardCount != 0 && configuration.dimmsPerBoard != 0;
}

int _acquireBMCConnection() {
    auto const noteBlade = [](BMC_t const& bmc) {
        if (isProduct(bmc, {productKX410t, productKX420t})) {
            gIs_KX410t_KX420t = 1;
        }
    };
    return connection.acquire(noteBlade) == 0 ? 0 : 1;
}

int _releaseBMCConnection() {
    connection.release();
    return 0;
}

bool withBmc(Logger const& logger, std::function<void(BMC_t&)> const& use) {
    _acquireBMCConnection();
    SharedBmc::Use const bmc(connection);
    if (!bmc.get()) {
        logger.error("Can't initialize BMC.\tTry /etc/init.d/nuvaroot reconfigure");
        return false;
    }
    use(*bmc.get());
    return true;
}

bool isCellular(BMC_t const& bmc) {
    return isProduct(bmc, {productCellular1, productCellular2});
}

bool lacksBoardNumbers(BMC_t const& bmc) {
    return isProduct(bmc, {productWithoutBoardNumbers});
}

uint64_t Cell::megabytes() const {
    uint64_t total = 0;
    for (CellDimm const& dimm : dimms) {
        total += dimm.megabytes.value_or(0);
    }
    return total;
}

std::vector<Cell> ownCells(BMC_t& bmc, Logger const& logger) {
    constexpr size_t firstOwner = 80;
    constexpr int cellCount = 16;
    constexpr uint8_t partitionBits = 0x3F;
    constexpr uint8_t emptyEntry = 255;
    constexpr uint8_t notSized = 3;
    constexpr uint8_t largestExponent = 30;

    if (int const error = BMC_property_get(&bmc, bmc.propertyId, 0, 0, sizeof cellAssignment, cellAssignment);
        error != 0) {
        logger.error("Can't get Group A: %s", BMC_strerror(error));
    }
    std::vector<Cell> cells;
    for (int number = 0; number < cellCount; ++number) {
        BMC_CellInfo info{};
        if ((cellAssignment[firstOwner + number] & partitionBits) != bmc.partitionNumber ||
            BMC_CellInfo_get(&bmc, number, &info) != 0) {
            continue;
        }
        Cell& cell = cells.emplace_back(Cell{info.location, {}});
        for (auto const& entry :
             std::span(info.dimms, std::min<size_t>(info.dimmCount, std::size(info.dimms)))) {
            if (entry.presence == emptyEntry) {
                continue;
            }
            cell.dimms.push_back({entry.number, std::nullopt});
            if (entry.state != notSized && entry.sizeExponent <= largestExponent) {
                cell.dimms.back().megabytes = uint32_t{1} << entry.sizeExponent;
            }
        }
    }
    return cells;
}
