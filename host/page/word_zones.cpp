#include "host/page/word_zones.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <numeric>
#include <utility>

#include "host/page/drawn_words.h"
#include "host/page/page.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

constexpr int kNone = -1;

/// Whether one word stands beside the other or below it, without more room between them than leader dots leave.
bool are_near(const DrawnWord& a, const DrawnWord& b) {
  const int capital = std::min(a.capital, b.capital);
  const int across = std::max(a.left, b.left) - std::min(a.right, b.right);
  const int down = std::max(a.top, b.top) - std::min(a.bottom, b.bottom);
  return a.turns == b.turns && ((across < 4 * capital && 2 * down < -capital) || (across < 0 && down < capital));
}

/// Whether a word numbers what stands behind it, as "3.1" and "12" do.
bool is_item_number(const DrawnWord& word) {
  constexpr std::size_t kLongest = 8;  // letters
  return word.letters.size() <= kLongest && ChrUIsDigit(word.letters.front().code) &&
         std::ranges::all_of(word.letters,
                             [](const LETTER& letter) { return ChrUIsDigit(letter.code) || letter.code == u'.'; });
}

bool is_leader_dot(const DrawnWord& word) {
  return std::ranges::all_of(word.letters, [](const LETTER& letter) { return letter.code == u'.'; });
}

/// Whether a line goes on with the second word, with no more than a space before it. There is more behind the number of
/// a heading or an item, and where a row of dots begins and ends.
bool goes_on(const DrawnWord& a, const DrawnWord& b) {
  const int capital = std::min(a.capital, b.capital), room = b.left - a.right;
  const int common = std::min(a.bottom, b.bottom) - std::max(a.top, b.top);
  const bool is_numbered = is_item_number(a) && ChrUIsAlpha(b.letters.front().code);
  const int widest = is_leader_dot(a) || is_leader_dot(b) ? 8 * capital : is_numbered ? 4 * capital : 4 * capital / 3;
  return a.turns == b.turns && 2 * common > capital && room > -capital && room < widest;
}

/// Whether a heading begins with the second word.
bool looks_different(const DrawnWord& before, const DrawnWord& word) {
  const LETTER &a = before.letters.back(), &b = word.letters.front();
  return a.style.has(LetterStyle::Bold) != b.style.has(LetterStyle::Bold) ||
         10 * std::abs(a.font_size - b.font_size) > b.font_size;
}

class WordPlacement {
 public:
  WordPlacement(CPage& page, std::span<const DrawnWord> words)
      : page_(page), pdf_(*page.GetPdfInfo()), words_(words), zone_of_(words.size(), kNone) {
    for (int i = 0; i < page.OCRZoneCount(); ++i) zones_.push_back({page.OCRZone(i), {i, 0}});
  }

  std::vector<int> run() {
    if (page_.GetPreprocFlags().has(PreprocFlag::Tagged)) join_table_zones();
    for (std::size_t i = 0; i < words_.size(); ++i) zone_of_[i] = zone_with_most(words_[i]);
    place_by_neighbours();
    join_torn_zones();
    keep_lines_whole();
    if (pdf_.tags.empty()) part_by_drawing_order();
    add_missing_zones();
    return hand_over();
  }

 private:
  struct PlacedZone {
    CZone zone;
    std::pair<int, int> order;  // the zone that was found there, and a number for those that are put behind it
    bool is_gone = false;
  };

  int zone_at(const LETTER& letter) const;
  int zone_with_most(const DrawnWord& word) const;
  /// Answers the number of a new zone, which stands behind the other one; kNone for the front.
  int add_zone(ZONETYPE type, const I2BOX& area, int behind);

  void join_table_zones();
  void place_by_neighbours();
  void join_torn_zones();
  void keep_lines_whole();
  void part_by_drawing_order();
  void add_missing_zones();
  std::vector<int> hand_over();

  CPage& page_;
  const PdfPageInfo& pdf_;
  std::span<const DrawnWord> words_;
  std::vector<int> zone_of_;  // of each word
  std::vector<PlacedZone> zones_;
};

/// The smallest zone of text or tables that holds a letter.
int WordPlacement::zone_at(const LETTER& letter) const {
  const I2COORD centre = letter.box().centre();
  int smallest = kNone;
  int64_t least = 0;
  for (std::size_t i = 0; i < zones_.size(); ++i) {
    const CZone& zone = zones_[i].zone;
    if (zones_[i].is_gone || zone.type == WT_GRAPHIC || !zone.PntInZone(centre.x, centre.y)) continue;
    const int64_t area = to_box(zone.bounding_rect()).area();
    if (smallest != kNone && area >= least) continue;
    smallest = static_cast<int>(i);
    least = area;
  }
  return smallest;
}

