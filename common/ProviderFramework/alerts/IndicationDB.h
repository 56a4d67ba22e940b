/*
 * Holds the alert definitions of one indication class in memory and copies one out on request.
 * IndicationDB fills its list of IndDBRec while it is constructed, and getRecord then assigns the
 * matching record to one that the caller owns. The caller reads it through getters that return
 * copies, so its values do not depend on the lifetime of the database.
 */
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Logger/Logger.h"

namespace TRV {

/// The definition of one alert.
class IndDBRec {
  public:
    // Lets a caller create the record that getRecord later fills.
    IndDBRec() = default;
    IndDBRec(std::string const& className, int id, std::string const& providerName,
             std::string const& eventID, int perceivedSeverity, std::string const& description,
             std::string const& summary, unsigned int eventCategory, unsigned int eventSubCategory,
             std::string const& otherEventCategory, unsigned short alertType,
             std::string const& reservedText1, std::string const& reservedText2, unsigned short probableCause,
             std::string const& probableCauseDescription, std::string const& recommendedActions);

    std::string getProviderName() const { return _providerName; }
    std::string getEventID() const { return _eventID; }
    int32_t getPerceivedSeverity() const { return _perceivedSeverity; }
    std::string getDescription() const { return _description; }
    std::string getSummary() const { return _summary; }
    uint32_t getEventCategory() const { return _eventCategory; }
    std::string getOtherEventCategory() const { return _otherEventCategory; }
    uint16_t getAlertType() const { return _alertType; }
    uint16_t getProbableCause() const { return _probableCause; }
    std::string getProbableCauseDescription() const { return _probableCauseDescription; }
    std::string getRecommendedActions() const { return _recommendedActions; }

    // Compares all fields, including those without a getter, such as the id and the reserved
    // texts.
    friend bool operator==(IndDBRec const&, IndDBRec const&) = default;

  private:
    // getRecord compares _id directly, which has no getter.
    friend class IndicationDB;

    std::string _className = "NONE";
    int32_t _id = 0;
    std::string _providerName;
    std::string _eventID;
    int32_t _perceivedSeverity = 0;
    std::string _description;
    std::string _summary;
    uint32_t _eventCategory = 0;
    // Without a getter; the sender uses the subcategory of the alert.
    uint32_t _eventSubCategory = 0;
    std::string _otherEventCategory;
    uint16_t _alertType = 0;
    std::string _reservedText1;
    std::string _reservedText2;
    uint16_t _probableCause = 0;
    std::string _probableCauseDescription;
    std::string _recommendedActions;
};

/// The alerts that this machine knows for one indication class. Never changes once it is built.
class IndicationDB {
  public:
    IndicationDB(Logger const& logger, std::string const& className);
    ~IndicationDB();
    IndicationDB(IndicationDB const&) = delete;
    IndicationDB& operator=(IndicationDB const&) = delete;

    /// 0 and the event's record, or 4 when there is none; `out` is then untouched.
    int getRecord(int eventId, IndDBRec& out) const;
    // Appends without looking for the same id. Since getRecord stops at the first match, a later
    // record with an id already present would not be found.
    void make(IndDBRec const& record) { _records.push_back(record); }

  private:
    // Keeps the order of the rows, and is not empty once the constructor has finished.
    std::vector<IndDBRec> _records;
    Logger _logger;
};

}  // namespace TRV
