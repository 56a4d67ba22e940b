/*
 * Answers method calls for the computer system class with 0 and keeps each as a line of text, so
 * that a test can check which statuses were posted and in what order. A test calls addTo() before
 * the code under test posts, then reads or clears `posts`.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "ObjectManager/ObjectManager.h"
#include "ProviderFramework/util/Names.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

/// Takes the place of the base server and keeps what is posted to it: "PostStatus TRV_FanCollection 3".
class StatusReceiver : public CmpiCpp::CmpiMethodProvider {
  public:
    static std::shared_ptr<StatusReceiver> addTo(sim::ObjectManager& manager) {
        auto const receiver = std::make_shared<StatusReceiver>();
        // The class entry and the provider are tied by the name "StatusReceiver", so both lines
        // must use the same one.
        manager.addClass({.name = CLASS_COMPUTER_SYSTEM, .provider = "StatusReceiver", .methods = true});
        manager.addProvider("StatusReceiver", receiver);
        return receiver;
    }

    std::vector<std::string> posts;

    void invokeMethod(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&,
                      CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                      CmpiCpp::CmpiMethodResult& result) override {
        posts.push_back(method.str() + " " + in.getArg("ClassName").as<std::string>() + " " +
                        TRVUtil::getArg(in, "Status", CMPI_uint16).str());
        result.deliver(uint32_t{0});
    }
};

}  // namespace TRV
