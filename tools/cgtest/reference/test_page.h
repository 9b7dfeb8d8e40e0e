#pragma once
// A page as one run of characters: what was read, or what a reference file says is there.
#include <string>
#include <vector>

#include "engine/model/outlines/outline_node.h"
#include "host/base/list.h"
#include "host/page/letter.h"

namespace tevk {

class CHAR_RESULT;
class POLY_REGN;
class WORD_ARC;
class WORD_CHOICE;

// Between words stands one of these.
constexpr char16_t kWordGap = 32;
constexpr char16_t kLineEnd = 13;
constexpr char16_t kBlockEnd = 10;
constexpr bool is_separator(char16_t code) { return code == kWordGap || code == kLineEnd || code == kBlockEnd; }

struct TEST_CHAR {
  char16_t code = 0;
  I2BOX box{};
  Flags<LetterStyle> style{};
  bool matched = false;  // by a line of the other page
  // What it was read from; null for characters of reference files
  CHAR_RESULT* result = nullptr;
  WORD_ARC* arc = nullptr;
  POLY_REGN* region = nullptr;
};

class TEST_PAGE {
 public:
  TEST_PAGE() = default;
  TEST_PAGE(const TEST_PAGE&) = delete;
  TEST_PAGE& operator=(const TEST_PAGE&) = delete;
  ~TEST_PAGE();

  /// The separator that the characters end with; 0 after a character, and on an empty page.
  char16_t last_separator() const {
    return !chars.empty() && is_separator(chars.back().code) ? chars.back().code : char16_t{0};
  }
  void end_block() {
    if (!chars.empty()) chars.back().code = kBlockEnd;
  }
  /// Makes the page as large as its characters need.
  void fit_size();

  std::vector<TEST_CHAR> chars;
  int width = 0;
  int height = 0;
  bool laid_out = false;  // the boxes are made up, because the reference has none

  std::vector<POLY_REGN*> regions;  // that the characters were read from
  DLIST<POLY_BASE> saved_tree;      // they belong to, when they come from a file
};

/// Whether words that were marked as noise count.
enum class NoiseWords { skipped, taken };

/// Reads a reference: a saved page, a box file, a letter file, text with marks for fonts, or plain text, as the file's
/// name ends. False, and the log says why, when it can't be read.
bool load_ground_truth(TEST_PAGE& page, const std::string& path, NoiseWords noise);
/// Notes in the log why a reference can't be used; `format` has a place for its path. Always false.
bool log_reference_failure(const char* format, const std::string& path);

/// Without line ends.
std::u16string copy_span_codes(const TEST_PAGE& page, int start, int end);

}  // namespace tevk
