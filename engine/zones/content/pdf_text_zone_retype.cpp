/*
 * Looks for text zones that lie so close to graphics that they must be their labels, and makes
 * graphics of them. Every zone gets a record at the same index, with a state and measures of its
 * letters. Labels are then searched for in repeated passes, since a label that was found acts as a
 * graphic for its neighbours. After that the zones inside each graphic are settled together, and
 * the labels that are left are changed last.
 */
#include "engine/zones/content/pdf_text_zone_retype.h"

#include <algorithm>
#include <array>
#include <cstdlib>

#include "host/page/page.h"

namespace tevk {
namespace {

constexpr int kMostStretched = 45;      // sides of a graphic that counts
constexpr int kMostLabelLetters = 200;  // inside a graphic

/// How small letters must lie to graphics to be their labels, by their mean size from 1 hundredth of an inch on.
struct LabelLimits {
  double nearest_weight;
  double near_weight;
  int least_hits;
  int most_letters;
};
// The row is the mean size less one, so the last row serves size 14; larger letters have rules of
// their own.
constexpr std::array<LabelLimits, 14> kLimits{{{9.0, 4.0, 1, 75},
                                               {9.0, 4.0, 1, 75},
                                               {9.0, 4.0, 1, 75},
                                               {8.6, 4.0, 1, 75},
                                               {5.5, 3.0, 1, 75},
                                               {5.0, 2.5, 1, 75},
                                               {5.0, 2.0, 2, 40},
                                               {4.5, 2.0, 3, 40},
                                               {4.5, 2.0, 3, 40},
                                               {4.0, 2.0, 3, 35},
                                               {3.5, 2.0, 3, 35},
                                               {3.0, 2.0, 3, 30},
                                               {3.0, 2.0, 3, 20},
                                               {3.0, 2.0, 3, 10}}};

// Text is undecided and may still become a label. None stands for other content, and for zones
// whose graphic has been settled, which nothing later touches.
enum class LabelState { none, text, graphic, label };

struct LabelRecord {
  LabelState state = LabelState::none;
  int container = -1;  // the graphic that it lies in
  int perimeter = 0;
  int letters = 0;
  // Without letters the difference of largest and least is -1000, so such a zone never passes for
  // one of mixed sizes.
  int mean_size = 0, least_size = 1000, largest_size = 0;  // of its letters, in hundredths of an inch
};

/// How much of a zone's sides graphics face within some distance, and how often.
struct Exposure {
  int length = 0;
  int hits = 0;

  void look(const tagRECT& box, const tagRECT& graphic, int dx, int dy) {
    add(height_of({box.left, box.top, box.right + dx, box.bottom}, graphic));
    add(height_of({std::max(box.left - dx, 0), box.top, box.right, box.bottom}, graphic));
    add(width_of({box.left, box.top, box.right, box.bottom + dy}, graphic));
    add(width_of({box.left, std::max(box.top - dy, 0), box.right, box.bottom}, graphic));
  }

 private:
  static int width_of(const tagRECT& probe, const tagRECT& other) {
    return probe.overlaps(other) ? std::min(probe.right, other.right) - std::max(probe.left, other.left) : 0;
  }
  static int height_of(const tagRECT& probe, const tagRECT& other) {
    return probe.overlaps(other) ? std::min(probe.bottom, other.bottom) - std::max(probe.top, other.top) : 0;
  }
  void add(int overlap) {
    length += overlap;
    hits += overlap > 0;
  }
};

// The three distances nest, so a graphic close by counts in each of them. Small letters are judged
// by the table, larger ones by stricter fixed rules, and the last two tests are open to what
// failed before.
bool is_label(const LabelRecord& record, const Exposure& far, const Exposure& near, const Exposure& nearest) {
  const int size = record.mean_size, count = record.letters, perimeter = record.perimeter;
  const int close_hits = near.hits + nearest.hits;
  const bool is_mixed = record.largest_size - record.least_size >= 10;
  if (size < 15) {
    const LabelLimits& limits = kLimits[std::max(size, 1) - 1];
    const double weight = nearest.length * limits.nearest_weight + near.length * limits.near_weight;
    const bool is_close = close_hits >= limits.least_hits;
    // For size 10 and a box of 60 by 20, a graphic along one long side weighs 60 * 4 + 60 * 2 =
    // 360, enough against 320, but it fails with 2 hits of 3 and with 600 against 640.
    if (weight >= 2 * perimeter && count < limits.most_letters && is_close && 10 * near.length > 4 * perimeter) {
      return true;
    }
    // Longer zones, at size 10 those of 35 to 69 letters, need mixed sizes and much more around
    // them: one graphic around the box gives 3 perimeters over the three distances, half of what
    // is asked.
    if (limits.most_letters <= count && count < 2 * limits.most_letters && is_mixed && is_close &&
        far.length + near.length + nearest.length >= 6 * perimeter) {
      return true;
    }
  } else if (size < 20) {
    // A single graphic gives at most 8 close hits, so 7 means that it faces nearly every side at
    // both distances.
    if (3 * near.length >= 2 * perimeter && 2 * nearest.length >= perimeter && count < 40 && close_hits >= 7) {
      return true;
    }
  } else if (size < 50 && count < 3 && close_hits > 0) {
    // One or two letters of size 20 to 49 need no more than one close hit.
    return true;
  }
  if (count < 45 && record.largest_size - record.least_size >= 25 && far.hits + close_hits > 0 &&
      2 * far.length > perimeter) {
    return true;
  }
  // A graphic around the zone gives 4 hits and a full perimeter at each distance, so one is enough
  // for up to 5 large letters.
  return count < 6 && 40 < size && size < 80 && far.hits > 3 && near.hits > 3 && nearest.hits > 3 &&
         near.length >= perimeter && nearest.length >= perimeter;
}

class LabelSearch {
 public:
  LabelSearch(ZONE_CHECK& zones, const CImage& image)
      : zones_(zones), records_(zones.size()), dx_(image.x_resolution()), dy_(image.y_resolution()) {
    for (size_t i = 0; i < zones.size(); ++i) describe(zones[i], records_[i]);
  }

