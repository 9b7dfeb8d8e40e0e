#include "host/pdf/clean_letters.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>
#include <string_view>
#include <unordered_map>

#include "host/text/characters.h"

namespace tevk {
namespace {

bool is_space(const DrawnLetter& letter) {
  constexpr std::u32string_view kSpaces = U" \u00A0\u1680\u202F\u205F\u3000";
  const char32_t code = letter.code;
  return kSpaces.find(code) != kSpaces.npos || (code >= 0x2000 && code <= 0x200B) ||
         (code < ' ' && letter.ink.is_empty());
}

/// What office programs put before the items of lists comes from fonts of symbols, with codes for private use.
char32_t bullet_code(char32_t code) {
  static constexpr struct {
    char32_t symbol, code;
  } kBullets[] = {{0xF0B7, U'•'}, {0xF0A7, U'▪'}, {0xF0D8, U'➢'}, {0xF0FC, U'✓'}, {0xF076, U'❖'}};
  const auto known = std::ranges::find(kBullets, code, [](const auto& bullet) { return bullet.symbol; });
  return known == std::end(kBullets) ? code : known->code;
}

/// Other codes for private use mean something in the file's own font only. Terminals obey control characters.
bool has_code(const DrawnLetter& letter) {
  const bool is_control = letter.code < ' ' || (letter.code >= 0x7F && letter.code < 0xA0);
  return !is_control && !(letter.code >= 0xE000 && letter.code < 0xF900) && letter.code != 0xFFFD;
}

/// A word while its letters come as they were drawn.
struct OpenWord {
  const DrawnLetter* first = nullptr;
  const DrawnLetter* largest = nullptr;
  const DrawnLetter* last = nullptr;

