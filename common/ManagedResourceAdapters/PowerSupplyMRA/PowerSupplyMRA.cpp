#include "ManagedResourceAdapters/PowerSupplyMRA/PowerSupplyMRA.h"

#include <utility>

#include "Announced.h"
#include "ManagedResourceAdapters/DataList.h"
#include "ManagedResourceAdapters/PowerSupplyMRA/Discovery.h"

namespace {

/// What the three adapters over the BMC share.
template <typename DataObject>
class BrivoAdapter : public PowerMRA<DataObject> {
  public:
    BrivoAdapter(Logger const& logger, char const* name) : _log(announced(logger, name)) {
        ps_discover(_log);
    }
    ~BrivoAdapter() override { ps_release(); }
    BrivoAdapter(BrivoAdapter const&) = delete;
    BrivoAdapter& operator=(BrivoAdapter const&) = delete;

    int getFirstData(bool, DataObject* object) final {
        _log.info("getFirstData()");
        return object != nullptr ? first(*object) : refuse();
    }
    int getNextData(bool, DataObject* object) final {
        _log.info("getNextData()");
        return object != nullptr ? next(*object) : refuse();
    }
    int commitSet(DataObject* object) final { return object != nullptr ? MRA_FILLED : refuse(); }

  private:
    virtual int first(DataObject& object) = 0;
    virtual int next(DataObject& object) = 0;

    int refuse() const {
        _log.error("Passed in object is not expected type");
        return MRA_WRONG_OBJECT;
    }

    Logger _log;
};

template <typename DataObject, typename Record, std::vector<Record> PowerRecords::*list>
class ListAdapter final : public BrivoAdapter<DataObject> {
  public:
    using BrivoAdapter<DataObject>::BrivoAdapter;

  private:
    int first(DataObject& object) override {
        _list.rewind();
        return next(object);
    }
    int next(DataObject& object) override {
        // Not before a walk begins: a later adapter may have opened the connection that this one couldn't.
        if (_list.position() == 0) {
            _list.records = ps_records().*list;
        }
        int const result = _list.next(object.record());
        if (result == MRA_FILLED) {
            object._index = _list.position();
        }
        return result;
    }

    DataList<Record> _list;
};

using PowerSupplyMRABrivo = ListAdapter<PowerSupplyMRADataObject, powerSupplyData, &PowerRecords::supplies>;
using PowerSupplyRedundancyMRABrivo =
    ListAdapter<PowerSupplyMRARedundancyDataObject, powerSupplyRedundancyData, &PowerRecords::groups>;

class PowerSupplySubsystemMRABrivo final : public BrivoAdapter<PowerSupplyMRASubsystemDataObject> {
  public:
    using BrivoAdapter::BrivoAdapter;

  private:
    int first(PowerSupplyMRASubsystemDataObject& object) override {
        object.record() = ps_records().subsystem;
        object._index = 0;
        return MRA_FILLED;
    }
    int next(PowerSupplyMRASubsystemDataObject&) override { return MRA_END_OF_DATA; }
};

}  // namespace

PowerSupplyMRA* powerSupplyMRAFactory(Logger& logger) {
    return new PowerSupplyMRABrivo(logger, "PowerSupplyMRA");
}

PowerSupplySubsystemMRA* powerSupplySubsystemMRAFactory(Logger& logger) {
    return new PowerSupplySubsystemMRABrivo(logger, "PowerSupplySubsystemMRA");
}

PowerSupplyRedundancyMRA* powerSupplyRedundancyMRAFactory(Logger& logger) {
    return new PowerSupplyRedundancyMRABrivo(logger, "PowerSupplyRedundancyMRA");
}
