#pragma once
// A program may bring a character classifier of its own, which votes with the others. It reads one bitmap at a time.
#include <array>
#include <cstdint>
#include <span>
#include <string>

namespace tevk {

struct PCC_CANDIDATE {
  uint16_t code = 0;  // the library's own
  int16_t score = 0;  // 0 is best; from 100 on it is no more than a guess
};

struct PCC_ANSWER {
  uint32_t is_junk = 0;  // not 0: rather no character
  std::array<PCC_CANDIDATE, 3> candidates{};
};

/// 1-bit pixels with their place on the page.
struct PCC_BITMAP {
  int top = 0;
  int left = 0;
  uint8_t* pixels = nullptr;
  int width = 0;
  int height = 0;
  int bytes_per_row = 0;
};

struct PCC_LIBRARY {
  void (*set_path)(const char* path);
  int (*init)();  // 0, or what went wrong
  int (*error_code)();
  const char* (*error_text)();
  int (*error_family)();
  void (*end)();

  void (*set_langs)(const uint32_t* languages, int count);
  void (*page_init)();
  void (*page_end)();

  // The bitmap in work
  int (*set_bitmap)(const PCC_BITMAP& bitmap);   // 0 when it can't be read
  void (*get_bitmap)(const PCC_BITMAP& bitmap);  // writes its pixels there
  /// Heights above the baseline, and the baseline's row.
  void (*set_sublines)(int ascender, int x_height, int baseline);
  const PCC_ANSWER* (*classify_bitmap1)(int mode);  // null for none
  /// How well the bitmap is this character: the first candidate.
  const PCC_ANSWER* (*classify_bitmap2)(int mode, uint16_t code);
  /// Joins broken strokes; the low byte tells whether there were any.
  uint16_t (*join_bitmap)(int mode);

  // Codes
  char16_t (*int_2_U)(uint16_t code);  // 0 for none
  uint16_t (*U_2_int)(char16_t unit, int position);
  int (*length)(uint16_t code);                      // in characters
  int (*decompose)(uint16_t code, uint16_t* codes);  // at most 20; answers their number
  uint16_t (*compose)(const uint16_t* codes, int count);
};

/// Takes part from the first page on, or from the first one after ShutdownRecognition, and has to live until that is
/// called again. Null takes it away in the same way.
void pcc_set_library(const PCC_LIBRARY* library);
const PCC_LIBRARY* pcc_library();

}  // namespace tevk
