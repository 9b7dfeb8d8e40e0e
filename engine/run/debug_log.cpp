/*
 * Writes debug text to a file that is opened at the first write and kept open. Numbered lines and
 * plain text share that one file, and each write is flushed so that it is on its way to the file
 * at once. The line number belongs to the current image and starts again when the image's stem
 * changes.
 */
#include "engine/run/debug_log.h"

#include <cstdarg>
#include <cstdio>
#include <memory>
#include <string>

#include "engine/params/debug.h"
#include "engine/run/run_state.h"
#include "host/base/log.h"

namespace tevk {
namespace {

class LogFile {
 public:
  /// Null while no file is named or it can't be written.
  std::FILE* open() {
    // After a failed opening file_ stays null, so the next write tries again.
    if (!file_ && !debugLogFname.empty()) {
      file_.reset(std::fopen(debugLogFname.c_str(), "w"));
      log_unless_written(file_ != nullptr, debugLogFname.text());
    }
    return file_.get();
  }

 private:
  struct Close {
    void operator()(std::FILE* file) const { std::fclose(file); }
  };
  std::unique_ptr<std::FILE, Close> file_;
};

LogFile log_file;
std::string line_image;  // the image that the last line spoke of
unsigned line_number = 0;

}  // namespace

bool debug_log_is_on() { return !debugLogFname.empty(); }

void debug_log_line(const char* format, ...) {
  if (std::FILE* file = log_file.open()) {
    char line[1024];
    std::va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(line, sizeof line, format, arguments);
    va_end(arguments);

    if (line_image != image_file_stem()) {
      // The first line written has no image before it and keeps the count reached so far.
      if (!line_image.empty()) line_number = 0;
      line_image = image_file_stem();
    }
    std::fprintf(file, "%u: %s", line_number, line);
    std::fflush(file);
  }
  // Counts lines that found no file too, so the first one written need not be 0.
  ++line_number;
}

void debug_log_reopen() {
  // Replacing the object closes the old file; the next write opens the named one with "w", which
  // empties it.
  log_file = {};
  line_number = 0;
}

void debug_log_append(std::string_view text) {
  std::FILE* file = log_file.open();
  if (!file) return;
  std::fwrite(text.data(), 1, text.size(), file);
  std::fflush(file);
}

}  // namespace tevk
