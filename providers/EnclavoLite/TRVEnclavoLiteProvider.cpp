/*
 * Reads the enclosure's data once, while the provider is constructed, and builds from it four
 * parts and the six associations between them and the server. Each later poll posts the
 * collection's status from that same data, so a change in the enclosure shows only after a
 * restart. Without an adapter, data or a blade nothing is added, and the polls have nothing to
 * post.
 */
#include "TRVEnclavoLiteProvider.h"

#include "EnclosureAssociations.h"
#include "ProviderFramework/provider/Plugin.h"

namespace TRV {

Plugin const plugin = {
    .provider = "TRVEnclavoLite",
    .autostart = "TRV_AutoStartEnclavo",
    .interval = 30,
    .stagger = 32,
    .create = create<TRVEnclavoLiteProvider>,
};

TRVEnclavoLiteProvider::TRVEnclavoLiteProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger)
    : PolledProvider(broker, logger, {.unknownMethod = UnknownMethod::ThrowsName, .unloadOK = 0}) {
    _logger.info("cxtor()");
    _cmpiManagedInstanceFactory();
}

TRVEnclavoLiteProvider::~TRVEnclavoLiteProvider() {
    _logger.info("dxtor()");
}

void TRVEnclavoLiteProvider::_cmpiManagedInstanceFactory() {
    _logger.info("_cmpiManagedInstanceFactory");
    std::unique_ptr<BladeMRA> const adapter(BladeMRAFactory(_logger));
    BladeMRADataObject data(_logger);
    if (adapter == nullptr) {
        _logger.error("failed to create Enclosure MRA from factory!");
    } else if (adapter->getFirstData(&data) != 0) {
        _logger.error("failed to get data!");
    } else if (!data.isBlade()) {
        _logger.info("The server is not a blade in an enclosure");
    } else {
        try {
            addEnclosure(data);
        } catch (...) {
            // Passing the exception on makes the constructor fail, so no provider stays behind
            // with only some of its instances.
            _logger.error("_cmpiManagedInstanceFactory failure!");
            throw;
        }
    }
}

void TRVEnclavoLiteProvider::addEnclosure(BladeMRADataObject const& data) {
    ComputerSystemEnd const system;

    // The parts come before the associations, which take the results of add() as their ends.
    auto const enclosure = add<TRV_BladeEnclosureCS>(data);
    auto const firmware = add<TRV_BladeEnclosureFW>(data);
    auto const collection = add<TRV_BladeEnclosureCollection>(data);
    add<TRV_BladeEnclosureGroupHostedCollection>(system, collection);
    add<TRV_BladeCSElementLocation>(system, add<TRV_BladeCSLocation>(data));
    add<TRV_EnclavoComponent>(enclosure, system);
    add<TRV_MemberOfBladeEnclosureCollection>(collection, enclosure);
    add<TRV_BladeEnclosureElementFWIdentity>(firmware, enclosure);
    add<TRV_BladeEnclosureInstalledFWIdentity>(enclosure, firmware);
}

uint32_t TRVEnclavoLiteProvider::refresh(CmpiCpp::CmpiContext const&, Outbox& outbox) {
    _logger.info("::_backgroundWorker");
    // Empty when no enclosure was added; the poll then still returns 0.
    if (auto const collection = _instances.first<TRV_BladeEnclosureCollection>()) {
        outbox.postStatus(collection->getInstance());
    }
    return 0;
}

}  // namespace TRV
