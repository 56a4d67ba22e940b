#include "ManagedResourceAdapters/KavrelMRA/page/KavrelControllerPrivateData.h"

#include <algorithm>
#include <cstdlib>
#include <set>

using namespace kavrel;

namespace {

constexpr uint32_t canMultiPath = 1U << 17;
constexpr uint32_t hasEnduranceGauge = 1U << 12;
constexpr uint32_t authenticatesCarriers = 1U << 14;
constexpr uint8_t tellsEraseProgress = 0x02;

constexpr int logicalDriveNumbers = 1024;
constexpr uint8_t boxIndexes = 16;

template <typename Key, typename Value>
Value const* lookUp(std::map<Key, Value> const& map, Key key) {
    auto const found = map.find(key);
    return found == map.end() ? nullptr : &found->second;
}

template <typename Key, typename Value>
Value const* lookUp(std::map<Key, Value> const& map, std::map<Key, Value> const& otherwise, Key key) {
    Value const* const found = lookUp(map, key);
    return found ? found : lookUp(otherwise, key);
}

template <typename Map>
bool hasAllKeys(Map const& map, Map const& of) {
    return std::ranges::all_of(of, [&](auto const& entry) { return map.contains(entry.first); });
}

/// Whether one of the logical drives or enclosures that a controller counts may be among the unanswered. Its
/// count can include vacant ones, such as a box without bays.
bool missesSome(std::vector<Presence> const& answers, int counted) {
    auto const present = std::ranges::count(answers, Presence::Present);
    auto const vacant = std::ranges::count(answers, Presence::Vacant);
    return present < counted && present + vacant != counted && present + vacant < std::ssize(answers);
}

template <typename Command, typename Reply>
Outcome readOrReuse(Link const& link, Command command, std::optional<Reply>& reply,
                    std::optional<Reply> const* previous) {
    if (previous && *previous) {
        reply = *previous;
        return reused;
    }
    return link.send(command, &reply.emplace());
}

std::string driveSetText(Drives const& drives) {
    bmic_drive_bitmap_t bitmap{};
    for (uint32_t const drive : drives) {
        bmic_bitmap_set_bit(&bitmap, static_cast<int>(drive));
    }
    std::unique_ptr<char, decltype(&std::free)> const text(bmic_drive_bitmap_to_str(&bitmap), std::free);
    return text ? text.get() : "";
}

}  // namespace

// ---- The snapshot

void KavrelControllerPrivateData::set_controller_lunaddrbytes(uint8_t const* lun) {
    std::copy_n(lun, _lun.size(), _lun.begin());
}

bool KavrelControllerPrivateData::update_controller(char const* deviceNode, int fd, bool forced,
                                                    KavrelControllerPrivateData const* previous) {
    Link const link{deviceNode, fd, _lun.data()};
    if (!previous) {
        return take_snapshot(link, nullptr, KavrelControllerPrivateData());
    }
    if (!forced) {
        if (!take_snapshot(link, previous, *previous)) {
            return false;
        }
        if (!lacksPartOf(*previous)) {
            return true;
        }
    }
    if (!take_snapshot(link, nullptr, *previous)) {
        return false;
    }
    if (missesDisks() || _missesEnclosures) {
        // The controller may have hung after its own replies.
        bmic_identify_controller_t reply{};
        return link.send(bmic_identify_controller, &reply).completed();
    }
    return true;
}

bool KavrelControllerPrivateData::lacksPartOf(Last last) const {
    return !hasAllKeys(_physicalDisks, last._physicalDisks) ||
           !hasAllKeys(_logicalDisks, last._logicalDisks) || !hasAllKeys(_enclosures, last._enclosures);
}

