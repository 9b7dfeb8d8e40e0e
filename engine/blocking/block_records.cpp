/*
 * Joins the blocking records of two regions, and frees what the records of regions and lines own.
 * In a merge, counts are added, limits widened and most measures averaged, while slope and typical
 * height go by the number of members on each side. Groups move from one record to the other, and
 * text sizes are added one by one and settled again.
 */
#include "engine/blocking/block_records.h"

#include <algorithm>

#include "engine/model/regions/region.h"

namespace tevk {
namespace {

// Gives both sides equal weight whatever their size, so in a chain of merges the last one counts
// most: 10, 10 and then 40 give 25, not 20.
double mean(double a, double b) { return (a + b) / 2; }

// An unset slope must not enter the mean, as its -32767 would swamp any real one. Otherwise
// members are the weights: 30 at 0.01 and 10 at 0.03 give 0.015. Without members the first slope
// stands, which also avoids dividing by zero.
double merged_skew(const BLOCKING_FIGURES& a, const BLOCKING_FIGURES& b) {
  if (a.skew == kUnsetFit) return b.skew;
  const int members = a.member_count + b.member_count;
  if (b.skew == kUnsetFit || members == 0) return a.skew;
  return (a.member_count * a.skew + b.member_count * b.skew) / members;
}

int merged_size_hint(const BLOCKING_FIGURES& a, const BLOCKING_FIGURES& b) {
  // Whole numbers: 20 and 31 give 25. With unequal counts the larger side wins outright, as a mean
  // of two sizes may fit neither text.
  if (a.member_count == b.member_count) return (a.size_hint + b.size_hint) / 2;
  return a.member_count > b.member_count ? a.size_hint : b.size_hint;
}

void merge_figures(BLOCKING_FIGURES& into, const BLOCKING_FIGURES& from) {
  // This and the skew have to come before `member_count` is added up, since both weigh by the
  // counts from before the merge.
  into.size_hint = merged_size_hint(into, from);
  into.skew = merged_skew(into, from);
  into.ref_x = std::min(into.ref_x, from.ref_x);
  into.min_height = std::min(into.min_height, from.min_height);
  into.member_count += from.member_count;
  into.mean_line_rms = mean(into.mean_line_rms, from.mean_line_rms);
  into.line_spacing = mean(into.line_spacing, from.line_spacing);

  into.votes |= from.votes;
  into.regular_share = mean(into.regular_share, from.regular_share);

  into.least_cell_width = std::min(into.least_cell_width, from.least_cell_width);
  into.largest_cell_width = std::max(into.largest_cell_width, from.largest_cell_width);
  into.piece_step_count += from.piece_step_count;
  into.gap_count += from.gap_count;
  into.separate_cell_count += from.separate_cell_count;
  into.inner_break_count += from.inner_break_count;
  into.cell_count += from.cell_count;

  into.pitch = mean(into.pitch, from.pitch);
  into.periodicity = mean(into.periodicity, from.periodicity);
  into.run_count += from.run_count;
  into.blank_count += from.blank_count;
  into.pitch_score = mean(into.pitch_score, from.pitch_score);
  into.grid_share = mean(into.grid_share, from.grid_share);
  into.pitch_class = combine_pitch_class(into.pitch_class, from.pitch_class);
  into.page_pitch_class = combine_pitch_class(into.page_pitch_class, from.page_pitch_class);
}

}  // namespace

// Relies on the order of the enumerators: the higher one wins, so `proportional` beats `fixed`,
// `surely_fixed` beats both, and `undecided` yields to all. `told_fixed` is tested first because
// `told_proportional` would otherwise outrank it.
PitchClass combine_pitch_class(PitchClass a, PitchClass b) {
  return a == PitchClass::told_fixed ? a : b == PitchClass::told_fixed ? b : std::max(a, b);
}

BK_REGN::BK_REGN() : EXTENDER(ExtenderKind::region) {}
// The lists start empty. They own their contents, and shared entries would be freed by both
// destructors.
BK_REGN::BK_REGN(const BK_REGN& other) : EXTENDER(ExtenderKind::region), BLOCKING_FIGURES(other) {}
BK_REGN::~BK_REGN() {
  free_text_size_list(sizes);
  group_list_clear(big_groups);
  group_list_clear(small_groups);
}

BK_LINE::BK_LINE(TEXT_LINE* line) : EXTENDER(ExtenderKind::line), owner(line) {}
BK_LINE::~BK_LINE() {
  free_text_size_list(line_sizes);
  free_text_size_list(word_sizes);
  free_component_info_list(infos);
  // A group must stand in only one of these three lists, as each of them owns its groups.
  group_list_clear(set_aside);
  group_list_clear(held_out);
  group_list_clear(members);
}

void free_component_info_list(DLIST<COMPONENT_INFO>& infos) {
  while (COMPONENT_INFO* info = infos.pop_front()) delete info;
}

BK_REGN& blocking_of(const POLY_REGN& region) { return *bk_regn_of(region.blocking_record.get()); }

// The unmeasured size is one object shared by all lines without sizes. A measured one belongs to
// the line's list, so the reference must not outlive that entry.
const TEXT_SIZE& line_size(const BK_LINE& line) {
  static const TEXT_SIZE unmeasured;
  const TEXT_SIZE* size = line.line_sizes.front();
  return size ? *size : unmeasured;
}

void bk_regn_merge(BK_REGN& into, BK_REGN& from) {
  merge_figures(into, from);
  // Takes `from` to follow `into`: the first line stays, the last one comes from `from`.
  into.last_line = from.last_line;
  into.small_groups.splice_back(from.small_groups);
  into.big_groups.splice_back(from.big_groups);
  for (TEXT_SIZE* size : from.sizes) add_text_size(*size, into.sizes);
  settle_text_sizes(into.sizes, TentativeSizes::merge);
  // The sizes have changed, so x-heights found before the merge no longer count as done.
  into.x_heights_done = false;
}

}  // namespace tevk