  void begin(const DrawnLetter& letter) { first = largest = last = &letter; }
  void add(const DrawnLetter& letter) {
    last = &letter;
    if (letter.font_size > largest->font_size) largest = last;
  }
};

/// Whether there is room for a space, or more, between a word and the next letter. Letters may be raised, lowered, and
/// pushed into each other.
bool stands_apart(const DrawnLetter& letter, const OpenWord& word) {
  constexpr float kSpace = 0.15F, kBack = 1, kRaised = 0.6F;  // of the font's size
  constexpr F4COORD kDirections[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
  const F4COORD direction = kDirections[letter.quarter_turns];
  const float along = F4COORD::dot(letter.origin - word.last->end, direction);
  const auto across = [&](const DrawnLetter& other) {
    return std::abs(F4COORD::cross(letter.origin - other.end, direction));
  };
  const float small = std::min(word.last->font_size, letter.font_size);
  const float large = std::max(word.largest->font_size, letter.font_size);
  return word.last->quarter_turns != letter.quarter_turns || along > kSpace * small || along < -kBack * large ||
         std::min(across(*word.last), across(*word.largest)) > kRaised * large;
}

/// Whether the number of a note ends before a letter: it stands raised and small at the beginning of a word.
bool is_after_note_number(const DrawnLetter& first_of_word, const DrawnLetter& letter) {
  constexpr float kSmall = 0.85F, kRaised = 0.2F;  // of the letter's font
  return first_of_word.font_size < kSmall * letter.font_size && letter.quarter_turns == 0 &&
         letter.origin.y - first_of_word.origin.y > kRaised * letter.font_size && letter.code <= 0xFFFF &&
         ChrUIsAlpha(static_cast<char16_t>(letter.code));
}

/// Some files draw their spaces, some only leave room.
void mark_words(std::vector<DrawnLetter>& letters) {
  bool is_after_space = true;
  OpenWord word;
  for (DrawnLetter& letter : letters) {
    if (is_space(letter)) {
      is_after_space = true;
      continue;
    }
    letter.follows_space = is_after_space || stands_apart(letter, word) || is_after_note_number(*word.first, letter);
    letter.follows_space ? word.begin(letter) : word.add(letter);
    is_after_space = false;
  }
}

/// Bold print may be the same letter twice, a fraction of its size apart; fill and outline are told apart as well.
void remove_doubles(std::vector<DrawnLetter>& letters) {
  constexpr float kApart = 0.1F;  // of the font's size
  constexpr int kCell = 8;        // pixels
  const auto key = [](char32_t code, int column, int row) {
    return uint64_t{code} << 40 | uint64_t{static_cast<uint32_t>(column) & 0xFFFFF} << 20 |
           (static_cast<uint32_t>(row) & 0xFFFFF);
  };
  std::unordered_multimap<uint64_t, F4COORD> seen;
  std::erase_if(letters, [&](const DrawnLetter& letter) {
    if (!has_code(letter)) return false;
    const F4COORD at(letter.ink.left, letter.origin.y);
    const float slack = std::max(letter.font_size * kApart, 1.F);
    const int column = static_cast<int>(at.x) / kCell, row = static_cast<int>(at.y) / kCell;
    const int reach = std::min(static_cast<int>(slack) / kCell + 1, 4);
    for (int dx = -reach; dx <= reach; ++dx) {
      for (int dy = -reach; dy <= reach; ++dy) {
        const auto [from, to] = seen.equal_range(key(letter.code, column + dx, row + dy));
        const bool is_there = std::any_of(from, to, [&](const auto& other) {
          return std::abs(other.second.x - at.x) < slack && std::abs(other.second.y - at.y) < slack;
        });
        if (is_there) return true;
      }
    }
    seen.emplace(key(letter.code, column, row), at);
    return false;
  });
}

/// The accent that a mark stands for, as AccentedCharacter names it.
std::optional<char> accent_of(char32_t code) {
  static constexpr struct {
    char32_t mark, combining;
    char accent;
  } kMarks[] = {{0xB4, 0x301, '\''}, {'`', 0x300, '`'},   {'^', 0x302, '^'},   {0x2C6, 0x302, '^'}, {'~', 0x303, '~'},
                {0x2DC, 0x303, '~'}, {0xA8, 0x308, ':'},  {0x2DD, 0x30B, '"'}, {0x2DA, 0x30A, 'o'}, {0xB0, 0x30A, 'o'},
                {0x2C7, 0x30C, 'v'}, {0x2D8, 0x306, '('}, {0x2D9, 0x307, '*'}, {0xAF, 0x304, '-'},  {0xB8, 0x327, ','},
                {0x2DB, 0x328, ','}, {0x2CB, 0x300, '`'}, {0x2CA, 0x301, '\''}};
  for (const auto& known : kMarks) {
    if (code == known.mark || code == known.combining) return known.accent;
  }
  return {};
}

/// Lets a letter take the mark that was drawn before or after it; false when that doesn't belong to it.
bool take_mark(DrawnLetter& letter, const DrawnLetter& mark) {
  const std::optional<char> accent = accent_of(mark.code);
  const float centre = mark.ink.centre().x;
  if (!accent || letter.code > 0xFFFF || centre < letter.ink.left || centre > letter.ink.right) return false;
  if (std::abs(mark.ink.centre().y - letter.ink.centre().y) > letter.font_size) return false;
  constexpr char32_t kDotlessI = 0x131;
  const char16_t base = letter.code == kDotlessI ? u'i' : static_cast<char16_t>(letter.code);
  const char16_t whole = qI2U({base, *accent});
  if (whole == 0) return false;
  letter.code = whole;
  letter.ink |= mark.ink;
  return true;
}

void join_accents(std::vector<DrawnLetter>& letters) {
  std::vector<DrawnLetter> joined;
  joined.reserve(letters.size());
  for (DrawnLetter& letter : letters) {
    if (!joined.empty() && take_mark(joined.back(), letter)) continue;
    if (!joined.empty() && take_mark(letter, joined.back())) joined.pop_back();
    joined.push_back(letter);
  }
  letters = std::move(joined);
}

/// Letters of mathematics beyond what fits a LETTER: the plain ones.
char32_t plain_code(char32_t code) {
  if (code == 0xAD) return '-';
  if (code <= 0xFFFF) return code;
  if (code >= 0x1D400 && code < 0x1D6A4) {
    const char32_t letter = (code - 0x1D400) % 52;
    return letter < 26 ? 'A' + letter : 'a' + letter - 26;
  }
  if (code >= 0x1D6A8 && code < 0x1D7CA) {
    constexpr std::u32string_view kGreek = U"ΑΒΓΔΕΖΗΘΙΚΛΜΝΞΟΠΡϴΣΤΥΦΧΨΩ∇αβγδεζηθικλμνξοπρςστυφχψω∂ϵϑϰϕϱϖ";
    return kGreek[(code - 0x1D6A8) % kGreek.size()];
  }
  if (code >= 0x1D7CE && code <= 0x1D7FF) return '0' + (code - 0x1D7CE) % 10;
  return 0xFFFD;
}

}  // namespace

void clean_letters(std::vector<DrawnLetter>& letters) {
  constexpr std::ptrdiff_t kToldFor = 20;  // letters for each one without a code
  std::erase_if(letters, [](const DrawnLetter& letter) { return letter.is_hidden && !is_space(letter); });
  for (DrawnLetter& letter : letters) letter.code = bullet_code(letter.code);
  join_accents(letters);
  mark_words(letters);
  std::erase_if(letters, [](const DrawnLetter& letter) { return is_space(letter) || letter.ink.is_empty(); });
  remove_doubles(letters);
  if (kToldFor * (std::ssize(letters) - std::ranges::count_if(letters, has_code)) >= std::ssize(letters)) {
    letters.clear();
  }
  for (DrawnLetter& letter : letters) letter.code = has_code(letter) ? plain_code(letter.code) : 0xFFFD;
}

}  // namespace tevk
