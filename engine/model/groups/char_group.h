#pragma once
// Character groups: the blobs of a text line.
#include <cstdint>
#include <vector>

#include "engine/model/groups/line_rows.h"
#include "engine/model/item_pool.h"
#include "host/base/flags.h"
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class CHAR_RESULT;
class POLY_BASE;
class POLY_STEP;
class TEXT_LINE;
enum class Turn : uint8_t;

enum class GroupFlag : uint32_t {
  hole = 0x1,     // taken from the outline
  stacked = 0x2,  // joined from pieces above each other
  held = 0x4,     // a decisive match; its results keep their choices
  line_end = 0x8,
  line_end_in_row = 0x10,  // a line end with another text line beside it
  pitch_cell = 0x20,       // all that stands in one cell of fixed pitch: one character, however wide
  // Members of even repeats, as the dots of a leader are; sure ones have enough others beside them.
  row_repeat = 0x40,
  sure_row_repeat = 0x80,
  column_repeat = 0x100,
  sure_column_repeat = 0x200,
  subscript = 0x400,
  superscript = 0x800,
  marker = 0x1000,
  rejected_chain = 0x4000,
  small_capital = 0x8000,
  full_capital = 0x10000,  // a capital in a word of small capitals
  vertical_text = 0x20000,
  undecided = 0x40000,  // no vote told whether it reads across or down

  // While the page is decomposed: neighbours of like height; those of vertical text stand to its left and right.
  like_above = 0x80000,
  like_far_above = 0x100000,
  like_below = 0x200000,
  like_far_below = 0x400000,
  descends = 0x800000,  // seems to be a letter that hangs below the baseline

  chops_pending = 0x1000000,  // nobody has looked for its chops yet
};

/// The space after a group. Any space ends a word.
enum class BreakKind : uint8_t { none, thin, thick, real };

enum class SplitMark : uint8_t {
  left_cut = 0x40,   // the left edge was made by a cut
  right_cut = 0x80,  // the right edge was
};

/// How the text that a group belongs to runs.
enum class TextDirection : uint8_t { undecided, horizontal, vertical };

/// Joins a group to its twin in the turned analysis of the page.
class CLUMP_LINK {
 public:
  CHAR_GROUP* clump = nullptr;
  CHAR_GROUP* twin = nullptr;
  // Of the nearest groups in its row and its column.
  CLUMP_LINK* left = nullptr;
  CLUMP_LINK* right = nullptr;
  CLUMP_LINK* up = nullptr;
  CLUMP_LINK* down = nullptr;
  TextDirection direction = TextDirection::undecided;
};
/// Clears the pointers of both groups to the link.
void clump_unlink(CLUMP_LINK& link);

/// One blob of a text line: outlines that were put together as a character or a part of one, and what later stages
/// found out about it. Groups belong to the records of the page in work.
class alignas(64) CHAR_GROUP : public DLIST_PTR {
 public:
  /// The height that counts for a text line; 0 for groups outside of lines.
  int band_height() const { return band_bottom - band_top; }

  // A page has up to hundreds of thousands of groups: what walks along all of them look at stands in one cache line.
  ISLIST<POLY_STEP> outlines;  // they belong to the outline tree
  I2BOX box;
  Flags<GroupFlag> flags;
  int16_t band_top = 0;  // the band of the text line around it
  int16_t band_bottom = 0;
  int16_t band_mark = 0;     // a quarter of the mean height of the bands beside it that fit; 0 for none
  int16_t align_score = 0;   // above 0 it stands in a row of text, below 0 alone or beside things that don't fit
  int16_t nbr_score = 0;     // the same, told by the neighbours in its band alone
  uint8_t shape_class = 1;   // 0..15; of no meaning once a space kind was set
  uint8_t decomp_class = 0;  // a `cell` bit

  LineRows rows;
  uint8_t underline_width = 0;
  int8_t underline_offset = 0;
  uint8_t cut_value = 0;  // of the chop that this group was cut at
  BreakKind space_kind = BreakKind::none;
  BreakKind previous_space_kind = BreakKind::none;
  Flags<SplitMark> split_marks;
  RetiredMark retired;
  bool lost_outlines = false;  // a copy that left outlines out

  // Measured on demand, until the outlines change. New rows change the slant and the strokes.
  static constexpr uint8_t kSlantUnknown = 0x81;
  uint8_t slant = kSlantUnknown;
  int16_t upper_reference_row = kUnsetRow;
  int16_t lower_reference_row = kUnsetRow;
  std::vector<int16_t> stroke_widths;  // in the middle rows of small letters; none as long as they aren't known

  SLIST<CHAR_RESULT> starting_results;  // owned; ordered by group count, the single-group result first
  ISLIST<CHAR_RESULT> ending_results;   // those whose end group this is

  CHAR_GROUP* replacement = nullptr;  // takes this group's place while a run is copied
  CLUMP_LINK* link = nullptr;         // owned by both groups together
};

/// An empty group.
CHAR_GROUP* group_init();
CHAR_GROUP* group_init_from_outline(POLY_STEP* outline);
/// A group without outlines that has the attributes of another.
CHAR_GROUP* group_init_copy(const CHAR_GROUP& other);
/// To be told when the outlines have changed.
void group_forget_measures(CHAR_GROUP& group);
void group_copy_attributes(CHAR_GROUP& to, const CHAR_GROUP& from);
/// Takes a group, which stands in no list, out of use, with the results that start at it.
void group_free(CHAR_GROUP* group);
void group_list_clear(DLIST<CHAR_GROUP>& groups);
using OwnedGroups = OwningList<DLIST<CHAR_GROUP>, group_list_clear>;

/// Clears what decomposition noted, and what only later stages tell.
void group_clear_mark_bits(CHAR_GROUP& group);
/// Remembers the kind before.
inline bool is_space(const CHAR_GROUP& group) { return group.space_kind != BreakKind::none; }
void group_set_space_kind(CHAR_GROUP& group, BreakKind kind);

/// False when the rows were the same already.
bool group_set_line_metrics(CHAR_GROUP& group, const LineRows& rows);
/// Moves the rows so that the base row lies on the line's baseline; false when it did.
bool group_adjust_line_metrics(CHAR_GROUP& group, const TEXT_LINE& line);

/// Adds the chain outlines of a list, which keeps them.
void group_collect_outline_boxes(CHAR_GROUP& group, const DLIST<POLY_BASE>& outlines);
/// Moves outlines from the given list to the group.
void group_move_outline_boxes(CHAR_GROUP& group, ISLIST<POLY_STEP>& outlines);
/// Moves the group's outlines in the tree from one parent to another.
void group_adopt_outlines(CHAR_GROUP& group, POLY_BASE& old_parent, POLY_BASE& new_parent);
void group_check_outline_chops(const CHAR_GROUP& group);

/// Turns the box and the band with a page that measured `size`.
void group_rotate(CHAR_GROUP& group, Turn turn, I2COORD size);

}  // namespace tevk
