/*
 * Shapes a text with a composite font into glyphs with places, measured in 1/4000 of the font's
 * size. The text is split into pieces of one direction, taken from left to right; each is shaped
 * by itself, and a pen carried in the settings joins them. When the font's codes are glyph
 * indices, the shaper's advances stand; otherwise only positioning features are on, and the widths
 * of the document replace those of the face. A font of another type, or one without a face, gives
 * an empty result with the reason.
 */
#include "pdf/font/ShapedText.h"

#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "base/text/BIDIwrap.h"
#include "graphics/font/FreeTypeLibrary.h"
#include "graphics/font/TextShaper.h"
#include "pdf/font/FontSubst.h"
#include "pdf/font/Type0Font.h"

namespace qox::PDF {

std::shared_ptr<const FT::FreeTypeFace> Fnt::Type0Font::GetShapingFace() const {
  // Threads that come together wait for one to make the face, and a null result is kept as well.
  std::call_once(m_shaping_once, [this] {
    const FontProgram* program = m_cid_font.GetProgram();
    if (!program) {
      m_shaping_face = m_cid_font.GetInstalledSubst().GetFirstFace();
      return;
    }
    // An exception that left this function would make call_once run it again at the next call.
    // Caught here, it settles the face as null.
    try {
      m_shaping_face = std::make_shared<FT::FreeTypeFace>(FT::GetFontLibrary()->GetEngine(),
                                                          FT::FontData::Borrow(program->GetBytes()), Fnt::kFaceSize);
    } catch (const Common::Exception&) {
      // Without a character map there is nothing to shape with.
    }
  });
  return m_shaping_face;
}

namespace {

// Without glyph codes the letters are drawn one by one, perhaps by several fonts. So each takes the room that it has in
// the document; only what the shaper moved or kerned stays. Answers where the next piece begins.
double TakeOwnWidths(const Font& font, const FT::FreeTypeFace& face, double pen, std::span<ShapedGlyph> glyphs) {
  // From units of the face to 4000ths: with 2048 units per em, an advance of 1024 becomes 2000.
  // The lower limit of 1 prevents a division by zero.
  const double scale = 4000.0 / std::max(face.GetUnitsPerEm(), 1u);
  double shaped_pen = pen;
  for (ShapedGlyph& glyph : glyphs) {
    double advance = glyph.character ? 4 * font.GetWidth(glyph.character) : 0, moved = 0;
    if (glyph.glyph != ShapedGlyph::kNoGlyph) {
      // How far the shaper set the glyph off its own pen, which advances by the shaped widths and
      // not by those of the document.
      moved = glyph.x - shaped_pen;
      shaped_pen += glyph.advance;
      // Adds only the kerning: for a document width of 2000, a shaped advance of 1900 and a face
      // advance of 1950, the result is 2000 - 50 = 1950.
      advance += glyph.advance - face.GetGlyphAdvance(glyph.glyph).value_or(0) * scale;
    }
    glyph.x = RoundEven(pen + moved);
    // The difference of two rounded places, not a rounded advance, so that errors don't add up
    // over a long text: the advances sum to the rounded end less the rounded start.
    glyph.advance = RoundEven(pen + advance) - RoundEven(pen);
    pen += advance;
  }
  return pen;
}

}  // namespace

RefPtr<ShapedText> ShapedText::Create(const Font& font, const UString& text) {
  const auto* composite = dynamic_cast<const Fnt::Type0Font*>(&font.GetImpl());
  if (!composite) return MakeRef<ShapedText>(font, std::span<ShapedGlyph>(), text, e_NoShaping, e_UnsupportedFontType);
  const auto face = composite->GetShapingFace();
  if (!face) return MakeRef<ShapedText>(font, std::span<ShapedGlyph>(), text, e_NoShaping, e_FontDataNotFound);

  const bool has_glyph_codes = composite->HasIdentityCIDToGIDMap();
  ShapeSettings settings;
  settings.scale_x = settings.scale_y = 0.0625;
  settings.features = has_glyph_codes ? kDefaultFeatures : kPositioningOnly;
  TextShaper shaper;
  // The pieces of one direction each, as they stand from left to right
  constexpr uint8_t kLevelOfFirstLetter = 0xFE;
  ICU::BidiConverter order;
  order.SetText(text, 0, text.GetLength());
  order.CalculateAndAppendVisualRuns(0, kLevelOfFirstLetter);
  std::vector<ShapedGlyph> glyphs;
  for (const auto& piece : order.m_visual_runs) {
    settings.right_to_left = piece.m_direction == 1;
    const UString part = text.SubStr(static_cast<int>(piece.m_start), static_cast<int>(piece.m_length));
    const ShapedRun run = shaper.Shape(part.ConvertToUtf8(), *face, settings);
    const size_t begin = glyphs.size();
    glyphs.insert(glyphs.end(), run.glyphs.begin(), run.glyphs.end());
    // Taken after the insertion, which may move the vector's memory, and used only in this round
    // for the same reason. TakeOwnWidths changes the glyphs in place through it.
    const std::span added = std::span(glyphs).subspan(begin);
    // Moves the origin to the end of this piece, where the shaper starts the next one.
    if (has_glyph_codes)
      for (const ShapedGlyph& glyph : added) settings.origin_x += glyph.advance;
    else
      settings.origin_x = RoundEven(TakeOwnWidths(font, *face, settings.origin_x, added));
  }
  return MakeRef<ShapedText>(font, glyphs, text, has_glyph_codes ? e_FullShaping : e_PartialShaping,
                             has_glyph_codes ? e_NoFailure : e_NotIndexEncoded);
}

ShapedText::ShapedText(const Font& font, std::span<const ShapedGlyph> records, const UString& text, Status status,
                       FailureReason reason)
    : m_font(font), m_records(records.begin(), records.end()), m_text(text), m_status(status), m_reason(reason) {
  for (uint32_t i = 0; i < m_records.size(); ++i) {
    // Records with neither a glyph nor bytes of text are kept but not counted. If the second of
    // three is such a one, m_glyphs is {0, 2} and glyph 1 is record 2.
    if (m_records[i].glyph != ShapedGlyph::kNoGlyph || m_records[i].cluster_bytes) m_glyphs.push_back(i);
  }
}

// The index counts the entries of m_glyphs, so it can differ from the place in GetRecords.
const ShapedGlyph& ShapedText::GetRecord(size_t index) const {
  QOX_REQUIRE_AS("index < m_glyphs.size()", index < m_glyphs.size(), "Index out of range");
  return m_records[m_glyphs[index]];
}

}  // namespace qox::PDF
