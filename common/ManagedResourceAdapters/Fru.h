#pragma once

#include <cstdint>
#include <string>

#include "Brivo/brivo.h"
#include "ManagedResourceAdapters/Texts.h"

/// The inventory of a record or of an entity, for the life of a scope.
struct Fru : BMC_FRU {
    Fru(BMC_t& bmc, BMC_SDR const& record) : Fru(bmc, &record) {}
    Fru(BMC_t& bmc, BMC_entity const& entity)
        : Fru(bmc, BMC_FRU_match(&bmc, entity.id, entity.instance, 16, 0)) {}
    ~Fru() { BMC_FRU_free(this); }
    Fru(Fru const&) = delete;
    Fru& operator=(Fru const&) = delete;

    /// Empty when the field is absent.
    static std::string text(BMC_FRU_text const& field) {
        constexpr uint8_t LENGTH_BITS = 0x3F;
        return field.text != nullptr ? boundedText(field.text, field.typeLength & LENGTH_BITS) : "";
    }
    uint64_t megabytes() const { return memoryBytes >> 20; }

    int const result;

  private:
    Fru(BMC_t& bmc, BMC_SDR const* device) : BMC_FRU{}, result(BMC_FRU_read(&bmc, device, 255, this)) {}
};
