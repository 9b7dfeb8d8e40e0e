#pragma once
// Does away with regions that are too small or too thin for what they are said to be.
namespace tevk {

struct BlockingPage;

/// Frees text regions that are too thin to hold a line or a column of text.
void remove_thin_regions(BlockingPage& page);

enum class CleanupScale { normal, fine };
/// Small graphics become noise, small boxes are dissolved. Answers how many changed, not counting narrow graphics.
int cleanup_small_regions(BlockingPage& page, CleanupScale scale = CleanupScale::normal);

/// Gives small graphics inside a text region to it.
void absorb_small_graphics(BlockingPage& page);

}  // namespace tevk
