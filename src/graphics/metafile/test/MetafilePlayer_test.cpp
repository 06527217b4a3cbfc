#include "graphics/metafile/MetafilePlayer.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "graphics/metafile/DibPicture.h"

namespace qox::Meta {
namespace {

std::vector<uint8_t> Join(std::initializer_list<std::vector<int32_t>> records) {
  std::vector<uint8_t> file;
  for (const std::vector<int32_t>& record : records) {
    const auto* bytes = reinterpret_cast<const uint8_t*>(record.data());
    file.insert(file.end(), bytes, bytes + record.size() * 4);
  }
  return file;
}

// A page of 40 by 40 dots
class Page {
public:
  explicit Page(bool is_white = true)
      : m_surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, 40, 40)), m_page(cairo_create(m_surface.get())) {
    cairo_set_source_rgb(m_page, 1, 1, 1);
    if (is_white) cairo_paint(m_page);
  }
  ~Page() { cairo_destroy(m_page); }

  uint32_t GetColor(int x, int y) const { return GetPixel(x, y) & 0xFFFFFF; }  // 0xRRGGBB
  uint32_t GetPixel(int x, int y) const {                                      // with the opacity in front
    cairo_surface_flush(m_surface.get());
    const uint8_t* row =
        cairo_image_surface_get_data(m_surface.get()) + y * cairo_image_surface_get_stride(m_surface.get());
    return reinterpret_cast<const uint32_t*>(row)[x];
  }
  DeviceContext MakeContext() const { return {m_page, {}, {0.25, 0.25}}; }

private:
  DibPicture m_surface;
  cairo_t* m_page;
};

TEST(MetafilePlayer, EnhancedRecordsDraw) {
  constexpr int32_t kRed = 0x0000FF, kNullPen = INT32_MIN + 8;
  const Page page;
  DeviceContext context = page.MakeContext();
  PlayEnhanced(Join({{17, 12, 8},              // of any scale:
                     {9, 16, 20, -20},         // a window of 20 by 20, upside down,
                     {11, 16, 40, 40},         // fills the page
                     {10, 16, 0, 20},          //
                     {39, 24, 1, 0, kRed, 0},  // a red brush
                     {37, 12, 1},
                     {37, 12, kNullPen},
                     {33, 8},
                     {30, 24, 0, 0, 5, 20},  // the left quarter alone is seen
                     {43, 24, 0, 20, 20, 15},
                     {34, 12, -1},
                     {59, 8},
                     {27, 16, 10, 0},
                     {54, 16, 20, 0},
                     {54, 16, 20, 5},
                     {54, 16, 10, 5},
                     {60, 8},
                     {62, 24, 0, 0, 0, 0}}),
               context);
  EXPECT_EQ(page.GetColor(5, 5), 0xFF0000u) << "a rectangle at the upper left";
  EXPECT_EQ(page.GetColor(15, 5), 0xFFFFFFu) << "beyond the clip";
  EXPECT_EQ(page.GetColor(30, 35), 0xFF0000u) << "a path at the lower right";
  EXPECT_EQ(page.GetColor(5, 35), 0xFFFFFFu);
}

TEST(MetafilePlayer, MasksCutPicturesOut) {
  constexpr int32_t kAnd = 0x008800C6, kXor = 0x00660046;
  const auto make_record = [](int32_t operation) {
    return std::vector<int32_t>{81, 128, 0, 0, 0, 0, 0, 0, 0, 0, 2, 1, 80, 40, 120, 8, 0, operation, 2, 1};
  };
  const std::vector<int32_t> header{40, 2, 1, 24 << 16 | 1, 0, 8, 0, 0, 0, 0};  // two pixels of three bytes
  const std::vector<int32_t> black_white{int32_t(0xFF000000), 0xFFFF}, color_black{0x112233, 0};
  const Page page;
  DeviceContext context = page.MakeContext();
  PlayEnhanced(Join({make_record(kAnd), header, black_white, make_record(kXor), header, color_black}), context);
  EXPECT_EQ(page.GetColor(0, 0), 0x112233u);
  EXPECT_EQ(page.GetColor(1, 0), 0xFFFFFFu);
}

