// Splitting and merging text lines, and moving members between them.
#include <algorithm>
#include <cmath>
#include <unordered_set>

#include "engine/blocking/line_ops.h"
#include "engine/blocking/member_letter.h"
#include "host/base/list_moves.h"

namespace tevk {
namespace {

/// Moves what `belongs` picks to the end of another list, in order.
template <class T, class Belongs>
void move_matching(DLIST<T>& from, DLIST<T>& to, Belongs belongs) {
  take_matching(from, belongs, [&to](T* item) { to.append_at_end(item); });
}

/// Copies the columns of a line's profile that the new line covers.
std::vector<int16_t> columns_of(const BK_LINE& part, const std::vector<int16_t>& profile, int first_column) {
  // Entry 0 of a profile stands at first_column, and `to` is one past the part's last column
  // because right is inclusive. With first_column 100 and a part from 140 to 159, entries 40 up to
  // but not including 60 are copied.
  const int from = part.left - first_column;
  const int to = part.right - first_column + 1;
  // A profile too short for the part, such as an empty one, gives an empty profile instead of a
  // partial copy or a read past its end.
  if (from < 0 || to > static_cast<int>(profile.size())) return {};
  return {profile.begin() + from, profile.begin() + to};
}

// An unset value has no say, whatever its weight, and two weights of zero give `a`, which avoids a
// division by zero. 10 with weight 3 and 20 with weight 1 make 12.5.
double weighted_mean(double a, int a_weight, double b, int b_weight) {
  if (a == kUnsetFit) return b;
  if (b == kUnsetFit || a_weight + b_weight == 0) return a;
  return (a_weight * a + b_weight * b) / (a_weight + b_weight);
}

// Weighs by member_count, so it must run before members move from one line to the other. Bands 0
// to 30 with three members and 20 to 50 with one would span 50; if max_height is 40, the means 5
// to 35 are taken instead of the span.
void merge_bands(BK_LINE& line, const BK_LINE& other, double max_height) {
  const auto mean = [&](double a, double b) { return weighted_mean(a, line.member_count, b, other.member_count); };
  const double top = std::min(line.top, other.top);
  const double bottom = std::max(line.bottom, other.bottom);
  const bool is_too_high = bottom - top > max_height;
  line.top = is_too_high ? mean(line.top, other.top) : top;
  line.bottom = is_too_high ? mean(line.bottom, other.bottom) : bottom;
  line.top_line = mean(line.top_line, other.top_line);
  line.baseline = mean(line.baseline, other.baseline);
}

// The width is measured after the sums are zeroed, as line_split_at also does it only once
// width_sum has changed.
void clear_counts(BK_LINE& line) {
  line.member_count = line.alnum_count = line.width_sum = 0;
  line_measure_width(line);
}

/// Counts the members anew.
void recount(BK_LINE& line) {
  // The members wait in a list of their own, so that line_add_component can put each one back into
  // an empty line and count it once.
  DLIST<CHAR_GROUP> members;
  members.splice_back(line.members);
  clear_counts(line);
  while (CHAR_GROUP* member = members.pop_front()) line_add_component(line, member);
}

// A line without infos stays without them; only a list that was already built is brought up to
// date.
void rebuild_infos_if_any(BK_LINE& line) {
  if (!line.infos.empty()) rebuild_component_infos(line);
}

/// The members of a line beside a place that only moves to the right.
class Neighbours {
 public:
  explicit Neighbours(const BK_LINE& line) : line_(line), next_(line.members.front()) {}

  // Groups must come by rising left sides, since the place never goes back. With members ending at
  // 10, 25 and 40 and a group starting at 30, passed() ends at 25 and next() at 40. next() may
  // therefore overlap the group.
  void move_to(const CHAR_GROUP& group) {
    while (next_ && next_->box.right < group.box.left) {
      passed_ = next_;
      next_ = line_.members.next_of(next_);
    }
  }
  /// The last one that ends left of the place, and the one behind it; null where there is none.
  const CHAR_GROUP* passed() const { return passed_; }
  const CHAR_GROUP* next() const { return next_; }

