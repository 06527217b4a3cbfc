/*
 * Chooses a font for plain text, measures it, breaks it into lines and writes them as text runs.
 * TakeLine does the wrapping for both BreakIntoLines and WriteText: they call it repeatedly with a
 * position that it moves forward. Widths are shares of the font size, so a room in points must be
 * divided by the size first. Lines are cut in the order in which the text is read, and only then
 * put in the order in which they are drawn. WriteText expects the caller to have begun the text
 * object and to end it.
 */
#include "annots/text/AppearanceText.h"

#include <cmath>
#include <set>

#include "base/core/Exception.h"
#include "base/text/BIDIwrap.h"
#include "base/text/Unicode.h"
#include "pdf/font/FontSubst.h"
#include "pdf/font/StandardFonts.h"
#include "pdf/font/UnfinishedFonts.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

bool IsLineBreak(char16_t unit) { return unit == '\n' || unit == '\r'; }

// Tabs and line breaks count as blanks, being below the space, but a null unit does not. The
// ranges also hold zero-width and direction marks, such as U+200B and U+200F.
bool IsBlank(char16_t unit) {
  return unit == ' ' || (unit >= 1 && unit < ' ') || unit == 0xA0 || (unit >= 0x2000 && unit <= 0x200F) ||
         (unit >= 0x2028 && unit <= 0x202F) || (unit >= 0x206A && unit <= 0x206F);
}

// A line may end behind it.
bool EndsWord(char16_t unit) {
  constexpr std::u16string_view kPunctuation = u",.\uFF0C\uFF0E\u060C";
  // Scripts with ideographs put no spaces between words, so a line may end behind each such
  // character. The first range takes in kana as well.
  const bool is_ideograph = (unit >= 0x2E80 && unit <= 0x9FFF) || (unit >= 0xF900 && unit <= 0xFAFF);
  return IsBlank(unit) || is_ideograph || kPunctuation.find(unit) != std::u16string_view::npos;
}

bool IsSecondHalf(char16_t unit) { return unit >= 0xDC00 && unit <= 0xDFFF; }

// The line that begins there, without the blanks at its end; `at` becomes the place of the next one.
std::u16string_view TakeLine(std::u16string_view text, size_t& at, double room, TextWidths& widths) {
  const size_t begin = at;
  // Only the returned line loses its blanks; the next place is set apart from that, so trimming
  // never makes text come twice.
  const auto make = [&](size_t end, size_t next) {
    while (end > begin && IsBlank(text[end - 1])) --end;
    at = next;
    return text.substr(begin, end - begin);
  };
  double width = 0;
  size_t word = begin;  // where the last one starts that can go on the next line
  for (size_t i = begin; i < text.size(); ++i) {
    if (IsLineBreak(text[i])) {
      // CR LF is one break, but two equal units are two breaks with an empty line between them.
      const bool is_pair = i + 1 < text.size() && IsLineBreak(text[i + 1]) && text[i] != text[i + 1];
      return make(i, i + (is_pair ? 2 : 1));
    }
    width += widths.Of(text[i]);
    // The small tolerance keeps rounding in the sum from wrapping a line that just fits. At least
    // one unit is taken, or else the callers' loops would never end. Blanks may stick out because
    // they are trimmed, and a surrogate pair is not cut in two.
    if (width > room + 1e-7 && i > begin && !IsBlank(text[i]) && !IsSecondHalf(text[i])) {
      // With a room of five equal letters, "ab cdef" overflows at "e" and breaks behind the blank,
      // giving "ab" and then "cdef". "abcdefg" has no such place and is cut into "abcde" and "fg".
      const size_t end = word > begin ? word : i;
      return make(end, std::min(text.find_first_not_of(u' ', end), text.size()));
    }
    if (EndsWord(text[i])) word = i + 1;
  }
  return make(text.size(), text.size());
}

size_t CountLines(double height, double line_height) {
  // A last line counts if more than a fifth of it fits. With lines of 14.4, a height of 33 leaves
  // 4.2 and gives three lines, while 30 leaves 1.2 and gives two. The upper limit keeps the cast
  // in range.
  const double whole = std::floor(height / line_height);
  const bool has_room = height - whole * line_height > 0.2 * line_height;
  return static_cast<size_t>(std::clamp(whole + has_room, 0., 1e6));
}