  void run() {
    // Ends, because each further pass needs a text zone that became a label, and labels never turn
    // back into text here.
    while (mark_labels()) {
    }
    for (int i = 0; i < std::ssize(records_); ++i) {
      if (records_[i].state == LabelState::graphic) settle_inside(i);
    }
    for (size_t i = 0; i < records_.size(); ++i) {
      if (records_[i].state == LabelState::label) zones_[i].change_to(ZoneContent::graphic);
    }
  }

 private:
  void describe(const ZONE_CHECK_ENTRY& entry, LabelRecord& record) const {
    if (entry.content == ZoneContent::graphic) record.state = LabelState::graphic;
    if (entry.content != ZoneContent::text) return;
    record.state = LabelState::text;
    record.perimeter = 2 * (entry.box.width() + entry.box.height());
    // Spaces count as letters here, and their font size goes into the mean.
    record.letters = static_cast<int>(entry.letters.size());
    int sum = 0;
    for (const LETTER& letter : entry.letters) {
      // Rounded down: 33 pixels at 300 to the inch give 11.
      const int size = letter.font_size * 100 / dy_;
      sum += size;
      record.least_size = std::min(record.least_size, size);
      record.largest_size = std::max(record.largest_size, size);
    }
    if (record.letters > 0) record.mean_size = sum / record.letters;
  }

  bool is_drawing(int index) const {
    const LabelState state = records_[index].state;
    if (state != LabelState::graphic && state != LabelState::label) return false;
    const int width = zones_[index].box.width(), height = zones_[index].box.height();
    // The least side, 42 pixels at 300 to the inch, is checked first and is at least 1, which
    // keeps the divisions after it from dividing by zero.
    return std::min(width, height) >= std::max(dy_ / 7, 1) &&
           std::max(width / height, height / width) <= kMostStretched;
  }

  /// Labels that were found count as graphics for those beside them. Tells whether there were new ones.
  bool mark_labels() {
    bool any_found = false;
    for (int i = 0; i < std::ssize(records_); ++i) {
      LabelRecord& record = records_[i];
      if (record.state != LabelState::text) continue;
      Exposure far, near, nearest;
      for (int j = 0; j < std::ssize(records_); ++j) {
        if (!is_drawing(j)) continue;
        const tagRECT& box = zones_[i].box;
        const tagRECT& graphic = zones_[j].box;
        // Kept for zones that are no labels too, because settling weighs them against the labels.
        // When several drawings contain the box, the last one wins.
        if (graphic.contains(box)) record.container = j;
        // At 300 pixels to the inch the three distances are 131, 75 and 37 pixels.
        far.look(box, graphic, 7 * dx_ / 16, 7 * dy_ / 16);
        near.look(box, graphic, dx_ / 4, dy_ / 4);
        nearest.look(box, graphic, dx_ / 8, dy_ / 8);
      }
      if (!is_label(record, far, near, nearest)) continue;
      record.state = LabelState::label;
      any_found = true;
    }
    return any_found;
  }

  /// All text inside a graphic belongs to it when most of it are labels; otherwise none does.
  void settle_inside(int graphic) {
    int64_t text_area = 0, label_area = 0;
    int text_letters = 0, label_letters = 0, labels = 0;
    for (size_t i = 0; i < records_.size(); ++i) {
      if (records_[i].container != graphic) continue;
      const int64_t size = zones_[i].box.area();
      if (records_[i].state == LabelState::text) {
        text_area += size;
        text_letters += records_[i].letters;
      } else {
        label_area += size;
        label_letters += records_[i].letters;
        ++labels;
      }
    }
    // Six labels with 60 letters carry along text of up to 30 letters, if its area is also at most
    // half of theirs; they average 10 letters, where 20 are allowed.
    const bool are_labels = 2 * text_area <= label_area && 2 * text_letters <= label_letters &&
                            (labels == 0 || label_letters / labels <= 20);
    // With this much text the states stay as they are: the labels still become graphics at the end
    // of the run, and the text stays text.
    if (are_labels && text_letters > kMostLabelLetters) return;
    for (size_t i = 0; i < records_.size(); ++i) {
      if (records_[i].container != graphic) continue;
      // Takes the labels out of the last loop of the run, so that they stay text when the labels
      // here don't prevail.
      records_[i].state = LabelState::none;
      if (are_labels) zones_[i].change_to(ZoneContent::graphic);
    }
  }

  ZONE_CHECK& zones_;
  std::vector<LabelRecord> records_;
  int dx_, dy_;
};

}  // namespace

void pdf_text_zone_retype(ZONE_CHECK& zones, const CPage& page) { LabelSearch(zones, *page.GetImage(kOcrImage)).run(); }

}  // namespace tevk