bool KavrelControllerPrivateData::take_snapshot(Link const& link, Reusable reusable, Last last) {
    if (!do_get_pci_info(link.fd) || !do_identify_controller(link, reusable).completed() ||
        !do_posted_write_status(link, reusable).completedOrShort() ||
        !do_inquiry(link, reusable).completedOrShort() ||
        !do_sense_subsystem_info(link, reusable).completed() ||
        !do_sense_controller_parameters(link, reusable).completed() ||
        !do_sense_erase_progress(link, *_identity)) {
        return false;
    }
    update_logical_disks(link, reusable, last);
    update_physical_disks(link, *_identity, reusable, last);
    update_physical_disk_rebuild_status();
    update_member_block_sizes();
    update_enclosures(link, *_identity, reusable);
    return true;
}

bool KavrelControllerPrivateData::do_get_pci_info(int fd) {
    bmic_pci_info_t info{};
    if (!_pciInfo && bmic_get_pci_info(fd, &info) == 0) {
        _pciInfo = KavrelControllerPCIInfo{info.board_id, info.domain, info.bus, info.device, info.function};
    }
    return _pciInfo.has_value();
}

Outcome KavrelControllerPrivateData::do_identify_controller(Link const& link, Reusable previous) {
    return readOrReuse(link, bmic_identify_controller, _identity, previous ? &previous->_identity : nullptr);
}

Outcome KavrelControllerPrivateData::do_posted_write_status(Link const& link, Reusable previous) {
    return readOrReuse(link, bmic_posted_write_status, _cache, previous ? &previous->_cache : nullptr);
}

Outcome KavrelControllerPrivateData::do_inquiry(Link const& link, Reusable previous) {
    constexpr uint8_t standardData = 0;
    if (previous) {
        _inquiry = previous->_inquiry;
        return reused;
    }
    _inquiry = {};
    return link.send(bmic_inquiry, standardData, &_inquiry, uint8_t{sizeof _inquiry});
}

Outcome KavrelControllerPrivateData::do_sense_subsystem_info(Link const& link, Reusable previous) {
    return readOrReuse(link, bmic_sense_subsystem_info, _subsystem,
                       previous ? &previous->_subsystem : nullptr);
}

Outcome KavrelControllerPrivateData::do_sense_controller_parameters(Link const& link, Reusable previous) {
    return readOrReuse(link, bmic_sense_controller_parameters, _parameters,
                       previous ? &previous->_parameters : nullptr);
}

bool KavrelControllerPrivateData::do_sense_erase_progress(Link const& link,
                                                          bmic_identify_controller_t const& identity) {
    if (!hasAll(identity.erase_support, tellsEraseProgress)) {
        return true;
    }
    bmic_erase_progress_t reply{};
    Outcome const outcome = link.send(bmic_sense_erase_progress, &reply);
    if (outcome.completedOrShort()) {
        _eraseProgress = reply;
        return true;
    }
    // Only the controller's refusal fails the snapshot; without an answer the last progress stays.
    return !outcome.sent;
}

void KavrelControllerPrivateData::update_logical_disks(Link const& link, Reusable previous, Last last) {
    _logicalDisks.clear();
    _silentLogicalDisks.clear();
    _highestBlocksUsed.clear();
    int const configured = number_of_configured_logical_drives();
    bool const search = !previous || previous->_missesLogicalDisks;
    std::vector<Presence> answers;
    for (int number = 0; number < logicalDriveNumbers && std::ssize(_logicalDisks) < configured; number++) {
        KQ_logical_disk const* const before = previous ? previous->get_KQ_logical_disk(number) : nullptr;
        if (!search && !before) {
            continue;
        }
        KQ_logical_disk volume(number);
        Presence const presence = answers.emplace_back(volume.update_all(link, before));
        if (presence != Presence::Present) {
            KQ_logical_disk const* const known = lookUp(last._logicalDisks, last._silentLogicalDisks, number);
            if (known && presence == Presence::Unanswered) {
                _silentLogicalDisks.emplace(number, *known);
            }
            continue;
        }
        volume.setAcceleratorStatus(getAcceleratorStatus(number));
        for (uint32_t const drive : volume.allDrives()) {
            uint64_t& highest = _highestBlocksUsed[drive];
            highest = std::max(highest, volume.highestBlockUsed());
        }
        _logicalDisks.emplace(number, std::move(volume));
    }
    _missesLogicalDisks = missesSome(answers, configured);
    if (!_missesLogicalDisks) {
        _silentLogicalDisks.clear();
    }
}

