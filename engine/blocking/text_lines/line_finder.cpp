/*
 * Sorts the character groups of an area into a grid of cells, by the centre of their boxes and by
 * their height. Groups of extreme height are set apart first, so that the typical height comes
 * from probable text; limits derived from it then divide the rest into big, normal and small. The
 * finder owns the groups from the fill until the output hands them back.
 */
#include "engine/blocking/text_lines/line_finder.h"

#include <cmath>
#include <cstdlib>

#include "engine/blocking/member_letter.h"
#include "host/base/histogram.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

// Of a normal group, in typical heights.
constexpr double kLowest = 0.4;
constexpr double kHighest = 1.875;

void use_box_as_band(CHAR_GROUP& group) {
  group.band_top = group.box.top;
  group.band_bottom = group.box.bottom;
}

/// The heights of groups that may be text.
class Heights {
 public:
  // Takes two passes, because the range of the histograms and the least height that counts depend
  // on the highest group and the mean.
  explicit Heights(const DLIST<CHAR_GROUP>& groups) {
    int highest = 0, sum = 0;
    for (const CHAR_GROUP* group : groups) {
      highest = std::max(highest, group->box.height());
      sum += group->box.height();
    }
    const int mean = groups.empty() ? 0 : sum / static_cast<int>(groups.size());
    all_.set_min_max(0, highest);
    single_.set_min_max(0, highest);
    const int least = least_height(highest, mean);
    for (const CHAR_GROUP* group : groups) {
      const int height = group->box.height();
      if (height < least) continue;
      all_.add(height);
      if (!group->flags.has(GroupFlag::row_repeat)) single_.add(height);
    }
  }

  /// The median, or the height nearest to it that a group has; dots and dashes in rows don't count beside others.
  int typical() const {
    // Searches outwards from the median, the greater height first at equal distance. If only
    // repeated groups were counted, the median of all is returned as it is.
    const int median = static_cast<int>((single_.total_count() > 0 ? single_ : all_).median());
    for (int i = 0; i < single_.highest(); ++i) {
      if (single_.count(median + i) > 0) return median + i;
      if (single_.count(median - i) > 0) return median - i;
    }
    return median;
  }

 private:
  static int least_height(int highest, int mean) {
    constexpr int kLeast = 9, kLeastAmongLarge = 17;
    // A mean of 40 gives 17. A mean of 20 gives 9, or 6 if the highest group has only 12.
    return mean / 2 > kLeastAmongLarge ? kLeastAmongLarge : std::min(kLeast, highest / 2);
  }

  HISTOGRAM all_;
  HISTOGRAM single_;
};

}  // namespace

FinderGroups::~FinderGroups() {
  for (DLIST<CHAR_GROUP>* groups : {&big, &normal, &pieces, &small, &tiny}) {
    if (!groups->empty()) group_list_clear(*groups);
  }
}

// The extra column and row leave one cell even for an empty area. All cells start with the same
// empty groups.
LINE_FINDER::LINE_FINDER(const I2BOX& area, int dpi)
    : box(area.is_empty() ? I2BOX(0, 0, 0, 0) : area),
      resolution(dpi),
      columns(box.width() / kFinderCell + 1),
      rows(box.height() / kFinderCell + 1),
      groups_(1) {
  cells.assign(static_cast<std::size_t>(columns) * rows, {.groups = &groups_.front()});
}

FinderGroups& LINE_FINDER::groups_at(I2COORD point) {
  FINDER_CELL& cell = cell_at(point);
  // A cell gets groups of its own when the first one is added. The deque doesn't move its elements
  // as it grows, so references to other cells' groups stay valid.
  if (cell.groups == &groups_.front()) cell.groups = &groups_.emplace_back();
  return *cell.groups;
}

int LINE_FINDER::fill(DLIST<CHAR_GROUP>& groups) {
  noise_height = (resolution + 50) / 100;
  set_extremes_apart(groups);
  typical_height = Heights(groups).typical();
  // A typical height of 22 gives 42 as the highest normal one and 8 as the lowest.
  max_height = static_cast<int>(std::ceil(dblmuldbl(typical_height, kHighest)));
  min_height = static_cast<int>(std::floor(dblmuldbl(typical_height, kLowest)));
  while (CHAR_GROUP* group = groups.pop_front()) {
    FinderGroups& cell = groups_at(group->box.centre());
    if (group->box.height() > max_height) {
      cell.big.append_at_end(group);
    } else if (group->box.height() < min_height) {
      cell.small.append_at_end(group);
    } else {
      add_normal(group, cell);
    }
  }
  // Raised only after the sorting, which works with the measured value; an area without groups
  // gives 1.
  typical_height = std::max(typical_height, 1);
  return typical_height;
}

/// What is too low or too high to be text takes no part in the measures.
void LINE_FINDER::set_extremes_apart(DLIST<CHAR_GROUP>& groups) {
  DLIST_ITERATOR<CHAR_GROUP> at(groups);
  at.begin();
  while (CHAR_GROUP* group = *at) {
    if (line_finder_mode > 2) use_box_as_band(*group);
    const I2COORD place = group->box.centre();
    if (group->box.height() < noise_height) {
      groups_at(place).tiny.append_at_end(at.remove());
      ++groups_at(place).tiny_count;
    } else if (group->box.height() > 2 * resolution) {
      groups_at(place).big.append_at_end(at.remove());
    } else {
      at.next();
    }
  }
}

/// Wide groups also get pieces, so that there is something to find in each part of them.
void LINE_FINDER::add_normal(CHAR_GROUP* group, FinderGroups& cell) {
  constexpr int kLeastPiece = 16;
  if (line_finder_mode == 2) use_box_as_band(*group);
  const I2BOX& area = group->box;
  const int piece_width = std::max(typical_height, kLeastPiece);
  if (area.width() > 2 * piece_width && area.height() > typical_height / 2) {
    // At a typical height of 20, a group 70 wide gets 3 pieces of 23, and the last pixel stays
    // uncovered. The pieces are copies in the cells of their own centres, while the whole group
    // stays among the normal ones.
    const int pieces = area.width() / piece_width, width = area.width() / pieces;
    for (int i = 0; i < pieces; ++i) {
      CHAR_GROUP* piece = group_init_copy(*group);
      piece->box = I2BOX(area.left + i * width, area.top, area.left + (i + 1) * width, area.bottom);
      groups_at(piece->box.centre()).pieces.append_at_end(piece);
    }
    split_count += pieces;
  } else if (reads_as_alnum(*group)) {
    ++alnum_count;
  }
  cell.normal.append_at_end(group);
}

// Runs from the last cell to the first, so the former order of the list is not restored. The
// pieces stay behind and are freed with the finder.
void LINE_FINDER::output(DLIST<CHAR_GROUP>& groups) {
  for (auto cell = cells.rbegin(); cell != cells.rend(); ++cell) {
    groups.splice_back(cell->groups->tiny);
    groups.splice_back(cell->groups->small);
    groups.splice_back(cell->groups->normal);
    groups.splice_back(cell->groups->big);
  }
}

}  // namespace tevk