UString TrimBlanks(std::u16string_view text) {
  // Text is dropped only if it is blank throughout, so that a rest of mere blanks counts as
  // nothing left. Any other text keeps its blanks, even those at its ends.
  const bool is_blank = std::ranges::all_of(text, [](char16_t unit) { return IsBlank(unit); });
  return is_blank ? UString() : UString(text.data(), static_cast<int>(text.size()));
}

// The name that a form's resources have for a font.
StringRef GetLongName(StringRef name) {
  constexpr std::pair<const char*, const char*> kNames[] = {
      {"Helv", "Helvetica"}, {"HeBo", "Helvetica-Bold"}, {"TiRo", "Times-Roman"},  {"TiBo", "Times-Bold"},
      {"Cour", "Courier"},   {"CoBo", "Courier-Bold"},   {"ZaDb", "ZapfDingbats"}, {"Symb", "Symbol"}};
  for (const auto& [short_name, long_name] : kNames)
    if (name == short_name) return long_name;
  return name;
}

}  // namespace

Font FindTextFont(SDF::Document& doc, StringRef name, const UString& text) {
  const StringRef long_name = GetLongName(name);
  const Font::StandardType1Font standard = Fnt::GetBase14IndexFromName(long_name);
  if (standard != Font::e_null) {
    // The document keeps one font object for each standard font under this key, so repeated calls
    // share it. One that has been freed is replaced.
    const std::string key = "Standard_" + std::to_string(standard);
    SDF::Obj* const known = doc.Part<UnfinishedFonts>().Find(key);
    const Font font = known && !known->IsFree() ? Font(known) : Font::Create(doc, standard);
    if (!known || known->IsFree()) doc.Part<UnfinishedFonts>().Put(key, *font.GetSDFObj());
    // Control characters are not drawn, so a missing code for them is no reason to turn down the
    // standard font.
    const auto has_code = [&](char16_t unit) {
      uint32_t code;
      return unit < ' ' || font.MapToCharcode(unit, code);
    };
    if (standard == Font::e_zapf_dingbats || std::ranges::all_of(text.Body(), has_code)) return font;
  }
  // Reached when the name is not a standard one or that font lacks a character of the text.
  return Fnt::CreateSubstFont(doc, long_name, &text.Body());
}

double TextWidths::Of(char16_t unit) {
  const auto [known, is_new] = m_widths.try_emplace(unit, 0);
  // Glyph widths come in thousandths of the font size. Each is measured once and kept, even when
  // it is zero.
  if (is_new) known->second = Measure(unit) / 1000;
  return known->second;
}

double TextWidths::Of(std::u16string_view text) {
  double sum = 0;
  for (const char16_t unit : text) sum += Of(unit);
  return sum;
}

double TextWidths::Measure(char16_t unit) const {
  const bool ends_pair = (unit & 0xFC00) == 0xDC00;  // its first half has the width of both
  if (IsLineBreak(unit) || ends_pair) return 0;
  uint32_t code = unit;
  // For composite fonts and Zapf Dingbats the unit itself serves as the code. Elsewhere a
  // character without a code gets the width of code 0.
  const bool has_codes = m_font.IsSimple() && m_font.GetStandardType1FontType() != Font::e_zapf_dingbats;
  if (has_codes && !m_font.MapToCharcode(unit, code)) code = 0;
  return m_font.GetWidth(code);
}

std::vector<std::u16string_view> BreakIntoLines(std::u16string_view text, double room, size_t most,
                                                TextWidths& widths) {
  std::vector<std::u16string_view> lines;
  // Text beyond the greatest number of lines is left out, and the views point into the caller's
  // text, which must outlive them.
  for (size_t at = 0; at < text.size() && lines.size() < most;) lines.push_back(TakeLine(text, at, room, widths));
  return lines;
}

std::vector<UString> GetCaptionLines(const UString& caption) {
  std::vector<UString> lines;
  const std::u16string_view text = caption.Body();
  // The comparison lets the end itself start a line: an empty caption gives one empty line, and
  // "a\n" gives "a" and an empty one.
  for (size_t at = 0; at <= text.size();) {
    const size_t end = std::min(text.find_first_of(u"\r\n", at), text.size());
    lines.push_back(ToDrawnOrder(UString(UStringRef(text.substr(at, end - at)))));
    at = end + (text.substr(end).starts_with(u"\r\n") ? 2 : 1);
  }
  return lines;
}

