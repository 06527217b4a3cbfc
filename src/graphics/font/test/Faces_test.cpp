/*
 * Tests how fonts are opened, described, matched, shaped and drawn, with real font files from the
 * system and from a corpus that an environment variable names. Open is the usual way in: it asks a
 * FreeTypeLibrary for a face by path. The face then gives names, outlines and bounds, or serves a
 * TextShaper, whose glyphs go back to the face to be drawn. The Shaping fixture holds a library, a
 * face and a shaper for the tests that need the corpus.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>
#include <thread>

#include "graphics/font/FontConfigFontProvider.h"
#include "graphics/font/FreeTypeLibrary.h"
#include "graphics/font/PackedFontLibrary.h"
#include "graphics/font/SymbolFonts.h"
#include "graphics/font/TextShaper.h"
#include "graphics/font/TrueTypeCollection.h"
#include "io/streams/StdFile.h"

namespace qox::FT {
namespace {

using FontSupport::FontFaceInfo;

// At 72 dpi, 1000 points are 1000 pixels to the em, so outlines come out in thousandths of an em.
constexpr FaceSize kSize{1000 * 64, 72};
const std::string kFonts = "/usr/share/fonts/opentype/urw-base35/";

// `needs` lists characters the font must have; GetFace returns null for a font without them, as
// SharesFaces checks.
std::shared_ptr<FreeTypeFace> Open(FreeTypeLibrary& library, const std::string& path, const char* needs = "",
                                   FaceSize size = kSize) {
  FaceRequest request;
  request.data_name = path;
  FontFaceInfo wanted;
  wanted.coverage.AddText(needs);
  return library.GetFace(request, wanted, size);
}

TEST(FreeTypeFace, DescribesItself) {
  FreeTypeLibrary library;
  const auto face = Open(library, kFonts + "NimbusSans-Bold.otf");
  ASSERT_TRUE(face);
  EXPECT_EQ(face->GetFullName(), "Nimbus Sans Bold");
  EXPECT_EQ(face->GetPostScriptName(), "NimbusSans-Bold");
  EXPECT_EQ(face->GetWeight(), 700);
  EXPECT_EQ(face->GetFontFormat(), FontFormat::kCFF);
  // The face has weight 700: enough for "Bold", not for "Black".
  EXPECT_FALSE(face->NeedsSyntheticBold(FontFaceInfo::FromName("Foo Bold")));
  EXPECT_TRUE(face->NeedsSyntheticBold(FontFaceInfo::FromName("Foo Black")));
  EXPECT_EQ(face->GetCharCodeForGlyph(face->GetGlyphIndex('A')), 'A');
  EXPECT_TRUE(face->GetCoverage().CoversText("ABC\xC2\xA0"));
  EXPECT_FALSE(face->GetCoverage().CoversText("\u3042"));

  GlyphOutline outline;
  ASSERT_TRUE(face->GetGlyphPath(face->GetGlyphIndex('A'), true, outline));
  // The letter has two contours, its outside and the hole.
  EXPECT_EQ(std::ranges::count(outline.codes, e_moveto), 2);
  EXPECT_EQ(std::ranges::count(outline.codes, e_closepath), 2);
  double top = 0;
  // The points lie as x, y pairs, so the odd places hold y.
  for (size_t i = 1; i < outline.points.size(); i += 2) top = std::min(top, outline.points[i]);
  EXPECT_NEAR(top, -729, 20);  // y points down
  EXPECT_FALSE(face->GetGlyphPath(70000, true, outline));
}

TEST(FreeTypeFace, DrawsWhereItSays) {
  FreeTypeLibrary library;
  const auto face = Open(library, kFonts + "NimbusSans-Regular.otf", "", {20 * 64, 72});
  ShapedGlyph glyph;
  glyph.glyph = face->GetGlyphIndex('H');
  glyph.x = 3 * 64;
  // The glyph starts 3 pixels from the left, and the offset of -20 * 64 puts its baseline 20
  // pixels below the top, so the letter fits into the 32 rows.
  const GlyphBox box = face->GetInkBounds({&glyph, 1}, 0, -20 * 64);
  std::vector<unsigned char> pixels(32 * 32 * 4);
  face->RenderGlyphs({&glyph, 1}, 0, -20 * 64, {pixels.data(), 32, 32, 128}, {255, 0, 0});
  int left = 99, top = 99, right = 0, bottom = 0;
  // The fourth byte of a pixel is its alpha. `right` and `bottom` end up one past the last pixel
  // drawn, so the differences are width and height.
  for (int y = 0; y < 32; ++y)
    for (int x = 0; x < 32; ++x)
      if (pixels[y * 128 + x * 4 + 3]) {
        left = std::min(left, x), right = std::max(right, x + 1);
        top = std::min(top, y), bottom = std::max(bottom, y + 1);
      }
  EXPECT_EQ(box.x, left);
  EXPECT_EQ(box.y, top);
  EXPECT_EQ(box.width, right - left);
  EXPECT_EQ(box.height, bottom - top);
  // Clipped at all sides
  face->RenderGlyphs({&glyph, 1}, -10 * 64, -5 * 64, {pixels.data(), 5, 5, 128}, {0, 0, 255});
}

TEST(FreeTypeLibrary, SharesFaces) {
  FreeTypeLibrary library;
  const auto face = Open(library, kFonts + "NimbusRoman-Regular.otf", "A");
  EXPECT_EQ(Open(library, kFonts + "NimbusRoman-Regular.otf", "A"), face);
  // "B" was not asked for at first, but the open face has it and is shared. Another size needs a
  // face of its own.
  EXPECT_EQ(Open(library, kFonts + "NimbusRoman-Regular.otf", "B"), face);
  EXPECT_NE(Open(library, kFonts + "NimbusRoman-Regular.otf", "A", {64, 72}), face);
  EXPECT_EQ(Open(library, kFonts + "NimbusRoman-Regular.otf", "\u3042"), nullptr);
  // A missing file gives null, while a file that is no font throws.
  EXPECT_EQ(Open(library, "/no/such/font"), nullptr);
  try {
    Open(library, "/etc/passwd");
    FAIL();
  } catch (const FreeTypeException& e) {
    EXPECT_EQ(e.GetMessage(), "FreeType error: unknown file format");
  }

  FontFaceInfo wanted;
  wanted.coverage.AddText("A");
  // The face is open already, so a description without a name finds it. A name that no open face
  // bears gives null.
  EXPECT_EQ(library.GetFaceForDescription(wanted, kSize), face);
  EXPECT_EQ(library.GetFaceForDescription(FontFaceInfo::FromName("Unheard"), kSize), nullptr);
  EXPECT_EQ(face->Clone(library, 144)->GetSize(), (FaceSize{1000 * 64, 144}));
}

TEST(BoxFontLibrary, HasEveryCharacter) {
  const auto boxes = FontSupport::GetBoxFontLibrary();
  FontFaceInfo wanted = FontFaceInfo::FromName("Whatever Bold Italic");
  // U+10FFFF is the last code point of Unicode and stands for no character, yet the box font must
  // cover it.
  wanted.coverage.AddText("A\u3042\U0010FFFF");
  const auto face = boxes->FindFace(wanted, kSize);
  ASSERT_TRUE(face);
  EXPECT_TRUE(face->IsBoxFont());
  EXPECT_NE(face->GetGlyphIndex(0x1F600), 0u);
  EXPECT_EQ(boxes->FindFaceByName("box.ttf", kSize)->GetData(), face->GetData());
  EXPECT_EQ(boxes->FindFaceByName("none.ttf", kSize), nullptr);
  EXPECT_EQ(boxes->GetDataForPath("packed:box.ttf"), nullptr);
}

TEST(FontConfigFontProvider, FindsInstalledFonts) {
  FreeTypeLibrary library;
  FontSupport::FontConfigFontProvider installed(library);
  // With flags of 0 the name must fit. e_any_name admits a substitute, but the text must still be
  // covered, so U+10FFF0 finds none.
  const auto find = [&](const char* name, uint32_t flags, const char* text = "Ag") {
    FontFaceInfo wanted = FontFaceInfo::FromName(name);
    wanted.request_flags = flags;
    wanted.coverage.AddText(text);
    const auto face = installed.FindFace(wanted, kSize);
    return face ? face->GetFullName() : "none";
  };
  EXPECT_EQ(find("NimbusSans-BoldItalic", 0), "Nimbus Sans Bold Italic");
  EXPECT_EQ(find("NimbusMonoPS", 0), "Nimbus Mono PS Regular");
  EXPECT_EQ(find("No Such Font", 0), "none");
  EXPECT_NE(find("No Such Font", FontSupport::e_any_name), "none");
  EXPECT_EQ(find("NimbusMonoPS", FontSupport::e_any_name, "\U0010FFF0"), "none");
}

// The part of a ShapedGlyph that doesn't depend on the font's measures. `is_drawn` is false for a
// character that was merged into the glyph of its neighbour.
struct Glyph {
  bool is_drawn;
  uint32_t character;
  int cluster_bytes;
  friend bool operator==(const Glyph&, const Glyph&) = default;
};
std::ostream& operator<<(std::ostream& out, const Glyph& g) {
  return out << g.is_drawn << ' ' << g.character << ' ' << g.cluster_bytes;
}

std::vector<Glyph> Summary(const ShapedRun& run) {
  std::vector<Glyph> glyphs;
  for (const ShapedGlyph& g : run.glyphs)
    glyphs.push_back({g.glyph != ShapedGlyph::kNoGlyph, g.character, g.cluster_bytes});
  return glyphs;
}

class Shaping : public testing::Test {
protected:
  // GTEST_SKIP or a failed ASSERT in SetUp keeps the body of the test from running, so the tests
  // may use m_face unchecked.
  void SetUp() override {
    const char* corpus = std::getenv("LUMOSA_CORPUS");
    if (!corpus) GTEST_SKIP() << "needs LUMOSA_CORPUS";
    m_face = Open(m_library, std::string(corpus) + "/font/images/DejaVuSans.ttf");
    ASSERT_TRUE(m_face);
  }
  // Declared before the face, so it is destroyed after it.
  FreeTypeLibrary m_library;
  std::shared_ptr<FreeTypeFace> m_face;
  TextShaper m_shaper;
};

TEST_F(Shaping, MapsGlyphsToCharacters) {
  struct Case {
    const char* text;
    bool right_to_left;
    std::vector<Glyph> glyphs;
    char direction;
  };
  // The cluster bytes of each case add up to the length of its UTF-8 text: "fi" as one glyph takes
  // 2 and leaves 0 for the "i", and x with its accent takes 1 + 2 = 3. In the Arabic case the
  // glyphs come in visual order, the bracket is mirrored, and two letters of 2 bytes each share
  // one glyph with 4.
  const Case cases[] = {
      {"fia", false, {{true, 'f', 2}, {false, 'i', 0}, {true, 'a', 1}}, 'R'},
      {"x\u0302", false, {{true, 'x', 3}, {true, 0x302, 0}}, 'R'},
      {"\u0644\u0627(", true, {{true, ')', 1}, {true, 0x627, 4}, {false, 0x644, 0}}, 'L'},
      {"1 2", false, {{true, '1', 1}, {true, ' ', 1}, {true, '2', 1}}, 'N'},
      {"", false, {}, 'L'},
  };
  for (const Case& c : cases) {
    const ShapedRun run = m_shaper.Shape(c.text, *m_face, {.right_to_left = c.right_to_left});
    EXPECT_EQ(Summary(run), c.glyphs) << c.text;
    EXPECT_EQ(run.direction, c.direction) << c.text;
  }
  EXPECT_EQ(Summary(m_shaper.Shape("fi", *m_face, {.features = kPositioningOnly})).size(), 2u);
}

TEST_F(Shaping, SpacesLetters) {
  const ShapedRun run = m_shaper.Shape("ax\u0302", *m_face, {.scale_x = 0.0625, .scale_y = 0.0625, .spacing = 100});
  ASSERT_EQ(run.glyphs.size(), 3u);
  EXPECT_EQ(run.glyphs[0].extra, 100);
  // The gap follows the whole cluster: it is stored with the last glyph of the cluster and moves
  // the start of the next one.
  EXPECT_EQ(run.glyphs[1].x, run.glyphs[0].advance + 100);
  EXPECT_EQ(run.glyphs[1].extra, 0);  // the mark belongs to its letter
  EXPECT_EQ(run.glyphs[2].extra, 100);
}

// Nothing that the font lacks is drawn over the next letter.
TEST_F(Shaping, JoinedEmojiHaveABoxEach) {
  const ShapedRun run = m_shaper.Shape("\U0001F468\u200D\U0001F469", *m_face, {});
  // Glyph 0 is what the font shows for a missing character. The joiner U+200D between the two must
  // not add a third box.
  EXPECT_EQ(std::ranges::count_if(run.glyphs, [](const ShapedGlyph& g) { return g.glyph == 0 && g.advance > 0; }), 2);
}

// Eight threads draw with one face what one thread draws.
TEST_F(Shaping, ServesManyThreads) {
  // Each call has its own shaper and pixels; what the threads share is the library and the faces
  // it hands out.
  const auto draw = [this] {
    TextShaper shaper;
    std::vector<unsigned char> pixels(400 * 40 * 4);
    const auto face = Open(m_library, m_face->GetRequest().data_name, "", {24 * 64, 72});
    for (const char* text : {"Office fjord", "AVATAR \u0416\u0457"}) {
      const ShapedRun run = shaper.Shape(text, *face, {.features = kDefaultFeatures});
      face->RenderGlyphs(run.glyphs, 0, -30 * 64, {pixels.data(), 400, 40, 1600}, {9, 9, 9});
      // The result doesn't matter here; the call makes the threads use this lookup at the same
      // time.
      for (const ShapedGlyph& glyph : run.glyphs) face->GetCharCodeForGlyph(glyph.glyph);
    }
    return pixels;
  };
  const std::vector<unsigned char> expected = draw();
  // Two empty pictures would be equal as well, so this makes sure that something was drawn.
  EXPECT_GT(std::ranges::count_if(expected, [](int p) { return p != 0; }), 1000);
  std::vector<std::thread> threads;
  std::atomic<int> wrong = 0;
  for (int i = 0; i < 8; ++i)
    threads.emplace_back([&] {
      for (int round = 0; round < 20; ++round) wrong += draw() != expected;
    });
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(wrong, 0);
}

TEST(TextShaper, KeepsScriptsApart) {
  // Offsets are in bytes. Latin and Han stay in one run, so the first text is taken to its end: 4
  // + 1 + 3 + 1 + 1 + 2 + 1 = 13. Brackets, blanks and marks don't end a run: in the second text,
  // 1 + 2 + 2 + 1 + 1 = 7 bytes come before the Arabic.
  EXPECT_EQ(FindScriptEnd("Abc, \u6587 d\u00E9!"), 13u);
  EXPECT_EQ(FindScriptEnd("(\u05E9\u05B8) \u0645\u0631"), 7u);
  EXPECT_EQ(FindScriptEnd("no \u0E01"), 3u);
  EXPECT_EQ(FindScriptEnd(""), 0u);
}

TEST(TrueTypeCollection, GivesItsFonts) {
  std::vector<unsigned char> collection;
  if (!Filters::FileIntoBuffer("/usr/share/fonts/truetype/wqy/wqy-zenhei.ttc", collection))
    GTEST_SKIP() << "needs fonts-wqy-zenhei";
  const auto engine = FreeTypeEngine::Create();
  // A name decides, and the index counts when the name is empty: "Arial" throws although there is
  // a font at index 0. The "@" and the different blanks in the first name don't matter. Index 3
  // throws because the collection holds three fonts.
  const auto name = [&](UStringRef wanted, uint32_t index) {
    const std::vector<unsigned char> font = FontSupport::ExtractTtfFromTtc(collection, wanted, index);
    // The temporary face is gone when the return statement ends, before `font`, whose bytes it
    // borrows.
    return FreeTypeFace(engine, FontData::Borrow(font), kSize).GetFamilyName();
  };
  EXPECT_EQ(name(u"@WenQuanYi ZenHei Mono", 0), "WenQuanYi Zen Hei Mono");
  EXPECT_EQ(name(u"", 2), "WenQuanYi Zen Hei Sharp");
  EXPECT_ANY_THROW(name(u"", 3));
  EXPECT_ANY_THROW(name(u"Arial", 0));
  EXPECT_TRUE(FontSupport::CheckTTCForExtendedUnicode(collection));
  EXPECT_ANY_THROW(FontSupport::CheckTTCForExtendedUnicode(std::span(collection).subspan(1)));
  // Tries the lengths 1, 2, 4, 7, 11, 17 and so on. A collection cut off at these places must
  // throw, and the growing steps keep the number of trials small.
  for (size_t size = 1; size < collection.size(); size = size * 3 / 2 + 1)
    EXPECT_ANY_THROW(FontSupport::ExtractTtfFromTtc(std::span(collection).first(size), {}, 1)) << size;
}

}  // namespace
}  // namespace qox::FT
