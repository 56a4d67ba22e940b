#include "OrvSgio/orvsgio.h"

#include <scsi/sg.h>
#include <stdint.h>
#include <sys/ioctl.h>

int orvsgio_do_inquiry(int fd, int page, void* buffer, int length) {
    if (length < 0 || length > UINT8_MAX) {
        return -1;
    }
    uint8_t cdb[] = {0x12, page != 0, (uint8_t)page, 0, (uint8_t)length, 0};
    uint8_t sense[32] = {0};
    sg_io_hdr_t request = {
        .interface_id = 'S',
        .dxfer_direction = SG_DXFER_FROM_DEV,
        .cmd_len = sizeof(cdb),
        .cmdp = cdb,
        .dxferp = buffer,
        .dxfer_len = (unsigned)length,
        .sbp = sense,
        .mx_sb_len = sizeof(sense),
        .timeout = 10000,
    };
    if (ioctl(fd, SG_IO, &request) != 0) {
        return -1;
    }
    return (request.info & SG_INFO_OK_MASK) == SG_INFO_OK ? 0 : -1;
}
