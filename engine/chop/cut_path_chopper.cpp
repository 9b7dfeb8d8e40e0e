/*
 * Chooses a cut through a cell's image by running all cut path modes for the three likeliest
 * numbers of characters. The numbers come from votes on the cell's width against the pitch and the
 * line's rows. The image is repacked as a bitmap for one shared search, whose finds are moved to
 * page pixels, put to the caller's test and compared by cost. One caller wants cuts well inside a
 * single group, the other wants them within a range of columns.
 */
#include "engine/chop/cut_path_chopper.h"

#include <algorithm>
#include <array>
#include <climits>
#include <vector>

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/glyph_sample.h"
#include "engine/model/groups/group_run.h"

namespace tevk {
namespace {

/// How many characters a cell may hold, by its width.
class CharacterCounts {
 public:
  CharacterCounts(const CHAR_RESULT& cell, int pitch) {
    const int width = cell.box.width();
    const LineRows& rows = cell.first_group->rows;
    // Each size is checked to be above 0 before it votes, because the vote divides by it.
    if (pitch >= 1) vote(width - pitch, pitch, 422, 128);
    if (rows.base >= 0 && rows.mean >= 0 && rows.mean < rows.base) vote(width, rows.base - rows.mean, 653, 128);
    if (rows.base >= 0 && rows.top >= 0 && rows.top < rows.base) vote(width, rows.base - rows.top, 484, 91);
    // With nothing to measure by, all weigh the same, and the sort puts the smaller count first.
    if (votes_.empty()) votes_ = {{2, 6}, {3, 6}, {4, 6}};
    // Each vote adds three different counts, so at least three are there for best() to take.
    std::ranges::sort(votes_, [](const Vote& a, const Vote& b) {
      return a.weight != b.weight ? a.weight > b.weight : a.count < b.count;
    });
  }
  /// The three likeliest.
  std::array<int, 3> best() const { return {votes_[0].count, votes_[1].count, votes_[2].count}; }

 private:
  struct Vote {
    int count;
    int weight;
  };

  /// `size` is what a character's width goes by; the numbers tell how, in 256ths.
  void vote(int width, int size, int start, int unit) {
    // With a size of 30, a start of 653 and a unit of 128, a width of 100 gives a ratio of 853 and
    // 7 halves, so the counts are 3, 4, 2 in order of preference. A width of 90 gives 768 and 6
    // halves, hence 3, 2, 4. A cell narrower than the pitch comes with a width below 0 and gets 2,
    // 3, 4.
    const int ratio = width * 256 / size;
    if (ratio < start || width < 0) return add({2, 3, 4});
    const int halves = (ratio - start) / unit + 6;
    const int centre = halves / 2;
    const int nearer = halves % 2 ? 1 : -1;
    add({centre, centre + nearer, centre - nearer});
  }
  void add(std::array<int, 3> counts) {
    // Weights fall from 3 to 1 and add up over the votes: a count that two sizes put first has 6.
    int weight = 3;
    for (const int count : counts) {
      const auto known = std::ranges::find(votes_, count, &Vote::count);
      if (known == votes_.end()) {
        votes_.push_back({count, weight});
      } else {
        known->weight += weight;
      }
      --weight;
    }
  }

