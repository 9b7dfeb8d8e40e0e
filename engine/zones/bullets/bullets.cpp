/*
 * Turns the accepted marks of a page into letters flagged as bullets and returns how many letters
 * carry that flag. Candidates are found and filtered first, then written into the text from the
 * back, by relabelling a letter, replacing several or inserting a new one. Two further passes
 * widen the result: letters that resemble a written bullet in reading and position, and signs that
 * often begin lines. The writer remembers what each bullet was read as, which the first of these
 * passes depends on.
 */
#include "engine/zones/bullets/bullets.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <ranges>
#include <vector>

#include "engine/model/groups/char_group.h"
#include "engine/params/zones.h"
#include "engine/zones/bullets/bullet_candidates.h"
#include "engine/zones/bullets/bullet_shapes.h"
#include "engine/zones/reading_image.h"
#include "host/image/debug_window.h"
#include "host/page/check_letters.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr char16_t kBullet = u'\u2022';
constexpr char16_t kSquareBullet = u'\u25AA';
constexpr char16_t kTick = u'\u2713';
constexpr float kSquareFill = 0.807F;  // more than a disc has
constexpr int kFarthest = 1000;        // pixels to a bullet that another letter may be like

/// A letter that became a bullet.
struct MarkedLetter {
  // A copy, since inserting or deleting letters moves those in the text.
  LETTER letter;
  char16_t read_as;
  int gap;  // to the text behind it
};

class BulletWriter {
 public:
  BulletWriter(CPage& page, const BulletMeasures& measures)
      : page_(page), letters_(page.GetLetters()), size_(measures) {}

  /// The bullets must be handed over from the last to the first: letters behind them move.
  void write(const BULLET_CANDIDATE& bullet) {
    const int at = bullet.first_letter;
    // A check box keeps its code and is only flagged.
    if (is_check_box(letter(at).code)) return mark(at, letter(at).code);
    // Marks read as several letters aren't tested for a line behind them.
    if (letter(at).marks.has(LetterMark::Bullet) || (bullet.letter_count < 2 && has_line_behind(bullet))) return;
    if (bullet.letter_count == 0) {
      // With no letter on the mark, at is the text beside it. The new letter takes that index and
      // pushes the text back, so at then means the bullet.
      insert(bullet, at, inserted_code(bullet));
      mark(at, kBullet);
    } else if (bullet.is_solid() && !is_bullet_sign(letter(at).code)) {
      replace(bullet, kSquareBullet);
    } else if (bullet.letter_count == 1) {
      const char16_t code = letter(at).code;
      letter(at).code = bullet_code_for(code);
      // The original reading is kept as an alternative when the code changes, and mark gets it
      // too, so that others read the same way can be found.
      if (letter(at).code != code) letters_.insertAltern(at, std::u16string(1, code));
      letter(at).ends.set(LetterEnd::Word);
      mark(at, code);
    } else if (bullet.last_letter == at + 1 && letter(at).code == u',' && letter(at + 1).code == u'/') {
      replace(bullet, kTick);
    }
  }

  /// What was read like a bullet, and stands below or above it in the same way, is one as well.
  void mark_letters_like_bullets() {
    // Taking the list over leaves marked_ empty. Letters flagged below aren't added to it, so
    // likeness doesn't spread from one to the next.
    const auto marked = std::exchange(marked_, {});
    for (int i = 0; i < letters_.size(); ++i) {
      LETTER& each = letter(i);
      if (!is_line_start(text(), i) || !each.ends.has(LetterEnd::Word) || each.marks.has(LetterMark::Bullet)) continue;
      const int gap = gap_behind(i);
      // gap_behind returns 0 when nothing follows on the line, so a letter that stands alone is
      // skipped here.
      if (gap <= size_.wide_gap) continue;
      const MarkedLetter* nearest = nullptr;
      int least = kFarthest;
      for (const MarkedLetter& other : marked) {
        // Of the bullets it resembles, the one nearest in height on the page gives its final code.
        const int distance = std::abs(other.letter.top - each.top);
        if (distance >= least || !is_like(each, gap, other)) continue;
        least = distance;
        nearest = &other;
      }
      if (!nearest) continue;
      each.code = nearest->letter.code;
      each.marks.set(LetterMark::Bullet);
    }
  }

