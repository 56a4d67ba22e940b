// The ways to the system ROM's memory services: the driver, the management processor and the BMC.

#include <fcntl.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include "MPMRI/MPIFMRI.h"
#include "ManagedResourceAdapters/ChannelPacket.h"
#include "ManagedResourceAdapters/SharedBmc.h"
#include "ManagedResourceInterfaces/ResMem/ResMemory.h"

namespace {

constexpr char driverNode[] = "/dev/orvvxr";
constexpr unsigned long driverRequest = 0;
constexpr useconds_t spdPauseMicroseconds = 10'000;

enum Call : uint16_t {
    CURRENT_MODE = 0x0201,
    SUBSYSTEM_STATE = 0x0203,
    BOARD_STATE = 0x0204,
    SPD_BYTE = 0x0206,
    CAPABILITIES = 0x0209,
    FOUR_GROUPS = 0x0214,
    CONFIGURED_MODE = 0x0215,
    MODULE_DATA = 0x0216,
    ONE_GROUP = 0x0218,
    NEXT_EVENT = 0x0A01,
};

constexpr uint8_t byteOf(uint32_t word, unsigned index) {
    return static_cast<uint8_t>(word >> 8 * index);
}

constexpr uint32_t packed(uint32_t board, uint32_t dimm, uint32_t offset = 0) {
    return board | dimm << 8 | offset << 16;
}

constexpr uint32_t unspecified = 0xFFFFFFFF;

/// One request to the integrated VXR and its response, which is a word longer.
template <uint32_t function, size_t requestSize>
class IntegratedCall : public ChannelPacket<0x110, requestSize + 4> {
  public:
    IntegratedCall() {
        put<8>('$' << 24 | 'i' << 16 | 'V' << 8 | 'X');
        put<16>(1);
        put<24>(1);
        put<28>(function);
        put<36>(1);
    }

    template <size_t offset>
    void put(uint32_t value) {
        std::get<offset / 4>(_request) = value;
    }
    void address(uint32_t unit, uint32_t board) {
        put<48>(unspecified);
        put<56>(unspecified);
        put<64>(unspecified);
        put<72>(unit);
        put<80>(board);
    }

    /// Whether a good response came.
    bool send(Logger& logger) {
        MPIFMRI channel(logger);
        if (!channel.openMP()) {
            return false;
        }
        bool const answered =
            channel.getResponse(this->command, _request.data(), requestSize, this->bytes, sizeof this->bytes);
        channel.closeMP();
        return answered && word<16>() != 0 && word<24>() != 0 && word<48>() != 0;
    }

    template <size_t offset>
    uint32_t word() const {
        return this->template number<uint32_t, offset>();
    }
    template <size_t offset>
    uint8_t lowByte() const {
        return byteOf(word<offset>(), 0);
    }

  private:
    std::array<uint32_t, requestSize / 4> _request = {};
};

using SubsystemStateCall = IntegratedCall<1, 52>;
using BoardStateCall = IntegratedCall<2, 112>;
using ModuleDataCall = IntegratedCall<4, 124>;

/// The integrated VXR numbers the states of a board differently.
uint32_t driversBoardState(uint32_t state) {
    constexpr uint32_t states[] = {0, 1, 2, 4, 5};
    return state < std::size(states) ? states[state] : 1;
}

}  // namespace

bool ResMemory::initVXR() {
    _vxrHandle = open(driverNode, O_RDWR | O_CLOEXEC);
    if (_vxrHandle < 0) {
        _logger.info("VXR Kernel Module is not loaded");
        _vxrHandle = open(driverNode, O_RDWR | O_CLOEXEC);
        _logger.info(_vxrHandle < 0 ? "VXR Kernel Module could not be loaded by MRI"
                                    : "VXR Kernel Module is loaded by the MRI");
    }
    return _vxrHandle >= 0;
}

void ResMemory::closeVXR() {
    if (_vxrHandle >= 0) {
        close(_vxrHandle);
        _vxrHandle = -1;
    }
}

int ResMemory::VXRRequest(_CMN_REGISTERS* block) {
    if (_vxrHandle < 0) {
        block->flags |= vxrCallFailed;
        return 0;
    }
    _CMN_REGISTERS copy = *block;
    int const result = ioctl(_vxrHandle, driverRequest, &copy);
    *block = copy;
    return result >= 0;
}

