#include "engine/model/regions/order/level_rules.h"

#include <algorithm>
#include <cstdlib>

namespace tevk {
namespace {

/// How a rule of the page lies to the text around it.
class RuleAmongText {
 public:
  RuleAmongText(const I2BOX& rule, int line_height) : rule_(rule), line_height_(line_height) {}

  bool parts(const Places& places, const std::optional<ColumnGap>& gap) const {
    const I2BOX all = box_of(places);
    if (rule_.top <= all.top || rule_.bottom >= all.bottom) return false;
    const bool takes_width = 10 * rule_.h_overlap(all) >= 9 * all.width();
    if (!takes_width && !(gap && gap->is_crossed_by(rule_))) return false;
    return std::ranges::none_of(places,
                                [this](const Place* place) { return is_border_in(*place) || is_passed_by(*place); }) &&
           !belongs_to_some_columns(places);
  }

  /// A text that the rule runs through belongs where its first line stands.
  bool is_below(const Place& place) const {
    return place.box.top + std::min(place.box.height(), line_height_) / 2 >= rule_.top;
  }

 private:
  bool is_near(const I2BOX& box) const { return box.v_overlap(rule_) > -line_height_; }

  /// The border of a box that columns run round reaches over little of them.
  bool is_border_in(const Place& place) const {
    const int common_width = place.box.h_overlap(rule_);
    return place.region->region_type == TEXT_REGN && is_near(place.box) && common_width > line_height_ &&
           2 * common_width < place.box.width();
  }

  /// Whether text goes on beside the rule. Beside a picture, a column has narrow lines and wide ones: its box tells
  /// little.
  bool is_passed_by(const Place& place) const {
    if (place.box.height() < 2 * line_height_) return false;
    if (place.box.top >= rule_.top || place.box.bottom <= rule_.bottom) return false;
    return std::ranges::any_of(place.lines, [this](const I2BOX& line) { return is_near(line) && is_beside(line); });
  }

  bool is_beside(const I2BOX& box) const { return box.width() > line_height_ && box.h_overlap(rule_) <= 0; }

  /// Whether text stands above and below it that it doesn't reach.
  bool belongs_to_some_columns(const Places& places) const {
    bool has_above = false, has_below = false;
    for (const Place* place : places) {
      if (!is_beside(place->box)) continue;
      has_above |= place->box.bottom <= rule_.top;
      has_below |= place->box.top >= rule_.bottom;
    }
    return has_above && has_below;
  }

  I2BOX rule_;
  int line_height_;
};

/// Whether a column that passes a level rule on the right goes on with the text above the rule: then that stands in at
/// least two columns of the same width.
bool goes_on_beside(const I2BOX& rule, const I2BOX& column, const Places& places) {
  if (column.left < rule.right || column.top >= rule.top || column.bottom <= rule.bottom) return false;
  const auto is_like_column = [&](const Place* place) {
    const I2BOX& other = place->box;
    return place->region->region_type == TEXT_REGN && 10 * std::abs(other.width() - column.width()) < column.width() &&
           other.height() > column.width() / 2 && other.bottom <= rule.bottom &&
           2 * other.h_overlap(rule) > other.width() && 2 * other.v_overlap(column) > other.height();
  };
  const auto first = std::ranges::find_if(places, is_like_column);
  return std::any_of(first, places.end(), [&](const Place* place) {
    return is_like_column(place) && place->box.h_overlap((*first)->box) <= 0;
  });
}

}  // namespace

std::optional<std::pair<Places, Places>> part_at_rule(const Places& places, std::span<const I2BOX> rules,
                                                      const std::optional<ColumnGap>& gap, int line_height) {
  for (const I2BOX& box : rules) {
    const RuleAmongText rule(box, line_height);
    if (!rule.parts(places, gap)) continue;
    std::pair<Places, Places> parts;
    for (const Place* place : places) (rule.is_below(*place) ? parts.second : parts.first).push_back(place);
    if (!parts.first.empty() && !parts.second.empty()) return parts;
  }
  return std::nullopt;
}

Places take_advertisement(Places& places, std::span<const I2BOX> rules) {
  const auto is_passed = [&places](const I2BOX& rule) {
    return std::ranges::any_of(places, [&](const Place* place) { return goes_on_beside(rule, place->box, places); });
  };
  const auto rule = std::ranges::find_if(rules, is_passed);
  if (rule == rules.end()) return {};
  const auto below = std::ranges::stable_partition(places, [&rule](const Place* place) {
    return place->box.top < rule->top || 2 * place->box.h_overlap(*rule) <= place->box.width();
  });
  Places advertisement(below.begin(), below.end());
  places.erase(below.begin(), below.end());
  return advertisement;
}

}  // namespace tevk
