/*
 * Turns regions and line boxes into frame candidates and settles conflicts between them. A new
 * candidate is measured against the text zones: parts inside are counted and joined in `inner`,
 * parts across the border widen `min` and mark it as crossed. `inner` then serves as the core that
 * shrinking has to keep and, by its count, as the measure of which of two frames gives way.
 * Dropped candidates stay in their list, so that positions do not shift; the pair loops for
 * crossings and duplicates skip them.
 */
#include "engine/zones/frames/frame_candidates.h"

#include <algorithm>

#include "engine/model/regions/rect_area.h"
#include "engine/model/regions/region.h"
#include "engine/params/zones.h"
#include "host/page/page.h"

namespace tevk {
namespace {

// Forms belong to neither kind, and types other than form, table and graphic count as text.
bool is_of_kind(const CZone& zone, ZoneKind kind) {
  const bool has_own_border = zone.type == WT_TABLE || zone.type == WT_GRAPHIC;
  return kind == ZoneKind::text ? !has_own_border && zone.type != WT_FORM : has_own_border;
}

template <class Visit>
void for_zone_rects(const CPage& page, ZoneKind kind, Visit visit) {
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    if (!is_of_kind(page.OCRZone(i), kind)) continue;
    for (const tagRECT& rect : page.OCRZone(i).rects()) visit(rect);
  }
}

void collect_frame_zones(FRAME_CHECK& check, const CPage& page) {
  for_zone_rects(page, ZoneKind::text, [&check](const tagRECT& rect) {
    if (!rect.overlaps(check.rect)) return;
    if (check.rect.contains(rect)) {
      // The first part replaces `inner` instead of joining it, or the rectangle's initial value
      // would be drawn into the union.
      if (check.inner_count++ == 0) check.inner = rect;
      check.inner |= rect;
    } else {
      // `min` has a meaning from the first crossing part on; before that it is not set here.
      if (!check.state.has(FrameState::crossed)) check.min = check.rect;
      check.min |= rect;
      check.state.set(FrameState::crossed);
    }
  });
}

// Containment does not count: areas of 100 and 50 that share 50 are nested, those that share 20
// overlap partly.
bool rects_overlap_partly(const tagRECT& a, const tagRECT& b) {
  const int64_t common = rect_overlap_area(a, b);
  return common != 0 && common != a.area() && common != b.area();
}

/// The one with less text; the second when both have as much.
FRAME_CHECK& poorer(FRAME_CHECK& a, FRAME_CHECK& b) { return a.inner_count < b.inner_count ? a : b; }

/// A frame that had grown over the zones around it goes back to its text, if that stands apart.
void take_back_growth(FRAME_CHECK& check, const CPage& page) {
  if (!check.state.has(FrameState::grown)) return;
  // When other text crosses even the frame's own text, no border around `inner` could part them.
  if (count_crossing_zone_rects(check.inner, page, ZoneKind::text) > 0) {
    check.drop();
  } else {
    shrink_frame_to_zones(check, page, ZoneKind::text);
  }
}

/// Tells whether one of two frames that cross each other was dropped.
bool resolve_crossing(FRAME_CHECK& a, FRAME_CHECK& b, const CPage& page) {
  // The frame whose border cuts the other's text gives way. If the text of `a` crosses `b` but not
  // the reverse, `b` shrinks; if neither or both cross, `a` shrinks, and with both `b` does too.
  // When the texts themselves overlap partly, shrinking cannot help and one frame goes.
  const bool a_text_crosses = rects_overlap_partly(a.inner, b.rect);
  const bool b_text_crosses = a_text_crosses && rects_overlap_partly(a.rect, b.inner);
  if (b_text_crosses && rects_overlap_partly(a.inner, b.inner)) {
    poorer(a, b).drop();
    return true;
  }
  if (a_text_crosses) take_back_growth(b, page);
  if (!a_text_crosses || b_text_crosses) {
    take_back_growth(a, page);
    shrink_frame_to_zones(a, page, ZoneKind::text);
  }
  if (a_text_crosses) shrink_frame_to_zones(b, page, ZoneKind::text);
  return false;
}

}  // namespace

// Marks the parent as a side effect, so that the parent can later stand for its own parent in the
// same way. Children of kind POLYT_STEP do not count as content. A second call gives the same
// answer, since the mark on the parent is not among the conditions.
bool stands_for_parent(POLY_REGN& region) {
  POLY_REGN* parent = as_region(region.parent);
  if (!region.test_flags(RegionFlag::protected_zone) || !parent) return false;
  if (parent->region_type != BOX_REGN && parent->region_type != CONT_REGN) return false;
  int areas = 0;
  for (const POLY_BASE* child : parent->children) areas += child->kind != POLYT_STEP;
  if (areas != 1) return false;
  parent->set_flags(RegionFlag::protected_zone, true);
  return true;
}

