/*
 * Searches the templates, lets the network check replace the score unless the page is coarse, then
 * expands the matches.
 */
#include "engine/fwx/templates/template_reading.h"

#include <algorithm>

#include "engine/fwx/candidate_expansion.h"
#include "engine/fwx/networks/network_check.h"
#include "engine/fwx/templates/template_search.h"

namespace tevk {

bool fwx_template_classify(FWX_CELL& cell) {
  FWX_MATCHES found;
  int score = fwx_search_templates(cell, found);
  if (!fwx_reads_coarse_page()) score = fwx_net_verify_doubts(found, cell).value_or(score);
  // Score 900 with floor 225 gives 180, a fifth; 180 with floor 160 gives 20.
  if (score > 0) fwx_candidates_expand(cell, found, std::min(std::max(score - found.floor, 0), score / 5));
  return found.no_letter;
}

}  // namespace tevk
