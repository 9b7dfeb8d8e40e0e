#include "host/image/shapes/ink_parts.h"

#include <algorithm>
#include <array>
#include <bit>
#include <climits>
#include <cstring>
#include <span>

#include "host/base/fingerprint.h"
#include "host/image/bit_rows.h"

namespace tevk {
namespace {

struct PartRun {
  int start;
  int end;
  int part;
};

/// Where the runs of ink and of paper in a row begin and end, by turns.
struct RowEdges {
  std::span<const int> ink, paper;
};

class EdgeFinder {
 public:
  explicit EdgeFinder(int width) : width_(width), edges_(1 + width + kBehind + 1) {}

  /// Those of a row, until another one is asked for.
  RowEdges find(const uint8_t* row) {
    int* const first = edges_.data() + 1;  // 0 stands before it, where paper may begin
    int* end = first;
    uint64_t before = 0;
    const auto add_pixels = [&](uint64_t pixels, int x) {
      for (uint64_t changes = pixels ^ (pixels >> 1 | before << 63); changes != 0;) {
        const int place = std::countl_zero(changes);
        changes ^= uint64_t{1} << 63 >> place;
        *end++ = x + place;
      }
      before = pixels;
    };
    int x = 0;
    for (; x + 32 < width_; x += 64, row += 8) {
      uint64_t pixels;
      std::memcpy(&pixels, row, sizeof pixels);
      add_pixels(__builtin_bswap64(pixels), x);
    }
    if (x < width_) add_pixels(uint64_t{row_word(row, 0)} << 32, x);
    // Pixels behind the last one don't count.
    while (end > first && end[-1] >= width_) --end;
    *end = width_;
    const int ends_in_ink = (end - first) % 2, begins_in_ink = end > first && *first == 0;
    return {{first, end + ends_in_ink}, {first - 1 + 2 * begins_in_ink, end + 1 - ends_in_ink}};
  }

 private:
  static constexpr int kBehind = 64;  // pixels that are read behind a row, at most

  int width_;
  std::vector<int> edges_;
};

/// Gathers the runs of a page row by row. Parts that meet further down are joined to the first of them.
class PartBuilder {
 public:
  void add_row(int y, std::span<const int> edges) {
    above_.swap(runs_);
    runs_.resize(edges.size() / 2 + 1);
    PartRun* run = runs_.data();
    const PartRun* above = above_.data();  // the first one that can touch the next run
    for (std::size_t i = 0; i < edges.size(); i += 2) {
      const int start = edges[i], end = edges[i + 1];
      while (above->end < start) ++above;
      *run++ = {start, end, part_of(y, start, end, above)};
    }
    *run = kBehindAll;
  }

  std::vector<InkPart> take_parts() {
    places_.resize(parts_.size());
    int count = 0;
    for (int i = 0; i < std::ssize(parts_); ++i) {
      const int first = first_of(i);
      if (first == i) {
        places_[i] = count;
        parts_[count++] = parts_[i];
        continue;
      }
      places_[i] = places_[first];
      InkPart& part = parts_[places_[i]];
      part.box.left = std::min(part.box.left, parts_[i].box.left);
      part.box.right = std::max(part.box.right, parts_[i].box.right);
      part.box.bottom = std::max(part.box.bottom, parts_[i].box.bottom);
      part.pixels += parts_[i].pixels;
    }
    parts_.resize(count);
    return std::move(parts_);
  }

  /// The ones of the row that was added last.
  std::span<const PartRun> runs() const { return std::span(runs_).first(runs_.size() - 1); }
  /// Where the part of such a run is among those that were taken.
  int place_of(const PartRun& run) const { return places_[run.part]; }

 private:
  /// No search goes beyond it.
  static constexpr PartRun kBehindAll{INT_MAX, INT_MAX, 0};

  int first_of(int part) {
    while (joined_to_[part] != part) part = joined_to_[part] = joined_to_[joined_to_[part]];
    return part;
  }

  /// A new one, or that of the runs above, which touch at their corners too.
  int part_of(int y, int start, int end, const PartRun* above) {
    int part = -1;
    for (; above->start <= end; ++above) {
      const int other = first_of(above->part);
      if (part >= 0 && other != part) joined_to_[std::max(part, other)] = std::min(part, other);
      part = part < 0 ? other : std::min(part, other);
    }
    if (part < 0) {
      part = static_cast<int>(parts_.size());
      parts_.push_back({{start, y, end, y + 1}, end - start});
      joined_to_.push_back(part);
    } else {
      InkPart& known = parts_[part];
      known.box.left = std::min(known.box.left, start);
      known.box.right = std::max(known.box.right, end);
      known.box.bottom = y + 1;
      known.pixels += end - start;
    }
    return part;
  }

