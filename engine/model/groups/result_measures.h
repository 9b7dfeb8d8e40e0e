#pragma once
// What can be measured and drawn of a recognition result. `groups` is always the list that its groups stand in.
#include <cstdint>
#include <functional>

#include "host/base/geometry.h"
#include "host/base/list.h"
#include "host/image/image.h"

namespace tevk {

class CHAR_GROUP;
class CHAR_RESULT;
class POLY_REGN;
class POLY_STEP;

int result_perimeter(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups);
int result_area(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups);
bool result_is_compact(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups);
double result_mean_outline_measure(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups);
/// The columns that the result shares with a group before or after it.
int result_neighbour_overlap(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups);
/// Joins to `box` what the run covers within the rows.
void groups_extent_in_rows(const CHAR_RESULT& result, int y0, int y1, const DLIST<CHAR_GROUP>& groups, I2BOX& box);

struct OutlinesAboveMean {
  int count = 0;  // outlines that end above the mean row, as dots and accents do
  POLY_STEP* first = nullptr;
  POLY_STEP* second = nullptr;  // the last one after the first
  int body_top = 0;             // smallest top row of the others; the box's bottom when there is none
};
OutlinesAboveMean result_outlines_above_mean(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups);

/// The taller first, but a mark above another outline behind that one.
ISLIST<POLY_STEP> result_collect_outlines(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups);

/// 1 for strokes that lean, -1 for upright ones, 0 when the letter doesn't tell.
int result_slant_vote(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups);
/// How wide the upper half is across the slant of the strokes, and how far the quarter below reaches beyond it on the
/// left and on the right; in pixels times the length of the slant.
struct SlantBandExtents {
  int width = 0;
  int left_offset = 0;
  int right_offset = 0;
};
SlantBandExtents result_slant_band_extents(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups);

/// Notes in the result's flags whether a group of its run is held, and answers that.
bool result_update_held(CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups);

/// Gets the result, a small outline of it and the region. Answers true when it replaced the result.
using SmallOutlineCallback = std::function<bool(CHAR_RESULT*& result, POLY_STEP& outline, POLY_REGN& region)>;
/// Shows the callback every outline of the run that is less than a quarter of the largest. Returns the largest area.
int region_for_each_small_outline(CHAR_RESULT* result, POLY_REGN& region, const SmallOutlineCallback& callback);

/// Which readings of a tall stroke its overhangs allow.
enum StrokeReading : uint8_t {
  kMayBeOne = 1,
  kMayBeCapitalI = 2,
  kMayBeSmallL = 4,
  kMayBeSlashedL = 8,
};
/// A sum of StrokeReading bits. `font_slant` is as `group_slant` tells it; `slashed_l` also looks for U+0142.
int result_analyse_overhangs(const CHAR_RESULT& result, I2COORD font_slant, bool slashed_l,
                             const DLIST<CHAR_GROUP>& groups);

/// Gives the result a bitmap and the group traced from it; its top left corner lies at `offset` on the page.
void result_attach_image(CHAR_RESULT& result, const PIXELS& bitmap, I2COORD offset);
void result_release_image(CHAR_RESULT& result);

struct Margins {
  int left = 0;
  int top = 0;
  int right = 0;
  int bottom = 0;
};
/// A 1-bit image of the result's ink alone.
PIXELS result_render(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups, const Margins& margins = {});
/// The same upside down; empty for a result that has nothing but a bitmap.
PIXELS result_render_rotated(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups, const Margins& margins = {});

}  // namespace tevk
