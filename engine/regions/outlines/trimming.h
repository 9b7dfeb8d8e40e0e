#pragma once
// Settles which text belongs to a graphic, and keeps the lines of neighbouring regions apart, until nothing changes.
namespace tevk {

struct BlockingPage;

void trim_boxes(BlockingPage& page);
/// Whether text went into a graphic.
bool trim_text(BlockingPage& page);
void retrim_changed_regions(BlockingPage& page);
/// Whether a graphic was merged into another.
bool trim_graphics(BlockingPage& page);
/// Decides what frames with content are; whether a region changed.
bool retype_boxed_regions(BlockingPage& page);

}  // namespace tevk
