/*
 * Reads and writes the networks of the shape file. Up to version 100 the section starts with what
 * is to come; two networks follow that are read and dropped, then those for groups, digits and
 * small cells as far as present, then the numbered verification networks. These are tied to
 * prototypes or to codes, so the templates have to be read first. A broken section throws
 * FwxSectionError.
 */
#include "engine/fwx/files/network_section.h"

#include "engine/fwx/networks/cell_features.h"
#include "engine/fwx/networks/network_eval.h"

namespace tevk {
namespace {

// First bytes 100 and 2 mean two layers with two-byte codes; a first byte of 2 means two layers
// with one-byte codes.
constexpr int kWideCodes = 100;    // from this first byte on, a network's codes have two bytes
constexpr int kLastVersion = 100;  // later sections hold only the two networks that nothing uses
// The top bit of 16, so only networks with two-byte codes can register classes.
constexpr uint16_t kRegistered = 0x8000;
constexpr uint16_t kNoLetter = 2;

FWX_LAYER read_layer(std::istream& file) {
  fwx_read_byte(file);  // its number
  FWX_LAYER layer;
  layer.inputs = fwx_read_byte(file);
  layer.outputs = fwx_read_byte(file);
  fwx_require(layer.inputs > 0 && layer.outputs > 0);
  layer.bias.resize(layer.outputs);
  fwx_read_bytes(file, std::span(layer.bias));
  // Weights are signed bytes in the file, one row of inputs for each output: 10 outputs with 64
  // inputs take 640 bytes. They are widened afterwards.
  std::vector<int8_t> weights(static_cast<std::size_t>(layer.outputs) * layer.inputs);
  fwx_read_bytes(file, std::span(weights));
  layer.weights.assign(weights.begin(), weights.end());
  layer.scale = fwx_read_be16(file);
  return layer;
}

/// Its codes keep the bit that registers them.
FWX_NET read_any_network(std::istream& file) {
  int layers = fwx_read_byte(file);
  const bool wide = layers >= kWideCodes;
  if (wide) layers = fwx_read_byte(file);
  fwx_read_byte(file);
  fwx_require(layers == 1 || layers == 2, kFwxBadFile);
  FWX_NET net;
  for (int i = 0; i < layers; ++i) net.layers.push_back(read_layer(file));
  for (int i = 0; i < net.layers.back().outputs; ++i) {
    net.codes.push_back(wide ? fwx_read_be16(file) : fwx_read_byte(file));
  }
  fwx_require(!file.fail());
  fwx_net_prepare(net);
  return net;
}

/// Classes that the network registers belong to its group.
FWX_NET read_network(std::istream& file, std::vector<uint16_t>* registered = nullptr) {
  FWX_NET net = read_any_network(file);
  // Holds for networks that are kept; the two dropped ones go through read_any_network alone and
  // may have other sizes.
  fwx_require(net.layers.front().inputs == std::tuple_size_v<FWX_FEATURES>);
  for (uint16_t& code : net.codes) {
    // 0x8041 registers code 0x41. The bit has to go before the code is checked and serves as an
    // index.
    const bool is_registered = (code & kRegistered) != 0;
    code &= ~kRegistered;
    fwx_require(code < kFwxCodes);
    if (is_registered && registered != nullptr) registered->push_back(code);
  }
  return net;
}

/// Tells prototypes which network looks after them.
void read_members(std::istream& file, int number, FWX_TEMPLATE_GROUPS& templates) {
  file.ignore(fwx_read_byte(file));  // the name
  const std::size_t group = fwx_read_byte(file);
  fwx_require(group < templates.size());
  std::vector<FWX_PROTOTYPE>& prototypes = templates[group].prototypes;
  for (int count = fwx_read_be16(file); count > 0; --count) {
    const std::size_t member = fwx_read_be16(file);
    // Past the end an index reads as 0, which could pass for a member, so the stream is tested in
    // each round.
    fwx_require(!file.fail() && member < prototypes.size());
    prototypes[member].net_group = static_cast<uint16_t>(number);
  }
}

/// The first network settles whether classes belong to networks by their codes.
void read_groups(std::istream& file, int count, FWX_NETS& nets, FWX_TEMPLATE_GROUPS& templates) {
  fwx_require(count < 256);
  // Numbers start at 1 and entry 0 stays an empty network: 2 groups make 3 entries. The limit
  // above lets a number fit into the byte in group_of_code.
  nets.verification.resize(count + 1);
  bool by_code = false;
  for (int number = 1; number <= count; ++number) {
    const bool has_members = fwx_read_byte(file) != 0;
    if (number == 1) by_code = !has_members;
    if (has_members) read_members(file, number, templates);
    std::vector<uint16_t> registered;
    nets.verification[number] = read_network(file, &registered);
    if (!by_code) continue;
    for (const uint16_t code : registered) nets.group_of_code[code] = static_cast<uint8_t>(number);
  }
}

// Takes the form with two-byte codes, which registering needs. Sizes and weights go out as single
// bytes, so a weight has to lie within -128 to 127: -3 becomes FD and is read back as -3.
void write_network(std::ostream& file, const FWX_NET& net, bool registers) {
  fwx_write_byte(file, kWideCodes);
  fwx_write_byte(file, static_cast<int>(net.layers.size()));
  fwx_write_byte(file, 0);
  for (std::size_t i = 0; i < net.layers.size(); ++i) {
    const FWX_LAYER& layer = net.layers[i];
    fwx_write_byte(file, static_cast<int>(i));
    fwx_write_byte(file, layer.inputs);
    fwx_write_byte(file, layer.outputs);
    fwx_write_bytes(file, std::span(layer.bias));
    for (const int16_t weight : layer.weights) fwx_write_byte(file, weight);
    fwx_write_be16(file, layer.scale);
  }
  for (const uint16_t code : net.codes)
    fwx_write_be16(file, registers && code != kNoLetter ? code | kRegistered : code);
}

}  // namespace

FWX_NETS fwx_read_networks(std::istream& file, FWX_TEMPLATE_GROUPS& templates) {
  FWX_NETS nets;
  const int version = fwx_read_be16(file);
  int groups = 0;
  bool has_small_cells = false;
  if (version <= kLastVersion) {
    fwx_read_be32(file);
    has_small_cells = fwx_read_be16(file) != 0;
    groups = fwx_read_be16(file);
  }
  read_any_network(file);
  read_any_network(file);
  nets.loaded = true;
  if (version > kLastVersion) return nets;
  // Version 1 has neither of these networks, 3 has both, 2 and those from 4 to 100 have groups
  // alone.
  if (version >= 2) nets.groups = read_network(file);
  if (version == 3) nets.digits = read_network(file);
  if (has_small_cells) {
    fwx_read_byte(file);
    nets.small_cells = read_network(file);
  }
  read_groups(file, groups, nets, templates);
  return nets;
}

void fwx_write_networks(std::ostream& file, const FWX_NETS& nets) {
  const FWX_NET unused{.layers = {{.inputs = 1, .outputs = 1, .weights = {0}, .bias = {0}, .scale = 1}},
                       .codes = {kNoLetter}};
  // Entry 0 isn't written. An empty list would give -1, hence the lower limit.
  const int groups = std::max(static_cast<int>(nets.verification.size()) - 1, 0);
  // No version stands for digits without groups, so such a network is left out below.
  fwx_write_be16(file, nets.groups.empty() ? 1 : nets.digits.empty() ? 2 : 3);
  fwx_write_be32(file, 0);
  fwx_write_be16(file, !nets.small_cells.empty());
  fwx_write_be16(file, groups);
  write_network(file, unused, false);
  write_network(file, unused, false);
  if (!nets.groups.empty()) write_network(file, nets.groups, false);
  if (!nets.groups.empty() && !nets.digits.empty()) write_network(file, nets.digits, false);
  if (!nets.small_cells.empty()) {
    fwx_write_byte(file, 0);
    write_network(file, nets.small_cells, false);
  }
  for (int number = 1; number <= groups; ++number) {
    // Says that no members follow. With this on the first network, the reader assigns classes by
    // their registered codes.
    fwx_write_byte(file, 0);
    write_network(file, nets.verification[number], true);
  }
}

}  // namespace tevk
