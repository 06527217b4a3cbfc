// Text of metafiles. Fonts are found by fontconfig: one that has the letters comes before one with the right name.
#include <fontconfig/fontconfig.h>
#include <unicode/ucnv.h>

#include <algorithm>
#include <map>
#include <memory>
#include <mutex>
#include <numbers>
#include <set>
#include <tuple>

#include "base/core/Exception.h"
#include "base/text/Unicode.h"
#include "graphics/font/SymbolFonts.h"
#include "graphics/metafile/DeviceContext.h"

namespace qox::Meta {

namespace {

// Turns the 8-bit text of a metafile into characters and puts their glyphs on the page, or into
// the path that is being made. Write leads most of this: it replaces the codes of symbol fonts,
// chooses a face, sets the glyphs in a line and maps that line to the page with one matrix. Until
// then, places in a line count in sizes of the letters. Font::Decode keeps steps and letters
// matched one to one, as Write needs them. Answers about font files are shared by all contexts
// behind a lock, while the faces found with them stay with one context.
constexpr double kAscent = 0.905, kDescent = 0.212, kLine = kAscent + kDescent;  // of usual fonts, in their sizes

// The function that frees is part of the type, so the pointer carries no deleter of its own.
// unique_ptr doesn't call it for null, so a failed creation needs no extra test.
template <class T, void (*Free)(T*)>
struct Freer {
  void operator()(T* object) const { Free(object); }
};
using Pattern = std::unique_ptr<FcPattern, Freer<FcPattern, FcPatternDestroy>>;
using Letters = std::unique_ptr<FcCharSet, Freer<FcCharSet, FcCharSetDestroy>>;

// Of the font "MT Extra", from which formulas take dots
constexpr std::pair<char32_t, char32_t> kFormulaSigns[] = {{U'K', U'\u2026'}, {U'L', U'\u22EF'}, {U'M', U'\u22EE'},
                                                           {U'N', U'\u22F0'}, {U'O', U'\u22F1'}, {U'h', U'\u210F'},
                                                           {U'l', U'\u2113'}};

// Symbol fonts draw Greek letters and signs at the codes of others. Letters and signs that usual fonts have, too, come
// from these, which can be slanted.
void ShowSymbols(Font& font, std::u32string& text) {
  // One character at or above this, such as U+2026, keeps the symbol font for the whole text.
  constexpr char32_t kBehindGreek = 0x400;
  const bool is_for_formulas = font.family == "MT Extra";
  const StringRef family = font.family == "Euclid Symbol" ? "Symbol" : StringRef(font.family);
  const FontSupport::EncodingTable* table = FontSupport::GetSymbolTable(FontSupport::GetSymbolFontNumber(family));
  if (!table && !is_for_formulas) return;
  for (char32_t& letter : text) {
    // Codes come as plain bytes or moved up to U+F000: U+F061 and U+0061 both look up 0x61. Other
    // characters are real ones already and stay.
    if (letter >= 0x100 && letter >> 8 != 0xF0) continue;
    const char32_t code = letter & 0xFF;
    const auto* const sign = std::ranges::find(kFormulaSigns, code, &std::pair<char32_t, char32_t>::first);
    // A table goes before the formula signs. 0 means that nothing is known for the code, and the
    // letter stays as it was.
    const char32_t shown = table ? (*table)[code] : sign == std::end(kFormulaSigns) ? 0 : sign->second;
    if (shown) letter = shown;
  }
  if (std::ranges::all_of(text, [](char32_t letter) { return letter < kBehindGreek; })) font.family = "Times New Roman";
}

// Texts with letters of the same scripts share a face: it takes long to find one.
std::string MakeFaceKey(const Font& font, const std::u32string& text) {
  // A page is 256 characters, and the set sorts them, so the order of letters doesn't matter: a
  // bold Arial text of "a" and U+03B1 gives "Arial* 0 3". Two texts with one key may still need
  // different faces, which Write checks.
  std::set<char32_t> pages;
  for (const char32_t letter : text) pages.insert(letter >> 8);
  std::string key = font.family + (font.is_bold ? "*" : "") + (font.is_italic ? "/" : "");
  for (const char32_t page : pages) key += ' ' + std::to_string(page);
  return key;
}

struct FontFile {
  std::string path;  // empty: this machine has no fonts
  int index = 0;     // of the font in its file
  // The file has no bold letters, so whoever draws them must thicken them.
  bool is_made_bold = false;
  double slant = 0;
};

// Gives an empty path when fontconfig finds nothing. What it returns belongs to the answer, which
// is freed at the end, so the path is copied.
FontFile AskForFont(const Font& font, const std::set<char32_t>& text) {
  const Pattern pattern(FcPatternCreate());
  const Letters letters(FcCharSetCreate());
  for (const char32_t letter : text) FcCharSetAddChar(letters.get(), letter);
  FcPatternAddCharSet(pattern.get(), FC_CHARSET, letters.get());
  FcPatternAddString(pattern.get(), FC_FAMILY, reinterpret_cast<const FcChar8*>(font.family.c_str()));
  FcPatternAddInteger(pattern.get(), FC_WEIGHT, font.is_bold ? FC_WEIGHT_BOLD : FC_WEIGHT_NORMAL);
  FcPatternAddInteger(pattern.get(), FC_SLANT, font.is_italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
  // FcFontMatch expects both substitutions before it: first the rules of the configuration, then
  // defaults for what is still open.
  FcConfigSubstitute(nullptr, pattern.get(), FcMatchPattern);
  FcDefaultSubstitute(pattern.get());
  FcResult result;
  const Pattern answer(FcFontMatch(nullptr, pattern.get(), &result));
  FontFile file;
  FcChar8* path = nullptr;
  if (!answer || FcPatternGetString(answer.get(), FC_FILE, 0, &path) != FcResultMatch) return file;
  file.path = reinterpret_cast<const char*>(path);
  FcPatternGetInteger(answer.get(), FC_INDEX, 0, &file.index);
  FcBool is_made_bold = FcFalse;
  if (FcPatternGetBool(answer.get(), FC_EMBOLDEN, 0, &is_made_bold) == FcResultMatch) file.is_made_bold = is_made_bold;
  FcMatrix* matrix = nullptr;
  // The matrix makes upright letters lean where the font has no italic ones: with xy = 0.2, a
  // point at height 1 moves 0.2 to the right.
  if (FcPatternGetMatrix(answer.get(), FC_MATRIX, 0, &matrix) == FcResultMatch) file.slant = matrix->xy;
  return file;
}

// Documents may have thousands of formulas that are pictures. They ask for the same few fonts.
FontFile FindFontFile(const Font& font, const std::u32string& text) {
  constexpr size_t kMostKept = 1000;
  using Question = std::tuple<std::string, bool, bool, std::set<char32_t>>;
  // The map is made with new and not destroyed, so it can still be used while the program ends.
  static std::mutex lock;
  static auto& known = *new std::map<Question, FontFile>;
  // The exact letters count here, not their pages, but neither their order nor repeats: "aab" and
  // "ba" are one question.
  const Question question(font.family, font.is_bold, font.is_italic, {text.begin(), text.end()});
  {
    const std::lock_guard locked(lock);
    if (const auto found = known.find(question); found != known.end()) return found->second;
  }
  // The lock is open while fontconfig searches, so others can go on. Two threads may then ask the
  // same; emplace keeps the first answer. An empty answer is kept, too.
  FontFile file = AskForFont(font, std::get<3>(question));
  const std::lock_guard locked(lock);
  // Found files are returned as copies, so emptying the map harms no one who asked before.
  if (known.size() >= kMostKept) known.clear();
  known.emplace(question, file);
  return file;
}

// Shifted by 11 bits, 0xD800 to 0xDFFF all give 0x1B, while 0xE000 gives 0x1C.
bool IsCharacter(char32_t letter) { return letter >> 11 != 0x1B && letter <= 0x10FFFF; }

}  // namespace

// Halves of surrogate pairs are no characters.
std::string ToUtf8(const std::u32string& text) {
  std::string utf8;
  for (const char32_t letter : text) {
    // A zero ends the text, as it does in C strings.
    if (!letter) break;
    const uint32_t code_point = IsCharacter(letter) ? letter : 0xFFFD;
    utf8 += Uni::FromUTF32(&code_point, 1, false);
  }
  return utf8;
}

namespace {

// Text of Chinese, Japanese and Korean, where higher bytes begin letters of two
std::u32string DecodePairs(const char* encoding, std::span<const uint8_t> text, std::vector<double>& steps) {
  UErrorCode error = U_ZERO_ERROR;
  // When the converter can't be opened, the error keeps the loop from running, and the text is
  // empty.
  const std::unique_ptr<UConverter, Freer<UConverter, ucnv_close>> converter(ucnv_open(encoding, &error));
  std::u32string letters;
  std::vector<double> summed;
  const char *at = reinterpret_cast<const char*>(text.data()), *const end = at + text.size();
  while (U_SUCCESS(error) && at < end) {
    const char* const begin = at;
    // Reading moves `at` behind the bytes of this letter, which tells how many steps belong to it.
    // Bytes 41 82 A0 in windows-932 with steps 5, 6, 7 become two letters with steps 5 and 13.
    letters += static_cast<char32_t>(ucnv_getNextUChar(converter.get(), &at, end, &error));
    double sum = 0;
    for (const char* byte = begin; byte < at; ++byte) {
      const auto index = static_cast<size_t>(byte - reinterpret_cast<const char*>(text.data()));
      // Bytes without a step add nothing.
      if (index < steps.size()) sum += steps[index];
    }
    summed.push_back(sum);
  }
  // Empty steps must stay empty, for Write then takes the widths of the font.
  if (!steps.empty()) steps = std::move(summed);
  return letters;
}

}  // namespace

// Charsets with one byte to a letter leave the steps as they are, since these fit already. A
// charset that neither list has is read as Windows-1252.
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
  // Bytes of this charset keep their numbers, which ShowSymbols looks up later. So do bytes for
  // which a table has 0.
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

// Glyphs in a line, each at the end of the one before, as far as the font tells. The last place is behind them.
struct Line {
  std::vector<Letter> letters;
  double end = 0;
};

// Widths are rounded to thousandths of the size: an advance of 1229 in a font of 2048 units
// becomes 0.6. An unknown advance counts as 0.
Line SetInLine(const FT::FreeTypeFace& face, const std::u32string& text) {
  Line line;
  const double units = std::max(face.GetUnitsPerEm(), 1u);
  for (const char32_t letter : text) {
    uint32_t glyph = face.GetGlyphIndex(letter);
    if (!glyph) glyph = face.GetGlyphIndex(face.MapSymbolCode(letter));
    // A letter without a glyph is kept with glyph 0. So the line stays as long as the text, which
    // SpaceOut relies on, and Write can see that something is missing.
    line.letters.push_back({glyph, letter, line.end});
    line.end += std::nearbyint(face.GetGlyphAdvance(glyph).value_or(0) * 1000 / units) / 1000;
  }
  return line;
}

// Needs a step for each letter and a size other than 0. Steps are logical lengths: 6 and 8 at size
// 10 give places 0 and 0.6, with the end at 1.4.
void SpaceOut(Line& line, std::span<const double> steps, double size) {
  line.end = 0;
  for (size_t i = 0; i < line.letters.size(); ++i) {
    line.letters[i].place = line.end;
    line.end += steps[i] / size;
  }
}

}  // namespace

DeviceContext::ChosenFace DeviceContext::ChooseFace(const Font& shown, const std::u32string& text) {
  const FontFile file = FindFontFile(shown, text);
  if (file.path.empty()) return {};
  FT::FaceRequest request;
  request.data_name = file.path;
  request.font_name = std::to_string(file.index);
  FontSupport::FontFaceInfo any;
  any.remember = false;
  try {
    constexpr FT::FaceSize kSize{64};
    return {m_fonts.GetFace(request, any, kSize), file.is_made_bold, file.slant};
  } catch (const Common::BadAllocException&) {
    // Shortage of memory says nothing about the font, so it goes on to the caller.
    throw;
  } catch (const Common::Exception&) {
    return {};  // a font that can't be read
  }
}

// Text in a path is part of it.
void DeviceContext::AddOutlines(const ChosenFace& chosen, std::span<const Letter> letters, const Matrix2D& matrix) {
  // Brings outlines from the units of the font to size 1. The minus below turns their y round,
  // since the matrix takes heights that count upwards.
  const double unit = 1.0 / std::max(chosen.face->GetUnitsPerEm(), 1u);
  GlyphOutline outline;
  for (const Letter& letter : letters) {
    if (!chosen.face->GetGlyphPath(letter.glyph, true, outline)) continue;
    const Matrix2D m = matrix * Matrix2D(unit, 0, 0, -unit, letter.place, 0);
    std::vector<double>& points = outline.points;
    for (size_t i = 0; i + 1 < points.size(); i += 2) m.Mult(&points[i], &points[i + 1]);
    const double* at = points.data();
    for (const uint8_t code : outline.codes) {
      if (code == e_moveto) m_path.MoveTo(at[0], at[1]);
      if (code == e_lineto) m_path.LineTo(at[0], at[1]);
      if (code == e_cubicto) m_path.CubicTo(at[0], at[1], at[2], at[3], at[4], at[5]);
      if (code == e_closepath) m_path.Close();
      // Each code uses up its own share of the numbers, so this step must follow for all codes.
      at += GetPointNumbers(code);
    }
  }
}

// Takes places and thickness of the page, unlike the drawing methods for logical ones, and ignores
// the colour operation of pens.
void DeviceContext::DrawRule(Point begin, Point end, double thickness) {
  PathStorage path;
  path.MoveTo(begin.x, begin.y);
  path.LineTo(end.x, end.y);
  const PathLine line{text_color, Mix::copy, thickness};
  m_page.DrawPath(path, nullptr, &line);
}

void DeviceContext::Write(Point at, std::u32string text, std::span<const double> steps) {
  while (!text.empty() && text.back() == 0) text.pop_back();
  const auto is_control = [](char32_t letter) { return letter < ' '; };
  if (steps.empty())
    std::erase_if(text, is_control);
  else
    std::ranges::replace_if(text, is_control, U' ');  // each letter keeps its own step
  // Replaces one for one, so the steps still fit.
  std::ranges::replace_if(text, std::not_fn(IsCharacter), U'\uFFFD');
  if (text.empty()) return;
  // A copy, because ShowSymbols may change the family, and the font of the state must outlast this
  // text.
  Font shown = font;
  ShowSymbols(shown, text);

  // Letters stand upright, whatever the axes do, but for turns of the world.
  const Point scale = GetScale();
  const Matrix2D& world = coordinates.world;
  // Angles count against the clock while y grows downwards, hence the minus: 90 degrees give c = 0
  // and s = -1, a baseline towards smaller y.
  const double angle = -font.angle * std::numbers::pi / 180, c = std::cos(angle), s = std::sin(angle);
  // Read from the right: the turn of the font, the world, the axes without their signs, then the
  // page. Shifts are left out, as the place is added at the end.
  const Matrix2D turned = Matrix2D(m_device.m_a, m_device.m_b, m_device.m_c, m_device.m_d) *
                          Matrix2D(std::abs(scale.x), 0, 0, std::abs(scale.y)) *
                          Matrix2D(world.m_a, world.m_b, world.m_c, world.m_d) * Matrix2D(c, s, -s, c);
  // Heights of -20 and 22.34 both give letters of 20, for 22.34 / 1.117 = 20. Height 0 gives 12
  // dots before the world scales them.
  const double height = font.height < 0 ? -font.height : font.height > 0 ? font.height / kLine : 12 / std::abs(scale.y);
  const Matrix2D size = turned * Matrix2D(height, 0, 0, height);
  // Letters without an area can't be seen. The test also makes sure that the matrix for moving the
  // position can be inverted. It is negated because comparisons with NaN are false.
  if (!(std::abs(size.m_a * size.m_d - size.m_b * size.m_c) > 1e-9)) return;  // also for what is no number
  // An empty answer is remembered as well, so a font that wasn't found isn't searched for again
  // under the same key.
  const auto find_font = [&](const std::string& key) {
    const auto [known, is_new] = m_faces.try_emplace(key);
    if (is_new) known->second = ChooseFace(shown, text);
    return known->second;
  };
  const std::string key = MakeFaceKey(shown, text);
  ChosenFace chosen = find_font(key);
  if (!chosen.face) return;
  Line line = SetInLine(*chosen.face, text);
  if (std::ranges::count(line.letters, 0u, &Letter::glyph) > 0) {  // the face was chosen for another text
    // "a" and "é" share page 0, so the face chosen for one may lack the other. The whole text in
    // the key asks anew for exactly these letters.
    const ChosenFace better = find_font(key + ToUtf8(text));
    if (better.face && better.face != chosen.face) line = SetInLine(*better.face, text), chosen = better;
  }
  // With fewer steps than letters, the widths of the font stay.
  if (steps.size() >= text.size()) SpaceOut(line, steps, height);

  // Bits of SetTextAlign. The middle contains the bit for right, and the baseline that for bottom,
  // so both fields are masked and compared as a whole.
  constexpr uint32_t kMovesOn = 1, kRight = 2, kMiddle = 6, kBottom = 8, kBaseline = 24;
  const Point down_by_size{size.m_c, size.m_d}, end = Point{size.m_a, size.m_b} * line.end;
  const bool moves_on = text_place & kMovesOn;
  const uint32_t across = text_place & kMiddle, down = text_place & kBaseline;
  Point place = ToPage(moves_on ? position : at);
  if (across) place = place - end * (across == kRight ? 1 : 0.5);
  // Leads from the given place to the baseline. For letters of 20 it lies 18.1 below the top or
  // 4.24 above the bottom.
  place = place + down_by_size * (down == kBaseline ? 0 : down == kBottom ? -kDescent : kAscent);
  if (moves_on) {
    // The position is a logical place, so the end goes back through the matrix. This comes before
    // the test of the clip: hidden text moves the position, too.
    Point after = ToPage(position) + end;
    GetMatrix().Inverse().Mult(&after.x, &after.y);
    position = after;
  }
  if (clip && clip->hides_all) return;

  // The slant works first, on heights that count upwards, so tops lean forwards: with 0.2, a point
  // at height 0.7 moves by 0.14.
  const Matrix2D upright = Matrix2D(size.m_a, size.m_b, -size.m_c, -size.m_d, place.x, place.y) *
                           Matrix2D(1, 0, chosen.slant, 1);  // outlines count upwards
  // A path takes the bare outlines, without colour, made boldness or rules.
  if (m_has_path) return AddOutlines(chosen, line.letters, upright);
  m_page.SetClip(clip);
  m_page.Write({chosen.face, chosen.is_made_bold, text_color}, line.letters, upright);
  // Distances from the baseline in sizes, positive downwards: for letters of 20, the underline
  // lies 2.4 below, the strike 5.6 above, and both are 1.2 thick.
  for (const auto& [is_there, height_of_rule] : {std::pair(font.is_underlined, 0.12), {font.is_struck, -0.28}}) {
    const Point begin = place + down_by_size * height_of_rule;
    if (is_there) DrawRule(begin, begin + end, Length(down_by_size) * 0.06);
  }
}

}  // namespace qox::Meta
