#pragma once

#include <cstdint>

#include "CmpiCpp/CmpiInstance.h"
#include "CmpiCpp/CmpiResult.h"
#include "Logger/Logger.h"

// Each stands before the result object of one call: it logs what is delivered, passes it on and counts it.

class LoggedInstanceResult : public CmpiCpp::CmpiInstanceResult {
  public:
    LoggedInstanceResult(Logger& logger, CmpiCpp::CmpiInstanceResult& result)
        : _logger(logger), _result(result) {}
    void deliver(CmpiCpp::CmpiInstance const&) override;
    int size() const { return _size; }

  private:
    Logger _logger;
    CmpiCpp::CmpiInstanceResult& _result;
    int32_t _size = 0;
};

class LoggedObjectPathResult : public CmpiCpp::CmpiObjectPathResult {
  public:
    LoggedObjectPathResult(Logger& logger, CmpiCpp::CmpiObjectPathResult& result)
        : _logger(logger), _result(result) {}
    void deliver(CmpiCpp::CmpiObjectPath const&) override;
    int size() const { return _size; }

  private:
    Logger _logger;
    CmpiCpp::CmpiObjectPathResult& _result;
    int32_t _size = 0;
};

class LoggedMethodResult : public CmpiCpp::CmpiMethodResult {
  public:
    LoggedMethodResult(Logger& logger, CmpiCpp::CmpiMethodResult& result)
        : _logger(logger), _result(result) {}

    void deliver(CmpiCpp::CmpiData const&) override;
    void deliver(unsigned char) override;
    void deliver(signed char) override;
    void deliver(unsigned short) override;
    void deliver(short) override;
    void deliver(unsigned int) override;
    void deliver(int) override;
    void deliver(unsigned long long) override;
    void deliver(long long) override;
    void deliver(float) override;
    void deliver(double) override;
    void deliver(bool) override;
    void deliver(char const*) override;
    void deliver(std::string const&) override;
    void deliver(CmpiCpp::CmpiObjectPath const&) override;

    void deliver(CmpiCpp::CmpiName const&, CmpiCpp::CmpiData const&) override;
    void deliver(CmpiCpp::CmpiName const&, unsigned char) override;
    void deliver(CmpiCpp::CmpiName const&, signed char) override;
    void deliver(CmpiCpp::CmpiName const&, unsigned short) override;
    void deliver(CmpiCpp::CmpiName const&, short) override;
    void deliver(CmpiCpp::CmpiName const&, unsigned int) override;
    void deliver(CmpiCpp::CmpiName const&, int) override;
    void deliver(CmpiCpp::CmpiName const&, unsigned long long) override;
    void deliver(CmpiCpp::CmpiName const&, long long) override;
    void deliver(CmpiCpp::CmpiName const&, float) override;
    void deliver(CmpiCpp::CmpiName const&, double) override;
    void deliver(CmpiCpp::CmpiName const&, bool) override;
    void deliver(CmpiCpp::CmpiName const&, char const*) override;
    void deliver(CmpiCpp::CmpiName const&, std::string const&) override;
    void deliver(CmpiCpp::CmpiName const&, CmpiCpp::CmpiObjectPath const&) override;

    int size() const { return _size; }

  private:
    Logger _logger;
    CmpiCpp::CmpiMethodResult& _result;
    int32_t _size = 0;
};
