/*
 * Turns the text areas of a cell map into text regions below a given region and hands them its
 * character groups. Hints and page tags are asked first; then the region is either kept whole or
 * searched. The search traces areas, lets white space cut them unless the tree was given, traces
 * again, and works from the largest area down. These steps change the map and the region's lists
 * that later ones read, so their order matters. Marks on rules come last, since they need finished
 * areas with letters.
 */
#include "engine/decomp/find_text.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "engine/decomp/decomposition_run.h"
#include "engine/decomp/gaps/centre_profile.h"
#include "engine/decomp/gaps/segment_search.h"
#include "engine/decomp/gaps/turned_text_runs.h"
#include "engine/decomp/maps/map_codes.h"
#include "engine/decomp/maps/map_drawing.h"
#include "engine/decomp/maps/map_regions.h"
#include "engine/decomp/region_clip.h"
#include "engine/decomp/region_groups.h"
#include "engine/decomp/region_stats.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/clump.h"
#include "engine/model/regions/region.h"
#include "engine/params/decomp.h"
#include "engine/run/debug_log.h"
#include "engine/run/run_state.h"
#include "host/base/parameter.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// A region whose groups' alignment scores sum up to more is dense text.
INT_THRESHOLD dense_text_score{750};

/// On a page with structure tags: whether nothing around the region can be text.
bool is_ruled_out_by_tags(const DecompositionRun& run, const POLY_REGN& region) {
  const CPage* page = run.image->get_cpage();
  if (!page || !page->GetPreprocFlags().has(PreprocFlag::Tagged)) return false;
  if (page->GetPreprocFlags().has(PreprocFlag::NotTagged)) return false;
  // The nearest enclosing region with a decided hint settles the matter, and protection gathers on
  // the way up to it. A region whose undecided parent is protected is not ruled out by a
  // grandparent's no.
  bool is_protected = region.test_flags(RegionFlag::protected_zone);
  for (const POLY_BASE* above = region.parent; above; above = above->parent) {
    const POLY_REGN* outer = as_region(above);
    if (!outer) continue;
    is_protected = is_protected || outer->test_flags(RegionFlag::protected_zone);
    if (outer->text_hint() != Hint::undecided) return outer->text_hint() == Hint::no && !is_protected;
  }
  return false;
}

// Asks the region itself and the root of its tree; a yes on a region between them does not count.
// The root may be no region, hence the null test.
bool is_sure_text(const POLY_REGN& region) {
  const POLY_BASE* top = &region;
  while (top->parent) top = top->parent;
  const POLY_REGN* root = as_region(top);
  return region.text_hint() == Hint::yes || (root && root->text_hint() == Hint::yes);
}

// The bar is exclusive: at the default of 750, a score of 750 marks plain text and 751 adds
// dense_area.
void mark_text_area(const POLY_REGN& text, int score, const RegionMaps& maps) {
  mark_region_cells(text, maps, score > dense_text_score ? cell::text_area | cell::dense_area : cell::text_area);
}

/// Tells the debug log in how many columns and rows the characters of fixed pitch stand. No search relies on it.
void log_pitch(const DecompositionRun& run, const POLY_REGN& region) {
  constexpr int kSteepest = 100;  // thousandths
  constexpr std::size_t kMostPeaks = 1000;
  const CPage* page = run.image->get_cpage();
  const int slope = page ? static_cast<int>(page->GetActSlope()) : 0;
  const auto peaks = [&](Axis axis, int resolution) {
    // A slope beyond 100 thousandths either way, say 101, is taken as 0, so the centres are
    // counted without a shift.
    const int known = std::abs(slope) > kSteepest ? 0 : slope;
    return find_profile_peaks(group_centre_profile(region, axis, known, resolution), kMostPeaks).size();
  };
  debug_log_line("Pitch profile: %zu columns, %zu rows\n", peaks(Axis::horizontal, run.image->x_resolution()),
                 run.finds_rotated_text() ? peaks(Axis::vertical, run.image->y_resolution()) : 0);
}

/// Lets white space cut the areas into pieces; the region keeps the gaps.
void separate_areas(const DecompositionRun& run, POLY_REGN& region, const RegionMaps& maps, DLIST<POLY_REGN>& areas) {
  if (pparse_fixpitch_run && debug_log_is_on()) log_pitch(run, region);
  DLIST<CLUMP> gaps;
  const SegmentSearch search{.classes = maps.classes, .scores = maps.scores, .rows_only = is_sure_text(region)};
  find_region_segments(search, areas, gaps);
  if (run.finds_rotated_text()) find_rotated_region_segments(search, areas, gaps);
  track_all_text_runs(maps.classes, maps.scores, gaps, run.finds_rotated_text());

  // Up to here the gaps are in map cells. Ends are places, so they are scaled and shifted;
  // thickness and length are sizes and are only scaled. With cells of 4 pixels and an origin at x
  // = 100, an end at 10 would move to 140, and a length of 10 would become 40.
  const F4COORD origin = maps.origin;
  for (CLUMP* gap : gaps) {
    gap->end_a = gap->end_a * kCellSize + origin;
    gap->end_b = gap->end_b * kCellSize + origin;
    gap->thickness *= kCellSize;
    gap->length *= kCellSize;
  }
  region.white_gaps.splice_back(gaps);
}

