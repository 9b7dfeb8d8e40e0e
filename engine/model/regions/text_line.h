#pragma once
// The text lines of a region.
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/model/fonts/font_line_gap.h"
#include "engine/model/regions/baseline_curve.h"
#include "host/base/flags.h"
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class POLY_REGN;
class WORD_GRAPH_NODE;

enum class ExtenderKind : uint8_t { text_map, region, line };

/// What a stage attaches to a region or a text line: TTBK_INFO, BK_REGN or BK_LINE.
class EXTENDER {
 public:
  explicit EXTENDER(ExtenderKind kind) : kind_(kind) {}
  virtual ~EXTENDER() = default;
  ExtenderKind kind() const { return kind_; }

 private:
  ExtenderKind kind_;
};

enum class TextLineFlag : uint32_t {
  single_group = 0x1,  // made from one tall group
  fixed_pitch = 0x2,
  no_x_height = 0x4,
  poor_baseline = 0x8,
  off_left_margin = 0x10,   // doesn't start at its region's left edge
  off_right_margin = 0x20,  // doesn't end at the right one
};

class TEXT_LINE : public DLIST_PTR {
 public:
  I2BOX box;
  POLY_REGN* region = nullptr;
  std::unique_ptr<EXTENDER> blocking_record;  // BK_LINE: what blocking knows of the line

  // How far the line reaches, and where it keeps to its neighbours' edge.
  int16_t outer_left = 0;
  int16_t aligned_left = 0;
  int16_t outer_right = 0;
  int16_t aligned_right = 0;
  // The lines that its left edge's run ends with and its right edge's run starts with.
  TEXT_LINE* left_group_end = nullptr;
  TEXT_LINE* right_group_end = nullptr;

  BASELINE_CURVE baseline;
  float x_height = 0;
  int32_t pitch = 0;                     // of a line with fixed pitch, in pixels
  std::vector<FONT_LINE_GAP> font_gaps;  // where they differ from the page's

  // In the region's groups; end_group is the first one behind the text, which is the space at the line's end once
  // words are told apart.
  CHAR_GROUP* first_group = nullptr;
  CHAR_GROUP* last_group = nullptr;
  CHAR_GROUP* end_group = nullptr;
  WORD_GRAPH_NODE* first_word = nullptr;
  WORD_GRAPH_NODE* last_word = nullptr;

  Flags<TextLineFlag> flags;
};

/// Null where the font's gaps are as on the rest of the page.
const FONT_LINE_GAP* font_gap_of_line(const TEXT_LINE& line, int font);
/// A new line of the same region that reaches as far, still without text.
TEXT_LINE* make_line_like(const TEXT_LINE& line);
void textline_list_clear(DLIST<TEXT_LINE>& lines);

}  // namespace tevk
