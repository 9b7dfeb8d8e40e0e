#pragma once
// The log. Nothing is written until somebody listens: a program or test that sets a sink, or the file that the
// setting "log_file" names. Where a call stands in a hot loop, ask log_is_on() first.
#include <atomic>
#include <functional>
#include <source_location>
#include <string>
#include <string_view>

namespace tevk {

/// Who speaks.
enum class LogModule { trace = 0, core = 29, engine = 30 };

struct LogEntry {
  LogModule module;
  int level;  // 1 is an error, 6 a step that went as planned
  std::string_view source;
  int line;
  std::string_view text;
};
using LogSink = std::function<void(const LogEntry&)>;

/// Sends the log to another place; an empty sink silences it. Returns the sink that was there.
LogSink set_log_sink(LogSink sink);
/// Sends the log to a new file, a line for each entry. False, and silence, when the file can't be written.
bool log_to_file(const std::string& path);

namespace detail {
extern std::atomic<bool> log_is_on;
}
inline bool log_is_on() { return detail::log_is_on.load(std::memory_order_relaxed); }

/// One entry, with a text in the manner of printf.
[[gnu::format(printf, 5, 6)]] void log_text(LogModule module, int level, const char* source, int line,
                                            const char* format, ...);

/// Notes a file that couldn't be written. Answers what it is told.
bool log_unless_written(bool is_written, const std::string& path);

/// Notes the steps of a stage that go as planned. `source` is the name that the stage has in the log.
struct StepLog {
  LogModule module;
  const char* source;

  void operator()(const char* text, std::source_location at = std::source_location::current()) const {
    log_text(module, 6, source, static_cast<int>(at.line()), "%s", text);
  }
};

/// The trace of the process: free texts and numbered events, in the same log.
class LOG_CONTROL {
 public:
  [[gnu::format(printf, 2, 3)]] void logger(const char* format, ...);
  void log_action(int level, int action, const char* text, int code);
  /// Notes that the process came by a place. Its number tells where: that of its line, unless it has one of its own.
  void trace_point(int place = static_cast<int>(std::source_location::current().line()));
};
extern LOG_CONTROL global_log;

}  // namespace tevk
