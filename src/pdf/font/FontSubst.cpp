/*
 * Draws characters and glyphs with faces found among installed and web fonts, scaled to
 * thousandths of the size. A request goes from GetGlyphPath to GetGlyph, which keeps each answer,
 * and on a miss MakeGlyph picks a face and converts the outline. Faces that were found gather in
 * m_faces and are tried again for later characters, so the text asked for first influences what
 * follows. The lock is not recursive: public methods take it, the private searchers expect it to
 * be held, and HasWantedFont has to be called without it.
 */
#include "pdf/font/FontSubst.h"

#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "base/text/ScriptClass.h"
#include "graphics/font/FontConfigFontProvider.h"
#include "graphics/font/InstalledFonts.h"
#include "graphics/font/SymbolFonts.h"
#include "graphics/font/WebFontProvider.h"
#include "pdf/font/StandardFonts.h"

namespace qox::PDF::Fnt {
namespace {

// Vertical text turns characters about the middle of their square.
constexpr double kMiddleX = 500, kMiddleY = -400;

// Fits an outline in thousandths to vertical writing, in place: some characters are turned, others
// only moved, the rest stay.
void TurnForVerticalText(uint32_t character, std::vector<double>& points) {
  const Uni::VerticalForm form = Uni::GetVerticalForm(character);
  if (form == Uni::VerticalForm::lies) {
    for (size_t i = 0; i + 1 < points.size(); i += 2) {
      // A quarter turn counterclockwise. The point (1000, -400) is 500 right of the middle and
      // lands 500 above it, at (500, 100). Both differences are taken before either number is
      // overwritten.
      const double x = points[i] - kMiddleX, y = points[i + 1] - kMiddleY;
      points[i] = kMiddleX - y;
      points[i + 1] = kMiddleY + x;
    }
  } else if (form == Uni::VerticalForm::changes_corner && !points.empty()) {
    double low[2] = {points[0], points[1]}, high[2] = {points[0], points[1]};
    for (size_t i = 0; i < points.size(); ++i) {
      low[i % 2] = std::min(low[i % 2], points[i]);
      high[i % 2] = std::max(high[i % 2], points[i]);
    }
    // Moves the middle of the outline's box to the opposite side of the square's middle without
    // turning the shape. A comma from x 100 to 200 is shifted by 1000 - 300 = 700, to 800 to 900.
    const double shift[2] = {2 * kMiddleX - low[0] - high[0], 2 * kMiddleY - low[1] - high[1]};
    for (size_t i = 0; i < points.size(); ++i) points[i] += shift[i % 2];
  }
}

// Few fonts have the characters that Unicode took over from fonts of pictures. These are older ones that look alike.
uint32_t FindLookAlike(uint32_t picture) {
  constexpr std::pair<std::u32string_view, char32_t> kLookAlikes[] = {{U"🞎🞏🞐⬜", U'□'},
                                                                      {U"⬛", U'■'},
                                                                      {U"⭘🞆🞈🔿", U'○'},
                                                                      {U"⬤", U'●'},
                                                                      {U"🞊", U'◉'},
                                                                      {U"🞋", U'◎'},
                                                                      {U"⬥⬧⧫", U'◆'},
                                                                      {U"⮚", U'➢'},
                                                                      {U"🗸", U'✓'},
                                                                      {U"🗴🗶", U'✗'},
                                                                      {U"🗹", U'☑'},
                                                                      {U"🗵🗷", U'☒'},
                                                                      {U"🡨🡸🡐🡠", U'←'},
                                                                      {U"🡪🡺🡒", U'→'},
                                                                      {U"🡩🡹🡑", U'↑'},
                                                                      {U"🡫🡻🡓", U'↓'},
                                                                      {U"⬝", U'▪'}};
  for (const auto& [pictures, older] : kLookAlikes)
    if (pictures.find(static_cast<char32_t>(picture)) != pictures.npos) return older;
  // The same character back means that there is no look-alike; ResolveSymbol relies on that.
  return picture;
}

// For a font of the wanted name, and no other
FontSupport::FontFaceInfo WithOwnName(FontSupport::FontFaceInfo request) {
  request.request_flags = (request.request_flags & ~FontSupport::e_any_name) | FontSupport::e_no_last_resort;
  return request;
}

// A missing provider simply finds nothing, so callers may pass the web provider without looking
// whether there is one.
std::shared_ptr<FT::FreeTypeFace> AskProvider(FontSupport::iFontProvider* provider,
                                              const FontSupport::FontFaceInfo& request) {
  try {
    return provider ? provider->FindFace(request, kFaceSize) : nullptr;
  } catch (const Common::Exception&) {
    return nullptr;  // a font that can't be read is none
  }
}

}  // namespace

FontSubst::FontSubst(FontSupport::FontFaceInfo request, bool is_horizontal, const FontFile& file)
    : m_request(std::move(request)), m_is_horizontal(is_horizontal) {
  if (file.path.empty()) return;
  FT::FaceRequest font;
  font.data_name = file.path;
  // The number of the face within its file travels as text in the name field.
  font.font_name = std::to_string(file.index);
  try {
    // As the first entry of m_faces, the user's font is asked before any other for every
    // character.
    if (auto face = FT::GetFontLibrary()->GetFace(font, {}, kFaceSize)) m_faces.push_back(std::move(face));
  } catch (const Common::Exception&) {
    // Then the others have to do.
  }
  m_has_own_file = !m_faces.empty();
}

FontSupport::FontFaceInfo FontSubst::AskByName() const {
  FontSupport::FontFaceInfo request = WithOwnName(m_request);
  // Only the name matters here: a font that lacks some of the wanted characters is still the
  // wanted font.
  request.coverage = {};
  return request;
}

bool FontSubst::GoesFirst() const {
  // The search can be slow, so it runs once and the cheap tests come first. It leaves m_faces
  // alone and therefore needs no m_lock.
  std::call_once(m_order_once, [this] {
    // Only the styles of Times have names among the standard fonts.
    const bool is_standard = m_request.family == "Times" || GetBase14Index(m_request.family) != Font::e_null;
    m_goes_first = m_has_own_file || m_request.language != FontSupport::e_no_language ||
                   (!is_standard && (FontSupport::FindInstalledFont(AskByName()) ||
                                     AskProvider(FT::GetFontLibrary()->FindWebFontProvider().get(), AskByName())));
  });
  return m_goes_first;
}

bool FontSubst::HasWantedFont() const {
  std::lock_guard lock(m_lock);
  if (!m_has_sought_wanted) {
    // The user's file counts as the wanted font only if its family, normalised by FromName, is the
    // requested one. Otherwise glyph numbers of the document would pick unrelated shapes from it.
    const bool is_own =
        m_has_own_file && FontSupport::FontFaceInfo::FromName(m_faces[0]->GetFamilyName()).family == m_request.family;
    m_wanted_face = is_own ? m_faces[0] : FindFace(AskByName());
    // Remembers the search itself, so a font that isn't there is not sought again each time.
    m_has_sought_wanted = true;
  }
  return m_wanted_face != nullptr;
}

bool FontSubst::GetGlyphPath(const SubstGlyph& wanted, double width, GlyphOutline& outline) const {
  const Glyph* glyph = GetGlyph(wanted);
  if (!glyph) return false;
  // A copy, so that squeezing for one width doesn't touch the kept glyph.
  outline = glyph->outline;
  if (width > 0 && glyph->advance > width) {
    // Scales about x = 0 and leaves y alone: at an advance of 1000 and a width of 600, an x of 500
    // becomes 300.
    for (size_t i = 0; i < outline.points.size(); i += 2) outline.points[i] *= width / glyph->advance;
  }
  return true;
}

const FontSubst::Glyph* FontSubst::GetGlyph(const SubstGlyph& wanted) const {
  // Must come before the lock, which HasWantedFont takes itself. It also makes sure that
  // m_wanted_face is set before MakeGlyph uses it.
  if (wanted.is_glyph_index && !HasWantedFont()) return nullptr;
  std::lock_guard lock(m_lock);
  // Bit 32 keeps glyph 65 apart from character 65. A null entry records that nothing was found.
  // Glyphs are held by pointer, so those handed out stay put when the map grows.
  const auto [found, is_new] = m_glyphs.try_emplace(uint64_t{wanted.is_glyph_index} << 32 | wanted.value);
  if (is_new) found->second = MakeGlyph(wanted);
  return found->second.get();
}

uint32_t FontSubst::ResolveSymbol(uint32_t character) const {
  const uint32_t ordinary = FontSupport::FromSymbolPage(character);
  // Tried in order: the character itself, the ordinary one that it stands for, then an older
  // look-alike. The last is returned without asking whether a font has it.
  if (ordinary == character || GetGlyph({character})) return character;
  const uint32_t older = FindLookAlike(ordinary);
  return older == ordinary || GetGlyph({ordinary}) ? ordinary : older;
}

std::shared_ptr<FT::FreeTypeFace> FontSubst::GetFirstFace() const {
  std::lock_guard lock(m_lock);
  // A face found here joins m_faces, so the next call gets the same one.
  return m_faces.empty() ? FindFace(m_request) : m_faces.front();
}

// Asks from the strictest to the loosest: with a web provider, both sources are first asked for
// the very name, and only then for whatever the request allows. Any face found is added to
// m_faces, which also offers it to FindFaceFor.
std::shared_ptr<FT::FreeTypeFace> FontSubst::FindFace(const FontSupport::FontFaceInfo& request) const {
  const auto library = FT::GetFontLibrary();
  FontSupport::FontConfigFontProvider installed(*library);
  const auto web = library->FindWebFontProvider();
  std::shared_ptr<FT::FreeTypeFace> face;
  if (web) {  // which may have the wanted font, while others are installed that only resemble it
    face = AskProvider(&installed, WithOwnName(request));
    if (!face) face = AskProvider(web.get(), WithOwnName(request));
  }
  if (!face) face = AskProvider(&installed, request);
  if (!face) face = AskProvider(web.get(), request);
  if (face) m_faces.push_back(face);
  return face;
}

// A font that already draws others of the text goes before one that fits this character better.
std::shared_ptr<FT::FreeTypeFace> FontSubst::FindFaceFor(uint32_t character) const {
  for (const auto& face : m_faces) {
    if (face->GetGlyphIndex(character)) return face;
  }
  FontSupport::FontFaceInfo request = m_request;
  request.coverage = {};
  // Asks for this one character instead of the whole text, since the faces so far lack just this
  // one.
  request.coverage.AddCodePoints({&character, 1});
  // What a private character looks like is known to the wanted font alone.
  if (FontSupport::IsPrivateUse(character))
    request.request_flags &= ~FontSupport::e_any_name;
  else if (FontSupport::GetSymbolFontNumber(request.family))
    request.family.clear();  // nothing resembles a font of pictures, but other fonts have some of them
  return FindFace(request);
}

std::unique_ptr<const FontSubst::Glyph> FontSubst::MakeGlyph(const SubstGlyph& wanted) const {
  const auto face = wanted.is_glyph_index ? m_wanted_face : FindFaceFor(wanted.value);
  const uint32_t index = wanted.is_glyph_index ? wanted.value : face ? face->GetGlyphIndex(wanted.value) : 0;
  // Glyph 0 is the picture for missing characters and counts as no glyph. It also stands for a
  // missing face here, so `face` can be used below.
  if (!index) return nullptr;
  auto glyph = std::make_unique<Glyph>();
  if (!face->GetGlyphPath(index, true, glyph->outline)) return nullptr;
  // At 2048 units to the em, 1024 becomes 500. The lower bound of 1 prevents a division by zero.
  const double scale = 1000.0 / std::max(face->GetUnitsPerEm(), 1u);
  for (double& value : glyph->outline.points) value *= scale;
  // An unknown advance becomes 0, which GetGlyphPath never squeezes.
  glyph->advance = face->GetGlyphAdvance(index).value_or(0) * scale;
  // Comes after scaling, because the middle of the square is given in thousandths. A glyph number
  // is no character, so its vertical form can't be looked up.
  if (!m_is_horizontal && !wanted.is_glyph_index) TurnForVerticalText(wanted.value, glyph->outline.points);
  return glyph;
}

}  // namespace qox::PDF::Fnt
