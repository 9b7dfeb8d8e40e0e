/*
 * Groups the objects of a page into rows of one colour each. Objects other than rule lines are
 * chained from left to right, then rows of a single object are merged into a row close by, and
 * only then is a colour chosen, so that dots and accents are already in place. Depending on a
 * setting, a row is cut where its colour changes or kept whole. Rule lines skip all this and
 * become rows of their own before the final sort.
 */
#include "engine/colour/layers/colour_rows.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <optional>
#include <utility>

#include "engine/params/colour.h"
#include "host/base/box_grid.h"

namespace tevk {
namespace {

const I2BOX& box_of(const ColourObject* object) { return object->outline->box; }

void add_member(ColourRow& row, const ColourObject* object) {
  row.members.push_back(object);
  row.box |= box_of(object);
}

/// Chains objects from left to right.
class RowLinker {
 public:
  // The sizes of next_ and used_ come from objects_, not from the moved parameter, so objects_ has
  // to stay declared before them. At 300 dpi, small_ is 10 pixels.
  RowLinker(std::vector<const ColourObject*> objects, int resolution)
      : objects_(std::move(objects)), small_(resolution / 30), next_(objects_.size(), kNone), used_(objects_.size()) {
    // A link only looks at later indices, so this order makes chains run to the right and keeps
    // them free of loops.
    std::ranges::stable_sort(objects_, {}, [](const ColourObject* object) {
      const I2COORD centre = box_of(object).centre();
      return std::pair(centre.x, centre.y);
    });
  }

  std::vector<ColourRow> rows() {
    // All links are set before any row is built, because only then is it known which objects
    // follow another. Those that don't are the heads of rows, and as an object is linked to at
    // most once, it lands in exactly one row.
    for (std::size_t i = 0; i < objects_.size(); ++i) link(i);
    std::vector<ColourRow> rows;
    for (std::size_t i = 0; i < objects_.size(); ++i) {
      if (used_[i]) continue;
      ColourRow& row = rows.emplace_back();
      for (std::size_t at = i; at != kNone; at = next_[at]) add_member(row, objects_[at]);
    }
    return rows;
  }

 private:
  static constexpr std::size_t kNone = SIZE_MAX;

  /// Looks for what follows an object in its row.
  void link(std::size_t i) {
    const I2BOX& box = box_of(objects_[i]);
    for (std::size_t j = i + 1; j < objects_.size(); ++j) {
      const I2BOX& other = box_of(objects_[j]);
      // A small object stops at the first small one after it, so two specks never start a chain
      // together.
      if (box.height() < small_ && other.height() < small_) return;
      if (!stand_side_by_side(box, other)) continue;
      // The gap may be up to 4/3 of the height: after a box 30 high, one that begins more than 40
      // pixels on ends the search.
      if (other.left - box.right > 4 * box.height() / 3) return;
      // The centres may differ in height by half their distance across, or by about all of it when
      // that half is less than the box's width. With a width of 20, centres 30 apart give 15,
      // doubled to 30; centres 60 apart give 30, which stays.
      int reach = (other.centre().x - box.centre().x) / 2;
      if (reach < box.width()) reach *= 2;
      if (std::abs(other.centre().y - box.centre().y) > reach) continue;
      // If the follower already belongs to another chain, this chain ends here and doesn't look
      // past it.
      if (!used_[j]) next_[i] = j, used_[j] = true;
      return;
    }
  }

  // The test isn't symmetric: the centre of the left box has to lie within the height of the
  // other. Heights may differ by a factor of three, so 10 goes with 30 but not with 31.
  static bool stand_side_by_side(const I2BOX& box, const I2BOX& other) {
    return box.centre().y >= other.top && box.centre().y <= other.bottom && box.height() <= 3 * other.height() &&
           other.height() <= 3 * box.height();
  }

  std::vector<const ColourObject*> objects_;
  int small_;
  std::vector<std::size_t> next_;
  std::vector<bool> used_;
};

/// Pixels between two boxes, along the axis on which they lie apart; none when they lie across each other.
std::optional<int> gap_between(const I2BOX& lone, const I2BOX& row) {
  const I2COORD centre = lone.centre();
  // The centre lies within the row's columns, so the object is above or below it and the vertical
  // distance counts.
  if (centre.x >= row.left && centre.x <= row.right) return -lone.v_overlap(row);
  if (centre.y >= row.top && centre.y <= row.bottom) return -lone.h_overlap(row);
  return {};
}

/// Dots and accents join the row that they lie at.
void join_lone_objects(std::vector<ColourRow>& rows, int resolution) {
  const int near = resolution / 37;
  std::vector<ColourRow*> all;
  // These pointers go into the vector itself, so no row may be added or erased until the loop is
  // over. Joined rows are just emptied, and erased at the end.
  for (ColourRow& row : rows) all.push_back(&row);
  const ItemGrid<ColourRow> grid(std::move(all), &ColourRow::box);
  for (ColourRow& lone : rows) {
    if (lone.members.size() != 1) continue;
    I2BOX around = lone.box;
    around.outset(near, near);
    ColourRow* nearest = nullptr;
    // A gap has to be less than this to count: at 300 dpi the bound is 8, so 7 pixels join and 8
    // don't.
    int least = near;
    for (ColourRow* row : grid.overlapping(around)) {
      if (row == &lone || row->members.empty()) continue;
      I2BOX grown = row->box;
      grown.outset(resolution / 100, resolution / 100);
      // The reach below is larger than on the other sides: at 300 dpi, 4 pixels against 3. What
      // touches the grown box counts as gap 0.
      grown.bottom = clamp_coordinate(row->box.bottom + resolution / 70);
      const std::optional<int> gap = grown.overlaps(lone.box) ? 0 : gap_between(lone.box, row->box);
      if (gap && *gap < least) nearest = row, least = *gap;
    }
    if (!nearest) continue;
    const auto is_left = [](const ColourObject* a, const ColourObject* b) {
      return box_of(a).centre().x < box_of(b).centre().x;
    };
    const ColourObject* object = lone.members[0];
    // Inserting by centre keeps the members in order from left to right, on which the parting of
    // rows relies.
    nearest->members.insert(std::ranges::upper_bound(nearest->members, object, is_left), object);
    nearest->box |= lone.box;
    lone.members.clear();
  }
  std::erase_if(rows, [](const ColourRow& row) { return row.members.empty(); });
}

/// Gives each row the colour that most of its members have, and parts rows where the colour changes.
class RowColours {
 public:
  RowColours(const ColourObjects& found, int resolution) : found_(found), small_(resolution / 40) {}

