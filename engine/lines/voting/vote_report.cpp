/*
 * Saves the lines from before and after the vote as XML and draws two sets of them over the page's
 * image, each only where a parameter asks for it. The page itself isn't changed. The views read
 * the size of the bilevel image, so it must exist before a report is called.
 */
#include "engine/lines/voting/vote_report.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include "engine/lines/page/tree_lines.h"
#include "engine/lines/voting/line_dumps.h"
#include "engine/params/lines.h"
#include "host/image/debug_window.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// Bits of `save_lines_flag`.
enum SavedLines { kPageLines = 1, kEngineLines = 2, kVotedLines = 4 };

// The values are bits that add up: a flag of 5 saves the page's lines and the voted ones.
bool is_wanted(SavedLines which, const ARRAY_THRESHOLD& name) { return !name.empty() || (save_lines_flag & which); }

/// A parameter may name the file; otherwise it is called after the page.
void save_lines(const CPage& page, const std::vector<RLINE>& lines, SavedLines which, const ARRAY_THRESHOLD& name) {
  if (!is_wanted(which, name)) return;
  const char* ending = which == kPageLines ? ".img.xml" : which == kEngineLines ? ".vrn.xml" : ".vote.xml";
  const std::filesystem::path folder = save_lines_dir.text();
  // A page at `a/scan.tif` gives `scan.img.xml` for its own lines.
  const std::string own_name = std::filesystem::path(page.GetPathName()).stem().string() + ending;
  // If the parameter holds an absolute path, the `/` of std::filesystem drops the folder in front
  // of it.
  save_lines_xml((folder / (name.empty() ? own_name : name.text())).string(), lines);
}

bool agree(const RLINE& a, const RLINE& b) {
  constexpr int kNear = 10;  // pixels
  // Ends are compared in their order, so a line with its ends swapped doesn't agree. 9 pixels
  // apart is still near, 10 isn't.
  return std::abs(a.x1 - b.x1) < kNear && std::abs(a.y1 - b.y1) < kNear && std::abs(a.x2 - b.x2) < kNear &&
         std::abs(a.y2 - b.y2) < kNear;
}

/// Green for lines that the others have as well.
void draw_lines(MANWIN& window, const std::vector<RLINE>& lines, const std::vector<RLINE>& others, int pen) {
  constexpr int kAgreed = 4;
  for (const RLINE& line : lines) {
    const bool agreed = std::ranges::any_of(others, [&line](const RLINE& other) { return agree(line, other); });
    window.pen_color(agreed ? kAgreed : pen);
    window.move(static_cast<float>(line.x1), static_cast<float>(line.y1));
    window.draw(static_cast<float>(line.x2), static_cast<float>(line.y2));
  }
}

void show_comparison(const CPage& page, const std::vector<RLINE>& first, const std::vector<RLINE>& second,
                     const char* title) {
  constexpr int kRed = 3, kBlue = 5;
  CImage* image = page.GetImage(kBilevelImage);
  const auto window =
      MANWIN::create_window(title, {0, 0, static_cast<float>(image->x_size()), static_cast<float>(image->y_size())});
  if (!window) return;
  window->image(0, 0, PIXELS(image));
  // Each set is checked against the other. The second is drawn later, so where unmatched lines
  // overlap blue covers red.
  draw_lines(*window, first, second, kRed);
  draw_lines(*window, second, first, kBlue);
  window->update();
}

}  // namespace

void report_found_lines(const CPage& page, const DLIST<POLY_BASE>& tree) {
  save_lines(page, page.Lines(), kPageLines, save_lines_img);
  // The tree is searched for lines only if the file or the view needs them. save_lines asks again,
  // because the view may be wanted alone.
  if (!is_wanted(kEngineLines, save_lines_vrn) && !postprocess_displaylines_ImgVsVorna) return;
  const std::vector<RLINE> found = lines_of_tree(tree, page, nullptr);
  save_lines(page, found, kEngineLines, save_lines_vrn);
  if (postprocess_displaylines_ImgVsVorna) show_comparison(page, page.Lines(), found, "Img vs Vorna lines");
}

void report_voted_lines(const CPage& page, const std::vector<RLINE>& before) {
  // This file is written whatever the flag says, and its name is used without the folder.
  if (!_save_linesthr.empty()) save_lines_xml(_save_linesthr.text(), page.Lines());
  save_lines(page, page.Lines(), kVotedLines, save_lines_vote);
  if (postprocess_displaylines_BeforeVsAfter) {
    show_comparison(page, before, page.Lines(), "Before vs After VoteLines");
  }
}

}  // namespace tevk