  std::vector<Vote> votes_;
};

/// Rows in which ink touches across the left side of a column.
int vp_column_touch_count(const GlyphSample& image, int x) {
  // The highest bit of a word is its leftmost pixel: column 33 is bit 30 of word 1. `x` must be at
  // least 1, as the column before it is read too.
  const auto is_ink = [&image](int column, int y) { return image.word(y, column / 32) >> (31 - column % 32) & 1; };
  int count = 0;
  for (int y = 0; y < image.height; ++y) count += is_ink(x - 1, y) && is_ink(x, y);
  return count;
}

/// Tries all ways to cut the cell, and answers the cut through the least ink that is wanted, in page pixels.
template <class IsWanted>
std::optional<CutPath> least_ink_cut(const ChopperInput& input, const PIXELS& image, IsWanted is_wanted) {
  const GlyphSample sample = glyph_sample_mask(image, {});
  std::vector<uint32_t> words;
  for (int y = 0; y < sample.height; ++y) {
    for (int i = 0; i < sample.words_per_row; ++i) words.push_back(sample.word(y, i));
  }
  VP_BITMAP bitmap;
  bitmap.width = static_cast<uint16_t>(sample.width - 2);
  bitmap.height = static_cast<uint16_t>(sample.height - 2);
  bitmap.left_skip = bitmap.top_skip = bitmap.bottom_skip = 1;
  // The border pixel and the unused bits of the last word: a sample 42 wide in two words skips 23,
  // and 1 + 40 + 23 makes 64.
  bitmap.right_skip = static_cast<uint8_t>(32 * sample.words_per_row - sample.width + 1);
  bitmap.data_size = static_cast<uint32_t>(words.size() * sizeof words[0]);
  // Points into `words`, which must stay as it is until the search is done.
  bitmap.data = words.data();

  const I2BOX& box = input.cell.box;
  CutPathSearch search(bitmap);
  std::optional<CutPath> best;
  int least_cost = INT_MAX;
  for (const int characters : CharacterCounts(input.cell, input.pitch).best()) {
    for (const CutPathMode mode : kCutPathModes) {
      // The least cost so far is the limit, so bridges that aren't shorter are not even answered.
      const std::optional<CutPath> found = search.find(static_cast<uint32_t>(characters), mode, least_cost);
      if (!found) continue;
      const CutPath cut{found->start + I2COORD(box.left + 1, box.top), found->direction};
      // Tested before the cost, or an unwanted cut would lower the limit for those that follow.
      if (!is_wanted(cut)) continue;
      const bool is_bridge = mode == kThinnerBridges || mode == kThinnestBridge;
      // A cut after window column 10 lies between columns 11 and 12 of the sample, which has a
      // border pixel on the left. The same place is `box.left` + 11 on the page.
      const int touching = is_bridge ? 0 : vp_column_touch_count(sample, found->start.x + 2);
      const I2COORD way = found->direction;
      // Squared in both cases to be comparable: 5 touching rows cost 25, as does a bridge of 3 by
      // 4.
      const int cost = is_bridge ? way.x * way.x + way.y * way.y : touching * touching;
      // On a tie the earlier cut stays, which is the one for the likelier count or the earlier
      // mode.
      if (cost >= least_cost) continue;
      best = cut;
      least_cost = cost;
    }
  }
  return best;
}

}  // namespace

std::optional<ChopperCut> vpchop_chop_blob(const ChopperInput& input, const PIXELS& image) {
  const CHAR_RESULT& cell = input.cell;
  // Cells up to 29 high get 2 pixels, one that is 50 high gets 5.
  const int margin = std::max((cell.box.height() - 20) / 10, 0) + 2;
  const auto lies_in_group = [&](const CutPath& cut) {
    // In a cell with several groups, both ends must lie in the same one and clear of its sides; a
    // single group takes any cut.
    if (cell.group_count == 1) return true;
    const I2COORD end = cut.start + cut.direction;
    for (const CHAR_GROUP* group : GroupRun(cell, input.groups)) {
      const I2BOX& box = group->box;
      const bool fits =
          box.left + margin < std::min(cut.start.x, end.x) && std::max(cut.start.x, end.x) < box.right - margin;
      if (fits && box.contains(cut.start) && box.contains(end)) return true;
    }
    return false;
  };
  const std::optional<CutPath> path = least_ink_cut(input, image, lies_in_group);
  if (!path) return {};
  std::optional<ChopperCut> cut(std::in_place);
  cut->start = path->start;
  cut->vector = path->direction;
  // Upwards, even when the cut follows a slanting bridge.
  cut->side = {0, -1};
  return cut;
}

// Both limits are in page pixels and belong to the range. Cuts outside it are passed over, not
// moved into it, so the answer may be empty.
std::optional<CutPath> vp_find_path(const ChopperInput& input, const PIXELS& image, int from, int to) {
  return least_ink_cut(input, image, [from, to](const CutPath& cut) {
    const int end = cut.start.x + cut.direction.x;
    return std::min<int>(cut.start.x, end) >= from && std::max<int>(cut.start.x, end) <= to;
  });
}

}  // namespace tevk
