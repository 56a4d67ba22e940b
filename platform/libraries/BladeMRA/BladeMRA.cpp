#include "BladeMRA/BladeMRA.h"

#include "Machine/Machine.h"

bool BladeMRADataObject::isBlade() const {
    bool blade = false;
    return _blade.get("isBlade", blade) == 0 && blade;
}

BladeMRA::~BladeMRA() = default;

int BladeMRA::getFirstData(BladeMRADataObject* data) {
    data->_blade = sim::Record("/blade");
    return data->_blade.empty() ? 1 : 0;
}

BladeMRA* BladeMRAFactory(Logger&) {
    return sim::Machine::current() ? new BladeMRA : nullptr;
}
