#pragma once
// What is known of a page that comes from a PDF file. A caller that can read such files hangs this record on the page.
#include <array>
#include <cstdint>
#include <vector>

#include "host/base/geometry.h"
#include "host/page/letter.h"
#include "host/page/page_line.h"

namespace tevk {

enum class PdfTagKind : int16_t { text = 0, list = 1, table = 2, figure = 5 };

/// An element of the document's structure; letters name theirs by its place in the array plus 1.
struct PDF_TAG {
  uint64_t id = 0;
  uint64_t section = 0;  // 0: none
  uint64_t parent = 0;   // element around it; 0: none
  uint64_t item = 0;     // of the list or table
  PdfTagKind kind = PdfTagKind::text;
  bool has_box = false;
  tagRECT box;
  bool marks_letters = false;
};

/// An image placed on the page, by its corners in page pixels. It may be turned.
struct PdfPlacement {
  std::array<int32_t, 4> x = {};
  std::array<int32_t, 4> y = {};
};

struct PdfPageInfo {
  bool textual = false;  // the page has a text layer, `letters`
  bool tagged = false;
  /// In page pixels, in the order of their tags. There are no spaces: `space_count` tells whether a word begins. `zone`
  /// is the place of the letter's tag plus 1, 0 for none.
  CLetterCont letters;
  std::vector<uint8_t> quarter_turns;  // of each letter, clockwise from upright; none where all stand upright
  std::vector<PDF_TAG> tags;
  std::vector<PdfPlacement> placements;
  std::vector<tagRECT> graphics;  // areas that the page draws, in page pixels
  std::vector<RLINE> rules;
};

}  // namespace tevk
