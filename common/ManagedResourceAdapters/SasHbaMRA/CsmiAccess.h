// The lowest layer: adapters' handles, single requests to their driver, and where the host has them.
#pragma once

#include "ManagedResourceAdapters/SasHbaMRA/Csmi.h"

/// Results beside 0.
enum SasResult : int {
    /// The driver or the adapter failed, or memory ran out.
    sasFailed = -1,
    /// The device behind the adapter refused.
    sasRejected = -2,
};

struct SasHandle {
    int descriptor;
    /// Several adapters share a control device, which tells them apart by this.
    uint32_t adapterNumber;
    uint8_t reserved[180];
};

// ---- Memory

/// A zeroed block.
int SasGetMemory(size_t size, void** memory);
/// Always null.
void* SasFreeMemory(void* memory);

// ---- Handles

/// The control device is 0 or 1.
int OpenSasHandle(uint32_t controlDevice, uint32_t adapterNumber, SasHandle** handle);
int CloseSasHandle(SasHandle* handle);

/// Lets `SasGetNextHba` begin anew.
void SasRestartEnumeration();
/// Opens the next adapter; the handle is null at the end. The host count of the first call says how many are
/// tried.
int SasGetNextHba(SasHandle* previous, SasHandle** handle, uint32_t* hbaIndex, int hostCount);

// ---- Requests. The caller clears the buffer and fills in what is asked.

int SasDeviceIoControl(SasHandle* handle, uint32_t code, CsmiHeader* buffer, uint32_t size,
                       uint32_t* bytesReturned);

int CsmiSasGetDriverInfo(SasHandle*, CsmiDriverInfo*);
int CsmiSasGetControllerConfig(SasHandle*, CsmiControllerConfig*);
int CsmiSasGetControllerStatus(SasHandle*, CsmiControllerStatus*);
int CsmiSasGetRaidInfo(SasHandle*, CsmiRaidInfo*);
int CsmiSasGetRaidConfig(SasHandle*, CsmiRaidConfig*, uint32_t size);
int CsmiSasGetPhyInfo(SasHandle*, CsmiPhyInfo*);
int CsmiSasSmpPassThru(SasHandle*, CsmiSmpPassThru*);
int CsmiSasSspPassThru(SasHandle*, void* reserved, CsmiSspPassThru*);
int CsmiSasStpPassThru(SasHandle*, void* reserved, CsmiStpPassThru*);
int CsmiSasGetSataSignature(SasHandle*, CsmiSataSignature*);
int CsmiSasGetScsiAddress(SasHandle*, CsmiAddress*);
int CsmiSasGetDeviceAddress(SasHandle*, CsmiAddress*);
int CsmiSasGetConnectorInfo(SasHandle*, CsmiConnectorInfo*);
int CsmiSasGetLocation(SasHandle*, CsmiLocation*, uint32_t size);
int CsmiSasGetGlimCarrierInfo(SasHandle*, CsmiCarrierInfo*);
int CsmiSasReadI2C(SasHandle*, CsmiReadI2C*);

// ---- The host's device nodes

/// To be freed with `SasFreeMemory`; null when memory runs out.
CsmiLocation* CsmiGetLocationBuffer(uint32_t* size);
/// 1 without a buffer.
int CsmiGetLocation(SasHbaRecord*, uint8_t host, uint8_t path, uint8_t target, uint8_t lun, CsmiLocation*,
                    uint32_t size);
/// The logical drive at a SCSI address, or null. Its drives learn their bays on the way.
SasLogDrvRecord* FindMatchingLocation(SasHbaRecord*, uint8_t host, uint8_t path, uint8_t target, uint8_t lun,
                                      CsmiLocation*, uint32_t size);
/// If the drive is the one at the SCSI address, it learns its bay and its carrier selector.
void FindMatchingPhyDrvLocation(SasHbaRecord*, SasPhyDrvRecord*, uint8_t host, uint8_t path, uint8_t target,
                                uint8_t lun);
/// Gives logical drives and drives the names of their SCSI generic nodes.
int SasGetLogicalDriveMapping(SasHbaRecord*);
/// Empties the name of the drive's node and returns it.
char* GetDriveName(SasHbaRecord*, SasPhyDrvRecord*);

// ---- The PCI bus

/// The number of SAS and SCSI controllers.
int GetSasHostCount();
void GetHBASlot(SasHbaRecord*, CsmiControllerConfig const*);
uint8_t GetPciSlotNumber(uint32_t segment, uint32_t bus, uint32_t device, uint32_t function);
void TRVPhyslocInit();
void TRVPhyslocClose();
