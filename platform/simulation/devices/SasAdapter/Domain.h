// The driver "sasAdapter": SAS adapters with all behind them, made from the description's part "sasAdapters".
//
//   "devices": { "/dev/mptctl_sas": { "driver": "sasAdapter", "control": 0 },
//                "/dev/sg0": { "driver": "sasAdapter", "adapter": 0, "target": 0 } },
//   "sasAdapters": [ { "control": 0, "number": 0, "host": 4, "subsystemId": "5a01", "status": 1,
//       "drives": { "a": { "phy": 0, "sasAddress": "5007ED9000D00011", "blocks": 286749488 }, … },
//       "raidSets": { "0": { "raid": "1", "members": ["a", "b"], "spares": ["c"], "target": 0 } },
//       "tapes": { … }, "expanders": { … }, "enclosures": { … } } ]
//
// An adapter answers at the control node with its "control", under its "number". Drives, tapes, expanders and
// enclosures stand there by name. Each hangs on "width" phys from its "phy", of the adapter or of its
// "expander"; on an expander, an enclosure's phy is virtual. One that is "pulled" is out of reach with all
// behind it, though RAID sets still list it. What has a "target" has the SCSI generic node with the same.
//
// A drive lies in the "bay" of its "enclosure". It may be "sata", "solidState" (with "powerOnHours",
// "enduranceUsed", "endOfLife"), or show "predictiveFailure"; to its RAID set it may be "failed", "degraded"
// or "rebuilding". A set follows its members, unless it has a "status". An enclosure's "powerSupplies",
// "fans" and "temperatures" are lists of SES status codes; with "carriers" it tells each drive's
// "slotStatus". For drives on the adapter's own phys, its "carrier" is the authentication code.
//
// "answers" of an adapter, a RAID set or a device change what single requests answer (names: see the tables
// of requests). Those of the adapter hold for all behind it. In what is passed on to a device, "status" is
// the SCSI status or the SMP result, and "bytes" count from the start of the device's reply:
//   "answers": { "phyInfo": { "errno": 5 }, "raidInfo": { "returnCode": 3 }, "inquiry": { "status": 2 },
//                "discover": { "connection": 1 }, "sesStatus": { "bytes": { "8": [2] } } }
#pragma once

#include <cstdint>
#include <nlohmann/json.hpp>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "ManagedResourceAdapters/SasHbaMRA/Csmi.h"

namespace sim::sas {

using nlohmann::json;
using Bytes = std::vector<uint8_t>;

SasAddress addressOf(json const& element);

/// Something that an adapter reaches.
struct Target {
    enum Kind { Drive, Tape, Expander, Enclosure };

    Kind kind;
    std::string name;
    json const& description;

    bool isSata() const { return description.value("sata", false); }
    /// As it tells itself to the phy that it hangs on.
    CsmiIdentify identify() const;
};

/// An adapter and all that it reaches at the moment.
struct Domain {
    json const& adapter;
    std::vector<Target> targets;

    explicit Domain(json const& adapter);

    /// Null when there is none. The expander's name is empty for the adapter's own phys.
    Target const* onPhy(std::string const& expander, unsigned phy) const;
    Target const* at(SasAddress const&) const;
    Target const* named(Target::Kind, std::string const& name) const;
};

enum class Protocol { Ssp, Stp, Smp };

struct Answer {
    /// The request's name in "answers".
    char const* name = "";
    /// Nothing when the target refuses.
    std::optional<Bytes> reply;
};

/// The request is a CDB, a FIS or an SMP frame. Without a target, the answer has no more than its name.
Answer answer(Domain const&, Target const*, Protocol, std::span<uint8_t const> request);

}  // namespace sim::sas
