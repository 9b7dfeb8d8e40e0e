/*
 * Keeps a font's measurements together while its record is filled, copied and merged. Allocation
 * makes the record its own root with empty class slots, and a slot gets its statistics when the
 * first letter asks for them. A merge adds the samples of b to a and links b to a, so chains of
 * parents can form, which font_root follows to the id that remains.
 */
#include "engine/model/fonts/font_record.h"

#include <algorithm>

#include "engine/model/fonts/font_statistics.h"

namespace tevk {
namespace {

// A histogram without samples may have no range yet, so the target gets one before counts are
// copied value by value.
void merge_areas(HISTOGRAM& areas, const HISTOGRAM& others) {
  if (others.total_count() == 0) return;
  if (areas.total_count() == 0) areas.set_min_max(0, FONT_CLASS_STATS::kLargestArea);
  for (int area = 0; area < FONT_CLASS_STATS::kLargestArea; ++area) {
    if (const int times = others.count(area)) areas.add(area, times);
  }
}

}  // namespace

FONT_RECORD::~FONT_RECORD() { delete_split_list(split_samples); }

void font_alloc_class_stats(FONT_RECORD& font, int font_index, int class_count) {
  font_free_class_stats(font);
  font.classes.resize(class_count);
  font.font_index = font_index;
  font.parent = &font;
}

void font_free_class_stats(FONT_RECORD& font) { font.classes.clear(); }

const FONT_CLASS_STATS* font_class(const FONT_RECORD& font, int class_id) {
  return class_id >= 0 && class_id < static_cast<int>(font.classes.size()) ? font.classes[class_id].get() : nullptr;
}

FONT_CLASS_STATS* font_class_to_measure(FONT_RECORD& font, int class_id) {
  if (class_id < 0 || class_id >= static_cast<int>(font.classes.size())) return nullptr;
  std::unique_ptr<FONT_CLASS_STATS>& stats = font.classes[class_id];
  if (!stats) stats = std::make_unique<FONT_CLASS_STATS>();
  return stats.get();
}

// The copy has no parent, so it isn't a root until font_alloc_class_stats or font_root makes it
// one.
void font_copy(FONT_RECORD& to, const FONT_RECORD& from) {
  static_cast<FONT_MEASURES&>(to) = from;
  to.parent = nullptr;
  font_free_class_stats(to);
}

void font_merge_stats(FONT_RECORD& a, FONT_RECORD& b) {
  a.sans_count += b.sans_count;
  a.serif_count += b.serif_count;
  a.other_count += b.other_count;
  a.italic_balance += b.italic_balance;
  a.pitch_balance += b.pitch_balance;
  a.serif_balance += b.serif_balance;
  for (int i = 0; i < kFontHeightCount; ++i) stat_block_merge(a.heights[i], b.heights[i]);
  b.parent = &a;
  // Classes past the end of either vector are left out, and class widths aren't merged at all.
  const int class_count = static_cast<int>(std::min(a.classes.size(), b.classes.size()));
  for (int id = 0; id < class_count; ++id) {
    const FONT_CLASS_STATS* from = font_class(b, id);
    if (!from) continue;
    FONT_CLASS_STATS& to = *font_class_to_measure(a, id);
    stat_block_merge(to.area, from->area);
    stat_block_merge(to.outline, from->outline);
    merge_areas(to.areas, from->areas);
  }
  stat_block_merge(a.stroke_width, b.stroke_width);
  stat_block_merge(a.filledness, b.filledness);
  stat_block_merge(a.slant, b.slant);
  a.largest_letter_width = std::max(a.largest_letter_width, b.largest_letter_width);
}

// Shortens the chain as well: if c went into b and b into a, c.parent is a afterwards.
int font_root(FONT_RECORD& font) {
  FONT_RECORD* root = &font;
  while (root->parent && root->parent != root) root = root->parent;
  font.parent = root;
  return root->font_index;
}

void delete_font_list(DLIST<FONT_RECORD>& fonts) {
  while (FONT_RECORD* font = fonts.pop_front()) delete font;
}

}  // namespace tevk
