/*
 * Works out how fine the mask and the colour layers of a page should be, and turns a resolution
 * into a size in pixels. The scan's own resolution bounds the results in several places, since a
 * page that was enlarged holds no more detail than before. The rest comes from host settings: a
 * divisor, a lower and an upper border, and a limit.
 */
#include "engine/colour/layers/layer_sizes.h"

#include <algorithm>
#include <cmath>

#include "host/base/host_settings.h"
#include "host/page/page.h"

namespace tevk {
namespace {

struct LayerSettings {
  int subsampling;
  int least;
  int most;
  int limit;  // what is finer counts as this
};

LayerSettings settings_of(ColourLayer layer) {
  if (layer == ColourLayer::foreground) {
    return {sts_nMRCSubSampleFGLayer, sts_nMRCMinDPIFGLayer, sts_nMRCMaxDPIFGLayer, sts_nMRClimitResForFG};
  }
  return {sts_nMRCSubSampleBGLayer, sts_nMRCMinDPIBGLayer, sts_nMRCMaxDPIBGLayer, sts_nMRClimitResForBG};
}

/// The upper border wins where a caller set both the wrong way round.
double within(double value, int least, int most) { return std::min(std::max(value, double(least)), double(most)); }

}  // namespace

int scanned_resolution(const CPage& page) {
  const CImage* ink = page.GetImage(kBilevelImage);
  const int resolution = ink ? ink->x_resolution() : kDefaultResolution;
  const PageTransform& way = page.GetTransformMatrix();
  // The length of the transformed x axis, which a rotation doesn't change. An ink image of 300 dpi
  // enlarged twice counts as 150.
  const double enlargement = std::hypot(way.xx, way.yx);
  return enlargement > 1 ? std::max(static_cast<int>(std::lround(resolution / enlargement)), 1) : resolution;
}

int selector_resolution(int ink, int scan) {
  const int subsampling = sts_nMRCSubSampleSelLayer;
  // With a divisor of 1 the mask may be twice as fine as the scan: ink of 600 and a scan of 200
  // allow 400, if the limit does.
  const int finest = std::min({ink, subsampling == 1 ? 2 * scan : scan, int{sts_nMRClimitResForSel}});
  const double wanted = finest / std::max(std::abs(double(subsampling)), 1.0);
  // The last bound keeps the mask from being finer than the ink, even where the lower border asks
  // for more.
  return std::min(static_cast<int>(within(wanted, sts_nMRCMinDPISelLayer, sts_nMRCMaxDPISelLayer)), ink);
}

double layer_resolution(ColourLayer layer, int selector, int scan, int reduction) {
  const auto [subsampling, least, most, limit] = settings_of(layer);
  // A scan coarser than the lower border is kept as it is, not enlarged.
  if (scan < least) return scan;
  if (subsampling <= 0) {
    // Takes one step more of reduction if the result would be finer than the scan: 600 / 2 is 300,
    // above a scan of 200, so it becomes 600 / 3.
    const double finer = double(selector) / reduction;
    return within(finer > scan ? double(selector) / (reduction + 1) : finer, least, most);
  }
  const double wanted = double(std::min({selector, scan, limit})) / subsampling;
  // A divisor of 1 bypasses both borders.
  return subsampling == 1 ? wanted : within(wanted, least, most);
}

I2COORD size_at_resolution(const CImage& image, double resolution) {
  const auto scaled = [resolution](int length, int present) {
    return static_cast<int>(std::clamp<double>(length * resolution / present, 1, kMaxImageSide));
  };
  return {scaled(image.x_size(), image.x_resolution()), scaled(image.y_size(), image.y_resolution())};
}

}  // namespace tevk
