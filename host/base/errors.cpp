/*
 * Keeps the last error of each thread and turns exceptions into error codes, logging both.
 */
#include "host/base/errors.h"

#include <new>

#include "host/base/log.h"

namespace tevk {
namespace {

thread_local RecordedError recorded;

}  // namespace

RECERR _kRecSetError(RECERR code, const char* source, int line, std::string message) {
  log_text(LogModule::engine, 1, source, line, "error 0x%08x %s", static_cast<uint32_t>(code), message.c_str());
  recorded = {code, source, line, std::move(message)};
  return code;
}

const RecordedError& last_error() { return recorded; }

KeepLastError::~KeepLastError() { recorded = std::move(kept_); }

void i_halt(int code) { throw engine_halt(code); }

void s_halt(int code, const std::string& text) { throw engine_halt(code, text); }

RECERR code_of_exception(const char* source, int line) {
  try {
    // Throws the current exception again to sort it by type, so this must be called from within a
    // handler; otherwise the program terminates. Special types come before std::exception.
    throw;
  } catch (const std::bad_alloc&) {
    log_text(LogModule::engine, 1, source, line, "out of memory");
    return kErrOutOfMemory;
  } catch (const engine_halt& halt) {
    // A halt with text is recorded as an engine error; one without is only logged and ends as
    // kErrUnexpected.
    if (*halt.what() != '\0') return _kRecSetError(kErrEngine, source, line, halt.what());
    log_text(LogModule::engine, 1, source, line, "halted with %d", halt.code());
  } catch (const std::exception& exception) {
    log_text(LogModule::engine, 1, source, line, "unexpected: %s", exception.what());
  } catch (...) {
    log_text(LogModule::engine, 1, source, line, "unexpected exception");
  }
  return kErrUnexpected;
}

}  // namespace tevk
