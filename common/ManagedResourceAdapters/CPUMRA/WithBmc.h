#pragma once

#include "ManagedResourceAdapters/SharedBmc.h"

/// Gives `work` a connection of its own, for the ROM's variables and the log. False when there is none to be
/// had.
template <typename Work>
bool withBmc(Work const& work) {
    SharedBmc own(SharedBmc::VARIABLES_AND_LOG);
    SharedBmc::Reference const reference(own);
    SharedBmc::Use const bmc(own);
    if (bmc.get() == nullptr) {
        return false;
    }
    work(*bmc.get());
    return true;
}