/// The block is written only on success.
bool ResMemory::_call(uint16_t number, uint32_t parameters, _CMN_REGISTERS& block) {
    _CMN_REGISTERS registers{};
    registers.reg[0] = number;
    registers.reg[1] = parameters;
    if (!VXRRequest(&registers) || (registers.flags & vxrCallFailed) != 0) {
        return false;
    }
    block = registers;
    return true;
}

int ResMemory::_callForWord(uint16_t number, unsigned* word) {
    _CMN_REGISTERS block{};
    if (!_call(number, 0, block)) {
        return 0;
    }
    *word = block.reg[0];
    return 1;
}

int ResMemory::MemoryVXRQuery(unsigned* mode) {
    return _callForWord(CURRENT_MODE, mode);
}

int ResMemory::MemoryVXRGetSubsystemStatus(unsigned* state) {
    return _callForWord(SUBSYSTEM_STATE, state);
}

int ResMemory::MemoryVXRGetCapabilities(unsigned* caps) {
    return _callForWord(CAPABILITIES, caps);
}

int ResMemory::MemoryVXRRbsuConfigMode(unsigned* mode) {
    return _callForWord(CONFIGURED_MODE, mode);
}

int ResMemory::MemoryVXRGetBoardStatus(_BOARDSTATUS* status, uint8_t board) {
    _CMN_REGISTERS block{};
    if (!_call(BOARD_STATE, board, block)) {
        return 0;
    }
    *status = {block.reg[0], {}, 0};
    for (unsigned i = 0; i < std::size(status->flags); ++i) {
        status->flags[i] = block.reg[1] >> i & 1;
    }
    return 1;
}

int ResMemory::MemoryVXRReadSPDByte(_SPDREADDATA* read, uint8_t board, uint8_t dimm, uint16_t offset) {
    _CMN_REGISTERS block{};
    if (!_call(SPD_BYTE, packed(board, dimm, offset), block)) {
        return 0;
    }
    *read = {block.reg[0], byteOf(block.reg[1], 0)};
    return 1;
}

int ResMemory::MemoryVXRGetBoardResiliencyGroups(_SRESILIENCYGROUPS* groups) {
    unsigned masks = 0;
    if (!_callForWord(FOUR_GROUPS, &masks)) {
        _logger.info("VXR 214 failed.");
        return 0;
    }
    *groups = {{byteOf(masks, 0), byteOf(masks, 1), byteOf(masks, 2), byteOf(masks, 3)}};
    return 1;
}

int ResMemory::MemoryVXRGetBoardResiliencyGroups(_SRESILIENCYGROUPS32* answer, uint8_t group) {
    _CMN_REGISTERS block{};
    if (!_call(ONE_GROUP, group, block)) {
        _logger.info("VXR 218 failed.");
        return 0;
    }
    *answer = {block.reg[0], byteOf(block.reg[1], 0), byteOf(block.reg[1], 1)};
    return 1;
}

int ResMemory::MemoryVXRGetModuleData(_MODULEDATA* data, uint8_t board, uint8_t dimm) {
    _CMN_REGISTERS block{};
    if (!_call(MODULE_DATA, packed(board, dimm), block)) {
        return 0;
    }
    *data = {block.reg[0], byteOf(block.reg[1], 0), byteOf(block.reg[1] & 0x0F00, 1),
             byteOf(block.reg[1], 2)};
    return 1;
}

int ResMemory::GenVXRGetEvent(_CMN_REGISTERS* event) {
    return _call(NEXT_EVENT, 0, *event);
}

bool ResMemory::GetDimmSPDData(unsigned char* spd, uint8_t board, uint8_t dimm) {
    for (size_t offset = 0; offset < spdSize; ++offset) {
        _SPDREADDATA read{};
        bool const counts =
            MemoryVXRReadSPDByte(&read, board, dimm, static_cast<uint16_t>(offset)) && read.status == 0;
        usleep(spdPauseMicroseconds);
        if (!counts) {
            return false;
        }
        spd[offset] = read.byte;
    }
    return true;
}

