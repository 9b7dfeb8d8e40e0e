/*
 * Puts decimal points back into amounts with two decimals. It first counts the amounts that kept
 * their mark, to learn whether the page uses a point or a comma, and does nothing when there are
 * too few. Then it goes through the numbers from the end of the text to the front, so that an
 * inserted letter doesn't shift the places still to come. A point is written only where the
 * distance between two figures leaves room for it, either within a run of figures or in place of a
 * space.
 */
#include "engine/face/read/lost_points.h"

#include <algorithm>
#include <array>
#include <string_view>
#include <utility>
#include <vector>

#include "host/base/statistics.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

constexpr int kDecimals = 2;
constexpr std::size_t kFewestWhole = 3;  // amounts with their point

using Letters = std::span<const LETTER>;

bool is_point(const LETTER& letter) { return letter.code == u'.' || letter.code == u','; }
bool is_figure(const LETTER& letter) { return ChrUIsDigit(letter.code); }
bool is_currency(const LETTER& letter) {
  return std::u16string_view(u"$€£¥").find(letter.code) != std::u16string_view::npos;
}

double centre_of(const LETTER& letter) { return letter.left + letter.width / 2.0; }

/// Whether the room between the figures on both sides of a place is that of two figures with a point between them.
bool has_room_for_point(Letters figures, std::size_t place) {
  constexpr double kLeast = 1.3, kMost = 1.85;  // distances of neighbouring figures
  std::vector<double> steps;
  double step = 0;
  for (std::size_t i = 1; i < figures.size(); ++i) {
    // Centres are compared rather than edges, as a narrow "1" would make its gaps look wide.
    const double here = centre_of(figures[i]) - centre_of(figures[i - 1]);
    if (i == place) {
      step = here;
    } else {
      steps.push_back(here);
    }
  }
  // With two figures the only distance is the one in question, and there is nothing to hold it
  // against.
  if (steps.empty()) return false;
  const double usual = ranked_value(std::move(steps));
  // With a usual distance of 20 the place must measure more than 26 and less than 37. Less is
  // ordinary spacing, more is a real gap.
  return step > kLeast * usual && step < kMost * usual;
}

LETTER point_between(const LETTER& left, const LETTER& right, char16_t code) {
  LETTER point = left;
  // A figure 30 high gets a point of 5 by 5, which stands on the figure's bottom line.
  const int size = std::max(left.height / 6, 1);
  point.code = code;
  point.left = static_cast<uint16_t>((left.right() + right.left - size) / 2);
  point.top = static_cast<uint16_t>(std::max(left.bottom() - size, 0));
  point.width = point.height = static_cast<uint16_t>(size);
  // The copy would otherwise refer to the alternatives of the figure on its left.
  point.alternatives = point.alternative_count = 0;
  point.marks.set(LetterMark::Doubtful);
  return point;
}

class LostPoints {
 public:
  LostPoints(CLetterCont& letters, int first) : letters_(letters), first_(first) {}

  void restore() {
    const char16_t code = usual_point();
    if (code == kEmptyCode) return;
    for (int end = letters_.size(); end > first_ + kDecimals;) {
      const int begin = begin_of_number(end);
      if (end - begin >= kDecimals) restore_in(begin, end, code);
      // Goes on before the number just seen. Where no figure ends, `begin` equals `end`, and the
      // step of one keeps the loop moving.
      end = std::min(begin, end - 1);
    }
  }

 private:
  Letters text() const { return std::as_const(letters_).GetText(); }

  /// Of the figures that end there.
  int begin_of_number(int end) const {
    int begin = end;
    while (begin > first_ && is_figure(text()[begin - 1])) --begin;
    return begin;
  }
  bool ends_number(int end) const {
    return end == letters_.size() || (!is_figure(text()[end]) && !is_point(text()[end]));
  }

  /// The mark before the decimals of most amounts; 0 when there are too few.
  char16_t usual_point() const {
    std::array<std::size_t, 2> counts{};
    for (int i = first_ + 1; i + kDecimals < letters_.size(); ++i) {
      // Exactly two figures must follow: "3.14" counts, "1,000" and "1.25.03" don't.
      const bool is_decimal = is_point(text()[i]) && is_figure(text()[i - 1]) &&
                              begin_of_number(i + 1 + kDecimals) == i + 1 && ends_number(i + 1 + kDecimals);
      if (is_decimal) ++counts[text()[i].code == u','];
    }
    if (std::max(counts[0], counts[1]) < kFewestWhole) return kEmptyCode;
    // On a tie the comma is taken.
    return counts[0] > counts[1] ? u'.' : u',';
  }

  void restore_in(int begin, int end, char16_t code) {
    // A number beside a point or comma already has its mark. This also keeps the figures before a
    // point just restored from being taken up again.
    if (!ends_number(end) || (begin > first_ && is_point(text()[begin - 1]))) return;
    const int place = end - kDecimals;
    if (place > begin) {
      // In "1234" the place is between "2" and "3", and the distance there is held against the
      // other two.
      if (has_room_for_point(text().subspan(begin, end - begin), place - begin))
        letters_.InsertLetter(place, point_between(text()[place - 1], text()[place], code));
      return;
    }
    // The point was taken for a space.
    const int before = begin - 1;
    if (before <= first_ || !text()[before].is_space() || text()[before].is_line_end()) return;
    const int front = begin_of_number(before);
    // Two numbers side by side are common, so here a currency sign is required right before the
    // first, as in "$12 34".
    if (front == before || front <= first_ || !is_currency(text()[front - 1])) return;
    std::vector<LETTER> figures(text().begin() + front, text().begin() + before);
    figures.insert(figures.end(), text().begin() + begin, text().begin() + end);
    if (!has_room_for_point(figures, before - front)) return;
    // The figures now form one word, so the first part no longer ends one.
    letters_.GetText()[before - 1].ends.clear(LetterEnd::Word);
    // The point replaces the space, so the number of letters stays as it was.
    letters_.GetText()[before] = point_between(text()[before - 1], text()[begin], code);
  }

  CLetterCont& letters_;
  int first_;
};

}  // namespace

void restore_points(CLetterCont& letters, int first) { LostPoints(letters, first).restore(); }

}  // namespace tevk
