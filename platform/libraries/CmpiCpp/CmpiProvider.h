#pragma once

#include <atomic>
#include <cstdint>
#include <string>

#include "CmpiCpp/CmpiArgs.h"
#include "CmpiCpp/CmpiBroker.h"
#include "CmpiCpp/CmpiInstance.h"
#include "CmpiCpp/CmpiResult.h"

namespace CmpiCpp {

/// What all provider interfaces share. A provider derives from the interfaces that it serves; an operation
/// that it doesn't override fails with 7 (not supported).
class CmpiProvider {
  public:
    CmpiProvider() = default;
    CmpiProvider(CmpiProvider const&) = delete;
    CmpiProvider& operator=(CmpiProvider const&) = delete;
    virtual ~CmpiProvider();

    virtual CMPIBroker* getBroker();
    /// 0 ok to unload, 1 not now, 2 never.
    virtual int unloadOK(CmpiContext const&);
    virtual void cleanup(CmpiContext const&, bool terminating);

    /// Counts the hand-outs. The count is only ever read for diagnosis: who holds the provider deletes it.
    void incRefcount() { ++_refcount; }

  private:
    std::atomic<uint32_t> _refcount{0};
};

class CmpiInstanceProvider : public virtual CmpiProvider {
  public:
    CmpiInstanceProvider();
    ~CmpiInstanceProvider() override;

    virtual void enumInstanceNames(CmpiContext const&, CmpiObjectPath const&, CmpiObjectPathResult&);
    virtual void enumInstances(CmpiContext const&, CmpiObjectPath const&, char const** properties,
                               CmpiInstanceResult&);
    virtual void getInstance(CmpiContext const&, CmpiObjectPath const&, char const** properties,
                             CmpiInstanceResult&);
    virtual void createInstance(CmpiContext const&, CmpiObjectPath const&, CmpiInstance const&,
                                CmpiObjectPathResult&);
    virtual void modifyInstance(CmpiContext const&, CmpiObjectPath const&, CmpiInstance const&,
                                char const** properties);
    virtual void deleteInstance(CmpiContext const&, CmpiObjectPath const&);
    virtual void execQuery(CmpiContext const&, CmpiObjectPath const&, std::string const& query,
                           std::string const& language, CmpiObjectPathResult&);

    CMPIInstanceMI* getInstanceMI() { return &_mi; }

  private:
    CMPIInstanceMI _mi;
};

class CmpiMethodProvider : public virtual CmpiProvider {
  public:
    CmpiMethodProvider();
    ~CmpiMethodProvider() override;

    virtual void invokeMethod(CmpiContext const&, CmpiObjectPath const&, CmpiName const& method,
                              CmpiArgs const& in, CmpiMethodResult&);

    CMPIMethodMI* getMethodMI() { return &_mi; }

  private:
    CMPIMethodMI _mi;
};

class CmpiAssociationProvider : public virtual CmpiProvider {
  public:
    CmpiAssociationProvider();
    ~CmpiAssociationProvider() override;

    virtual void associators(CmpiContext const&, CmpiObjectPath const&, CmpiName const& assocClass,
                             CmpiName const& resultClass, CmpiName const& role, CmpiName const& resultRole,
                             char const** properties, CmpiInstanceResult&);
    virtual void associatorNames(CmpiContext const&, CmpiObjectPath const&, CmpiName const& assocClass,
                                 CmpiName const& resultClass, CmpiName const& role,
                                 CmpiName const& resultRole, CmpiObjectPathResult&);
    virtual void references(CmpiContext const&, CmpiObjectPath const&, CmpiName const& resultClass,
                            CmpiName const& role, char const** properties, CmpiInstanceResult&);
    virtual void referenceNames(CmpiContext const&, CmpiObjectPath const&, CmpiName const& resultClass,
                                CmpiName const& role, CmpiObjectPathResult&);

    CMPIAssociationMI* getAssociationMI() { return &_mi; }

  private:
    CMPIAssociationMI _mi;
};

class CmpiIndicationProvider : public virtual CmpiProvider {
  public:
    CmpiIndicationProvider();
    ~CmpiIndicationProvider() override;

    virtual void authorizeFilter(CmpiContext const&, CMPISelectExp const*, std::string const& className,
                                 CmpiObjectPath const& classPath, std::string const& owner);
    virtual void mustPoll(CmpiContext const&, CMPISelectExp const*, std::string const& className,
                          CmpiObjectPath const& classPath);
    virtual void activateFilter(CmpiContext const&, CMPISelectExp const*, std::string const& className,
                                CmpiObjectPath const& classPath, bool firstActivation);
    virtual void deactivateFilter(CmpiContext const&, CMPISelectExp const*, std::string const& className,
                                  CmpiObjectPath const& classPath, bool lastActivation);
    virtual void enableIndications(CmpiContext const&);
    virtual void disableIndications(CmpiContext const&);

    CMPIIndicationMI* getIndicationMI() { return &_mi; }

  private:
    CMPIIndicationMI _mi;
};

}  // namespace CmpiCpp
