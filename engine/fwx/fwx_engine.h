#pragma once
// The cell classifier as its adapter runs it: `fwx_init`, parameters, data files, `fwx_begin_recognition`, then cells.
#include <cstdint>
#include <istream>
#include <span>

namespace tevk {

// Below 0 an operation failed.
enum FwxResult : int32_t {
  kFwxUnknownParameter = -101,
  kFwxShortSection = -104,
  kFwxRefused = -120,  // not at this time
  kFwxNoMemory = -130,
  kFwxBadFile = -320,
  kFwxBadModel = -360,
  kFwxOtherVersion = -1040,
  kFwxShapesLoaded = -1090,
  kFwxNotACharsetTable = -1100,
  kFwxCharsetTableLoaded = -1110,
};

struct FWX_PARAMETER {
  uint32_t id = 0;
  int32_t value = 0;
};
int fwx_init(std::span<const FWX_PARAMETER> parameters = {});
int fwx_set_parameters(std::span<const FWX_PARAMETER> parameters);
int fwx_get_run_parameter(uint32_t id);
int fwx_get_state_word(uint32_t id);
/// A set of one language has that language's number, others have numbers from 256 on.
uint32_t fwx_define_language_set(std::span<const uint32_t> languages);

/// Coarse pages get more tolerant thresholds.
int fwx_begin_recognition(int resolution);
void fwx_unload_all();
int fwx_shutdown();

// Data files
int fwx_load_charset_table(std::istream& file);
int fwx_load_shapes(std::istream& file);
/// Answers the language's number.
int fwx_load_language(std::istream& file);
int fwx_unload_shapes();

struct FWX_LANGUAGE {
  int language = 0;            // as the host numbers them
  const char* file = nullptr;  // null: the letters of its family suffice
  int family = 0;              // of scripts; each has a shape file
  int number = 0;              // in this classifier
};
std::span<const FWX_LANGUAGE> fwx_languages();

}  // namespace tevk
