/*
 * Sorts the groups of a region into text and noise by whether they overlap a known letter, and
 * tallies their scores. add() has to see the regions before noise is removed, and publish() then
 * copies the totals into parameters. All of it stays at 0 unless the threshold is switched on and
 * letters are known.
 */
#include "engine/blocking/noise/noise_statistics.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>

#include "engine/blocking/block_records.h"
#include "engine/model/groups/known_letters.h"
#include "engine/model/regions/region.h"
#include "engine/params/blocking.h"

namespace tevk {
namespace {

INT_THRESHOLD compares_noise_with_known_letters{0};

}  // namespace

void TextnessCounts::Kind::add(int score, int summand) {
  sum += summand;
  // Scores of -5, 0, 1 and 7 go to slots 0, 1, 2 and 3.
  ++by_score[std::clamp(score, -1, 2) + 1];
}

float TextnessCounts::Kind::mean() const {
  const int count = std::accumulate(by_score.begin(), by_score.end(), 0);
  return count > 0 ? static_cast<float>(sum) / count : 0;
}

void TextnessCounts::add(const CHAR_GROUP& group) {
  constexpr int kSureScore = 8;
  // A weak neighbour score, from -7 to 7, gives way to the alignment score.
  const int score = std::abs(group.nbr_score) >= kSureScore ? group.nbr_score : group.align_score;
  if (box_file_letters().overlapping(group.box).empty()) {
    noise_.add(score, score);
  } else {
    text_.add(score, group.nbr_score);
  }
}

void TextnessCounts::add(const POLY_REGN& region) {
  if (!compares_noise_with_known_letters || box_file_letters().is_empty()) return;
  for (const TEXT_LINE* line : region.text_lines) {
    for (const CHAR_GROUP* group : bk_line_of(*line)->members) add(*group);
  }
}

void TextnessCounts::publish() const {
  _Info_mean_text_tlm = text_.mean();
  _Info_text_tlmlt0 = text_.by_score[0];
  _Info_text_tlm0_1 = text_.by_score[1];
  _Info_text_tlm1_2 = text_.by_score[2];
  _Info_text_tlmge2 = text_.by_score[3];
  _Info_mean_noise_tlm = noise_.mean();
  _Info_noise_tlmlt0 = noise_.by_score[0];
  _Info_noise_tlm0_1 = noise_.by_score[1];
  _Info_noise_tlm1_2 = noise_.by_score[2];
  _Info_noise_tlmge2 = noise_.by_score[3];
}

}  // namespace tevk
