// Mends text lines once their baselines and sizes are known: lines that are one are merged, accents and exponents go to
// the text that they belong to.
#include <algorithm>
#include <cstdlib>

#include "engine/blocking/line_ops.h"
#include "engine/blocking/text_lines/assignment_steps.h"
#include "engine/blocking/text_lines/line_assign.h"
#include "engine/blocking/text_lines/pair_repair.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/line_fit.h"
#include "engine/model/regions/region.h"
#include "engine/run/run_state.h"

namespace tevk {
namespace {

void check_readings(BK_LINE& line) {
  for (CHAR_GROUP* member : line.members) {
    CHAR_RESULT* result = member->starting_results.front();
    if (!result) continue;
    for (CHOICE* choice : result->choices) choice_mark_misfit(*choice, *result);
  }
  line_count_alnum(line);
}

bool may_be_repaired(const TEXT_LINE& line) {
  return !line.flags.has(TextLineFlag::single_group) && !bk_line_of(line)->members.empty();
}

/// Where a line begins at x: at the top of its capitals, or of its nearest member when it holds no letters.
double top_at(const TEXT_LINE& text_line, double x) {
  const BK_LINE& line = *bk_line_of(text_line);
  if (line.alnum_count > 0) return baseline_curve_value(text_line.baseline, x) - line_size(line).cap_height;
  const I2BOX* nearest = &line.members.front()->box;
  const auto distance = [x](const I2BOX& box) { return std::max({0.0, box.left - x, x - box.right}); };
  for (const CHAR_GROUP* member : line.members) {
    if (distance(member->box) < distance(*nearest)) nearest = &member->box;
  }
  return nearest->top;
}

/// How far a line reaches below the top of another one; 0 for lines that stand apart.
double overlap(const TEXT_LINE& upper, const TEXT_LINE& lower) {
  const BK_LINE& a = *bk_line_of(upper);
  const BK_LINE& b = *bk_line_of(lower);
  const int from = std::max(a.left, b.left);
  const int to = std::min(a.right, b.right);
  if (from - to > line_size(a).x_height + line_size(b).x_height) return 0;
  const double x = (from + to) / 2;
  return std::max(0.0, baseline_curve_value(upper.baseline, x) + line_size(a).descender - top_at(lower, x));
}

struct Partner {
  TEXT_LINE* line = nullptr;
  double overlap = 0;
  PairRepair repair;
};

/// The line behind this one that lies most in its way.
Partner find_partner(const TEXT_LINE& line, const DLIST<TEXT_LINE>& lines) {
  Partner partner;
  int lines_left = kMostLines;
  for (TEXT_LINE* next = lines.next_of(&line); next && lines_left-- > 0; next = lines.next_of(next)) {
    if (!may_be_repaired(*next)) continue;
    const double common = overlap(line, *next);
    if (common <= partner.overlap) continue;
    const PairRepair repair = find_pair_repair(*bk_line_of(line), *bk_line_of(*next), common);
    if (repair.kind != PairRepair::none) partner = {next, common, repair};
  }
  return partner;
}

class RegionRepair {
 public:
  explicit RegionRepair(POLY_REGN& region) : region_(region), lines_(region.text_lines) {}

  int run() {
    for (TEXT_LINE* line : lines_) check_readings(*bk_line_of(*line));
    int all = 0;
    for (std::size_t rounds = lines_.size(); rounds > 0; --rounds) {
      const int repairs = run_once();
      if (repairs == 0) break;
      all += repairs;
      BK_REGN& bk_regn = blocking_of(region_);
      measure_line_spacing(bk_regn, region_);
      bk_regn.x_heights_done = false;
    }
    return all;
  }

 private:
  int run_once() {
    // Repairs sort the lines anew, and take some away.
    todo_.clear();
    for (TEXT_LINE* line : lines_) todo_.push_back(line);
    int repairs = 0;
    for (std::size_t i = 0; i < todo_.size(); ++i) {
      end_if_cancelled();
      if (!todo_[i] || !may_be_repaired(*todo_[i])) continue;
      const Partner partner = find_partner(*todo_[i], lines_);
      if (!partner.line || find_partner(*partner.line, lines_).overlap > partner.overlap) continue;
      if (repair(*todo_[i], partner)) ++repairs;
    }
    return repairs;
  }

  /// Whether anything changed.
  bool repair(TEXT_LINE& line, const Partner& partner) {
    const PairRepair& how = partner.repair;
    if (how.kind == PairRepair::merge) return merge(line, *partner.line);
    TEXT_LINE* to = how.to_first ? &line : partner.line;
    TEXT_LINE* from = how.to_first ? partner.line : &line;
    if (to == last_from_ && from == last_to_) return false;
    last_from_ = from;
    last_to_ = to;
    const int taken = how.kind == PairRepair::take
                          ? line_take_from(*bk_line_of(*to), *bk_line_of(*from))
                          : line_take_all_flagged(*bk_line_of(*to), how.script_mark, *bk_line_of(*from));
    if (bk_line_of(*from)->members.empty()) drop(from, *bk_line_of(*to));
    return taken > 0;
  }

  /// Frees a line without members; what was held out of it goes to another line.
  void drop(TEXT_LINE* gone, BK_LINE& heir) {
    heir.held_out.splice_back(bk_line_of(*gone)->held_out);
    heir.set_aside.splice_back(bk_line_of(*gone)->set_aside);
    forget(gone);
    lines_.remove(gone);
    delete gone;
  }

  /// The fit of the merged line may have split it again.
  bool merge(TEXT_LINE& line, TEXT_LINE& gone) {
    const std::size_t count = lines_.size();
    forget(&gone);
    merge_text_lines(line, gone, region_, blocking_of(region_).line_spacing);
    sort_and_merge_lines(region_);
    return lines_.size() < count;
  }

  void forget(const TEXT_LINE* gone) { std::ranges::replace(todo_, gone, nullptr); }

  POLY_REGN& region_;
  DLIST<TEXT_LINE>& lines_;
  std::vector<TEXT_LINE*> todo_;
  // The last move, which isn't undone at once
  const TEXT_LINE* last_from_ = nullptr;
  const TEXT_LINE* last_to_ = nullptr;
};

}  // namespace

int repair_lines(const ISLIST<POLY_REGN>& regions) {
  int repairs = 0;
  for (POLY_REGN* region : regions) {
    if (region->text_lines.size() <= kMostLines) repairs += RegionRepair(*region).run();
  }
  return repairs;
}

}  // namespace tevk
