#pragma once

#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "Machine/Machine.h"
#include "ManagedResourceAdapters/SasHbaMRA/SasHbaMRA.h"

using nlohmann::json;

/// Codes and packed fields as plain numbers.
template <typename... Field>
std::vector<int64_t> numbers(Field... fields) {
    return {static_cast<int64_t>(fields)...};
}

template <typename Record>
size_t countOf(Record* head) {
    return head ? 1 + countOf(head->next) : 0;
}

/// The sample server's adapter after its first update.
class SampleAdapter : public testing::Test {
  protected:
    /// The drives' numbers: the expander took 4.
    enum Drive : uint32_t { first = 1, second, spare, archive = 5, flash, added };

    void SetUp() override { start(); }
    void TearDown() override {
        FreeSasList(&root);
        sim::Machine::unload();
    }

    /// Anew, with these changes made before the first update.
    void start(json const& changes = json::object(), uint32_t options = 0) {
        FreeSasList(&root);
        root = {};
        root.options = options;
        root.resolveLocations = 1;
        machine = sim::Machine::load(SUITE_MACHINES "/sample");
        set(changes);
        ASSERT_EQ(CreateSasLists(&root), 0);
        hba = root.hbaList;
        ASSERT_TRUE(hba);
        update();
    }

    /// Changes parts of the adapter's description, named by their path.
    void set(json const& changes) {
        for (auto const& [path, value] : changes.items()) {
            machine->set("/sasAdapters/0/" + path, value);
        }
    }
    void update(json const& changes = json::object()) {
        set(changes);
        EXPECT_EQ(UpdateSasData(&root), 0);
    }

    SasPhyDrvRecord const& drive(uint32_t number) const {
        return listed(FindPhyDrv(hba->phyDrvList, number));
    }
    SasLogDrvRecord const& volume(uint8_t number = 1) const {
        return listed(FindLogDrv(hba->logDrvList, number));
    }
    SasBoxRecord const& box() const { return listed(hba->boxList); }
    int overall() const { return static_cast<int>(hba->overallCondition); }
    /// Of all drives, in the order of their numbers.
    std::vector<int> statuses() const {
        std::vector<int> all;
        for (SasPhyDrvRecord const* each : SasList(hba->phyDrvList)) {
            all.push_back(static_cast<int>(each->status));
        }
        return all;
    }

    std::shared_ptr<sim::Machine> machine;
    SasListRoot root{};
    SasHbaRecord* hba = nullptr;

  private:
    template <typename Record>
    static Record const& listed(Record const* record) {
        return record ? *record : throw std::runtime_error("The record isn't listed");
    }
};
