/*
 * Shrinks the zones of a page to the letters that belong to them and settles what neighbouring
 * zones have in common. AdjustZoneCoords() gathers how far the letters of the flow zones reach,
 * gives those zones fitted rectangles, takes shared area from the zone without letters there, and
 * last deletes zones left without rectangles. Letters refer to their zones by index, so a deletion
 * has to lower the indices of the letters in later zones too. A zone that still has letters isn't
 * deleted.
 */
#include "engine/zones/zone_coordinates.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "host/page/page.h"

namespace tevk {
namespace {

constexpr RECERR kErrZoneCount = make_error(0x8004C414);
// With this flag a fitted zone gets its old region back, and the work ends after the fit: overlaps
// stay, and no zone is deleted.
constexpr uint32_t kKeepRegions = 0x80;
constexpr int kMostZones = 4096;
constexpr int kSideOverlap = 10;  // pixels by which parts of a zone side by side may reach into the gap between them

/// Where the letters of a zone lie.
struct LetterArea {
  int top;
  int bottom;
  std::vector<tagRECT> parts;  // for each rectangle of the zone how far its letters reach to both sides
};

bool meets(const LETTER& letter, const tagRECT& rect) {
  return rect.top < letter.bottom() && rect.bottom > letter.top && rect.left < letter.right() &&
         rect.right > letter.left;
}

void add_letter(std::optional<LetterArea>& area, const LETTER& letter, const CZone& zone) {
  const int margin = zone.Zflags.has(ZoneFlag::Inverse) ? 1 : 0;
  if (!area) {
    const tagRECT bounds = zone.bounding_rect();
    // Each part starts inside out, its left at the zone's right side, so that min and max take
    // over the sides of the first letter that meets the rectangle. Where no letter does, left
    // stays greater than right, which fitted_rects() takes as a sign to keep the full width.
    const tagRECT none{bounds.right, bounds.top, bounds.left, bounds.bottom};
    area = {letter.top - margin, letter.bottom() + 1, std::vector(zone.rects().size(), none)};
  }
  bool is_met = false;
  // A letter that reaches into several rectangles widens the part of each.
  for (size_t i = 0; i < area->parts.size(); ++i) {
    if (!meets(letter, zone.rects()[i])) continue;
    tagRECT& part = area->parts[i];
    part.left = std::min(part.left, letter.left - margin);
    part.right = std::max(part.right, letter.right() + 1);
    is_met = true;
  }
  if (!is_met) return;
  area->top = std::min(area->top, letter.top - margin);
  area->bottom = std::max(area->bottom, letter.bottom() + 1);
}

/// The left and right side of a rectangle.
struct Sides {
  int left;
  int right;

