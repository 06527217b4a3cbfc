/*
 * Reads fonts from the parts of a package and keeps one for each pair of part and index, so that
 * runs naming the same font share it. A PackageFont holds the document's font for writing and
 * measuring, and opens a separate face when a character has to be looked up.
 */
#include "convert/xps/text/PackageFonts.h"

#include "graphics/font/FreeTypeLibrary.h"
#include "io/opc/VeiledFont.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/font/FontImpl.h"
#include "pdf/font/FontProgram.h"

namespace qox::XPS {
namespace {

constexpr size_t kLargestFont = 512 << 20;
constexpr const char* kVeiledType = "application/vnd.ms-package.obfuscated-opentype";

std::shared_ptr<const FT::FontData> ReadFont(const opc::Part& part) {
  const auto stream = part.Open();
  QOX_REQUIRE_AS("font_stream.get()", stream, "Invalid font part %s", part.Name().ToStdString().c_str());
  std::vector<unsigned char> bytes = Filters::ReadAll(*stream, kLargestFont);
  const StringRef path = part.Name();
  if (part.ContentType().EqualsIgnoreCase(kVeiledType) || path.EndsWith(".odttf")) {
    // The unveiling needs the part's name without its folders: "/fonts/a.odttf" gives "a.odttf".
    const size_t name = path.View().rfind('/') + 1;
    opc::UnveilFont(bytes, path.View().substr(name));
  }
  return std::make_shared<const FT::FontData>(std::move(bytes));
}

}  // namespace

PackageFont::PackageFont(SDF::Document& doc, const std::shared_ptr<const FT::FontData>& file, uint32_t index)
    : m_file(file), m_index(index), m_font(doc, file, index) {
  if (const auto* const program = m_font.GetFont().GetDescendant().GetImpl().GetProgram())
    m_glyph_count = program->GetGlyphCount();
}

uint32_t PackageFont::FindGlyph(char32_t character) const {
  // Runs that name all their glyphs never get here, so the face is opened on the first search and
  // kept.
  if (!m_face) {
    FT::FaceRequest request;
    request.font_name = std::to_string(m_index);
    m_face = std::make_shared<FT::FreeTypeFace>(FT::GetFontLibrary()->GetEngine(), m_file, FT::FaceSize(), request);
  }
  const uint32_t glyph = m_face->GetGlyphIndex(character);
  // Glyph 0 is the font's sign for a missing character. A second search by symbol code serves
  // fonts that keep their characters there.
  return glyph ? glyph : m_face->GetGlyphIndex(m_face->MapSymbolCode(character));
}

PackageFont& PackageFonts::Get(StringRef link, StringRef part) {
  const auto [name, number] = link.SplitAtChar('#');
  const opc::Part& file = m_package.GetLinked(part, name);
  uint32_t index = 0;
  number.ParseUInt32(&index);
  // The part's address is the key, so different relative links to one part find the same font.
  const std::pair key(&file, index);
  auto found = m_fonts.find(key);
  if (found == m_fonts.end())
    found =
        m_fonts.emplace(std::piecewise_construct, std::tuple(key), std::tuple(std::ref(m_doc), ReadFont(file), index))
            .first;
  return found->second;
}

void PackageFonts::DropFinished() {
  std::erase_if(m_fonts, [&](const auto& entry) { return entry.second.IsFinished(); });
}

}  // namespace qox::XPS
