// Text of metafiles. Fonts are found by fontconfig: one that has the letters comes before one with the right name.
#include <cairo-ft.h>
#include <fontconfig/fontconfig.h>
#include <unicode/ucnv.h>

#include <algorithm>
#include <map>
#include <memory>
#include <numbers>
#include <set>
#include <tuple>

#include "base/text/Unicode.h"
#include "graphics/font/SymbolFonts.h"
#include "graphics/metafile/DeviceContext.h"

namespace qox::Meta {

namespace {

constexpr double kAscent = 0.905, kDescent = 0.212, kLine = kAscent + kDescent;  // of usual fonts, in their sizes

template <class T, void (*Free)(T*)>
struct Freer {
  void operator()(T* object) const { Free(object); }
};
using Face = std::unique_ptr<cairo_font_face_t, Freer<cairo_font_face_t, cairo_font_face_destroy>>;
using Scaled = std::unique_ptr<cairo_scaled_font_t, Freer<cairo_scaled_font_t, cairo_scaled_font_destroy>>;
using Pattern = std::unique_ptr<FcPattern, Freer<FcPattern, FcPatternDestroy>>;
using Letters = std::unique_ptr<FcCharSet, Freer<FcCharSet, FcCharSetDestroy>>;

// Of the font "MT Extra", from which formulas take dots
constexpr std::pair<char32_t, char32_t> kFormulaSigns[] = {{U'K', U'\u2026'}, {U'L', U'\u22EF'}, {U'M', U'\u22EE'},
                                                           {U'N', U'\u22F0'}, {U'O', U'\u22F1'}, {U'h', U'\u210F'},
                                                           {U'l', U'\u2113'}};

// Symbol fonts draw Greek letters and signs at the codes of others. Letters and signs that usual fonts have, too, come
// from these, which can be slanted.
void ShowSymbols(Font& font, std::u32string& text) {
  constexpr char32_t kBehindGreek = 0x400;
  const bool is_for_formulas = font.family == "MT Extra";
  const StringRef family = font.family == "Euclid Symbol" ? "Symbol" : StringRef(font.family);
  const FontSupport::EncodingTable* table = FontSupport::GetSymbolTable(FontSupport::GetSymbolFontNumber(family));
  if (!table && !is_for_formulas) return;
  for (char32_t& letter : text) {
    if (letter >= 0x100 && letter >> 8 != 0xF0) continue;
    const char32_t code = letter & 0xFF;
    const auto* const sign = std::ranges::find(kFormulaSigns, code, &std::pair<char32_t, char32_t>::first);
    const char32_t shown = table ? (*table)[code] : sign == std::end(kFormulaSigns) ? 0 : sign->second;
    if (shown) letter = shown;
  }
  if (std::ranges::all_of(text, [](char32_t letter) { return letter < kBehindGreek; })) font.family = "Times New Roman";
}

// Texts with letters of the same scripts share a face: it takes long to find one.
std::string MakeFaceKey(const Font& font, const std::u32string& text) {
  std::set<char32_t> pages;
  for (const char32_t letter : text) pages.insert(letter >> 8);
  std::string key = font.family + (font.is_bold ? "*" : "") + (font.is_italic ? "/" : "");
  for (const char32_t page : pages) key += ' ' + std::to_string(page);
  return key;
}

// The machine's answer names the file, so that cairo has nothing left to ask.
Pattern AskForFont(const Font& font, const std::set<char32_t>& text) {
  Pattern pattern(FcPatternCreate());
  const Letters letters(FcCharSetCreate());
  for (const char32_t letter : text) FcCharSetAddChar(letters.get(), letter);
  FcPatternAddCharSet(pattern.get(), FC_CHARSET, letters.get());
  FcPatternAddString(pattern.get(), FC_FAMILY, reinterpret_cast<const FcChar8*>(font.family.c_str()));
  FcPatternAddInteger(pattern.get(), FC_WEIGHT, font.is_bold ? FC_WEIGHT_BOLD : FC_WEIGHT_NORMAL);
  FcPatternAddInteger(pattern.get(), FC_SLANT, font.is_italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
  FcConfigSubstitute(nullptr, pattern.get(), FcMatchPattern);
  FcDefaultSubstitute(pattern.get());
  FcResult result;
  Pattern answer(FcFontMatch(nullptr, pattern.get(), &result));
  return answer ? std::move(answer) : std::move(pattern);  // a machine without fonts has none
}

// Documents may have thousands of formulas that are pictures. They ask for the same few fonts. Who draws holds the lock
// of cairo.
std::shared_ptr<cairo_font_face_t> ChooseFace(const Font& font, const std::u32string& text) {
  constexpr size_t kMostKept = 1000;
  using Question = std::tuple<std::string, bool, bool, std::set<char32_t>>;
  static auto& known = *new std::map<Question, std::shared_ptr<cairo_font_face_t>>;
  const Question question(font.family, font.is_bold, font.is_italic, {text.begin(), text.end()});
  if (known.size() >= kMostKept) known.clear();
  std::shared_ptr<cairo_font_face_t>& face = known[question];
  if (!face) face = Face(cairo_ft_font_face_create_for_pattern(AskForFont(font, std::get<3>(question)).get()));
  return face;
}

}  // namespace

// Halves of surrogate pairs are no characters.
std::string ToUtf8(const std::u32string& text) {
  std::string utf8;
  for (const char32_t letter : text) {
    if (!letter) break;
    const uint32_t code_point = letter >> 11 == 0x1B || letter > 0x10FFFF ? 0xFFFD : letter;
    utf8 += Uni::FromUTF32(&code_point, 1, false);
  }
  return utf8;
}

namespace {

// Text of Chinese, Japanese and Korean, where higher bytes begin letters of two
std::u32string DecodePairs(const char* encoding, std::span<const uint8_t> text, std::vector<double>& steps) {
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

std::u32string Font::Decode(std::span<const uint8_t> text, std::vector<double>& steps) const {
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

namespace {

// Null for a size that can't be drawn.
Scaled ScaleFace(cairo_font_face_t* face, const Matrix2D& size) {
  if (!(std::abs(size.m_a * size.m_d - size.m_b * size.m_c) > 1e-9)) return nullptr;
  const cairo_matrix_t font_matrix{size.m_a, size.m_b, size.m_c, size.m_d, 0, 0}, identity{1, 0, 0, 1, 0, 0};
  cairo_font_options_t* options = cairo_font_options_create();
  cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
  Scaled scaled(cairo_scaled_font_create(face, &font_matrix, &identity, options));
  cairo_font_options_destroy(options);
  return cairo_scaled_font_status(scaled.get()) == CAIRO_STATUS_SUCCESS ? std::move(scaled) : nullptr;
}

// The glyphs of a line of text, seen from the point where the first one stands on the baseline
class GlyphLine {
public:
  GlyphLine(cairo_scaled_font_t* font, const std::u32string& text) : m_font(font), m_text(ToUtf8(text)) {
    cairo_glyph_t* glyphs = nullptr;
    cairo_text_cluster_t* clusters = nullptr;
    m_is_whole =
        cairo_scaled_font_text_to_glyphs(font, 0, 0, m_text.data(), static_cast<int>(m_text.size()), &glyphs,
                                         &m_glyph_count, &clusters, &m_cluster_count, &m_flags) == CAIRO_STATUS_SUCCESS;
    m_glyphs.reset(glyphs);
    m_clusters.reset(clusters);
  }
  bool IsWhole() const { return m_is_whole; }
  bool LacksLetters() const {
    return std::any_of(m_glyphs.get(), m_glyphs.get() + m_glyph_count, [](const auto& glyph) { return !glyph.index; });
  }

  // Where the next letter would stand. The steps count along the baseline; they need a glyph for each letter.
  Point Space(std::span<const double> steps, size_t letters, Point along) {
    if (steps.size() < letters || static_cast<size_t>(m_glyph_count) != letters) {
      cairo_text_extents_t extents;
      cairo_scaled_font_glyph_extents(m_font, m_glyphs.get(), m_glyph_count, &extents);
      return {extents.x_advance, extents.y_advance};
    }
    double distance = 0;
    for (size_t i = 0; i < letters; ++i) {
      m_glyphs.get()[i].x = distance * along.x, m_glyphs.get()[i].y = distance * along.y;
      distance += steps[i];
    }
    return along * distance;
  }

  void Draw(Point place, cairo_t* page) {
    for (int i = 0; i < m_glyph_count; ++i) m_glyphs.get()[i].x += place.x, m_glyphs.get()[i].y += place.y;
    cairo_set_scaled_font(page, m_font);
    cairo_show_text_glyphs(page, m_text.data(), static_cast<int>(m_text.size()), m_glyphs.get(), m_glyph_count,
                           m_clusters.get(), m_cluster_count, m_flags);
  }

private:
  cairo_scaled_font_t* m_font;
  std::string m_text;
  std::unique_ptr<cairo_glyph_t, Freer<cairo_glyph_t, cairo_glyph_free>> m_glyphs;
  std::unique_ptr<cairo_text_cluster_t, Freer<cairo_text_cluster_t, cairo_text_cluster_free>> m_clusters;
  int m_glyph_count = 0, m_cluster_count = 0;
  cairo_text_cluster_flags_t m_flags{};
  bool m_is_whole;
};

void DrawRule(Point begin, Point end, double thickness, cairo_t* page) {
  cairo_new_path(page);
  cairo_move_to(page, begin.x, begin.y);
  cairo_line_to(page, end.x, end.y);
  cairo_set_dash(page, nullptr, 0, 0);
  cairo_set_line_width(page, thickness);
  cairo_stroke(page);
}

}  // namespace

void DeviceContext::Write(Point at, std::u32string text, std::span<const double> steps) {
  while (!text.empty() && text.back() == 0) text.pop_back();
  const auto is_control = [](char32_t letter) { return letter < ' '; };
  if (steps.empty())
    std::erase_if(text, is_control);
  else
    std::ranges::replace_if(text, is_control, U' ');  // each letter keeps its own step
  if (text.empty()) return;
  Font shown = font;
  ShowSymbols(shown, text);

  // Letters stand upright, whatever the axes do, but for turns of the world.
  const Point scale = GetScale();
  const Matrix2D& world = coordinates.world;
  const double angle = -font.angle * std::numbers::pi / 180, c = std::cos(angle), s = std::sin(angle);
  const Matrix2D turned = Matrix2D(m_device.m_a, m_device.m_b, m_device.m_c, m_device.m_d) *
                          Matrix2D(std::abs(scale.x), 0, 0, std::abs(scale.y)) *
                          Matrix2D(world.m_a, world.m_b, world.m_c, world.m_d) * Matrix2D(c, s, -s, c);
  const double height = font.height < 0 ? -font.height : font.height > 0 ? font.height / kLine : 12 / std::abs(scale.y);
  const Matrix2D size = turned * Matrix2D(height, 0, 0, height);
  const Point down_by_size{size.m_c, size.m_d};
  const auto find_font = [&](const std::string& key) {
    std::shared_ptr<cairo_font_face_t>& face = m_faces[key];
    if (!face) face = ChooseFace(shown, text);
    return ScaleFace(face.get(), size);
  };
  const std::string key = MakeFaceKey(shown, text);
  Scaled scaled = find_font(key);
  if (!scaled) return;
  GlyphLine line(scaled.get(), text);
  if (line.LacksLetters()) {  // the face was chosen for another text
    if (Scaled better = find_font(key + ToUtf8(text))) {
      line = GlyphLine(better.get(), text);
      scaled = std::move(better);
    }
  }
  if (!line.IsWhole()) return;
  const Point end = line.Space(steps, text.size(), {turned.m_a, turned.m_b});

  constexpr uint32_t kMovesOn = 1, kRight = 2, kMiddle = 6, kBottom = 8, kBaseline = 24;
  const bool moves_on = text_place & kMovesOn;
  const uint32_t across = text_place & kMiddle, down = text_place & kBaseline;
  Point place = ToPage(moves_on ? position : at);
  if (across) place = place - end * (across == kRight ? 1 : 0.5);
  place = place + down_by_size * (down == kBaseline ? 0 : down == kBottom ? -kDescent : kAscent);
  if (moves_on) {
    Point after = ToPage(position) + end;
    GetMatrix().Inverse().Mult(&after.x, &after.y);
    position = after;
  }

  CountClips();
  SetColor(text_color);
  line.Draw(place, m_page);
  for (const auto& [is_there, height_of_rule] : {std::pair(font.is_underlined, 0.12), {font.is_struck, -0.28}}) {
    const Point begin = place + down_by_size * height_of_rule;
    if (is_there) DrawRule(begin, begin + end, Length(down_by_size) * 0.06, m_page);
  }
}

}  // namespace qox::Meta