// Tables end with a black picture that is added to all of them.
TEST(MetafilePlayer, BlackAddsNothing) {
  constexpr int32_t kOr = 0x00EE0086;
  const Page page(false);
  DeviceContext context = page.MakeContext();
  PlayEnhanced(Join({{81, 124, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 80, 40, 120, 4, 0, kOr, 40, 40},
                     {40, 1, 1, 24 << 16 | 1, 0, 4, 0, 0, 0, 0},
                     {0}}),
               context);
  EXPECT_EQ(page.GetPixel(5, 5), 0u);
}

// From 0, before the end
bool IsMarked(const Page& page, int from, int end) {
  for (int x = from; x < end; ++x)
    for (int y = 0; y < 40; ++y)
      if (page.GetColor(x, y) != 0xFFFFFF) return true;
  return false;
}

TEST(MetafilePlayer, LettersBehindTabsKeepTheirPlaces) {
  const Page page;
  DeviceContext context = page.MakeContext();
  context.font.height = -30;
  context.Write({0, 0}, U"\tH", std::array{20.0, 20.0});
  EXPECT_FALSE(IsMarked(page, 0, 20));
  EXPECT_TRUE(IsMarked(page, 20, 40));
}

// An emoji left of the page has two units, whose steps count together.
TEST(MetafilePlayer, LettersBehindPairsKeepTheirPlaces) {
  constexpr int32_t kEmoji = int32_t(0xD83Du | 0xDE00u << 16);
  const Page page;
  DeviceContext context = page.MakeContext();
  context.font.height = -30;
  PlayEnhanced(Join({{84, 96, 0, 0, 0, 0, 1, 0, 0, -40, 0, 3, 76, 0, 0, 0, 0, 0, 84, kEmoji, 'H', 20, 40, 20}}),
               context);
  EXPECT_FALSE(IsMarked(page, 0, 20));
  EXPECT_TRUE(IsMarked(page, 20, 40));
}

bool LookSame(const Page& a, const Page& b) {
  for (int x = 0; x < 40; ++x)
    for (int y = 0; y < 40; ++y)
      if (a.GetPixel(x, y) != b.GetPixel(x, y)) return false;
  return true;
}

// Many fonts have the Russian letters, but not those of other languages in the same script.
TEST(MetafilePlayer, LettersDontDependOnEarlierOnes) {
  const auto draw = [](const Page& page, std::u32string earlier) {
    DeviceContext context = page.MakeContext();
    context.font.family = "Times New Roman";
    context.font.height = -30;
    context.Write({100, 0}, std::move(earlier), {});
    context.Write({0, 0}, U"\u049B", {});
  };
  const Page alone, later;
  draw(alone, U"");
  draw(later, U"\u0434");
  EXPECT_TRUE(LookSame(alone, later));
}

TEST(MetafilePlayer, FormulasHaveTheirSigns) {
  const auto draw = [](const Page& page, const char* family, std::u32string text) {
    DeviceContext context = page.MakeContext();
    context.font.family = family;
    context.font.height = -30;
    context.Write({0, 0}, std::move(text), {});
  };
  const Page dots, known_dots, cross, known_cross;
  draw(dots, "MT Extra", U"L");
  draw(known_dots, "MT Extra", U"\u22EF");
  EXPECT_TRUE(LookSame(dots, known_dots));
  draw(cross, "Symbol", U"\u00B4");
  draw(known_cross, "Times New Roman", U"\u00D7");
  EXPECT_TRUE(LookSame(cross, known_cross));
}

TEST(MetafilePlayer, SmallFilesCantFillTheMemoryWithClips) {
  constexpr int32_t kRectangles = 3000, kCopy = 5;
  std::vector<int32_t> region{75, 48 + 16 * kRectangles, 1, kCopy, 32, 1, kRectangles, 0, 0, 0, 0, 0};
  for (int32_t i = 0; i < kRectangles; ++i) region.insert(region.end(), {0, 0, 9, 9});
  const Page page;
  DeviceContext context = page.MakeContext();
  PlayEnhanced(Join({region}), context);
  const auto draw = [&] {
    for (int i = 0; i < 2000; ++i) PlayEnhanced(Join({{43, 24, 0, 0, 9, 9}}), context);
  };
  EXPECT_THROW(draw(), Common::Exception);
}

}  // namespace
}  // namespace qox::Meta
