#pragma once

#include <array>
#include <map>
#include <optional>

#include "ManagedResourceAdapters/KavrelMRA/page/KQ_enclosure.h"
#include "ManagedResourceAdapters/KavrelMRA/page/KQ_logical_disk.h"
#include "ManagedResourceAdapters/KavrelMRA/page/KQ_physical_disk.h"
#include "ManagedResourceAdapters/KavrelMRA/records/KavrelCTUArray.h"
#include "ManagedResourceAdapters/KavrelMRA/records/KavrelControllerData.h"

/// One page: the raw replies of one snapshot of a controller. It has no lock and doesn't log.
class KavrelControllerPrivateData {
  public:
    /// The standard SCSI INQUIRY data.
    struct Inquiry {
        uint8_t header[8];
        char vendor[8];
        uint8_t rest[48];
    };

    void set_controller_lunaddrbytes(uint8_t const* lun);
    /// Takes a snapshot. Unless it is forced, it reads only what changes without an event and takes the rest
    /// from the previous page, and it looks for other logical drives or enclosures only while that page
    /// misses some. One that loses a part is taken again, forced: the part may be gone, or the controller
    /// hung. After a failure the page is only good for the next attempt.
    bool update_controller(char const* deviceNode, int fd, bool forced,
                           KavrelControllerPrivateData const* previous);

    /// All are there after a snapshot.
    std::optional<bmic_identify_controller_t> const& get_identify_controller_data() const {
        return _identity;
    }
    std::optional<bmic_posted_write_status_t> const& get_posted_write_status_data() const { return _cache; }
    std::optional<bmic_sense_subsystem_info_t> const& get_sense_subsystem_info_data() const {
        return _subsystem;
    }
    std::optional<bmic_controller_parameters_t> const& get_sense_controller_parameters_data() const {
        return _parameters;
    }
    Inquiry const& get_inquiry_bytes() const { return _inquiry; }
    std::optional<KavrelControllerPCIInfo> const& getPCIInfo() const { return _pciInfo; }

    /// -1 on an empty page.
    int number_of_configured_logical_drives() const;
    bool multiPathSupported() const;
    bool supports_gas_gauge() const;
    bool getSupportsGlimCarrierAuthentication() const;
    bool getUnauthenticatedDisksDetected() const { return _unauthenticatedDisks; }
    void setUnauthenticatedDisksDetected(bool value) { _unauthenticatedDisks = value; }
    uint16_t get_physical_drive_erase_status(int drive) const;
    uint16_t get_logical_drive_erase_status(int logicalDrive) const;
    KavrelAcceleratorStatusEnum getAcceleratorStatus(int logicalDrive) const;
    /// 0 when no logical drive uses the drive.
    uint64_t find_highest_block_used(uint32_t drive) const;

    /// Null when the page has no such record.
    KQ_physical_disk const* get_KQ_physical_disk(uint32_t drive) const;
    KQ_logical_disk const* get_KQ_logical_disk(int logicalDrive) const;
    KQ_enclosure const* get_KQ_enclosure(uint8_t boxIndex) const;
    /// Also of a drive that the controller still lists, but that has stopped answering.
    KQ_physical_disk const* lastKnownPhysicalDisk(uint32_t drive) const;
    bool hasSamePhysicalDisks(KavrelControllerPrivateData const&) const;
    bool missesDisks() const { return _missesLogicalDisks || _missesPhysicalDisks; }

    KavrelPhysicalDisks get_physical_disks() const;
    KavrelLogicalDisks get_logical_disks() const;
    KavrelEnclosures get_enclosures() const;
    KavrelCTUArrays get_ctu_arrays() const;

    /// 0, or -1.
    int blink_all_physical_disks(int fd, uint32_t duration) const;
    int blink_physical_disks(int fd, KavrelPhysicalDisks const&, uint32_t duration) const;
    int blink_physical_disks(int fd, KavrelLogicalDisks const&, uint32_t duration) const;

  private:
    /// The logical drives on the same data and spare drives. Only the one that starts highest may be deleted.
    struct Array {
        KQ_logical_disk const* deleteable;
    };
    /// The page to take unchanging replies from; null when all are to be read.
    using Reusable = KavrelControllerPrivateData const*;
    /// The page before this one, whether or not its replies are reused.
    using Last = KavrelControllerPrivateData const&;

    bool take_snapshot(kavrel::Link const&, Reusable, Last);
    bool lacksPartOf(Last) const;
    bool do_get_pci_info(int fd);
    kavrel::Outcome do_identify_controller(kavrel::Link const&, Reusable);
    kavrel::Outcome do_posted_write_status(kavrel::Link const&, Reusable);
    kavrel::Outcome do_inquiry(kavrel::Link const&, Reusable);
    kavrel::Outcome do_sense_subsystem_info(kavrel::Link const&, Reusable);
    kavrel::Outcome do_sense_controller_parameters(kavrel::Link const&, Reusable);
    bool do_sense_erase_progress(kavrel::Link const&, bmic_identify_controller_t const&);
    void update_logical_disks(kavrel::Link const&, Reusable, Last);
    void update_physical_disks(kavrel::Link const&, bmic_identify_controller_t const&, Reusable, Last);
    void update_physical_disk_rebuild_status();
    void update_member_block_sizes();
    void update_enclosures(kavrel::Link const&, bmic_identify_controller_t const&, Reusable);

    /// Those that answered, and the silent ones.
    std::vector<KQ_logical_disk const*> lastKnownLogicalDisks() const;
    std::vector<Array> get_bmic_arrays() const;
    KavrelPhysicalDisks recordsOf(kavrel::Drives const&) const;
    int blink(int fd, kavrel::Drives const&, uint32_t duration) const;

    std::array<uint8_t, KavrelControllerAddress::lunSize> _lun{};
    std::optional<KavrelControllerPCIInfo> _pciInfo;
    std::optional<bmic_identify_controller_t> _identity;
    std::optional<bmic_posted_write_status_t> _cache;
    std::optional<bmic_sense_subsystem_info_t> _subsystem;
    std::optional<bmic_controller_parameters_t> _parameters;
    Inquiry _inquiry{};
    std::optional<bmic_erase_progress_t> _eraseProgress;
    std::map<uint32_t, KQ_physical_disk> _physicalDisks;
    std::map<int, KQ_logical_disk> _logicalDisks;
    std::map<uint8_t, KQ_enclosure> _enclosures;
    /// The controller counts more than answered.
    bool _missesLogicalDisks = false;
    bool _missesPhysicalDisks = false;
    bool _missesEnclosures = false;
    /// The last records of those that have stopped answering. They aren't published, but a volume's status
    /// depends on its drives' and theirs on the volume's: without these the others would seem to recover.
    std::map<uint32_t, KQ_physical_disk> _silentPhysicalDisks;
    std::map<int, KQ_logical_disk> _silentLogicalDisks;
    /// By drive, for every drive that a logical drive names.
    std::map<uint32_t, uint64_t> _highestBlocksUsed;
    bool _unauthenticatedDisks = false;
};
