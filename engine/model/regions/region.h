#pragma once
// Regions: areas of the page with what the stages learn about them.
#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/model/groups/char_group.h"
#include "engine/model/outlines/clump.h"
#include "engine/model/outlines/vector_outline.h"
#include "engine/model/regions/text_line.h"
#include "engine/model/words/word_graph.h"
#include "host/base/flags.h"
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

enum REGION_TYPE : int32_t {
  TEXT_REGN,
  TABLE_REGN,
  GRAPHIC_REGN,
  PICTURE_REGN,
  NOISE_REGN,
  BOX_REGN,
  CELL_REGN,
  NONBOX_REGN,
  CONT_REGN,  // CONT: holds other regions
  CONT_TABLE_REGN,
  CONT_GR_REGN,
  CONT_COL_REGN,
  IGNORE_REGN,
  NOPARSE_REGN,
};

/// The type's name as files and logs tell it.
const char* region_type_name(REGION_TYPE type);

/// Whether a region holds text, a table or a graphic.
enum class Hint : uint8_t { no = 0, yes = 1, undecided = 2 };

enum class RegionFlag : uint32_t {
  fixed_pitch = 0x1,
  separate_cells = 0x2,
  dot_matrix = 0x4,
  inverse = 0x8,       // most of its text, or its frame, is white on black
  trimming = 0x10,     // neighbours are still to be trimmed to it
  own_outline = 0x20,  // its outline stands for its content
  changed = 0x40,
  boxed = 0x80,             // columns must not cut it
  protected_zone = 0x100,   // its zone keeps what the document says of it
  whole_paragraph = 0x200,  // its zone is a paragraph of the document
  cell = 0x400,             // its zone is a table cell of the document
  vertical_text = 0x800,
  narrow_column = 0x1000,
  caption = 0x2000,
  keeps_box = 0x4000,  // doesn't grow with its children
  keep = 0x8000,
  crowded = 0x20000,  // so many outlines lie in it that its own stands for them
};

enum class Alignment : int32_t { none, too_few_lines, left, right, both, centred, irregular };

/// Groups that blocking removed from a region, by the area of their ink: 0, 1, 2, 3, and 4 or more.
struct REMOVED_GROUPS {
  int32_t total = 0;
  std::array<int32_t, 5> by_area{};
};

constexpr uint32_t kNoZoneField = 0x1000000;
constexpr uint16_t kNoFrameColour = 256;
constexpr int32_t kLanguageUnset = -2;

/// What a region that is made in the place of another takes over from it, besides outline, flags and hints.
struct REGION_ATTRIBUTES {
  REGION_TYPE region_type = CONT_REGN;

  // Text
  int32_t text_score = 0;  // the groups' `align_score` summed up: far above 0 for text
  int32_t pitch = 0;       // rounded, in pixels
  int32_t char_width = 0;  // mean width of a character
  float x_height = 0;
  float kern = 0;        // typical gap between characters
  float join_rate = 0;   // share of characters found in pieces
  float split_rate = 0;  // share of characters found touching
  int32_t orientation_vote = 0;
  Alignment alignment = Alignment::too_few_lines;
  int32_t language = kLanguageUnset;

  // Noise
  REMOVED_GROUPS removed_set_aside;
  REMOVED_GROUPS removed_held_out;
  REMOVED_GROUPS removed_from_lines;
  float noise_stat = 0;

  uint32_t zone_field = kNoZoneField;  // the host's word of the zone; its low half is the section
  uint32_t frame_width = 0;
  uint16_t frame_colour = kNoFrameColour;
  uint16_t list_number = 0;
};

class POLY_REGN : public POLY_VECT, public REGION_ATTRIBUTES {
 public:
  POLY_REGN();
  ~POLY_REGN() override;

  // Owned
  DLIST<CHAR_GROUP> groups;
  DLIST<CHAR_GROUP> loose_groups;  // in none of the lines
  DLIST<CHAR_GROUP> noise_groups;  // split off as noise after blocking
  DLIST<CLUMP> rule_lines;
  DLIST<CLUMP> white_gaps;
  DLIST<TEXT_LINE> text_lines;
  DLIST<WORD_GRAPH_NODE> graph_nodes;
  DLIST<POLY_BASE> nodes;  // outlines that were taken out of the tree
  std::unique_ptr<POLY_BASE> owned_node;
  std::unique_ptr<EXTENDER> blocking_record;  // BK_REGN: what blocking knows of the region
  std::unique_ptr<EXTENDER> cell_maps;        // TTBK_INFO: its map of text and the rest

