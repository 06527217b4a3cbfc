/*
 * Draws the text of recorded drawings, either with a font that came along or with installed ones.
 * SetStyle and SetFont only store settings and clear m_format; the next drawing call lets Choose
 * work out the format and face from them, once for all text until the settings change. DrawGlyphs
 * takes recorded glyphs and DrawText shapes plain text, and both hand runs of a single face to
 * Draw, which adds the current style. Fonts from AddFont have to be there before the Choose that
 * needs them, since a face once looked for isn't sought again until the settings change.
 */
#include "convert/records/RecordedText.h"

#include <algorithm>
#include <cmath>

#include "base/text/Unicode.h"
#include "graphics/font/TextShaper.h"
#include "layout/values/Fine.h"

namespace qox::PDF {
namespace {

constexpr size_t kGlyphSize = 24, kListHead = 16;  // of recorded glyphs
constexpr Layout::Unit kLargestFont = 1 << 16;

int32_t ToPixels(int32_t length) {
  // The clamp comes first, so that the product stays within kMostUnits.
  return std::clamp(length, -Layout::kMostUnits / Layout::kFinePerUnit, Layout::kMostUnits / Layout::kFinePerUnit) * Layout::kFinePerUnit;
}

// The record tells the place, number, advance and character of a glyph, the letter spacing behind it, and how many
// characters it stands for.
ShapedGlyph ReadGlyph(const DrawingRecord& record, size_t at) {
  ShapedGlyph glyph;
  glyph.x = ToPixels(record.Get<int32_t>(at));
  glyph.y = ToPixels(record.Get<int32_t>(at + 4));
  glyph.glyph = record.Get<uint32_t>(at + 8);
  glyph.advance = ToPixels(record.Get<int32_t>(at + 12));
  glyph.character = record.Get<uint32_t>(at + 16);
  // The product may not fit into 16 bits, so it is limited before the cast.
  glyph.extra = static_cast<int16_t>(std::clamp(record.Get<int16_t>(at + 20) * Layout::kFinePerUnit, -32767, 32767));
  // Refuses numbers beyond Unicode and halves of surrogate pairs, which are no characters and
  // can't be written as UTF-8.
  if (glyph.character > 0x10FFFF || (glyph.character >= 0xD800 && glyph.character < 0xE000)) throw BadRecord();
  return glyph;
}

}  // namespace

void RecordedText::AddFont(StringRef name, StringRef file) {
  if (name.empty() || file.empty()) return;
  std::vector<unsigned char> bytes(file.Bytes(), file.Bytes() + file.size());
  // The first file of a name stays; a later one with the same name is dropped.
  m_files.try_emplace(name.ToStdString(), std::make_shared<const FT::FontData>(std::move(bytes)));
}

// Flags, size, letter spacing, stretch, colour, and colour and width of the outline; the font of this name is told once
// more by SetFont.
void RecordedText::SetStyle(const DrawingRecord& record) {
  constexpr uint32_t downwards = 1 << 14, upwards = 1 << 15, right_to_left = 1 << 16, drawing = 1 << 20;
  const auto flags = record.Get<uint32_t>(4);
  // When several flags are set, upwards wins over downwards, and both over right to left.
  m_course = flags & upwards         ? Course::upwards
             : flags & downwards     ? Course::downwards
             : flags & right_to_left ? Course::right_to_left
                                     : Course::left_to_right;
  m_is_drawing = flags & drawing;
  m_style.outline_color = record.Get<uint32_t>(28);
  // An outline whose colour has a top byte of zero gets no width.
  m_style.outline = m_style.outline_color >> 24 ? std::clamp(record.Get<int32_t>(32), 0, kLargestFont) : 0;
  m_style.size = std::clamp(record.Get<int32_t>(8), 1, kLargestFont);
  m_style.color = record.Get<uint32_t>(24);
  const auto stretch = record.Get<double>(16);
  // NaN fails both comparisons and gives 1 as well.
  m_stretch = stretch > 0.01 && stretch < 100 ? stretch : 1;
  // Makes Choose start again; otherwise text would go on in the old style.
  m_format = nullptr;
}

// The record tells how far the font reaches up and down, an address, which means nothing here, and the description of
// the font.
void RecordedText::SetFont(const DrawingRecord& record) {
  constexpr size_t description = 24;
  m_ascent = std::abs(record.GetOffset(0).x);
  m_descent = std::abs(record.GetOffset(0).y);
  m_wanted = FontSupport::FontFaceInfo::Deserialize(
      record.GetBytes(description, static_cast<size_t>(std::max(record.number, 0))));
  if (!Uni::IsStrictUTF8(m_wanted.family)) throw BadRecord();
  m_format = nullptr;
}

void RecordedText::Choose() {
  if (m_format) return;
  const bool is_bold = FontSupport::WeightOfCode(m_wanted.WeightCode()) >= 600;
  // A font without a family leaves the one chosen before.
  if (!m_wanted.family.empty()) m_style.font = m_wanted.family;
  m_style.flags = Layout::kUsualFeatures;
  if (is_bold) m_style.flags |= Layout::e_bold;
  if (m_wanted.IsItalic()) m_style.flags |= Layout::e_italic;
  m_format = m_fonts.Keep(m_style);
  m_own_face = nullptr;
  const std::string name = m_wanted.GetDisplayName();
  const auto file = std::ranges::find_if(m_files, [&](const auto& known) {
    // The file may have a number behind the font's name: Foo fits Foo and Foo12, but not Foo
    // Bold1. The min is needed because substr throws when it starts beyond the end of a shorter
    // name.
    const std::string_view rest = std::string_view(known.first).substr(std::min(name.size(), known.first.size()));
    return known.first.starts_with(name) && rest.find_first_not_of("0123456789") == rest.npos;
  });
  if (file == m_files.end()) return;
  FT::FaceRequest request;
  request.data_name = "drawing:" + file->first;
  FontSupport::FontFaceInfo any = m_wanted;
  any.coverage = {};
  // When loading throws, m_own_face stays null and DrawGlyphs turns to the installed fonts by
  // character.
  try {
    // The size is in 64ths of a point, so 12 points give 768.
    const auto size = static_cast<uint32_t>(std::lround(Layout::ToPoints(m_style.size) * 64));
    m_own_face = m_fonts.GetLibrary().GetFace(request, any, {size, Layout::kFaceResolution}, file->second);
  } catch (const Common::Exception&) {
    // A font that can't be read is none.
  }
}

std::optional<Matrix2D> RecordedText::GetTurn() const {
  switch (m_course) {
    case Course::right_to_left:
      return Matrix2D(-1, 0, 0, -1, 0, 0);
    case Course::upwards:
      return Matrix2D(0, -1, 1, 0, 0, 0);
    case Course::downwards:
      return Matrix2D(0, 1, -1, 0, 0, 0);
    case Course::left_to_right:
      break;
  }
  return {};
}

// Gives the glyphs of a turned line places along it. Some have such ones already, and the line ends at the pen.
void RecordedText::Straighten(std::vector<ShapedGlyph>& glyphs) const {
  // Needs at least one glyph; DrawGlyphs returns before this when there are none.
  const std::optional<Matrix2D> turn = GetTurn();
  if (!turn) return;
  const int32_t advance = glyphs[0].advance;
  // The places already run along the line when the second glyph stands one advance behind the
  // first, give or take less than a tenth. With an advance of 100, a distance of 105 counts and
  // 115 doesn't.
  const bool is_straight = glyphs.size() > 1 && std::abs(glyphs[1].x - glyphs[0].x - advance) * 10 < std::abs(advance);
  const int32_t end = glyphs.back().x;
  for (ShapedGlyph& glyph : glyphs) {
    if (is_straight) {
      // Shifts the line so that its last glyph stands at 0.
      glyph.x -= end;
      continue;
    }
    const int32_t x = glyph.x, y = glyph.y;
    // Uses the matrix of GetTurn transposed, which for a rotation is its inverse. On a line that
    // runs downwards, a glyph at (0, 50) comes to (50, 0).
    glyph.x = static_cast<int32_t>(x * turn->m_a + y * turn->m_b);
    glyph.y = static_cast<int32_t>(x * turn->m_c + y * turn->m_d);
  }
}

Layout::Area RecordedText::DrawGlyphs(const DrawingRecord& record) {
  const auto count = record.Get<uint64_t>(8);
  // Dividing the room that is left, rather than multiplying the count, can't overflow; the first
  // test keeps the subtraction from wrapping. A record of 64 bytes holds at most two glyphs.
  if (record.data.size() < kListHead || count > (record.data.size() - kListHead) / kGlyphSize) throw BadRecord();
  std::vector<ShapedGlyph> glyphs;
  for (size_t i = 0; i < count; ++i) glyphs.push_back(ReadGlyph(record, kListHead + i * kGlyphSize));
  if (glyphs.empty()) return {};
  Straighten(glyphs);
  Choose();
  // Taken now, because the glyphs may be moved away before the area is returned.
  const int32_t left = glyphs[0].x / Layout::kFinePerUnit, right = (glyphs.back().x + glyphs.back().advance) / Layout::kFinePerUnit;
  // With the drawing's own font the recorded glyph numbers hold and stay as they are.
  if (m_own_face) {
    Draw(std::move(glyphs), m_own_face);
    return {left, -m_ascent, right - left, m_ascent + m_descent};
  }
  std::vector<ShapedGlyph> part;  // of one face
  std::shared_ptr<FT::FreeTypeFace> face;
  for (ShapedGlyph& glyph : glyphs) {
    // Without a character there is nothing to find an installed glyph by.
    if (glyph.character == 0) continue;
    std::shared_ptr<FT::FreeTypeFace> next =
        m_fonts.Choose(m_format, Uni::FromUTF32(&glyph.character, 1, false))[0].face;
    // A change of face ends the run: glyphs for faces A, A, B are drawn as two with A and then one
    // with B.
    if (next != face && !part.empty()) Draw(std::exchange(part, {}), face);
    face = std::move(next);
    // Recorded numbers belong to another font, so the character is looked up in this face; glyphs
    // marked as none stay so.
    if (glyph.glyph != ShapedGlyph::kNoGlyph) glyph.glyph = face->GetGlyphIndex(glyph.character);
    part.push_back(glyph);
  }
  if (!part.empty()) Draw(std::move(part), face);
  return {left, -m_ascent, right - left, m_ascent + m_descent};
}

void RecordedText::DrawText(StringRef text) {
  Choose();
  int32_t x = 0;
  uint32_t begin = 0;
  TextShaper shaper;
  for (const Layout::FontPiece& piece : m_fonts.Choose(m_format, text)) {
    // Each piece is shaped from where the last one ended: after advances of 30 and 20 the next
    // begins at 50.
    const auto shaped =
        shaper.Shape(text.SubView(static_cast<int32_t>(begin), piece.end - begin), *piece.face, {.origin_x = x}).glyphs;
    for (const ShapedGlyph& glyph : shaped) x += glyph.advance;
    Draw(std::vector(shaped.begin(), shaped.end()), piece.face);
    begin = piece.end;
  }
}

void RecordedText::Draw(std::vector<ShapedGlyph> glyphs, std::shared_ptr<FT::FreeTypeFace> face) {
  m_output.AddGlyphs({.face = std::move(face),
                      .glyphs = glyphs,
                      .color = m_style.color,
                      .outline = m_style.outline,
                      .outline_color = m_style.outline_color,
                      .stretch = m_stretch,
                      .is_bold = (m_style.flags & Layout::e_bold) != 0,
                      .is_italic = (m_style.flags & Layout::e_italic) != 0,
                      .is_drawing = m_is_drawing});
}

}  // namespace qox::PDF
