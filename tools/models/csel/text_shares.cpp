/*
 * Looks a character up among the frequent ones and otherwise gives a flat share by its kind, so
 * that no code gets zero.
 */
#include "tools/models/csel/text_shares.h"

#include <algorithm>
#include <iterator>

#include "engine/model/codes/engine_codes.h"

namespace tevk {
namespace {

struct Share {
  char character;
  int share;
};
constexpr Share frequent[] = {{'e', 12000}, {'t', 9200}, {'a', 8000}, {'o', 7800}, {'i', 7000}, {'n', 6800},
                              {'s', 6400},  {'r', 6000}, {'h', 5500}, {'l', 4600}, {'d', 3900}, {'c', 3200},
                              {'u', 2800},  {'m', 2600}, {'f', 2200}, {'p', 2100}, {'g', 1900}, {'w', 1900},
                              {'y', 1800},  {'b', 1500}, {',', 1300}, {'.', 1200}, {'v', 1000}, {'k', 700},
                              {'-', 500},   {'"', 300},  {'/', 150}};

}  // namespace

int text_share(uint16_t code) {
  const auto* known = std::ranges::find(frequent, code, &Share::character);
  if (known != std::end(frequent)) return known->share;
  const uint16_t kind = engine_code_kind(code);
  // Small letters are tested first, so a code that is also of another kind counts as one. Those
  // missing from the table, such as z, get 200 below 128; from 128 up they get 1000.
  if (kind & kLowerCode) return code < 128 ? 200 : 1000;
  if (kind & kDigitCode) return 200;
  return kind & kUpperCode ? 150 : 23;
}

}  // namespace tevk
