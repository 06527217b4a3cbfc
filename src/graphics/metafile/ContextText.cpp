// Text of metafiles. Fonts are found by fontconfig: one that has the letters comes before one with the right name.
#include <cairo-ft.h>
#include <fontconfig/fontconfig.h>
#include <unicode/ucnv.h>

#include <memory>
#include <numbers>

#include "base/text/Unicode.h"
#include "graphics/font/SymbolFonts.h"
#include "graphics/metafile/DeviceContext.h"

namespace qox::Meta {

namespace {

using Common::Matrix2D;

constexpr double kAscent = 0.905, kDescent = 0.212, kLine = kAscent + kDescent;  // of usual fonts, in their sizes

template <class T, void (*Free)(T*)>
struct Freer {
  void operator()(T* object) const { Free(object); }
};
using Face = std::unique_ptr<cairo_font_face_t, Freer<cairo_font_face_t, cairo_font_face_destroy>>;
using Scaled = std::unique_ptr<cairo_scaled_font_t, Freer<cairo_scaled_font_t, cairo_scaled_font_destroy>>;
using Pattern = std::unique_ptr<FcPattern, Freer<FcPattern, FcPatternDestroy>>;
using Letters = std::unique_ptr<FcCharSet, Freer<FcCharSet, FcCharSetDestroy>>;

// Symbol fonts draw Greek letters and signs at the codes of others.
void ShowSymbols(const Font& font, std::u32string& text) {
  const FontSupport::EncodingTable* table = FontSupport::GetSymbolTable(FontSupport::GetSymbolFontNumber(font.family));
  if (!table) return;
  for (char32_t& letter : text)
    if (const uint32_t shown = letter < 0x100 || letter >> 8 == 0xF0 ? (*table)[letter & 0xFF] : 0) letter = shown;
}

Face ChooseFace(const Font& font, const std::u32string& text) {
  const Pattern pattern(FcPatternCreate());
  const Letters letters(FcCharSetCreate());
  for (const char32_t letter : text) FcCharSetAddChar(letters.get(), letter);
  FcPatternAddCharSet(pattern.get(), FC_CHARSET, letters.get());
  FcPatternAddString(pattern.get(), FC_FAMILY, reinterpret_cast<const FcChar8*>(font.family.c_str()));
  FcPatternAddInteger(pattern.get(), FC_WEIGHT, font.is_bold ? FC_WEIGHT_BOLD : FC_WEIGHT_NORMAL);
  FcPatternAddInteger(pattern.get(), FC_SLANT, font.is_italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
  return Face(cairo_ft_font_face_create_for_pattern(pattern.get()));
}

}  // namespace

std::string ToUtf8(const std::u32string& text) {
  std::string utf8;
  for (const char32_t letter : text) {
    if (!letter) break;
    const uint32_t code_point = letter;
    utf8 += Uni::FromUTF32(&code_point, 1, false);
  }
  return utf8;
}

namespace {

// Of Chinese, Japanese and Korean, where higher bytes begin letters of two
std::u32string DecodePairs(const char* encoding, Bytes text, std::vector<double>& steps) {
  UErrorCode error = U_ZERO_ERROR;
  const std::unique_ptr<UConverter, Freer<UConverter, ucnv_close>> converter(ucnv_open(encoding, &error));
  std::u32string letters;
  std::vector<double> summed;
  const char *at = reinterpret_cast<const char*>(text.data()), *const end = at + text.size();
  while (U_SUCCESS(error) && at < end) {
    const char* const begin = at;
    letters += static_cast<char32_t>(ucnv_getNextUChar(converter.get(), &at, end, &error));
    double sum = 0;
    for (const char* byte = begin; byte < at; ++byte) {
      const auto index = static_cast<size_t>(byte - reinterpret_cast<const char*>(text.data()));
      if (index < steps.size()) sum += steps[index];
    }
    summed.push_back(sum);
  }
  if (!steps.empty()) steps = std::move(summed);
  return letters;
}

}  // namespace

std::u32string Font::Decode(Bytes text, std::vector<double>& steps) const {
  using namespace FontSupport;
  constexpr std::pair<uint8_t, const char*> kPairs[] = {
      {128, "windows-932"}, {129, "windows-949"}, {134, "windows-936"}, {136, "windows-950"}};
  for (const auto& [known, encoding] : kPairs)
    if (known == charset) return DecodePairs(encoding, text, steps);
  constexpr std::pair<uint8_t, uint32_t> kTables[] = {
      {161, e_enc_cp1250 + 3}, {162, e_enc_cp1250 + 4}, {163, e_enc_cp1250 + 8},
      {177, e_enc_cp1250 + 5}, {178, e_enc_cp1250 + 6}, {186, e_enc_cp1250 + 7},
      {204, e_enc_cp1251},     {222, e_enc_cp874},      {238, e_enc_cp1250}};
  constexpr uint8_t kSymbols = 2;
  uint32_t number = e_enc_cp1252;
  for (const auto& [known, encoding] : kTables)
    if (known == charset) number = encoding;
  const EncodingTable table(number);
  std::u32string letters;
  for (const uint8_t byte : text)
    letters += charset == kSymbols || !table[byte] ? char32_t{byte} : static_cast<char32_t>(table[byte]);
  return letters;
}

void DeviceContext::Write(Point at, std::u32string text, std::span<const double> steps) {
  while (!text.empty() && text.back() == 0) text.pop_back();
  std::erase_if(text, [](char32_t letter) { return letter < ' '; });
  if (text.empty()) return;
  ShowSymbols(font, text);
  const Face face = ChooseFace(font, text);

  // Letters stand upright, whatever the axes do, but for turns of the world.
  const Point scale = GetScale();
  const Matrix2D& world = coordinates.world;
  const double angle = -font.angle * std::numbers::pi / 180, c = std::cos(angle), s = std::sin(angle);
  const Matrix2D turned = Matrix2D(m_device.m_a, m_device.m_b, m_device.m_c, m_device.m_d) *
                          Matrix2D(std::abs(scale.x), 0, 0, std::abs(scale.y)) *
                          Matrix2D(world.m_a, world.m_b, world.m_c, world.m_d) * Matrix2D(c, s, -s, c);
  const double height = font.height < 0 ? -font.height : font.height > 0 ? font.height / kLine : 12 / std::abs(scale.y);
  const Matrix2D size = turned * Matrix2D(height, 0, 0, height);
  if (!(std::abs(size.m_a * size.m_d - size.m_b * size.m_c) > 1e-9)) return;
  const cairo_matrix_t font_matrix{size.m_a, size.m_b, size.m_c, size.m_d, 0, 0}, identity{1, 0, 0, 1, 0, 0};
  cairo_font_options_t* options = cairo_font_options_create();
  cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
  const Scaled scaled(cairo_scaled_font_create(face.get(), &font_matrix, &identity, options));
  cairo_font_options_destroy(options);
  if (cairo_scaled_font_status(scaled.get()) != CAIRO_STATUS_SUCCESS) return;

  const std::string utf8 = ToUtf8(text);
  cairo_glyph_t* glyphs = nullptr;
  cairo_text_cluster_t* clusters = nullptr;
  int glyph_count = 0, cluster_count = 0;
  cairo_text_cluster_flags_t flags;
  if (cairo_scaled_font_text_to_glyphs(scaled.get(), 0, 0, utf8.data(), static_cast<int>(utf8.size()), &glyphs,
                                       &glyph_count, &clusters, &cluster_count, &flags) != CAIRO_STATUS_SUCCESS)
    return;
  const std::unique_ptr<cairo_glyph_t, Freer<cairo_glyph_t, cairo_glyph_free>> kept_glyphs(glyphs);
  const std::unique_ptr<cairo_text_cluster_t, Freer<cairo_text_cluster_t, cairo_text_cluster_free>> kept(clusters);

  Point end;
  if (steps.size() >= text.size() && static_cast<size_t>(glyph_count) == text.size()) {
    double along = 0;
    for (int i = 0; i < glyph_count; ++i) {
      glyphs[i].x = along * turned.m_a, glyphs[i].y = along * turned.m_b;
      along += steps[static_cast<size_t>(i)];
    }
    end = {along * turned.m_a, along * turned.m_b};
  } else {
    cairo_text_extents_t extents;
    cairo_scaled_font_glyph_extents(scaled.get(), glyphs, glyph_count, &extents);
    end = {extents.x_advance, extents.y_advance};
  }

  constexpr uint32_t kMovesOn = 1, kRight = 2, kMiddle = 6, kBottom = 8, kBaseline = 24;
  const bool moves_on = text_place & kMovesOn;
  Point place = ToPage(moves_on ? position : at);
  const uint32_t across = text_place & kMiddle, down = text_place & kBaseline;
  if (across) place = place - end * (across == kRight ? 1 : 0.5);
  const double drop = down == kBaseline ? 0 : down == kBottom ? -kDescent : kAscent;
  place = place + Point{size.m_c, size.m_d} * drop;
  for (int i = 0; i < glyph_count; ++i) glyphs[i].x += place.x, glyphs[i].y += place.y;
  if (moves_on) {
    Point after = ToPage(position) + end;
    GetMatrix().Inverse().Mult(&after.x, &after.y);
    position = after;
  }

  SetColor(text_color);
  cairo_set_scaled_font(m_page, scaled.get());
  cairo_show_text_glyphs(m_page, utf8.data(), static_cast<int>(utf8.size()), glyphs, glyph_count, clusters,
                         cluster_count, flags);
  for (const auto& [is_there, height_of_line] : {std::pair(font.is_underlined, 0.12), {font.is_struck, -0.28}}) {
    if (!is_there) continue;
    const Point begin = place + Point{size.m_c, size.m_d} * height_of_line;
    cairo_new_path(m_page);
    cairo_move_to(m_page, begin.x, begin.y);
    cairo_line_to(m_page, begin.x + end.x, begin.y + end.y);
    cairo_set_dash(m_page, nullptr, 0, 0);
    cairo_set_line_width(m_page, Length({size.m_c, size.m_d}) * 0.06);
    cairo_stroke(m_page);
  }
}

}  // namespace qox::Meta
