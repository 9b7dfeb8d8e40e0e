/*
 * Fits a chain of cubic Bezier pieces to the lower left corners of members in reading order. One
 * piece is solved by least squares between fixed ends; where the mean distance stays too large,
 * the members are parted at the steepest place and both sides are fitted in the same way, on a
 * copy that is kept only if it is better. The members' curve_t feeds each solution, and each
 * measurement rewrites it together with bottom_offset.
 */
#include "engine/blocking/baselines/baseline_pieces.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace tevk {
namespace {

// Nine members leave two places for a joint, at index 4 and 5, once both windows and the piece's
// ends are set aside.
constexpr int kFewestToSplit = 9;  // members of a piece
constexpr int kWindow = 3;         // members on either side of a joint

using Members = std::span<COMPONENT_INFO* const>;

/// The directions in which a piece leaves its ends, both towards its inside.
struct Tangents {
  F4COORD start;
  F4COORD end;
};

F4COORD corner_of(const COMPONENT_INFO& info) { return I2COORD(info.box.left, info.box.bottom); }

// First guess by horizontal distance: lefts of 100, 150 and 300 give 0, 0.25 and 1. When the first
// and last left are equal, all get 0. Needs at least one member.
void spread_parameters(Members members) {
  const int left = members.front()->box.left;
  const int run = members.back()->box.left - left;
  for (COMPONENT_INFO* info : members) info->curve_t = run == 0 ? 0 : static_cast<double>(info->box.left - left) / run;
}

/// The least-squares cubic between the first and the last member, for the parameters that the members have. It gives
/// them new ones. Answers their mean distance from it.
double fit_cubic_piece(Members members, const Tangents& tangents, BEZIER_PIECE& piece) {
  constexpr double kNoSolution = 1e-11;
  const F4COORD first = corner_of(*members.front());
  const F4COORD last = corner_of(*members.back());
  double c00 = 0, c01 = 0, c11 = 0, x0 = 0, x1 = 0;
  for (const COMPONENT_INFO* info : members) {
    const double u = info->curve_t;
    const double v = 1 - u;
    const F4COORD a1 = scaled(tangents.start, 3 * u * v * v);
    const F4COORD a2 = scaled(tangents.end, 3 * u * u * v);
    // What the curve would be with both inner control points lying on the ends. Only the remainder
    // is left for the two tangent lengths to explain.
    const F4COORD ends = scaled(first, v * v * v + 3 * u * v * v) + scaled(last, 3 * u * u * v + u * u * u);
    const F4COORD rest = corner_of(*info) - ends;
    c00 += F4COORD::dot(a1, a1);
    c01 += F4COORD::dot(a1, a2);
    c11 += F4COORD::dot(a2, a2);
    x0 += F4COORD::dot(a1, rest);
    x1 += F4COORD::dot(a2, rest);
  }
  const double determinant = c00 * c11 - c01 * c01;
  double reach1 = 1;
  double reach2 = 1;
  if (std::abs(determinant) >= kNoSolution) {
    const double solved1 = (x0 * c11 - x1 * c01) / determinant;
    const double solved2 = (c00 * x1 - c01 * x0) / determinant;
    // A negative length would turn a control point away from the inside, so unless both are usable
    // each tangent is taken once as it is.
    if (solved1 >= 0 && solved2 >= 0) {
      reach1 = solved1;
      reach2 = solved2;
    }
  }
  piece = {3, {first, first + scaled(tangents.start, reach1), last + scaled(tangents.end, reach2), last}};
  return measure_piece(members, piece);
}

struct Joint {
  int member;
  F4COORD tangent;
};

/// Where the members rise or fall most.
std::optional<Joint> find_joint(Members members) {
  std::optional<Joint> joint;
  double steepest = 0;
  const int first = kWindow + 1;  // the piece's own ends stay out of the windows
  for (int at = first; at + kWindow < static_cast<int>(members.size()); ++at) {
    int left[2] = {};
    int bottom[2] = {};
    double offset[2] = {};
    for (int i = 0; i < kWindow; ++i) {
      for (int side : {0, 1}) {
        // Side 0 takes the three members before the place, side 1 the place itself and the two
        // after it: for 4, members 1 to 3 and 4 to 6.
        const COMPONENT_INFO& info = *members[at - kWindow * (1 - side) + i];
        left[side] += info.box.left;
        bottom[side] += info.box.bottom;
        offset[side] += info.bottom_offset;
      }
    }
    const int here = kWindow * members[at]->box.bottom;
    const int run = left[1] - left[0];
    // The member must lie between the levels of both windows, or it is an outlier rather than part
    // of a slope. With sums of 300 and 306, a bottom of 101 passes as 303, while 104 fails as 312.
    if (run <= 0 || here < std::min(bottom[0], bottom[1]) || here > std::max(bottom[0], bottom[1])) continue;
    const int rise = bottom[1] - bottom[0];
    // The first place is measured from the fit so far.
    const double steepness = std::abs(at == first ? offset[1] - offset[0] : rise) / run;
    if (joint && steepness <= steepest) continue;
    steepest = steepness;
    // Sums of three become a mean step: 180 across and 9 down give a tangent of (60, 3).
    joint = {at, F4COORD(static_cast<float>(run), static_cast<float>(rise)) / static_cast<float>(kWindow)};
  }
  return joint;
}

class PieceChain {
 public:
  explicit PieceChain(double error_limit) : error_limit_(error_limit) {}