  explicit Sides(const tagRECT& rect) : left(rect.left), right(rect.right) {}
  Sides(int l, int r) : left(l), right(r) {}
  Sides mirrored() const { return {-right, -left}; }
  void give_to(tagRECT& rect) const { rect.left = left, rect.right = right; }
};

/// Lets two parts reach to each other that shrank away from the gap between them. `whole` are their sides before.
void close_gap(Sides& left, const Sides& whole_left, Sides& right, const Sides& whole_right) {
  // The left part reaches past the old left side of the right one. If it ends at 120 and the right
  // one shrank from 100 to 150, the right one now starts at max(120 - 10, 100) = 110.
  if (whole_right.left < left.right) {
    right.left = std::max(left.right - kSideOverlap, whole_right.left);
  } else if (whole_left.right <= right.left) {
    // Neither part reaches into the old width of the other, so both get their old sides back.
    left = whole_left;
    right = whole_right;
  } else {
    // Here the right part starts before the old end of the left one. If it starts at 80 and the
    // left one shrank from 100 to 60, the left one now ends at min(80 + 10, 100) = 90.
    left.right = std::min(right.left + kSideOverlap, whole_left.right);
  }
}

// Handles only parts that lie side by side; those that share columns keep their sides. When the
// earlier part is the right one, both are mirrored, so that one set of rules serves both orders:
// 150 to 200 and 0 to 100 become -200 to -150 and -100 to 0.
void close_gap(tagRECT& before, const tagRECT& whole_before, tagRECT& part, const tagRECT& whole) {
  Sides a(before), b(part);
  if (a.left < b.right && a.right <= b.left) {
    close_gap(a, Sides(whole_before), b, Sides(whole));
  } else if (a.left >= b.right) {
    a = a.mirrored(), b = b.mirrored();
    close_gap(a, Sides(whole_before).mirrored(), b, Sides(whole).mirrored());
    a = a.mirrored(), b = b.mirrored();
  }
  a.give_to(before);
  b.give_to(part);
}

/// The rectangles of a zone, shrunk to its letters.
std::vector<tagRECT> fitted_rects(const CZone& zone, const LetterArea& area) {
  const std::span<const tagRECT> whole = zone.rects();
  std::vector<tagRECT> rects = area.parts;
  for (size_t i = 0; i < rects.size(); ++i) {
    const bool has_letters = rects[i].left <= rects[i].right;
    rects[i] = {has_letters ? std::max(rects[i].left, whole[i].left) : whole[i].left, whole[i].top,
                has_letters ? std::min(rects[i].right, whole[i].right) : whole[i].right, whole[i].bottom};
    if (i > 0) close_gap(rects[i - 1], whole[i - 1], rects[i], whole[i]);
  }
  // Only the outer edges follow the letters, since inner edges are where the rectangles join. The
  // rectangles must be ordered from top to bottom, and there must be at least one.
  rects.front().top = std::max(rects.front().top, area.top);
  rects.back().bottom = std::min(rects.back().bottom, area.bottom);
  // Rectangles wholly above or below the letters are dropped. Of 0 to 50 and 50 to 100 with
  // letters from 10 to 40, one from 10 to 50 is left.
  const auto first = std::ranges::find_if(rects, [&](const tagRECT& rect) { return rect.bottom > area.top; });
  const auto end = std::find_if(first, rects.end(), [&](const tagRECT& rect) { return rect.top >= area.bottom; });
  return {first, end};
}

void fit_zones_to_letters(CPage& page, bool keep_regions) {
  std::vector<std::optional<LetterArea>> areas(page.OCRZoneCount());
  for (const LETTER& letter : page.GetLetters().GetText()) {
    if (letter.zone >= page.OCRZoneCount()) continue;
    const CZone& zone = page.OCRZone(letter.zone);
    if (zone.type == WT_FLOW && !zone.rects().empty()) add_letter(areas[letter.zone], letter, zone);
  }
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const CZone& zone = page.OCRZone(i);
    if (!areas[i] || zone.Zflags.has(ZoneFlag::FixedLayout)) continue;
    const std::vector<tagRECT> rects = fitted_rects(zone, *areas[i]);
    if (rects.empty()) continue;  // its letters lie outside of it
    // Taken before the new layout is set, so that the same region can be handed back after it.
    POLY_REGN* region = zone.region;
    page.SetOCRZoneLayout(i, rects);
    if (keep_regions) page.SetOCRZoneRegion(i, region);
  }
}

bool has_letter_in(CPage& page, int zone, const tagRECT& rect) {
  return std::ranges::any_of(page.GetLetters().GetText(), [&](const LETTER& letter) {
    return letter.zone == zone && letter.left <= rect.right && letter.right() >= rect.left &&
           letter.top <= rect.bottom && letter.bottom() >= rect.top;
  });
}

/// The zone that gives up what two have in common: the one without letters there. None when both have some.
std::optional<int> overlap_owner_zone(CPage& page, int first, int second, const tagRECT& common) {
  if (!has_letter_in(page, first, common)) return first;
  if (!has_letter_in(page, second, common)) return second;
  return {};
}

struct Overlap {
  int loser;  // the zone that gives it up
  tagRECT rect;
};

/// What two zones have in common goes to the one with letters there. False, and they stay as they are, where both have
/// some.
bool part_zones(CPage& page, int first, int second) {
  // Overlaps are collected first and subtracted later: a pair that can't be parted must stay
  // whole, and the rectangles mustn't change while the loops go through them.
  std::vector<Overlap> overlaps;
  for (const tagRECT& a : page.OCRZone(first).rects()) {
    for (const tagRECT& b : page.OCRZone(second).rects()) {
      const tagRECT common{std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
                           std::min(a.bottom, b.bottom)};
      if (common.is_empty()) continue;
      const std::optional<int> loser = overlap_owner_zone(page, first, second, common);
      if (!loser) return false;
      overlaps.push_back({*loser, common});
    }
  }
  for (const Overlap& overlap : overlaps) page.SubOCRZoneRect(overlap.loser, overlap.rect);
  return true;
}

bool are_text_and_graphic(const CZone& a, const CZone& b) {
  const auto reads = [](const CZone& zone) { return zone.type == WT_FLOW || zone.type == WT_TABLE; };
  return (reads(a) && b.type == WT_GRAPHIC) || (reads(b) && a.type == WT_GRAPHIC);
}

/// Up to the first two zones that can't be parted.
void resolve_zone_overlaps(CPage& page) {
  // While the page has its original image, text or table zones may go on overlapping graphics.
  const bool parts_graphics = !page.GetImage(kOriginalImage);
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    for (int j = i + 1; j < page.OCRZoneCount(); ++j) {
      const CZone& a = page.OCRZone(i);
      const CZone& b = page.OCRZone(j);
      if (!a.bounding_rect().overlaps(b.bounding_rect())) continue;
      if (!parts_graphics && are_text_and_graphic(a, b)) continue;
      if (!part_zones(page, i, j)) return;
    }
  }
}