  std::vector<PartRun> above_, runs_{kBehindAll};  // of the row before and of this one
  std::vector<InkPart> parts_;
  std::vector<int> joined_to_;  // for each part an earlier one, or itself
  std::vector<int> places_;
};

std::vector<InkPart> find_parts(const CImage& image, std::span<const int> RowEdges::*kind) {
  EdgeFinder edges(image.x_size());
  PartBuilder builder;
  for (int y = 0; y < image.y_size(); ++y) builder.add_row(y, edges.find(image.row(y)).*kind);
  return builder.take_parts();
}

AllParts find_both_kinds(const CImage& image) {
  EdgeFinder finder(image.x_size());
  PartBuilder ink, paper;
  for (int y = 0; y < image.y_size(); ++y) {
    const RowEdges edges = finder.find(image.row(y));
    ink.add_row(y, edges.ink);
    paper.add_row(y, edges.paper);
  }
  return {ink.take_parts(), paper.take_parts()};
}

struct PlacedRun : PartRun {
  int y;
};

/// All parts with their runs, and which of them hold some ink of another image.
struct MarkedParts {
  MarkedParts(const CImage& ink, const CImage& marks) {
    EdgeFinder edges(ink.x_size());
    PartBuilder builder;
    for (int y = 0; y < ink.y_size(); ++y) {
      builder.add_row(y, edges.find(ink.row(y)).ink);
      for (const PartRun& run : builder.runs()) runs.push_back({run, y});
    }
    parts = builder.take_parts();
    is_marked.resize(parts.size());
    for (PlacedRun& run : runs) {
      run.part = builder.place_of(run);
      if (!is_marked[run.part] && count_ink(marks.row(run.y), run.start, run.end) > 0) is_marked[run.part] = true;
    }
  }

  std::vector<InkPart> parts;
  std::vector<bool> is_marked;
  std::vector<PlacedRun> runs;
};

uint64_t fingerprint_of(const CImage& ink) {
  constexpr uint64_t kOdd = 0xC2B2AE3D27D4EB4F;  // parts two words that are added in one step
  // Several side by side, as each step of one waits for the step before.
  std::array<Fingerprint, 4> strands;
  std::array<uint64_t, 2 * strands.size()> words{};
  const std::span<const uint8_t> data = ink.data();
  std::size_t i = 0;
  for (; i + sizeof words <= data.size(); i += sizeof words) {
    std::memcpy(words.data(), data.data() + i, sizeof words);
    for (std::size_t strand = 0; strand < strands.size(); ++strand)
      strands[strand].add(words[2 * strand] * kOdd + words[2 * strand + 1]);
  }
  words = {};
  if (i < data.size()) std::memcpy(words.data(), data.data() + i, data.size() - i);
  Fingerprint all;
  all.add(ink.x_size(), ink.y_size());
  for (const Fingerprint& strand : strands) all.add(strand.value());
  for (const uint64_t word : words) all.add(word);
  return all.value();
}

/// While a page is prepared, step after step asks for the parts of the same ink, and some come back to an earlier one.
AllParts find_recent_parts(const CImage& image, bool with_paper) {
  struct Known {
    uint64_t image = 0;
    bool has_paper = false;
    AllParts parts;
  };
  constexpr std::size_t kMostKept = 50000;
  thread_local std::array<Known, 4> last;
  thread_local std::size_t oldest = 0;
  const uint64_t fingerprint = fingerprint_of(image);
  const auto known = std::ranges::find(last, fingerprint, &Known::image);
  if (known != last.end()) {
    if (with_paper && !known->has_paper) {
      known->parts.paper = find_parts(image, &RowEdges::paper);
      known->has_paper = true;
    }
    return known->parts;
  }
  AllParts parts = with_paper ? find_both_kinds(image) : AllParts{find_parts(image, &RowEdges::ink), {}};
  if (parts.ink.size() + parts.paper.size() <= kMostKept) {
    last[oldest] = {fingerprint, with_paper, parts};
    oldest = (oldest + 1) % last.size();
  }
  return parts;
}

}  // namespace

std::vector<InkPart> find_ink_parts(const CImage& ink) { return find_recent_parts(ink, false).ink; }
std::vector<InkPart> find_paper_parts(const CImage& ink) { return find_parts(ink, &RowEdges::paper); }
AllParts find_all_parts(const CImage& ink) { return find_recent_parts(ink, true); }

std::vector<InkPart> find_marked_parts(const CImage& ink, const CImage& marks) {
  const MarkedParts found(ink, marks);
  std::vector<InkPart> marked;
  for (std::size_t i = 0; i < found.parts.size(); ++i) {
    if (found.is_marked[i]) marked.push_back(found.parts[i]);
  }
  return marked;
}

CImage parts_with_marks(CImage ink, const CImage& marks) {
  const MarkedParts found(ink, marks);
  for (const PlacedRun& run : found.runs) {
    if (found.is_marked[run.part]) continue;
    for_bytes_of_row(ink.row(run.y), run.start, run.end, [](uint8_t& byte, uint8_t mask, int) { byte &= ~mask; });
  }
  return ink;
}

std::vector<PartPicture> pictures_of_parts(const CImage& ink, const CImage& marks) {
  const MarkedParts found(ink, marks);
  std::vector<PartPicture> pictures;
  std::vector<std::size_t> places(found.parts.size());
  for (std::size_t i = 0; i < places.size(); ++i) {
    if (!found.is_marked[i]) continue;
    places[i] = pictures.size();
    const tagRECT& box = found.parts[i].box;
    pictures.push_back({{box.left, box.top}, CImage(box.width(), box.height(), 1)});
  }
  for (const PlacedRun& run : found.runs) {
    if (!found.is_marked[run.part]) continue;
    auto& [place, picture] = pictures[places[run.part]];
    picture.SetRect(tagRECT{run.start - place.x, run.y - place.y, run.end - place.x, run.y - place.y + 1});
  }
  return pictures;
}

}  // namespace tevk
