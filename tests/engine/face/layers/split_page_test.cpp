/*
 * Splits a drawn colour page into masks, foregrounds and a background, and checks that laying them
 * over each other gives the page back. A CPage takes the scan, split() asks GetMrcLayersNew for a
 * list, put_together() paints the list in order and difference() compares the result with the
 * scan. Settings overrides and a few global mrc_ variables choose the way the splitter works. The
 * overrides end with their scope, but the globals don't, so a test that assigns one must assign it
 * again once its split is done. The caller owns the list and releases it through DeleteMrcLayers.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <memory>
#include <optional>

#include "engine/colour/layers/mrc_layers.h"
#include "engine/face/exports.h"
#include "engine/params/colour.h"
#include "host/base/settings.h"
#include "host/image/measures.h"
#include "host/image/scale.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

constexpr uint16_t kAll = layer_request::selector | layer_request::foreground | layer_request::background;
constexpr Colour kPaper = make_colour(250, 240, 200), kInk = make_colour(30, 40, 150);
constexpr Colour kBox = make_colour(20, 90, 40), kLightInk = make_colour(255, 250, 240);

// The text is drawn as a one-bit image first and coloured pixel by pixel afterwards, so edges are
// hard and just four colours occur. Five dark lines are drawn at y 200 to 480 on paper, four light
// ones at 800 to 1010 in the box, which takes rows 700 to 1099 over the full width.
CImage draw_coloured_page() {
  const Face face(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 50);
  CImage text(1500, 1200, 1);
  for (int line = 0; line < 5; ++line)
    face.draw(text, 150, 200 + 70 * line, U"Some words stand at the top of the page");
  for (int line = 0; line < 4; ++line) face.draw(text, 150, 800 + 70 * line, U"and light ones at its dark bottom edge");
  CImage page(text.x_size(), text.y_size(), 24);
  for (int y = 0; y < page.y_size(); ++y) {
    const bool in_box = y >= 700 && y < 1100;
    for (int x = 0; x < page.x_size(); ++x) {
      const Colour colour = text.GetPixel(x, y) ? (in_box ? kLightInk : kInk) : (in_box ? kBox : kPaper);
      for (int channel = 0; channel < 3; ++channel) {
        // The product is taken before the shift, so channel 0 gets the low byte of the colour,
        // channel 1 the next and channel 2 the third.
        page.row(y)[3 * x + channel] = static_cast<uint8_t>(colour >> 8 * channel);
      }
    }
  }
  return page;
}

/// Dark text on tinted paper, and light text in a dark box.
const CImage& coloured_page() {
  // Drawn at the first call and shared afterwards, as drawing is slow work to repeat for nine
  // tests or more. It is const, so a test that has to give an image away makes a copy.
  static const CImage page = draw_coloured_page();
  return page;
}

// Releases a list through the exported call and checks its result, so tests that hold Layers test
// the release as well. A unique_ptr doesn't call its deleter for null, so nothing is released
// after a split that made no list.
struct DeleteLayers {
  void operator()(MRC_LAYER_LIST* layers) const { EXPECT_EQ(DeleteMrcLayers(layers), 0); }
};
using Layers = std::unique_ptr<MRC_LAYER_LIST, DeleteLayers>;

// The check is an EXPECT because the fatal assertions of gtest compile only in functions that
// return void. Without an area the layers are compared with the whole scan, with one they are
// compared with that part of it.
Layers split(CPage& page, uint16_t request, const tagRECT* area = nullptr) {
  MRC_LAYER_LIST* layers = nullptr;
  EXPECT_EQ(GetMrcLayersNew(&page, request, area, &layers), 0);
  return Layers(layers);
}

/// Lays the layers over each other.
CImage put_together(const MRC_LAYER_LIST& layers) {
  // The first layer gives the size of the result, so it has to span the whole area that was asked
  // for. For the part {100, 100, 1400, 650} this must come to 1300 by 550, or the comparison with
  // the cut-out would pair the wrong pixels.
  const I2COORD size(static_cast<int>(layers.layers[0].right), static_cast<int>(layers.layers[0].bottom));
  CImage page(size.x, size.y, 24);
  for (int i = 0; i < layers.count; ++i) {
    // The full size is asked for because a layer may hold a smaller image: the background is
    // expected to have at most a third of the scan's width. The mask is brought to the same size,
    // so one x and y serve both.
    const CImage paint = GetImageArea(*layers.layers[i].image, {}, size);
    std::optional<CImage> mask;
    if (layers.layers[i].mask) mask = GetImageArea(*layers.layers[i].mask, {}, size);
    for (int y = 0; y < size.y; ++y) {
      for (int x = 0; x < size.x; ++x) {
        // A layer without a mask paints everywhere, one with a mask only where a bit is set. Later
        // layers paint over earlier ones, so the background has to come first in the list.
        if (!mask || mask->GetPixel(x, y)) std::copy_n(paint.row(y) + 3 * x, 3, page.row(y) + 3 * x);
      }
    }
  }
  return page;
}

/// The share of pixels that look otherwise, in percent.
double difference(const CImage& a, const CImage& b) {
  // A step of exactly 40 doesn't count yet: 30 against 70 is the same, 30 against 71 is different.
  // Bytes are counted, so the channels of a 24-bit pixel count one by one; on the scan of 1500 by
  // 1200 one percent is 54,000 of 5,400,000 bytes. The loop runs over the first image and reads
  // the second at the same index, so both must have the same size and depth.
  constexpr int kVisible = 40;
  int different = 0;
  for (std::size_t i = 0; i < a.data().size(); ++i) different += std::abs(a.data()[i] - b.data()[i]) > kVisible;
  return 100.0 * different / static_cast<double>(a.data().size());
}

TEST(SplitPage, LayersMakeThePageAgain) {
  const CImage& scan = coloured_page();
  const tagRECT part{100, 100, 1400, 650};
  // The splitter has to manage with zones that were located before and also without them, so both
  // ways must pass the same checks.
  for (const bool is_located : {true, false}) {
    CPage page;
    page.load(scan);
    if (is_located) {
      ASSERT_EQ(LocateVornaZones(&page, kAutomaticDescriptor, 0, nullptr, nullptr), 0);
    }
    // Kept to show at the end that splitting neither adds zones to the page nor takes them away.
    const int zones = page.OCRZoneCount();
    const Layers all = split(page, kAll);
    ASSERT_EQ(all->count, 2);
    const MRC_LAYER &background = all->layers[0], &foreground = all->layers[1];
    EXPECT_EQ(background.mask, nullptr);
    EXPECT_EQ(background.masked, 0U);
    EXPECT_EQ(foreground.masked, 1U);
    EXPECT_EQ(foreground.mask->bits_per_pixel(), 1);
    // The inks differ over the page, so no single colour is given and the foreground's image
    // carries them.
    EXPECT_EQ(foreground.colour, kUndefinedColour);
    EXPECT_LE(background.image->x_size(), scan.x_size() / 3);
    EXPECT_LT(difference(put_together(*all), scan), 1);

    const Layers some = split(page, kAll, &part);
    ASSERT_EQ(some->count, 2);
    EXPECT_LT(difference(put_together(*some), GetImageArea(scan, part)), 1);
    EXPECT_EQ(page.OCRZoneCount(), zones) << "the page stays as it is";
  }
}

// The inverse table zone reaches from y 150 to 1049 and so holds the dark lines on paper as well
// as the light ones in the box. The flag mustn't lead the splitter to take the dark ground for
// ink.
TEST(SplitPage, LightHeadingsOfTablesAreText) {
  const CImage& scan = coloured_page();
  CPage page;
  page.load(scan);
  CZone table;
  table.type = WT_TABLE;
  table.Zflags = ZoneFlag::Inverse;
  table.SetRect({100, 150, 1400, 1050});
  page.InsertOCRZone(0, table);
  const Layers layers = split(page, kAll);
  ASSERT_EQ(layers->count, 2);
  EXPECT_LT(difference(put_together(*layers), scan), 1);
  const std::array<uint32_t, 256> mask = ImageHistogram(*layers->layers[1].mask);
  // Entry 1 of the histogram counts the set bits and entry 0 the clear ones. Letters cover little
  // of their lines, while the ground of the box would fill a large part of its rows.
  EXPECT_LT(mask[1], mask[0] / 10) << "the ground isn't";
}

TEST(SplitPage, TextIsFoundWithoutZonesWhereSettingsAskForIt) {
  const CImage& scan = coloured_page();
  CPage page;
  page.load(scan);
  // Splits anew at each call, so the count follows the settings in force at that moment. A list
  // with fewer than two layers has no mask to look at and counts as 0.
  const auto mask_pixels = [&page] {
    const Layers layers = split(page, kAll);
    return layers->count < 2 ? 0 : ImageHistogram(*layers->layers[1].mask)[1];
  };
  // The count made under the plain settings is the measure for both of the other ways to find
  // text.
  const uint32_t from_zones = mask_pixels();
  {
    const SettingsOverride objects({{"sts_bMRCEnableNewSelectorCreate", "1"}});
    // A SettingsOverride doesn't reach this global, so it is assigned again by hand after the
    // count. The block around it ends the override before the setting for letters comes.
    mrc_selector_new_THR = 1;
    EXPECT_NEAR(mask_pixels(), from_zones, from_zones / 50);
    mrc_selector_new_THR = 3;
  }
  // The only letter has a box as wide as a line, from y 155 to 215, round the line drawn at 200.
  // When the mask is made from letters, it should therefore hold about one ninth of the ink, and a
  // thirtieth of the whole is allowed either way.
  LETTER line;  // of the nine on the page
  line.code = u'x';
  line.set_box({150, 155, 1400, 215});
  page.GetLetters().AddLetter(line);
  const SettingsOverride letters({{"sts_bMRCEnableSelectorfromLetter", "1"}});
  EXPECT_NEAR(mask_pixels(), from_zones / 9, from_zones / 30);
}

TEST(SplitPage, LayersMayBeThePageReduced) {
  const CImage& scan = coloured_page();
  CPage page;
  page.load(scan);
  // Stays in force for both splits, so they differ only in the settings and thresholds that
  // follow.
  const SettingsOverride ink_stays_sharp({{"sts_bMRCEnableUseBGDilatation", "3"}});
  const Layers measured = split(page, kAll);
  const SettingsOverride plain({{"sts_bMRCEnableNewFGCreate", "1"}, {"sts_bMRCEnableNewBGCreate", "1"}});
  mrc_fg_new_THR = mrc_bg_new_THR = 1;
  const Layers reduced = split(page, kAll);
  mrc_fg_new_THR = 4;
  mrc_bg_new_THR = 3;
  ASSERT_EQ(reduced->count, 2);
  // Ten percent is allowed here instead of one, as a page that is merely reduced mixes ink and
  // paper along the edges.
  EXPECT_LT(difference(put_together(*reduced), scan), 10);
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(reduced->layers[i].image->x_size(), measured->layers[i].image->x_size());
    // Shows that the settings had an effect at all: were both images made the same way, the
    // difference would be 0. The widths are compared first because difference() needs images of
    // one size.
    EXPECT_GT(difference(*reduced->layers[i].image, *measured->layers[i].image), 1);
  }
}

TEST(SplitPage, APageOfColoursAloneGetsItsInkWhereASettingAsksForIt) {
  CPage page;
  // Only the colour image is attached, where other tests load the scan. Without a bilevel image
  // there is no ink to go by, hence kErrNoImage until the setting lets the splitter make it from
  // the colours. Attach takes the image over, so it gets a copy.
  page.Attach(kColourImage, std::make_unique<CImage>(coloured_page()));
  MRC_LAYER_LIST* none = nullptr;
  EXPECT_EQ(GetMrcLayersNew(&page, kAll, nullptr, &none), kErrNoImage);
  const SettingsOverride fast({{"sts_bMRCEnableSelectorFastBin", "1"}});
  const Layers layers = split(page, kAll);
  ASSERT_EQ(layers->count, 2);
  EXPECT_LT(difference(put_together(*layers), coloured_page()), 2) << "smoothing moves edges by half a pixel";
}

TEST(SplitPage, TextMayBecomeLayersOfOneColour) {
  const SettingsOverride several({{"sts_bMRCEnableMultiSelectorLayer", "1"}});
  CPage page;
  page.load(coloured_page());
  const Layers layers = split(page, kAll);
  ASSERT_EQ(layers->count, 3);
  // The largest step in one of the three channels. For (30, 40, 150) and (34, 40, 141) the steps
  // are 4, 0 and 9, so the result is 9 and would still pass.
  const auto distance = [](Colour a, Colour b) {
    int farthest = 0;
    for (int shift = 0; shift < 24; shift += 8) {
      farthest = std::max(farthest, std::abs(static_cast<int>(a >> shift & 255) - static_cast<int>(b >> shift & 255)));
    }
    return farthest;
  };
  const MRC_LAYER &dark = layers->layers[1], &light = layers->layers[2];
  EXPECT_LT(distance(dark.colour, kInk), 10);
  EXPECT_LT(distance(light.colour, kLightInk), 10);
  // A layer of one colour has no image, which is why put_together(), which reads the image of
  // every layer, isn't used here.
  EXPECT_EQ(dark.image, nullptr);
  // The text starts at x 150, the last dark line is drawn at y 480 and the first light one at 800,
  // so the limits leave room for letters but not for a layer that holds both groups.
  EXPECT_NEAR(dark.left, 150, 5);
  EXPECT_LT(dark.bottom, 520);
  EXPECT_GT(light.top, 740);
  const std::array<uint32_t, 256> mask = ImageHistogram(*light.mask);
  EXPECT_LT(mask[1], mask[0]);
}

TEST(SplitPage, SeveralMasksMayShareOneForeground) {
  const SettingsOverride several({{"sts_bMRCEnableMultiSelectorLayer", "1"}});
  CPage page;
  page.load(coloured_page());
  for (const int mode : {0, 2}) {
    mrc_fg_new_layer = mode;
    const Layers layers = split(page, kAll);
    // Assigned again before the assertion, because ASSERT_EQ leaves the test when it fails and
    // later tests would then run with the wrong mode.
    mrc_fg_new_layer = 1;
    ASSERT_EQ(layers->count, 2) << mode;
    EXPECT_LT(difference(put_together(*layers), coloured_page()), 1) << mode;
  }
}

TEST(SplitPage, RulesAreWholeWhereTheyCross) {
  CImage form(1200, 900, 24);
  std::ranges::fill(form.data(), 255);
  const auto draw = [&form](const tagRECT& rule) {
    for (int y = rule.top; y < rule.bottom; ++y) std::fill_n(form.row(y) + 3 * rule.left, 3 * rule.width(), 40);
  };
  // The level rules lie at y 100, 350 and 600, the upright ones at x 100, 550 and 1000, and all
  // are 4 pixels thick. They cross in the middle at x 550 to 553 and y 350 to 353.
  for (int i = 0; i < 3; ++i) {
    draw({100, 100 + 250 * i, 1004, 104 + 250 * i});
    draw({100 + 450 * i, 100, 104 + 450 * i, 604});
  }
  CPage page;
  page.load(form);
  for (const char* several : {"0", "1"}) {
    const SettingsOverride setting({{"sts_bMRCEnableMultiSelectorLayer", several}});
    const Layers layers = split(page, kAll);
    ASSERT_EQ(layers->count, 2);
    const MRC_LAYER& rules = layers->layers[1];
    // The mask begins at the corner of its layer, so page coordinates have to be moved by left and
    // top. The three points are the middle crossing, a place on the upright rule alone and the
    // white inside of a cell.
    const int left = static_cast<int>(rules.left), top = static_cast<int>(rules.top);
    EXPECT_EQ(rules.mask->GetPixel(552 - left, 352 - top), 1U) << several;
    EXPECT_EQ(rules.mask->GetPixel(552 - left, 300 - top), 1U) << several;
    EXPECT_EQ(rules.mask->GetPixel(500 - left, 300 - top), 0U) << several;
  }
}

TEST(SplitPage, MakesOnlyWhatIsAskedFor) {
  CPage page;
  page.load(coloured_page());
  const Layers no_foreground = split(page, layer_request::selector | layer_request::background);
  // A selector without a foreground gives no layer of its own, so the list holds the background
  // only, and a selector alone gives a list that is there but empty.
  ASSERT_EQ(no_foreground->count, 1);
  EXPECT_NE(no_foreground->layers[0].image, nullptr);
  EXPECT_EQ(split(page, layer_request::selector)->count, 0);
  const Layers no_background = split(page, layer_request::selector | layer_request::foreground);
  ASSERT_EQ(no_background->count, 2);
  // The background keeps its place as an entry without an image, so the foreground is still found
  // at index 1.
  EXPECT_EQ(no_background->layers[0].image, nullptr);
  EXPECT_EQ(no_background->layers[0].colour, 0U);
  EXPECT_NE(no_background->layers[1].mask, nullptr);
}

TEST(SplitPage, OddPagesGetOneLayerOrAClearError) {
  const struct {
    const char* what;
    CImage scan;
    RECERR result;
  } cases[] = {{"one pixel", CImage(1, 1, 24), 0},
               {"one row", CImage(500, 1, 24), 0},
               {"nothing on it", GetImageArea(coloured_page(), tagRECT{0, 0, 1500, 100}), 0},
               {"black and white", CImage(500, 500, 1), kErrOneBitColourImage}};
  for (const auto& [what, scan, result] : cases) {
    CPage page;
    page.load(scan);
    MRC_LAYER_LIST* made = nullptr;
    EXPECT_EQ(GetMrcLayersNew(&page, kAll, nullptr, &made), result) << what;
    // Takes over whatever came back, also in the case that fails, so that a list is released
    // whichever result the call gave.
    const Layers layers(made);
    if (result == 0) {
      EXPECT_EQ(layers->count, 1) << what;
    }
  }
  CPage page;
  page.load(coloured_page());
  // One pixel beyond the page, which is 1500 wide. An area that doesn't fit is refused, not cut to
  // size, and the caller's pointer stays null.
  const tagRECT beyond{1000, 0, 1501, 100};
  MRC_LAYER_LIST* layers = nullptr;
  EXPECT_NE(GetMrcLayersNew(&page, kAll, &beyond, &layers), 0);
  EXPECT_EQ(layers, nullptr);
}

TEST(SplitPage, NoPageIsHandedOutAsFiles) {
  CPage page;
  MRC_MEM_LAYER_LIST* files = nullptr;
  EXPECT_EQ(GetMrcMemLayers(&page, &files), kErrEngine);
  // Whatever object the first refused call leaves on the page has to be kept by the second.
  // DeleteMrcInfo must also take it off the page, or the page would go on pointing to a deleted
  // object.
  MrcClass* asked = page.GetMrcObject();
  EXPECT_EQ(GetMrcMemLayers(&page, &files), kErrEngine);
  EXPECT_EQ(page.GetMrcObject(), asked);
  EXPECT_EQ(DeleteMrcInfo(asked), 0);
  EXPECT_EQ(page.GetMrcObject(), nullptr);
  EXPECT_EQ(DeleteMrcInfo(nullptr), 0);
  EXPECT_EQ(DeleteMrcMemLayers(nullptr), 0);
}

}  // namespace
}  // namespace tevk
