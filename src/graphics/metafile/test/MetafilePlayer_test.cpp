/*
 * Plays small handwritten metafiles and checks what reaches the page. Join turns lists of 32-bit
 * words into the bytes of a file, Drawing plays them through a DeviceContext, and Page stores the
 * paths, pictures and text it is given, each path with the clip of that moment. Colors are then
 * worked out on demand by testing whether a point lies inside the stored areas and their clips, so
 * nothing is rendered. The last test does the same for the old format, which is built from 16-bit
 * words.
 */
#include "graphics/metafile/MetafilePlayer.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "io/streams/ReadAllBytes.h"

namespace qox::Meta {
namespace {

// Colors have red in the lowest byte. Handles with the highest bit set name stock objects, unlike
// small ones such as 1, which a record in the same file has created.
constexpr int32_t kRed = 0x0000FF, kNullPen = INT32_MIN + 8, kBlackBrush = INT32_MIN + 4;

// The pieces are put together without padding, so one record may be spread over several lists. In
// each record the first word is its type and the second its size in bytes, which has to match by
// hand: {17, 12, 8} is three words, thus 12.
std::vector<uint8_t> Join(std::initializer_list<std::vector<int32_t>> records) {
  std::vector<uint8_t> file;
  for (const std::vector<int32_t>& record : records) {
    const auto* bytes = reinterpret_cast<const uint8_t*>(record.data());
    file.insert(file.end(), bytes, bytes + record.size() * 4);
  }
  return file;
}

// Follows a ray from the point to the right and counts the edges it meets. Of two nested squares
// drawn in the same direction, a point in the inner one has two crossings and two windings: it is
// inside if `fills_all`, else outside. Every item but a move or a close counts as a straight edge
// to its point.
bool IsInside(const PathStorage& path, bool fills_all, Point at) {
  int windings = 0, crossings = 0;
  Point first, last;
  const auto cross = [&](Point next) {
    // One end of an edge counts as above and the other as below only if they differ by this
    // half-open test. So a corner shared by two edges isn't counted twice, and level edges are
    // left out, which also keeps the division below from dividing by zero.
    if ((last.y <= at.y) == (next.y <= at.y)) return;
    if (last.x + (at.y - last.y) / (next.y - last.y) * (next.x - last.x) < at.x) return;
    ++crossings, windings += last.y < next.y ? 1 : -1;
  };
  for (const PathStorage::Item& item : path.Items()) {
    const Point next = item.command == VertexCommand::close_poly ? first : Point{item.x, item.y};
    // An open figure is closed when the next one begins. This must use the old `first`, so it is
    // replaced only afterwards.
    if (item.command == VertexCommand::move_to) cross(first), first = next;
    if (item.command != VertexCommand::move_to) cross(next);
    last = next;
  }
  // The last figure has no move behind it that would close it. If it is closed already, this edge
  // has no length and counts nothing.
  cross(first);
  return fills_all ? windings != 0 : crossings % 2 != 0;
}

struct DrawnPicture {
  std::vector<uint8_t> samples;
  Mix mix;
  double opacity;
};

// Knows what colour each place has. Places count from the upper left corner here.
class Page final : public iDrawingPage {
public:
  void SetClip(const ClipChain& inmost) override { m_clip = inmost; }
  void DrawPath(const PathStorage& path, const PathFill* fill, const PathLine* line) override {
    // The clip is stored with the area, since later records may change m_clip before a test asks
    // for a color.
    if (fill) areas.push_back({path, *fill, m_clip});
    if (line) lines.push_back(*line);
  }
  // Keeps the latest text only; each call replaces the letters, matrix and clip of the one before.
  void Write(const TextLook& look, std::span<const Letter> written, const Matrix2D& matrix) override {
    face = look.face;
    letters.assign(written.begin(), written.end());
    text_matrix = matrix;
    text_clip = m_clip;
  }
  void DrawPicture(const Picture& picture, const Matrix2D&, Mix mix, double opacity) override {
    pictures.push_back({Filters::ReadAll(*picture->GetDecodedData()), mix, opacity});
  }
  bool ShowDocument(std::span<const uint8_t>) override { return false; }