TextExtent MeasureText(const UString& text, const Font& font, double size) {
  TextWidths widths(font);
  TextExtent extent;
  size_t at = 0;
  // The body runs at least once, so even an empty text is one line high: 12 at size 10.
  do {
    const size_t end = std::min(text.Body().find_first_of(u"\r\n", at), text.Body().size());
    extent.width = std::max(extent.width, widths.Of(text.Body().substr(at, end - at)) * size);
    extent.height += size * kLineHeight;
    at = end + 1;
  } while (at <= text.Body().size());
  return extent;
}

InkRange GetInkRange(const UString& text, const Font& font, double size) {
  InkRange range;
  GlyphOutline outline;
  std::set<char16_t> known;
  for (const char16_t unit : text.Body()) {
    uint32_t code = unit;
    // Repeated characters cannot widen the range, so each is looked up once.
    if (!known.insert(unit).second || (font.IsSimple() && !font.MapToCharcode(unit, code))) continue;
    if (!font.GetGlyphPath(code, outline)) continue;
    for (size_t i = 1; i < outline.points.size(); i += 2) {  // outlines grow downwards
      range.bottom = std::min(range.bottom, -outline.points[i]);
      range.top = std::max(range.top, -outline.points[i]);
    }
  }
  // Outlines are in font units: with 1000 to the em, a top of 700 at size 12 becomes 8.4.
  const double scale = size / font.GetUnitsPerEm();
  return {range.bottom * scale, range.top * scale};
}

UString ToDrawnOrder(const UString& line, bool from_right) {
  // Scripts that run from the right start at U+0590, so lines wholly below it need no reordering.
  if (std::ranges::all_of(line.Body(), [](char16_t unit) { return unit < 0x590; })) return line;
  try {
    return ICU::LogicalToVisual(line, from_right);
  } catch (const Common::Exception&) {  // a broken text costs no more than the order
    return line;
  }
}

// Takes the direction from this line alone, whereas WriteText passes on that of the whole text.
UString ToDrawnOrder(const UString& line) { return ToDrawnOrder(line, ICU::RunsFromRight(line.Body())); }

WrittenText WriteText(const UString& text, const TextBox& box, ElementBuilder& builder, ElementWriter& out) {
  const double width = std::abs(box.rect.x2 - box.rect.x1), height = std::abs(box.rect.y2 - box.rect.y1);
  const double size = box.size, line_height = std::max(size, 1.) * kLineHeight;
  const std::u16string_view whole = text.Body();
  if (whole.empty()) return {{}, box.rect.y2};
  // In a box narrower than half the font size nothing is written and the whole text comes back as
  // the rest.
  if (!(size > 0) || width < size / 2) return {text, box.rect.y2};

  GState& state = builder.Path().State();
  state.SetFont(box.font, size);
  const bool from_right = ICU::RunsFromRight(whole);
  TextWidths widths(box.font);
  // Usually 0.8 of the size. Boxes about as high as the font get more: at size 12, a height of
  // 14.4 gives 9.6, 13.2 gives 10.8, and 12 gives the full 12.
  const double first = size * std::clamp(1 - std::abs(height / size - 1), 0.8, 1.);  // of the top line's baseline
  size_t at = 0, lines = 0;
  for (const size_t most = CountLines(height, line_height); lines < most && at < whole.size(); ++lines) {
    const std::u16string_view line = TakeLine(whole, at, width / size, widths);
    // An empty line writes no run, but the loop still counts it, so it keeps its height.
    if (line.empty()) continue;
    const UString drawn = ToDrawnOrder(UString(line.data(), static_cast<int>(line.size())), from_right);
    const double room = std::max(width - widths.Of(drawn.Body()) * size, 0.);
    const double x = box.rect.x1 + (box.align == 1 ? room / 2 : box.align == 2 ? room : 0);
    // At size 12 with the top at 100 and ample height, the baselines are 90.4, then 76.
    const double y = box.rect.y2 - first - static_cast<double>(lines) * size * kLineHeight;
    Element& run = builder.CreateTextRunFromUString(drawn, box.font);
    run.SetTextMatrix({1, 0, 0, 1, x, y});
    out.WriteElement(run);
  }
  return {TrimBlanks(whole.substr(at)), std::max(box.rect.y1, box.rect.y2 - static_cast<double>(lines) * line_height)};
}

}  // namespace qox::PDF
