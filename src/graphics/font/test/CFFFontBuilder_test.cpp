/*
 * Checks the writing of CFF fonts from two sides: numbers byte by byte against the expected
 * encoding, and whole fonts by letting FreeType open them and comparing what it draws with what
 * went in. GetOutline has FreeType walk through a glyph and collects the steps in an Outline, in
 * the same coordinates and operators that AddGlyph takes.
 */
#include "graphics/font/CFFFontBuilder.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "graphics/font/CFFNumbers.h"

namespace qox::PDF::Fnt {
namespace {

std::string Hex(const std::string& bytes) {
  std::string text;
  for (unsigned char c : bytes) {
    if (!text.empty()) text += ' ';
    text += "0123456789ABCDEF"[c >> 4];
    text += "0123456789ABCDEF"[c & 15];
  }
  return text;
}

// What FreeType takes for a glyph: an outline as it came, and what it draws afterwards.
struct Outline {
  std::vector<double> points;
  std::vector<unsigned char> operators;

  void Add(CFFFontBuilder::Operator op, std::initializer_list<const FT_Vector*> to) {
    operators.push_back(op);
    // FreeType's y points up and the builder's points down, hence the sign.
    for (const FT_Vector* p : to) points.insert(points.end(), {double(p->x), -double(p->y)});
  }
};

Outline GetOutline(FT_Face face, FT_UInt glyph) {
  Outline outline;
  EXPECT_EQ(FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE), 0);
  // conic_to stays null, so only outlines of lines and cubic curves, as CFF has them, may be
  // walked through. Each callback returns 0, which tells FreeType to go on.
  FT_Outline_Funcs funcs{};
  funcs.move_to = [](const FT_Vector* to, void* o) {
    return static_cast<Outline*>(o)->Add(CFFFontBuilder::e_move, {to}), 0;
  };
  funcs.line_to = [](const FT_Vector* to, void* o) {
    return static_cast<Outline*>(o)->Add(CFFFontBuilder::e_line, {to}), 0;
  };
  funcs.cubic_to = [](const FT_Vector* a, const FT_Vector* b, const FT_Vector* to, void* o) {
    return static_cast<Outline*>(o)->Add(CFFFontBuilder::e_curve, {a, b, to}), 0;
  };
  EXPECT_EQ(FT_Outline_Decompose(&face->glyph->outline, &funcs, &outline), 0);
  return outline;
}

class Library {
public:
  Library() { FT_Init_FreeType(&m_library); }
  ~Library() { FT_Done_FreeType(m_library); }
  // FreeType reads from `program` without copying it, so the string must outlive the face. The
  // caller releases the face.
  FT_Face Open(const std::string& program) {
    FT_Face face = nullptr;
    EXPECT_EQ(FT_New_Memory_Face(m_library, reinterpret_cast<const FT_Byte*>(program.data()),
                                 static_cast<FT_Long>(program.size()), 0, &face),
              0);
    return face;
  }

private:
  FT_Library m_library = nullptr;
};

}  // namespace

TEST(CFFNumbers, AreWrittenInTheirShortestForm) {
  // The charstring form of 100000 is a small calculation: EC is 97, FA 94 is 1024, 0C 18
  // multiplies, F9 34 is 672 and 0C 0A adds, so 97 * 1024 + 672 = 100000. A dictionary holds it
  // directly, as 1D and four bytes.
  const struct {
    void (*put)(std::string&, double);
    double value;
    const char* bytes;
  } cases[] = {
      {PutCharstringNumber, 0, "8B"},
      {PutCharstringNumber, 107, "F6"},
      {PutCharstringNumber, 108, "F7 00"},
      {PutCharstringNumber, 1131, "FA FF"},
      {PutCharstringNumber, -107, "20"},
      {PutCharstringNumber, -108, "FB 00"},
      {PutCharstringNumber, -1131, "FE FF"},
      {PutCharstringNumber, 32767, "1C 7F FF"},
      {PutCharstringNumber, -32768, "1C 80 00"},
      {PutCharstringNumber, 100000, "EC FA 94 0C 18 F9 34 0C 0A"},
      {PutCharstringNumber, 0.5, "FF 00 00 80 00"},
      {PutCharstringNumber, -0.5, "FF FF FF 80 00"},
      {PutCharstringNumber, -1.6 / 65536, "FF FF FF FF FE"},
      {PutDictReal, 100000, "1D 00 01 86 A0"},
      {PutDictReal, 0.001, "1E 0A 00 1F"},
      {PutDictReal, -2.25, "1E E2 A2 5F"},
      {PutDictReal, 0.00001234, "1E 1A 23 4C 05 FF"},
  };
  for (const auto& c : cases) {
    std::string out;
    c.put(out, c.value);
    EXPECT_EQ(Hex(out), c.bytes) << c.value;
  }
}