  // Walks from the inmost part outwards; a point has to be inside every part. An empty chain hides
  // nothing.
  static bool IsSeen(const ClipChain& clip, Point at) {
    for (const ClipPart* part = clip.get(); part; part = part->around.get())
      if (part->hides_all || !IsInside(part->path, part->fills_all, at)) return false;
    return true;
  }
  // The last area that covers the point wins, as if all were opaque. Lines, pictures and the cells
  // of hatches don't count.
  uint32_t GetColor(double x, double y) const {
    uint32_t color = kWhite;
    for (const Area& area : areas)
      if (IsInside(area.path, area.fill.fills_all, {x, y}) && IsSeen(area.clip, {x, y})) color = area.fill.paint.color;
    return color;
  }
  // The horizontal place on the page, which holds for text that isn't turned. A missing letter
  // throws.
  double GetPlace(size_t letter) const { return text_matrix.m_h + text_matrix.m_a * letters.at(letter).place; }

  struct Area {
    PathStorage path;
    PathFill fill;
    ClipChain clip;
  };
  std::vector<Area> areas;
  std::vector<PathLine> lines;
  std::vector<DrawnPicture> pictures;
  std::shared_ptr<FT::FreeTypeFace> face;
  std::vector<Letter> letters;
  Matrix2D text_matrix;
  ClipChain text_clip;

private:
  ClipChain m_clip;
};

// The page stands before the context, which is built with it. Brushes, clips and other state stay
// in the context from one Play to the next, so tests that need a fresh start make another Drawing.
struct Drawing {
  Page page;
  DeviceContext context{page, *FT::GetFontLibrary(), {}, {0.25, 0.25}};