bool touches_rule(const CHAR_GROUP& group, const DLIST<CLUMP>& rules) {
  constexpr int kTouching = 3;  // pixels
  I2BOX around = group.box;
  around.outset(kTouching, kTouching);
  for (const CLUMP* rule : rules) {
    if (rule->box.overlaps(around)) return true;
  }
  return false;
}

/// Whether a mark stands beside a letter, less than the letter's height away.
bool stands_beside(const I2BOX& mark, const I2BOX& letter) {
  // For a letter from y = 100 to 140, a mark may be 80 high, has to begin before 150 and end after
  // 100, and needs a sideways gap under 40. The extra quarter of the height lets in commas that
  // hang below the letter.
  const int height = letter.height();
  return mark.height() <= 2 * height && mark.top < letter.bottom + height / 4 && mark.bottom > letter.top &&
         -mark.h_overlap(letter) < height;
}

/// A text area with the boxes of its letters, which thousands of marks are held against.
struct TextLetters {
  POLY_REGN* text;
  std::vector<I2BOX> letters;
};

std::vector<TextLetters> letters_of_text_areas(const POLY_REGN& region) {
  std::vector<TextLetters> areas;
  for (POLY_BASE* child : region.children) {
    POLY_REGN* text = as_region(child);
    if (!text || text->region_type != TEXT_REGN) continue;
    TextLetters& area = areas.emplace_back(text);
    for (const CHAR_GROUP* letter : text->groups) area.letters.push_back(letter->box);
  }
  return areas;
}

/// The text area with letters beside a mark; null for none.
TextLetters* find_text_around(const I2BOX& mark, std::vector<TextLetters>& areas) {
  constexpr int kMargin = 2 * kCellSize;
  for (TextLetters& area : areas) {
    I2BOX around = area.text->box;
    around.outset(kMargin, kMargin);
    // The box test spares the walk over the letters of areas that lie elsewhere. The first area
    // that passes both tests gets the mark.
    if (!around.contains(mark)) continue;
    if (std::ranges::any_of(area.letters, [&](const I2BOX& letter) { return stands_beside(mark, letter); })) {
      return &area;
    }
  }
  return nullptr;
}

/// Full stops, commas and pieces of letters that stand on a rule share its cells, which are no text. They go to the
/// letters beside them.
void take_marks_on_rules(POLY_REGN& region) {
  // Gathered first, because the loop below removes groups from the list that is walked here.
  std::vector<CHAR_GROUP*> marks;
  for (CHAR_GROUP* group : region.groups) {
    if (touches_rule(*group, region.rule_lines)) marks.push_back(group);
  }
  if (marks.empty()) return;
  std::vector<TextLetters> areas = letters_of_text_areas(region);
  for (CHAR_GROUP* mark : marks) {
    if (run_is_cancelled()) return;
    TextLetters* area = find_text_around(mark->box, areas);
    if (!area) continue;
    region.groups.remove(mark);
    area->text->groups.append_at_end(mark);
    // From now on the mark counts as a letter, so a later mark can be taken for standing beside
    // it.
    area->letters.push_back(mark->box);
    for (POLY_STEP* outline : mark->outlines) {
      // Has to come before add_child, while outline->parent still names the old holder.
      outline->parent->children.remove(outline);
      area->text->add_child(outline);
    }
  }
}

void search_text_areas(const DecompositionRun& run, POLY_REGN& region, const RegionMaps& maps) {
  DLIST<POLY_REGN> areas;
  regions_from_map(maps.classes, MapLevels::outer_and_holes, areas);
  if (!run.tree_given) separate_areas(run, region, maps, areas);
  regions_from_map(maps.classes, MapLevels::outer, areas);
  // Cleared before the empty test, so that a region without areas loses these bits too.
  clear_map_bits(maps.classes, cell::upright | cell::vertical);

  if (areas.empty()) return;

  // The largest takes the groups that it shares with smaller ones.
  areas.sort(compare_area_desc);
  OPEN_GROUPS groups(region.groups, region.box);
  while (POLY_REGN* text = areas.pop_front()) {
    // The popped area belongs to this loop until add_child. After a cancel the loop runs on to
    // delete the rest instead of leaving them in the list.
    if (run_is_cancelled()) {
      delete_poly(text);
      continue;
    }
    move_to_page(*text, maps);
    const std::optional<int> score = collect_region_groups(groups, *text, SmallGroups::refuse);
    // Tests for a value, not for zero: an area that scores 0 is kept.
    if (!score) {
      delete_poly(text);
      continue;
    }
    clip_outline_to_box(*text, region.box);
    region.add_child(text);
    mark_text_area(*text, *score, maps);
  }
  take_marks_on_rules(region);
}

void take_whole_region(POLY_REGN& region, const RegionMaps& maps) {
  clear_map_bits(maps.classes, cell::upright | cell::vertical);
  mark_text_area(region, settle_region_groups(region), maps);
  region.set_flags(RegionFlag::inverse, text_group_area(region) > 0);
}

}  // namespace

void find_text(const DecompositionRun& run, POLY_REGN& region, const RegionMaps& maps) {
  if (region.text_hint() == Hint::no || is_ruled_out_by_tags(run, region)) return;
  // A yes hint alone does not keep the region whole: with another type it is searched, and
  // separate_areas, if it runs, sets rows_only.
  if (region.text_hint() == Hint::yes && region.region_type == TEXT_REGN) {
    take_whole_region(region, maps);
  } else {
    search_text_areas(run, region, maps);
  }
}

}  // namespace tevk
