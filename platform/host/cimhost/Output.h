#pragma once

#include <string>

#include "CmpiCpp/CmpiInstance.h"

// What an administrator reads. Each function returns whole lines.

/// "Name = value", with the values of an array in braces.
std::string valueLine(std::string const& name, CmpiCpp::CmpiData const& value);
/// The heading, and a line for each property below it.
std::string block(std::string const& heading, CmpiCpp::CmpiInstance const& instance);
/// The object's path and what people call it.
std::string summary(CmpiCpp::CmpiInstance const& instance);