  void Play(std::initializer_list<std::vector<int32_t>> records) { PlayEnhanced(Join(records), context); }
};

TEST(MetafilePlayer, EnhancedRecordsDraw) {
  Drawing drawing;
  // The window begins at (0, 20) and each unit is two on the page, so x becomes 2x and y becomes
  // 2(20 - y). The rectangle from (0, 20) to (20, 15) thus covers (0, 0) to (40, 10), and the clip
  // cuts it at x = 10.
  drawing.Play({{17, 12, 8},              // of any scale:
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
                {15, 20, 0, 1, 0xFF00},  // a pixel doesn't touch the path
                {62, 24, 0, 0, 0, 0}});
  const Page& page = drawing.page;
  EXPECT_EQ(page.GetColor(5, 5), 0x0000FFu) << "a rectangle at the upper left";
  EXPECT_EQ(page.GetColor(15, 5), kWhite) << "beyond the clip";
  // The path covers x from 20 to 40 and y from 30 to 40. It is seen only because the narrow clip
  // was undone before it was drawn.
  EXPECT_EQ(page.GetColor(30, 35), 0x0000FFu) << "a path at the lower right";
  EXPECT_EQ(page.GetColor(1, 37), 0x00FF00u) << "a pixel";
  EXPECT_EQ(page.GetColor(5, 35), kWhite);
}

// The old clip spans x from 0 to 20 and the new region 10 to 30, while the black rectangle reaches
// 40. So 5 is in the old one alone, 15 in both, 25 in the new one alone and 35 in neither.
TEST(MetafilePlayer, ClipsCombine) {
  const struct {
    int32_t mode;
    bool is_old_seen, is_common_seen, is_new_seen, is_rest_seen;
  } cases[] = {{1, false, true, false, false},
               {2, true, true, true, false},
               {3, true, false, true, false},
               {4, true, false, false, false},
               {5, false, true, true, false}};
  for (const auto& known : cases) {
    Drawing drawing;
    drawing.Play({{30, 24, 0, 0, 20, 10},  // a clip, then a region
                  {75, 64, 48, known.mode, 32, 1, 1, 16, 0, 0, 0, 0, 10, 0, 30, 10},
                  {37, 12, kBlackBrush},
                  {43, 24, 0, 0, 40, 40}});
    const auto is_seen = [&](double x) { return drawing.page.GetColor(x, 5) == kBlack; };
    EXPECT_EQ(is_seen(5), known.is_old_seen) << known.mode;
    EXPECT_EQ(is_seen(15), known.is_common_seen) << known.mode;
    EXPECT_EQ(is_seen(25), known.is_new_seen) << known.mode;
    EXPECT_EQ(is_seen(35), known.is_rest_seen) << known.mode;
  }
}

// The first clip becomes a fixed limit of 0 to 20. The second, 0 to 5, is moved by 10 and shows x
// from 10 to 15, so 12 is black and 2 is not.
TEST(MetafilePlayer, MovedAndFixedClipsStay) {
  Drawing drawing;
  drawing.Play({{30, 24, 0, 0, 20, 20},
                {28, 8},  // no reset makes it wider
                {30, 24, 0, 0, 5, 20},
                {26, 16, 10, 0},
                {37, 12, kBlackBrush},
                {43, 24, 0, 0, 40, 40}});
  EXPECT_EQ(drawing.page.GetColor(12, 5), kBlack);
  EXPECT_EQ(drawing.page.GetColor(2, 5), kWhite);
  // Dropping the clip by an empty region in mode 5 uncovers 2, but 25 stays hidden behind the
  // fixed limit.
  drawing.Play({{75, 16, 0, 5}, {43, 24, 0, 0, 40, 40}});
  EXPECT_EQ(drawing.page.GetColor(2, 5), kBlack);
  EXPECT_EQ(drawing.page.GetColor(25, 5), kWhite);
}

// Only the first 80 bytes of the record. Its size of 128 is right only if a header of 40 bytes, at
// offset 80, and 8 bytes of samples, at 120, are joined behind it.
std::vector<int32_t> MakeBitmapRecord(int32_t operation) {
  return {81, 128, 0, 0, 0, 0, 0, 0, 0, 0, 2, 1, 80, 40, 120, 8, 0, operation, 2, 1};
}
// A row of two pixels takes 6 bytes and is filled up to 8, as rows end on a multiple of four.
const std::vector<int32_t> kTwoPixels{40, 2, 1, 24 << 16 | 1, 0, 8, 0, 0, 0, 0};  // of three bytes
// In the order of bytes, the first is 00 00 00, FF FF FF and two bytes of padding: a black pixel,
// then a white one. The second is 33 22 11 and then black.
const std::vector<int32_t> kBlackWhite{int32_t(0xFF000000), 0xFFFF}, kColorBlack{0x112233, 0};

// The mask makes black what the picture then shows. Tables end with a black picture that is added to all of them.
TEST(MetafilePlayer, BlackAddsNothing) {
  constexpr int32_t kAnd = 0x008800C6, kXor = 0x00660046, kOr = 0x00EE0086;
  for (const int32_t operation : {kXor, kOr}) {
    Drawing drawing;
    drawing.Play(
        {MakeBitmapRecord(kAnd), kTwoPixels, kBlackWhite, MakeBitmapRecord(operation), kTwoPixels, kColorBlack});
    const std::vector<DrawnPicture>& pictures = drawing.page.pictures;
    ASSERT_EQ(pictures.size(), 2u);
    EXPECT_EQ(pictures[0].mix, Mix::darken);
    EXPECT_EQ(pictures[1].mix, Mix::copy);
    // Two pixels of four samples each, the fourth being the opacity. The first pixel's strongest
    // component is 0x33, the second has none.
    ASSERT_EQ(pictures[1].samples.size(), 8u);
    EXPECT_EQ(pictures[1].samples[3], 0x33) << "as strong as it is light";
    EXPECT_EQ(pictures[1].samples[7], 0) << "black is transparent";
  }
}

// A rectangle that is inverted twice with a red brush is red where it was made black in between.
TEST(MetafilePlayer, BlackShowsWhatIsInvertedTwice) {
  constexpr int32_t kInvertByBrush = 0x005A0049;
  std::vector<int32_t> invert{76, 100, 0, 0, 0, 0, 0, 0, 40, 40, kInvertByBrush};
  // Fills the record with zeros up to 25 words, the 100 bytes it declares. Both uses have to be
  // equal in each byte, or FindTwin wouldn't match them.
  invert.resize(25);
  Drawing drawing;
  drawing.Play({{39, 24, 1, 0, kRed, 0},
                {37, 12, 1},
                invert,
                {37, 12, kBlackBrush},
                {43, 24, 10, 10, 20, 20},
                {37, 12, 1},
                invert,
                {37, 12, kBlackBrush},
                {43, 24, 30, 30, 40, 40}});
  EXPECT_EQ(drawing.page.GetColor(15, 15), 0x0000FFu);
  EXPECT_EQ(drawing.page.GetColor(5, 5), kWhite);
  EXPECT_EQ(drawing.page.GetColor(35, 35), kBlack) << "behind it, all is as before";
}

// A pixel of one bit, whose colours are the second and the first one of the palette
TEST(MetafilePlayer, BitmapsTakeColorsFromThePalette) {
  Drawing drawing;
  // The header has 44 bytes because two 16-bit palette indices, 1 and 0, follow its usual 40. The
  // pixel's bit is 0, so it takes index 1, which is 0x112233 with red lowest: 33, 22, 11. The
  // palette stands in the last record, behind the picture that needs it.
  drawing.Play({{81, 128, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 80, 44, 124, 4, 1, 0x00CC0020, 1, 1},
                {40, 1, 1, 1 << 16 | 1, 0, 4, 0, 0, 0, 0, 1},
                {0},
                {14, 28, 2, 16, 0x010203, 0x112233, 28}});
  ASSERT_EQ(drawing.page.pictures.size(), 1u);
  EXPECT_EQ(drawing.page.pictures[0].samples, (std::vector<uint8_t>{0x33, 0x22, 0x11}));
}

TEST(MetafilePlayer, HatchesShowThePaperBetweenTheirLines) {
  for (const bool is_opaque : {false, true}) {
    Drawing drawing;
    drawing.Play(
        {{18, 12, is_opaque ? 2 : 1}, {39, 24, 1, 2, kRed, 4}, {37, 12, 1}, {37, 12, kNullPen}, {43, 24, 0, 0, 9, 9}});
    const std::vector<Page::Area>& areas = drawing.page.areas;
    // With an opaque background the paper is an area of its own and comes first, so the hatch is
    // the last area either way.
    ASSERT_EQ(areas.size(), is_opaque ? 2u : 1u);
    EXPECT_TRUE(areas.back().fill.paint.cell);
    EXPECT_EQ(areas.back().fill.paint.color, 0x0000FFu);
  }
}

TEST(MetafilePlayer, PensHaveTheirOwnDashes) {
  constexpr int32_t kOwnDashes = 0x10007;
  Drawing drawing;
  // The record ends with the number of dashes, 2, and their lengths, 5 and 3.
  drawing.Play({{95, 60, 1, 0, 0, 0, 0, kOwnDashes, 2, 0, 0, 0, 2, 5, 3}, {37, 12, 1}, {54, 16, 40, 0}});
  ASSERT_EQ(drawing.page.lines.size(), 1u);
  EXPECT_EQ(drawing.page.lines[0].dashes, (std::vector<double>{5, 3}));
}

TEST(MetafilePlayer, LettersBehindTabsAndPairsKeepTheirPlaces) {
  constexpr int32_t kEmoji = int32_t(0xD83Du | 0xDE00u << 16);  // two units, whose steps count together
  Drawing drawing;
  drawing.context.font.height = -30;
  // The tab stays a letter of its own, so H has index 1 and begins after the tab's step of 20.
  drawing.context.Write({0, 0}, U"\tH", std::array{20.0, 20.0});
  EXPECT_EQ(drawing.page.GetPlace(1), 20);
  // The text begins at x = -40. The pair is one letter with the steps 20 and 40, so H has index 1
  // again and stands at -40 + 60 = 20.
  drawing.Play({{84, 96, 0, 0, 0, 0, 1, 0, 0, -40, 0, 3, 76, 4, 0, 0, 9, 40, 84, kEmoji, 'H', 20, 40, 20}});
  EXPECT_EQ(drawing.page.GetPlace(1), 20);
  EXPECT_TRUE(Page::IsSeen(drawing.page.text_clip, {5, 5})) << "cut at its rectangle";
  EXPECT_FALSE(Page::IsSeen(drawing.page.text_clip, {10, 5}));
}

// Many fonts have the Russian letters, but not those of other languages in the same script.
TEST(MetafilePlayer, LettersDontDependOnEarlierOnes) {
  Drawing alone, later;
  later.context.font.family = alone.context.font.family = "Times New Roman";
  later.context.Write({100, 0}, U"\u0434", {});
  for (Drawing* drawing : {&alone, &later}) drawing->context.Write({0, 0}, U"\u049B", {});
  // Compares pointers: both have to end up with the very same face, though `later` had to find one
  // for another letter first.
  EXPECT_EQ(alone.page.face, later.page.face);
}

TEST(MetafilePlayer, FormulasHaveTheirSigns) {
  // The font's family decides what a character means, so the same code may become another sign on
  // the page.
  const auto get_letter = [](const char* family, std::u32string text) {
    Drawing drawing;
    drawing.context.font.family = family;
    drawing.context.Write({0, 0}, std::move(text), {});
    return drawing.page.letters.at(0).character;
  };
  EXPECT_EQ(get_letter("MT Extra", U"L"), U'\u22EF');
  EXPECT_EQ(get_letter("Symbol", U"\u00B4"), U'\u00D7');
}

TEST(MetafilePlayer, SmallFilesCantNestClipsWithoutEnd) {
  Drawing drawing;
  const auto clip = [&] {
    // Each round cuts the clip by one more path, and as the context outlives the rounds, the chain
    // grows until the player has to refuse it.
    for (int i = 0; i < 2000; ++i) drawing.Play({{59, 8}, {42, 24, 0, 0, 40, 40}, {60, 8}, {67, 12, 1}});
  };
  EXPECT_THROW(clip(), Common::Exception);
}

// The first viewport is the page: 100 dots are 72 points. A second one is a part of it.
TEST(MetafilePlayer, OldViewportsFillThePage) {
  // Sizes count 16-bit words here, not bytes, and take two words, the lower one first: {5, 0,
  // 0x20C, 20, 20} is five words long.
  const std::vector<uint16_t> words{1, 9, 0x300, 0,   0,    1, 0, 0,     0,             // header
                                    5, 0, 0x20C, 20,  20,                               // a window of 20 by 20
                                    5, 0, 0x20E, 100, 100,                              // a viewport
                                    7, 0, 0x2FC, 0,   0xFF, 0, 0, 4,     0,  0x12D, 0,  // a red brush
                                    5, 0, 0x20E, 50,  50,   7, 0, 0x41B, 20, 20,    0, 0};
  const auto* bytes = reinterpret_cast<const uint8_t*>(words.data());
  const std::span<const uint8_t> file(bytes, words.size() * 2);
  ASSERT_TRUE(IsOld(file));
  // Comes before the context, which needs the frame's device and dot.
  const MetafileFrame frame = FindOldFrame(file);
  Page page;
  DeviceContext context(page, *FT::GetFontLibrary(), frame.device, frame.dot);
  PlayOld(file, context);
  // The rectangle fills the window, but the second viewport is 50 of 100 dots, so it ends at half
  // the page: 0.4 is inside and 0.6 is not.
  EXPECT_EQ(page.GetColor(frame.width * 0.4, frame.height * 0.4), 0x0000FFu);
  EXPECT_EQ(page.GetColor(frame.width * 0.6, frame.height * 0.4), kWhite);
}

}  // namespace
}  // namespace qox::Meta
