#include "host/image/ink/soundest_ink.h"

#include <array>
#include <utility>

#include "host/image/gauss.h"
#include "host/image/ink/soft_print.h"
#include "host/image/ink/soundness.h"
#include "host/image/scale.h"
#include "host/image/shapes/ink_parts.h"

namespace tevk {
namespace {

/// For thin and faint strokes, ever paler.
constexpr std::array kPaleDepths = {InkDepth{.share = 28, .grain = 540}, kFaintPrint};
/// Only print that is less sound, as many of its letters are broken, becomes so much sounder there.
constexpr double kMostMended = 0.65;
/// For strokes that have grown until letters touch: their middle is darkest.
constexpr InkDepth kGrownPrint{.share = 75};
/// So many groups of letters touch there, as a share of those that stand alone.
constexpr double kMostJoined = 0.2;
/// How much sounder another ink has to be, in percent.
constexpr int kPaleMargin = 80, kSoftMargin = 10, kSmoothMargin = 33;

/// Letters have pixels so dark; those of the other side, which shines through, have none. In percent of the way to the
/// darkest ink around: beside a dark heading some faint letters lack them, too.
constexpr InkDepth kDarkest{.share = 50, .faintest = 3, .faint_share = 10};
constexpr double kLeastDark = 0.9;  // of the letters

/// The width of edges as a share of the letters' height. From the second one on print is sharpened, if its edges are so
/// many pixels wide: those of crisp small letters have nothing to gain.
constexpr double kSoft = 0.11, kVerySoft = 0.15;
constexpr double kWideEdge = 1.7;

/// Grain of letters is smoothed by a Gauss spread of this share of their height.
constexpr double kGrainShare = 1 / 27.0;
constexpr int kGrainSize = 9;  // pixels
/// What is left of it is so little that small and faint print can be told from it.
constexpr InkDepth kSmoothPrint{.share = 32, .faintest = 3, .faint_share = 10, .grain = 540};

/// Thin strokes beside thick ones are paler than any others, and no deeper than grain unless that is smoothed.
constexpr InkDepth kHairlines{.share = 10, .faintest = 3, .faint_share = 10};

struct RatedInk {
  RatedInk(CImage found, int letter) : image(std::move(found)), sound(soundness(image, letter)) {}

  CImage image;
  Soundness sound;
};

/// Print of the other side, which has no dark pixels.
class OtherSide {
 public:
  explicit OtherSide(const LitImage& print) : print_(print) {}

  bool is_in(const RatedInk& pale) {
    if (!darkest_) darkest_ = print_.ink(kDarkest);
    return whole_letters(find_marked_parts(pale.image, *darkest_)) < kLeastDark * pale.sound.letters;
  }

 private:
  const LitImage& print_;
  std::optional<CImage> darkest_;
};

/// Ink at the usual depth, or where that isn't good at another one.
RatedInk ink_at_best_depth(const LitImage& print, int letter, OtherSide& other_side) {
  RatedInk usual(print.usual_ink(), letter);
  if (usual.sound.quality > kMostMended) return usual;
  std::optional<RatedInk> best;
  for (const InkDepth& depth : kPaleDepths) {
    RatedInk pale(print.ink(depth), letter);
    if (!pale.sound.is_above(usual.sound, 0)) break;
    if (!pale.sound.is_above(usual.sound, kPaleMargin) || (best && !pale.sound.is_above(best->sound, 0))) continue;
    if (!other_side.is_in(pale)) best = std::move(pale);
  }
  return std::move(best ? *best : usual);
}

/// Copies of print whose strokes are thick and thin lose the thin ones first.
bool find_thin_strokes(RatedInk& ink, const ScannedPrint& print, OtherSide& other_side) {
  if (!ink.sound.lacks_thin_strokes() || !print.letter) return false;
  const LitImage smooth(Gauss(print.sized.grey(), kGrainSize, print.letter_read() * kGrainShare));
  RatedInk pale(smooth.ink(kHairlines), print.letter_read());
  if (pale.sound.lacks_thin_strokes() || pale.sound.runs_together || other_side.is_in(pale)) return false;
  ink = std::move(pale);
  return true;
}

bool part_grown_print(RatedInk& ink, const ScannedPrint& print) {
  if (print.factor > 1 || ink.sound.joined <= kMostJoined * ink.sound.letters) return false;
  RatedInk dark(print.sized.ink(kGrownPrint), print.letter_read());
  if (dark.sound.letters <= ink.sound.letters) return false;
  ink = std::move(dark);
  return true;
}

/// Grain in the ink of letters that are read in their own size makes their edges ragged, and closes their holes.
void smooth_grain(RatedInk& ink, const ScannedPrint& print) {
  if (print.factor != 1 || !print.letter || ink.sound.rating >= 0) return;
  const LitImage smooth(Gauss(print.scan.grey(), kGrainSize, *print.letter * kGrainShare));
  RatedInk soft(smooth.soft_ink(), *print.letter), plain(smooth.ink(kSmoothPrint), *print.letter);
  // What is left of the specks of rough paper may be as deep as faint print.
  if (RatedInk deep(smooth.usual_ink(), *print.letter); deep.sound.is_above(plain.sound, 0)) plain = std::move(deep);
  if (!soft.sound.is_above(ink.sound, kSmoothMargin) && !plain.sound.is_above(ink.sound, kSmoothMargin)) return;
  ink = std::move(ink.sound.runs_together || !plain.sound.is_above(soft.sound, 0) ? soft : plain);
}

void part_soft_print(RatedInk& ink, const ScannedPrint& print, OtherSide& other_side) {
  if (print.factor < 1 || !print.letter) return;
  const double edge = print.scan.edge(), softness = edge / *print.letter;
  if (softness < kSoft) return;
  const bool is_sharpened = print.factor > 1 && softness >= kVerySoft && edge >= kWideEdge;
  RatedInk soft(
      is_sharpened ? binarise_soft(enlarged(sharpened(print.scan.grey(), edge), print.factor)) : print.sized.soft_ink(),
      print.letter_read());
  if (!ink.sound.runs_together && !soft.sound.is_above(ink.sound, kSoftMargin)) return;
  if (!other_side.is_in(soft)) ink = std::move(soft);
}

}  // namespace

CImage soundest_ink(const ScannedPrint& print) {
  OtherSide other_side(print.sized);
  RatedInk ink = ink_at_best_depth(print.sized, print.letter_read(), other_side);
  if (ink.sound.is_good() && !ink.sound.runs_together) return std::move(ink.image);
  if (find_thin_strokes(ink, print, other_side)) return std::move(ink.image);
  if (part_grown_print(ink, print)) return std::move(ink.image);
  smooth_grain(ink, print);
  part_soft_print(ink, print, other_side);
  return std::move(ink.image);
}

}  // namespace tevk
