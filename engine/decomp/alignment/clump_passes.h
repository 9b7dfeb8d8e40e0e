#pragma once
// Steps of the search for text, shown for one character by what those around it say of it. The page stays as it is.
namespace tevk {

class CHAR_GROUP;
class MANWIN;
class POLY_REGN;

/// What each neighbour adds to the group's score: by how it lines up with the group's band, and by its vote.
void clump_pass_noise(MANWIN& window, const POLY_REGN& region, const CHAR_GROUP& group, int dpi);
void clump_pass_repeats(MANWIN& window, const POLY_REGN& region, const CHAR_GROUP& group, int dpi);
/// The marks on either side that repeat with the group in even steps, in its row and in its column.
void clump_pass_neighbours_a(MANWIN& window, const POLY_REGN& region, const CHAR_GROUP& group, int dpi);
void clump_pass_neighbours_b(MANWIN& window, const POLY_REGN& region, const CHAR_GROUP& group, int dpi);
/// How wide the low groups of a region are together, by which text lines are told apart, and where its specks lie.
void clump_pass_neighbours_c(MANWIN& window, const POLY_REGN& region, int dpi);
/// How the groups of a region line up with those beside them; boxes tell which of unclear score belong to a larger one
/// (orange) and which are specks (red).
void show_clump_scores(MANWIN& window, const POLY_REGN& region, int dpi);
/// The groups of a large region with ragged ink all around them.
void show_noise_clumps(MANWIN& window, const POLY_REGN& region, int dpi);

}  // namespace tevk
