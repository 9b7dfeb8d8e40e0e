// Accents, dots and fragments: which character they belong to.
#include <cstdlib>

#include "engine/blocking/text_lines/line_finder.h"
#include "engine/run/run_state.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

/// The heights and distances that decide, in pixels.
struct PartLimits {
  explicit PartLimits(int typical)
      : highest_part(scaled(0.75, typical)),
        reach(trunc_plus_half(dblmuldbl(1.875, typical) / 2 + scaled(0.75, typical))),
        close(scaled(0.25, typical)),
        highest_character(scaled(1.75, typical)) {}

  static int scaled(double factor, int height) { return trunc_plus_half(dblmuldbl(factor, height)); }

  int highest_part;
  int reach;
  int close;
  int highest_character;  // of part and host together
};

int common_height(const I2BOX& a, const I2BOX& b) { return std::max(a.bottom, b.bottom) - std::min(a.top, b.top); }

/// The best host of one part among the groups that it is shown.
class HostSearch {
 public:
  HostSearch(const CHAR_GROUP& part, const PartLimits& limits)
      : part_(part.box),
        band_(part.box.left, part.band_top, part.box.right, part.band_bottom),
        limits_(limits),
        least_height_(PartLimits::scaled(1.5, part.box.height())),
        gap_(limits.highest_part + 1) {}

  void probe(const DLIST<CHAR_GROUP>& groups) {
    for (const CHAR_GROUP* group : groups) {
      const I2BOX& host = group->box;
      if (host.height() < least_height_ || stands_in_another_row(host)) continue;
      const int overlap = host.h_overlap(part_);
      const int gap = gap_to(host);
      if (gap > 0 ? overlap <= 0 : overlap < 0) continue;
      if (std::max(gap, 0) > dblmuldbl(0.5, host.height()) || !is_better(host, std::max(gap, 0))) continue;
      host_ = group;
      gap_ = std::max(gap, 0);
    }
  }
  const CHAR_GROUP* host() const { return host_; }

 private:
  /// Whether the text around the part, where there is any, leaves the host out: so do the dots of an ellipsis with the
  /// capitals below them.
  bool stands_in_another_row(const I2BOX& host) const {
    return band_.height() > part_.height() && host.v_overlap(band_) <= 0;
  }
  /// A part below its host counts as twice as far away as one above it.
  int gap_to(const I2BOX& host) const {
    const int above = host.top - part_.bottom, below = part_.top - host.bottom;
    return below > above ? 2 * below : above;
  }
  bool is_better(const I2BOX& host, int gap) const {
    const bool is_close = gap <= limits_.close;
    const int height = common_height(part_, host);
    if (gap < gap_ && gap_ > limits_.close && (is_close || height < limits_.highest_character)) return true;
    if (!is_close) return false;
    if ((gap == 0) != (gap_ == 0)) return gap == 0;
    return height < common_height(part_, host_->box);
  }

  const I2BOX& part_;
  const I2BOX band_;
  const PartLimits& limits_;
  int least_height_;
  const CHAR_GROUP* host_ = nullptr;
  int gap_;
};

/// Looks in rings round the part's cell, one ring further than the first host.
const CHAR_GROUP* find_host(const CHAR_GROUP& group, const PartLimits& limits, LINE_FINDER& finder) {
  const I2BOX& part = group.box;
  const int column = finder.column_of(part.centre().x), row = finder.row_of(part.centre().y);
  const int first_column = finder.column_of(part.left - limits.reach);
  const int last_column = finder.column_of(part.right + limits.reach);
  const int first_row = finder.row_of(part.top - limits.reach), last_row = finder.row_of(part.bottom + limits.reach);
  int last_ring = std::max({column - first_column, last_column - column, row - first_row, last_row - row});

  HostSearch search(group, limits);
  const auto probe = [&](int x, int y) {
    if (x < 0 || x >= finder.columns || y < 0 || y >= finder.rows) return;
    search.probe(finder.groups(x, y).normal);
    search.probe(finder.groups(x, y).pieces);
  };
  probe(column, row);
  for (int ring = 1; ring <= last_ring; ++ring) {
    if (search.host()) last_ring = ring;
    for (int i = -ring; i <= ring; ++i) {
      probe(column - ring, row + i);
      probe(column + ring, row + i);
    }
    for (int i = 1 - ring; i < ring; ++i) {
      probe(column + i, row - ring);
      probe(column + i, row + ring);
    }
  }
  return search.host();
}

/// Joins the parts of a list to their hosts, and moves them to the characters. Answers how many found one.
int join_parts(DLIST<CHAR_GROUP>& parts, DLIST<CHAR_GROUP>& characters, const PartLimits& limits, LINE_FINDER& finder) {
  int joined = 0;
  DLIST_ITERATOR<CHAR_GROUP> at(parts);
  at.begin();
  while (CHAR_GROUP* part = *at) {
    const CHAR_GROUP* host = part->box.height() <= limits.highest_part ? find_host(*part, limits, finder) : nullptr;
    if (host) {
      part->band_top = std::min(part->box.top, host->box.top);
      part->band_bottom = std::max(part->box.bottom, host->box.bottom);
      ++joined;
    }
    if (host && &parts != &characters) {
      characters.append_at_end(at.remove());
    } else {
      at.next();
    }
  }
  return joined;
}

}  // namespace

void LINE_FINDER::merge_parts() {
  constexpr std::size_t kFewSmall = 3;
  constexpr int kFewTiny = 2;  // more are texture
  const PartLimits limits(typical_height);
  for (auto cell = cells.rbegin(); cell != cells.rend(); ++cell) {
    auto& [big, normal, pieces, small, tiny, tiny_count] = *cell->groups;
    if (normal.empty() && small.empty() && tiny.empty()) continue;  // as most are
    end_if_cancelled();
    int joined = join_parts(normal, normal, limits, *this);
    if (joined == 0) {
      if (small.size() <= kFewSmall) joined = join_parts(small, normal, limits, *this);
      if (tiny_count <= kFewTiny) join_parts(tiny, normal, limits, *this);
    }
    joined_count += joined;
  }
}

}  // namespace tevk
