#include "engine/blocking/block_records.h"

#include "engine/blocking/line_finder.h"

namespace tevk {

BK_REGN::BK_REGN() : EXTENDER(ExtenderKind::region) {}
BK_REGN::BK_REGN(const BK_REGN&) : EXTENDER(ExtenderKind::region) {}
BK_REGN::~BK_REGN() { free_text_size_list(sizes); }

void component_info_fill(COMPONENT_INFO& info, CHAR_GROUP& group) {
  info.group = &group;
  info.box = group.box;
}
void free_component_info_list(DLIST<COMPONENT_INFO>& infos) {
  while (COMPONENT_INFO* info = infos.pop_front()) delete info;
}

BK_LINE::BK_LINE(TEXT_LINE* line) : EXTENDER(ExtenderKind::line), owner(line) {}
BK_LINE::~BK_LINE() {
  free_component_info_list(infos);
  free_text_size_list(word_sizes);
  free_text_size_list(line_sizes);
}

void bk_regn_merge(BK_REGN&, const BK_REGN&) {}

}  // namespace tevk
