#pragma once

#include <string>
#include <string_view>

#include "Brivo/physloc.h"
#include "Logger/Logger.h"
#include "ProviderFramework/model/CmpiManagedInstance.h"
#include "ProviderFramework/model/InstanceWriter.h"
#include "ProviderFramework/util/Names.h"

namespace TRV {

class WantedPath;

/// What the log lines of a class have of their own.
enum class LogStyle {
    Usual,
    CxtorFirst,  // "cxtor()" comes before the class name is appended to the log source
    Calls,       // the calls of getPath, getInstance and getAssociatedPath are logged as well
    Gets,        // those of getPath and getInstance only
    Silent,      // no lines
    NameTwice    // the log source ends with the class name twice, and there is no "dxtor()"
};

/// What all classes have in common that a provider publishes. A class says its name, its keys and its
/// properties; its path and its instance follow from them.
class ManagedClass {
  public:
    std::string_view className() const { return _className; }
    std::string const& nameSpace() const { return _nameSpace; }

    bool hasPath(WantedPath const& wanted);
    /// Whether there is something to report: an association that has lost an end isn't.
    virtual bool isWhole() const { return true; }

  protected:
    /// `className` must live for ever.
    ManagedClass(Logger const& logger, char const* className, LogStyle style = LogStyle::Usual,
                 char const* nameSpace = NAMESPACE);
    virtual ~ManagedClass();

    virtual void keys(KeyWriter& key) = 0;
    virtual void properties(PropertyWriter& property) = 0;

    CmpiCpp::CmpiObjectPath makePath();
    CmpiCpp::CmpiInstance makeInstance();
    LogStyle logStyle() const { return _style; }
    /// The text that tells an object of the class from all others: a DeviceID, a Tag.
    std::string uniqueId(physloc_t const& location, int number) const;

    Logger _logger;

  private:
    void logCall(char const* call) const;

    std::string_view const _className;
    std::string const _nameSpace;
    LogStyle const _style;
};

/// Whether the instance has the path; instances of managed classes needn't build theirs.
bool hasPath(CmpiManagedInstance& instance, WantedPath const& wanted);

/// Makes a managed instance, or one of the kinds of association, of a class.
template <typename Kind, typename Class>
class Managed : public Kind, public Class {
  public:
    CmpiCpp::CmpiObjectPath getPath() final { return Class::makePath(); }
    CmpiCpp::CmpiInstance getInstance() final { return Class::makeInstance(); }
    CmpiCpp::CmpiName getClassName() final { return std::string(Class::className()); }

  protected:
    using Class::Class;
};

/// Base of every class that isn't an association:
///
///     class TRV_FanSlot : public ManagedInstance {
///       public:
///         TRV_FanSlot(Logger const& logger, int number)
///             : ManagedInstance(logger, "TRV_FanSlot"), _number(number) {}
///
///       private:
///         void keys(KeyWriter& key) override {
///             key.creationClass().text("Tag", std::to_string(_number));
///         }
///         void properties(PropertyWriter& property) override {
///             property.keys().uint16("Number", _number).health({2, "Slot is fine", 5, "OK"});
///         }
///         int const _number;
///     };
using ManagedInstance = Managed<CmpiManagedInstance, ManagedClass>;

}  // namespace TRV
