#pragma once

#include <atomic>
#include <filesystem>
#include <memory>
#include <string>
#include <tuple>

#include "CmpiCpp/CmpiProvider.h"

namespace sim {

/// A provider as the object manager reaches it, through its four function tables: each is asked for when it
/// is first needed, and again as long as there is none.
class Provider {
  public:
    /// `plugin` is the library; it is loaded with the first request and stays.
    Provider(std::string name, std::filesystem::path plugin);
    Provider(std::string name, std::shared_ptr<CmpiCpp::CmpiProvider> object);

    std::string const& name() const { return _name; }

    /// The table of an interface (CMPIInstanceMI and so on); null when the provider lacks it.
    template <typename MI>
    MI* table(CMPIBroker const* broker, CMPIContext const* context);

    /// Ends the provider's work, if it was ever asked for anything.
    void cleanup(CMPIContext const* context);

  private:
    template <typename MI>
    MI* make(CMPIBroker const* broker, CMPIContext const* context);
    void* symbol(char const* function);

    std::string _name;
    std::filesystem::path _plugin;
    std::shared_ptr<CmpiCpp::CmpiProvider> _object;
    std::atomic<bool> _complained = false;
    std::tuple<std::atomic<CMPIInstanceMI*>, std::atomic<CMPIAssociationMI*>, std::atomic<CMPIMethodMI*>,
               std::atomic<CMPIIndicationMI*>>
        _tables{};
};

}  // namespace sim
