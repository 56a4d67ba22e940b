/*
 * Turns a processor's type into its firmware family or product name by one table search that both
 * getters share.
 */
#include "ManagedResourceAdapters/MPMRA/MPMRADataObject.h"

#include "Announced.h"

namespace {

struct Kind {
    mpTypeEnum type;
    char const* firmwareFamily;
    char const* productName;
};

// Rows are found by `type`, not by position, so gaps in the enum do no harm. MP_TYPE_NONE has no
// row and therefore gives "Unknown" and 1.
constexpr Kind kinds[] = {
    {MP_TYPE_OTHER, "Other", "Other"},
    {MP_TYPE_PCI_BOARD, "QF6", "PCI Board-Remote Perceva Dusken Edition II (Faxlor II)"},
    {MP_TYPE_INTEGRATED_1, "QF5", "Integrated Dusken (Vigro)"},
    {MP_TYPE_INTEGRATED_2, "QF7", "Integrated Dusken 2 (Vigro 2)"},
    {MP_TYPE_STALWART, "MP", "Stalwart Management Processor"},
    {MP_TYPE_STALWART_INTEGRATED_1, "Vigro", "Stalwart Integrated Dusken (Vigro)"},
    {MP_TYPE_STALWART_INTEGRATED_2, "Vigro2", "Stalwart Integrated Dusken 2 (Vigro 2)"},
    {MP_TYPE_IPMI_ONLY, "Dusken 100 (DU100)", "Dusken 100 (DU100)"},
    {MP_TYPE_INTEGRATED_3, "QF9", "Integrated Dusken 3 (Vigro 3)"},
    {MP_TYPE_INTEGRATED_4, "QF10", "Integrated Dusken 4 (Vigro4)"},
};

// `text` selects the column to copy. `out` is written even when the search fails.
int getText(mpTypeEnum type, char const* Kind::*text, std::string& out) {
    for (Kind const& kind : kinds) {
        if (kind.type == type) {
            out = kind.*text;
            return 0;
        }
    }
    out = "Unknown";
    return 1;
}

}  // namespace

MPMRADataObject::MPMRADataObject(Logger& logger) : _log(announced(logger, "MPMRADataObject")) {}

// Copies don't pass through announced(), yet each of them logs here when it goes.
MPMRADataObject::~MPMRADataObject() {
    _log.info("dxtor()");
}

int MPMRADataObject::getMPFirmwareFamily(std::string& out) const {
    return getText(_data.mpType, &Kind::firmwareFamily, out);
}

int MPMRADataObject::getMPProductName(std::string& out) const {
    return getText(_data.mpType, &Kind::productName, out);
}