  WORD_POS_ARRAY word_positions;  // the chosen words

  // Text
  int32_t left_edge = 0;  // common edges of the lines
  int32_t right_edge = 0;
  int32_t main_font = 0;  // number in the page's font table, 0 for none
  int32_t bar_mode = 1;   // 1: words may hold '|'

  // Noise
  float speck_share = 0;
  float outlines_per_group = 0;
  float stroke_width = 0;
  float dot_area = 0;
  float dot_size = 0;
  int32_t noise_limit = 0;  // outlines up to this area are noise

  // Order and zones
  int32_t order_index = -1;  // place in the reading order
  int32_t user_zone = -1;
  int32_t zone_attribute = 0;  // a word that the user zone hands to the zones found in it

  // Not owned
  POLY_REGN* enclosing_graphic = nullptr;
  POLY_REGN* right_neighbour = nullptr;
  POLY_BASE* source_outline = nullptr;

  /// A drawing or a photograph.
  bool is_graphic() const { return region_type == GRAPHIC_REGN || region_type == PICTURE_REGN; }

  bool test_flags(Flags<RegionFlag> mask) const { return region_flags_.has_any(mask); }
  void set_flags(Flags<RegionFlag> mask, bool on) { region_flags_.set(mask, on); }
  Flags<RegionFlag> region_flags() const { return region_flags_; }

  Hint text_hint() const { return text_hint_; }
  Hint table_hint() const { return table_hint_; }
  Hint graphic_hint() const { return graphic_hint_; }
  void set_text_hint(Hint hint) { text_hint_ = hint; }
  void set_table_hint(Hint hint) { table_hint_ = hint; }
  void set_graphic_hint(Hint hint) { graphic_hint_ = hint; }
  /// One of the hints tells what the region holds.
  bool is_known_content() const { return has_hint(Hint::yes); }
  /// None does, and not all are ruled out.
  bool region_hints_undecided() const { return !has_hint(Hint::yes) && has_hint(Hint::undecided); }

  /// Takes the other's outline, attributes, flags and hints, not its lists.
  void copy_attributes(const POLY_REGN& other);
  /// Takes over the other's groups, lines, words and children; the other stays, nearly empty.
  void merge(POLY_REGN& other);
  void add_counts(const POLY_REGN& other);
  /// Frees groups, rule lines, steps and the stages' records, and leaves the rest.
  void release_contents();

  void rotate_right(I2COORD size, bool with_children) { rotate(Turn::Right, size, with_children); }
  void rotate_left(I2COORD size, bool with_children) { rotate(Turn::Left, size, with_children); }

  /// Sorts the regions among the nodes into reading order and hands them out, with all regions below them.
  static void sort_children_into(DLIST<POLY_BASE>& siblings, ISLIST<POLY_REGN>& text_out, ISLIST<POLY_REGN>& other_out,
                                 bool table_aware);
  /// Finds the common edges and the alignment of the text lines.
  void line_statistics();

  void rotate(Turn turn, I2COORD extent, bool with_children) override;
  POLY_BASE* duplicate() const override;

 private:
  int counted_area() const override;
  bool has_hint(Hint hint) const { return text_hint_ == hint || table_hint_ == hint || graphic_hint_ == hint; }

  Flags<RegionFlag> region_flags_;
  Hint text_hint_ = Hint::undecided;
  Hint table_hint_ = Hint::undecided;
  Hint graphic_hint_ = Hint::undecided;
};

/// The node as a region; null when it is of another kind.
inline POLY_REGN* as_region(POLY_BASE* node) {
  return node && node->kind == POLYT_REGN ? static_cast<POLY_REGN*>(node) : nullptr;
}
inline const POLY_REGN* as_region(const POLY_BASE* node) { return as_region(const_cast<POLY_BASE*>(node)); }

/// The nearest region above the node; null for none.
POLY_REGN* enclosing_region(const POLY_BASE& node);
/// The nearest region of the type above the node; null for none.
POLY_REGN* find_region_ancestor(const POLY_BASE* node, REGION_TYPE type);

/// New regions along the edge of what the boxes cover together, with its holes as their children.
DLIST<POLY_BASE> boxes_to_union_outline(std::span<const I2BOX> boxes);

}  // namespace tevk
