#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Logger/Logger.h"
#include "ManagedResourceAdapters/MPMRA/MPMRADataObject.h"

/// Reads the server's management processors. Each operation reaches the hardware anew and lets it go again.
class MPMRA {
  public:
    virtual ~MPMRA();
    /// Tells the management processor the name of the host's operating system. 0 also when it has no place
    /// for it.
    virtual int setOSHostNameInMP(std::string const& name) = 0;

    // 0 with the first or next processor's data, 2 at the end, 3 for a null object.
    int getFirstData(MPMRADataObject* object);
    int getNextData(MPMRADataObject* object);
    int getData(MPMRADataObject* object);

    // They renew a part of the object; 3 when it could not be read and stays as it was.
    int getUpdatedMPStatus(MPMRADataObject* object);
    int getUpdatedMPFW(MPMRADataObject* object);
    /// The condition, which stays as it was when it could not be read.
    int getUpdatedNicStatus(MPMRADataObject* object);

    /// Fills the object anew if the channel's one record was empty for want of an answer and the processor
    /// gives them all now. Else 3, and the object is of no use.
    int getMissedData(MPMRADataObject* object);

  protected:
    explicit MPMRA(Logger& logger);

    /// Makes `_records` anew.
    virtual void gatherData() = 0;
    virtual void getUpdatedMPNicStatus(mpNICCondEnum& condition) = 0;
    // 0 when the record's part was filled.
    virtual int updateMPStatus(mpData& record) = 0;
    virtual int updateMPFW(mpData& record) = 0;

    /// What stands for a processor that can't be reached.
    void fillDataEmpty(mpData& record);

    uint32_t _position = 0;
    std::vector<mpData> _records;
    /// The record is empty only because a command went unanswered.
    bool _answerMissed = false;
    Logger _log;
};

// The caller owns and deletes the adapters.
/// Over the management processor's channel where the host has it, else over the BMC.
MPMRA* mpMRAFactory(Logger& logger);
MPMRA* mpMRAFactoryMPIF(Logger& logger);
MPMRA* mpMRAFactoryBrivo(Logger& logger);

/// Whether the host has the management processor's channel.
bool vgrctl_device_exists();
