/*
 * Takes the junk flag from words that are a lone ")" when enough of them are alike in size and
 * place. They are gathered from all the regions first, since each is then measured against the
 * mean area and left edge of the whole lot. Other words are never touched.
 */
#include "engine/recog/corrections/bracket_check.h"

#include <vector>

#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"

namespace tevk {
namespace {

constexpr std::size_t kEnoughBrackets = 5;

struct Bracket {
  WORD_ARC* word;
  I2BOX box;

  int area() const { return box.width() * box.height(); }
};

std::vector<Bracket> junk_brackets(const ISLIST<POLY_REGN>& regions) {
  std::vector<Bracket> found;
  for (const POLY_REGN* region : regions) {
    for (const WORD_POSITION& position : region->word_positions) {
      if (!position.choice || position.choice->entries.size() != 1 || !position.word->flags.has(ArcFlag::junk))
        continue;
      const WORD_ENTRY& entry = position.choice->entries.front();
      if (!entry.result || !entry.result->first_group || !entry.choice) continue;
      if (choice_code_at(*entry.choice, 0) == u')') found.push_back({position.word, entry.result->first_group->box});
    }
  }
  return found;
}

template <class Measure>
int rounded_mean(const std::vector<Bracket>& brackets, Measure measure) {
  const auto count = static_cast<int64_t>(brackets.size());
  // Starting from half the count rounds to the nearest: 100, 100, 101, 101 and 101 give (2 + 503)
  // / 5 = 101. The list must not be empty.
  int64_t sum = count / 2;
  for (const Bracket& bracket : brackets) sum += measure(bracket);
  return static_cast<int>(sum / count);
}

bool is_near(int value, int mean, int tolerance) { return mean - tolerance < value && value < mean + tolerance; }

}  // namespace

void check_legal_parentheses(const ISLIST<POLY_REGN>& regions) {
  const std::vector<Bracket> brackets = junk_brackets(regions);
  if (brackets.size() < kEnoughBrackets) return;
  const int area = rounded_mean(brackets, [](const Bracket& bracket) { return bracket.area(); });
  const int left = rounded_mean(brackets, [](const Bracket& bracket) { return bracket.box.left; });
  for (const Bracket& bracket : brackets) {
    // Both limits are themselves excluded: with a mean area of 200 and a mean left edge of 400,
    // areas from 151 to 249 and edges from 351 to 449 pass.
    if (is_near(bracket.area(), area, area / 4) && is_near(bracket.box.left, left, left / 8)) {
      bracket.word->flags.clear(ArcFlag::junk);
    }
  }
}

}  // namespace tevk
