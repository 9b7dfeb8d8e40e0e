#pragma once
// Building text lines: members, straight fits, splitting and merging.
#include <memory>

#include "engine/blocking/block_records.h"

namespace tevk {

// Members.
void line_add_component(BK_LINE& line, CHAR_GROUP* member);
struct FittedMember {
  bool alnum = false;
  int min_height = 0;
  int max_height = 0;
};
/// Keeps the line's fits up to date.
void line_add_component_fitted(BK_LINE& line, CHAR_GROUP* member, const FittedMember& how);
void line_remove_component(BK_LINE& line, CHAR_GROUP* member);
/// Frees the members without outlines, which stood for parts of wide ones.
void line_drop_empty_members(BK_LINE& line);
void line_count_alnum(BK_LINE& line);
/// Finds the line's left and right side anew.
void line_measure_width(BK_LINE& line);
void line_rotate(BK_LINE& line, Turn turn, I2COORD page_size);

/// Where the straight baseline passes a column.
inline double baseline_at(const BK_LINE& line, double x) { return line.slope * x + line.baseline; }

// Fits. They take the members that are high enough; `sub_line` picks those of one baseline.
constexpr int kWholeLine = -1;
void line_fit(BK_LINE& line, int min_height, int sub_line = kWholeLine);
/// Keeps the slope.
void refit_line(BK_LINE& line, int min_height, int sub_line = kWholeLine);
/// Puts the straight lines back to where the last refit had them.
void restore_fit(BK_LINE& line);
void line_set_slope(BK_LINE& line, double slope);
void line_height_estimate(BK_LINE& line, int min_height, int sub_line = kWholeLine);
void line_off_fit_share(BK_LINE& line, int min_height, int sub_line = kWholeLine);
/// Sets top and bottom to the reach of the members once the slope is taken out.
void line_deskewed_extent(BK_LINE& line, int ref_x, double max_height);
/// Widens the line's band, but not beyond `max_height`.
void line_widen_band(BK_LINE& line, double top, double bottom, double max_height);

// Measures.
/// The middle of their common width, or of the gap between them.
inline int line_overlap_mid_x(const BK_LINE& a, const BK_LINE& b) {
  return (std::max(a.left, b.left) + std::min(a.right, b.right)) / 2;
}
/// Common height of the lines' bands in the middle of their common width; negative: the gap between them.
double line_band_overlap(const BK_LINE& a, const BK_LINE& b);
/// From y to the nearest member over the stretch; INT_MAX when there is none.
int line_vertical_distance(const BK_LINE& line, int x0, int x1, int y);
bool line_is_sparse(const BK_LINE& line);
/// The size of the word that stands nearest to a stretch of the line; null when there is none.
TEXT_SIZE* line_nearest_word_size(const BK_LINE& line, int x0, int x1);

// Splitting and merging.
/// The new line starts with the member; null for the line's first one.
std::unique_ptr<BK_LINE> line_split_at(BK_LINE& line, CHAR_GROUP* member, double slope);
/// Leaves the other line empty.
void line_merge(BK_LINE& line, BK_LINE& other, double max_height);
/// Move those of the other line's members that belong to this one by their height on the page, or by their place along
/// the line; answer how many.
int line_take_from(BK_LINE& line, BK_LINE& other);
int line_take_overlapping(BK_LINE& line, BK_LINE& other);
/// Moves all members and flags them.
int line_take_all_flagged(BK_LINE& line, Flags<GroupFlag> flags, BK_LINE& other);

// Infos.
void rebuild_component_infos(BK_LINE& line);
COMPONENT_INFO* line_find_info(const BK_LINE& line, const CHAR_GROUP& member);
void line_reposition_info(BK_LINE& line, COMPONENT_INFO& info);

// Column profiles.
constexpr int kChopMargin = 1;  // columns beside a chop where a cut still follows it
void line_build_profiles(BK_LINE& line, int resolution);
void line_mark_chops(BK_LINE& line);

}  // namespace tevk
