#include "host/image/shapes/print_resolution.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <optional>
#include <utility>
#include <vector>

#include "host/base/statistics.h"
#include "host/image/ink/binarise.h"
#include "host/image/shapes/ink_parts.h"

namespace tevk {
namespace {

constexpr int kLowestResolution = 50;
constexpr int kHighestResolution = 2400;

/// Programs that know no resolution write that of a screen. What they make are whole pages, of any resolution.
constexpr int kHighestScreenResolution = 96;

/// In inches.
struct Paper {
  double shorter, longer;
};
constexpr Paper papers[] = {
    {8.5, 11}, {8.27, 11.69}, {8.5, 14}, {5.83, 8.27}, {11.69, 16.54}, {11, 17},
};
/// Scanners cut off a little, or add some.
constexpr double kPaperTolerance = 0.025;
/// Two sides tell the shape of a page more surely than its size.
constexpr double kShapeTolerance = 0.012;
constexpr double kLongestPage = 1.5;  // for its width

/// The middle height of printed letters, most of them small ones, in inches: that of text of 10 points, and of the
/// smallest and the largest that whole pages are set in.
constexpr double kLetterHeight = 0.069;
constexpr double kLeastLetterHeight = 0.04;
constexpr double kGreatestLetterHeight = 0.135;
/// What scanners are set to, the commonest first. A measured value so near to one of them means that one.
constexpr std::array common_resolutions = {300, 200, 600, 150, 400, 100, 75};
constexpr double kCommonTolerance = 0.2;

// What counts as a letter, in pixels or as a share of its height.
constexpr int kLowestLetter = 6;
constexpr double kWidestLetter = 1.6;
constexpr double kWidestGap = 1.0;

bool is_near(double value, double to, double tolerance) { return std::abs(value - to) <= to * tolerance; }

/// A page of a common size, either way up.
bool is_paper(double width, double height) {
  const double shorter = std::min(width, height), longer = std::max(width, height);
  return std::ranges::any_of(papers, [&](const Paper& paper) {
    return is_near(shorter, paper.shorter, kPaperTolerance) && is_near(longer, paper.longer, kPaperTolerance);
  });
}

bool suits_print(double resolution, int letter) {
  return letter >= resolution * kLeastLetterHeight && letter <= resolution * kGreatestLetterHeight;
}

/// How far letters would be from their usual size, either way.
double oddness(double resolution, int letter) { return std::abs(std::log(letter / (resolution * kLetterHeight))); }

/// By the shape of the page, when a common paper has it and its print would have a common size.
std::optional<double> by_paper(const CImage& scan, int letter) {
  const double shorter = std::min(scan.x_size(), scan.y_size()), longer = std::max(scan.x_size(), scan.y_size());
  for (const Paper& paper : papers) {
    const double resolution = longer / paper.longer;
    if (!is_near(longer / shorter, paper.longer / paper.shorter, kShapeTolerance)) continue;
    if (suits_print(resolution, letter)) return resolution;
  }
  return {};
}

/// A page that is as long or as wide as a letter, with its margins cut.
std::optional<double> by_whole_page(const CImage& scan, int letter) {
  constexpr Paper common = papers[0];
  const double shorter = std::min(scan.x_size(), scan.y_size()), longer = std::max(scan.x_size(), scan.y_size());
  const double resolution = std::max(longer / common.longer, shorter / common.shorter);
  if (longer > shorter * kLongestPage || !suits_print(resolution, letter)) return {};
  return resolution;
}

double by_print(int letter) {
  const double measured = letter / kLetterHeight;
  for (int common : common_resolutions) {
    if (is_near(measured, common, kCommonTolerance)) return common;
  }
  return measured;
}

}  // namespace

std::optional<int> letter_height(const CImage& ink, int fewest) { return letter_height(find_ink_parts(ink), fewest); }

std::optional<int> letter_height(std::span<const InkPart> parts, int fewest) {
  std::vector<std::pair<int, int>> letters;  // from left to right: the left side, and which of the parts
  int last_row = 0;
  for (int i = 0; i < std::ssize(parts); ++i) {
    const tagRECT& box = parts[i].box;
    if (box.height() < kLowestLetter || box.width() > box.height() * kWidestLetter) continue;
    letters.emplace_back(box.left, i);
    last_row = std::max(last_row, box.bottom);
  }
  std::ranges::sort(letters);
  // The last letter of each line, by the row that it stands on.
  std::vector<const tagRECT*> last_on_row(last_row + 1);
  std::vector<int> heights;
  for (const auto& [left, i] : letters) {
    const tagRECT& box = parts[i].box;
    const int slack = std::max(box.height() / 10, 1);
    for (int row = std::max(box.bottom - slack, 0); row <= std::min(box.bottom + slack, last_row); ++row) {
      const tagRECT* const before = last_on_row[row];
      if (!before) continue;
      const bool beside = left >= before->right && left - before->right <= box.height() * kWidestGap;
      if (!beside || 2 * std::abs(box.height() - before->height()) > box.height()) continue;
      heights.push_back(box.height());
      break;
    }
    last_on_row[box.bottom] = &box;
  }
  if (std::ssize(heights) < fewest) return {};
  return ranked_value(std::move(heights));
}

void set_believable_resolution(CImage& scan, const std::function<std::optional<int>()>& letter_height) {
  const auto possible = [](int claimed) {
    return claimed >= kLowestResolution && claimed <= kHighestResolution ? claimed : 0;
  };
  int x = possible(scan.x_resolution()), y = possible(scan.y_resolution());
  if (!x) x = y;
  if (!y) y = x;
  scan.set_resolution(x, y);
  if (x && is_paper(static_cast<double>(scan.x_size()) / x, static_cast<double>(scan.y_size()) / y)) return;
  const std::optional<int> letter = letter_height();
  if (!letter) return;
  std::optional<double> resolution = by_paper(scan, *letter);
  const bool agrees = x && suits_print(y, *letter);
  if (agrees && (!resolution || oddness(y, *letter) <= oddness(*resolution, *letter))) return;
  if (!resolution && x <= kHighestScreenResolution) resolution = by_whole_page(scan, *letter);
  const double measured =
      std::clamp<double>(resolution.value_or(by_print(*letter)), kLowestResolution, kHighestResolution);
  const double ratio = x ? static_cast<double>(x) / y : 1;
  scan.set_resolution(static_cast<int>(std::lround(measured * ratio)), static_cast<int>(std::lround(measured)));
}

}  // namespace tevk
