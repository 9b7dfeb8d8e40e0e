#include "host/image/gauss.h"

#include <leptonica/allheaders.h>

#include <memory>
#include <stdexcept>

#include "host/image/leptonica.h"

namespace tevk {
namespace {

struct FreeKernel {
  void operator()(L_KERNEL* kernel) const { kernelDestroy(&kernel); }
};

}  // namespace

CImage Gauss(const CImage& image, int size, double spread) {
  if (image.bits_per_pixel() == 1 || image.IsPalette()) throw std::invalid_argument("only grey and colours blend");
  L_KERNEL* across = nullptr;
  L_KERNEL* down = nullptr;
  makeGaussianKernelSep(size / 2, size / 2, static_cast<float>(spread), 1, &across, &down);
  const std::unique_ptr<L_KERNEL, FreeKernel> owners[] = {std::unique_ptr<L_KERNEL, FreeKernel>(across),
                                                          std::unique_ptr<L_KERNEL, FreeKernel>(down)};
  const PixPointer source = to_pix(image);
  const PixPointer smooth(image.bits_per_pixel() == 8 ? pixConvolveSep(source.get(), across, down, 8, 1)
                                                      : pixConvolveRGBSep(source.get(), across, down));
  if (!smooth) throw std::bad_alloc();
  return to_image(*smooth);
}

}  // namespace tevk
