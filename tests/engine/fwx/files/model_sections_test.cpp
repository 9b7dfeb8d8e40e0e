/*
 * Writes templates and networks into a string stream, reads them back through the section readers,
 * and compares the global result with what went in. Damaged copies must be refused with an error
 * code. The sections are kept outside the tests, and a loaded net section makes further reads do
 * nothing, so the fixture frees them on both sides of each test.
 */
#include "engine/fwx/files/model_sections.h"

#include <gtest/gtest.h>

#include <sstream>

#include "engine/fwx/files/network_section.h"
#include "engine/fwx/files/template_section.h"

namespace tevk {
namespace {

class ModelSections : public testing::Test {
 protected:
  void SetUp() override { fwx_free_sections(); }
  void TearDown() override { fwx_free_sections(); }

  // The writer comes first and its arguments follow. The stream returned is still at its start for
  // reading, so it can go straight to a reader.
  template <class Write, class... Arguments>
  static std::stringstream written(const Write& write, const Arguments&... arguments) {
    std::stringstream file;
    write(file, arguments...);
    return file;
  }
};

// Weights must number inputs times outputs, so two codes need 182 of them, and there is one output
// and one bias for each code. The inputs have to be 91: a net with 1 is refused below.
FWX_NET feature_net(std::vector<uint16_t> codes) {
  FWX_LAYER layer{.inputs = 91, .outputs = static_cast<int>(codes.size()), .scale = 300};
  layer.weights.assign(layer.inputs * layer.outputs, -3);
  layer.bias.assign(layer.outputs, 7);
  return {.layers = {layer}, .codes = std::move(codes)};
}

// The smallest set that uses all parts of the format: one prototype in group 1 and a root with two
// leaves that both name it by its index 0. The groups own their trees and can't be copied, so
// tests call this again when they need the data once more.
FWX_TEMPLATE_GROUPS one_prototype_under_a_tree() {
  FWX_TEMPLATE_GROUPS groups;
  FWX_PROTOTYPE prototype{.code = 0x4041, .threshold = 60, .size = 0x47};
  // Each block gets another value, so that blocks read in the wrong order are noticed.
  for (int block = 0; block < kTemplateBlocks; ++block) prototype.bits.set_block(block, 0x1234 + block);
  groups[1].prototypes = {prototype};
  const auto leaf = [] {
    auto node = std::make_unique<FWX_TREE_NODE>();
    node->prototypes = {0};
    return node;
  };
  groups[1].tree = std::make_unique<FWX_TREE_NODE>();
  groups[1].tree->weights.assign(kTemplatePixels, 130);
  groups[1].tree->base = -5;
  groups[1].tree->children = {leaf(), leaf()};
  return groups;
}

TEST_F(ModelSections, TemplatesComeBackAsWritten) {
  std::stringstream file = written(fwx_write_templates, one_prototype_under_a_tree());
  ASSERT_EQ(fwx_read_template_section(file), 0);
  EXPECT_EQ(file.get(), EOF) << "all is read";
  const FWX_TEMPLATE_GROUP& group = fwx_template_groups()[1];
  ASSERT_EQ(group.prototypes.size(), 1U);
  // Only the lower bits count here: 0x4041 is class 0x41, and size 0x47 is size class 7.
  EXPECT_EQ(group.prototypes[0].character_class(), 0x41);
  EXPECT_EQ(group.prototypes[0].size_class(), 7);
  EXPECT_EQ(group.prototypes[0].threshold, 60);
  EXPECT_EQ(group.prototypes[0].bits, one_prototype_under_a_tree()[1].prototypes[0].bits);
  ASSERT_TRUE(group.tree && group.tree->children[1]);
  EXPECT_EQ(group.tree->base, -5);
  EXPECT_EQ(group.tree->children[1]->prototypes, std::vector<uint16_t>{0});
}

TEST_F(ModelSections, RefusesTemplatesThatDontHoldTogether) {
  FWX_TEMPLATE_GROUPS lost_prototype = one_prototype_under_a_tree();
  // There is one prototype, so index 1 points past the end.
  lost_prototype[1].tree->children[0]->prototypes = {1};
  std::stringstream file = written(fwx_write_templates, lost_prototype);
  EXPECT_EQ(fwx_read_template_section(file), kFwxBadModel);

  const std::string whole = written(fwx_write_templates, one_prototype_under_a_tree()).str();
  // Exchanges one byte and keeps the length, so a refusal comes from the value and not from a file
  // that is too short.
  const auto changed = [&](std::size_t at, char byte) {
    std::stringstream changed_file(whole.substr(0, at) + byte + whole.substr(at + 1));
    return fwx_read_template_section(changed_file);
  };
  EXPECT_EQ(changed(3, 4), kFwxBadModel) << "an older version";
  EXPECT_EQ(changed(11, 3), kFwxBadModel) << "a group beyond the third";
  EXPECT_EQ(changed(22, 13), kFwxBadModel) << "larger templates";
  std::stringstream cut(whole.substr(0, whole.size() - 20));
  EXPECT_EQ(fwx_read_template_section(cut), kFwxBadModel);
}

TEST_F(ModelSections, NetworksLookAfterTheClassesThatTheyKnow) {
  FWX_NETS nets;
  nets.groups = feature_net({1, 2});
  nets.digits = feature_net({'0', '1'});
  nets.small_cells = feature_net({'.'});
  // Group 0 means that no net looks after a class, so the first net stays empty and real ones
  // start at 1. Class 2 is among the codes of net 1 but is still expected under 0.
  nets.verification = {{}, feature_net({'a', 2}), feature_net({'b', 260})};
  std::stringstream file = written(fwx_write_networks, nets);
  ASSERT_EQ(fwx_read_net_section(file), 0);
  EXPECT_EQ(file.get(), EOF) << "all is read";
  const FWX_NETS& read = fwx_nets();
  EXPECT_EQ(read.digits.codes, nets.digits.codes);
  EXPECT_EQ(read.small_cells.layers[0].weights, nets.small_cells.layers[0].weights);
  EXPECT_EQ(read.small_cells.layers[0].scale, 300);
  ASSERT_EQ(read.verification.size(), 3U);
  EXPECT_EQ(read.verification[2].codes, nets.verification[2].codes);
  EXPECT_EQ(read.group_of_code['a'], 1);
  EXPECT_EQ(read.group_of_code[260], 2);
  EXPECT_EQ(read.group_of_code[2], 0) << "no letter";
  // The stream is at its end by now, so 0 can only come from leaving it alone.
  EXPECT_EQ(fwx_read_net_section(file), 0) << "a second section isn't read";
}

TEST_F(ModelSections, RefusesNetworksThatDontHoldTogether) {
  FWX_NETS other_inputs;
  other_inputs.small_cells = {.layers = {{.inputs = 1, .outputs = 1, .weights = {0}, .bias = {0}}}, .codes = {'a'}};
  FWX_NETS unknown_class;
  unknown_class.verification = {{}, feature_net({277})};
  // A refused section must not count as loaded, or the next read would return 0 without looking.
  for (const FWX_NETS* nets : {&other_inputs, &unknown_class}) {
    std::stringstream file = written(fwx_write_networks, *nets);
    EXPECT_EQ(fwx_read_net_section(file), kFwxBadModel);
  }
  std::stringstream three_layers(std::string{0, 101, 3, 0});
  EXPECT_EQ(fwx_read_net_section(three_layers), kFwxBadFile);
  EXPECT_FALSE(fwx_nets().loaded);
}

TEST_F(ModelSections, PassesOverComparisons) {
  // The length is given because the literal starts with zero bytes. The first 17 bytes are the
  // section, and the z behind them shows that the reader stops exactly there.
  std::stringstream file(std::string("\0\0\0\0\0\0\0\1\0\0\2ab\1c\0\1z", 18));
  EXPECT_EQ(fwx_read_compare_section(file), 0);
  EXPECT_EQ(file.get(), 'z');
  EXPECT_EQ(fwx_read_compare_section(file), kFwxShortSection);
}

}  // namespace
}  // namespace tevk
