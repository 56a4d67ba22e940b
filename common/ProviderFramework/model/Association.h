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

/// What all associations have in common: their keys and first properties are their ends under the names of
/// their roles.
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
    using Managed::Managed;
};

/// An association with more than two ends.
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
    static void write(PropertyWriter&) {}
};

// Log lines that differ from the usual, as LogStyle says.
struct CxtorFirst : AssociationOption {};
struct LogsCalls : AssociationOption {};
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

/// A class of associations: its name, the roles in the order of its keys, and options. The constructor takes
/// the ends in the order of the roles.
///
///     using TRV_FanInSlot = Association<"TRV_FanInSlot", "Dependent", "Antecedent">;
///
/// A class whose further properties depend on its ends derives from it and overrides `extras`.
template <Literal Class, Literal First, Literal Second, std::derived_from<AssociationOption>... Options>
class Association : public ManagedAssociation {
  public:
    Association(Logger const& logger, AssociationEnd const& one, AssociationEnd const& other)
        : ManagedAssociation(logger, Class.text, {{First.text, one}, {Second.text, other}}, STYLE) {}

  protected:
    void extras([[maybe_unused]] PropertyWriter& property) override { (Options::write(property), ...); }

  private:
    template <typename Option>
    static constexpr bool HAS = (std::is_same_v<Option, Options> || ...);
    static constexpr LogStyle STYLE = HAS<CxtorFirst>  ? LogStyle::CxtorFirst
                                      : HAS<LogsCalls> ? LogStyle::Calls
                                                       : LogStyle::Usual;
};

}  // namespace TRV
