#include "CmpiCpp/CmpiProvider.h"

#include "CmpiCpp/CmpiStatus.h"
#include "CmpiCpp/Handles.h"

namespace CmpiCpp {

namespace {

[[noreturn]] void notSupported() {
    throw CmpiStatus(CMPI_RC_ERR_NOT_SUPPORTED);
}

class InstanceResult : public CmpiInstanceResult {
  public:
    explicit InstanceResult(CMPIResult const* result) : _result(result) {}
    void deliver(CmpiInstance const& instance) override {
        throwIfFailed(_result->ft->returnInstance(_result, handleOf<CMPIInstance>(instance)));
    }

  private:
    CMPIResult const* _result;
};

class ObjectPathResult : public CmpiObjectPathResult {
  public:
    explicit ObjectPathResult(CMPIResult const* result) : _result(result) {}
    void deliver(CmpiObjectPath const& path) override {
        throwIfFailed(_result->ft->returnObjectPath(_result, handleOf<CMPIObjectPath>(path)));
    }

  private:
    CMPIResult const* _result;
};

class MethodResult : public CmpiMethodResult {
  public:
    MethodResult(CMPIResult const* result, CMPIArgs* out) : _result(result), _out(objectOf(out)) {}
    using CmpiMethodResult::deliver;
    void deliver(CmpiData const& value) override {
        auto const raw = value.toCMPI();
        throwIfFailed(_result->ft->returnData(_result, value.isNull() ? nullptr : &raw, rawType(value)));
    }
    void deliver(CmpiName const& name, CmpiData const& value) override { _out.addArg(name, value); }

