/*
 * Looks sizes up by one of their values and merges records of like size in a list. A lookup
 * compares confirmed values only and takes the closest one within a fixed ratio. To add a record,
 * SizePartners first finds the record of the list that each height belongs to, settling tentative
 * heights on the way; then the new one is merged, copied in or dropped. A merge may delete a
 * record, so pointers into a list may not outlast an addition.
 */
#include <algorithm>
#include <utility>

#include "engine/blocking/block_records.h"
#include "engine/blocking/sizes/text_size.h"
#include "engine/model/regions/region.h"
#include "host/base/list_moves.h"

namespace tevk {
namespace {

// How many times larger or smaller a value may be than the one that it is looked up by.
constexpr double kMostApart = 1.1;
constexpr double kMostCapsApart = 1.125;  // within one list

template <class Visit>
void for_each_size(const DLIST<TEXT_SIZE>& sizes, const Visit& visit) {
  for (TEXT_SIZE* size : sizes) visit(*size);
}
template <class Visit>
void for_each_size(const DLIST<TEXT_LINE>& lines, const Visit& visit) {
  int lines_left = kMostLines;
  for (const TEXT_LINE* line : lines) {
    if (lines_left-- == 0) return;
    for_each_size(bk_line_of(*line)->line_sizes, visit);
  }
}
template <class Visit>
void for_each_size(const ISLIST<POLY_REGN>& regions, const Visit& visit) {
  for (const POLY_REGN* region : regions) for_each_size(blocking_of(*region).sizes, visit);
}

struct Measured {
  double value;
  int count;
};
Measured value_of(const TEXT_SIZE& size, SizeValue value) {
  switch (value) {
    case SizeValue::x_height:
      return {size.x_height, size.x_count};
    case SizeValue::cap_height:
      return {size.cap_height, size.cap_count};
    default:
      return {size.descender, size.descender_count};
  }
}

// Flips the sign, so it must run once only on a tentative count; a second call would make it
// tentative again.
void confirm(TEXT_SIZE& size, SizeHeight height) { (height == SizeHeight::x ? size.x_count : size.cap_count) *= -1; }

/// Finds the records of a list that a new one is to be merged into, one by each height.
class SizePartners {
 public:
  SizePartners(const TEXT_SIZE& size, const DLIST<TEXT_SIZE>& sizes) : size_(size), sizes_(sizes), adapted_(size) {
    if (size.x_count > 0) by_x_ = partner(SizeValue::x_height, size.x_height);
    if (size.x_count < 0) place_tentative();
    // Comes last because it reads the counts that place_tentative() may have confirmed or moved.
    place_cap();
  }

  TEXT_SIZE* by_x() const { return by_x_; }
  TEXT_SIZE* by_cap() const { return by_cap_; }
  /// The record as its partners see it: a height that fits one of them is confirmed, or turns out to be the other one.
  const TEXT_SIZE& adapted() const { return adapted_; }

 private:
  TEXT_SIZE* partner(SizeValue value, double target) const {
    TEXT_SIZE* found = closest_text_size(&sizes_, value, target);
    return found && text_sizes_compatible(adapted_, *found) ? found : nullptr;
  }

  void take_as(SizeHeight height, SizeHeight measured_as) {
    HeightSamples samples = samples_of(size_, measured_as);
    samples.count = -samples.count;
    set_samples(adapted_, height, samples);
  }

  void place_tentative() {
    by_x_ = partner(SizeValue::x_height, size_.x_height);
    if (size_.cap_count < 0) by_cap_ = partner(SizeValue::cap_height, size_.cap_height);
    // Tentative counts are negative, so the smaller one has more samples: with -6 and -4 the
    // x-height decides. One record found by both heights confirms both.
    if (by_x_ && by_x_ == by_cap_) {
      confirm(adapted_, SizeHeight::x);
      confirm(adapted_, SizeHeight::cap);
    } else if (by_x_ && size_.x_count < size_.cap_count) {
      confirm(adapted_, SizeHeight::x);
      by_cap_ = nullptr;
    } else if (by_cap_ && size_.cap_count < size_.x_count) {
      confirm(adapted_, SizeHeight::cap);
      by_x_ = nullptr;
    } else {
      place_as_other_height();
    }
  }

  void place_as_other_height() {
    by_x_ = by_cap_ = nullptr;
    // The better supported height is tried in the other role: an x-height of 27 with a count of -6
    // becomes a cap height with 6 samples if a record has such capitals. Equal counts try both,
    // the x-height first.
    if (size_.x_count <= size_.cap_count) {
      by_cap_ = partner(SizeValue::cap_height, size_.x_height);
      if (by_cap_) return take_as(SizeHeight::cap, SizeHeight::x);
    }
    if (size_.cap_count <= size_.x_count) {
      by_x_ = partner(SizeValue::x_height, size_.cap_height);
      if (by_x_) take_as(SizeHeight::x, SizeHeight::cap);
    }
  }

  void place_cap() {
    if (adapted_.cap_count >= 1) {
      by_cap_ = partner(SizeValue::cap_height, adapted_.cap_height);
    } else if (adapted_.cap_count < 0 && adapted_.x_count == 0) {
      // A lone tentative height may be either one. It is settled only when exactly one side has a
      // partner; with two or none it stays tentative and without a partner.
      by_x_ = partner(SizeValue::x_height, adapted_.cap_height);
      by_cap_ = partner(SizeValue::cap_height, adapted_.cap_height);
      if (by_cap_ && !by_x_) {
        confirm(adapted_, SizeHeight::cap);
      } else if (by_x_ && !by_cap_) {
        take_as(SizeHeight::x, SizeHeight::cap);
        adapted_.cap_count = 0;
      } else {
        by_x_ = by_cap_ = nullptr;
      }
    }
  }

