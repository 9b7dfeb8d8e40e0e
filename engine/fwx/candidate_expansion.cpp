/*
 * Turns the classes that matched a cell into readings in its candidate list. A match that scores
 * enough gives its class's variants, code and alias, and fwx_add_candidate joins equal readings
 * and keeps the list in order. A match of a size class gives no reading but raises the bar for the
 * matches after it.
 */
#include "engine/fwx/candidate_expansion.h"

#include <algorithm>

#include "engine/fwx/candidate_list.h"
#include "engine/fwx/shape_models.h"

namespace tevk {
namespace {

constexpr int kOtherForm = 2;  // what a class loses where it stands for another character
constexpr uint16_t kUnavailable = 0x1000;

/// Classes that tell only a size.
bool is_size_class(int character_class) { return character_class == 4 || character_class == 5; }

class Expansion {
 public:
  Expansion(FWX_CELL& cell, uint16_t votes, int least_score) : cell_(cell), votes_(votes), least_score_(least_score) {}

  void add_class(const FWX_CLASS& known, int score) {
    for (const FWX_CLASS::Variant& variant : known.variants) {
      if ((variant.flags & kUnavailable) == 0) add(variant.codes, score - kOtherForm);
    }
    // A code from 256 up doesn't fit a char, so such a class is read through its variants and
    // alias alone. The alias has to come after the code, since is_wide_g looks for a G that
    // already leads the list.
    if (known.code < 256) add(std::string(1, static_cast<char>(known.code)), score);
    if (known.alias != 0 && !is_wide_g(known.alias)) {
      add(std::string(1, static_cast<char>(known.alias)), score - kOtherForm);
    }
  }

 private:
  void add(const std::string& codes, int score) {
    // The bound applies to the reduced score: with a least score of 499, a match of 500 keeps its
    // code but loses its variants at 498.
    if (score >= least_score_) fwx_add_candidate(cell_, {.codes = codes, .score = std::max(score, 0), .votes = votes_});
  }

  /// A 0 isn't as wide as a G.
  bool is_wide_g(int other_form) const {
    return other_form == '0' && !cell_.candidates.empty() && cell_.candidates.front().codes == "G" &&
           cell_.ink.width() >= 0.82 * cell_.ink.height();
  }

  FWX_CELL& cell_;
  uint16_t votes_;
  int least_score_;
};

}  // namespace

void fwx_candidates_expand(FWX_CELL& cell, const FWX_MATCHES& found, int least_score) {
  constexpr std::size_t kUsualCandidates = 8;
  cell.candidates.reserve(kUsualCandidates);
  const FWX_MODEL& model = fwx_current_model();
  const auto votes = static_cast<uint16_t>(found.by_network ? kTemplateVote | kNetworkVote : kTemplateVote);
  for (const FWX_MATCH& match : found.matches) {
    if (match.score < least_score) continue;
    if (is_size_class(match.character_class)) {
      least_score = match.score;
      continue;
    }
    const FWX_CLASS* known = model.classes[match.character_class].get();
    if (known != nullptr) Expansion(cell, votes, least_score).add_class(*known, match.score);
  }
}

}  // namespace tevk
