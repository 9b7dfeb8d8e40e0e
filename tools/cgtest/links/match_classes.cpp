/*
 * Sorts linked spans into groups and gives each span the state that tells how it matched. Links
 * run both ways between the pages, so a group is found by following them from a result span to
 * references and back. Spans whose links have moved to the head of their group are skipped from
 * then on.
 */
#include "tools/cgtest/links/match_classes.h"

#include <algorithm>
#include <tuple>

namespace tevk {
namespace {

void take_links(std::vector<DIFF_LINK>& to, std::vector<DIFF_LINK>& from) {
  to.insert(to.end(), from.begin(), from.end());
  from.clear();
}

/// Puts the links in the order of the text and leaves one to each span.
void tidy_links(std::vector<DIFF_LINK>& links) {
  // The pointer comes last so that links to the same span stand side by side, without which
  // repeats would survive the next step.
  std::ranges::sort(links, {}, [](const DIFF_LINK& link) {
    return std::tuple(link.other->range.end, link.other->box.left, link.other);
  });
  const auto repeated = std::ranges::unique(links, {}, &DIFF_LINK::other);
  links.erase(repeated.begin(), repeated.end());
}

/// Gathers all that belongs to a result span, directly or over others.
void gather_group(DIFF_SPAN& result) {
  // Tidying reorders the links, so the first reference is fixed beforehand; its own links stay,
  // since the loop moves the others' there.
  DIFF_SPAN& reference = *result.links.front().other;
  for (std::size_t i = 0; i < result.links.size(); ++i) {  // it grows meanwhile
    DIFF_SPAN& reached = *result.links[i].other;
    for (const DIFF_LINK& link : reached.links) {
      if (link.other != &result) take_links(result.links, link.other->links);
    }
    if (&reached != &reference) take_links(reference.links, reached.links);
  }
  tidy_links(result.links);
  tidy_links(reference.links);
}

void classify_group(DIFF_SPAN& result, DIFF_SPAN& reference) {
  // One reference with three results leaves one entry in result.links: the reference is whole, the
  // results are pieces.
  const bool is_split = result.links.size() == 1;
  const bool is_join = !is_split && reference.links.size() == 1;
  for (const DIFF_LINK& link : reference.links) {
    link.other->state = is_split ? MatchState::piece : is_join ? MatchState::whole : MatchState::misclustered;
  }
  for (const DIFF_LINK& link : result.links) {
    link.other->state = is_split ? MatchState::whole : is_join ? MatchState::piece : MatchState::misclustered;
  }
}

}  // namespace

void classify_matches(PAGE_PAIR& pair) {
  for (DIFF_SPAN& reference : pair.reference_spans) reference.state = MatchState::unmatched;
  // This has to come before any group is gathered, as that empties the links of spans that do
  // match.
  for (DIFF_SPAN& result : pair.result_spans) {
    if (result.links.empty()) result.state = MatchState::unmatched;
  }
  for (DIFF_SPAN& result : pair.result_spans) {
    if (result.links.empty()) continue;  // also those that a group before has taken in
    DIFF_SPAN& reference = *result.links.front().other;
    if (result.links.size() == 1 && reference.links.size() == 1) {
      result.state = reference.state = MatchState::one_to_one;
    } else {
      gather_group(result);
      classify_group(result, reference);
    }
  }
}

}  // namespace tevk
