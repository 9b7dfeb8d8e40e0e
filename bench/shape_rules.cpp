// Asks the shape classifier about letters of four fonts, roman and bold, in the sizes of scanned text, and prints which
// ones are taken for which: bench_shape_rules [TEXT [CHARACTERS]]. Letters count as often as they stand in the text.
#include <array>
#include <cstdio>
#include <fstream>
#include <iterator>
#include <map>
#include <string>

#include "engine/sisits/glyph_loader.h"
#include "engine/sisits/glyph_transforms.h"
#include "engine/sisits/passes.h"
#include "engine/sisits/rule_table.h"
#include "engine/sisits/shape_classes.h"
#include "tools/models/printing/printed_letter.h"
#include "tools/run_tool.h"

namespace {

using namespace tevk;

// Prints single letters from these fonts in a range of sizes and has each picture judged twice: by
// the one rule that lists the letter, and by the whole classifier. Both use the same ShapeContext,
// whose source glyph is filled anew for each picture. The answers of all fonts and sizes are
// gathered by letter, then printed as rates with the mistakes. The last line is the mean of these
// rates, weighted by how often each letter stands in the text, or equally without a text.
constexpr const char* kFonts[] = {
    "/usr/share/fonts/truetype/liberation/LiberationSerif-Regular.ttf",
    "/usr/share/fonts/truetype/liberation/LiberationSerif-Bold.ttf",
    "/usr/share/fonts/truetype/liberation/LiberationSans-Regular.ttf",
    "/usr/share/fonts/truetype/liberation/LiberationSans-Bold.ttf",
    "/usr/share/fonts/opentype/urw-base35/C059-Roman.otf",
    "/usr/share/fonts/opentype/urw-base35/C059-Bold.otf",
    "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf",
    "/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf",
};
constexpr int kFirstEm = 30;  // pixels; the tallest letters have 20 to 63 rows
constexpr int kLastEm = 66;
// From 30 to 66 this makes 13 sizes, so with 8 fonts a letter is asked about 104 times at most.
constexpr int kEmStep = 3;

struct Answers {
  int asked = 0;
  int right = 0;
  int right_by_own_rule = 0;              // had it been asked alone
  std::map<std::string, int> wrong = {};  // and how often
};

/// Some letters have codes for a second form; accents and the like become '~'.
char plain(char code) {
  // Where char is signed, code 148 arrives as -108, and would match no case without the cast.
  switch (static_cast<uint8_t>(code)) {
    case 148:
      return '0';
    case 128:
      return '^';
    case 155:
      return 'a';
    case 156:
      return 'g';
    default:
      return code < 0 ? '~' : code;
  }
}

// One answer may stand for several letters. Codes from kFirstShapeClass on name a class, and all
// its characters are given; lower positive codes are the character itself; 0 and less give an
// empty string.
std::string characters_of(int code) {
  std::string characters;
  if (code >= kFirstShapeClass) {
    for (const char character : shape_class(code).characters) characters += plain(character);
  } else if (code > 0) {
    characters = plain(static_cast<char>(code));
  }
  return characters;
}

// Asks just the first rule that lists the letter, so that no other rule can answer in its place.
// Without such a rule the answer is false.
bool accepts(ShapeContext& shape, char letter) {
  // The transpose is written through these pointers, so they are set first; the setup follows, and
  // the rule comes last.
  shape.glyph = &shape.source_glyph;
  shape.glyph_t = &shape.source_glyph_t;
  glyph_transpose(*shape.glyph_t, *shape.glyph);
  sisits_feature_setup(shape);
  for (int rule = 0; rule < kRuleCount; ++rule)
    if (rule_entry(rule).characters.find(letter) != std::string_view::npos)
      return characters_of(rule_entry(rule).rule(shape)).find(letter) != std::string::npos;
  return false;
}

void ask(PrintFont& font, char letter, Answers& answers) {
  const auto shape = std::make_unique<ShapeContext>();
  for (int em = kFirstEm; em <= kLastEm; em += kEmStep) {
    Random random(em);
    auto printed = font.print(letter, {.em = 64 * em}, random);
    // A letter that can't be printed or made into a glyph isn't counted as asked, so it doesn't
    // lower the rate.
    if (!printed || !sisits_glyph_from_pixels(PIXELS(&printed->image), shape->source_glyph)) continue;
    ++answers.asked;
    answers.right_by_own_rule += accepts(*shape, letter);
    const int code = sisits_recognise_glyph(*shape, {});
    const std::string read = characters_of(code).append(marks_like_stroke(*shape, code));
    // The letter may stand anywhere in the answer, so a class that contains it is right as well.
    if (read.find(letter) != std::string::npos) {
      ++answers.right;
    } else {
      ++answers.wrong[read];
    }
  }
}

std::array<int, 128> count_letters(const char* path) {
  std::array<int, 128> counts{};
  std::ifstream file(path, std::ios::binary);
  // Only bytes from 1 to 127 fit the array; the rest, such as those of UTF-8 letters beyond ASCII,
  // are passed over. A file that can't be opened leaves all counts at 0.
  for (auto unit = std::istreambuf_iterator<char>(file); unit != std::istreambuf_iterator<char>(); ++unit)
    if (*unit > 0) ++counts[*unit];
  return counts;
}

void print(char letter, const Answers& answers) {
  std::printf("%c %5.1f  own rule %5.1f ", letter, 100.0 * answers.right / answers.asked,
              100.0 * answers.right_by_own_rule / answers.asked);
  for (const auto& [read, times] : answers.wrong) std::printf("  %s %d", read.empty() ? "(none)" : read.c_str(), times);
  std::puts("");
}

void measure(const std::string& letters, const std::array<int, 128>& weights) {
  std::map<char, Answers> answers;
  for (const char* path : kFonts) {
    PrintFont font(path);
    for (const char letter : letters) ask(font, letter, answers[letter]);
  }
  double right = 0;
  double all = 0;
  for (const auto& [letter, of_letter] : answers) {
    // Without any picture, the rates below would divide by 0.
    if (of_letter.asked == 0) continue;
    print(letter, of_letter);
    // A letter that stands 30 times in the text and is right in 78 of 104 pictures adds 22.5 here
    // and 30 to all.
    right += static_cast<double>(weights[letter]) * of_letter.right / of_letter.asked;
    all += weights[letter];
  }
  std::printf("%.2f %% right\n", all == 0 ? 0 : 100 * right / all);
}

}  // namespace

int main(int count, char** arguments) {
  return run_tool("bench_shape_rules [TEXT [CHARACTERS]]", count <= 3, [=] {
    std::string letters;
    for (char letter = '!'; letter <= '~'; ++letter) letters += letter;
    std::array<int, 128> weights;
    weights.fill(1);
    // An empty TEXT keeps the equal weights, so that CHARACTERS can be given without a text.
    if (count > 1 && *arguments[1] != '\0') weights = count_letters(arguments[1]);
    measure(count > 2 ? arguments[2] : letters, weights);
  });
}