std::vector<KQ_logical_disk const*> KavrelControllerPrivateData::lastKnownLogicalDisks() const {
    std::vector<KQ_logical_disk const*> volumes;
    for (auto const* const map : {&_logicalDisks, &_silentLogicalDisks}) {
        for (auto const& [number, volume] : *map) {
            volumes.push_back(&volume);
        }
    }
    return volumes;
}

void KavrelControllerPrivateData::update_physical_disks(Link const& link,
                                                        bmic_identify_controller_t const& identity,
                                                        Reusable previous, Last last) {
    std::set<uint32_t> numbers;
    std::set<uint32_t> activeSpares;
    auto const add = [](std::set<uint32_t>& set, Drives const& drives) {
        set.insert(drives.begin(), drives.end());
    };
    Drives const listed = drivesOf(bitmapOf(bmic_get_phy_disk_bitmap, identity));
    add(numbers, listed);
    for (KQ_logical_disk const* const volume : lastKnownLogicalDisks()) {
        add(numbers, volume->allDrives());
        add(activeSpares,
            drivesOf(bitmapOf(bmic_get_active_spare_disk_bitmap, volume->getLogicalDriveStatus())));
    }

    _physicalDisks.clear();
    _silentPhysicalDisks.clear();
    _missesPhysicalDisks = false;
    auto const offset = static_cast<uint16_t>(bmic_drive_number_offset(&identity));
    for (uint32_t const number : numbers) {
        KQ_physical_disk const* const before = previous ? previous->get_KQ_physical_disk(number) : nullptr;
        KQ_physical_disk drive = before ? *before : KQ_physical_disk(static_cast<uint16_t>(number), offset);
        if (!before || last._missesLogicalDisks) {
            drive.setIsActiveSpare(activeSpares.contains(number));
            drive.setIsHotSwappable(bmic_supports_phy_disk_hotplug(&identity) != 0);
        }
        KQ_physical_disk const* const known = last.lastKnownPhysicalDisk(number);
        if (drive.update_all(link, before == nullptr, known)) {
            _physicalDisks.emplace(number, drive);
        } else if (std::ranges::binary_search(listed, number)) {
            _missesPhysicalDisks = true;
            if (known) {
                _silentPhysicalDisks.emplace(number, *known);
            }
        }
    }
    setUnauthenticatedDisksDetected(std::ranges::any_of(
        _physicalDisks, [this](auto const& entry) { return entry.second.isUnauthenticated(*this); }));
}

void KavrelControllerPrivateData::update_physical_disk_rebuild_status() {
    for (auto& [number, drive] : _physicalDisks) {
        drive.setRebuilding(false);
    }
    for (KQ_logical_disk const* const volume : lastKnownLogicalDisks()) {
        for (uint32_t const rebuilding : drivesOf(volume->get_rebuilding_drive_bitmap())) {
            if (auto const drive = _physicalDisks.find(rebuilding); drive != _physicalDisks.end()) {
                drive->second.setRebuilding(true);
            }
        }
    }
}

void KavrelControllerPrivateData::update_member_block_sizes() {
    for (auto& [number, volume] : _logicalDisks) {
        for (uint32_t const member : volume.dataDrives()) {
            if (KQ_physical_disk const* const drive = get_KQ_physical_disk(member)) {
                volume.setPhysicalDiskBlockSize(drive->getBlockSize());
            }
        }
    }
}

