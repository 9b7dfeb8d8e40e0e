/*
 * Passes log entries to one sink for the whole process and drops them early while there is none.
 * The entry points look at a flag first, format their text and hand an entry to `send`, which
 * calls the sink under the listener's lock. Sink and flag change together under that lock, but the
 * flag is read without it.
 */
#include "host/base/log.h"

#include <cstdarg>
#include <cstdio>
#include <fstream>
#include <memory>
#include <mutex>
#include <utility>

namespace tevk {

namespace detail {
std::atomic<bool> log_is_on = false;
}
LOG_CONTROL global_log;

namespace {

struct Listener {
  std::recursive_mutex mutex;  // a sink may log itself
  LogSink sink;
};

Listener& listener() {
  // Never destroyed: other objects may log while the process ends.
  static Listener* const instance = new Listener;
  return *instance;
}

void send(const LogEntry& entry) {
  Listener& to = listener();
  const std::lock_guard lock(to.mutex);
  // The sink may have been emptied since the flag was read, and calling an empty std::function
  // throws.
  if (to.sink) to.sink(entry);
}

std::string format_text(const char* format, va_list arguments) {
  // The text is printed twice, first to measure and then to write, and a va_list can be walked
  // only once.
  va_list again;
  va_copy(again, arguments);
  const int length = std::vsnprintf(nullptr, 0, format, again);
  va_end(again);
  // A negative length reports a format error and gives an empty text.
  std::string text(length > 0 ? length : 0, '\0');
  if (length > 0) std::vsnprintf(text.data(), text.size() + 1, format, arguments);
  return text;
}

}  // namespace

LogSink set_log_sink(LogSink sink) {
  Listener& to = listener();
  const std::lock_guard lock(to.mutex);
  std::swap(to.sink, sink);
  detail::log_is_on = static_cast<bool>(to.sink);
  return sink;
}

bool log_to_file(const std::string& path) {
  const auto file = std::make_shared<std::ofstream>(path);
  if (!*file) {
    set_log_sink({});
    return false;
  }
  // Sinks must be copyable and a stream isn't, so the copies share it; the file closes with the
  // last one.
  set_log_sink([file](const LogEntry& entry) {
    std::string_view text = entry.text;
    if (text.ends_with('\n')) text.remove_suffix(1);
    *file << static_cast<int>(entry.module) << ' ' << entry.level << ' ' << entry.source << ':' << entry.line << ' '
          << text << std::endl;
  });
  return true;
}

void log_text(LogModule module, int level, const char* source, int line, const char* format, ...) {
  if (!log_is_on()) return;
  va_list arguments;
  va_start(arguments, format);
  const std::string text = format_text(format, arguments);
  va_end(arguments);
  send({module, level, source, line, text});
}

bool log_unless_written(bool is_written, const std::string& path) {
  if (!is_written) log_text(LogModule::trace, 1, "files", __LINE__, "%s can't be written", path.c_str());
  return is_written;
}

void LOG_CONTROL::logger(const char* format, ...) {
  if (!log_is_on()) return;
  va_list arguments;
  va_start(arguments, format);
  const std::string text = format_text(format, arguments);
  va_end(arguments);
  send({LogModule::trace, 0, "", 0, text});
}

void LOG_CONTROL::log_action(int level, int action, const char* text, int code) {
  if (!log_is_on()) return;
  // The text goes into the entry's source and the code into its line.
  log_text(LogModule::trace, level, text ? text : "", code, "action %d", action);
}

void LOG_CONTROL::trace_point(int place) {
  constexpr int kPassed = 2;
  log_action(0, kPassed, nullptr, place);
}

}  // namespace tevk
