#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "Logger/Logger.h"
#include "Physloc/TRVPhysloc.h"

/// Any other value tells of a problem.
enum FcHbaAdapterStatusEnum : int32_t { FCHBA_STATUS_OK = 0 };

/// A port as its adapter last read it; a new one has zeros and an empty name. Codes and bits are those of the
/// common interface of Fibre Channel adapters.
class FcHbaPort {
  public:
    std::string portWWNtoString() const { return _portWWN; }
    uint16_t getPortNumber() const { return _number; }
    int getPortState() const { return _state; }
    int getPortType() const { return _type; }
    uint32_t getPortSpeed() const { return _speed; }
    uint32_t getPortSupportedSpeed() const { return _supportedSpeed; }
    uint32_t getPortMaxFrameSize() const { return _maxFrameSize; }

    uint64_t getTxFrames() const { return _txFrames; }
    uint64_t getRxFrames() const { return _rxFrames; }
    uint64_t getTxWords() const { return _txWords; }
    uint64_t getRxWords() const { return _rxWords; }
    uint64_t getLIPCount() const { return _lipCount; }
    uint64_t getNOSCount() const { return _nosCount; }
    uint64_t getErrorFrames() const { return _errorFrames; }
    uint64_t getDumpedFrames() const { return _dumpedFrames; }
    uint64_t getLinkFailureCount() const { return _linkFailures; }
    uint64_t getLossOfSyncCount() const { return _lossOfSync; }
    uint64_t getLossOfSignalCount() const { return _lossOfSignal; }
    uint64_t getPrimitiveSeqProtocolErrCount() const { return _protocolErrors; }
    uint64_t getInvalidTxWordCount() const { return _invalidTxWords; }
    uint64_t getInvalidCRCCount() const { return _invalidCRCs; }

  private:
    friend struct FcHbaReader;

    std::string _portWWN;
    uint16_t _number = 0;
    int _state = 0;
    int _type = 0;
    uint32_t _speed = 0;
    uint32_t _supportedSpeed = 0;
    uint32_t _maxFrameSize = 0;
    uint64_t _txFrames = 0;
    uint64_t _rxFrames = 0;
    uint64_t _txWords = 0;
    uint64_t _rxWords = 0;
    uint64_t _lipCount = 0;
    uint64_t _nosCount = 0;
    uint64_t _errorFrames = 0;
    uint64_t _dumpedFrames = 0;
    uint64_t _linkFailures = 0;
    uint64_t _lossOfSync = 0;
    uint64_t _lossOfSignal = 0;
    uint64_t _protocolErrors = 0;
    uint64_t _invalidTxWords = 0;
    uint64_t _invalidCRCs = 0;
};

/// An adapter as it was read when it was made or at its last `updateAll`. It takes no lock.
class FcHbaAdapter {
  public:
    virtual ~FcHbaAdapter();

    std::string nodeWWNtoString() const { return _nodeWWN; }
    std::string getSerialNumber() const { return _serialNumber; }
    std::string getManufacturer() const { return _manufacturer; }
    std::string getModel() const { return _model; }
    std::string getModelDescription() const { return _modelDescription; }
    std::string getName() const { return _name; }
    std::string getHardwareVersion() const { return _hardwareVersion; }
    std::string getFWVersion() const { return _firmwareVersion; }
    std::string getOptionROMVersion() const { return _optionROMVersion; }
    std::string getDriverVersion() const { return _driverVersion; }
    /// 0 when the address is known and was filled in.
    int getPCIInfo(pcidev_t& address) const;
    physloc_t getPhysloc() const { return _location; }

    /// Reads the adapter and its ports again. Not 0 when it is gone; it then keeps its values.
    int updateAll();

    /// Their number and order never change.
    std::vector<FcHbaPort> ports;

  private:
    friend struct FcHbaReader;

    explicit FcHbaAdapter(size_t index) : _index(index) {}

    size_t const _index;
    std::string _nodeWWN;
    std::string _serialNumber;
    std::string _manufacturer;
    std::string _model;
    std::string _modelDescription;
    std::string _name;
    std::string _hardwareVersion;
    std::string _firmwareVersion;
    std::string _optionROMVersion;
    std::string _driverVersion;
    std::optional<pcidev_t> _address;
    physloc_t _location = {};
};

/// Finds the server's Fibre Channel adapters. The caller owns each one that it gets, and may keep it longer
/// than this object.
class FcHbaMRA {
  public:
    explicit FcHbaMRA(Logger&) {}

    // Null at the end. A status that tells of a problem may come with an adapter or without.
    FcHbaAdapter* getFirstData(FcHbaAdapterStatusEnum& status);
    FcHbaAdapter* getNextData(FcHbaAdapter* previous, FcHbaAdapterStatusEnum& status);
};