int WordPlacement::zone_with_most(const DrawnWord& word) const {
  std::map<int, int> counts;
  for (const LETTER& letter : word.letters) {
    if (const int zone = zone_at(letter); zone != kNone) ++counts[zone];
  }
  if (counts.empty()) return kNone;
  return std::ranges::max_element(counts, {}, [](const auto& count) { return count.second; })->first;
}

int WordPlacement::add_zone(ZONETYPE type, const I2BOX& area, int behind) {
  const int number = static_cast<int>(zones_.size());
  PlacedZone& added = zones_.emplace_back();
  added.zone.type = type;
  added.zone.was_located = true;
  added.zone.SetRect(to_rect(area));
  added.order = {behind == kNone ? kNone : zones_[behind].order.first, number};
  return number;
}

/// The zones of a tagged table become one, in which cells are looked for.
void WordPlacement::join_table_zones() {
  std::map<uint64_t, I2BOX> tables;
  for (const DrawnWord& word : words_) {
    const PDF_TAG* const tag = word.tag() > 0 ? &pdf_.tags[word.tag() - 1] : nullptr;
    if (tag && tag->kind == PdfTagKind::table) tables[tag->id] |= word.ink();
  }
  for (const auto& [id, table] : tables) {
    int last = kNone;
    for (std::size_t i = 0; i < zones_.size(); ++i) {
      const CZone& zone = zones_[i].zone;
      const bool is_told = zone.Zflags.has_any(Flags(ZoneFlag::Protected) | ZoneFlag::Cell);  // text beside the cells
      if (zone.type != WT_FLOW || is_told || !table.contains(to_box(zone.bounding_rect()).centre())) continue;
      zones_[i].is_gone = true;
      last = static_cast<int>(i);
    }
    if (last != kNone) add_zone(WT_TABLE, table, last);
  }
}

/// A word that stands in no zone goes with the one before or after it when that is near.
void WordPlacement::place_by_neighbours() {
  const auto take_from = [this](std::size_t i, std::size_t neighbour) {
    const bool is_wanted = zone_of_[i] == kNone && zone_of_[neighbour] != kNone;
    if (is_wanted && are_near(words_[i], words_[neighbour])) zone_of_[i] = zone_of_[neighbour];
  };
  for (std::size_t i = 1; i < words_.size(); ++i) take_from(i, i - 1);
  for (std::size_t i = words_.size(); i-- > 1;) take_from(i - 1, i);
}

/// Labels may have been found apart from their lines, and white that runs down between words may have parted a column.
/// Where most lines of a zone go on in another one, the two are one.
void WordPlacement::join_torn_zones() {
  std::vector<int> counts(zones_.size()), lines(zones_.size());
  std::map<std::pair<int, int>, int> torn;
  for (std::size_t i = 0; i < words_.size(); ++i) {
    const int zone = zone_of_[i], before = i == 0 ? kNone : zone_of_[i - 1];
    if (zone == kNone) continue;
    ++counts[zone];
    const bool is_in_line = before != kNone && goes_on(words_[i - 1], words_[i]);
    if (!is_in_line || before != zone) ++lines[zone];
    if (is_in_line && before != zone) ++torn[std::minmax(before, zone)];
  }
  std::vector<int> whole(zones_.size());
  std::iota(whole.begin(), whole.end(), 0);
  const auto root_of = [&whole](int zone) {
    while (whole[zone] != zone) zone = whole[zone];
    return zone;
  };
  for (const auto& [pair, count] : torn) {
    int large = root_of(pair.first), small = root_of(pair.second);
    if (large == small || 2 * count <= std::min(lines[pair.first], lines[pair.second])) continue;
    if (counts[large] < counts[small]) std::swap(large, small);
    whole[small] = large;
    counts[large] += counts[small];
    zones_[small].is_gone = true;
    zones_[large].order = std::min(zones_[large].order, zones_[small].order);  // its first words tell its place
    for (const tagRECT& rect : zones_[small].zone.rects()) zones_[large].zone.AddRect(rect);
  }
  for (int& zone : zone_of_) zone = zone == kNone ? kNone : root_of(zone);
}

