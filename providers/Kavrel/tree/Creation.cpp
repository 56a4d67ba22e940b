/*
 * Makes and publishes the objects of one controller from its last-seen records. The constructor
 * first makes what stays for good and keeps in fields those objects that later ones are tied to,
 * then adds ports, enclosures, disks and volumes. An association is made right after its two ends,
 * and add puts the elements of enclosures, disks and volumes into family lists as it publishes
 * them. Ties that depend on several families, such as disks with cages and volumes, are left to
 * linkMembers at the end. The order of these steps matters, since each relies on fields and lists
 * filled before it.
 */
#include "Naming.h"
#include "tree/ControllerTree.h"

namespace TRV {

namespace {

/// All disks of a controller make one pool.
constexpr char POOL_ID[] = "1";
// Stands where addPool passes POOL_ID. Both capabilities objects get the same number and
// controller, so the ID is what tells them apart.
constexpr char PRIMORDIAL_POOL_ID[] = "";

}  // namespace

// The controller must not be null, as it is dereferenced at once. The tree keeps a plain pointer
// to it and a reference to the collection, so both have to outlive the tree.
ControllerTree::ControllerTree(Logger const& logger, CmpiManagedInstanceCollection& instances,
                               int controllerNumber, KavrelController* controller)
    : _logger(logger),
      _instances(instances),
      _number(controllerNumber),
      _controller(controller),
      // Before the records are taken: the adapter's first refresh may land in between.
      _isPlaceholder(!hasBeenRead(*controller)) {
    // Seeding comes before the read below, and ports, enclosures, disks and volumes are then made
    // from that one set of records, even if a refresh lands meanwhile.
    seedLastSeen(_logger, *_controller);
    KavrelRecords const records = _controller->lastSeen();

    // First, because it sets the system, package, port controller and primordial pool that the
    // steps below pass on as ends of associations.
    addController();
    addPool();
    // Ports have to come before disks: addPath looks through the initiators collected here, and
    // with an empty list no disk would get a logical unit path.
    for (std::string const& port : records.data->getKQPorts()) {
        addPort(port);
    }
    _logger.info("before _createAllEnclosureInstances");
    _createAllEnclosureInstances(*records.enclosures);
    _logger.info("before _createAllPhysicalDiskInstances");
    _createAllPhysicalDiskInstances(*records.physicalDisks);
    _logger.info("after _createAllPhysicalDiskInstances");
    _logger.info("before _createAllLogicalDiskInstances");
    _createAllLogicalDiskInstances(*records.logicalDisks);
    _logger.info("after _createAllLogicalDiskInstances");
    // Last, since it looks for cages, disks and volumes among the objects made above.
    linkMembers();
}

// Makes what exists once for each controller. The order of an association's ends is that of its
// class and doesn't follow from the name: TRV_KQDAPortSCSIProtocolEndpoint takes the endpoint
// first, then the port.
void ControllerTree::addController() {
    // Used as the end for the server itself, for which no instance is added here.
    ComputerSystemEnd const server;

    _system = add<TRV_KQArraySystem>(_number, _controller);
    add<TRV_KQComputerSystemArraySystem>(server, _system);
    _package = add<TRV_KQPhysicalPackage>(_number, _controller);
    add<TRV_KQPhysicalPackageArraySystem>(_system, _package);
    auto const firmware = add<TRV_KQFirmware>(_number, _controller);
    add<TRV_KQFirmwareArraySystem>(_system, firmware);
    add<TRV_KQArraySystemFirmware>(_system, firmware);

    // Kept in a field because addPort ties each port to it.
    _portController = add<TRV_KQPortController>(_number, _controller);
    add<TRV_KQPortControllerPCIDevice>(getControllerPCIDevice(*_controller->lastSeen().data),
                                       _portController);
    add<TRV_KQArraySystemPortController>(_system, _portController);
    add<TRV_KQPhysicalPackagePortController>(_portController, _package);
    add<TRV_KQComputerSystemPortController>(server, _portController);

    auto const product = add<TRV_KQProduct>(_number, _controller);
    add<TRV_KQProductPhysicalPackage>(product, _package);
    auto const systemLocation = add<TRV_KQArraySystemLocation>(_number, _controller);
    add<TRV_KQPhysicalPackageArraySystemLocation>(systemLocation, _package);

    _arrayController = add<TRV_KQArrayController>(_number, _controller);
    add<TRV_KQArraySystemArrayController>(_system, _arrayController);
    auto const card = add<TRV_KQArrayControllerPhysicalPackage>(_number, _controller);
    add<TRV_KQArrayControllerPhysicalPackageArrayController>(_arrayController, card);
    add<TRV_KQPhysicalPackageArrayControllerPhysicalPackage>(card, _package);
    auto const cardLocation = add<TRV_KQArrayControllerLocation>(_number, _controller);
    add<TRV_KQArrayControllerPhysicalPackageArrayControllerLocation>(cardLocation, card);

    // The host port and its endpoint are tied up here and needed no further, so they stay local.
    // The protocol controller goes into a field, as each volume is tied to it later.
    auto const hostPort = add<TRV_KQDAPort>(_number, _controller);
    add<TRV_KQArraySystemDAPort>(_system, hostPort);
    auto const endpoint = add<TRV_KQSCSIProtocolEndpoint>(_number, _controller);
    add<TRV_KQArraySystemSCSIProtocolEndpoint>(_system, endpoint);
    add<TRV_KQDAPortSCSIProtocolEndpoint>(endpoint, hostPort);
    _protocolController = add<TRV_KQSCSIProtocolController>(_number, _controller);
    add<TRV_KQArraySystemSCSIProtocolController>(_system, _protocolController);
    add<TRV_KQSCSIProtocolEndpointSCSIProtocolController>(endpoint, _protocolController);

    _primordialPool = add<TRV_KQPrimordialPool>(_number, _controller);
    auto const capabilities = add<TRV_KQStorageCapabilities>(_number, PRIMORDIAL_POOL_ID, _controller);
    add<TRV_KQPrimordialPoolStorageCapabilities>(_primordialPool, capabilities);
    add<TRV_KQArraySystemPrimordialPool>(_system, _primordialPool);
}

// Needs the primordial pool from addController. The pool is kept for the volumes, which are tied
// to it as they are made.
void ControllerTree::addPool() {
    _pool = add<TRV_KQStoragePool>(_number, POOL_ID, _controller);
    auto const capabilities = add<TRV_KQStorageCapabilities>(_number, POOL_ID, _controller);
    add<TRV_KQStoragePoolStorageCapabilities>(_pool, capabilities);
    add<TRV_KQArraySystemStoragePool>(_system, _pool);
    add<TRV_KQPrimordialPoolStoragePool>(_pool, _primordialPool);
}

// Makes the controller's end of a connection. The port and its endpoint get the same name, by
// which addPath later finds the endpoint for a disk's path.
void ControllerTree::addPort(std::string const& name) {
    auto const port = add<TRV_KQISASPort>(_number, _controller, name);
    add<TRV_KQArraySystemISASPort>(_system, port);
    auto const initiator = add<TRV_KQISASSCSIProtocolEndpoint>(_number, _controller, name);
    add<TRV_KQArraySystemISASSCSIProtocolEndpoint>(_system, initiator);
    add<TRV_KQISASPortISASSCSIProtocolEndpoint>(initiator, port);
    add<TRV_KQPortControllerISASPort>(port, _portController);
    _initiators.push_back(initiator);
}

// An enclosure with a firmware version adds 13 to the collection, six objects and seven
// associations; without one it adds 11. The disks aren't tied to their cage here but in
// linkMembers, as they are made later and may move.
void ControllerTree::_createAllEnclosureInstances(KavrelEnclosures const& enclosures) {
    _logger.info("_createAllEnclosureInstances");
    unsigned const sizeBefore = _instances.size();
    for (KavrelEnclosure const& record : enclosures) {
        auto const enclosure = add<TRV_KQStorageEnclosure>(_number, record, _controller);
        add<TRV_KQPhysicalPackageStorageEnclosure>(enclosure, _package);
        auto const location = add<TRV_KQStorageEnclosureLocation>(_number, record, _controller);
        add<TRV_KQStorageEnclosureEnclosureLocation>(location, enclosure);
        auto const processor = add<TRV_KQStorageEnclosureProcessor>(_number, record, _controller);
        add<TRV_KQStorageEnclosureStorageEnclosureProcessor>(processor, enclosure);
        add<TRV_KQArraySystemStorageEnclosureProcessor>(_system, processor);
        // Without a version there is neither a firmware object nor its association, as with the
        // exchanged enclosure in the tree tests.
        if (!record.getFWVersion().empty()) {
            auto const firmware = add<TRV_KQEnclosureFirmware>(_number, record, _controller);
            add<TRV_KQStorageEnclosureProcessorEnclosureFirmware>(processor, firmware);
        }
        auto const cage = add<TRV_KQDriveCage>(_number, record, _controller);
        auto const cageLocation = add<TRV_KQDriveCageLocation>(_number, record, _controller);
        add<TRV_KQDriveCageDriveCageLocation>(cageLocation, cage);
        add<TRV_KQStorageEnclosureDriveCage>(cage, enclosure);
    }
    logMade(sizeBefore);
}

void ControllerTree::_createAllPhysicalDiskInstances(KavrelPhysicalDisks const& disks) {
    _logger.info("_createAllPhysicalDiskInstances");
    unsigned const sizeBefore = _instances.size();
    for (KavrelPhysicalDisk const& disk : disks) {
        addDisk(disk);
    }
    logMade(sizeBefore);
    _logger.info("exiting _createAllPhysicalDiskInstances");
}

// Makes everything that belongs to one disk alone. Drive and extent come first because the paths,
// firmware, package and statistics below are tied to them or to the system.
void ControllerTree::addDisk(KavrelPhysicalDisk const& disk) {
    auto const drive = add<TRV_KQDiskDrive>(_number, disk, _controller);
    add<TRV_KQArraySystemDiskDrive>(_system, drive);
    auto const extent = add<TRV_KQStorageExtent>(_number, disk, _controller);
    add<TRV_KQArraySystemStorageExtent>(_system, extent);
    add<TRV_KQDiskDriveStorageExtent>(drive, extent);

    // The index is the path's place in the list, from 0. A disk on ports 1I and 2I gets the
    // indexes 0 and 1, which the tests see at the end of the endpoint names.
    for (int index = 0; KavrelPhysicalPath const& path : disk.getLastAllPhysicalPaths()) {
        addPath(disk, path, index++, drive, extent);
    }

    // Firmware is named after the serial number.
    if (!disk.getSerialNumber().empty()) {
        auto const firmware = add<TRV_KQDiskDriveFirmware>(_number, disk, _controller);
        add<TRV_KQDiskDriveDiskDriveFirmware>(drive, firmware);
        // Inside the check of the serial number, so a disk without one gets no carrier firmware
        // even if its carrier has passed. Both firmware objects are tied twice, to the drive as
        // its element and to the system as installed.
        if (disk.getGlimCarrierAuthStatus() == KavrelPhysicalDiskAuthStatusEnum::Passed) {
            auto const application = add<TRV_KQGlimDriveCarrierAppFirmware>(_number, disk, _controller);
            add<TRV_KQGlimDrvCarrierAppElementFirmwareIdentity>(drive, application);
            add<TRV_KQGlimDrvCarrierAppInstalledFirmwareIdentity>(_system, application);
            auto const bootLoader = add<TRV_KQGlimDriveCarrierBootldrFirmware>(_number, disk, _controller);
            add<TRV_KQGlimDrvCarrierBootldrElementFirmwareIdentity>(drive, bootLoader);
            add<TRV_KQGlimDrvCarrierBootldrInstalledFirmwareIdentity>(_system, bootLoader);
        }
    }

    auto const package = add<TRV_KQDiskPhysicalPackage>(_number, disk, _controller);
    add<TRV_KQDiskPhysicalPackageDiskDrive>(drive, package);
    auto const location = add<TRV_KQDiskDriveLocation>(_number, disk, _controller);
    add<TRV_KQDiskPhysicalPackageDiskDriveLocation>(location, package);
    addStatistics(disk, drive);
}

// Makes nothing while the record has no such data. It is separate from addDisk's other steps
// because the statistics of a known disk may come later, when just this object and its association
// are missing.
void ControllerTree::addStatistics(KavrelPhysicalDisk const& disk,
                                   std::shared_ptr<TRV_KQDiskDrive> const& drive) {
    if (disk.hasMNPData()) {
        auto const statistics = add<TRV_KQMediaAccessStatData>(_number, disk, _controller);
        add<TRV_KQDiskDriveMediaAccessStatData>(drive, statistics);
    }
}

// Makes the disk's end of one path: a port and an endpoint, tied to each other, and the endpoint
// to the drive. The index is the caller's and goes into both objects.
void ControllerTree::addPath(KavrelPhysicalDisk const& disk, KavrelPhysicalPath const& path, int index,
                             std::shared_ptr<TRV_KQDiskDrive> const& drive,
                             std::shared_ptr<TRV_KQStorageExtent> const& extent) {
    auto const port = add<TRV_KQTSASPort>(_number, disk, path, index, _controller);
    add<TRV_KQArraySystemTSASPort>(_system, port);
    auto const target = add<TRV_KQTSASSCSIProtocolEndpoint>(_number, disk, path, index, _controller);
    add<TRV_KQArraySystemTSASSCSIProtocolEndpoint>(_system, target);
    add<TRV_KQTSASPortTSASSCSIProtocolEndpoint>(target, port);
    add<TRV_KQDiskDriveTSASSCSIProtocolEndpoint>(target, drive);
    // Compares the port names of both ends. With initiators for 1I and 2I, a path through 1I gets
    // one logical unit path, and one through 3I gets none, though its port and endpoint still
    // exist.
    for (auto const& initiator : _initiators) {
        if (initiator->getPort() == target->getPort()) {
            add<TRV_KQSCSIInitiatorTargetLogicalUnitPath>(initiator, target, extent);
        }
    }
}

// Each volume adds six to the collection: the volume, its setting and four associations. Its disks
// are merely counted for the log here; their ties to the volume and its redundancy set are made by
// linkMembers.
void ControllerTree::_createAllLogicalDiskInstances(KavrelLogicalDisks const& volumes) {
    _logger.info("_createAllLogicalDiskInstances");
    unsigned const sizeBefore = _instances.size();
    // The index serves the log lines alone. It is the place in the list, whereas the association
    // with the protocol controller takes the volume's own number from the record.
    for (size_t i = 0; i < volumes.size(); ++i) {
        KavrelLogicalDisk const& record = volumes[i];
        size_t const disks = record.getLastAllPhysicalDisks().size();
        _logger.info("previous physical disks for logical in create %zu size %zu:", i, disks);
        auto const volume = add<TRV_KQStorageVolume>(_number, record, _controller);
        add<TRV_KQArraySystemStorageVolume>(_system, volume);
        add<TRV_KQSCSIProtocolControllerStorageVolume>(volume, _protocolController,
                                                       record.getLogicalVolumeNumber());
        auto const setting = add<TRV_KQStorageSetting>(_number, record, _controller);
        add<TRV_KQStorageVolumeStorageSetting>(volume, setting);
        add<TRV_KQStoragePoolStorageVolume>(_pool, volume);
        _logger.info("num physical disks %zu for logical %zu:", disks, i);
    }
    logMade(sizeBefore);
    _logger.info("return _createAllLogicalDiskInstances");
}

// Holds as long as nothing is removed between the two sizes: the subtraction is unsigned and would
// wrap to a huge number if the collection had shrunk. Associations are counted like other
// instances, as add publishes both the same way.
void ControllerTree::logMade(unsigned sizeBefore) const {
    _logger.info("managedInstances size %u:", _instances.size() - sizeBefore);
}

}  // namespace TRV