 private:
  std::span<const LETTER> text() const { return letters_.GetText(); }
  LETTER& letter(int index) { return letters_.GetText()[index]; }

  int gap_behind(int index) {
    const int next = next_on_line(text(), index);
    return next < 0 ? 0 : letter(next).left - letter(index).right();
  }

  void mark(int index, char16_t read_as) {
    letter(index).marks.set(LetterMark::Bullet);
    marked_.push_back({letter(index), read_as, gap_behind(index)});
  }

  bool is_like(const LETTER& each, int gap, const MarkedLetter& other) const {
    // Compares with the code as first read, not as written: a full stop may have become a bullet,
    // and other full stops should still match it. With tolerances of 3, left edge and height may
    // differ by 3 pixels and the gap by 6.
    return other.read_as == each.code && std::abs(other.letter.left - each.left) <= size_.x_tolerance &&
           std::abs(other.gap - gap) <= 2 * size_.x_tolerance &&
           std::abs(other.letter.height - each.height) <= size_.y_tolerance;
  }

  /// A line between a mark and its text parts columns: the mark belongs to no list.
  bool has_line_behind(const BULLET_CANDIDATE& bullet) {
    const int behind = bullet.letter_count == 0 ? bullet.first_letter : next_on_line(text(), bullet.first_letter);
    if (behind < 0) return false;
    const int from = bullet.group->box.right, to = letter(behind).left;
    return std::ranges::any_of(page_.Lines(), [&](const RLINE& line) {
      // The line must cover the mark's full height and stand between the mark's right edge and the
      // text's left one.
      return !line.is_horizontal() && line.y1 <= bullet.box.top && bullet.box.bottom <= line.y2 && from <= line.x1 &&
             line.x1 <= to;
    });
  }

  static char16_t inserted_code(const BULLET_CANDIDATE& bullet) {
    // Unread triangles are refused earlier, so here this covers the dash and the flat classes
    // after it.
    if (bullet.shape_class >= kTriangleShape) return u'-';
    return bullet.fill > kSquareFill ? kSquareBullet : kBullet;
  }

  /// A letter with a space behind it, if there is room for one.
  void insert(const BULLET_CANDIDATE& bullet, int at, char16_t code) {
    // Copied, because InsertLetter shifts the letters that a reference would point to.
    const LETTER first = letter(at);
    LETTER mark;
    mark.code = code;
    mark.set_box(to_rect(bullet.box));
    mark.font_size = first.font_size;
    mark.baseline = first.baseline;
    mark.zone = first.zone;
    mark.style = first.style;
    mark.marks = first.marks;
    mark.ends = LetterEnd::Word;
    letters_.InsertLetter(at, mark);
    for (int i = 0; i < 2; ++i) letters_.insertAltern(at, std::u16string(1, kBullet));
    if (!first.is_space() && first.left > mark.right()) letters_.InsertSpace(at + 1, first.left, 1, false);
  }

  /// Puts a bullet in place of all letters that the mark was read as.
  void replace(const BULLET_CANDIDATE& bullet, char16_t code) {
    const int at = bullet.first_letter;
    // last_letter is -1 for a single letter, which gives a count of 1; the pair of comma and slash
    // gives 2.
    const int count = std::max(bullet.last_letter - at, 0) + 1;
    insert(bullet, at, code);
    // The replaced letters lie on the mark, so insert adds no space, and they now begin right
    // behind the new one.
    letters_.DeleteLetters(at + 1, count);
    mark(at, kBullet);
  }

  CPage& page_;
  CLetterCont& letters_;
  const BulletMeasures& size_;
  std::vector<MarkedLetter> marked_;
};

