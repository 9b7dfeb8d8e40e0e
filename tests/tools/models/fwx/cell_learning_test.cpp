/*
 * Checks that templates and networks learned from printed letters can read letters they haven't
 * seen. The fixture prints two sets that differ only in their seed: one goes to the learning, the
 * other is read, and 95 percent must come out right. The other tests look at how characters are
 * filed into classes before that, for capitals that look like their small letters and for strokes
 * that may be two letters.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <map>

#include "engine/fwx/networks/network_eval.h"
#include "tools/models/fwx/network_learning.h"
#include "tools/models/fwx/template_learning.h"

namespace tevk {
namespace {

const CellAlphabet alphabet(CodePage::kWindows1252, u"");

/// Letters to learn from, and others of the same kinds to be read.
class CellLearning : public testing::Test {
 protected:
  // Only six characters are printed, which keeps the learning short. The seed decides how the
  // prints turn out, so the same seed gives the same samples.
  static std::vector<CellSample> print(uint64_t seed) {
    std::vector<CellCharacter> some;
    std::ranges::copy_if(alphabet.characters(), std::back_inserter(some), [](const CellCharacter& known) {
      return std::u32string_view(U"aceMx4").find(known.character) != std::u32string_view::npos;
    });
    return print_cells(some, {.prints = 2, .seed = seed, .for_networks = true});
  }

  /// How many of a hundred new letters are read as what they are.
  template <class Read>
  int percent_read(const Read& read) const {
    const auto right = std::ranges::count_if(
        unseen_, [&](const CellSample& sample) { return read(sample) == sample.character_class; });
    // The division rounds down, so 94.9 percent counts as 94 and fails a limit of 95.
    return static_cast<int>(100 * right / std::ssize(unseen_));
  }

  const std::vector<CellSample> learnt_ = print(100);
  const std::vector<CellSample> unseen_ = print(101);
};

TEST_F(CellLearning, TemplatesReadNewLetters) {
  const std::vector<FWX_PROTOTYPE> prototypes = learn_templates(learnt_, 60, alphabet);
  EXPECT_GE(percent_read([&](const CellSample& sample) {
              return std::ranges::min_element(prototypes, {},
                                              [&](const FWX_PROTOTYPE& prototype) {
                                                // Distances are measured against the threshold of
                                                // each template, in thousandths, so a wide template
                                                // may win over a nearer one: a distance of 30 at a
                                                // threshold of 60 gives 500, one of 20 at 25 gives
                                                // 800. The smallest value decides.
                                                return fwx_template_distance(sample.bits, prototype.bits) * 1000 /
                                                       prototype.threshold;
                                              })
                  ->character_class();
            }),
            95);
}

TEST_F(CellLearning, NetworksReadNewLettersAndAreSure) {
  FWX_NET net = learn_network(learnt_, {.hidden_units = 30, .passes = 40});
  // The network has to be prepared once after the learning, before the first answers are asked
  // for.
  fwx_net_prepare(net);
  int sure = 0;
  EXPECT_GE(percent_read([&](const CellSample& sample) {
              const std::vector<int> answers = fwx_net_forward(sample.features, net);
              const auto best = std::ranges::max_element(answers);
              // This counts as a side effect of the reading. percent_read() asks once for each new
              // letter, so the sum can be compared with their number afterwards.
              sure += *best > 1500;  // twice as much as a score
              // The answers stand in the order of the codes, so the place of the best one gives
              // its character.
              return net.codes[best - answers.begin()];
            }),
            95);
  EXPECT_GT(sure, std::ssize(unseen_) * 3 / 4);
}

TEST(CellAlphabet, FilesCapitalsWithSmallLettersOfTheirShape) {
  const CellAlphabet central_european(CodePage::kWindows1250, u"łš");
  const auto class_of = [&](char32_t character) {
    return std::ranges::find(central_european.characters(), character, &CellCharacter::character)->character_class;
  };
  EXPECT_EQ(class_of(U'Š'), class_of(U'š'));
  EXPECT_NE(class_of(U'Ł'), class_of(U'ł'));
  const FWX_CHARACTERS czech = central_european.of_language(*find_language("Czech"));
  // In code page 1250, 0x9A is š and 0x8A its capital, which is filed as its alias. 0xB3 is ł,
  // which has no alias as its capital looks different, and which Czech doesn't use, so it has no
  // attributes there.
  for (const auto& [code, alias, is_active] : {std::tuple(0x9A, 0x8A, true), {0xB3, 0, false}}) {
    const auto known = std::ranges::find(czech.classes, code, &FWX_CLASS::code);
    EXPECT_EQ(known->alias, alias);
    EXPECT_EQ(known->attributes != 0, is_active);
  }
}

TEST(CellSamples, PlainStrokesMayBeTwoLetters) {
  std::vector<CellCharacter> strokes;
  std::ranges::copy_if(alphabet.characters(), std::back_inserter(strokes),
                       [](const CellCharacter& known) { return known.character == U'l' || known.character == U'I'; });
  std::map<int, int> count_of_class;
  for (const CellSample& sample : print_cells(strokes, {.prints = 1})) ++count_of_class[sample.character_class];
  // Faces with serifs, and without
  for (const int character_class : {int{'l'}, int{'I'}, int{kPlainStroke}})
    EXPECT_GT(count_of_class[character_class], 20) << character_class;

  const FWX_CHARACTERS characters = alphabet.all();
  const auto plain = std::ranges::find(characters.classes, kPlainStroke, &FWX_CLASS::code);
  ASSERT_NE(plain, characters.classes.end());
  // The plain stroke must stay open to both letters.
  EXPECT_EQ(plain->variants.size(), 2u);
}

}  // namespace
}  // namespace tevk
