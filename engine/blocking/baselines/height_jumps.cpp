/*
 * Looks along a line for the place where letters of one size give way to letters of another, and
 * splits the line there. Each member with a known height either narrows the accepted run's sizes
 * or counts towards a rival run. Once the rival is certain, it replaces the accepted run, causes a
 * split or is dropped as a passing change. Heights come from the letters read, so members without
 * a usable result have no say.
 */
#include "engine/blocking/baselines/height_jumps.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

#include "engine/blocking/baselines/straight_baseline.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/line_fit.h"
#include "engine/model/regions/region.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr double kTolerance = 0.15;  // of the line's height
constexpr int kRunLength = 3;        // members that make a size certain
constexpr int kMostDrop = 3;         // tolerances between members of one line

/// The height of a member that stands on the baseline.
struct KnownHeight {
  enum Kind { small, tall, either };  // `either`: letters whose cases differ only in size
  Kind kind;
  double height;
};

// Heights are measured up from the member's bottom. Rows that give 30 for tall and nothing for
// small make it tall; 30 and 21 make it `either`, with 30 as its height.
std::optional<KnownHeight> known_height(const COMPONENT_INFO& info) {
  if (info.bottom_class != BottomClass::on_baseline) return {};
  const CHAR_RESULT* result = result_list_find_single(info.group->starting_results);
  const CHOICE* choice = result ? result_best_choice(*result) : nullptr;
  if (!choice) return {};
  const int bottom = info.box.bottom;
  const InferredRows inferred = choice_infer_rows(*choice, *result, bottom);
  const double tall = bottom - inferred.rows.top;
  const double small = bottom - inferred.rows.mean;
  if (!inferred.known || (tall <= 0 && small <= 0)) return {};
  if (tall <= 0) return KnownHeight{KnownHeight::small, small};
  return KnownHeight{small <= 0 ? KnownHeight::tall : KnownHeight::either, tall};
}

struct HeightRange {
  double low = 0;
  // Practically no limit, so an empty run takes a first member of whatever height.
  double high = std::numeric_limits<int>::max();

  bool contains(double height) const { return low <= height && height <= high; }
  double middle() const { return (low + high) / 2; }
};

/// A run of members with the sizes that all of them allow.
struct SizeRun {
  HeightRange small;
  HeightRange tall;
  int count = 0;
  int small_count = 0;
  const COMPONENT_INFO* first = nullptr;
  const COMPONENT_INFO* last = nullptr;

  HeightRange range_of(KnownHeight::Kind kind) const {
    // Such a letter may be a small one or a capital, so everything from the lowest small to the
    // highest tall size fits.
    if (kind == KnownHeight::either) return {small.low, tall.high};
    return kind == KnownHeight::small ? small : tall;
  }
  bool allows(const KnownHeight& known) const { return range_of(known.kind).contains(known.height); }

  // The first member also sets bounds for the other kind, by the usual ratios of capitals to small
  // letters. Later ones only narrow the ranges: with a tolerance of 3, small letters of 20 and 22
  // leave 19 to 23.
  void add(const COMPONENT_INFO& info, const KnownHeight& known, double tolerance) {
    const double height = known.height;
    if (count == 0) first = &info;
    switch (known.kind) {
      case KnownHeight::small:
        if (count == 0) tall = {height * kLeastCapToX, height * kLargestCapToX};
        small = {std::max(small.low, height - tolerance), std::min(small.high, height + tolerance)};
        ++small_count;
        break;
      case KnownHeight::tall:
        if (count == 0) small = {height / kLargestCapToX, height / kLeastCapToX};
        tall = {std::max(tall.low, height - tolerance), std::min(tall.high, height + tolerance)};
        break;
      case KnownHeight::either:
        if (count == 0) {
          small.low = height / kLargestCapToX;
          tall.high = height * kLargestCapToX;
        }
        small.high = std::min(small.high, height + tolerance);
        tall.low = std::max(tall.low, height - tolerance);
        break;
    }
    ++count;
    last = &info;
  }

  /// Whether the run has only capitals, as high as the other's small letters are.
  bool is_capitals_of(const SizeRun& other) const {
    // A run of capitals may only look like another size. Tall from 19 to 23 and the other's small
    // from 18 to 22 match, as 21 and 20 each lie in the opposite range.
    return small_count == 0 && other.small.contains(tall.middle()) && tall.contains(other.small.middle());
  }
};

