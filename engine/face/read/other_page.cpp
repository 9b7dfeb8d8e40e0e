#include "engine/face/read/other_page.h"

#include <array>
#include <iterator>
#include <string>

#include "engine/face/locate/locate_zones.h"
#include "engine/face/read/marked_noise.h"
#include "engine/face/read/recognize_page.h"
#include "engine/model/codes/page_languages.h"
#include "engine/model/page_options.h"
#include "engine/run/run_state.h"
#include "host/base/host_parameters.h"

namespace tevk {
namespace {

/// Locating the zones of another page has the engine work on that one: after the scope it works on this one again.
class ReturnToPage {
 public:
  explicit ReturnToPage(CPage& page) : page_(page) {}
  ~ReturnToPage() { set_current_page(&page_); }
  ReturnToPage(const ReturnToPage&) = delete;
  ReturnToPage& operator=(const ReturnToPage&) = delete;

 private:
  CPage& page_;
};

/// Test runs compare and write what was read of the page itself: meanwhile they have no files.
class TestFilesPutAside {
 public:
  TestFilesPutAside() {
    for (std::size_t i = 0; i < std::size(kFiles); ++i) {
      names_[i] = kFiles[i]->text();
      *kFiles[i] = "";
    }
  }
  ~TestFilesPutAside() {
    for (std::size_t i = 0; i < std::size(kFiles); ++i) *kFiles[i] = names_[i];
  }
  TestFilesPutAside(const TestFilesPutAside&) = delete;
  TestFilesPutAside& operator=(const TestFilesPutAside&) = delete;

 private:
  static constexpr ARRAY_THRESHOLD* kFiles[] = {&arg_o, &arg_p, &arg_t};
  std::array<std::string, std::size(kFiles)> names_;
};

/// The host was told that the page is nearly done. It can still end it.
int32_t ask_host(PROGRESS_RECORD*, void* context) {
  const auto& host = *static_cast<const ProgressListener*>(context);
  PROGRESS_RECORD nearly_done{kReadingText, 99};
  const int32_t answer = host.callback ? host.callback(&nearly_done, host.context) : 0;
  if (answer != 0) cancel_run();
  return answer;
}

}  // namespace

bool read_other_page(CPage& other, CPage& page, OtherReading reading) {
  other.GetEnabledLanguages() = page.GetEnabledLanguages();
  other.SetPathName(page.GetPathName());
  other.SetActSlope(page.GetActSlope());
  other.SetDetectedFM(page.GetDetectedFM());
  if (ask_host(nullptr, &reading.progress) != 0) return false;

  const ReturnToPage scope(page);
  const TestFilesPutAside no_test_files;
  const ProgressListener listener{ask_host, &reading.progress};
  constexpr uint32_t kOptions = page_option::no_colours | page_option::no_filling_method;
  if (locate_zones(other, kUserZonesDescriptor, kOptions, listener) != 0) return false;
  other.GetEngineContext()->most_sweeps = reading.most_sweeps;
  const bool is_read = recognize_page(other, reading.known_letters, other.GetLetters(), listener) == 0;
  drop_marked_noise(other.GetLetters(), 0);
  free_engine_data(other);
  return is_read;
}

}  // namespace tevk
