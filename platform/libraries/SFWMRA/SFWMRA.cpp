#include "SFWMRA/SFWMRA.h"

#include "Machine/Machine.h"

int SFWMRA::getFirstData(SFWMRADataObject* data) {
    return _images.first(data->_image);
}

int SFWMRA::getNextData(SFWMRADataObject* data) {
    return _images.next(data->_image);
}

SFWMRA* sfwMRAFactory(Logger&) {
    return sim::Machine::current() ? new SFWMRA : nullptr;
}