 private:
  const BK_LINE& line_;
  const CHAR_GROUP* passed_ = nullptr;
  const CHAR_GROUP* next_;
};

// Rows grow downwards, and the top line is taken at the member's left side: slope 0.01 and
// top_line 100 give 105 at column 500, so a bottom of 110 reaches below it.
bool reaches_below_top_line(const CHAR_GROUP& member, const BK_LINE& line) {
  return member.box.bottom > line.slope * member.box.left + line.top_line;
}

/// Whether a small member belongs to a wider one of the line, as an accent does.
bool belongs_to(const CHAR_GROUP& member, const CHAR_GROUP* wider, const BK_LINE& line) {
  constexpr double kLargestGap = 0.125;  // mean heights
  // move_to has already ensured that `wider` doesn't end left of the member, so one comparison is
  // enough to show that they overlap sideways. The gap is negative when they overlap in height,
  // which passes too.
  return wider && wider->box.left < member.box.right && member.box.width() < wider->box.width() &&
         reaches_below_top_line(member, line) && wider->box.top - member.box.bottom < kLargestGap * line.mean_height;
}

// One near neighbour is enough. With a mean height of 40, the gap to it must be under 10.
bool fits_between(const CHAR_GROUP& member, const Neighbours& neighbours, const BK_LINE& line) {
  const double largest_gap = 0.25 * line.mean_height;
  const CHAR_GROUP* left = neighbours.passed();
  const CHAR_GROUP* right = neighbours.next();
  // Only the right neighbour can overlap the member, as the left one ends before the member
  // begins.
  if (right && right->box.left < member.box.right) return false;
  return reaches_below_top_line(member, line) && ((left && member.box.left - left->box.right < largest_gap) ||
                                                  (right && right->box.left - member.box.right < largest_gap));
}

}  // namespace

// Moves `member` and all behind it to a new line. A split at the first member would leave the line
// empty, so it returns null and changes nothing.
std::unique_ptr<BK_LINE> line_split_at(BK_LINE& line, CHAR_GROUP* member, double slope) {
  const CHAR_GROUP* last_kept = line.members.previous_of(member);
  if (!last_kept) return nullptr;

  const double max_height = line.bottom - line.top;
  // The sine of the angle whose tangent is the slope: 0.75 gives 0.6.
  const double sine = slope / std::sqrt(slope * slope + 1);
  // Kept from before the members leave, because the drifts and the profile columns count from the
  // old left side.
  const int first_column = line.left;
  auto part = std::make_unique<BK_LINE>(line.owner);
  // Bands are shifted along the slope to the line's left side, where they can be compared. With a
  // sine of 0.6, a member 100 columns to the right has its band moved by -60.
  const double first_drift = (first_column - member->box.left) * sine;
  part->top = member->band_top + first_drift;
  part->bottom = part->split_bottom = member->band_bottom + first_drift;

  std::unordered_set<const CHAR_GROUP*> moved;
  while (member) {
    // Read before the removal, which takes the member out of the list.
    CHAR_GROUP* next = line.members.next_of(member);
    const double drift = (first_column - member->box.left) * sine;
    line_widen_band(*part, member->band_top + drift, member->band_bottom + drift, max_height);
    line.members.remove(member);
    line_add_component(*part, member);
    moved.insert(member);
    member = next;
  }
  line.member_count = std::max(0, line.member_count - part->member_count);
  line.width_sum -= part->width_sum;
  line_measure_width(line);
  line.slope = part->slope = slope;

  // These groups aren't among the members moved above, so their position decides. Word sizes and
  // infos refer to a group and follow it through `moved`.
  const auto stands_in_part = [&](const CHAR_GROUP& group) { return group.box.left >= part->left; };
  move_matching(line.held_out, part->held_out, stands_in_part);
  move_matching(line.set_aside, part->set_aside, stands_in_part);
  move_matching(line.word_sizes, part->word_sizes,
                [&](const TEXT_SIZE& size) { return size.first_member && moved.contains(size.first_member->group); });
  move_matching(line.infos, part->infos, [&](const COMPONENT_INFO& info) { return moved.contains(info.group); });
  // Both lines keep the full set of sizes, so the new line gets copies of its own.
  for (const TEXT_SIZE* size : line.line_sizes) part->line_sizes.append_at_end(clone_text_size(*size).release());

  part->ink_profile = columns_of(*part, line.ink_profile, first_column);
  part->edge_profile = columns_of(*part, line.edge_profile, first_column);
  // Needs the gaps sorted by x. If the line ends at 200 and the part starts at 220, gaps from 210
  // on go to the part.
  const auto first_moved = std::ranges::partition_point(
      line.pitch_gaps, [middle = (part->left + line.right) / 2](const PITCH_GAP& gap) { return gap.x < middle; });
  part->pitch_gaps.assign(first_moved, line.pitch_gaps.end());
  line.pitch_gaps.erase(first_moved, line.pitch_gaps.end());
  return part;
}

// The order matters: the bands and the height estimate compare the member counts of both lines, so
// they are settled before the members move, and has_infos is read before the old infos are freed.
void line_merge(BK_LINE& line, BK_LINE& other, double max_height) {
  const bool has_infos = !line.infos.empty() || !other.infos.empty();
  // Saved here because clear_counts zeroes it before it is added to the line.
  const int alnum_count = other.alnum_count;
  for (TEXT_SIZE* size : other.line_sizes) add_text_size(*size, line.line_sizes);
  merge_bands(line, other, max_height);
  if (line.member_count < other.member_count) line.height_estimate = other.height_estimate;

  while (CHAR_GROUP* member = other.members.pop_front()) line_add_component(line, member);
  clear_counts(other);
  line.alnum_count += alnum_count;
  line.held_out.splice_back(other.held_out);
  line.set_aside.splice_back(other.set_aside);
  free_component_info_list(other.infos);
  if (has_infos) rebuild_component_infos(line);
  // The flag stays only if both owners had it.
  if (!other.owner->flags.has(TextLineFlag::no_x_height)) line.owner->flags.clear(TextLineFlag::no_x_height);
}

// Works in two passes over the members of `other`, which must stand from left to right: first the
// small ones that belong to a wider member, then those that fit beside a near neighbour. Those
// refused twice return to `other` in their old order.
int line_take_from(BK_LINE& line, BK_LINE& other) {
  const std::size_t count = line.members.size();
  DLIST<CHAR_GROUP> rest;
  Neighbours around(line);
  while (CHAR_GROUP* member = other.members.pop_front()) {
    around.move_to(*member);
    if (belongs_to(*member, around.next(), line)) {
      line_add_component(line, member);
    } else {
      rest.append_at_end(member);
    }
  }
  // A new walk is needed as the first can't go back. Members taken in the first pass now serve as
  // neighbours too.
  Neighbours beside(line);
  while (CHAR_GROUP* member = rest.pop_front()) {
    beside.move_to(*member);
    if (fits_between(*member, beside, line)) {
      line_add_component(line, member);
    } else {
      other.members.append_at_end(member);
    }
  }

  const int taken = static_cast<int>(line.members.size() - count);
  // Nothing has left `other` then, so its counts still hold.
  if (taken == 0) return 0;
  recount(other);
  rebuild_infos_if_any(line);
  rebuild_infos_if_any(other);
  return taken;
}

// When `other` sticks out on both sides, the side with more text stays with it. For a line from
// 100 to 300 and another from 50 to 500, more weight on the right takes 50 to 300; otherwise 100
// to 500 is taken.
int line_take_overlapping(BK_LINE& line, BK_LINE& other) {
  int from = line.left, to = other.right;
  if (other.left < line.left && other.right > line.right) {
    // Where more text stands beside the line.
    int left = 0, right = 0;
    for (const CHAR_GROUP* member : other.members) {
      // A letter or digit weighs 10, another group with any result 1, and an unread one 0.
      const int weight = reads_as_alnum(*member) ? 10 : !member->starting_results.empty();
      if (member->box.left < line.left) {
        left += weight;
      } else if (member->box.right > line.right) {
        right += weight;
      }
    }
    if (left < right) {
      from = other.left;
      to = line.right;
    }
  }
  const std::size_t count = line.members.size();
  // Both sides must lie within the span, so a member across its border stays where it is.
  const auto stands_between = [&](const CHAR_GROUP& group) { return from <= group.box.left && group.box.right <= to; };
  take_matching(other.members, stands_between, [&line](CHAR_GROUP* member) { line_add_component(line, member); });
  recount(other);
  rebuild_infos_if_any(line);
  rebuild_infos_if_any(other);
  line.owner->flags.clear(TextLineFlag::no_x_height);
  return static_cast<int>(line.members.size() - count);
}

int line_take_all_flagged(BK_LINE& line, Flags<GroupFlag> flags, BK_LINE& other) {
  // Read first, since the loop empties the list.
  const int count = static_cast<int>(other.members.size());
  while (CHAR_GROUP* member = other.members.pop_front()) {
    member->flags.set(flags);
    line_add_component(line, member);
  }
  clear_counts(other);
  return count;
}

}  // namespace tevk
