#include "engine/decomp/dust.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <utility>
#include <vector>

#include "engine/model/outlines/outline_node.h"
#include "host/image/bit_rows.h"
#include "host/image/image.h"

namespace tevk {
namespace {

constexpr int kFewestSpecks = 150;        // a page with fewer that stand alone is clean
constexpr double kLargestSpeck = 0.02;    // inches
constexpr double kLeastDot = 0.15;        // of the usual height of letters: their dots are larger
constexpr double kLargestRowPitch = 0.1;  // inches between the dots of a row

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
  return std::abs(a.width() - b.width()) <= 1 && std::abs(a.height() - b.height()) <= 1 &&
         std::abs(a.bottom - b.bottom) <= 1;
}

/// Takes away the dots that have one like them beside them. They are ordered by their lower sides.
void leave_out_rows(std::vector<POLY_BASE*>& dots, int pitch) {
  std::vector<bool> is_in_row(dots.size());
  for (std::size_t i = 0; i < dots.size(); ++i) {
    const I2BOX& dot = dots[i]->box;
    for (std::size_t k = i + 1; k < dots.size() && dots[k]->box.bottom <= dot.bottom + 1; ++k) {
      const I2BOX& other = dots[k]->box;
      if (std::abs(other.left - dot.left) <= pitch && are_alike(dot, other)) is_in_row[i] = is_in_row[k] = true;
    }
  }
  std::size_t i = 0;
  std::erase_if(dots, [&](const POLY_BASE*) { return is_in_row[i++]; });
}

/// What the page is dusty with; nothing on a clean one.
std::vector<POLY_BASE*> find_specks(std::vector<POLY_BASE*> dots, std::vector<int> letter_heights,
                                    const PIXELS& image) {
  std::vector<POLY_BASE*> alone;
  std::ranges::copy_if(dots, std::back_inserter(alone), [&](POLY_BASE* dot) { return stands_alone(dot->box, image); });
  if (alone.size() < kFewestSpecks) return {};
  std::ranges::stable_sort(alone, {}, [](const POLY_BASE* dot) { return dot->box.bottom; });
  leave_out_rows(alone, static_cast<int>(kLargestRowPitch * image.x_resolution()));
  if (alone.size() < kFewestSpecks || letter_heights.empty()) return alone;

  const auto middle = letter_heights.begin() + static_cast<std::ptrdiff_t>(letter_heights.size() / 2);
  std::ranges::nth_element(letter_heights, middle);
  std::erase_if(dots, [least = static_cast<int>(kLeastDot * *middle)](POLY_BASE* dot) { return !is_dot(*dot, least); });
  std::ranges::sort(dots);
  std::ranges::sort(alone);
  std::vector<POLY_BASE*> specks;
  std::ranges::set_union(dots, alone, std::back_inserter(specks));
  return specks;
}

}  // namespace

void remove_dust(DLIST<POLY_BASE>& tree, const PIXELS& image) {
  const int largest = static_cast<int>(kLargestSpeck * image.x_resolution());
  std::vector<POLY_BASE*> dots;
  std::vector<int> letter_heights;
  for (const POLY_BASE* page : tree) {
    for (POLY_BASE* node : page->children) {
      if (is_dot(*node, largest)) {
        dots.push_back(node);
      } else {
        letter_heights.push_back(node->box.height());
      }
    }
  }
  for (POLY_BASE* speck : find_specks(std::move(dots), std::move(letter_heights), image)) {
    speck->parent->children.remove(speck);
    delete_poly(speck);
  }
}

}  // namespace tevk
