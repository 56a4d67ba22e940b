#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Logger/Logger.h"
#include "ProviderFramework/model/CmpiManagedInstanceCollection.h"
#include "ProviderFramework/model/InstanceWriter.h"
#include "ProviderFramework/util/DataStore.h"

namespace TRV {

/// Second base of a managed instance that an administrator can take out of its collection's status.
class Includable {
  public:
    bool isIncluded() const { return _included; }
    /// The member's bit in ROM.
    int getFilterIndex() const { return _filterIndex; }

  protected:
    /// `number` counts the members from 1.
    explicit Includable(int number) : _filterIndex(number - 1) {}
    virtual ~Includable();

  private:
    friend class IncludeFlags;

    int const _filterIndex;
    bool _included = true;
};

/// What a change needs of a membership, whatever its class.
class MembershipClass {
  public:
    /// Null when it is gone.
    virtual std::shared_ptr<Includable> member() const = 0;
    virtual Logger const& logger() const = 0;

  protected:
    virtual ~MembershipClass();
};

/// Gives an association with an `Includable` end that member's flag as its property Included:
///
///     using TRV_MPMemberOfCollection = Membership<Association<"TRV_MPMemberOfCollection", …>>;
template <typename Plain>
class Membership : public Plain, public MembershipClass {
  public:
    using Plain::Plain;

    std::shared_ptr<Includable> member() const override { return this->template end<Includable>(); }
    Logger const& logger() const override { return this->_logger; }

  private:
    void extras(PropertyWriter& property) override {
        auto const includable = member();
        property.boolean("Included", includable == nullptr || includable->isIncluded());
    }
};

/// What the include flags of a plug-in have of their own.
struct IncludeFlagsClass {
    /// The provider's name.
    char const* store;
    /// Log line before the store is opened.
    char const* opening;
    /// The classes through which clients change the flags.
    std::vector<char const*> memberships;

    /// The ROM variable: the name in its functions ("MP"), and the two functions.
    char const* filter;
    int (*getFilter)(std::vector<bool>*);
    int (*setFilter)(std::vector<bool> const&);

    /// Further log lines of a change, if any.
    struct Lines {
        char const* propertyList = nullptr;
        char const* noPropertyList = nullptr;
        char const* wrongType = nullptr;
        char const* changed = nullptr;
    } lines = {};
};

/// Keeps the flags of a plug-in's members over restarts, in its data store and in ROM. The store decides; the
/// ROM outlives a new installation and seeds the store then. Used under the provider's lock.
class IncludeFlags {
  public:
    IncludeFlags(Logger const& logger, IncludeFlagsClass flagsClass);

    /// Opens the store and reads the ROM, once, before any member comes. Throws DataStoreError.
    void open();
    /// Makes store and ROM agree on a new member.
    template <typename Member>
    void reconcile(Member& member) {
        reconcile(member, member.getPath().str());
    }
    /// Gives a member its flag: the stored one, else that in ROM, else true.
    template <typename Member>
    void load(Member& member) const {
        load(member, member.getPath().str());
    }

    /// Answers modifyInstance. Whether a flag has changed: the caller then rolls its collection up anew.
    /// Throws 7 for a class that is no membership, 6 for an unknown or hidden one, 4 for a request that
    /// doesn't set Included, and 1 when the store can't take the value; nothing has changed then.
    bool modify(CmpiManagedInstanceCollection const& instances, CmpiCpp::CmpiObjectPath const& path,
                CmpiCpp::CmpiInstance const& instance, char const** properties);

  private:
    void reconcile(Includable const& member, std::string const& key);
    void load(Includable& member, std::string const& key) const;
    bool change(MembershipClass const& membership, CmpiCpp::CmpiInstance const& instance,
                char const** properties);
    bool requestedValue(Logger const& logger, CmpiCpp::CmpiInstance const& instance,
                        char const** properties) const;
    /// Nothing when the ROM couldn't be read or has no bit for the member.
    std::optional<bool> romBit(Includable const& member) const;
    int writeRomBit(Includable const& member, bool included);

    Logger const _logger;
    IncludeFlagsClass const _class;
    std::unique_ptr<DataStore> _dataStore;
    /// Empty when the ROM couldn't be read.
    std::vector<bool> _includeFlags;
};

}  // namespace TRV
