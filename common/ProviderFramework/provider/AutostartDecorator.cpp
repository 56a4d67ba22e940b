#include "ProviderFramework/provider/AutostartDecorator.h"

#include "ProviderFramework/util/AutoMutex.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

AutostartDecorator::AutostartDecorator(CmpiCpp::CmpiBroker const& broker, Logger& logger,
                                       std::unique_ptr<CmpiManagedInstance> autostart,
                                       ProviderFactory factory)
    : _broker(broker), _logger(logger), _factory(factory), _autostart(std::move(autostart)) {
    // The autostart instance is asked for before any provider has set the broker.
    TRVUtil::setBroker(_broker);
}

AutostartDecorator::~AutostartDecorator() {
    pthread_mutex_destroy(&_mutex);
    _autostart.reset();
    delete _provider.load();
}

CmpiCpp::CmpiProvider* AutostartDecorator::next() {
    AutoMutex const lock(&_mutex);
    if (_provider == nullptr) {
        _provider = makeProvider(_factory, _broker, _logger).release();
    }
    return _provider;
}

CMPIBroker* AutostartDecorator::getBroker() {
    return TRVUtil::getBroker();
}

int AutostartDecorator::unloadOK(CmpiCpp::CmpiContext const& context) {
    if (CmpiCpp::CmpiProvider* const provider = _provider) {
        return provider->unloadOK(context);
    }
    // Not now: a first request may be building the provider at this moment.
    constexpr int DO_NOT_UNLOAD_NOW = 1;
    return DO_NOT_UNLOAD_NOW;
}

void AutostartDecorator::cleanup(CmpiCpp::CmpiContext const& context, bool terminating) {
    if (CmpiCpp::CmpiProvider* const provider = _provider) {
        provider->cleanup(context, terminating);
    }
}

bool AutostartDecorator::isAutostartClass(CmpiCpp::CmpiObjectPath const& path) const {
    return path.getClassName() == _autostart->getClassName();
}

void AutostartDecorator::enumInstanceNames(CmpiCpp::CmpiContext const& context,
                                           CmpiCpp::CmpiObjectPath const& path,
                                           CmpiCpp::CmpiObjectPathResult& result) {
    if (isAutostartClass(path)) {
        result.deliver(_autostart->getPath());
    } else {
        ForwardingProvider::enumInstanceNames(context, path, result);
    }
}

void AutostartDecorator::enumInstances(CmpiCpp::CmpiContext const& context,
                                       CmpiCpp::CmpiObjectPath const& path, char const** properties,
                                       CmpiCpp::CmpiInstanceResult& result) {
    if (isAutostartClass(path)) {
        result.deliver(_autostart->getInstance());
    } else {
        ForwardingProvider::enumInstances(context, path, properties, result);
    }
}

void AutostartDecorator::getInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                                     char const** properties, CmpiCpp::CmpiInstanceResult& result) {
    if (isAutostartClass(path)) {
        // Clients name the host as they know it, or not at all.
        auto localPath = path;
        localPath.setHost(TRVUtil::getHostName());
        if (localPath == _autostart->getPath()) {
            result.deliver(_autostart->getInstance());
            return;
        }
    }
    ForwardingProvider::getInstance(context, path, properties, result);
}

}  // namespace TRV
