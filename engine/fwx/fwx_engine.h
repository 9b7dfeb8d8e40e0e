#pragma once
// The cell classifier's state: `fwx_init`, parameters, data files, `fwx_begin_recognition`, then cells.
#include <cstdint>
#include <span>

namespace tevk {

// Below 0 an operation failed.
enum FwxResult : int32_t {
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

int fwx_init();
/// Stops at the first one that can't be set; those before it hold.
int fwx_set_parameters(std::span<const FWX_PARAMETER> parameters);
int fwx_get_run_parameter(uint32_t id);
/// Coarse pages get more tolerant thresholds. From now on the data files stay as they are.
int fwx_begin_recognition(int resolution);
/// Forgets all that was read from data files.
void fwx_unload_all();
int fwx_shutdown();

struct FWX_STATE {
  bool initialised = false;
  int session = 0;  // counts the times that it was initialised: what was read before may have had other models
  bool recognising = false;
  bool settles_strokes = true;  // 1, I and l are told apart by their strokes, not by words
};
FWX_STATE& fwx_state();

}  // namespace tevk
