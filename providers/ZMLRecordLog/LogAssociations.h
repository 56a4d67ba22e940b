#pragma once

#include "LogClasses.h"
#include "ProviderFramework/model/Association.h"

namespace TRV {

using TRV_ZMLUseOfLog = Association<"TRV_ZMLUseOfLog", "Antecedent", TRV_ZMLRecordLog, "Dependent",
                                    ComputerSystemEnd, Logs<LogStyle::Silent>>;
using TRV_ZMLLogManagesRecord = Association<"TRV_ZMLLogManagesRecord", "Log", TRV_ZMLRecordLog, "Record",
                                            TRV_ZMLLogEntry, Logs<LogStyle::NameTwice>>;

}  // namespace TRV
