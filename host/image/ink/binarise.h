#pragma once
// Separates ink from paper.
#include <memory>
#include <optional>

#include "host/image/between_steps.h"
#include "host/image/cell_values.h"
#include "host/image/image.h"
#include "host/image/ink/page_light.h"

namespace tevk {

/// Where ink begins between the paper and the darkest ink around.
struct InkDepth {
  int share;  // of that way, in percent
  /// Paler marks than this are stains or the print of the other side, in percent of the paper. On a page of faint print
  /// it is less, but no less than the first, and so much of the contrast that one in five of the cells with marks has.
  int faintest = kFaintestMark, faint_share = 25;
  int grain = 320;  // of the paper reaches so far below it, in percent of its mean depth
  int specks = 0;   // reach so far below it, in percent of the paper
};
/// From a paler depth on gaps between letters close, from a darker one on hairlines are lost.
constexpr InkDepth kUsualPrint{.share = 40};
constexpr InkDepth kFaintPrint{.share = 20, .faintest = 3, .faint_share = 10, .grain = 540};

/// Follows uneven light, tinted boxes and stains. Takes any image; a 1-bit one is copied.
CImage binarise(const CImage& page);

// Its two steps.
/// With letters that differ from their ground in colour only, without printed dots, and with whole strokes where print
/// is ragged.
CImage grey_for_reading(const CImage& image, BetweenSteps between_steps = go_on);
/// The same, but ragged print stays as it is: small letters may pass for it, and run together when they are mended.
CImage grey_of_small_print(const CImage& image, BetweenSteps between_steps = go_on);
CImage binarise_grey(const CImage& grey, const InkDepth& depth = kUsualPrint);
/// For soft print: ink is what is darker than the mean around it. Pale strokes stay whole beside dark ones, and the
/// gaps between those stay open.
CImage binarise_soft(const CImage& grey);
/// Finds the ink of some blocks of kDotBlock pixels a side; the others stay white.
CImage binarise_blocks(const CImage& grey, const CellValues& blocks);

/// A grey image whose light has been measured once, to find its ink in several ways. Copies share both.
class LitImage {
 public:
  explicit LitImage(CImage grey);
  const CImage& grey() const { return measured_->grey; }
  CImage ink(const InkDepth& depth) const;
  /// That of kUsualPrint, which several steps ask for: it is found once.
  const CImage& usual_ink() const;
  CImage soft_ink() const;
  /// The width of its edges, which is measured once as well.
  double edge() const;
  /// The same image, but what is no deeper than the specks of its rough paper is no ink; none where that is smooth.
  std::optional<LitImage> without_specks() const;

 private:
  struct Measured {
    CImage grey;
    std::optional<PageLight> light;  // none where the image is smaller than a cell
  };

  std::shared_ptr<const Measured> measured_;
  int specks_ = 0;  // those that are left out reach so far below the paper, in percent of it
  mutable std::optional<CImage> usual_ink_;
  mutable std::optional<double> edge_;
};

/// One threshold for the whole image, where it separates two groups of grey values best.
CImage binarise_globally(const CImage& image);

}  // namespace tevk