/// Signs that often begin lines. Twice the same one is a rule, not a bullet.
void mark_frequent_bullets(std::span<LETTER> text) {
  const auto may_begin = [text](int i) { return is_line_start(text, i) && text[i].code != text[i + 1].code; };
  const auto is_one = [text](const FrequentBullet& bullet, int i) {
    return text[i].code == bullet.code && (!bullet.is_word || text[i].ends.has(LetterEnd::Word));
  };
  // Stopping one short keeps text[i + 1] valid; an empty text gives -1 and no pass.
  const int end = static_cast<int>(text.size()) - 1;
  for (const FrequentBullet& bullet : frequent_bullets()) {
    std::vector<LETTER*> unmarked;
    int count = 0;
    for (int i = 0; i < end; ++i) {
      if (!is_one(bullet, i)) continue;
      const bool is_marked = text[i].marks.has(LetterMark::Bullet);
      if (!is_marked && !may_begin(i)) continue;
      // Letters already flagged count as well, so one flagged o and one more at a line start reach
      // the two that o needs.
      ++count;
      // If the next letter ends the line, the sign still counts but gets no flag.
      if (!is_marked && !text[i + 1].is_line_end()) unmarked.push_back(&text[i]);
    }
    if (count < bullet.least_count) continue;
    for (LETTER* letter : unmarked) letter->marks.set(LetterMark::Bullet);
  }
}

void show_bullets(CPage& page, const std::vector<BULLET_CANDIDATE>& candidates) {
  const CImage* image = page.GetImage(kBilevelImage);
  if (!postprocess_display_bullets || !image) return;
  const auto window = MANWIN::create_window(
      "Bullets", {0, 0, static_cast<float>(image->x_size()), static_cast<float>(image->y_size())});
  if (!window) return;
  window->image(0, 0, PIXELS(page.GetImage(kBilevelImage)));
  window->text_size(6);
  for (int i = 0; i < std::ssize(candidates); ++i) {
    const BULLET_CANDIDATE& each = candidates[i];
    const I2BOX& box = each.box;
    const MW_COLOR colour = each.may_be_bullet() ? MW_COLOR(0, 160, 0) : MW_COLOR(255, 0, 0);
    window->pen_color(colour);
    window->brush_color(pen::none);
    window->text_color(colour);
    window->rectangle(box.left, box.top, box.right, box.bottom);
    char text[64];
    if (!each.may_be_bullet()) {
      std::snprintf(text, sizeof text, "%d,err: %d", i, static_cast<int>(each.fault));
    } else if (each.letter_count == 0) {
      std::snprintf(text, sizeof text, "%d,c:-,g:%d", i, each.alike);
    } else {
      // Valid only before the bullets are written, as that moves the letters first_letter refers
      // to.
      const unsigned code = page.GetLetters().GetText()[each.first_letter].code;
      std::snprintf(text, sizeof text, "%d,c:0X%X,g:%d", i, code, each.alike);
    }
    window->text(box.right, box.top, text);
  }
  window->update();
}

}  // namespace

int signbullets(CPage& page, const ISLIST<POLY_REGN>& text_regions) {
  const CImage* image = reading_image(page, "bullets");
  if (!image) return 0;
  CLetterCont& letters = page.GetLetters();
  // Old flags must go first: the writer skips flagged letters, and the frequent signs and the
  // final count include them.
  for (LETTER& letter : letters.GetText()) letter.marks.clear(LetterMark::Bullet);

  const BulletMeasures measures(*image);
  const std::vector<BULLET_CANDIDATE> candidates = find_bullet_candidates(page, text_regions, measures);
  show_bullets(page, candidates);
  const std::vector<BULLET_CANDIDATE> bullets = accepted_bullets(candidates, measures);
  BulletWriter writer(page, measures);
  // The list is sorted by first letter, so going backwards keeps the indices of the bullets still
  // to come valid.
  for (const BULLET_CANDIDATE& bullet : bullets | std::views::reverse) writer.write(bullet);
  writer.mark_letters_like_bullets();
  mark_frequent_bullets(letters.GetText());
  return static_cast<int>(std::ranges::count_if(
      letters.GetText(), [](const LETTER& letter) { return letter.marks.has(LetterMark::Bullet); }));
}

}  // namespace tevk