  private:
    CMPIResult const* _result;
    CmpiArgs& _out;
};

/// The provider interface behind a table.
CmpiInstanceProvider& providerOf(CMPIInstanceMI* mi) {
    return *static_cast<CmpiInstanceProvider*>(mi->hdl);
}
CmpiAssociationProvider& providerOf(CMPIAssociationMI* mi) {
    return *static_cast<CmpiAssociationProvider*>(mi->hdl);
}
CmpiMethodProvider& providerOf(CMPIMethodMI* mi) {
    return *static_cast<CmpiMethodProvider*>(mi->hdl);
}
CmpiIndicationProvider& providerOf(CMPIIndicationMI* mi) {
    return *static_cast<CmpiIndicationProvider*>(mi->hdl);
}

std::string textOf(char const* text) {
    return text != nullptr ? text : "";
}

template <typename MI>
CMPIStatus cleanup(MI* mi, CMPIContext const* rawContext, CMPIBoolean terminating) {
    return guarded([&] {
        CmpiContext const context(rawContext);
        auto& provider = providerOf(mi);
        if (terminating == 0) {
            switch (provider.unloadOK(context)) {
                case 0:
                    break;
                case 1:
                    throw CmpiStatus(CMPI_RC_DO_NOT_UNLOAD);
                default:
                    throw CmpiStatus(CMPI_RC_NEVER_UNLOAD);
            }
        }
        provider.cleanup(context, terminating != 0);
    });
}

// The tables hold C functions: captureless lambdas name the parameters once, beside the operation they serve.
CMPIInstanceMIFT const instanceTable = {
    .cleanup = cleanup<CMPIInstanceMI>,
    .enumerateInstanceNames =
        [](CMPIInstanceMI* mi, CMPIContext const* context, CMPIResult const* raw,
           CMPIObjectPath const* path) {
            return guarded([&] {
                ObjectPathResult result(raw);
                providerOf(mi).enumInstanceNames(CmpiContext(context), objectOf(path), result);
            });
        },
    .enumerateInstances =
        [](CMPIInstanceMI* mi, CMPIContext const* context, CMPIResult const* raw, CMPIObjectPath const* path,
           char const** properties) {
            return guarded([&] {
                InstanceResult result(raw);
                providerOf(mi).enumInstances(CmpiContext(context), objectOf(path), properties, result);
            });
        },
    .getInstance =
        [](CMPIInstanceMI* mi, CMPIContext const* context, CMPIResult const* raw, CMPIObjectPath const* path,
           char const** properties) {
            return guarded([&] {
                InstanceResult result(raw);
                providerOf(mi).getInstance(CmpiContext(context), objectOf(path), properties, result);
            });
        },
    .createInstance =
        [](CMPIInstanceMI* mi, CMPIContext const* context, CMPIResult const* raw, CMPIObjectPath const* path,
           CMPIInstance const* instance) {
            return guarded([&] {
                ObjectPathResult result(raw);
                providerOf(mi).createInstance(CmpiContext(context), objectOf(path), objectOf(instance),
                                              result);
            });
        },
    .modifyInstance =
        [](CMPIInstanceMI* mi, CMPIContext const* context, CMPIResult const*, CMPIObjectPath const* path,
           CMPIInstance const* instance, char const** properties) {
            return guarded([&] {
                providerOf(mi).modifyInstance(CmpiContext(context), objectOf(path), objectOf(instance),
                                              properties);
            });
        },
    .deleteInstance =
        [](CMPIInstanceMI* mi, CMPIContext const* context, CMPIResult const*, CMPIObjectPath const* path) {
            return guarded([&] { providerOf(mi).deleteInstance(CmpiContext(context), objectOf(path)); });
        },
    .execQuery =
        [](CMPIInstanceMI* mi, CMPIContext const* context, CMPIResult const* raw, CMPIObjectPath const* path,
           char const* query, char const* language) {
            return guarded([&] {
                ObjectPathResult result(raw);
                providerOf(mi).execQuery(CmpiContext(context), objectOf(path), textOf(query),
                                         textOf(language), result);
            });
        },
};

CMPIAssociationMIFT const associationTable = {
    .cleanup = cleanup<CMPIAssociationMI>,
    .associators =
        [](CMPIAssociationMI* mi, CMPIContext const* context, CMPIResult const* raw,
           CMPIObjectPath const* path, char const* assocClass, char const* resultClass, char const* role,
           char const* resultRole, char const** properties) {
            return guarded([&] {
                InstanceResult result(raw);
                providerOf(mi).associators(CmpiContext(context), objectOf(path), assocClass, resultClass,
                                           role, resultRole, properties, result);
            });
        },
    .associatorNames =
        [](CMPIAssociationMI* mi, CMPIContext const* context, CMPIResult const* raw,
           CMPIObjectPath const* path, char const* assocClass, char const* resultClass, char const* role,
           char const* resultRole) {
            return guarded([&] {
                ObjectPathResult result(raw);
                providerOf(mi).associatorNames(CmpiContext(context), objectOf(path), assocClass, resultClass,
                                               role, resultRole, result);
            });
        },
    .references =
        [](CMPIAssociationMI* mi, CMPIContext const* context, CMPIResult const* raw,
           CMPIObjectPath const* path, char const* resultClass, char const* role, char const** properties) {
            return guarded([&] {
                InstanceResult result(raw);
                providerOf(mi).references(CmpiContext(context), objectOf(path), resultClass, role, properties,
                                          result);
            });
        },
    .referenceNames =
        [](CMPIAssociationMI* mi, CMPIContext const* context, CMPIResult const* raw,
           CMPIObjectPath const* path, char const* resultClass, char const* role) {
            return guarded([&] {
                ObjectPathResult result(raw);
                providerOf(mi).referenceNames(CmpiContext(context), objectOf(path), resultClass, role,
                                              result);
            });
        },
};

CMPIMethodMIFT const methodTable = {
    .cleanup = cleanup<CMPIMethodMI>,
    .invokeMethod =
        [](CMPIMethodMI* mi, CMPIContext const* context, CMPIResult const* raw, CMPIObjectPath const* path,
           char const* method, CMPIArgs const* in, CMPIArgs* out) {
            return guarded([&] {
                MethodResult result(raw, out);
                providerOf(mi).invokeMethod(CmpiContext(context), objectOf(path), method, objectOf(in),
                                            result);
            });
        },
};

CMPIIndicationMIFT const indicationTable = {
    .cleanup = cleanup<CMPIIndicationMI>,
    .authorizeFilter =
        [](CMPIIndicationMI* mi, CMPIContext const* context, CMPISelectExp const* filter,
           char const* className, CMPIObjectPath const* path, char const* owner) {
            return guarded([&] {
                providerOf(mi).authorizeFilter(CmpiContext(context), filter, textOf(className),
                                               objectOf(path), textOf(owner));
            });
        },
    .mustPoll =
        [](CMPIIndicationMI* mi, CMPIContext const* context, CMPISelectExp const* filter,
           char const* className, CMPIObjectPath const* path) {
            return guarded([&] {
                providerOf(mi).mustPoll(CmpiContext(context), filter, textOf(className), objectOf(path));
            });
        },
    .activateFilter =
        [](CMPIIndicationMI* mi, CMPIContext const* context, CMPISelectExp const* filter,
           char const* className, CMPIObjectPath const* path, CMPIBoolean first) {
            return guarded([&] {
                providerOf(mi).activateFilter(CmpiContext(context), filter, textOf(className), objectOf(path),
                                              first != 0);
            });
        },
    .deActivateFilter =
        [](CMPIIndicationMI* mi, CMPIContext const* context, CMPISelectExp const* filter,
           char const* className, CMPIObjectPath const* path, CMPIBoolean last) {
            return guarded([&] {
                providerOf(mi).deactivateFilter(CmpiContext(context), filter, textOf(className),
                                                objectOf(path), last != 0);
            });
        },
    .enableIndications =
        [](CMPIIndicationMI* mi, CMPIContext const* context) {
            return guarded([&] { providerOf(mi).enableIndications(CmpiContext(context)); });
        },
    .disableIndications =
        [](CMPIIndicationMI* mi, CMPIContext const* context) {
            return guarded([&] { providerOf(mi).disableIndications(CmpiContext(context)); });
        },
};

}  // namespace

CmpiProvider::~CmpiProvider() = default;
CMPIBroker* CmpiProvider::getBroker() {
    return nullptr;
}
int CmpiProvider::unloadOK(CmpiContext const&) {
    return 0;
}
void CmpiProvider::cleanup(CmpiContext const&, bool) {}

CmpiInstanceProvider::CmpiInstanceProvider() : _mi{this, &instanceTable} {}
CmpiInstanceProvider::~CmpiInstanceProvider() = default;
void CmpiInstanceProvider::enumInstanceNames(CmpiContext const&, CmpiObjectPath const&,
                                             CmpiObjectPathResult&) {
    notSupported();
}
void CmpiInstanceProvider::enumInstances(CmpiContext const&, CmpiObjectPath const&, char const**,
                                         CmpiInstanceResult&) {
    notSupported();
}
void CmpiInstanceProvider::getInstance(CmpiContext const&, CmpiObjectPath const&, char const**,
                                       CmpiInstanceResult&) {
    notSupported();
}
void CmpiInstanceProvider::createInstance(CmpiContext const&, CmpiObjectPath const&, CmpiInstance const&,
                                          CmpiObjectPathResult&) {
    notSupported();
}
void CmpiInstanceProvider::modifyInstance(CmpiContext const&, CmpiObjectPath const&, CmpiInstance const&,
                                          char const**) {
    notSupported();
}
void CmpiInstanceProvider::deleteInstance(CmpiContext const&, CmpiObjectPath const&) {
    notSupported();
}
void CmpiInstanceProvider::execQuery(CmpiContext const&, CmpiObjectPath const&, std::string const&,
                                     std::string const&, CmpiObjectPathResult&) {
    notSupported();
}

CmpiMethodProvider::CmpiMethodProvider() : _mi{this, &methodTable} {}
CmpiMethodProvider::~CmpiMethodProvider() = default;
void CmpiMethodProvider::invokeMethod(CmpiContext const&, CmpiObjectPath const&, CmpiName const&,
                                      CmpiArgs const&, CmpiMethodResult&) {
    notSupported();
}

CmpiAssociationProvider::CmpiAssociationProvider() : _mi{this, &associationTable} {}
CmpiAssociationProvider::~CmpiAssociationProvider() = default;
void CmpiAssociationProvider::associators(CmpiContext const&, CmpiObjectPath const&, CmpiName const&,
                                          CmpiName const&, CmpiName const&, CmpiName const&, char const**,
                                          CmpiInstanceResult&) {
    notSupported();
}
void CmpiAssociationProvider::associatorNames(CmpiContext const&, CmpiObjectPath const&, CmpiName const&,
                                              CmpiName const&, CmpiName const&, CmpiName const&,
                                              CmpiObjectPathResult&) {
    notSupported();
}
void CmpiAssociationProvider::references(CmpiContext const&, CmpiObjectPath const&, CmpiName const&,
                                         CmpiName const&, char const**, CmpiInstanceResult&) {
    notSupported();
}
void CmpiAssociationProvider::referenceNames(CmpiContext const&, CmpiObjectPath const&, CmpiName const&,
                                             CmpiName const&, CmpiObjectPathResult&) {
    notSupported();
}

CmpiIndicationProvider::CmpiIndicationProvider() : _mi{this, &indicationTable} {}
CmpiIndicationProvider::~CmpiIndicationProvider() = default;
void CmpiIndicationProvider::authorizeFilter(CmpiContext const&, CMPISelectExp const*, std::string const&,
                                             CmpiObjectPath const&, std::string const&) {
    notSupported();
}
void CmpiIndicationProvider::mustPoll(CmpiContext const&, CMPISelectExp const*, std::string const&,
                                      CmpiObjectPath const&) {
    notSupported();
}
void CmpiIndicationProvider::activateFilter(CmpiContext const&, CMPISelectExp const*, std::string const&,
                                            CmpiObjectPath const&, bool) {
    notSupported();
}
void CmpiIndicationProvider::deactivateFilter(CmpiContext const&, CMPISelectExp const*, std::string const&,
                                              CmpiObjectPath const&, bool) {
    notSupported();
}
void CmpiIndicationProvider::enableIndications(CmpiContext const&) {
    notSupported();
}
void CmpiIndicationProvider::disableIndications(CmpiContext const&) {
    notSupported();
}

}  // namespace CmpiCpp
