#pragma once

#include <cstdint>

#include "MakerIds.h"
#include "ManagedResourceAdapters/KavrelMRA/records/KavrelControllerData.h"

struct KavrelBoard {
    uint32_t boardID;
    char const* name;
    /// As the board's SCSI INQUIRY data has it; only boards that may stand behind a generic node need one.
    char const* productID;
    controllerTypeEnum type;
    uint32_t internalPorts;
    uint32_t externalPorts;
    char internalLetter = 'I';
    char externalLetter = 'E';
};

/// The controllers that the suite supports. The last row, with board id 0, stands for all others.
inline constexpr KavrelBoard KavrelBoardIDs[] = {
    {MAKER_BOARD_ID(0x4A02), "Kavrel T20", "", controllerTypeEnum::SerialATA, 1, 0},
    {MAKER_BOARD_ID(subsystemAskedForHotplug), "Kavrel A40i", "", controllerTypeEnum::SerialAttachedSCSI, 2,
     0},
    {MAKER_BOARD_ID(0x4A11), "Kavrel A80", "Kavrel A80      ", controllerTypeEnum::SerialAttachedSCSI, 2, 0},
    {MAKER_BOARD_ID(0x4A12), "Kavrel A84", "Kavrel A84      ", controllerTypeEnum::SerialAttachedSCSI, 2, 1},
    {MAKER_BOARD_ID(0x4A21), "Kavrel X160", "Kavrel X160     ", controllerTypeEnum::SerialAttachedSCSI, 0, 4},
    {0, "Unknown Kavrel", "", controllerTypeEnum::Unknown, 0, 0},
};

/// The index of the board's row, or of the last one.
constexpr int kavrelBoardIDsLookupBoardID(uint32_t boardID) {
    int index = 0;
    while (KavrelBoardIDs[index].boardID != 0 && KavrelBoardIDs[index].boardID != boardID) {
        index++;
    }
    return index;
}

constexpr char const* kavrelBoardIDsGetControllerName(int index) {
    return KavrelBoardIDs[index].name;
}

constexpr controllerTypeEnum kavrelBoardIDsGetControllerType(int index) {
    return KavrelBoardIDs[index].type;
}