void delete_zones_without_area(CPage& page) {
  // From the last to the first, so that a deletion doesn't move the zones still to be visited.
  for (int i = page.OCRZoneCount() - 1; i >= 0; --i) {
    if (page.OCRZone(i).rects().empty()) delete_empty_zone(page, i);
  }
}

}  // namespace

RECERR AdjustZoneCoords(CPage& page, uint32_t flags) {
  if (page.OCRZoneCount() == 0 || page.OCRZoneCount() > kMostZones) return kErrZoneCount;
  const bool keep_regions = flags & kKeepRegions;
  fit_zones_to_letters(page, keep_regions);
  if (keep_regions) return 0;
  resolve_zone_overlaps(page);
  delete_zones_without_area(page);
  return 0;
}

bool delete_empty_zone(CPage& page, int zone) {
  const std::span<LETTER> letters = page.GetLetters().GetText();
  if (std::ranges::find(letters, zone, &LETTER::zone) != letters.end()) return false;
  // Must happen while the zone's number is still known to be free of letters: when zone 2 goes,
  // letters of zone 3 become letters of zone 2.
  shift_letter_zone_indices(page, zone, 1);
  page.DeleteOCRZone(zone);
  return true;
}

void shift_letter_zone_indices(CPage& page, int zone, int by) {
  for (LETTER& letter : page.GetLetters().GetText()) {
    if (letter.zone > zone) letter.zone = static_cast<uint16_t>(letter.zone - by);
  }
}

void delete_zone_and_letters(CPage& page, int zone) {
  // The letters go first, or delete_empty_zone() would refuse.
  delete_letters(page, zone);
  delete_empty_zone(page, zone);
}

void delete_letters(CPage& page, int zone) {
  CLetterCont& letters = page.GetLetters();
  // Runs backwards because a deletion moves up the letters behind it, and asks for the text anew
  // each time as the container has changed.
  for (int i = letters.size() - 1; i >= 0; --i) {
    if (letters.GetText()[i].zone == zone) letters.DeleteLetter(i);
  }
}

}  // namespace tevk
