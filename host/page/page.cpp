/*
 * Keeps a page's images in step with the geometry that ties them to the scan. Loading computes one
 * transform from the scan to the upright images, and a later turn changes images, rules and
 * transform together, so that points can be mapped both ways. Colours may wait in their own size
 * until they are asked for by index. Each page is listed by its address from construction to
 * destruction, which is how a caller's handle is checked.
 */
#include "host/page/page.h"

#include <algorithm>
#include <cmath>
#include <mutex>
#include <set>
#include <utility>

#include "host/image/ink/dark_cells.h"
#include "host/image/ink/reading_images.h"
#include "host/image/rotate.h"
#include "host/image/scale.h"

namespace tevk {
namespace {

/// The pages that live in the process. Callers hand in plain addresses, which may be old or foreign.
struct LivePages {
  std::mutex mutex;
  std::set<const void*> pages;
};

LivePages& live_pages() {
  static LivePages* all = new LivePages;  // outlives pages that are destroyed at the end of the process
  return *all;
}

/// From a scan to an image that shows all of it, tilted and then scaled.
PageTransform transform_between(I2COORD scan, const Tilt& tilt, I2COORD image) {
  // An empty scan counts as one pixel, which keeps the divisions below from dividing by zero.
  const double width = std::max<int>(scan.x, 1), height = std::max<int>(scan.y, 1);
  if (tilt.angle == 0) return {.xx = image.x / width, .yy = image.y / height};
  const double cosine = std::cos(tilt.angle), sine = std::sin(tilt.angle);
  const double scale = static_cast<double>(image.x) / tilted_size(tilt.size, tilt.angle).x;
  // A step on the scan is first brought to the size before tilting, then to that of the final
  // image. The two axes may differ, as a scan can have been scaled unevenly.
  const double x_scale = scale * tilt.size.x / width, y_scale = scale * tilt.size.y / height;
  PageTransform way{.xx = x_scale * cosine, .xy = -y_scale * sine, .yx = x_scale * sine, .yy = y_scale * cosine};
  way.dx = (image.x - way.xx * width - way.xy * height) / 2;  // one centre lies on the other
  way.dy = (image.y - way.yx * width - way.yy * height) / 2;
  return way;
}

/// The same for an image of the given size that is turned clockwise.
PageTransform turned(PageTransform way, I2COORD size, int quarter_turns) {
  for (int i = 0; i < quarter_turns; ++i) {
    // A clockwise quarter turn takes (x, y) to (size.y - y, x). On an image of 100 by 50, (10, 20)
    // lands on (30, 10), and the next turn starts from 50 by 100.
    way = {.xx = -way.yx, .xy = -way.yy, .yx = way.xx, .yy = way.xy, .dx = size.y - way.dy, .dy = way.dx};
    std::swap(size.x, size.y);
  }
  return way;
}

/// On an image of the given size that is turned clockwise.
BrokenRule turned(BrokenRule rule, I2COORD size, int quarter_turns) {
  for (int i = 0; i < quarter_turns; ++i) {
    const tagRECT box = rule.box;
    // The old bottom becomes the left side: on 100 by 50 pixels, the box 10, 20, 40, 22 becomes
    // 28, 10, 30, 40.
    rule = {{size.y - box.bottom, box.left, size.y - box.top, box.right}, !rule.is_vertical, rule.is_dashed};
    std::swap(size.x, size.y);
  }
  return rule;
}

}  // namespace

CPage::CPage() {
  LivePages& all = live_pages();
  std::scoped_lock lock(all.mutex);
  all.pages.insert(this);
}

// The default constructor runs first, so the copy is listed as a live page too. Engine context and
// colour layers stay null here.
CPage::CPage(const CPage& source) : CPage() {
  static_cast<CZoneContainer&>(*this) = source;
  ForgetRegions();
  for (int i = 0; i < kPageImageCount; ++i) {
    // GetImage brings waiting colours of the source to size and into their slot, so the copy needs
    // no colours_ of its own.
    if (const CImage* image = source.GetImage(i)) Attach(i, std::make_unique<CImage>(*image));
  }
  broken_rules_ = source.broken_rules_;
  lines_ = source.lines_;
  user_lines_ = source.user_lines_;
  frames_ = source.frames_;
  user_frames_ = source.user_frames_;
  letters_ = source.letters_;
  settings_ = source.settings_;
  if (source.pdf_) pdf_ = std::make_unique<PdfPageInfo>(*source.pdf_);
}

CPage::~CPage() {
  {
    // The address leaves the list before anything is torn down, so CheckHandle stops answering
    // with this page. The inner block frees the mutex before the engine's data go.
    LivePages& all = live_pages();
    std::scoped_lock lock(all.mutex);
    all.pages.erase(this);
  }
  // Regions take leave of their zones when they die.
  engine_context_.reset();
}

// The handle is only compared with the listed addresses and not followed, so any value may be
// passed. The lock ends with the call: the answer doesn't keep the page alive.
CPage* CPage::CheckHandle(const void* handle) {
  LivePages& all = live_pages();
  std::scoped_lock lock(all.mutex);
  return all.pages.contains(handle) ? static_cast<CPage*>(const_cast<void*>(handle)) : nullptr;
}

void CPage::load(CImage scan, std::optional<I2COORD> size_in_file) {
  // Has to be taken before the scan is moved away.
  const I2COORD original_size = size_in_file.value_or(I2COORD(scan.x_size(), scan.y_size()));
  auto [ink, colour, direction, is_dotted, tilt] = images_for_reading(std::move(scan));
  turn_dark_cells(ink);
  broken_rules_ = join_broken_rules(ink);
  SetRotation(direction.quarter_turns);
  // A tilt of 0.02 radians is kept as 20.
  SetActSlope(static_cast<int>(std::lround(1000 * std::tan(tilt.angle))));
  I2COORD size(ink.x_size(), ink.y_size());
  // The ink is upright already, but the tilt came before the quarter turns. So the transform is
  // computed for the size before them and then turned: ink of 2000 by 3000 after one turn counts
  // as 3000 by 2000 first.
  if (direction.quarter_turns % 2 != 0) std::swap(size.x, size.y);
  settings_.transform = turned(transform_between(original_size, tilt, size), size, direction.quarter_turns);
  settings_.original_size = original_size;
  settings_.is_straightened_by_caller = false;
  settings_.direction_doubt = direction.doubt;
  settings_.is_dotted = is_dotted;
  SetPreprocFlags(PreprocFlag::BilevelFromColour, !colour.is_empty());
  // Attach also drops waiting colours, so this must come before the new ones are stored.
  Attach(kColourImage, nullptr);
  if (!colour.is_empty()) colours_ = std::make_unique<CImage>(std::move(colour));
  Attach(kOcrImage, std::make_unique<CImage>(ink));
  Attach(kBilevelImage, std::make_unique<CImage>(std::move(ink)));
}

void CPage::settle_direction(int quarter_turns) {
  settings_.direction_doubt = PrintDoubt::none;
  if (quarter_turns == 0 || !images_[kOcrImage]) return;
  // The size before the turn, which both the rules and the transform need; it can't be read once
  // the images are turned.
  const I2COORD size(images_[kOcrImage]->x_size(), images_[kOcrImage]->y_size());
  for (BrokenRule& rule : broken_rules_) rule = turned(rule, size, quarter_turns);
  const auto turn = [quarter_turns](const std::unique_ptr<CImage>& image) {
    if (!image) return;
    CPage* page = image->GetParentPage();
    *image = rotated(*image, quarter_turns);
    // The assignment puts a new image in place of the old one, so its page is set again.
    image->SetParentPage(page);
  };
  turn(colours_);
  for (const std::unique_ptr<CImage>& image : images_) turn(image);
  SetRotation((GetRotation() + quarter_turns) % 4);
  settings_.transform = turned(settings_.transform, size, quarter_turns);
}

// Although const, a call for the colour image can change the page: it scales waiting colours to
// the size of the reading image, which must be there, and moves them into their slot. Later calls
// find them there. The index isn't checked.
CImage* CPage::GetImage(int index) const {
  if (index == kColourImage && colours_) {
    const I2COORD size(images_[kOcrImage]->x_size(), images_[kOcrImage]->y_size());
    const bool fits = colours_->x_size() == size.x && colours_->y_size() == size.y;
    if (!fits) *colours_ = GetImageArea(*colours_, {}, size);
    images_[kColourImage] = std::move(colours_);
    images_[kColourImage]->SetParentPage(const_cast<CPage*>(this));
  }
  return images_[index].get();
}

void CPage::Attach(int index, std::unique_ptr<CImage> image) {
  // Otherwise GetImage would later put the waiting colours over the new image.
  if (index == kColourImage) colours_.reset();
  images_[index] = std::move(image);
  if (images_[index]) images_[index]->SetParentPage(this);
}

std::unique_ptr<CImage> CPage::Detach(int index) {
  // Going through GetImage makes waiting colours part of what is handed out. The image leaves
  // without a page, and its slot stays null.
  if (CImage* image = GetImage(index)) image->SetParentPage(nullptr);
  return std::move(images_[index]);
}

std::optional<int> CPage::GetOCRZoneParentFrameIndex(int zone) const {
  I2BOX box = to_box(OCRZone(zone).bounding_rect());
  std::optional<int> parent;
  for (int i = 0; i < FrameCount(); ++i) {
    I2BOX frame = to_box(frames_[i].rect);
    // A later frame wins only if it lies within the best one so far, so of nested frames the
    // innermost is found in whatever order they stand.
    if (frame.contains(box) && (!parent || to_box(frames_[*parent].rect).contains(frame))) parent = i;
  }
  return parent;
}

void CPage::SetTransformMatrix(const PageTransform& transform, I2COORD original_size) {
  settings_.transform = transform;
  settings_.original_size = original_size;
  settings_.is_straightened_by_caller = true;
}

double CPage::enlargement() const {
  const PageTransform& t = settings_.transform;
  // The root of the area scale, a mean of both directions: 2 across and 8 down give 4. A turn
  // doesn't change it.
  return std::sqrt(std::abs(t.xx * t.yy - t.xy * t.yx));
}

F4COORD CPage::TransOr2Pre(F4COORD point) const {
  const PageTransform& t = settings_.transform;
  return {static_cast<float>(t.xx * point.x + t.xy * point.y + t.dx),
          static_cast<float>(t.yx * point.x + t.yy * point.y + t.dy)};
}

F4COORD CPage::TransPre2Or(F4COORD point) const {
  const PageTransform& t = settings_.transform;
  double scale = t.xx * t.yy - t.xy * t.yx;
  // The inverse of TransOr2Pre: the shift goes first, then the matrix is inverted through its
  // determinant, which must not be zero. With a scale of 2 and a shift of 10, 30 goes back to 10.
  double x = point.x - t.dx, y = point.y - t.dy;
  return {static_cast<float>((t.yy * x - t.xy * y) / scale), static_cast<float>((t.xx * y - t.yx * x) / scale)};
}

tagRECT CPage::box_on_scan(const tagRECT& box) const {
  const auto place = [this](int x, int y) { return TransPre2Or({static_cast<float>(x), static_cast<float>(y)}); };
  // All four corners are needed, since after a tilt or turn any of them may lie outermost.
  const std::array corners{place(box.left, box.top), place(box.right, box.top), place(box.left, box.bottom),
                           place(box.right, box.bottom)};
  const auto [left, right] = std::ranges::minmax(corners, {}, &F4COORD::x);
  const auto [top, bottom] = std::ranges::minmax(corners, {}, &F4COORD::y);
  // Rounded outwards, so that pixels covered in part count: 10.2 to 19.5 becomes 10 to 20.
  const tagRECT covered{static_cast<int>(std::floor(left.x)), static_cast<int>(std::floor(top.y)),
                        static_cast<int>(std::ceil(right.x)), static_cast<int>(std::ceil(bottom.y))};
  const auto [width, height] = settings_.original_size;
  if (width == 0) return covered;  // the images weren't made from a scan
  return {std::clamp<int>(covered.left, 0, width), std::clamp<int>(covered.top, 0, height),
          std::clamp<int>(covered.right, 0, width), std::clamp<int>(covered.bottom, 0, height)};
}

}  // namespace tevk
