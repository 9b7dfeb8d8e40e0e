#include "engine/decomp/outlines/dust.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <iterator>
#include <set>
#include <utility>
#include <vector>

#include "engine/model/outlines/axis.h"
#include "engine/model/outlines/outline_node.h"
#include "host/base/statistics.h"
#include "host/image/bit_rows.h"
#include "host/image/image.h"

namespace tevk {
namespace {

// A page with fewer specks that stand alone is clean.
constexpr std::size_t kFewestSpecks = 150;
constexpr std::size_t kFewestEverywhere = 50;  // when they lie all over it

constexpr std::size_t kThickDust = 15000;  // dots of any kind

// A page with more marks than letters fit on, lower than can be read, is covered by specks.
constexpr std::size_t kMostLetters = 30000;
constexpr int kLeastLetter = 8;  // pixels

constexpr double kSmallSpeck = 0.02;   // inches
constexpr double kLargestSpeck = 0.6;  // of the usual height of letters; larger than a small one only on a dusty page
constexpr double kLeastDot = 0.15;     // of the usual height of letters: their dots are larger
constexpr double kLargestRowPitch = 0.1;   // inches between the dots of a row
constexpr double kLargestEvenPitch = 0.2;  // inches between those of a leader, which stand in even steps
constexpr double kLargestListPitch = 0.5;  // inches between the bullets of a list

bool is_dot(const POLY_BASE& node, int largest) {
  return node.kind == POLYT_STEP && std::max(node.box.width(), node.box.height()) <= largest &&
         !node.test_flag(NodeFlag::line_part);
}

/// Whether the white around a dot is wider than between a letter and its dot.
bool stands_alone(const I2BOX& dot, const PIXELS& image) {
  const int reach = 2 + 3 * std::max(dot.width(), dot.height()) / 2;
  const int left = std::max(0, dot.left - reach), right = std::min(image.x_size(), dot.right + reach);
  const int bottom = std::min(image.y_size(), dot.bottom + reach);
  for (int y = std::max(0, dot.top - reach); y < bottom; ++y) {
    const uint8_t* row = image.image_data(0, y);
    const bool is_beside = y >= dot.top && y < dot.bottom;
    if (count_ink(row, left, is_beside ? dot.left : right) > 0) return false;
    if (is_beside && count_ink(row, dot.right, right) > 0) return false;
  }
  return true;
}

bool are_alike(const I2BOX& a, const I2BOX& b) {
  return std::abs(a.width() - b.width()) <= 1 && std::abs(a.height() - b.height()) <= 1;
}

/// Takes away the dots that have one like them beside them, or below them, at most `pitch` away.
void leave_out_lines(std::vector<POLY_BASE*>& dots, Axis axis, int pitch) {
  const auto level = [axis](const POLY_BASE* dot) {
    return axis == Axis::horizontal ? dot->box.bottom : dot->box.left;
  };
  const auto place = [axis](const POLY_BASE* dot) {
    return axis == Axis::horizontal ? dot->box.left : dot->box.bottom;
  };
  std::ranges::stable_sort(dots, {}, level);
  std::vector<bool> is_in_line(dots.size());
  for (std::size_t i = 0; i < dots.size(); ++i) {
    for (std::size_t k = i + 1; k < dots.size() && level(dots[k]) <= level(dots[i]) + 1; ++k) {
      if (std::abs(place(dots[k]) - place(dots[i])) > pitch || !are_alike(dots[i]->box, dots[k]->box)) continue;
      is_in_line[i] = is_in_line[k] = true;
    }
  }
  std::size_t i = 0;
  std::erase_if(dots, [&](const POLY_BASE*) { return is_in_line[i++]; });
}

/// Dots by the rows that they stand on, each from left to right.
class DotRows {
 public:
  DotRows(const std::vector<POLY_BASE*>& dots, int height) : rows_(height + 2) {
    for (const POLY_BASE* dot : dots) rows_[std::clamp<int>(dot->box.bottom, 0, height)].push_back(dot);
    for (std::vector<const POLY_BASE*>& row : rows_) std::ranges::sort(row, {}, left_of);
  }

