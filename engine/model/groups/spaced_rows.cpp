/*
 * Finds level rows of letters by linking neighbours in both directions. Groups that pass a size
 * filter are sorted by their lower sides, and pairs that are level and near enough are offered to
 * each other as nearest neighbour. Rows are then read off along the links on which both ends
 * agree. The links point into the vector of letters, so it must not grow or be sorted again once
 * joining has begun.
 */
#include "engine/model/groups/spaced_rows.h"

#include <algorithm>
#include <cstdlib>

#include "engine/model/groups/char_group.h"

namespace tevk {
namespace {

constexpr int kLeastHeight = 8;  // pixels
constexpr std::size_t kFewestLetters = 3;

constexpr double kStep = 0.1;  // heights, between the letters' upper sides, and between their lower ones

struct Letter {
  CHAR_GROUP* group;
  Letter* before = nullptr;  // the nearest one in its row
  Letter* behind = nullptr;

  const I2BOX& box() const { return group->box; }
  bool starts_row() const { return !before || before->behind != this; }
};

void join(Letter& left, Letter& right) {
  // Each side keeps its nearest candidate on its own, so a link can be one-sided: the left letter
  // may since have found a nearer one behind it.
  if (!left.behind || right.box().left < left.behind->box().left) left.behind = &right;
  if (!right.before || left.box().right > right.before->box().right) right.before = &left;
}

/// Letters are ordered by their lower sides.
void join_neighbours(std::vector<Letter>& letters, double widest_gap) {
  for (auto a = letters.begin(); a != letters.end(); ++a) {
    const I2BOX& box = a->box();
    // For a letter 20 high and a widest gap of 1.5, upper and lower sides may differ by 2 pixels
    // and the gap may reach 30.
    const double step = kStep * box.height(), reach = widest_gap * box.height();
    for (auto b = a + 1; b != letters.end() && b->box().bottom - box.bottom <= step; ++b) {
      const I2BOX& other = b->box();
      // A negative overlap is a gap, hence the changed sign.
      if (std::abs(other.top - box.top) > step || -box.h_overlap(other) > reach) continue;
      if (other.left >= box.right) join(*a, *b);
      if (other.right <= box.left) join(*b, *a);
    }
  }
}

}  // namespace

std::vector<LetterRow> find_spaced_rows(std::span<CHAR_GROUP* const> groups, double widest_gap) {
  std::vector<Letter> letters;
  for (CHAR_GROUP* group : groups) {
    const I2BOX& box = group->box;
    if (box.height() >= kLeastHeight && box.width() <= 2 * box.height()) letters.push_back({group});
  }
  std::ranges::stable_sort(letters, {}, [](const Letter& letter) { return letter.box().bottom; });
  join_neighbours(letters, widest_gap);

  std::vector<LetterRow> rows;
  for (const Letter& first : letters) {
    if (!first.starts_row()) continue;
    LetterRow row = {first.group};
    // Following mutual links only keeps a letter from being entered in two rows.
    for (const Letter* at = &first; at->behind && at->behind->before == at; at = at->behind) {
      row.push_back(at->behind->group);
    }
    if (row.size() >= kFewestLetters) rows.push_back(std::move(row));
  }
  return rows;
}

}  // namespace tevk
