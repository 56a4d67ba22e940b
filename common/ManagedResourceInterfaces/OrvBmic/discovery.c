#include <dirent.h>
#include <fcntl.h>
#include <limits.h>
#include <stdbool.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <sys/stat.h>
#include <unistd.h>

#include "ManagedResourceInterfaces/OrvBmic/internal.h"
#include "OrvSgio/orvsgio.h"

static char const DRIVER_NODES[] = "/dev/kvdrv";
static char const DEVICE_NODES[] = "/dev";
static char const HOST_DRIVER_NODES[] = "/vmfs/devices/char/vmkdriver";

int bmic_flat_node_layout = 0;

/* ---- Whitelist ---- */

typedef struct bmic_whitelist_entry {
    uint32_t board_id;
    struct bmic_whitelist_entry* next;
    uint8_t product_id[16];
    uint32_t product_id_length;
} bmic_whitelist_entry_t;

static bmic_whitelist_entry_t* whitelist = NULL;

static bool board_in_whitelist(uint32_t board_id) {
    for (bmic_whitelist_entry_t const* entry = whitelist; entry != NULL; entry = entry->next) {
        if (entry->board_id == board_id) {
            return true;
        }
    }
    return false;
}

static bool product_in_whitelist(uint8_t const* product_id, uint32_t length) {
    for (bmic_whitelist_entry_t const* entry = whitelist; entry != NULL; entry = entry->next) {
        if (entry->product_id_length == length && memcmp(entry->product_id, product_id, length) == 0) {
            return true;
        }
    }
    return false;
}

int bmic_whitelist_add_board(uint32_t board_id, char const* product_id, unsigned product_id_length) {
    if (board_in_whitelist(board_id)) {
        return 0;
    }
    bmic_whitelist_entry_t* const entry = calloc(1, sizeof(*entry));
    if (entry == NULL) {
        return -1;
    }
    size_t const room = sizeof(entry->product_id);
    entry->board_id = board_id;
    entry->product_id_length = product_id_length < room ? product_id_length : room;
    memcpy(entry->product_id, product_id, entry->product_id_length);
    entry->next = whitelist;
    whitelist = entry;
    return 0;
}

void bmic_free_whitelist(void) {
    while (whitelist != NULL) {
        bmic_whitelist_entry_t* const entry = whitelist;
        whitelist = entry->next;
        free(entry);
    }
}

/* ---- Directories ---- */

typedef struct {
    struct dirent** entries;
    int count; /* -1 when the directory can't be read */
} listing_t;

/* By byte order: alphasort goes by the locale, and the third name decides. */
static int by_name(struct dirent const** a, struct dirent const** b) {
    return strcmp((*a)->d_name, (*b)->d_name);
}

static listing_t list_directory(char const* directory, int (*filter)(struct dirent const*)) {
    listing_t listing = {NULL, -1};
    listing.count = scandir(directory, &listing.entries, filter, by_name);
    return listing;
}

static void free_listing(listing_t listing) {
    for (int i = 0; i < listing.count; i++) {
        free(listing.entries[i]);
    }
    free(listing.entries);
}

/* The first name behind "." and ".." tells how a directory of device nodes is laid out. */
static bool laid_out_as(listing_t listing, char const* name) {
    return listing.count >= 3 && strcmp(listing.entries[2]->d_name, name) == 0;
}

static bool has_hosts(listing_t listing) {
    return laid_out_as(listing, "host0") || laid_out_as(listing, "disc0");
}

static bool is_dot(char const* name) {
    return strcmp(name, ".") == 0 || strcmp(name, "..") == 0;
}

static bool join(char path[PATH_MAX], char const* directory, char const* name) {
    return snprintf(path, PATH_MAX, "%s/%s", directory, name) < PATH_MAX;
}

/* ---- Discovery ---- */

static bool is_known_controller(int fd) {
    static uint8_t const CONTROLLER[8];
    bmic_identify_controller_t reply = {{0}};
    kavrel_error_info_t error = {0};
    return bmic_identify_controller(fd, CONTROLLER, &reply, &error) == 0 &&
           error.command_status == KVDRV_COMPLETED &&
           (whitelist == NULL || board_in_whitelist(bmic32_to_cpu(&reply.board_id)));
}

