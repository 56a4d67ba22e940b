#pragma once

namespace TRV {

// Names that binaries of the suite use of each other.
inline constexpr char CLASS_COMPUTER_SYSTEM[] = "TRV_ComputerSystem";
inline constexpr char CLASS_FCHBA_COMPUTER_SYSTEM[] = "TRV_FCHBAComputerSystem";
inline constexpr char CLASS_PCI_DEVICE[] = "TRV_PCIDevice";
inline constexpr char CLASS_CHASSIS[] = "TRV_ComputerSystemChassis";
inline constexpr char METHOD_PERFORM_WORK[] = "PerformWork";
inline constexpr char DATA_STORE_FOLDER[] = "/etc/cim/";
inline constexpr char NAMESPACE[] = "root/qzt";
inline constexpr char SUITE_VERSION[] = "02.10.61";

}  // namespace TRV
