#pragma once
// What blocking knows of a region, a text line and its members.
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/blocking/sizes/text_size.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/line_rows.h"
#include "engine/model/regions/text_line.h"
#include "host/base/parameter.h"
#include "host/base/recycled.h"
#include "host/base/statistics.h"

namespace tevk {

struct BK_LINE;

/// Stands in slopes and intercepts for "not known".
constexpr double kUnsetFit = -32767.0;
/// The usual distance of text lines, in heights of their members.
constexpr double kUsualLineSpacing = 2.5;
/// Up to this factor apart, x-heights are those of one text.
inline DOUBLE_THRESHOLD blocking_xheight_tolerance{1.4};
/// No text region has more lines, but specks may be taken for far more: what compares lines with each other looks no
/// further than this many.
constexpr int kMostLines = 1000;

/// Whether a region's characters stand in cells of one width.
enum class PitchClass : int8_t {
  undecided = 0,
  fixed = 1,
  proportional = 2,
  surely_fixed = 3,
  surely_proportional = 4,
  // No step of the engine decides so; what comes from outside stands above its own.
  told_fixed = 5,
  told_proportional = 6,
};
/// That of two regions together.
PitchClass combine_pitch_class(PitchClass a, PitchClass b);

/// What is measured of a region's text.
struct BLOCKING_FIGURES {
  // Sizes of the members, and the slope of the lines
  int ref_x = 0;       // where the straight fits of the lines are compared
  int size_hint = 0;   // typical height of a member
  int min_height = 0;  // members up to this height don't count as text
  int member_count = 0;
  double skew = kUnsetFit;
  double mean_line_rms = 0;  // how far the members lie off the lines' fits
  int split_count = 0;       // lines made by splitting bands

  // Distance from baseline to baseline
  double line_spacing = 0;
  double spacing_spread = 0;

  // Orientation
  bool votes = false;        // on that of the page
  double regular_share = 0;  // of regular letters among the recognised members

  // Cells of dot-matrix and typewriter print
  double least_cell_width = 0;
  double largest_cell_width = 0;
  double piece_step = 0;  // median distance of neighbouring pieces
  int piece_step_count = 0;
  int gap_count = 0;
  int separate_cell_count = 0;
  int inner_break_count = 0;
  int cell_count = 0;  // estimated

  // Fixed pitch
  double pitch = 0;        // pixels
  double pitch_score = 0;  // spread of the advances in percent; -1 not measured
  double grid_share = 0;   // of the words that don't fit the cells
  double grid_rate = 0;    // how much speaks for one width of all cells
  int run_count = 0;       // words that were tried
  // The page's vote doesn't heed these
  double periodicity = 10;     // how unevenly gaps repeat with the pitch; 10 when there is none
  double crowded_share = 0;    // of the words that don't fit, or stand closer than a cell
  double blank_share = 0;      // of the gaps between words that are one or two cells wide
  int blank_count = 0;         // of these
  double cell_cost = 0;        // how far the boundaries lie off their places, by the pitch
  double mixed_cell_cost = 0;  // the same for words with wide and narrow letters
  PitchClass pitch_class = PitchClass::undecided;
  PitchClass page_pitch_class = PitchClass::undecided;  // after the page's vote
};

struct BK_REGN : EXTENDER, BLOCKING_FIGURES {
  BK_REGN();
  /// Takes the other's figures, not its lists and lines.
  BK_REGN(const BK_REGN& other);
  ~BK_REGN() override;

  DLIST<TEXT_SIZE> sizes;  // owned
  bool x_heights_done = false;

  // Of the lines that the line spacing was measured on
  BK_LINE* first_line = nullptr;
  BK_LINE* last_line = nullptr;

