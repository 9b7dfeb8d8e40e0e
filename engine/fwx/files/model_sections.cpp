/*
 * Keeps the networks and templates of the loaded shape file and cuts them down to the current
 * language. The readers fill one shared store and turn thrown section errors into results.
 * fwx_fit_to_language drops classes that the model can't use and builds the tables of groups
 * without a tree, so both files have to be loaded before it runs.
 */
#include "engine/fwx/files/model_sections.h"

#include "engine/fwx/files/network_section.h"
#include "engine/fwx/files/template_section.h"
#include "engine/fwx/networks/network_eval.h"
#include "engine/fwx/shape_models.h"

namespace tevk {
namespace {

struct Sections {
  FWX_NETS nets;
  FWX_TEMPLATE_GROUPS templates;
};
Sections& sections() {
  static Sections loaded;
  return loaded;
}

template <class Read>
int result_of(const Read& read) {
  try {
    read();
    return 0;
  } catch (const FwxSectionError& error) {
    return error.result;
  }
}

/// Leaves out what a network says of classes that the language hasn't got.
void drop_outputs(FWX_NET& net, const std::array<bool, kFwxCodes>& usable) {
  if (net.empty()) return;
  FWX_LAYER& layer = net.layers.back();
  int kept = 0;
  // Kept rows move to the front in place, which works because kept never passes output. With 2
  // inputs and the middle one of 3 outputs dropped, weights 4 and 5 move to 2 and 3, and 4 weights
  // remain.
  for (int output = 0; output < layer.outputs; ++output) {
    if (!usable[net.codes[output]]) continue;
    net.codes[kept] = net.codes[output];
    layer.bias[kept] = layer.bias[output];
    std::copy_n(layer.weights.begin() + output * layer.inputs, layer.inputs,
                layer.weights.begin() + kept * layer.inputs);
    ++kept;
  }
  layer.outputs = kept;
  net.codes.resize(kept);
  layer.bias.resize(kept);
  layer.weights.resize(static_cast<std::size_t>(kept) * layer.inputs);
  fwx_net_prepare(net);
}

// One bit for each size class: a prototype that fits sizes 0 and 2 gives 1 + 4 = 5.
FWX_TEMPLATE_TABLE::SizeClasses sizes_of_cells(const FWX_PROTOTYPE& prototype) {
  FWX_TEMPLATE_TABLE::SizeClasses sizes = 0;
  for (int size = 0; size < kSizeClasses; ++size) sizes |= prototype.fits_size(size) << size;
  return sizes;
}

}  // namespace

const FWX_NETS& fwx_nets() { return sections().nets; }
const FWX_TEMPLATE_GROUPS& fwx_template_groups() { return sections().templates; }
void fwx_free_sections() { sections() = {}; }

void fwx_fit_to_language() {
  const std::array<bool, kFwxCodes>& usable = fwx_current_model().usable;
  drop_outputs(sections().nets.small_cells, usable);
  for (FWX_NET& net : sections().nets.verification) drop_outputs(net, usable);
  for (FWX_TEMPLATE_GROUP& group : sections().templates) {
    // A tree's leaves name prototypes by index, and erasing some would shift the others.
    if (group.tree) continue;
    std::erase_if(group.prototypes, [&](const FWX_PROTOTYPE& prototype) {
      return prototype.character_class() >= kFwxCodes || !usable[prototype.character_class()];
    });
    group.table = {};
    for (const FWX_PROTOTYPE& prototype : group.prototypes) {
      group.table.add(prototype.bits, prototype.threshold, sizes_of_cells(prototype));
    }
  }
}

int fwx_read_net_section(std::istream& file) {
  if (fwx_nets().loaded) return 0;
  return result_of([&] { sections().nets = fwx_read_networks(file, sections().templates); });
}

int fwx_read_template_section(std::istream& file) {
  return result_of([&] { fwx_read_templates(file, sections().templates); });
}

int fwx_read_compare_section(std::istream& file) {
  fwx_read_be32(file);
  const uint32_t entries = fwx_read_be32(file);
  fwx_read_be16(file);
  // An entry is two texts, each after its length byte, and two more bytes: texts of 3 and 5 take
  // 12. Testing the stream ends the loop in a short file, however large the count.
  for (uint32_t i = 0; i < entries && file; ++i) {
    for (int text = 0; text < 2; ++text) file.ignore(fwx_read_byte(file));
    fwx_read_be16(file);
  }
  return file ? 0 : kFwxShortSection;
}

}  // namespace tevk
