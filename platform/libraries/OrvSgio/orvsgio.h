#pragma once

#ifdef __cplusplus
extern "C" {
#endif

/* SCSI INQUIRY through a SCSI generic node; page 0 asks for the standard data. 0, or non-zero when it failed.
 */
int orvsgio_do_inquiry(int fd, int page, void* buffer, int length);

#ifdef __cplusplus
}
#endif