int ResMemory::MemoryiVXRGetSubsystemStatus(unsigned* state) {
    SubsystemStateCall call;
    if (!call.send(_logger)) {
        return 0;
    }
    *state = call.word<52>();
    return 1;
}

int ResMemory::MemoryiVXRGetBoardStatus(_BOARDSTATUS* status, uint8_t board) {
    BoardStateCall call;
    call.address(0, board);
    if (!call.send(_logger)) {
        return 0;
    }
    *status = {driversBoardState(call.word<92>()),
               {call.lowByte<96>(), call.lowByte<100>(), call.lowByte<104>(), call.lowByte<108>()},
               call.word<112>()};
    return 1;
}

int ResMemory::MemoryiVXRGetModuleData(_MODULEDATA* data, uint8_t holder, uint8_t dimm, MemoryLayout layout) {
    ModuleDataCall call;
    if (layout == LAYOUT_BOARDS) {
        call.address(unspecified, holder);
    } else {
        call.address(holder, 0);
    }
    call.put<88>(dimm);
    if (!call.send(_logger)) {
        return 0;
    }
    auto const flag = [](bool isSet, uint32_t value) { return isSet ? value : 0; };
    *data = {flag(call.word<100>() != 0, MEMORY_MODULE_DATA_PRESENT) |
                 flag(call.word<104>() == 1, MEMORY_MODULE_DATA_DEGRADED) |
                 flag(call.word<104>() == 2, MEMORY_MODULE_DATA_FAILED) |
                 flag(call.word<108>() != 0, MEMORY_MODULE_DATA_IN_USE) |
                 flag(call.word<112>() != 0, MEMORY_MODULE_DATA_REDUNDANT),
             call.lowByte<116>(), call.lowByte<124>(), call.lowByte<120>()};
    return 1;
}

void ResMemory::_readIntegratedConfiguration() {
    BMC_t bmc{};
    if (BMC_open(&bmc, 0, SharedBmc::VARIABLES_AND_LOG) != 0) {
        _logger.info("Couldn't open BMC for TDHIVXR EV for iVXR data");
        return;
    }
    uint8_t variable[256] = {};
    uint16_t size = sizeof variable;
    if (BMC_EV_get(&bmc, "TDHIVXR", variable, &size) != 0) {
        _logger.info("Couldn't get EV for ivxr info");
    } else {
        std::copy_n(variable, sizeof _integratedConfiguration, _integratedConfiguration);
    }
    BMC_close(&bmc);
}

bool ResMemory::AMPGetDimmSPDData(unsigned char* spd, uint8_t unit, uint8_t dimm) {
    constexpr uint8_t oemFunction = 0x36 << 2;
    constexpr uint8_t memoryCommand = 0x07;
    constexpr uint8_t readSpd = 0x01;
    constexpr uint8_t count = 8;
    if (!_bmc) {
        return false;
    }
    for (size_t offset = 0; offset < spdSize; offset += count) {
        uint8_t const request[] = {
            oemFunction, memoryCommand, readSpd, unit, dimm, static_cast<uint8_t>(offset), count};
        uint8_t response[1 + count] = {};
        uint8_t const& completionCode = response[0];
        if (BMC_CmdRsp(_bmc, request, sizeof request, response, sizeof response) != 0 ||
            completionCode != 0) {
            return false;
        }
        std::copy_n(response + 1, count, spd + offset);
    }
    return true;
}

int ResMemory::_askSubsystemState(unsigned* state) {
    return integratedVxr ? MemoryiVXRGetSubsystemStatus(state) : MemoryVXRGetSubsystemStatus(state);
}

int ResMemory::_askBoardState(_BOARDSTATUS* status, unsigned board) {
    auto const number = static_cast<uint8_t>(board);
    return integratedVxr ? MemoryiVXRGetBoardStatus(status, number) : MemoryVXRGetBoardStatus(status, number);
}

int ResMemory::_askModuleData(_MODULEDATA* data, unsigned holder, uint8_t dimm) {
    return integratedVxr ? MemoryiVXRGetModuleData(data, _callUnit(holder), dimm, _layout)
                         : MemoryVXRGetModuleData(data, _callUnit(holder), dimm);
}