  const TEXT_SIZE& size_;
  const DLIST<TEXT_SIZE>& sizes_;
  TEXT_SIZE adapted_;
  TEXT_SIZE* by_x_ = nullptr;
  TEXT_SIZE* by_cap_ = nullptr;
};

/// Keeps the best supported records in front.
void insert_by_support(TEXT_SIZE* size, DLIST<TEXT_SIZE>& sizes) {
  // Pairs compare by the x count first, so (12, 3) goes before (8, 20), and records with a
  // tentative x-height sink towards the end.
  const auto support = [](const TEXT_SIZE& record) { return std::pair(record.x_count, record.cap_count); };
  DLIST_ITERATOR<TEXT_SIZE> place(sizes);
  place.begin();
  while (*place && support(**place) > support(*size)) place.next();
  place.insert(size);
}

}  // namespace

TEXT_SIZE* closest_text_size(SizePlace place, SizeValue value, double target) {
  const bool in_one_list = std::holds_alternative<const DLIST<TEXT_SIZE>*>(place);
  // Capitals get more room within one list: 22.4 finds a cap height of 20 there, but not in the
  // lists of lines or regions.
  double least = value == SizeValue::cap_height && in_one_list ? kMostCapsApart : kMostApart;
  TEXT_SIZE* closest = nullptr;
  const auto compare = [&](TEXT_SIZE& size) {
    const Measured measured = value_of(size, value);
    if (measured.count <= 0 || measured.value <= 0) return;
    const double ratio = target / measured.value;
    // Mirrors a ratio below 1, so 19 and 21 are both about 1.05 away from 20. Of equally close
    // records the first one stays.
    const double apart = ratio < 1 ? 2 - ratio : ratio;
    if (apart < least || (!closest && apart == least)) {
      least = apart;
      closest = &size;
    }
  };
  std::visit([&](const auto* sizes) { for_each_size(*sizes, compare); }, place);
  return closest;
}

TEXT_SIZE* fitting_text_size(TEXT_SIZE& size, SizePlace place) {
  const bool is_tentative = size.x_count < 0;
  // The better supported tentative height is looked up both as an x-height and as a cap height. A
  // match on one side alone leaves the counts as they are.
  const double height = is_tentative && size.x_count < size.cap_count ? size.x_height : size.cap_height;
  TEXT_SIZE* by_x = closest_text_size(place, SizeValue::x_height, height);
  TEXT_SIZE* by_cap = closest_text_size(place, SizeValue::cap_height, height);
  if (!by_x) return by_cap;
  if (!by_cap) return by_x;
  confirm(size, SizeHeight::cap);
  if (!is_tentative) return by_cap;
  confirm(size, SizeHeight::x);
  return size.x_count > size.cap_count ? by_x : by_cap;
}

void add_text_size(const TEXT_SIZE& size, DLIST<TEXT_SIZE>& sizes, SameSize same) {
  if (size.x_count == 0 && size.cap_count == 0) return;
  const SizePartners partners(size, sizes);
  TEXT_SIZE* by_x = partners.by_x();
  TEXT_SIZE* by_cap = partners.by_cap();
  if (!by_x && !by_cap) {
    const bool is_confirmed = size.x_count > 0 || size.cap_count > 0;
    // A tentative record gets in only as the first of its list; otherwise it is dropped.
    if (is_confirmed || sizes.empty()) insert_by_support(clone_text_size(size).release(), sizes);
    return;
  }
  if (same == SameSize::keep_apart) return;
  merge_text_size(by_x ? *by_x : *by_cap, partners.adapted());
  // The new record fits both, which makes them one size. by_cap has to leave the list before it is
  // deleted, and no pointer to it may be used afterwards.
  if (by_x && by_cap && by_x != by_cap) {
    merge_text_size(*by_x, *by_cap);
    sizes.remove(by_cap);
    delete by_cap;
  }
}

void settle_text_sizes(DLIST<TEXT_SIZE>& sizes, TentativeSizes tentative) {
  OwnedTextSizes aside;
  // A height without samples counts as tentative here as well, so a confirmed record of capitals
  // alone is set aside too.
  const auto is_tentative = [](const TEXT_SIZE& size) { return size.x_count < 1 || size.cap_count < 1; };
  take_matching(sizes, is_tentative, [&aside](TEXT_SIZE* size) { aside.append_at_end(size); });
  if (sizes.empty() && !aside.empty()) {
    TEXT_SIZE* kept = aside.pop_front();
    for (int* count : {&kept->kern_count, &kept->x_count, &kept->cap_count, &kept->descender_count}) {
      *count = std::abs(*count);
    }
    sizes.append_at_end(kept);
  }
  if (tentative == TentativeSizes::merge) {
    // add_text_size copies what it takes, so aside still owns its records and frees them in both
    // modes. By now sizes holds a record, so tentative ones without a partner are lost.
    for (const TEXT_SIZE* size : aside) add_text_size(*size, sizes);
  }
}

}  // namespace tevk