  // Groups that the line assignment set aside; owned
  DLIST<CHAR_GROUP> small_groups;
  DLIST<CHAR_GROUP> big_groups;
};

/// Where the top and the bottom of a character lie, as far as its letter is known.
enum class HeightClass : uint8_t { unknown, low, x_height, between, tall, left_out };
enum class BottomClass : uint8_t { unknown, above, on_baseline, slightly_below, descending };
enum class BaselineSide : uint8_t { below = 0, above = 2, on_it = 3 };

/// A member of a line as its baseline and sizes are fitted.
struct COMPONENT_INFO : DLIST_PTR, Recycled<COMPONENT_INFO> {
  I2BOX box;
  CHAR_GROUP* group = nullptr;
  WORD_GRAPH_NODE* word = nullptr;
  HeightClass height_class = HeightClass::unknown;
  HeightClass sure_height_class = HeightClass::unknown;  // only from a confident choice
  BottomClass bottom_class = BottomClass::unknown;
  BottomClass sure_bottom_class = BottomClass::unknown;
  int baseline_index = -1;
  BaselineSide baseline_side = BaselineSide::on_it;
  double bottom_offset = 0;  // of the box from the base row
  double curve_t = 0;        // where on the baseline curve it stands
  LineRows rows;
  bool is_column_piece = false;  // of a wide member
};
/// Takes box and classes from a group.
void component_info_fill(COMPONENT_INFO& info, CHAR_GROUP& group);
void free_component_info_list(DLIST<COMPONENT_INFO>& infos);

/// A boundary between two characters of a line with fixed pitch.
struct PITCH_GAP {
  enum Kind : int8_t {
    white = 1,
    touching = 2,
    run_start = 3,  // first boundary of a run of text
    in_ink = 4,
    in_costly_ink = 5,
  };
  int16_t x;
  Kind kind;
};

struct ChopColumn {
  bool is_marked = false;  // a cut runs through it
  int16_t value = 0;
};

struct BK_LINE : EXTENDER {
  explicit BK_LINE(TEXT_LINE* line);
  ~BK_LINE() override;

  TEXT_LINE* owner;

  // Owned. The members are ordered by their left sides; where these are equal, the lower one goes first.
  DLIST<CHAR_GROUP> members;
  DLIST<CHAR_GROUP> held_out;   // by the removal of underlines
  DLIST<CHAR_GROUP> set_aside;  // too tall, too low or stacked
  DLIST<COMPONENT_INFO> infos;
  DLIST<TEXT_SIZE> word_sizes;
  DLIST<TEXT_SIZE> line_sizes;  // the first one holds
  std::vector<PITCH_GAP> pitch_gaps;

  int left = I2BOX().left;
  int right = I2BOX().right;
  int member_count = 0;  // that were added or fitted; wide ones are fitted several times
  int alnum_count = 0;
  int width_sum = 0;
  double mean_height = 0;
  double height_estimate = 0;  // median

  // Straight lines through the members: y = slope * x + intercept
  double slope = kUnsetFit;
  double baseline = kUnsetFit;
  double top_line = kUnsetFit;
  double rms = 0;            // of the members from the baseline
  double off_fit_share = 0;  // members more than a pixel off it; 1 when none was measured
  double top = 0;            // of the line's band
  double bottom = 0;
  double split_bottom = 0;  // of the first member when the line was split off
  LINLSQ baseline_fit;
  LINLSQ saved_fit;
  LINLSQ top_fit;

  // By column from `left` to `right`
  std::vector<int16_t> ink_profile;   // heights of the members
  std::vector<int16_t> edge_profile;  // their edges; negative in gaps
  std::vector<ChopColumn> chop_profile;
};

/// The record of a region that has one.
BK_REGN& blocking_of(const POLY_REGN& region);
inline BK_REGN* bk_regn_of(EXTENDER* extension) { return static_cast<BK_REGN*>(extension); }
inline BK_LINE* bk_line_of(const TEXT_LINE& line) { return static_cast<BK_LINE*>(line.blocking_record.get()); }

/// The size that holds for a line; heights of 0 until it is measured.
const TEXT_SIZE& line_size(const BK_LINE& line);

/// Adds the figures of another region's text, and takes over its groups.
void bk_regn_merge(BK_REGN& into, BK_REGN& from);

/// Measure the distance between the region's lines, by their straight fits or by their baseline curves. The first
/// answers whether there were lines to measure.
bool measure_line_spacing_linear(BK_REGN& bk_regn, const POLY_REGN& region);
void measure_line_spacing(BK_REGN& bk_regn, const POLY_REGN& region);
/// Finds the common edges of the region's lines.
void measure_line_alignment(BK_REGN& bk_regn, POLY_REGN& region);

}  // namespace tevk
