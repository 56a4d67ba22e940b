#pragma once

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <variant>

#include "CmpiCpp/CmpiProvider.h"
#include "Logger/Logger.h"
#include "ProviderFramework/provider/ProviderFactory.h"

namespace TRV {

/// The factory's provider. Throws 100 when there is none.
std::unique_ptr<CmpiCpp::CmpiProvider> makeProvider(ProviderFactory factory,
                                                    CmpiCpp::CmpiBroker const& broker, Logger& logger);

/// A link of a provider chain: it passes every operation on to the next link, unchanged but for what `around`
/// does with it.
class ForwardingProvider : public CmpiCpp::CmpiInstanceProvider,
                           public CmpiCpp::CmpiMethodProvider,
                           public CmpiCpp::CmpiAssociationProvider,
                           public CmpiCpp::CmpiIndicationProvider {
  public:
    CMPIBroker* getBroker() override = 0;
    int unloadOK(CmpiCpp::CmpiContext const&) override;
    void cleanup(CmpiCpp::CmpiContext const&, bool terminating) override;

    void enumInstanceNames(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&,
                           CmpiCpp::CmpiObjectPathResult&) override;
    void enumInstances(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&, char const** properties,
                       CmpiCpp::CmpiInstanceResult&) override;
    void getInstance(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&, char const** properties,
                     CmpiCpp::CmpiInstanceResult&) override;
    void createInstance(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&,
                        CmpiCpp::CmpiInstance const&, CmpiCpp::CmpiObjectPathResult&) override;
    void modifyInstance(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&,
                        CmpiCpp::CmpiInstance const&, char const** properties) override;
    void deleteInstance(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&) override;
    void execQuery(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&, std::string const& query,
                   std::string const& language, CmpiCpp::CmpiObjectPathResult&) override;

    void invokeMethod(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&,
                      CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                      CmpiCpp::CmpiMethodResult&) override;

    void associators(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&,
                     CmpiCpp::CmpiName const& assocClass, CmpiCpp::CmpiName const& resultClass,
                     CmpiCpp::CmpiName const& role, CmpiCpp::CmpiName const& resultRole,
                     char const** properties, CmpiCpp::CmpiInstanceResult&) override;
    void associatorNames(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&,
                         CmpiCpp::CmpiName const& assocClass, CmpiCpp::CmpiName const& resultClass,
                         CmpiCpp::CmpiName const& role, CmpiCpp::CmpiName const& resultRole,
                         CmpiCpp::CmpiObjectPathResult&) override;
    void references(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&,
                    CmpiCpp::CmpiName const& resultClass, CmpiCpp::CmpiName const& role,
                    char const** properties, CmpiCpp::CmpiInstanceResult&) override;
    void referenceNames(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&,
                        CmpiCpp::CmpiName const& resultClass, CmpiCpp::CmpiName const& role,
                        CmpiCpp::CmpiObjectPathResult&) override;

    void authorizeFilter(CmpiCpp::CmpiContext const&, CMPISelectExp const*, std::string const& className,
                         CmpiCpp::CmpiObjectPath const& classPath, std::string const& owner) override;
    void mustPoll(CmpiCpp::CmpiContext const&, CMPISelectExp const*, std::string const& className,
                  CmpiCpp::CmpiObjectPath const& classPath) override;
    void activateFilter(CmpiCpp::CmpiContext const&, CMPISelectExp const*, std::string const& className,
                        CmpiCpp::CmpiObjectPath const& classPath, bool firstActivation) override;
    void deactivateFilter(CmpiCpp::CmpiContext const&, CMPISelectExp const*, std::string const& className,
                          CmpiCpp::CmpiObjectPath const& classPath, bool lastActivation) override;
    void enableIndications(CmpiCpp::CmpiContext const&) override;
    void disableIndications(CmpiCpp::CmpiContext const&) override;

  protected:
    using Argument = std::variant<CmpiCpp::CmpiObjectPath const*, CmpiCpp::CmpiName const*,
                                  std::string const*, CmpiCpp::CmpiArgs const*, bool>;

    /// One call on its way to the next link.
    struct Call {
        char const* operation = "";
        /// How a log line shows the arguments, with a "%s" for each.
        char const* format = "";
        std::array<Argument, 5> arguments{};
        /// Where the next link delivers, at most one of them; `around` may put others in their place.
        CmpiCpp::CmpiInstanceResult* instances = nullptr;
        CmpiCpp::CmpiObjectPathResult* paths = nullptr;
        CmpiCpp::CmpiMethodResult* values = nullptr;
        /// What unloadOK answered.
        std::optional<int> unloadAnswer{};
    };

    /// The link that calls go to.
    virtual CmpiCpp::CmpiProvider* next() = 0;
    /// Has to run `forward`, once.
    virtual void around(Call& call, std::function<void()> const& forward);
};

}  // namespace TRV