  /// Calls `visit` with the dots that stand on the rows from `top` to `bottom` and begin from `from` to `to`.
  template <class Visit>
  void for_each(int top, int bottom, int from, int to, const Visit& visit) const {
    const int last = std::min(bottom, static_cast<int>(rows_.size()) - 1);
    for (int y = std::max(top, 0); y <= last; ++y) {
      auto at = std::ranges::lower_bound(rows_[y], from, {}, left_of);
      for (; at != rows_[y].end() && left_of(*at) <= to; ++at) visit(**at);
    }
  }
  /// The same with those like a dot, a row higher or lower at most.
  template <class Visit>
  void for_alike(const POLY_BASE& dot, int from, int to, const Visit& visit) const {
    for_each(dot.box.bottom - 1, dot.box.bottom + 1, from, to, [&](const POLY_BASE& other) {
      if (are_alike(dot.box, other.box)) visit(other);
    });
  }
  const POLY_BASE* find_near(const POLY_BASE& dot, int left) const {
    constexpr int kUneven = 1;  // pixels
    const POLY_BASE* found = nullptr;
    for_alike(dot, left - kUneven, left + kUneven, [&found](const POLY_BASE& other) { found = &other; });
    return found;
  }

 private:
  static int left_of(const POLY_BASE* dot) { return dot->box.left; }

  std::vector<std::vector<const POLY_BASE*>> rows_;
};

/// Takes away the dots of which six or more follow one another in even steps of at most `pitch`.
void leave_out_leaders(std::vector<POLY_BASE*>& dots, int pitch, int page_height) {
  constexpr std::size_t kFewest = 6;
  const DotRows rows(dots, page_height);
  std::set<const POLY_BASE*> leaders;
  std::vector<const POLY_BASE*> chain;
  for (const POLY_BASE* first : dots) {
    rows.for_alike(*first, first->box.right + 1, first->box.left + pitch, [&](const POLY_BASE& second) {
      const int step = second.box.left - first->box.left;
      chain = {first, &second};
      while (const POLY_BASE* next = rows.find_near(*chain.back(), chain.back()->box.left + step))
        chain.push_back(next);
      if (chain.size() >= kFewest) leaders.insert(chain.begin(), chain.end());
    });
  }
  std::erase_if(dots, [&leaders](const POLY_BASE* dot) { return leaders.contains(dot); });
}

/// Takes away full stops and commas: they follow a letter closely at its foot, and are larger than most specks.
void leave_out_punctuation(std::vector<POLY_BASE*>& dots, const std::vector<const POLY_BASE*>& letters, int height,
                           int page_height) {
  const DotRows rows(dots, page_height);
  std::set<const POLY_BASE*> punctuation;
  for (const POLY_BASE* letter : letters) {
    const I2BOX& box = letter->box;
    rows.for_each(box.bottom - height / 4, box.bottom + height / 4, box.right - 1, box.right + height / 2,
                  [&punctuation, height](const POLY_BASE& dot) {
                    if (6 * std::max(dot.box.width(), dot.box.height()) >= height) punctuation.insert(&dot);
                  });
  }
  std::erase_if(dots, [&punctuation](const POLY_BASE* dot) { return punctuation.contains(dot); });
}

/// Whether dots lie all over the page, as those of a drawing don't.
bool are_everywhere(const std::vector<POLY_BASE*>& dots, const PIXELS& image) {
  constexpr int kParts = 4, kMostEmpty = 4;
  std::array<bool, kParts * kParts> has_dot{};
  for (const POLY_BASE* dot : dots) {
    const I2COORD at = dot->box.centre();
    has_dot[at.y * kParts / image.y_size() * kParts + at.x * kParts / image.x_size()] = true;
  }
  return std::ranges::count(has_dot, false) <= kMostEmpty;
}

class Dust {
 public:
  Dust(const DLIST<POLY_BASE>& tree, const PIXELS& image)
      : image_(image), small_(static_cast<int>(kSmallSpeck * image.x_resolution())) {
    std::vector<int> letter_heights;
    for_marks(tree, [&](const POLY_BASE& node) {
      if (is_dot(node, small_)) return;
      letter_heights.push_back(node.box.height());
      letters_.push_back(&node);
    });
    if (!letter_heights.empty()) usual_height_ = ranked_value(letter_heights);
    std::erase_if(letters_, [this](const POLY_BASE* mark) {
      return 2 * mark->box.height() < usual_height_ || mark->box.height() > 2 * usual_height_;
    });
    if (letter_heights.size() > kMostLetters && usual_height_ < kLeastLetter) {
      collect_dots(tree, largest_covering_speck(tree));
      is_covered_ = are_everywhere(dots_, image_);
    }
    if (!is_covered_) collect_dots(tree, std::max(small_, static_cast<int>(kLargestSpeck * usual_height_)));
  }

