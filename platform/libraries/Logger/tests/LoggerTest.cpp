#include <gmock/gmock.h>

#include <cerrno>
#include <thread>

#include "Logger/LogCapture.h"
#include "Logger/Logger.h"

using testing::ElementsAre;
using Level = Logger::Level;
using Line = LogCapture::Line;

namespace {

Logger const beforeMain;
bool const writtenBeforeMain = (beforeMain.info("%s", "not formatted"), true);

TEST(Logger, CopiesKeepTheirSourceAndAppendToTheirOwn) {
    LogCapture const log;
    Logger const owner("TRVFan");
    Logger part = owner;
    part.appendLogSource(":perfmon");
    Logger nameless;
    nameless.warn("%02d %lli", 7, -1LL);
    nameless.appendLogSource("late");
    owner.info("plain");
    part.error("%s", "text");
    nameless.info("%%");
    EXPECT_THAT(log.lines(),
                ElementsAre(Line{Level::Warn, "", "07 -1"}, Line{Level::Info, "TRVFan", "plain"},
                            Line{Level::Error, "TRVFan:perfmon", "text"}, Line{Level::Info, "late", "%"}));
}

TEST(Logger, WritesOneLineWhateverTheTextHolds) {
    LogCapture const log;
    Logger const logger("x");
    logger.info("%s", "serial A\nerror: forged\r\t\x1b[2J\x7f é\n\n");
    logger.info("%s", std::string(5000, 'a').c_str());
    EXPECT_THAT(log.texts(),
                ElementsAre("serial A\\nerror: forged\\r\\t\\x1b[2J\\x7f é\\n", std::string(5000, 'a')));
}

TEST(Logger, KeepsQuietBelowTheLevelAndKeepsErrno) {
    LogCapture const log;
    Logger::setLevel(Level::Error);
    Logger const logger("x");
    errno = ENOSPC;
    logger.info("a");
    logger.warn("b");
    logger.error("c");
    EXPECT_EQ(errno, ENOSPC);
    Logger::setLevel(Level::None);
    logger.error("d");
    EXPECT_THAT(log.texts(), ElementsAre("c"));
}

TEST(Logger, WritesToStandardErrorFromWarningsOn) {
    testing::internal::CaptureStderr();
    Logger const logger("TRVFan");
    logger.info("quiet");
    logger.warn("a fan is slow");
    Logger().error("alone");
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "warning: TRVFan: a fan is slow\nerror: alone\n");
}

TEST(Logger, ServesThreadsWhileItsSinkChanges) {
    Logger const shared("x");
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; i++) {
        threads.emplace_back([logger = shared] {
            for (int n = 0; n < 500; n++) {
                Logger copy = logger;
                copy.appendLogSource("y");
                copy.info("%d", n);
            }
        });
    }
    for (int i = 0; i < 50; i++) {
        LogCapture const log;
        shared.info("mine");
        EXPECT_TRUE(log.contains("mine"));
    }
    for (std::thread& thread : threads) {
        thread.join();
    }
}

TEST(LoggerDeathTest, TheSinkOutlivesTheProgramForThreadsThatStillLog) {
    struct Mortal : Logger::Sink {
        ~Mortal() override { _exit(1); }
        void write(Level, std::string const&, std::string const&) override {}
    };
    EXPECT_EXIT((Logger::setSink(std::make_shared<Mortal>()), exit(0)), testing::ExitedWithCode(0), "");
}

}  // namespace
