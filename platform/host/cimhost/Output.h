#pragma once

#include <cstdint>
#include <string>

#include "CmpiCpp/CmpiInstance.h"

// What an administrator reads.

/// Writes to standard output at once.
void show(std::string const& text);

/// The text with blanks behind it: up to the width, and one at least.
std::string padded(std::string text, size_t width);
/// What stands before an event, TICK_WIDTH characters long in the first hours.
std::string atTick(uint64_t tick);
inline constexpr size_t TICK_WIDTH = 11;

// These return whole lines.

/// "Name = value", with the values of an array in braces.
std::string valueLine(std::string const& name, CmpiCpp::CmpiData const& value);
/// The heading, and a line for each property below it.
std::string block(std::string const& heading, CmpiCpp::CmpiInstance const& instance);
/// The object's path and what people call it.
std::string summary(CmpiCpp::CmpiInstance const& instance);
/// Severity, class, event, trap, description and, where the alert tells it, the part's location.
std::string alertLine(CmpiCpp::CmpiInstance const& alert);
