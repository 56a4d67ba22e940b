// Asking drives, enclosures and expanders. Unless said otherwise, the result is 0 when the device answered.
#pragma once

#include <array>

#include "ManagedResourceAdapters/SasHbaMRA/Csmi.h"

using SasInquiryData = std::array<uint8_t, 116>;
using SasArrayIdentification = std::array<uint8_t, 60>;
/// The response from its byte 4 on.
using SasManufacturerInformation = std::array<uint8_t, 77>;

// ---- Any device. What isn't answered comes back cleared.

int CsmiGetIdentifyInfo(SasHbaRecord*, CsmiPhyEntry const*, SasInquiryData&);
int CsmiGetTandryInquiry(SasHbaRecord*, CsmiPhyEntry const*, SasInquiryData&);
int CsmiGetTBMInquiry(SasHbaRecord*, CsmiPhyEntry const*, SasArrayIdentification&);
/// Without blanks.
int CsmiGetSerialNumber(SasHbaRecord*, CsmiPhyEntry const*, char* text, size_t size);
uint32_t ReorderDword(uint32_t);

// ---- Drives. What is learnt goes into the record.

void ProcessPhyDrvIdentifyInfo(SasPhyDrvRecord*, SasInquiryData const&);
int CsmiGetCapacity(SasHbaRecord*, SasPhyDrvRecord*);
int CsmiIsSmartSupported(SasHbaRecord*, SasPhyDrvRecord*);
int GetCsmiSmartStatus(SasHbaRecord*, SasPhyDrvRecord*);
int CsmiGetDriveSpeed(SasHbaRecord*, SasPhyDrvRecord*);
int CsmiGetUsedReallocs(SasHbaRecord*, SasPhyDrvRecord*);

int CsmiUpdateSSDData(SasHbaRecord*, SasPhyDrvRecord*);
int CsmiCheckSasPhyDrvSSDSupport(SasHbaRecord*, SasPhyDrvRecord*);
int CsmiCheckSataPhyDrvSSDSupport(SasHbaRecord*, SasPhyDrvRecord*);
/// 1 for a log of another format.
int CsmiGetSasPhyDrvWorkloadLoggingInfo(SasHbaRecord*, SasPhyDrvRecord*);
int CsmiGetSataPhyDrvWorkloadLoggingInfo(SasHbaRecord*, SasPhyDrvRecord*);
void UpdateSSDWearStatus(SasPhyDrvRecord*);
/// Makes the wear status and the three solid-state numbers unknown.
void ForgetSSDWear(SasPhyDrvRecord*);

int CsmiGetGlimCarrierAuthenticationStatus(SasHbaRecord*, SasPhyDrvRecord*);
int CsmiGetDirectAttachedGlimCarrierData(SasHbaRecord*, SasPhyDrvRecord*);
int CsmiGetExpndrAttchdGlimCarrierData(SasHbaRecord*, SasPhyDrvRecord*);

// ---- Enclosures

int SspReceiveDiagnosticResults(SasHbaRecord*, CsmiPhyEntry const*, uint8_t page, uint8_t* buffer,
                                uint16_t length);
/// Reads the statuses of the box, and looks at the devices in its slots.
int ProcessSes(SasHbaRecord*, CsmiPhyEntry const*, SasBoxRecord*);

// ---- Expanders

/// Explores all, those that it finds on the way included. The result is that of the last DISCOVER.
int ProcessExpanders(SasHbaRecord*);
int CsmiSmpReportGeneral(SasHbaRecord*, SasExpanderRecord*);
int CsmiSmpDiscover(SasHbaRecord*, SasExpanderRecord*, uint8_t phy);
int CsmiSmpReportManufacturerInformation(SasHbaRecord*, CsmiPhyEntry const*, SasManufacturerInformation&);
/// Lists the expander at the far end of the entry, if it is new; the result is then its record, else null.
SasExpanderRecord* AddExpander(SasHbaRecord*, CsmiPhyEntry const*, SasPosition);
