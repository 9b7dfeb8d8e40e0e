#include "host/page/pdf_zones.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <vector>

#include "host/page/page.h"

namespace tevk {
namespace {

/// Words that follow each other, on one baseline. Lines that run up or down are looked at as they lie.
struct TextLine {
  I2BOX box;
  int baseline = 0;
  int capital = 0;  // height of most of its capitals
  int turns = 0;
};

int turns_of(const PdfPageInfo& pdf, std::size_t i) { return pdf.quarter_turns.empty() ? 0 : pdf.quarter_turns[i]; }

bool goes_on(const TextLine& line, const LETTER& letter, int turns) {
  if (turns != line.turns) return false;
  const int capital = std::max<int>(line.capital, letter.font_size);
  const I2BOX box = letter.box();
  if (turns % 2 == 1) return line.box.h_overlap(box) > 0 && -line.box.v_overlap(box) < 2 * capital;
  const int gap = box.left - line.box.right;
  if (2 * std::abs(letter.baseline - line.baseline) < capital) return gap > -2 * capital;
  const bool is_beside = 3 * line.box.v_overlap(box) > box.height();  // raised or lowered
  return is_beside && 2 * std::abs(gap) < capital;
}

/// In the order in which the file draws them.
std::vector<TextLine> lines_of(const PdfPageInfo& pdf) {
  std::vector<TextLine> lines;
  const std::span<const LETTER> letters = pdf.letters.GetText();
  for (std::size_t i = 0; i < letters.size(); ++i) {
    const LETTER& letter = letters[i];
    const int turns = turns_of(pdf, i);
    if (lines.empty() || !goes_on(lines.back(), letter, turns)) {
      lines.push_back({letter.box(), letter.baseline, letter.font_size, turns});
      continue;
    }
    TextLine& line = lines.back();
    line.box |= letter.box();
    if (letter.font_size > line.capital) {  // raised and lowered signs are smaller
      line.capital = letter.font_size;
      line.baseline = letter.baseline;
    }
  }
  return lines;
}

struct TextBlock {
  std::vector<TextLine> lines;
  I2BOX box;
  TextLine first;  // from the top
  TextLine last;

  explicit TextBlock(const TextLine& line) : lines{line}, box(line.box), first(line), last(line) {}
  void join(const TextBlock& other) {
    lines.insert(lines.end(), other.lines.begin(), other.lines.end());
    box |= other.box;
    if (other.first.box.top < first.box.top) first = other.first;
    if (other.last.box.bottom > last.box.bottom) last = other.last;
  }
  bool is_upright() const { return first.turns == 0; }
};

/// Blocks become one as long as two of them belong together by what their places and sizes say.
class BlockJoiner {
 public:
  BlockJoiner(const std::vector<TextLine>& lines, const std::vector<RLINE>& rules)
      : blocks_(lines.begin(), lines.end()), rules_(rules) {}

  std::vector<TextBlock> run() {
    join(are_beside);
    join([this](const TextBlock& a, const TextBlock& b) { return goes_on_below(a, b) && !are_parted(a, b); });
    join([this](const TextBlock& a, const TextBlock& b) { return is_set_in(a, b) && !are_parted(a, b); });
    join([this](const TextBlock& a, const TextBlock& b) { return goes_on_below(a, b) && !are_parted(a, b); });
    return std::move(blocks_);
  }

