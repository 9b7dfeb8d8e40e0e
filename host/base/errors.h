#pragma once
// Result codes, the last recorded error, and the way from exceptions to codes.
#include <cstdint>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <utility>

namespace tevk {

/// What exported functions and the stages below them answer; 0 is success.
using RECERR = int32_t;

constexpr RECERR make_error(uint32_t code) { return static_cast<RECERR>(code); }

constexpr RECERR kErrCannotOpenFile = make_error(0x8004C104);
constexpr RECERR kErrOutOfMemory = make_error(0x8004C201);
constexpr RECERR kErrLineVote = make_error(0x8004C202);
constexpr RECERR kErrCoreStopped = make_error(0x8004C405);
constexpr RECERR kErrNoLanguageData = make_error(0x8004C40B);
constexpr RECERR kErrEngine = make_error(0x8004C40D);  // a step gave up and said why
constexpr RECERR kErrUnexpected = make_error(0x8004C40E);
constexpr RECERR kErrTaggedPdf = make_error(0x8004C414);
constexpr RECERR kErrOneBitColourImage = make_error(0x8004C608);
constexpr RECERR kErrNoImage = make_error(0x8004C705);
constexpr RECERR kErrWrongDepth = make_error(0x8004C708);
constexpr RECERR kErrCannotMakeImage = make_error(0x8004C70B);
constexpr RECERR kErrImageTooLarge = make_error(0x8004C70E);
constexpr RECERR kErrZoneLayout = make_error(0x8004C710);
constexpr RECERR kErrNoPage = make_error(0x8004C801);
constexpr RECERR kErrInvalidPage = make_error(0x8004C802);

struct RecordedError {
  RECERR code = 0;
  std::string source;
  int line = 0;
  std::string message;
};

/// Remembers an error of this thread, writes it to the log and returns its code.
RECERR _kRecSetError(RECERR code, const char* source, int line, std::string message = {});
/// The last error recorded by this thread.
const RecordedError& last_error();
inline RECERR kRecPeekLastError() { return last_error().code; }

/// Keeps the last error as it is: what is recorded during its life is forgotten.
class KeepLastError {
 public:
  KeepLastError() : kept_(last_error()) {}
  ~KeepLastError();
  KeepLastError(const KeepLastError&) = delete;
  KeepLastError& operator=(const KeepLastError&) = delete;

 private:
  RecordedError kept_;
};

/// Ends the running operation. Never the process: the border of the stage or export turns it into a code.
class engine_halt : public std::runtime_error {
 public:
  explicit engine_halt(int code, const std::string& text = {}) : std::runtime_error(text), code_(code) {}
  int code() const { return code_; }

 private:
  int code_;
};
[[noreturn]] void i_halt(int code);
[[noreturn]] void s_halt(int code, const std::string& text);

/// The code for the exception being handled, after a line in the log: out of memory; kErrEngine, also recorded,
/// for a halt that says why; kErrUnexpected for everything else.
RECERR code_of_exception(const char* source, int line);

/// Runs a stage or the body of an exported function; `source` and `line` name it in the log.
template <class Body>
RECERR run_guarded(const char* source, int line, Body&& body) {
  try {
    if constexpr (std::is_void_v<std::invoke_result_t<Body>>) {
      std::forward<Body>(body)();
      return 0;
    } else {
      return std::forward<Body>(body)();
    }
  } catch (...) {
    return code_of_exception(source, line);
  }
}

}  // namespace tevk
