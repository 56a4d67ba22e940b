#pragma once

#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "Logger/Logger.h"

/// Keeps all lines that are logged while it lives, from level Info on. For tests; one at a time.
class LogCapture {
  public:
    struct Line {
        Logger::Level level;
        std::string source;
        std::string text;
        bool operator==(Line const&) const = default;
    };

    LogCapture() {
        Logger::setSink(_kept);
        Logger::setLevel(Logger::Level::Info);
    }
    ~LogCapture() {
        Logger::setLevel(_levelBefore);
        Logger::setSink({});
    }
    LogCapture(LogCapture const&) = delete;
    LogCapture& operator=(LogCapture const&) = delete;

    std::vector<Line> lines() const {
        std::lock_guard const lock(_kept->mutex);
        return _kept->lines;
    }
    /// The texts alone, of this level or all.
    std::vector<std::string> texts() const { return texts(Logger::Level::Info, Logger::Level::Error); }
    std::vector<std::string> texts(Logger::Level level) const { return texts(level, level); }
    bool contains(std::string const& text) const {
        for (Line const& line : lines()) {
            if (line.text.find(text) != std::string::npos) {
                return true;
            }
        }
        return false;
    }
    void clear() {
        std::lock_guard const lock(_kept->mutex);
        _kept->lines.clear();
    }

  private:
    struct Kept : Logger::Sink {
        void write(Logger::Level level, std::string const& source, std::string const& text) override {
            std::lock_guard const lock(mutex);
            lines.push_back({level, source, text});
        }
        std::mutex mutex;
        std::vector<Line> lines;
    };

    std::vector<std::string> texts(Logger::Level from, Logger::Level to) const {
        std::vector<std::string> result;
        for (Line& line : lines()) {
            if (line.level >= from && line.level <= to) {
                result.push_back(std::move(line.text));
            }
        }
        return result;
    }

    // Shared with the sink: another thread may still be inside it when the capture ends.
    std::shared_ptr<Kept> const _kept = std::make_shared<Kept>();
    Logger::Level const _levelBefore = Logger::level();
};
