/*
 * Reads the character settings of DrawingML text and turns them into the format the layout uses,
 * for one class of script at a time. A run can name a font for each class, so its text is first
 * cut by NextScriptSegment, and MakeTextFormat then makes the format of each piece from the class
 * found for it. Reading leaves unstated settings empty so that sources can be merged; the usual
 * font, size and line width come in only on conversion.
 */
#include "ooxml/drawing/text/FlowDmlRunProperties.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/values/Record.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace tok = XML::tok;
using Layout::ResolvedFormat;
using Layout::Underline;
using XML::Node;

// A kind that isn't listed, or not stated, ends as no underline through the fallback in
// MakeTextFormat.
constexpr TokenRow<Underline> kUnderlines[] = {
    {tok::words, Underline::words},
    {tok::sng, Underline::plain},
    {tok::dbl, Underline::two},
    {tok::heavy, Underline::thick},
    {tok::dotted, Underline::dots},
    {tok::dottedHeavy, Underline::thick_dots},
    {tok::dash, Underline::dashes},
    {tok::dashHeavy, Underline::thick_dashes},
    {tok::dashLong, Underline::long_dashes},
    {tok::dashLongHeavy, Underline::thick_long_dashes},
    {tok::dotDash, Underline::dash_dot},
    {tok::dotDashHeavy, Underline::thick_dash_dot},
    {tok::dotDotDash, Underline::dash_dot_dot},
    {tok::dotDotDashHeavy, Underline::thick_dash_dot_dot},
    {tok::wavy, Underline::wave},
    {tok::wavyHeavy, Underline::thick_wave},
    {tok::wavyDbl, Underline::two_waves},
};

constexpr StringRef kUsualFont = "Calibri";
// In hundredths of a point, as files state it: 18 points.
constexpr int32_t kUsualSize = 1800;
// In EMU, of which a point has 12700, so three quarters of a point.
constexpr XML::Emu kUsualLine = 9525;

// "+mj-ea" and the like lead to the theme.
StringRef FindFont(StringRef name, StringRef language, const FlowTheme& theme) {
  // After "+m" comes "j" for the major fonts, and anything else means the minor ones; the ending
  // picks the script. "+mj-ea" leaves "j-ea", the major East Asian font. A name without the prefix
  // is a real font and is returned as it is.
  StringRef rest = name;
  if (!rest.ConsumePrefix("+m")) return name;
  const ThemeFonts& fonts = rest.StartsWith("j") ? theme.major : theme.minor;
  const ThemeScript script = rest.EndsWith("-ea")   ? ThemeScript::east_asian
                             : rest.EndsWith("-cs") ? ThemeScript::complex
                                                    : ThemeScript::latin;
  return fonts.Choose(script, language);
}

// A class whose font is missing or empty takes the latin one. The usual font steps in only when no
// latin font is stated at all.
StringRef GetFont(const FlowDmlRunProperties& run, ScriptClass script) {
  const std::optional<StringRef>& own = script == ScriptClass::complex      ? run.complex
                                        : script == ScriptClass::east_asian ? run.east_asian
                                        : script == ScriptClass::symbol     ? run.symbol
                                                                            : run.latin;
  const StringRef font = own.value_or(StringRef());
  return font.empty() ? run.latin.value_or(kUsualFont) : font;
}

// Both ends belong to the range.
struct Range {
  uint32_t first, last;
};
// Classify asks the tables in the order latin, complex, shared, so the first one decides where
// they overlap: 0x2000 to 0x200B is latin although kShared holds it too.
constexpr Range kLatin[] = {{0x00, 0xA6},     {0xA9, 0xAF},     {0xB2, 0xB3},     {0xB5, 0xD6},     {0xD8, 0xF6},
                            {0xF8, 0x58F},    {0x10A0, 0x10FF}, {0x1200, 0x177F}, {0x1D00, 0x1FFF}, {0x2000, 0x200B},
                            {0x27C0, 0x2BFF}, {0xFB00, 0xFB17}, {0xFE50, 0xFE6F}};
constexpr Range kComplex[] = {{0x590, 0x109F},  {0x1780, 0x18AF}, {0x200C, 0x200F}, {0x202A, 0x202F},
                              {0xFB1D, 0xFB4F}, {0xFB50, 0xFDFF}, {0xFE70, 0xFEFC}};
// Signs that go by the language of the run.
constexpr Range kShared[] = {{0xA7, 0xA8}, {0xB1, 0xB1}, {0xB4, 0xB4}, {0xD7, 0xD7}, {0xF7, 0xF7}, {0x2000, 0x27BF}};

template <size_t N>
bool IsIn(const Range (&ranges)[N], uint32_t code_point) {
  return std::ranges::any_of(ranges, [=](Range r) { return code_point >= r.first && code_point <= r.last; });
}

// What no table claims ends as east_asian, so an ideograph such as 0x4E00 needs no entry. The
// curly quote 0x201C is only in kShared: it is latin in English text, but east_asian when the
// language starts with "zh".
ScriptClass Classify(uint32_t code_point, const FlowDmlRunProperties& run) {
  // kLatin would give the same answer; this spares plain text the search.
  if (code_point < 0x80) return ScriptClass::latin;
  // Symbol fonts keep their signs in this part of the private use area.
  if (code_point >= 0xF000 && code_point <= 0xF0FF) return ScriptClass::symbol;
  if (IsIn(kLatin, code_point)) return ScriptClass::latin;
  if (IsIn(kComplex, code_point)) return ScriptClass::complex;
  const StringRef language = run.language.value_or(StringRef());
  constexpr StringRef kEastAsian[] = {"zh", "ja", "ko", "ii"};
  const bool is_east_asian =
      std::ranges::any_of(kEastAsian, [&](StringRef start) { return language.StartsWith(start); });
  if (!is_east_asian && IsIn(kShared, code_point)) return ScriptClass::latin;
  constexpr uint32_t kDegree = 0xB0;
  // The degree sign also goes by the font: it leaves latin when the run names an East Asian font
  // itself. A theme name such as "+mn-ea" doesn't count, as BodyBuilder gives one to its text from
  // the start.
  const bool names_font = run.east_asian && !run.east_asian->StartsWith("+");
  return code_point == kDegree && !is_east_asian && !names_font ? ScriptClass::latin : ScriptClass::east_asian;
}

}  // namespace