// One builder, two fonts: what FreeType draws is what it was given.
TEST(CFFFontBuilder, FreeTypeDrawsTheOutlines) {
  const struct {
    double scale;
    uint32_t rounding;
    std::vector<uint16_t> cids;
  } fonts[] = {{1, 0, {3, 700, 0x1F60, 9}}, {1000. / 2048, 32, {1}}};
  // Operator 77 has no points: the other four use up all twelve numbers, so the builder must skip
  // it.
  Outline shape{{10, 0, 300.5, -700, 1200, 200, 30000, 100, 600, -900, 20, -1},
                {CFFFontBuilder::e_move, CFFFontBuilder::e_line, 77, CFFFontBuilder::e_curve, CFFFontBuilder::e_line}};
  // At the second scale a step is 5 * 1000 / 2048 = 2.44 units. Were each rounded to 2 on its own,
  // the last of 200 would be 88 units off, far beyond the tolerance of 1.
  for (int i = 1; i <= 200; ++i) {  // small steps, each rounded the same way
    shape.operators.push_back(CFFFontBuilder::e_line);
    shape.points.insert(shape.points.end(), {20. + 5 * i, -1. - 5 * i});
  }
  Library library;
  CFFFontBuilder builder;
  for (const auto& font : fonts) {
    builder.scale = font.scale;
    builder.rounding = font.rounding;
    // This first glyph has no number in `cids`; Finish gets one for each glyph after it.
    builder.AddGlyph(500, {}, {});
    // Three numbers are too few for the shape. The failed call must leave no glyph behind, or the
    // count would not fit `cids` later.
    EXPECT_THROW(builder.AddGlyph(500, {shape.points.data(), 3}, shape.operators), Common::Exception);
    for (size_t i = 0; i < font.cids.size(); ++i) builder.AddGlyph(600 + i, shape.points, shape.operators);
    // A refused Finish must keep the glyphs, as the call after it needs them.
    EXPECT_THROW(builder.Finish("ABCDEF+Test", {}), Common::Exception);
    const std::string program = builder.Finish("ABCDEF+Test", font.cids);
    const FT_Face face = library.Open(program);
    ASSERT_NE(face, nullptr);
    EXPECT_TRUE(FT_IS_CID_KEYED(face));
    EXPECT_EQ(face->num_glyphs, *std::max_element(font.cids.begin(), font.cids.end()) + 1);  // it counts CIDs
    EXPECT_EQ(face->units_per_EM, 1000);
    // The box includes control points: 30000 belongs to one that the curve itself does not reach.
    EXPECT_NEAR(face->bbox.xMax, 30000 * font.scale, 1);
    EXPECT_NEAR(face->bbox.yMin, -200 * font.scale, 1);
    for (size_t i = 0; i < font.cids.size(); ++i) {
      const Outline drawn = GetOutline(face, font.cids[i]);
      EXPECT_EQ(face->glyph->metrics.horiAdvance, std::nearbyint((600 + i) * font.scale));
      ASSERT_EQ(drawn.points.size(), shape.points.size() + 2);  // it closes the outline
      for (size_t p = 0; p < shape.points.size(); ++p) EXPECT_NEAR(drawn.points[p], shape.points[p] * font.scale, 1);
    }
    FT_Done_Face(face);
  }
}

}  // namespace qox::PDF::Fnt
