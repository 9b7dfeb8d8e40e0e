/*
 * Runs the whole way from regions and line boxes to frames on the page. Candidates are gathered,
 * settled with the text that crosses them, then with each other, and checked against tables,
 * pictures, lines and user zones; the survivors are inserted. The list of candidates begins with
 * one entry for each region, in the order of the regions, and no step may remove or reorder
 * entries, because insertion pairs them up again. The page colour comes last, since the checks and
 * the insertion may both offer one.
 */
#include "engine/zones/frames/frames.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <vector>

#include "engine/model/regions/region.h"
#include "engine/params/zones.h"
#include "engine/zones/frames/frame_checks.h"
#include "engine/zones/frames/host_frames.h"
#include "engine/zones/frames/line_boxes.h"
#include "host/base/host_settings.h"
#include "host/base/log.h"
#include "host/base/settings.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// The frames after each step as text, for the developer.
class FrameDump {
 public:
  FrameDump() {
    // Without the switch the file stays closed and writing to the stream has no effect, so callers
    // need not ask. If the file cannot be opened, the switch is turned off and later dumps do not
    // try again.
    if (!cpparse_writeoutlinetree) return;
    if (const auto path = debug_file("frame.txt")) file_.open(*path);
    if (!file_.is_open()) cpparse_writeoutlinetree = 0;
  }
  void title(const char* text) { file_ << text; }
  void line(const char* name, const tagRECT& rect, const FRAME_CHECK& check) {
    file_ << '\n'
          << name << ':' << rect.left << ", " << rect.top << ", " << rect.right << ", " << rect.bottom
          << ",state: " << check.state.word() << '\n';
  }

 private:
  std::ofstream file_;
};

void log_overlapping_frame() { log_text(LogModule::engine, 6, "vornafaceC", __LINE__, "Overlapping frame \n"); }

/// Whether a frame may grow over the zones that cross it: by less than a fifth, and without crossing others.
bool can_grow(const FRAME_CHECK& check, const CPage& page) {
  // For a frame of 1000 the grown one has to stay below 1200: 1199 passes, 1200 does not.
  return check.min.area() < 6 * check.rect.area() / 5 &&
         count_crossing_zone_rects(check.min, page, ZoneKind::text) == 0;
}

/// Text across a frame's border: the frame shrinks to the text inside, grows over the text around, or goes.
void settle_crossing_text(FRAME_CHECK& check, const CPage& page) {
  if (!check.state.has(FrameState::crossed) || check.is_fixed()) {
    // Gives `min` a value also where no text crosses or the border is fixed.
    check.min = check.rect;
  } else if (check.inner_count > 0 && count_crossing_zone_rects(check.inner, page, ZoneKind::text) == 0) {
    // Shrinking is tried before growing, but it needs text inside that no other text zone crosses.
    shrink_frame_to_zones(check, page, ZoneKind::text);
  } else if (can_grow(check, page)) {
    check.rect = check.min;
    // Remembered so that the growth can be taken back when this frame turns out to cross another.
    check.state.set(FrameState::grown);
  } else {
    check.drop();
  }
}

/// One for each region, then those for boxes that only lines draw.
std::vector<FRAME_CHECK> find_candidates(const FrameStep& step, const ISLIST<POLY_REGN>& regions,
                                         const std::vector<tagRECT>& line_boxes) {
  const CPage& page = step.page;
  std::vector<FRAME_CHECK> checks;
  for (POLY_REGN* region : regions) {
    FRAME_CHECK check = init_frame_check(*region, step.palette, page, step.retain_colours);
    // A broken border yields a dropped entry rather than none, to keep the list in step with the
    // regions.
    checks.push_back(has_broken_border(check.rect, page) ? FRAME_CHECK() : check);
  }
  for (const tagRECT& box : line_boxes) {
    // Boxes accepted earlier in this loop are in the list too, so two boxes that share a border do
    // not both get in.
    const bool is_known = std::ranges::any_of(
        checks, [&](const FRAME_CHECK& check) { return !check.is_dropped() && share_border(check.rect, box, page); });
    if (!is_known && !has_broken_border(box, page)) checks.push_back(init_frame_check(box, page));
  }
  return checks;
}

/// The colour of a zone that covers the whole page; white is none.
std::optional<Colour> page_colour_from_page_zone(const CPage& page) {
  if (page.OCRZoneCount() != 1 || page.OCRZone(0).type != WT_FORM) return std::nullopt;
  const CZone& zone = page.OCRZone(0);
  const CImage* image = page.GetImage(kOcrImage);
  if (!image || zone.rects().size() != 1 || zone.rects()[0] != tagRECT{0, 0, image->x_size(), image->y_size()}) {
    return std::nullopt;
  }
  // White is returned as an undefined colour, not as nullopt: the caller then makes the page white
  // instead of falling back to the colour that the frames offered.
  return zone.colour == kWhite ? kUndefinedColour : zone.colour;
}

}  // namespace

void add_frames(CPage& page, const ISLIST<POLY_REGN>& other_regions, const Palette* palette) {
  const int retained = retain_colour;
  const std::vector<tagRECT> line_boxes = find_line_boxes(page);
  // With nothing to frame, the page keeps its colour if `retain_colour` is 1, or if it is 2 and
  // the page is black; otherwise it turns white.
  if (other_regions.empty() && line_boxes.empty()) {
    const bool keeps_colour = retained == 1 || (retained == 2 && page.GetPageColor() == kBlack);
    if (!keeps_colour) page.SetPageColor(kWhite);
    return;
  }
  FrameStep step{.page = page, .palette = palette, .retain_colours = retained != 0};
  std::vector<FRAME_CHECK> checks = find_candidates(step, other_regions, line_boxes);
  if (drop_overlapping_frame(checks)) log_overlapping_frame();

  FrameDump dump;
  dump.title("\nBegin:\n");
  for (FRAME_CHECK& check : checks) {
    dump.line("normal", check.rect, check);
    if (!check.is_dropped()) settle_crossing_text(check, page);
    dump.line("min", check.min, check);
  }
  if (resolve_overlapping_frames(checks, page)) log_overlapping_frame();
  dump.title("\n CheckNormalFrame utan:\n");
  for (FRAME_CHECK& check : checks) {
    // The crossed and grown marks have served their purpose in `resolve_overlapping_frames` and
    // are cleared.
    if (!check.is_dropped()) check.state = FrameState::frame;
    dump.line("normal", check.rect, check);
  }

  CheckFrame(step, checks);
  drop_line_frames(checks, page);
  check_frames_against_user_zones(step, checks);
  auto check = checks.begin();
  // Advances for dropped entries too, so after the last region the iterator stands at the first
  // line box.
  for (POLY_REGN* region : other_regions) insert_host_frame(step, *region, *check++);
  for (; check != checks.end(); ++check) insert_line_frame(page, *check);
  dump.title("\n CheckGraphics utan:\n");
  for (const FRAME_CHECK& each : checks) {
    dump.line("normal", each.rect, each);
    dump.line("min", each.min, each);
  }
  dump.title("\nEnd.\n");

  // Where the original image exists, the page colour is left as it is.
  if (page.GetImage(kOriginalImage)) return;
  const Colour colour = page_colour_from_page_zone(page).value_or(step.page_colour);
  page.SetPageColor(is_defined(colour) ? colour : kWhite);
}

}  // namespace tevk
