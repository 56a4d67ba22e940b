#pragma once

#include <cstdint>

/// Base of the data objects that resource adapters fill. They are values: a copy carries all that its source
/// holds.
///
/// Their getters return 0 with a known value, and 1 with what the type holds for none; callers don't read the
/// argument after 1.
class AbstractMRADataObject {
  public:
    virtual ~AbstractMRADataObject() = default;
    virtual void logData() = 0;

    /// Position in the adapter's list, from 1; 0 when the adapter doesn't number its objects.
    int32_t _index = 0;
};
