// A plug-in that is built under two names, so that calls can go to and fro between two of them.

#include <mutex>

#include "CmpiCpp/CmpiMBService.h"
#include "CmpiCpp/CmpiProvider.h"

namespace {

using namespace CmpiCpp;

class Relay : public CmpiInstanceProvider, public CmpiAssociationProvider, public CmpiMethodProvider {
  public:
    Relay(CMPIBroker const* broker, std::string name) : _broker(broker), _name(std::move(name)) {}

    void enumInstances(CmpiContext const&, CmpiObjectPath const& path, char const**,
                       CmpiInstanceResult& result) override {
        if (path.getClassName() == "TRV_BrokenFan")
            throw 42;
        result.deliver(instanceOf(path.getClassName().str()));
    }

    void associators(CmpiContext const&, CmpiObjectPath const&, CmpiName const&, CmpiName const&,
                     CmpiName const&, CmpiName const&, char const**, CmpiInstanceResult& result) override {
        result.deliver(instanceOf("TRV_Neighbour"));
    }

    /// "Pass" throws the ball to the other plug-in as often as "Times" says, and returns how often it flew.
    void invokeMethod(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const&,
                      CmpiArgs const& in, CmpiMethodResult& result) override {
        auto const times = in.getArg("Times").as<uint32_t>();
        if (times == 0)
            return result.deliver(uint32_t{0});
        auto next = path;
        next.setClassName(_name == "TRVNorth" ? "TRV_SouthFan" : "TRV_NorthFan");
        auto arguments = makeCmpiArgs(_broker);
        arguments.addArg("Times", times - 1);
        auto out = makeCmpiArgs(_broker);
        auto const flown = CmpiMBService(_broker).invokeMethod(context, next, "Pass", arguments, out);
        result.deliver("Catcher", _name);
        result.deliver(flown.as<uint32_t>() + 1);
    }

  private:
    CmpiInstance instanceOf(std::string const& className) const {
        auto path = makeCmpiObjectPath(_broker, "root/qzt", className);
        path.addKey("Name", _name);
        return makeCmpiInstance(_broker, path);
    }

    CmpiBroker const _broker;
    std::string const _name;
};

Relay& relay(CMPIBroker const* broker, char const* name) {
    static Relay instance(broker, name);
    return instance;
}

}  // namespace

extern "C" {

CMPIInstanceMI* _Generic_Create_InstanceMI(CMPIBroker const* broker, CMPIContext const*, char const* name,
                                           CMPIStatus*) {
    return relay(broker, name).getInstanceMI();
}

CMPIAssociationMI* _Generic_Create_AssociationMI(CMPIBroker const* broker, CMPIContext const*,
                                                 char const* name, CMPIStatus*) {
    return relay(broker, name).getAssociationMI();
}

/// The first request comes too early for this plug-in.
CMPIMethodMI* _Generic_Create_MethodMI(CMPIBroker const* broker, CMPIContext const*, char const* name,
                                       CMPIStatus*) {
    static std::once_flag early;
    bool isEarly = false;
    std::call_once(early, [&] { isEarly = true; });
    return isEarly ? nullptr : relay(broker, name).getMethodMI();
}
}
