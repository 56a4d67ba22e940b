#include "ManagedResourceAdapters/MPMRA/MPMRA.h"

#include <sys/stat.h>

#include "Announced.h"
#include "ManagedResourceAdapters/DataList.h"

static constexpr int FAILURE = 3;

MPMRA::MPMRA(Logger& logger) : _log(announced(logger, "MPMRA")) {}

MPMRA::~MPMRA() {
    _log.info("dxtor()");
}

int MPMRA::getFirstData(MPMRADataObject* object) {
    _log.info("getFirstData()");
    _position = 0;
    gatherData();
    return getData(object);
}

int MPMRA::getNextData(MPMRADataObject* object) {
    _log.info("getNextData()");
    return getData(object);
}

int MPMRA::getData(MPMRADataObject* object) {
    if (!object) {
        _log.error("Passed in object is not expected type");
        return FAILURE;
    }
    if (_position >= _records.size()) {
        return MRA_END_OF_DATA;
    }
    return object->setMPData(_records[_position++]);
}

int MPMRA::getUpdatedMPStatus(MPMRADataObject* object) {
    mpData record;
    if (updateMPStatus(record) != 0) {
        return FAILURE;
    }
    object->setMPInterfaceError(record.mpInterfaceError);
    if (!record.mpInterfaceError) {
        object->setMPSelfTestError(record.mpSelfTestError);
        object->setMPHackerAttemptThresholdExceeded(record.mpHackerAttemptThresholdExceeded);
    }
    return 0;
}

int MPMRA::getUpdatedMPFW(MPMRADataObject* object) {
    mpData record;
    if (updateMPFW(record) != 0) {
        return FAILURE;
    }
    object->setMPFWVer(record.mpFWVer);
    object->setMPDate(record.mpDate);
    return 0;
}

int MPMRA::getUpdatedNicStatus(MPMRADataObject* object) {
    mpNICCondEnum condition = {};
    object->getMPNICCondition(condition);
    getUpdatedMPNicStatus(condition);
    object->setMPNICCondition(condition);
    return condition;
}

int MPMRA::getMissedData(MPMRADataObject* object) {
    // One command is enough to find that the processor is still silent.
    mpData status;
    if (!_answerMissed || updateMPStatus(status) != 0 || status.mpInterfaceError) {
        return FAILURE;
    }
    return getFirstData(object) == 0 && !_answerMissed ? 0 : FAILURE;
}

void MPMRA::fillDataEmpty(mpData& record) {
    _log.info("Filling empty MP");
    record = {};
    record.mpEnabled = MP_DISABLED;
    record.mpNICCondition = MP_NIC_DISABLED;
    record.mpIPv4Addr = "0.0.0.0";
    record.mpURL = "https://" + record.mpIPv4Addr;
    record.mpFWVer = "0.0";
}

bool vgrctl_device_exists() {
    struct stat status;
    return stat("/dev/vgrctl-d0ccb0", &status) == 0;
}

MPMRA* mpMRAFactory(Logger& logger) {
    return vgrctl_device_exists() ? mpMRAFactoryMPIF(logger) : mpMRAFactoryBrivo(logger);
}