/// A line that still goes on in another zone belongs to the larger one.
void WordPlacement::keep_lines_whole() {
  std::vector<int> counts(zones_.size());
  for (const int zone : zone_of_) {
    if (zone != kNone) ++counts[zone];
  }
  const auto take = [&](std::size_t i, std::size_t neighbour) {
    const int zone = zone_of_[i], other = zone_of_[neighbour];
    if (zone != kNone && other != kNone && counts[zone] < counts[other]) zone_of_[i] = other;
  };
  for (std::size_t i = 1; i < words_.size(); ++i) {
    if (goes_on(words_[i - 1], words_[i])) take(i, i - 1);
  }
  for (std::size_t i = words_.size(); i-- > 1;) {
    if (goes_on(words_[i - 1], words_[i])) take(i - 1, i);
  }
}

/// A zone may hold what doesn't belong together, as a caption over two columns and the beginning of the second one. The
/// file draws the first column in between: what comes after that becomes a zone of its own.
void WordPlacement::part_by_drawing_order() {
  constexpr std::size_t kColumn = 50;  // words
  std::map<int, std::size_t> last_words;
  std::map<int, int> rest_of;  // zones that were parted
  for (std::size_t i = 0; i < words_.size(); ++i) {
    if (zone_of_[i] == kNone || zones_[zone_of_[i]].zone.type == WT_TABLE) continue;
    if (const auto rest = rest_of.find(zone_of_[i]); rest != rest_of.end()) zone_of_[i] = rest->second;
    const int zone = zone_of_[i];
    const auto [last, is_first] = last_words.try_emplace(zone, i);
    const std::size_t before = std::exchange(last->second, i);
    const bool is_parted = i - before > kColumn && zone_of_[i - 1] != kNone && words_[before].bottom < words_[i].top &&
                           looks_different(words_[before], words_[i]);
    if (!is_parted) continue;
    I2BOX area;
    for (std::size_t k = i; k < words_.size(); ++k) {
      if (zone_of_[k] == zone) area |= words_[k].ink();
    }
    zones_[zone].zone.SubRect(to_rect(area));
    zone_of_[i] = rest_of[zone] = add_zone(WT_FLOW, area, zone_of_[i - 1]);
  }
}

/// Words that still have none get zones of their own, behind that of the word before them. What a tagged document
/// leaves out of its order, as running heads and page numbers, comes first or last.
void WordPlacement::add_missing_zones() {
  constexpr std::size_t kMost = 1000;  // all others share the last one
  const int middle = page_.GetImage(kOcrImage)->y_size() / 2, found = page_.OCRZoneCount();
  int before = kNone;
  I2BOX shared;  // what the last one covers
  for (std::size_t begin = 0, end = 0; begin < words_.size(); begin = end) {
    end = begin + 1;
    if (zone_of_[begin] != kNone) {
      before = zone_of_[begin];
      continue;
    }
    I2BOX area = words_[begin].ink();
    while (end < words_.size() && zone_of_[end] == kNone && are_near(words_[end - 1], words_[end])) {
      area |= words_[end++].ink();
    }
    if (zones_.size() >= found + kMost) {
      before = static_cast<int>(zones_.size()) - 1;
      shared |= area;
    } else {
      const bool is_in_order = pdf_.tags.empty() || words_[begin].tag() > 0;
      if (!is_in_order) before = words_[begin].top < middle ? kNone : found - 1;
      before = add_zone(WT_FLOW, area, before);
    }
    std::fill(zone_of_.begin() + begin, zone_of_.begin() + end, before);
  }
  if (!shared.is_empty()) zones_.back().zone.AddRect(to_rect(shared));
}

/// Gives the page its zones, and answers their indices for the words.
std::vector<int> WordPlacement::hand_over() {
  std::vector<I2BOX> inks(zones_.size());
  for (std::size_t i = 0; i < words_.size(); ++i) inks[zone_of_[i]] |= words_[i].ink();
  for (std::size_t i = 0; i < zones_.size(); ++i) {
    // Others have taken all of its area, or all of its words.
    if (zones_[i].zone.shape().IsEmpty() && !inks[i].is_empty()) zones_[i].zone.SetRect(to_rect(inks[i]));
  }
  std::vector<int> order(zones_.size());
  std::iota(order.begin(), order.end(), 0);
  std::ranges::sort(order, {}, [this](int zone) { return zones_[zone].order; });
  std::vector<int> index_of(zones_.size(), kNone);
  page_.FreeOCRZoneBuffer();
  for (const int zone : order) {
    if (zones_[zone].is_gone || !page_.InsertOCRZone(page_.OCRZoneCount(), zones_[zone].zone)) continue;
    index_of[zone] = page_.OCRZoneCount() - 1;
  }
  std::vector<int> indices;
  for (const int zone : zone_of_) indices.push_back(index_of[zone]);
  return indices;
}

}  // namespace

std::vector<int> place_words(CPage& page, std::span<const DrawnWord> words) { return WordPlacement(page, words).run(); }

}  // namespace tevk
