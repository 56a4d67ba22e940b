#pragma once

#include <algorithm>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <type_traits>
#include <vector>

#include "ProviderFramework/model/AssociationEnd.h"
#include "ProviderFramework/model/ManagedInstance.h"

namespace TRV {

/// What all associations have in common: their keys and, as a rule, first properties are their ends under the
/// names of their roles.
class AssociationClass : public ManagedClass {
  public:
    struct Role {
        char const* name;
        AssociationEnd end;
    };

    bool refersTo(CmpiManagedInstance& instance) const;
    /// The ends that are left when one is taken away; none when the source is no end.
    std::vector<AssociationEnd> othersThan(AssociationSource const& source) const;
    bool isWhole() const override;

  protected:
    AssociationClass(Logger const& logger, char const* className, std::vector<Role> roles,
                     LogStyle style = LogStyle::Usual);

    /// Adds what the association says beside its ends.
    virtual void extras(PropertyWriter&) {}
    /// Whether that stands in front of the ends.
    virtual bool extrasComeFirst() const { return false; }
    /// The end of this type, for extras that depend on it; null when it is gone.
    template <typename Instance>
    std::shared_ptr<Instance> end() const {
        for (Role const& role : _roles) {
            if (auto const instance = std::dynamic_pointer_cast<Instance>(role.end.instance())) {
                return instance;
            }
        }
        return nullptr;
    }

    std::vector<CmpiCpp::CmpiObjectPath> pathsOfOthersThan(CmpiCpp::CmpiObjectPath const& oneEnd) const;

  private:
    void keys(KeyWriter& key) final;
    void properties(PropertyWriter& property) final;
    template <typename IsOne>
    std::vector<AssociationEnd> without(IsOne const& isOne) const;

    std::vector<Role> const _roles;
};

class ManagedAssociation : public Managed<CmpiManagedInstanceAssociation, AssociationClass> {
  public:
    CmpiCpp::CmpiObjectPath getAssociatedPath(CmpiCpp::CmpiObjectPath const& oneEnd) final;

  protected:
    ManagedAssociation(Logger const& logger, char const* className, LogStyle style, char const* firstRole,
                       AssociationEnd const& first, char const* secondRole, AssociationEnd const& second);
    ~ManagedAssociation() override;
};

/// An association with more than two ends. Its constructor takes them as `End<Class>`.
class ManagedMultiAssociation : public Managed<CmpiManagedInstanceMultiAssociation, AssociationClass> {
  public:
    std::vector<CmpiCpp::CmpiObjectPath> getAssociatedPaths(CmpiCpp::CmpiObjectPath const& oneEnd) final;

  protected:
    using Managed::Managed;
};

/// A text as a template argument.
template <std::size_t Size>
struct Literal {
    consteval Literal(char const (&text)[Size]) { std::copy_n(text, Size, this->text); }
    char text[Size];
};

/// What may follow the roles of an association.
struct AssociationOption {
    static constexpr LogStyle STYLE = LogStyle::Usual;
    static void write(PropertyWriter&) {}
};

// Log lines that differ from the usual, as LogStyle says.
template <LogStyle Style>
struct Logs : AssociationOption {
    static constexpr LogStyle STYLE = Style;
};
using CxtorFirst = Logs<LogStyle::CxtorFirst>;
using LogsCalls = Logs<LogStyle::Calls>;
// The further properties stand in front of the references.
struct ExtrasFirst : AssociationOption {};
// Properties that all associations of the class have with the same value.
template <Literal Name, uint16_t Value>
struct Uint16 : AssociationOption {
    static void write(PropertyWriter& property) { property.uint16(Name.text, Value); }
};
template <Literal Name, uint16_t... Values>
struct Uint16s : AssociationOption {
    static void write(PropertyWriter& property) { property.uint16s(Name.text, {Values...}); }
};
template <Literal Name, bool Value>
struct Boolean : AssociationOption {
    static void write(PropertyWriter& property) { property.boolean(Name.text, Value); }
};

/// A class of associations: its name, each role with the class of its end in the order of the keys, and
/// options.
///
///     using TRV_FanInSlot = Association<"TRV_FanInSlot", "Dependent", TRV_FanModule, "Antecedent",
///     TRV_FanSlot>;
///
/// The constructor takes the ends in the same order. A base class stands for all that derive from it; for
/// instances of other plug-ins there are `ComputerSystemEnd`, `ChassisEnd` and `PCIDeviceEnd`. A class whose
/// further properties depend on its ends derives from it and overrides `extras`.
template <Literal Class, Literal FirstRole, typename First, Literal SecondRole, typename Second,
          std::derived_from<AssociationOption>... Options>
class Association : public ManagedAssociation {
  public:
    Association(Logger const& logger, End<First> const& first, End<Second> const& second)
        : ManagedAssociation(logger, Class.text, STYLE, FirstRole.text, first, SecondRole.text, second) {}

  protected:
    void extras([[maybe_unused]] PropertyWriter& property) override { (Options::write(property), ...); }

  private:
    bool extrasComeFirst() const final { return HAS<ExtrasFirst>; }

    template <typename Option>
    static constexpr bool HAS = (std::is_same_v<Option, Options> || ...);
    static constexpr LogStyle STYLE = std::max({LogStyle::Usual, Options::STYLE...});
};

}  // namespace TRV