  /// Fits the piece, and splits it as long as that makes the fit better. Answers the members' mean distance.
  double fit(Members members, const Tangents& tangents, BASELINE_CURVE& curve, int piece) const {
    spread_parameters(members);
    double error = fit_cubic_piece(members, tangents, curve.pieces[piece]);
    // Not a mere repetition: the first fit gave the members new parameters, and a near miss may
    // come below the limit with them. The second result counts even if it is worse.
    if (error >= error_limit_ && error < 2 * error_limit_) {
      error = fit_cubic_piece(members, tangents, curve.pieces[piece]);
    }
    const bool may_split =
        curve.piece_count < static_cast<int>(curve.pieces.size()) && members.size() >= kFewestToSplit;
    if (error < error_limit_ || !may_split) return error;
    const std::optional<Joint> joint = find_joint(members);
    if (!joint) return error;

    BASELINE_CURVE parts = curve;
    const auto pieces = parts.pieces.begin();
    // Moves the later pieces up by one to free the slot behind this piece. With three pieces and
    // piece 0, slots 1 and 2 go to 2 and 3.
    std::copy_backward(pieces + piece + 1, pieces + parts.piece_count, pieces + parts.piece_count + 1);
    ++parts.piece_count;
    // Both sides include the joint member, so 12 members parted at index 5 make 7 and 6, and the
    // weights below add up to 13.
    const Members right = members.subspan(joint->member);
    const Members left = members.first(joint->member + 1);
    // The right side goes first, while its slot is still piece + 1. Splits on the left then push
    // its finished pieces along.
    const double right_error = fit(right, {joint->tangent, tangents.end}, parts, piece + 1);
    const double left_error = fit(left, {tangents.start, joint->tangent * -1.0f}, parts, piece);
    const double parts_error = (right_error * right.size() + left_error * left.size()) / (right.size() + left.size());
    // The curve keeps its single piece here, though the members now hold the offsets and
    // parameters of the parts.
    if (parts_error >= error) return error;
    curve = parts;
    return parts_error;
  }

 private:
  double error_limit_;
};

}  // namespace

double measure_piece(Members members, const BEZIER_PIECE& piece) {
  double sum = 0;
  for (COMPONENT_INFO* info : members) {
    info->bottom_offset = info->box.bottom - bezier_piece_value(piece, info->box.left, &info->curve_t);
    sum += std::abs(info->bottom_offset);
  }
  return sum / members.size();
}

BASELINE_CURVE fit_bent_baseline(std::span<COMPONENT_INFO* const> members, double slope, double error_limit) {
  BASELINE_CURVE curve;
  curve.piece_count = 1;
  const F4COORD along(1, static_cast<float>(slope));
  // The error is stored after the fit returns, because a split that is kept overwrites the whole
  // curve.
  curve.fit_error = PieceChain(error_limit).fit(members, {along, along * -1.0f}, curve, 0);
  return curve;
}

}  // namespace tevk