void KavrelControllerPrivateData::update_enclosures(Link const& link,
                                                    bmic_identify_controller_t const& identity,
                                                    Reusable previous) {
    _enclosures.clear();
    bool const search = !previous || previous->_missesEnclosures;
    std::vector<Presence> answers;
    for (uint8_t index = 0; index < boxIndexes && _enclosures.size() < identity.enclosures; index++) {
        if (!search && !previous->get_KQ_enclosure(index)) {
            continue;
        }
        KQ_enclosure enclosure(index);
        if (answers.emplace_back(enclosure.update_all(link)) == Presence::Present) {
            _enclosures.emplace(index, enclosure);
        }
    }
    _missesEnclosures = missesSome(answers, identity.enclosures);
}

// ---- What holds for the whole controller

int KavrelControllerPrivateData::number_of_configured_logical_drives() const {
    if (!_identity) {
        return -1;
    }
    return _identity->logical_drives == UINT8_MAX ? valueOf(_identity->more_logical_drives)
                                                  : _identity->logical_drives;
}

bool KavrelControllerPrivateData::multiPathSupported() const {
    return _identity && hasAll(valueOf(_identity->capabilities), canMultiPath);
}

bool KavrelControllerPrivateData::supports_gas_gauge() const {
    return _identity && hasAll(valueOf(_identity->more_capabilities), hasEnduranceGauge);
}

bool KavrelControllerPrivateData::getSupportsGlimCarrierAuthentication() const {
    return _identity && hasAll(valueOf(_identity->more_capabilities), authenticatesCarriers);
}

uint16_t KavrelControllerPrivateData::get_physical_drive_erase_status(int drive) const {
    return _eraseProgress ? bmic_physical_drive_erase_status(&*_eraseProgress, drive) : 0;
}

uint16_t KavrelControllerPrivateData::get_logical_drive_erase_status(int logicalDrive) const {
    return _eraseProgress ? bmic_logical_drive_erase_status(&*_eraseProgress, logicalDrive) : 0;
}

KavrelAcceleratorStatusEnum KavrelControllerPrivateData::getAcceleratorStatus(int logicalDrive) const {
    using enum KavrelAcceleratorStatusEnum;
    int const enabled = _cache ? bmic_logical_drive_cache_enabled(&*_cache, logicalDrive) : -1;
    if (enabled < 0) {
        return Unknown;
    }
    return enabled != 0 ? Enabled : Disabled;
}

uint64_t KavrelControllerPrivateData::find_highest_block_used(uint32_t drive) const {
    uint64_t const* const highest = lookUp(_highestBlocksUsed, drive);
    return highest ? *highest : 0;
}

KQ_physical_disk const* KavrelControllerPrivateData::get_KQ_physical_disk(uint32_t drive) const {
    return lookUp(_physicalDisks, drive);
}

KQ_logical_disk const* KavrelControllerPrivateData::get_KQ_logical_disk(int logicalDrive) const {
    return lookUp(_logicalDisks, logicalDrive);
}

KQ_enclosure const* KavrelControllerPrivateData::get_KQ_enclosure(uint8_t boxIndex) const {
    return lookUp(_enclosures, boxIndex);
}

KQ_physical_disk const* KavrelControllerPrivateData::lastKnownPhysicalDisk(uint32_t drive) const {
    return lookUp(_physicalDisks, _silentPhysicalDisks, drive);
}

bool KavrelControllerPrivateData::hasSamePhysicalDisks(KavrelControllerPrivateData const& other) const {
    return _physicalDisks.size() == other._physicalDisks.size() &&
           hasAllKeys(_physicalDisks, other._physicalDisks);
}

// ---- Value records

KavrelPhysicalDisks KavrelControllerPrivateData::get_physical_disks() const {
    KavrelPhysicalDisks disks;
    disks.reserve(_physicalDisks.size());
    for (auto const& [number, drive] : _physicalDisks) {
        disks.push_back(drive.record(*this));
    }
    return disks;
}

