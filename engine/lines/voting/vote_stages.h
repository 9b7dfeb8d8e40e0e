#pragma once
// How the lines of the engine decide on those of the page. Each stage takes the groups of one axis.
#include "engine/lines/voting/vote_records.h"

namespace tevk {

/// Moves lines that no engine line of their group confirms onto the engine lines of a group beside it.
void rehome_page_lines(std::vector<LineGroup>& groups, Axis axis);

/// Makes two thin lines of a thick one that is really a band around words.
void split_text_bands(std::vector<LineGroup>& groups, const std::vector<LineGroup>& crossing_groups, Axis axis,
                      const VotePage& page);

/// Lets lines of the page go on over the engine's lines that touch them.
void extend_page_lines(std::vector<LineGroup>& groups, Axis axis, const VotePage& page);

/// Makes lines of the page from engine lines that none covers, where they are long enough.
void accept_engine_lines(std::vector<LineGroup>& groups, Axis axis, const VotePage& page);

}  // namespace tevk