  /// Nothing on a clean page.
  std::vector<POLY_BASE*> specks() const {
    if (is_covered_) return dots_;
    std::vector<POLY_BASE*> small, large;
    for (POLY_BASE* dot : dots_) {
      if (stands_alone(dot->box, image_)) (is_dot(*dot, small_) ? small : large).push_back(dot);
    }
    if (small.size() + large.size() < kFewestEverywhere) return {};
    const int resolution = image_.x_resolution();
    for (std::vector<POLY_BASE*>* dots : {&small, &large}) {
      leave_out_punctuation(*dots, letters_, usual_height_, image_.y_size());
      leave_out_leaders(*dots, static_cast<int>(kLargestEvenPitch * resolution), image_.y_size());
    }
    leave_out_lines(small, Axis::horizontal, static_cast<int>(kLargestRowPitch * resolution));
    leave_out_lines(large, Axis::horizontal, static_cast<int>(kLargestRowPitch * resolution));
    leave_out_lines(large, Axis::vertical, static_cast<int>(kLargestListPitch * resolution));

    std::vector<POLY_BASE*> specks = small;
    specks.insert(specks.end(), large.begin(), large.end());
    const bool is_everywhere = are_everywhere(specks, image_);
    if (!is_everywhere) specks = std::move(small);
    if (specks.size() < (is_everywhere ? kFewestEverywhere : kFewestSpecks)) return {};
    if (specks.size() >= kFewestSpecks) add_tiny_dots(specks, is_everywhere ? usual_size(specks) : 0);
    return specks;
  }

 private:
  template <class Visit>
  static void for_marks(const DLIST<POLY_BASE>& tree, Visit visit) {
    for (const POLY_BASE* page : tree) {
      for (POLY_BASE* node : page->children) visit(*node);
    }
  }

  void collect_dots(const DLIST<POLY_BASE>& tree, int largest) {
    dots_.clear();
    for_marks(tree, [&](POLY_BASE& node) {
      if (is_dot(node, largest)) dots_.push_back(&node);
    });
  }

  /// Some of those that cover a page have grown together. The larger, the fewer they are, up to the size of letters.
  int largest_covering_speck(const DLIST<POLY_BASE>& tree) const {
    constexpr int kSizes = 10;  // in steps of the usual height
    constexpr int kFewest = 50, kDecline = 3;
    std::array<int, kSizes> counts{};
    for_marks(tree, [&](const POLY_BASE& node) {
      const int size = (std::max(node.box.width(), node.box.height()) - 1) / usual_height_;
      if (size < kSizes) ++counts[size];
    });
    int largest = 2;
    while (largest < kSizes && counts[largest] > kFewest && kDecline * counts[largest] < counts[largest - 1]) ++largest;
    return largest * usual_height_;
  }

  /// That nine tenths don't exceed. In thick dust most specks lie close to letters or to each other: those that stand
  /// alone tell how large they are. 0 on cleaner pages.
  int usual_size(const std::vector<POLY_BASE*>& specks) const {
    if (dots_.size() < kThickDust) return 0;
    std::vector<int> sizes;
    for (const POLY_BASE* speck : specks) sizes.push_back(std::max(speck->box.width(), speck->box.height()));
    const auto size = sizes.begin() + static_cast<std::ptrdiff_t>(sizes.size() * 9 / 10);
    std::ranges::nth_element(sizes, size);
    return *size;
  }

  /// Those that are too small for the dots of letters, wherever they stand.
  void add_tiny_dots(std::vector<POLY_BASE*>& specks, int usual_size) const {
    const int tiny = std::max(static_cast<int>(kLeastDot * usual_height_), usual_size);
    std::ranges::copy_if(dots_, std::back_inserter(specks), [tiny](POLY_BASE* dot) { return is_dot(*dot, tiny); });
    std::ranges::sort(specks);
    const auto repeated = std::ranges::unique(specks);
    specks.erase(repeated.begin(), repeated.end());
  }

  const PIXELS& image_;
  const int small_;  // pixels
  int usual_height_ = 0;
  bool is_covered_ = false;                // by specks, which the usual height is that of
  std::vector<const POLY_BASE*> letters_;  // of about that height
  std::vector<POLY_BASE*> dots_;
};

}  // namespace

void remove_dust(DLIST<POLY_BASE>& tree, const PIXELS& image) {
  for (POLY_BASE* speck : Dust(tree, image).specks()) {
    speck->parent->children.remove(speck);
    delete_poly(speck);
  }
}

}  // namespace tevk
