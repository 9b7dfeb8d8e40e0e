/*
 * Keeps the networks and templates of the shape file in one static store. The readers that fill it
 * turn a thrown FwxSectionError into the result it carries; references given out show whatever the
 * store holds at the moment.
 */
#include "engine/fwx/model_sections.h"

#include "engine/fwx/network_section.h"
#include "engine/fwx/template_section.h"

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

}  // namespace

const FWX_NETS& fwx_nets() { return sections().nets; }
const FWX_TEMPLATE_GROUPS& fwx_template_groups() { return sections().templates; }
void fwx_free_sections() { sections() = {}; }

int fwx_read_net_section(std::istream& file) {
  // Networks once loaded stay until fwx_free_sections; a further call answers 0 and reads nothing.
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
  // Testing the stream each time ends the loop early when the count of entries runs past the end
  // of the file.
  for (uint32_t i = 0; i < entries && file; ++i) {
    for (int text = 0; text < 2; ++text) file.ignore(fwx_read_byte(file));
    fwx_read_be16(file);
  }
  return file ? 0 : kFwxShortSection;
}

}  // namespace tevk
