#include "tools/cgtest/err_count.h"

namespace tevk {

ERR_COUNT::ERR_COUNT(std::span<const char* const> names, CommonCounter common_count)
    : values_(names.size()), enabled_(names.size(), true), names_(names), common_count_(common_count) {}

void ERR_COUNT::compare(const PAGE_PAIR&) {}
std::string ERR_COUNT::names_text() const { return {}; }
std::string ERR_COUNT::values_text() const { return {}; }
void ERR_COUNT::draw(MANWIN&, MANWIN*) const {}
int ERR_COUNT::count_shown_errors() const { return 0; }
std::string ERR_COUNT::show_error(int, MANWIN&, MANWIN*) const { return {}; }

}  // namespace tevk
