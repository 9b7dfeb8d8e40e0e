/*
 * Keeps text sizes without measuring or comparing them: any two are compatible, merging and
 * measuring leave them as they are, and searches find none. A size is thus had by copying one or
 * from the front of a chain's lists.
 */
#include "engine/blocking/text_size.h"

namespace tevk {

std::unique_ptr<TEXT_SIZE> clone_text_size(const TEXT_SIZE& size) { return std::make_unique<TEXT_SIZE>(size); }
// The sizes themselves are deleted, so no pointer to one may be used afterwards.
void free_text_size_list(DLIST<TEXT_SIZE>& sizes) {
  while (TEXT_SIZE* size = sizes.pop_front()) delete size;
}
void merge_text_size(TEXT_SIZE&, const TEXT_SIZE&) {}
bool text_sizes_compatible(const TEXT_SIZE&, const TEXT_SIZE&) { return true; }
void measure_height_window(TEXT_SIZE&, SizeHeight, const HeightWindow&) {}
TEXT_SIZE* closest_text_size(const DLIST<TEXT_SIZE>&, SizeValue, double) { return nullptr; }
TEXT_SIZE* closest_text_size_in_lines(const DLIST<TEXT_LINE>&, SizeValue, double) { return nullptr; }
TEXT_SIZE* closest_text_size_in_regions(const ISLIST<POLY_REGN>&, SizeValue, double) { return nullptr; }
TEXT_SIZE* fitting_text_size(TEXT_SIZE&, const DLIST<TEXT_SIZE>&) { return nullptr; }
TEXT_SIZE* fitting_text_size_in_lines(TEXT_SIZE&, const DLIST<TEXT_LINE>&) { return nullptr; }
TEXT_SIZE* fitting_text_size_in_regions(TEXT_SIZE&, const ISLIST<POLY_REGN>&) { return nullptr; }
void add_text_size(TEXT_SIZE&, DLIST<TEXT_SIZE>&, SameSize) {}
void settle_text_sizes(DLIST<TEXT_SIZE>&, TentativeSizes) {}
BestTextSize best_text_size_of_chain(const TextSizeChain& chain) {
  // The first list that isn't empty decides, in the order 0, 1, 2.
  for (int level = 0; level < 3; ++level) {
    if (TEXT_SIZE* size = chain[level]->front()) return {size, level};
  }
  // The new size stays in the last list, so the next call finds it instead of making another.
  auto* size = new TEXT_SIZE;
  chain[2]->append_at_end(size);
  return {size, 2};
}
void complete_text_size(TEXT_SIZE&, const TextSizeChain&, const DLIST<TEXT_LINE>&, const ISLIST<POLY_REGN>&) {}

}  // namespace tevk
