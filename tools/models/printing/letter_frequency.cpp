#include "tools/models/printing/letter_frequency.h"

#include <algorithm>
#include <iterator>
#include <string_view>

namespace tevk {
namespace {

/// Frequent ones first, as all languages of the script have them together.
constexpr std::u16string_view kLatin = u"etaoinsrhldcumfpgwybvkxjqz";
constexpr std::u16string_view kOthers[] = {u"αοιετσνηυρπκμλςάίγέδόήωχθύφβώξζψϊϋΐΰ",
                                           u"оеаинтсрвлікмдпуяјыьгзбчйхжїєшюцщэфъёўћњљђџґѓќѕ"};
constexpr double kShares[] = {100, 72, 65, 61, 57, 57, 52, 51, 48, 33,  32,  24, 22,
                              20,  17, 16, 16, 15, 14, 12, 8,  6,  1.5, 1.2, 1,  0.8};

}  // namespace

double letter_frequency(char16_t small_letter) {
  if (const std::size_t i = kLatin.find(small_letter); i != kLatin.npos) return kShares[i];
  constexpr double kLeast = 3;  // rare in one language, frequent in another
  for (const std::u16string_view letters : kOthers) {
    const std::size_t i = letters.find(small_letter);
    if (i != letters.npos) return i < std::size(kShares) ? std::max(kShares[i], kLeast) : kLeast;
  }
  return 0;
}

}  // namespace tevk