class HeightJumpSearch {
 public:
  explicit HeightJumpSearch(const BK_LINE& line) : line_(line), tolerance_(dblmuldbl(kTolerance, line.mean_height)) {}

  /// The first member of another size; null when the line has only one.
  CHAR_GROUP* find() {
    for (const COMPONENT_INFO* info : line_.infos) {
      const std::optional<KnownHeight> known = known_height(*info);
      if (!known) continue;
      place(*info, *known);
      // Three members decide, and so do three misses. Only a rival of two can gather misses,
      // because a single member that doesn't fit the next one is replaced.
      if (rival_.count < kRunLength && misses_ < kRunLength) continue;
      // An accepted run that is too short, or that was only the capitals of the rival's size,
      // gives way without a split.
      if (accepted_.count < kRunLength || accepted_.is_capitals_of(rival_)) {
        accepted_ = rival_;
      } else if (!rival_.is_capitals_of(accepted_) && stands_apart()) {
        return member_after_widest_gap();
      }
      // No split came of it, so later gaps and drops are measured from this member.
      accepted_.last = info;
      drop_rival();
    }
    return nullptr;
  }

 private:
  void place(const COMPONENT_INFO& info, const KnownHeight& known) {
    const bool fits_rival = rival_.count > 0 && rival_.allows(known);
    // A letter that could be of either case goes to the rival when it fits both runs, as it
    // doesn't speak clearly for the accepted size.
    if (accepted_.allows(known) && !(known.kind == KnownHeight::either && fits_rival)) {
      accepted_.add(info, known, tolerance_);
      // A small letter of the accepted size shows that the change wasn't for good. A capital isn't
      // enough to end the rival.
      if (known.kind == KnownHeight::small) drop_rival();
      return;
    }
    const int drop = accepted_.last ? info.box.bottom - accepted_.last->box.bottom : 0;
    // Members at quite another level are ignored: with a mean height of 40 the tolerance is 6, and
    // a difference of 18 or more is too much.
    if (std::abs(drop) >= kMostDrop * tolerance_) return;
    if (rival_.count == 0 || (rival_.count == 1 && !fits_rival)) drop_rival();
    if (known.height > rival_.range_of(known.kind).high) {
      ++misses_;
    } else {
      rival_.add(info, known, tolerance_);
      misses_ = 0;
    }
  }

  void drop_rival() {
    rival_ = {};
    misses_ = 0;
  }

  /// Whether the white between both runs is wider than a small letter is high.
  bool stands_apart() const {
    // The smaller of both sizes sets the measure: small letters from 17 and from 24 up need a gap
    // of at least 17.
    return std::min(accepted_.small.low, rival_.small.low) <= rival_.first->box.left - accepted_.last->box.right;
  }

  CHAR_GROUP* member_after_widest_gap() const {
    CHAR_GROUP* found = nullptr;
    int widest = std::numeric_limits<int>::min();
    const CHAR_GROUP* end = rival_.first->group;
    // Walks all members between the runs, also those whose height isn't known, so the cut falls in
    // the widest white rather than right before the rival. Of equal gaps the first one wins.
    for (const CHAR_GROUP* member = accepted_.last->group; member && member != end;) {
      CHAR_GROUP* next = line_.members.next_of(member);
      if (next && next->box.left - member->box.right > widest) {
        widest = next->box.left - member->box.right;
        found = next;
      }
      member = next;
    }
    return found;
  }

  const BK_LINE& line_;
  const double tolerance_;
  SizeRun accepted_;
  SizeRun rival_;
  int misses_ = 0;  // members since the rival's last one that are too high for it
};

}  // namespace

void split_at_height_jumps(POLY_REGN& region) {
  const BK_REGN& bk_regn = blocking_of(region);
  // The part that is split off stands behind this line, so the loop searches it next and can split
  // it again.
  for (TEXT_LINE* line = region.text_lines.front(); line; line = region.text_lines.next_of(line)) {
    CHAR_GROUP* member = HeightJumpSearch(*bk_line_of(*line)).find();
    if (member) split_text_line(region.text_lines, *line, member, bk_regn);
  }
}

}  // namespace tevk