 private:
  /// Pieces of one row, as those of a formula.
  static bool are_beside(const TextBlock& a, const TextBlock& b) {
    constexpr int kMostHeight = 4;  // capitals
    const int capital = std::min(a.last.capital, b.last.capital);
    const int height = std::min(a.box.height(), b.box.height());
    return a.is_upright() && b.is_upright() && height <= kMostHeight * capital && 8 * a.box.v_overlap(b.box) > height &&
           -a.box.h_overlap(b.box) < capital;
  }
  /// Lines of one size below each other. One that is set in may be followed by one that isn't.
  static bool goes_on_below(const TextBlock& above, const TextBlock& below) {
    const TextLine &last = above.last, &line = below.first;
    const int larger = std::max(line.capital, last.capital), smaller = std::min(line.capital, last.capital);
    const int gap = line.box.top - last.box.bottom;
    const bool is_below = 2 * line.box.h_overlap(last.box) > std::min(line.box.width(), last.box.width());
    const bool begins_line = std::abs(line.box.left - above.box.left) < smaller;
    return line.turns == last.turns && 5 * larger <= 6 * smaller && gap > -smaller && 2 * gap < 3 * smaller &&
           (is_below || begins_line);
  }
  /// Something indented in a column, as a formula.
  static bool is_set_in(const TextBlock& column, const TextBlock& piece) {
    const int capital = column.last.capital;
    const bool is_inside =
        piece.box.left > column.box.left + capital && piece.box.right < column.box.right + 2 * capital;
    return column.is_upright() && piece.is_upright() && is_inside && piece.box.top > column.box.top &&
           2 * (piece.box.top - column.box.bottom) < 3 * capital;
  }
  /// A rule parts notes from text, and rows of a table.
  bool are_parted(const TextBlock& above, const TextBlock& below) const {
    return std::ranges::any_of(rules_, [&](const RLINE& rule) {
      const I2BOX line = to_box({rule.x1, rule.y1, rule.x2, rule.y2});
      return rule.is_horizontal() && line.h_overlap(above.last.box) > 0 && line.h_overlap(below.first.box) > 0 &&
             line.top >= above.last.box.centre().y && line.top <= below.first.box.centre().y;
    });
  }

  static bool is_in_reach(const TextBlock& above, const TextBlock& below) {
    return below.box.top - above.box.bottom < 2 * above.last.capital;
  }

  void join(auto belong_together) {
    std::ranges::stable_sort(blocks_, {}, [](const TextBlock& block) { return block.box.top; });
    for (std::size_t i = 0; i < blocks_.size(); ++i) {
      for (std::size_t k = i + 1; k < blocks_.size() && is_in_reach(blocks_[i], blocks_[k]);) {
        if (!belong_together(blocks_[i], blocks_[k])) {
          ++k;
          continue;
        }
        blocks_[i].join(blocks_[k]);
        blocks_.erase(blocks_.begin() + static_cast<std::ptrdiff_t>(k));
        k = i + 1;  // the larger block may reach those that were passed
      }
    }
  }

  std::vector<TextBlock> blocks_;
  const std::vector<RLINE>& rules_;
};

/// One rectangle, or one for each row of lines where other text stands beside some of them.
std::vector<tagRECT> area_of(const TextBlock& block, const std::vector<TextBlock>& blocks) {
  const bool is_alone = std::ranges::none_of(blocks, [&block](const TextBlock& other) {
    return &other != &block && other.box.overlaps(block.box) &&
           std::ranges::any_of(other.lines, [&block](const TextLine& line) { return line.box.overlaps(block.box); });
  });
  if (is_alone) return {to_rect(block.box)};
  std::vector<TextLine> lines = block.lines;
  std::ranges::stable_sort(lines, {}, [](const TextLine& line) { return line.box.top; });
  std::vector<tagRECT> rows;
  for (const TextLine& line : lines) {
    const tagRECT rect = to_rect(line.box);
    if (!rows.empty() && rect.top < rows.back().bottom) {
      rows.back() = {std::min(rows.back().left, rect.left), rows.back().top, std::max(rows.back().right, rect.right),
                     std::max(rows.back().bottom, rect.bottom)};
    } else {
      if (!rows.empty()) rows.back().bottom = rect.top;
      rows.push_back(rect);
    }
  }
  return rows;
}

}  // namespace

void DecompPdf(CPage& page) {
  page.FreeOCRZoneBuffer();
  if (!page.isTextualPdf()) return;
  const std::vector<TextBlock> blocks = BlockJoiner(lines_of(*page.GetPdfInfo()), page.Lines()).run();
  for (const TextBlock& block : blocks) {
    CZone zone;
    zone.was_located = true;
    zone.SetRects(area_of(block, blocks));
    page.InsertOCRZone(page.OCRZoneCount(), zone);
  }
}

}  // namespace tevk