FRAME_CHECK init_frame_check(POLY_REGN& region, const Palette* palette, const CPage& page, bool retain_colours) {
  FRAME_CHECK check;
  const bool is_box = region.region_type == BOX_REGN;
  const bool is_coloured =
      retain_colours && palette && (is_box || region.region_type == CONT_REGN) && region.get_color() != kNoColour;
  // `stands_for_parent` comes last because it changes the parent: regions that could not become
  // frames must not reach it.
  if ((!is_box && !is_coloured) || stands_for_parent(region)) return check;
  // This replaces the whole candidate and sets `is_drawn`, so colour and `is_drawn` have to follow
  // it.
  check = init_frame_check(to_rect(region.box), page);
  check.colour = region.get_color();
  check.is_drawn = is_box && region.frame_width > 0;
  return check;
}

FRAME_CHECK init_frame_check(const tagRECT& box, const CPage& page) {
  FRAME_CHECK check;
  // Set before the zones are collected, as this assignment would wipe out the crossed mark.
  check.state = FrameState::frame;
  check.rect = box;
  check.is_drawn = true;
  collect_frame_zones(check, page);
  return check;
}

// A zone part that encloses the rectangle counts as crossing too, since the rectangle does not
// contain it.
int count_crossing_zone_rects(const tagRECT& rect, const CPage& page, ZoneKind kind) {
  int count = 0;
  for_zone_rects(page, kind, [&](const tagRECT& other) { count += rect.overlaps(other) && !rect.contains(other); });
  return count;
}

void shrink_frame_to_zones(FRAME_CHECK& check, const CPage& page, ZoneKind kind) {
  tagRECT rect = check.rect;
  for_zone_rects(page, kind, [&](const tagRECT& other) {
    // Each part is tested against the rectangle as shrunk so far. With a frame from 0 to 100, text
    // inside from 10 to 60 and a full-height part from 80 to 120, the piece from 0 to 80 holds the
    // text and becomes the frame. If no piece holds all of `inner`, that part goes on crossing.
    if (!rect.overlaps(other) || rect.contains(other)) return;
    for (const tagRECT& piece : rect_subtract(rect, other)) {
      if (!piece.contains(check.inner)) continue;
      rect = piece;
      return;
    }
  });
  check.rect = rect.contains(check.inner) ? rect : check.inner;
}

bool drop_overlapping_frame(std::span<FRAME_CHECK> checks) {
  for (size_t i = 0; i < checks.size(); ++i) {
    for (size_t j = i + 1; j < checks.size(); ++j) {
      if (!rects_overlap_partly(checks[i].inner, checks[j].inner)) continue;
      // One pair is settled per call; later pairs are not looked at.
      poorer(checks[i], checks[j]).drop();
      return true;
    }
  }
  return false;
}

bool resolve_overlapping_frames(std::span<FRAME_CHECK> checks, const CPage& page) {
  bool any_dropped = false;
  for (size_t i = 0; i < checks.size(); ++i) {
    for (size_t j = i + 1; j < checks.size() && !checks[i].is_dropped(); ++j) {
      // Tested with the rectangles that earlier pairs have left, which may have shrunk since the
      // loop began.
      if (checks[j].is_dropped() || !rects_overlap_partly(checks[i].rect, checks[j].rect)) continue;
      any_dropped |= resolve_crossing(checks[i], checks[j], page);
    }
  }
  return any_dropped;
}

int rects_nearly_equal(const tagRECT& a, const tagRECT& b) {
  // A positive common area also guards the division, as the outer area is then positive too. The
  // percentage is cut to a whole number: 969 of 1000 gives 96, which has to exceed the rate.
  const int64_t common = rect_overlap_area(a, b);
  const auto fills = [common](const tagRECT& inner, const tagRECT& outer) {
    return common > 0 && common == inner.area() && 100 * common / outer.area() > cpparse_frameequalrate;
  };
  return fills(a, b) ? 1 : fills(b, a) ? 2 : 0;
}

void drop_duplicate_frames(std::span<FRAME_CHECK> checks) {
  for (size_t i = 0; i < checks.size(); ++i) {
    for (size_t j = i + 1; j < checks.size() && !checks[i].is_dropped(); ++j) {
      if (checks[j].is_dropped() || checks[i].colour != checks[j].colour) continue;
      // The inner one goes; of two identical frames that is the first, which ends its inner loop.
      if (const int inner = rects_nearly_equal(checks[i].rect, checks[j].rect)) checks[inner == 1 ? i : j].drop();
    }
  }
}

void colour_zones_in_rect(CPage& page, const tagRECT& rect, bool white) {
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const CZone& zone = page.OCRZone(i);
    if (is_of_kind(zone, ZoneKind::text) && !is_defined(zone.colour) && rect_array_hit(rect, zone.rects()))
      page.SetOCRZoneColor(i, white ? kWhite : kBlack);
  }
}

bool reaches_sides(const tagRECT& table, const tagRECT& frame, const CImage& image, int part) {
  // With 300 dpi and a part of 20 the tolerance is 15 pixels: a side that falls short by 14 still
  // reaches, by 15 it does not.
  const int dx = image.x_resolution() / part, dy = image.y_resolution() / part;
  return table.left < frame.left + dx && table.top < frame.top + dy && table.right > frame.right - dx &&
         table.bottom > frame.bottom - dy;
}

}  // namespace tevk
