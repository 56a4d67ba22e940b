// The maker's adapters and storage arrays.
#pragma once

#include <cstdint>

/// From 3 for the maker's adapters, else 2.
uint8_t GetModelCode(uint32_t boardId);
/// Whether drives and boxes on such an adapter are named by their port.
bool HasPortNames(uint8_t modelCode);
/// Writes two characters and the terminator.
void GetPortId(uint8_t modelCode, uint32_t phy, char* text);
int IsInternalPort(uint8_t modelCode, uint32_t phy);

/// 1 for the product identification of a storage array.
int CheckTBMSupported(char const* product);
