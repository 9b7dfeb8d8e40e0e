#pragma once
// The cell classifier's state: `fwx_init`, parameters, data files, `fwx_begin_recognition`, then cells.
#include <cstdint>
#include <map>
#include <span>
#include <string_view>
#include <vector>

namespace tevk {

// Below 0 an operation failed.
enum FwxResult : int32_t {
  kFwxBadMemorySize = -100,
  kFwxUnknownParameter = -101,
  kFwxShortSection = -104,
  kFwxRefused = -120,  // not at this time
  kFwxBadFile = -320,
  kFwxBadModel = -360,
  kFwxShapesLoaded = -1090,
  kFwxNotACharsetTable = -1100,
  kFwxCharsetTableLoaded = -1110,
  kFwxNoValue = -9876,
};

// Parameters
constexpr uint32_t kFwxDetail = 16;    // how exactly templates must fit; 3, the least, is for coarse pages
constexpr uint32_t kFwxReadsYen = 71;  // in Western text, whatever the language

struct FWX_PARAMETER {
  uint32_t id = 0;
  int32_t value = 0;
};
// Of `fwx_init`. The sizes are only checked: memory comes from the heap.
constexpr uint32_t kFwxMemory = 1;  // bytes; -1 for any size
constexpr uint32_t kFwxMemoryStep = 2;
constexpr uint32_t kFwxCaller = 5;  // a number that the state tells

int fwx_init(std::span<const FWX_PARAMETER> parameters = {});
/// Stops at the first one that can't be set; those before it hold.
int fwx_set_parameters(std::span<const FWX_PARAMETER> parameters);
int fwx_get_run_parameter(uint32_t id);

constexpr std::string_view kFwxVersion = "FWX12.6f";
// What the state tells
constexpr uint32_t kFwxStateBits = 1;  // 1 initialised, 0x40 recognising, 0x800 with shapes, 0x2000000 with letters
constexpr uint32_t kFwxIsReady = 17;
constexpr uint32_t kFwxStateCaller = 22;
constexpr uint32_t kFwxStateCodePage = 23;
constexpr uint32_t kFwxStateWords = 24;  // 1: words tell 1, I and l apart
int fwx_get_state_word(uint32_t id);

/// Answers the set's number: a single language's own, or one from 256 on.
uint32_t fwx_define_language_set(std::span<const uint32_t> languages);
struct FWX_CONTEXT_PART {
  uint32_t kind = 0;  // 1 to 3 for a list, 4 for the set of languages
  uint32_t value = 0;
};
/// Answers the context's number, from 1 on.
int fwx_define_context(std::span<const FWX_CONTEXT_PART> parts, uint32_t flag);

/// Coarse pages get more tolerant thresholds. From now on the data files stay as they are.
int fwx_begin_recognition(int resolution);
/// Forgets all that was read from data files.
void fwx_unload_all();
int fwx_shutdown();

struct FWX_CONTEXT {
  std::vector<FWX_CONTEXT_PART> lists{};
  uint32_t language_set = 0;
  uint32_t flag = 0;
};

struct FWX_STATE {
  bool initialised = false;
  int caller = 0;
  int session = 0;  // counts the times that it was initialised: what was read before may have had other models
  bool recognising = false;
  bool settles_strokes = true;  // 1, I and l are told apart by their strokes, not by words
  std::map<uint32_t, std::vector<uint32_t>> language_sets{};
  uint32_t last_language_set = 255;  // of several languages
  std::vector<FWX_CONTEXT> contexts{};
};
FWX_STATE& fwx_state();

}  // namespace tevk
