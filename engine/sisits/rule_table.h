#pragma once
#include <string_view>

#include "engine/sisits/rule_set.h"
#include "engine/sisits/rules.h"

namespace tevk {

struct RuleEntry {
  SisitsRule rule;
  std::string_view characters;  // its own, in the codes of internal_codes.h
};
const RuleEntry& rule_entry(int rule);

}  // namespace tevk