KavrelLogicalDisks KavrelControllerPrivateData::get_logical_disks() const {
    std::vector<Array> const arrays = get_bmic_arrays();
    KavrelLogicalDisks volumes;
    volumes.reserve(_logicalDisks.size());
    for (auto const& [number, volume] : _logicalDisks) {
        volumes.push_back(volume.record(*this));
        volumes.back().setDeleteable(std::ranges::find(arrays, &volume, &Array::deleteable) != arrays.end());
    }
    return volumes;
}

KavrelEnclosures KavrelControllerPrivateData::get_enclosures() const {
    KavrelEnclosures enclosures;
    for (auto const& [index, enclosure] : _enclosures) {
        enclosures.push_back(enclosure.record());
    }
    return enclosures;
}

KavrelCTUArrays KavrelControllerPrivateData::get_ctu_arrays() const {
    KavrelCTUArrays records;
    for (Array const& array : get_bmic_arrays()) {
        Drives const& datas = array.deleteable->dataDrives();
        Drives const& spares = array.deleteable->spareDrives();
        KavrelCTUArray& record = records.emplace_back();
        record.dataDisks = recordsOf(datas);
        record.spareDisks = recordsOf(spares);
        record.setArrayID("d" + driveSetText(datas) + " s" + driveSetText(spares));
    }
    return records;
}

std::vector<KavrelControllerPrivateData::Array> KavrelControllerPrivateData::get_bmic_arrays() const {
    std::vector<Array> arrays;
    for (auto const& entry : _logicalDisks) {
        KQ_logical_disk const& volume = entry.second;
        auto const array = std::ranges::find_if(arrays, [&](Array const& each) {
            return each.deleteable->dataDrives() == volume.dataDrives() &&
                   each.deleteable->spareDrives() == volume.spareDrives();
        });
        if (array == arrays.end()) {
            arrays.push_back({&volume});
        } else if (volume.narrowFirstBlock() > array->deleteable->narrowFirstBlock()) {
            array->deleteable = &volume;
        }
    }
    return arrays;
}

KavrelPhysicalDisks KavrelControllerPrivateData::recordsOf(Drives const& drives) const {
    KavrelPhysicalDisks disks;
    disks.reserve(drives.size());
    for (uint32_t const number : drives) {
        if (KQ_physical_disk const* const drive = get_KQ_physical_disk(number)) {
            disks.push_back(drive->record(*this));
        }
    }
    return disks;
}

// ---- Lights

int KavrelControllerPrivateData::blink_all_physical_disks(int fd, uint32_t duration) const {
    Drives drives;
    for (auto const& [number, drive] : _physicalDisks) {
        drives.push_back(number);
    }
    return blink(fd, drives, duration);
}

int KavrelControllerPrivateData::blink_physical_disks(int fd, KavrelPhysicalDisks const& disks,
                                                      uint32_t duration) const {
    Drives drives;
    for (KavrelPhysicalDisk const& disk : disks) {
        drives.push_back(static_cast<uint32_t>(disk.getId()));
    }
    return blink(fd, drives, duration);
}

int KavrelControllerPrivateData::blink_physical_disks(int fd, KavrelLogicalDisks const& volumes,
                                                      uint32_t duration) const {
    Drives drives;
    for (KavrelLogicalDisk const& volume : volumes) {
        auto const found = std::ranges::find(_logicalDisks, volume.getSerialNumber(), [](auto const& entry) {
            return entry.second.getSerialNumber();
        });
        if (found != _logicalDisks.end()) {
            std::ranges::copy(found->second.allDrives(), std::back_inserter(drives));
        }
    }
    return blink(fd, drives, duration);
}

int KavrelControllerPrivateData::blink(int fd, Drives const& drives, uint32_t duration) const {
    std::array<uint8_t, BMIC_BLINKING_DRIVES> set{};
    for (uint32_t const drive : drives) {
        if (drive < set.size()) {
            set[drive] = 1;
        }
    }
    bmic_stop_blinking_drives(fd, _lun.data());
    return bmic_blink_physical_drive_set(fd, _lun.data(), set.data(), BMIC_BLINKING_DRIVES, duration);
}
