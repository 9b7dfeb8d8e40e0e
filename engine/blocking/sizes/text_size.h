#pragma once
// Text sizes: heights of small and tall letters as measured in a line, a region or the page, with the number of samples
// behind them.
#include <array>
#include <cstdint>
#include <memory>
#include <variant>

#include "host/base/flags.h"
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class HISTOGRAM;
class POLY_REGN;
class TEXT_LINE;
class WORD_GRAPH_NODE;
struct COMPONENT_INFO;

/// Cap height to x-height, where only one of them was measured.
constexpr double kCapToX = 1.35;
constexpr double kDefaultXHeight = 20.0;  // pixels
// Cap heights outside these multiples of the x-height are no cap heights.
constexpr double kLeastCapToX = 1.19;
constexpr double kLargestCapToX = 1.8;
// How far the heights of one size spread, as shares of it.
constexpr double kXHeightSpread = 0.1;
constexpr double kCapHeightSpread = 0.15;
constexpr int kKnownCount = 10;   // samples that make a value known
constexpr int kLetterWeight = 4;  // of a sample whose letter is known

enum class TextSizeFlag : uint32_t {
  x = 0x1,
  c = 0x2,
  d = 0x4,
  small_capitals = 0x8,
  two_sizes = 0x10,  // the tall letters have two heights
};

/// A negative count marks a value as tentative, and the whole record with it; 0 stands for no value.
struct TEXT_SIZE : DLIST_PTR {
  double kern = 0;  // typical gap between neighbouring characters
  double x_height = 0;
  double cap_height = 0;
  double descender = 0;
  double x_sum_sq = 0;  // of the samples
  double cap_sum_sq = 0;
  int kern_count = 0;
  int x_count = 0;
  int cap_count = 0;
  int descender_count = 0;
  Flags<TextSizeFlag> flags;

  // Only of the size of a word: its run of members, both inclusive.
  COMPONENT_INFO* first_member = nullptr;
  COMPONENT_INFO* last_member = nullptr;
  WORD_GRAPH_NODE* word = nullptr;
};

/// A copy that belongs to no word.
std::unique_ptr<TEXT_SIZE> clone_text_size(const TEXT_SIZE& size);
void free_text_size_list(DLIST<TEXT_SIZE>& sizes);
using OwnedTextSizes = OwningList<DLIST<TEXT_SIZE>, free_text_size_list>;

enum class SizeHeight { x, cap };
/// One of the heights with what is behind it.
struct HeightSamples {
  double height = 0;
  double sum_sq = 0;
  int count = 0;
};
HeightSamples samples_of(const TEXT_SIZE& size, SizeHeight height);
void set_samples(TEXT_SIZE& size, SizeHeight height, const HeightSamples& samples);

/// Adds the other record's samples.
void merge_text_size(TEXT_SIZE& into, const TEXT_SIZE& from);
/// Adds samples to the values that aren't known yet; true when all of them are known now.
bool top_up_text_size(TEXT_SIZE& into, const TEXT_SIZE& from);
/// Whether they agree in both heights.
bool text_sizes_compatible(const TEXT_SIZE& a, const TEXT_SIZE& b);

struct HeightWindow {
  int centre = 0;
  double tolerance = 0;                 // share of the centre, both ways
  const HISTOGRAM* heights = nullptr;   // every member
  const HISTOGRAM* weighted = nullptr;  // members that are known by their letter; may be null
};
/// Takes a height from the members in the window. Without any it is the window's centre.
void measure_height_window(TEXT_SIZE& size, SizeHeight height, const HeightWindow& window);

/// Where sizes are looked up: in one list, in those of a region's lines, or in those of the page's regions.
using SizePlace = std::variant<const DLIST<TEXT_SIZE>*, const DLIST<TEXT_LINE>*, const ISLIST<POLY_REGN>*>;

/// The record whose value lies nearest to a target; null when none is near enough.
enum class SizeValue { x_height, cap_height, descender };
TEXT_SIZE* closest_text_size(SizePlace place, SizeValue value, double target);
/// The record that a new one belongs to, or null. It may confirm the new one's tentative values.
TEXT_SIZE* fitting_text_size(TEXT_SIZE& size, SizePlace place);

enum class SameSize { merge, keep_apart };
/// Merges the record into the one it belongs to, or puts a copy into the list. With `keep_apart` only the latter.
void add_text_size(const TEXT_SIZE& size, DLIST<TEXT_SIZE>& sizes, SameSize same = SameSize::merge);

enum class TentativeSizes { merge, drop };
/// Does away with the tentative records of a list; one always stays.
void settle_text_sizes(DLIST<TEXT_SIZE>& sizes, TentativeSizes tentative);

/// Mostly the sizes of the line, its region and the page.
using TextSizeChain = std::array<DLIST<TEXT_SIZE>*, 3>;

struct BestTextSize {
  TEXT_SIZE* size;
  int level;  // of the list that it comes from; 3 when none had enough samples
};
/// The best supported record of the first list that has one, with what it lacks from the later lists. Three empty lists
/// get a default record in the last one.
BestTextSize best_text_size_of_chain(const TextSizeChain& chain);

/// Whether both heights and the descender have enough samples.
bool text_size_has_heights(const TEXT_SIZE& size);
/// Whether every value has.
bool text_size_is_known(const TEXT_SIZE& size);
/// Fills in what a record lacks from the sizes around it, and what these don't know from its own values.
void complete_text_size(TEXT_SIZE& size, const TextSizeChain& chain, const DLIST<TEXT_LINE>& lines,
                        const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