  void settle(std::vector<ColourRow>& rows) const {
    // Goes by index, since adding a row may move the vector's contents. The rest of a parted row
    // is visited later and may be parted again: red, red, blue, red becomes red red, then blue,
    // then red.
    for (std::size_t i = 0; i < rows.size(); ++i) {  // parted rows go to the end
      if (std::optional<ColourRow> rest = part(rows[i])) rows.push_back(std::move(*rest));
      rows[i].entry = most_frequent(rows[i]);
    }
  }
  /// Leaves rows whole, for few layers: those of several colours take that of the row before, and what is near the
  /// page's main colour becomes it.
  void settle_whole(std::vector<ColourRow>& rows) const {
    std::array<int, 256> counts{};
    // Counts objects, not pixels; black ones and rule lines have no say in the main colour.
    for (const ColourObject& object : found_.objects) counts[object.entry] += object.has_colour && !object.is_line;
    const int main = static_cast<int>(std::ranges::max_element(counts) - counts.begin());
    int before = 0;
    for (ColourRow& row : rows) {
      row.entry = has_several_colours(row) ? before : most_frequent(row);
      if (are_close(row.entry, main)) row.entry = main;
      before = row.entry;
    }
  }

 private:
  // Black objects and those of at most small_ pixels both ways have no vote on a row's colour. At
  // 300 dpi, one side has to be 8 pixels or more.
  bool is_counted(const ColourObject* object) const {
    return object->has_colour && (box_of(object).width() > small_ || box_of(object).height() > small_);
  }

  bool are_close(int a, int b) const {
    return a == b || hue_aware_distance(found_.palette[a], found_.palette[b]) < cpparse_colorpairdistance;
  }

  bool has_several_colours(const ColourRow& row) const {
    // If no member counts, the search ends at the end of the row, the range below is empty and the
    // iterator isn't dereferenced.
    const auto first = std::ranges::find_if(row.members, [this](const ColourObject* o) { return is_counted(o); });
    return std::any_of(first, row.members.end(),
                       [&](const ColourObject* o) { return is_counted(o) && o->entry != (*first)->entry; });
  }

  int most_frequent(const ColourRow& row) const {
    std::array<int, 256> counts{};
    for (const ColourObject* object : row.members) counts[object->entry] += is_counted(object);
    const auto most = std::ranges::max_element(counts);
    // Without a counted member the first one decides, so the row must not be empty. On a tie the
    // lowest entry wins.
    return *most > 0 ? static_cast<int>(most - counts.begin()) : row.members.front()->entry;
  }

  /// Takes off the members from the first on that has another colour than those before it.
  std::optional<ColourRow> part(ColourRow& row) const {
    const ColourObject* before = nullptr;
    for (std::size_t i = 0; i < row.members.size(); ++i) {
      const ColourObject* object = row.members[i];
      if (!is_counted(object)) continue;
      // Compares with the last counted member, not with the first, so a colour that drifts in
      // small steps doesn't part the row. Uncounted members stay with the left part. Neither part
      // is empty, as one holds the earlier object and the other this one.
      if (before && !are_close(before->entry, object->entry)) {
        ColourRow first, rest;
        for (std::size_t k = 0; k < row.members.size(); ++k) add_member(k < i ? first : rest, row.members[k]);
        row = std::move(first);
        return rest;
      }
      before = object;
    }
    return {};
  }

  const ColourObjects& found_;
  int small_;
};

}  // namespace

std::vector<ColourRow> find_colour_rows(const ColourObjects& found, int resolution) {
  std::vector<const ColourObject*> characters, lines;
  // The rows keep pointers to these objects, so the objects must neither move nor go away while
  // the rows are in use.
  for (const ColourObject& object : found.objects) (object.is_line ? lines : characters).push_back(&object);
  std::vector<ColourRow> rows = RowLinker(std::move(characters), resolution).rows();
  join_lone_objects(rows, resolution);
  const RowColours colours(found, resolution);
  mrc_fg_new_layer >= 3 ? colours.settle_whole(rows) : colours.settle(rows);
  if (imf_MRC_dropoutsmallobject) {
    constexpr int kSpeck = 4;  // pixels
    // Works on whole rows after joining, so a dot that found its row is kept.
    std::erase_if(rows, [](const ColourRow& row) { return std::max(row.box.width(), row.box.height()) < kSpeck; });
  }
  for (const ColourObject* line : lines) {
    add_member(rows.emplace_back(), line);
    rows.back().entry = line->entry;
  }
  std::ranges::stable_sort(rows, {}, [](const ColourRow& row) { return std::pair(row.box.top, row.box.left); });
  return rows;
}

}  // namespace tevk
