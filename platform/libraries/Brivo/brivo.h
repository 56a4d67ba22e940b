/* Access to the server's management controller, the BMC. Functions return 0 on success, else a negative errno
 * or a code of the BMC's own. */
#pragma once

#include <stdint.h>

#include "Brivo/physloc.h"

#ifdef __cplusplus
extern "C" {
#endif

enum {
    BMC_NO_READING = -11,
    BMC_NO_VARIABLE = -22,
    /* The inventory was filled as far as it could be read. */
    BMC_FRU_INCOMPLETE = 0x601,
};

enum { BMC_SDR_FULL = 1, BMC_SDR_COMPACT = 2, BMC_SDR_ASSOCIATION = 8, BMC_SDR_FRU_LOCATOR = 0x11 };

typedef struct BMC_entity {
    uint8_t id;
    uint8_t instance;
} BMC_entity;

/* A sensor data record. */
typedef struct BMC_SDR {
    uint16_t recordId;
    uint8_t recordType;
    /* An association's container. */
    BMC_entity entity;

    uint8_t sensorNumber;
    uint8_t sensorType;
    uint8_t eventType;
    /* Bits 7 and 6 set: no numeric reading. */
    uint8_t unitsFlags;
    uint8_t unitsBase;
    uint8_t unitsModifier;
    uint32_t factors[2];

    char name[32];
    physloc_t location;
    /* The maker's extension record, at least 0x30 bytes; or null. */
    uint8_t const* extension;

    /* What an association's container holds: a list that ends at entity id 0, or the first and last entity of
     * up to two ranges. */
    BMC_entity contained[4];
    uint8_t containsRanges;
} BMC_SDR;

/* Texts in these records are terminated only when they don't fill their buffer. */
typedef struct BMC_firmware {
    char name[16];
    char version[16];
    uint8_t imageFlags[2];
} BMC_firmware;

typedef struct BMC_LAN_channel {
    /* In network byte order. */
    uint8_t address[4];
    uint8_t subnetMask[4];
    uint8_t gateway[4];
    uint8_t mac[6];
    /* 2: enabled. */
    uint32_t state;
    char addressText[16];
    char hostName[64];
    char url[128];
} BMC_LAN_channel;

/* An open connection, and what the BMC said of itself when it was opened. */
typedef struct BMC_t {
    uint8_t controllerKind;
    uint16_t productId;
    uint32_t manufacturerId;

    uint8_t isBlade;
    /* Of a machine made of cells: this partition, and the property that tells which cells it has. */
    uint8_t partitionNumber;
    uint16_t propertyId;

    uint32_t recordCount;
    BMC_SDR const* records;
    /* The records that are sensors. */
    uint32_t sensorCount;
    BMC_SDR const* const* sensors;

    uint32_t firmwareCount;
    BMC_firmware const* firmware;
    uint32_t lanChannelCount;
    BMC_LAN_channel const* lanChannels;

    void* connection;
} BMC_t;

int BMC_open(BMC_t*, int, int mode);
int BMC_close(BMC_t*);
char const* BMC_strerror(int code);

typedef struct BMC_reading {
    float value;
    /* Bit n is set when state n is asserted. */
    uint16_t states;
    uint8_t raw[4];
} BMC_reading;

int BMC_sensor_read(BMC_t*, BMC_SDR const* sensor, BMC_reading*);

/* Any IPMI request: network function and logical unit, command, data. The response begins with the completion
 * code. */
int BMC_CmdRsp(BMC_t*, uint8_t const* request, uint32_t requestSize, uint8_t* response,
               uint32_t responseSize);

/* The low six bits of the type are the length, 0 when the text is absent. There is no terminator. */
typedef struct BMC_FRU_text {
    uint8_t typeLength;
    char const* text;
} BMC_FRU_text;

/* A part's inventory. */
typedef struct BMC_FRU {
    BMC_FRU_text partNumber;
    BMC_FRU_text serialNumber;
    BMC_FRU_text productName;
    /* Of memory modules; format 2 is DDR and DDR2, 3 is DDR3. */
    uint8_t spdFormat;
    uint8_t spd[256];
    uint64_t memoryBytes;
} BMC_FRU;

/* The device that holds an entity's inventory, or null. */
BMC_SDR const* BMC_FRU_match(BMC_t*, uint8_t entityId, uint8_t entityInstance, int, int);
int BMC_FRU_read(BMC_t*, BMC_SDR const* device, int, BMC_FRU*);
/* Follows every read, failed or not. */
void BMC_FRU_free(BMC_FRU*);

/* Bytes 80 to 95 of the partitions' property have the owners of cells 0 to 15 in their low six bits. */
int BMC_property_get(BMC_t*, uint16_t propertyId, int, int, uint32_t size, void* buffer);

typedef struct BMC_cell_DIMM {
    uint8_t number;
    /* It holds 2 to the power of this megabytes. */
    uint8_t sizeExponent;
    /* 3: not sized. */
    uint8_t state;
    /* 255: the entry is empty. */
    uint8_t presence;
} BMC_cell_DIMM;

typedef struct BMC_CellInfo {
    physloc_t location;
    uint16_t dimmCount;
    BMC_cell_DIMM dimms[64];
} BMC_CellInfo;

int BMC_CellInfo_get(BMC_t*, int cell, BMC_CellInfo*);

/* ROM environment variables. `size` is the buffer's size, then the variable's. */
int BMC_EV_get(BMC_t*, char const* name, void* buffer, uint16_t* size);
int BMC_EV_set(BMC_t*, char const* name, void const* buffer, uint16_t size);

typedef struct BMC_ZML_entry {
    /* From 0. Given by the caller; -1 past the last entry. */
    int32_t number;
    uint8_t severity;
    uint16_t eventClass;
    uint16_t code;
    uint8_t data[32];
} BMC_ZML_entry;

/* An entry of the hardware event log. */
int BMC_ZML_get_entry(BMC_t*, BMC_ZML_entry*, int);

#ifdef __cplusplus
}
#endif
