/*
 * Evaluates a baseline as y over x along Bezier pieces. Before the first piece and after the last,
 * the curve goes on straight along its outermost leg; between them x is handed to one piece, which
 * is searched for a matching parameter. The pieces must be ordered by ascending start x.
 */
#include "engine/model/regions/baseline_curve.h"

#include <algorithm>
#include <cmath>

namespace tevk {
namespace {

/// y at x on the straight line through two control points.
double extended_leg(F4COORD from, F4COORD to, F4COORD joint, double x) {
  // A vertical leg has no slope to follow, so the joint's y holds for every x.
  double rise = to.y - from.y;
  double run = to.x - from.x;
  return run == 0 ? joint.y : joint.y + (x - joint.x) * rise / run;
}

}  // namespace

F4COORD bezier_piece_point(const BEZIER_PIECE& piece, double t) {
  const auto& p = piece.points;
  double s = 1 - t;
  switch (piece.order) {
    case 1:
      return scaled(p[0], s) + scaled(p[1], t);
    case 2:
      return scaled(p[0], s * s) + scaled(p[1], 2 * t * s) + scaled(p[2], t * t);
    case 3:
      return scaled(p[0], s * s * s) + scaled(p[1], 3 * t * s * s) + scaled(p[2], 3 * t * t * s) +
             scaled(p[3], t * t * t);
    default:
      return {};
  }
}

double bezier_piece_value(const BEZIER_PIECE& piece, double x, double* parameter) {
  constexpr int kMostRefinements = 10;
  constexpr double kCloseEnough = 1.0;  // pixels

  const auto& p = piece.points;
  // The first guess takes x as linear in t: from 10 to 30, x = 15 gives t = 0.25. Orders 1 and 2
  // keep it unrefined.
  float run = p[std::min<uint32_t>(piece.order, 3)].x - p[0].x;
  double t = run == 0 ? 0 : (x - p[0].x) / run;
  F4COORD point = bezier_piece_point(piece, t);
  if (piece.order == 3) {
    BEZIER_PIECE slope{2, {(p[1] - p[0]) * 3.0f, (p[2] - p[1]) * 3.0f, (p[3] - p[2]) * 3.0f}};
    BEZIER_PIECE bend{1, {(slope.points[1] - slope.points[0]) * 2.0f, (slope.points[2] - slope.points[1]) * 2.0f}};
    // Newton steps towards the least squared horizontal miss; the clamp keeps t within the piece.
    for (int i = 0; i < kMostRefinements; ++i) {
      F4COORD miss(static_cast<float>(point.x - x), 0);
      F4COORD along = bezier_piece_point(slope, t);
      double denominator = F4COORD::dot(miss, bezier_piece_point(bend, t)) + F4COORD::dot(along, along);
      if (denominator == 0) break;
      t = std::clamp(t - F4COORD::dot(miss, along) / denominator, 0.0, 1.0);
      point = bezier_piece_point(piece, t);
      if (std::abs(point.x - x) <= kCloseEnough) break;
    }
  }
  if (parameter) *parameter = t;
  return point.y;
}

void baseline_curve_set_line(BASELINE_CURVE& curve, double run, double rise, double y0) {
  curve.piece_count = 1;
  BEZIER_PIECE& piece = curve.pieces[0];
  piece.order = 1;
  piece.points[0] = {0, static_cast<float>(y0)};
  piece.points[1] = {static_cast<float>(run), static_cast<float>(y0 + rise)};
}

double baseline_curve_value(const BASELINE_CURVE& curve, double x) {
  // Points 0 and 1 of the first piece are read even when the count is 0.
  const BEZIER_PIECE& first = curve.pieces[0];
  if (curve.piece_count <= 0 || first.points[0].x >= x) {
    return extended_leg(first.points[0], first.points[1], first.points[0], x);
  }
  const BEZIER_PIECE& last = curve.pieces[curve.piece_count - 1];
  // Order 0 has no point before its end to give a direction.
  if (last.order > 0 && x >= last.points[last.order].x) {
    F4COORD end = last.points[last.order];
    return extended_leg(last.points[last.order - 1], end, end, x);
  }
  // Where two pieces meet, the later one answers.
  int piece = 0;
  while (piece + 1 < curve.piece_count && x >= curve.pieces[piece + 1].points[0].x) ++piece;
  return bezier_piece_value(curve.pieces[piece], x, nullptr);
}

}  // namespace tevk
