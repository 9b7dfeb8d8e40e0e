/*
 * Runs the network check with a network whose answers are fixed, so that the outcome depends on
 * the template matches alone. Each test loads such a network through a written and reread shape
 * file, then passes matches for one filled square and compares the score and matches as text. The
 * matches stand in the order the check leaves them, which need not be by score.
 */
#include "engine/fwx/networks/network_check.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <sstream>

#include "engine/fwx/files/model_files.h"
#include "engine/fwx/fwx_engine.h"

namespace tevk {
namespace {

constexpr uint16_t kNoLetter = 2;

/// A network that gives the same answers for every cell.
FWX_NET answering(const std::map<uint16_t, int>& values) {
  // With zero weights an output is 512 * bias * scale / 6 >> 15; a scale of 3840 and a bias of 1
  // give 327680 >> 15 = 10. Values should be multiples of 10 from -1280 to 1270, as the bias has 8
  // bits.
  constexpr int kTen = 6 * 32768 / 512 * 10;  // a scale at which a bias of 1 gives 10
  FWX_LAYER layer{.inputs = 91, .outputs = static_cast<int>(values.size()), .scale = kTen};
  FWX_NET net;
  for (const auto& [code, value] : values) {
    net.codes.push_back(code);
    layer.bias.push_back(static_cast<int8_t>(value / 10));
  }
  layer.weights.resize(91 * values.size());
  net.layers = {layer};
  return net;
}

class NetworkCheck : public testing::Test {
 protected:
  void SetUp() override { fwx_init(); }
  void TearDown() override { fwx_shutdown(); }

  static void load(const std::map<uint16_t, int>& answers) {
    FWX_SHAPE_FILE shapes{.code_page = 1252};
    for (const char code : {'o', 'O', 'c', 'e', 'l'}) {
      shapes.characters.classes.push_back({.code = static_cast<uint16_t>(code), .attributes = kFwxAlwaysActive});
    }
    shapes.nets.verification = {{}, answering(answers)};
    std::stringstream file;
    fwx_write_shapes(file, shapes);
    // SetUp has already started the engine, so it is restarted here before the new shapes are
    // loaded.
    fwx_shutdown();
    fwx_init();
    ASSERT_EQ(fwx_load_shapes(file), 0);
  }

  /// What becomes of the matches, and the score for the cell.
  static std::string checked(std::vector<FWX_MATCH> matches, decltype(fwx_net_verify)* verify = fwx_net_verify) {
    FWX_CELL cell;
    FWX_BITMAP square(20, 20);
    std::ranges::fill(square.pixels, 1);
    cell.ink = square;
    FWX_MATCHES found{.matches = std::move(matches)};
    const std::optional<int> score = verify(found, cell);
    std::string text = score ? std::to_string(*score) : found.no_letter ? "no letter" : "none";
    for (const FWX_MATCH& match : found.matches) {
      text += std::string(" ") + static_cast<char>(match.character_class) + std::to_string(match.score);
    }
    return text;
  }
};

TEST_F(NetworkCheck, ChangesWhatTemplatesFound) {
  // In the first two cases an answer of 1000 becomes 850 and one of 500 becomes 775, while -500
  // leaves three quarters of the match's score: 600 gives 450, 900 gives 675.
  load({{'c', 1000}, {'e', 500}, {'o', -500}, {kNoLetter, -1000}});
  EXPECT_EQ(checked({{'c', 700}, {'o', 600}}), "850 e775 c850 o450") << "confirmed, and its rival added";
  EXPECT_EQ(checked({{'o', 900}, {'c', 800}}), "850 e775 o675 c850") << "another one is right";
  EXPECT_EQ(checked({{'c', 950}}), "950 e775 c950") << "a better score stays";
  EXPECT_EQ(checked({{'o', 180}}), "180 o180") << "hopeless";
  EXPECT_EQ(checked({{'o', 240}}), "240 c240 o180") << "no more than the match had";
  // The literal is split after \xE8 because the hex escape would otherwise swallow the digits that
  // follow.
  EXPECT_EQ(checked({{0xE8, 900}}),
            "none \xE8"
            "900")
      << "no network knows it";
}

TEST_F(NetworkCheck, IsSparedWhereNoDoubtIsLeft) {
  // The network prefers c, so an o that comes out on top at 1000 shows that its answer was not
  // used.
  load({{'c', 1000}, {'o', 500}, {'O', -800}});
  // O is only 10 behind but is o's twin and no rival; c is 200 behind. In the next case c is 199
  // behind, and the network decides.
  EXPECT_EQ(checked({{'o', 800}, {'O', 790}, {'c', 600}}, fwx_net_verify_doubts), "1000 o1000 O1000 c450");
  EXPECT_EQ(checked({{'o', 799}, {'c', 600}}, fwx_net_verify_doubts), "850 o799 c850") << "a rival is near";
  EXPECT_EQ(checked({{'o', 800}, {'c', 701}}, fwx_net_verify_doubts), "850 o800 c850") << "even nearer";
  EXPECT_EQ(checked({{'o', 699}}, fwx_net_verify_doubts), "850 c850 o775") << "not near enough";
  EXPECT_EQ(checked({{'o', 399}}, fwx_net_verify_doubts), "none o399") << "hopeless";
  EXPECT_EQ(checked({{0xE8, 900}}, fwx_net_verify_doubts),
            "none \xE8"
            "900")
      << "no network knows it";
}

TEST_F(NetworkCheck, TwinsAgree) {
  // The network is for O and against o, yet both must end with the same score, though only o was
  // matched.
  load({{'O', 1200}, {'l', -800}, {'o', -900}});
  EXPECT_EQ(checked({{'o', 260}}), "570 O570 o570");
}

TEST_F(NetworkCheck, TellsWhatIsNoLetter) {
  load({{'o', 200}, {kNoLetter, 800}});
  EXPECT_EQ(checked({{'o', 900}}), "no letter o900");
}

}  // namespace
}  // namespace tevk