FlowDmlRunProperties ReadTextProperties(const Node& properties, const opc::Part* part) {
  using Text = a::TextCharacterProperties;
  // A font element without a typeface counts as not stated, so an inherited font stays.
  const auto get_font = [&](XML::Name name) -> std::optional<StringRef> {
    const Node* font = properties.Child(name);
    return font ? font->Get(a::TextFont::typeface) : std::nullopt;
  };
  FlowDmlRunProperties run{.size = properties.Get(Text::sz),
                           .spacing = properties.Get(Text::spc),
                           .raise = properties.Get(Text::baseline),
                           .kerning = properties.Get(Text::kern),
                           .bold = properties.Get(Text::b),
                           .italic = properties.Get(Text::i),
                           .underline = properties.Get(Text::u),
                           .strike = properties.Get(Text::strike),
                           .capitals = properties.Get(Text::cap),
                           .fill = FindFill(properties, part),
                           .outline = {},
                           .highlight = {},
                           .latin = get_font(a::el::latin),
                           .east_asian = get_font(a::el::ea),
                           .complex = get_font(a::el::cs),
                           .symbol = get_font(a::el::sym),
                           .language = properties.Get(Text::lang),
                           .link = {}};
  if (const Node* line = properties.Child(a::el::ln)) run.outline = ReadOutline(*line, part);
  if (const Node* highlight = properties.Child(a::el::highlight)) run.highlight = FindColor(*highlight);
  if (const Node* link = properties.Child(a::el::hlinkClick)) {
    run.link = link->Get(a::Hyperlink::r_id);
    // The underline, and mostly the fill, of a link replace what was read above, so this has to
    // come after it.
    run.underline = tok::sng;
    if (!link->Child(a::el::extLst)) run.fill = FlowSolidFill{0xFF000000, tok::hlink, {}};  // else it keeps its colour
  }
  return run;
}

ResolvedFormat MakeTextFormat(const FlowDmlRunProperties& run, ScriptClass script, const ColorContext& colors) {
  ResolvedFormat format;
  format.language = run.language.value_or(StringRef()).ToStdString();
  // The language has to be stored before this, because the choice of a theme font reads it from
  // the format.
  format.font = FindFont(GetFont(run, script), format.language, colors.theme).ToStdString();
  format.size = Layout::ToUnits({run.size.value_or(kUsualSize) / 100.0});
  format.spacing = Layout::ToUnits({run.spacing.value_or(0) / 100.0});
  if (run.fill) format.color = GetPlainColor(*run.fill, colors);
  if (run.outline && run.outline->fill) {
    format.outline_color = GetPlainColor(*run.outline->fill, colors);
    // The top byte is the opacity, so an outline that can't be seen gets no width. A negative
    // width counts as 0.
    if (format.outline_color >> 24) format.outline = std::max(ToUnits(run.outline->width.value_or(kUsualLine)), 0);
  }
  if (run.highlight) format.background = Resolve(*run.highlight, colors);
  format.underline = Map(kUnderlines, run.underline, Underline::none);
  const auto add = [&](bool is_set, uint32_t flag) { format.flags |= is_set ? flag : 0; };
  const int32_t kerning = run.kerning.value_or(0);
  // Kerning is stated as the smallest size that has it: with 1200, text of 12 points is kerned and
  // text of 10 points isn't. Zero needs its own test, since each size would reach it.
  add(kerning > 0 && run.size.value_or(kUsualSize) >= kerning, Layout::e_kerning);
  add(run.bold.value_or(false), Layout::e_bold);
  add(run.italic.value_or(false), Layout::e_italic);
  add(run.strike == tok::sngStrike, Layout::e_strike);
  add(run.strike == tok::dblStrike, Layout::e_double_strike);
  add(run.capitals == tok::all, Layout::e_all_capitals);
  add(run.capitals == tok::small, Layout::e_small_capitals);
  add(run.raise.value_or(0) > 0, Layout::e_superscript);
  add(run.raise.value_or(0) < 0, Layout::e_subscript);
  return format;
}

// Goes on by code points until the class changes and cuts there, so "a中b" takes three calls. Text
// that isn't empty loses at least one code point per call, which lets a caller loop until nothing
// is left. Empty text gives an empty segment and latin.
StringRef NextScriptSegment(StringRef& text, const FlowDmlRunProperties& run, ScriptClass& script) {
  StringRef rest = text;
  script = ScriptClass::latin;
  for (bool is_first = true; !rest.empty(); is_first = false) {
    // The code point is popped from a copy, which replaces `rest` only when the class fits. The
    // one that ends the segment thus stays in the text for the next call.
    StringRef behind = rest;
    const ScriptClass next = Classify(behind.PopFrontCodePoint(), run);
    if (!is_first && next != script) break;
    script = next;
    rest = behind;
  }
  const StringRef segment = text.SubView(0, text.size() - rest.size());
  text = rest;
  return segment;
}

}  // namespace qox::OOXML
