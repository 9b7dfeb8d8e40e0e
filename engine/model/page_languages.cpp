/*
 * Gives fixed answers to all language queries: one enabled language, 0, and no special one. The
 * setters keep nothing, so calls may come in any order.
 */
#include "engine/model/page_languages.h"

namespace tevk {
namespace {

constexpr uint32_t default_language[] = {0};

}  // namespace

void set_current_page(CPage*) {}
bool scan_enabled_languages() { return false; }
std::span<const uint32_t> enabled_languages() { return default_language; }
bool special_language_enabled() { return false; }
int special_language_code() { return 0; }
uint8_t language_group_flags() { return 0; }
int language_script_class(uint32_t) { return 0; }
uint32_t script_class_language(int) { return 0; }
void release_engine_state() {}

}  // namespace tevk
