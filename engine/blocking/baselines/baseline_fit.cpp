/*
 * Takes the lines of a page from their members through straight fits and curves to letter heights.
 * The straight fits come first, then the lines are sorted and merged, and a search for changes of
 * letter size may split them before each gets its curve. Regions with x_heights_done set are
 * passed over by the basebox, splitting and fitting steps, but not by the merging or the steps
 * after the fits. The offsets kept in a line's infos are rewritten by every measurement, so the
 * order of measuring matters.
 */
#include "engine/blocking/baselines/baseline_fit.h"
#include "engine/blocking/baselines/baseline_adoption.h"
#include "engine/blocking/baselines/baseline_clusters.h"
#include "engine/blocking/baselines/baseline_pieces.h"
#include "engine/blocking/baselines/height_jumps.h"
#include "engine/blocking/baselines/line_baseboxes.h"
#include "engine/blocking/baselines/straight_baseline.h"
#include "engine/blocking/blocking_page.h"
#include "engine/blocking/line_ops.h"
#include "engine/blocking/sizes/x_heights.h"
#include "engine/blocking/text_lines/line_assign.h"
#include "engine/model/regions/region.h"
#include "engine/run/run_state.h"
#include "engine/run/stage.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

constexpr int kFewestForCurve = 5;  // members on the baseline
INT_THRESHOLD splits_at_height_jumps{1};
INT_THRESHOLD adopts_baselines{1};  // 0: every baseline is trusted

void make_region_baseboxes(POLY_REGN& region, BlockingPage& page) {
  BK_REGN& bk_regn = blocking_of(region);
  int pieces = 0;
  std::size_t members = 0;
  for (TEXT_LINE* text_line : region.text_lines) {
    end_if_cancelled();
    BK_LINE& line = *bk_line_of(*text_line);
    pieces += make_line_baseboxes(line, page, bk_regn.size_hint);
    members += line.members.size();
    fit_straight(line, bk_regn);
  }
  // Pieces per member: 12 pieces among 60 members give 0.2. A region without members gets 0
  // instead of a division by zero.
  region.split_rate = members > 0 ? static_cast<float>(pieces) / static_cast<float>(members) : 0;
}

void make_baseboxes(BlockingPage& page) {
  for (POLY_REGN* region : page.text_regions) {
    if (!blocking_of(*region).x_heights_done) make_region_baseboxes(*region, page);
  }
  // Begins only when the loop above has gone through all regions, and takes in those that it
  // skipped.
  for (POLY_REGN* region : page.text_regions) sort_and_merge_lines(*region);
}

void split_at_height_jumps(BlockingPage& page) {
  for (POLY_REGN* region : page.text_regions) {
    const bool is_searched = !page.pdf_parse || region->text_lines.size() == 1;
    if (!blocking_of(*region).x_heights_done && is_searched) split_at_height_jumps(*region);
  }
}

/// Lines that are split off are fitted in their turn.
void fit_baselines(POLY_REGN& region) {
  // The next line is looked up after the fit, so a line that was split off behind this one has its
  // turn next.
  for (TEXT_LINE* line = region.text_lines.front(); line; line = region.text_lines.next_of(line)) {
    end_if_cancelled();
    set_straight_baseline(*line);
    fit_line_baseline(region.text_lines, *line, blocking_of(region));
  }
}

}  // namespace

void make_line_metrics(BlockingPage& page) {
  make_baseboxes(page);
  notify_stage_change(3, "Make Basebox", "Fit Baselines", StageStop::as_before);
  // Has to come before the fits: the lines it splits off are then in the list that fit_baselines
  // walks.
  if (splits_at_height_jumps) split_at_height_jumps(page);
  for (POLY_REGN* region : page.text_regions) {
    if (!blocking_of(*region).x_heights_done) fit_baselines(*region);
  }
  notify_stage_change(3, "Fit Baselines", "Make Xheights", StageStop::as_before);
  make_xheights(page.text_regions, page.text_sizes);
  if (adopts_baselines) adopt_baselines(page.text_regions);
}

void set_straight_baseline(TEXT_LINE& line) {
  const BK_LINE& bk_line = *bk_line_of(line);
  baseline_curve_set_line(line.baseline, bk_line.right, bk_line.right * bk_line.slope, bk_line.baseline);
}

void fit_line_baseline(DLIST<TEXT_LINE>& lines, TEXT_LINE& text_line, const BK_REGN& region) {
  BK_LINE& line = *bk_line_of(text_line);
  if (line.infos.empty()) return;
  BASELINE_CURVE& curve = text_line.baseline;
  // The clusters need measured offsets, so this comes before their constructor.
  curve.fit_error = measure_offsets(line.infos, curve);
  BASELINE_CLUSTERS clusters(line, region);
  CHAR_GROUP* second = clusters.find_second_baseline();
  if (second && split_text_line(lines, text_line, second, region)) {
    if (line.infos.empty()) return;
    // The split took members away. Offsets are renewed for those that are left, and the clusters
    // forget the others before they choose.
    curve.fit_error = measure_offsets(line.infos, curve);
    clusters.forget_lost_members();
  }

  const ChosenBaseline chosen = clusters.choose_baseline();
  const int count = static_cast<int>(chosen.members.size());
  fit_straight_to(line, chosen.index, count, region);
  BASELINE_CURVE trial;
  baseline_curve_set_line(trial, line.right, line.right * line.slope, line.baseline);
  trial.fit_error = measure_piece(chosen.members, trial.pieces[0]);
  // A trial replaces the curve only when its error is smaller; a tie keeps what the line had.
  if (trial.fit_error < curve.fit_error) curve = trial;
  if (curve.fit_error >= kGoodFit && count >= kFewestForCurve) {
    trial = fit_bent_baseline(chosen.members, line.slope, kGoodFit);
    if (trial.fit_error < curve.fit_error) curve = trial;
  }
  // With adopts_baselines at 0 the flag is cleared even for a baseline that is not trusted.
  text_line.flags.set(TextLineFlag::poor_baseline, !chosen.is_trusted && adopts_baselines);
  // The trials wrote their own offsets into the chosen members, so all infos are measured again to
  // the curve that won. Its fit_error stays as it was.
  measure_offsets(line.infos, curve);
}

void refit_region_lines(POLY_REGN& region) {
  DLIST<TEXT_LINE>& lines = region.text_lines;
  for (TEXT_LINE* line = lines.front(); line; line = lines.next_of(line)) {
    end_if_cancelled();
    fit_line_baseline(lines, *line, blocking_of(region));
  }
}

void refresh_line_fits(const ISLIST<POLY_REGN>& regions) {
  for (const POLY_REGN* region : regions) {
    for (TEXT_LINE* line : region->text_lines) {
      rebuild_line_members(*line);
      line->baseline.fit_error = measure_offsets(bk_line_of(*line)->infos, line->baseline);
    }
  }
}

void rebuild_line_members(TEXT_LINE& line) {
  BK_LINE& bk_line = *bk_line_of(line);
  if (!bk_line.infos.empty()) rebuild_component_infos(bk_line);
}

}  // namespace tevk
