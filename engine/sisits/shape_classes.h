#pragma once
// Characters that look alike to a rule, in the codes of internal_codes.h.
#include <iterator>
#include <string_view>

#include "engine/model/codes/internal_codes.h"
#include "engine/sisits/rule_set.h"

namespace tevk {

struct ShapeClass {
  std::string_view characters;
  RuleSet rules;  // that may still tell them apart
};

/// From kFirstShapeClass on.
inline constexpr ShapeClass kShapeClasses[] = {
    {"cC", {12}},
    {"kK", {23, 51}},
    {"mM", {14, 47}},
    {"pP", {15}},
    {"sS", {8}},
    {"uU", {13}},
    {"vV", {22}},
    {"wW", {19}},
    {"xX", {24}},
    {"zZ", {26}},
    {"sS5", {8, 34}},
    {"oO0\267\205", {4}},
    {"Q\233", {3, 52}},
    {"b6", {18, 35}},
    {"9\234", {21, 38}},
    {"ij;", {6, 59}},
    {"l1", {10}},
    {"lI1", {10}},
    {"ij;\247", {6, 59}},
    {"9q", {25, 38}},
    {".,`'", {88}},
    {"',", {88}},
    {"lZ", {10, 26}},
    {"gB8", {20, 37, 49}},
    {"yY", {17}},
    {"17", {10, 36}},
    {"-_", {88}},
    {",'`", {88}},
    {"lI1/", {10, 58}},
    {"sB8", {8, 37, 49}},
    {"J)", {53, 57}},
    {"2zZ", {26, 31}},
    {"gB8s", {8, 20, 37, 49}},
    {"g8", {20, 37}},
    {"a8", {2, 37}},
    {"sS$", {8, 55}},
    {"l1]", {10, 71}},
    {"l1[", {10, 70}},
    {"\203,'", {88}},
    {"\202`", {88}},
    {"\224\223\222", {78}},
    {"\235\236", {83}},
    {"i\232", {6, 82}},
    {"B\226", {49, 80}},
    {"\323\3336", {35}},
    {"n\"", {5}},
    {"i1", {6, 10}},
    {"Jj", {6, 53}},
    {"s5", {8, 34}},
    {"7?", {36, 60}},
    {"G6", {35, 50}},
    {"Xx%", {24, 63}},
    {"Il", {10}},
    {":|", {59}},
    {".\"", {88}},
    {"-_\204", {88}},
};
static_assert(std::size(kShapeClasses) == kInternalCodeCount - kFirstShapeClass);

constexpr const ShapeClass& shape_class(int code) { return kShapeClasses[code - kFirstShapeClass]; }

/// What a rule answers for any of these characters, written as in the table.
consteval int any_of(std::string_view characters) {
  int code = kFirstShapeClass;
  while (shape_class(code).characters != characters) ++code;
  return code;
}

}  // namespace tevk