/* SCSI generic nodes stand for devices of all kinds and makers. */
static bool is_array_controller(int fd) {
    enum { STORAGE_ARRAY_CONTROLLER = 0x0C };
    uint8_t inquiry[40] = {0};
    return orvsgio_do_inquiry(fd, 0, inquiry, sizeof(inquiry)) == 0 &&
           (inquiry[0] & 0x1F) == STORAGE_ARRAY_CONTROLLER && memcmp(inquiry + 8, "Orvane  ", 8) == 0 &&
           product_in_whitelist(inquiry + 16, 16);
}

static bool is_generic_node(char const* name) {
    int number;
    return sscanf(name, "sg%d", &number) == 1;
}

static bool may_be_controller(char const* directory, char const* name, char const* prefix) {
    int controller;
    int disk;
    int partition;
    if (is_dot(name)) {
        return false;
    }
    if (*prefix == '\0' && strncmp(directory, "/dev", 4) == 0 && is_generic_node(name)) {
        return true;
    }
    if (strcmp(prefix, "kvrd") == 0) {
        return sscanf(name, "kvrd%d", &controller) == 1;
    }
    size_t const length = strlen(prefix);
    return strncmp(name, prefix, length) == 0 &&
           sscanf(name + length, "c%dd%dp%d", &controller, &disk, &partition) == 2 && disk == 0;
}

static bool answers_as_controller(char const* path) {
    struct stat status;
    if (lstat(path, &status) != 0 || !(S_ISCHR(status.st_mode) || S_ISBLK(status.st_mode))) {
        return false;
    }
    int const fd = open(path, O_RDWR);
    if (fd < 0) {
        return false;
    }
    int number;
    bool const generic = sscanf(path, "/dev/sg%d", &number) == 1;
    bool const accepted = is_known_controller(fd) && (!generic || is_array_controller(fd));
    close(fd);
    return accepted;
}

static void add_controllers(char const* directory, char const* prefix, listing_t listing,
                            bmic_controller_list_t** list) {
    while (*list != NULL) {
        list = &(*list)->next;
    }
    for (int i = 0; i < listing.count; i++) {
        char const* const name = listing.entries[i]->d_name;
        char path[PATH_MAX];
        if (!may_be_controller(directory, name, prefix) || !join(path, directory, name) ||
            !answers_as_controller(path)) {
            continue;
        }
        *list = calloc(1, sizeof(**list));
        if (*list != NULL) {
            memcpy((*list)->device_node, path, strnlen(path, sizeof((*list)->device_node) - 1));
            list = &(*list)->next;
        }
    }
}

static int scan_directory(char const* directory, bmic_controller_list_t** list) {
    listing_t const listing = list_directory(directory, NULL);
    if (listing.count < 0) {
        return -1;
    }
    int result = -1;
    if (strcmp(directory, DEVICE_NODES) == 0 || strcmp(directory, HOST_DRIVER_NODES) == 0) {
        add_controllers(directory, "kvdrv-", listing, list);
        add_controllers(directory, "kvrd", listing, list);
        bmic_flat_node_layout = 1;
        result = 0;
    } else if (laid_out_as(listing, "c0d0")) {
        add_controllers(directory, "", listing, list);
        result = 0;
    } else if (has_hosts(listing)) {
        result = 0;
        for (int i = 0; i < listing.count; i++) {
            char const* const name = listing.entries[i]->d_name;
            char path[PATH_MAX];
            if (!is_dot(name)) {
                result += join(path, directory, name) ? scan_directory(path, list) : -1;
            }
        }
    }
    free_listing(listing);
    return result;
}

static int generic_nodes(struct dirent const* entry) {
    return is_generic_node(entry->d_name);
}

static int scan_generic_nodes(bmic_controller_list_t** list) {
    listing_t const listing = list_directory(DEVICE_NODES, generic_nodes);
    if (listing.count < 0) {
        return -1;
    }
    add_controllers(DEVICE_NODES, "", listing, list);
    free_listing(listing);
    return 0;
}

int bmic_discover_controllers(bmic_controller_list_t** list) {
    *list = NULL;
    int driver_nodes = scan_directory(DRIVER_NODES, list);
    if (driver_nodes != 0) {
        driver_nodes = scan_directory(DEVICE_NODES, list);
        driver_nodes |= scan_directory(HOST_DRIVER_NODES, list);
    }
    int const generic = scan_generic_nodes(list);
    return driver_nodes != 0 && generic != 0 ? -1 : 0;
}

void bmic_free_controller_list(bmic_controller_list_t** list) {
    while (*list != NULL) {
        bmic_controller_list_t* const node = *list;
        *list = node->next;
        free(node);
    }
}

