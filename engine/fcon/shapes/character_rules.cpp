/*
 * Finds the rule for a character by walking a constant table. Each entry holds the characters that
 * share a rule, such as 'C' and 'c', and the first entry that has the code wins. A code in no
 * entry, such as 'G' or '3', gives null, which callers must test before calling.
 */
#include "engine/fcon/shapes/character_rules.h"

#include "engine/fcon/records.h"

namespace tevk {
namespace {

struct Entry {
  std::string_view characters;
  FconRule rule;
};
// No character stands in two entries, so their order doesn't change the answer.
constexpr Entry kRules[] = {
    {"0Oo", fcon_rule_0Oo},  {"1Il", fcon_rule_1Il}, {"2", fcon_rule_2}, {"4", fcon_rule_4},   {"5", fcon_rule_5},
    {"$", fcon_rule_dollar}, {"A", fcon_rule_A},     {"B", fcon_rule_B}, {"D", fcon_rule_D},   {"E", fcon_rule_E},
    {"F", fcon_rule_F},      {"H", fcon_rule_H},     {"K", fcon_rule_K}, {"L", fcon_rule_L},   {"M", fcon_rule_M},
    {"N", fcon_rule_N},      {"R", fcon_rule_R},     {"T", fcon_rule_T}, {"b", fcon_rule_b},   {"Cc", fcon_rule_Cc},
    {"d", fcon_rule_d},      {"e", fcon_rule_e},     {"f", fcon_rule_f}, {"h", fcon_rule_h},   {"ij", fcon_rule_ij},
    {"k", fcon_rule_k},      {"m", fcon_rule_m},     {"n", fcon_rule_n}, {"Pp", fcon_rule_Pp}, {"q", fcon_rule_q},
    {"r", fcon_rule_r},      {"Ss", fcon_rule_Ss},   {"t", fcon_rule_t}, {"Uu", fcon_rule_Uu}, {"Ww", fcon_rule_Ww},
    {"Yy", fcon_rule_Yy},
};

}  // namespace

FconRule fcon_rule_of(uint16_t code) {
  for (const Entry& entry : kRules)
    if (is_one_of(code, entry.characters)) return entry.rule;
  return nullptr;
}

}  // namespace tevk
