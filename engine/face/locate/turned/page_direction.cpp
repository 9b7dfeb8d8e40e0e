#include "engine/face/locate/turned/page_direction.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <utility>
#include <vector>

#include "engine/face/locate/turned/letter_turns.h"
#include "engine/model/codes/page_languages.h"
#include "host/image/scale.h"
#include "host/image/shapes/print_direction.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// Looks at letters one by one, in each way that they may stand, until it is clear in which of them they are known.
/// Half of them look like some letter in several ways, and more in poor print. Answers the quarter turns to that way; 0
/// where it doesn't get clear.
int turns_to_known_letters(const CImage& ink, PrintDoubt doubt) {
  constexpr int kMostLetters = 300, kSmallest = 12;  // pixels
  constexpr int kClearly = 8;                        // closer to a known letter than in any other way
  constexpr int kLead = 8, kMostDissent = 3;         // letters; one in so many may tell otherwise
  constexpr int kRounds = 16;                        // each goes over the whole page
  constexpr double kSurely = 3;                      // standard deviations, once all have voted
  const int step = doubt == PrintDoubt::any ? 1 : 2;
  std::vector<tagRECT> letters = find_letters(ink);
  std::erase_if(letters, [](const tagRECT& box) { return std::max(box.width(), box.height()) < kSmallest; });
  LetterTurns known(ink.x_resolution());
  std::array<int, 4> votes{};
  int seen = 0;
  for (int round = 0; round < kRounds; ++round) {
    for (int i = round; i < std::ssize(letters) && seen < kMostLetters; i += kRounds, ++seen) {
      const TurnCosts costs = known.costs_of(GetImageArea(ink, letters[i]), step);
      const int best = static_cast<int>(std::ranges::min_element(costs) - costs.begin());
      TurnCosts others_costs = costs;
      others_costs[best] = LetterTurns::kUnknown;
      if (costs[best] + kClearly >= std::ranges::min(others_costs)) continue;
      ++votes[best];
      const int others = std::accumulate(votes.begin(), votes.end(), -votes[best]);
      if (votes[best] >= kLead + kMostDissent * others) return best;
    }
  }
  const auto best = std::ranges::max_element(votes);
  const int most = std::exchange(*best, 0), next = std::ranges::max(votes);
  return most - next >= kSurely * std::sqrt(most + next) && most > 0 ? static_cast<int>(best - votes.begin()) : 0;
}

bool is_bare(CPage& page) {
  const bool has_zones = page.UserZoneCount() > 0 || page.OCRZoneCount() > 0;
  const bool has_lines = page.LineCount() > 0 || !page.UserLines().empty();
  const bool has_frames = page.FrameCount() > 0 || !page.UserFrames().empty();
  return !has_zones && !has_lines && !has_frames && page.GetLetters().empty() && !page.GetPdfInfo();
}

}  // namespace

void settle_page_direction(CPage& page) {
  const CImage* ink = page.GetImage(kOcrImage);
  PrintDoubt doubt = page.direction_doubt();
  scan_enabled_languages();  // which letters are known depends on them
  // More letters reach up than down, but only where they are Latin.
  if (doubt == PrintDoubt::none && special_language_enabled()) doubt = PrintDoubt::upside_down;
  if (!ink || doubt == PrintDoubt::none || !is_bare(page)) return;
  page.settle_direction(turns_to_known_letters(*ink, doubt));
}

}  // namespace tevk