int bmic_get_pci_info(int fd, bmic_pci_info_t* info) {
    memset(info, 0, sizeof(*info));
    kvdrv_pci_info_t record = {0};
    if (ioctl(fd, KVDRV_GETPCIINFO, &record) != 0) {
        return -1;
    }
    info->board_id = record.board_id;
    info->domain = record.domain;
    info->bus = record.bus;
    info->device = record.device_and_function >> 3;
    info->function = record.device_and_function & 7;
    return 0;
}

/* ---- Device nodes of logical drives ---- */

static bool stands_for(int fd, bmic_identify_logical_drive_t const* drive) {
    enum { DEVICE_IDENTIFICATION = 0x83 };
    kvdrv_lun_info_t info = {0};
    if (ioctl(fd, KVDRV_GETLUNINFO, &info) != 0) {
        return false;
    }
    uint32_t const address = KVDRV_VOLUME_ADDRESS(info.lun_id);
    uint8_t const lun[8] = {(uint8_t)address, (uint8_t)(address >> 8), (uint8_t)(address >> 16),
                            (uint8_t)(address >> 24)};
    uint8_t reply[64] = {0};
    kavrel_error_info_t error = {0};
    return bmic_inquiry(fd, lun, DEVICE_IDENTIFICATION, reply, sizeof(reply), &error) == 0 &&
           memcmp(reply + 8, drive->unique_id, sizeof(drive->unique_id)) == 0;
}

typedef enum { CANT_OPEN, OTHER_DRIVE, FOUND } match_t;

static match_t match_node(char const* path, bmic_identify_logical_drive_t const* drive) {
    int const fd = open(path, O_RDWR);
    if (fd < 0) {
        return CANT_OPEN;
    }
    match_t const match = stands_for(fd, drive) ? FOUND : OTHER_DRIVE;
    close(fd);
    return match;
}

/* Leaves the path of the drive's node in `path`. */
static int search_directory(char const* directory, bmic_identify_logical_drive_t const* drive,
                            char path[PATH_MAX]) {
    listing_t const listing = list_directory(directory, NULL);
    int result = -1;
    if (bmic_flat_node_layout || laid_out_as(listing, "c0d0")) {
        char const* const prefix = bmic_flat_node_layout ? "kvdrv-" : "";
        for (int i = 0; i < listing.count && result != 0; i++) {
            char const* const name = listing.entries[i]->d_name;
            if (strncmp(name, prefix, strlen(prefix)) == 0 && join(path, directory, name) &&
                match_node(path, drive) == FOUND) {
                result = 0;
            }
        }
    } else if (has_hosts(listing)) {
        int first = 0;
        while (is_dot(listing.entries[first]->d_name)) {
            first++;
        }
        char host[PATH_MAX];
        if (join(host, directory, listing.entries[first]->d_name)) {
            result = search_directory(host, drive, path);
        }
    }
    free_listing(listing);
    return result;
}

int bmic_logical_drive_os_name(int fd, char const* device_node, uint8_t const* lun, int logical_drive,
                               char* name) {
    bmic_identify_logical_drive_t drive = {{0}};
    kavrel_error_info_t error = {0};
    if (bmic_identify_logical_drive(fd, lun, logical_drive, &drive, &error) != 0 ||
        error.command_status != KVDRV_COMPLETED) {
        return -1;
    }

    int controller;
    if (sscanf(device_node,
               bmic_flat_node_layout ? "/vmfs/devices/char/vmkdriver/kvdrv-c%dd%*d" : "/dev/kvdrv/c%dd%*d",
               &controller) != 1) {
        return -1;
    }
    char const* const directory = bmic_flat_node_layout ? DEVICE_NODES : DRIVER_NODES;
    char path[PATH_MAX];
    snprintf(path, sizeof(path), "%s/%sc%dd%d", directory, bmic_flat_node_layout ? "kvdrv-" : "", controller,
             logical_drive);
    match_t match = match_node(path, &drive);
    static char const* const HOSTS[] = {"host", "disc"};
    for (size_t i = 0; i < 2 && match == CANT_OPEN; i++) {
        snprintf(path, sizeof(path), "%s/%s%d/c%dd%d", DRIVER_NODES, HOSTS[i], controller, controller,
                 logical_drive);
        match = match_node(path, &drive);
    }
    if (match != FOUND && search_directory(directory, &drive, path) != 0) {
        return -1;
    }
    memcpy(name, path, strlen(path) + 1);
    return 0;
}
