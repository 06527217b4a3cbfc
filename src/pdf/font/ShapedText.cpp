#include "pdf/font/ShapedText.h"

#include "base/core/Exception.h"
#include "graphics/font/FreeTypeLibrary.h"
#include "graphics/font/TextShaper.h"
#include "pdf/font/FontSubst.h"
#include "pdf/font/Type0Font.h"

namespace qox::PDF {

std::shared_ptr<const FT::FreeTypeFace> Fnt::Type0Font::GetShapingFace() const {
  std::call_once(m_shaping_once, [this] {
    const FontProgram* program = m_cid_font.GetProgram();
    if (!program) {
      m_shaping_face = m_cid_font.GetInstalledSubst().GetFirstFace();
      return;
    }
    try {
      m_shaping_face = std::make_shared<FT::FreeTypeFace>(FT::GetFontLibrary()->GetEngine(),
                                                          FT::FontData::Borrow(program->GetBytes()), Fnt::kFaceSize);
    } catch (const Common::Exception&) {
      // Without a character map there is nothing to shape with.
    }
  });
  return m_shaping_face;
}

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
  const ShapedRun run = shaper.Shape(text.ConvertToUtf8(), *face, settings);
  return MakeRef<ShapedText>(font, run.glyphs, text, has_glyph_codes ? e_FullShaping : e_PartialShaping,
                             has_glyph_codes ? e_NoFailure : e_NotIndexEncoded);
}

ShapedText::ShapedText(const Font& font, std::span<const ShapedGlyph> records, const UString& text, Status status,
                       FailureReason reason)
    : m_font(font), m_records(records.begin(), records.end()), m_text(text), m_status(status), m_reason(reason) {
  for (uint32_t i = 0; i < m_records.size(); ++i) {
    if (m_records[i].glyph != ShapedGlyph::kNoGlyph || m_records[i].cluster_bytes) m_glyphs.push_back(i);
  }
}

const ShapedGlyph& ShapedText::GetRecord(size_t index) const {
  QOX_REQUIRE(index < m_glyphs.size(), "Index out of range");
  return m_records[m_glyphs[index]];
}

}  // namespace qox::PDF
