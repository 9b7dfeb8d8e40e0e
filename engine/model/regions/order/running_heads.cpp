#include "engine/model/regions/order/running_heads.h"

#include <algorithm>

namespace tevk {
namespace {

constexpr std::size_t kMostRows = 3;

/// How many rows hold single lines only, before the first one with text. None where there are too many for a head, or
/// no text at all.
std::size_t count_rows_of_lines(const std::vector<Places>& rows, int line_height) {
  const auto has_text = [line_height](const Places& row) {
    return std::ranges::any_of(row, [=](const Place* place) { return place->box.height() >= 2 * line_height; });
  };
  const std::size_t count = std::ranges::find_if(rows, has_text) - rows.begin();
  return count <= kMostRows && count < rows.size() ? count : 0;
}

}  // namespace

Places take_head(Places& places, int line_height) {
  const std::vector<Places> rows = rows_of(places);
  const std::size_t lines = count_rows_of_lines(rows, line_height);
  // The widest white parts the head from the text. Headings of columns stand nearer to it.
  std::size_t count = 0;
  int widest = 3 * line_height / 2 - 1;
  for (std::size_t i = 1; i <= lines; ++i) {
    const int white = box_of(rows[i]).top - box_of(rows[i - 1]).bottom;
    if (white > widest) widest = white, count = i;
  }
  if (count == 0) return {};
  places = joined_rows(rows, count, rows.size());
  return joined_rows(rows, 0, count);
}

Places take_foot(Places& places, int line_height) {
  std::vector<Places> rows = rows_of(places);
  std::ranges::reverse(rows);
  const std::size_t count = count_rows_of_lines(rows, line_height);
  if (count == 0) return {};
  std::ranges::reverse(rows);
  places = joined_rows(rows, 0, rows.size() - count);
  return joined_rows(rows, rows.size() - count, rows.size());
}

}  // namespace tevk
