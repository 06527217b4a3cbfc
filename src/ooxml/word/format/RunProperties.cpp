/*
 * Reads the child elements of run properties into a RunProperties record, where an empty field
 * means "not stated" and can leave an inherited value in place. ReadRunProperties walks the
 * children once, sets plain switches through a table and passes the others to ReadOther, which
 * hands fonts, languages, underlines and outlines to their own readers. What depends on several
 * elements is settled after the walk, when their order no longer matters. Values such as 0, false
 * or an empty TextColor are statements, too: they say "none" or "automatic" where a base says
 * otherwise.
 */
#include "ooxml/word/format/RunProperties.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/w14.h"
#include "ooxml/word/format/TextEffects.h"
#include "ooxml/word/format/WordBorder.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;
using XML::Node;

// Ties an element to the field it sets, so that one loop in ReadRunProperties serves all plain
// switches.
struct Switch {
  XML::Name name;
  std::optional<bool> RunProperties::*field;
};
// w:outline sets `hollow`; the field `outline` is a thickness and comes from w14:textOutline in
// ReadOutline.
constexpr Switch kSwitches[] = {
    {w::el::b, &RunProperties::bold},
    {w::el::i, &RunProperties::italic},
    {w::el::bCs, &RunProperties::complex_bold},
    {w::el::iCs, &RunProperties::complex_italic},
    {w::el::caps, &RunProperties::capitals},
    {w::el::smallCaps, &RunProperties::small_capitals},
    {w::el::strike, &RunProperties::strike},
    {w::el::dstrike, &RunProperties::double_strike},
    {w::el::rtl, &RunProperties::right_to_left},
    {w::el::cs, &RunProperties::is_complex},
    {w::el::vanish, &RunProperties::hidden},
    {w::el::outline, &RunProperties::hollow},
};

// A theme font wins over one given by name for the same slot. The plain name counts when the theme
// attribute is missing or the theme has no font for it.
void ReadFonts(const Node& fonts, const ThemeFontNames& theme, RunProperties& into) {
  const auto read = [&](auto plain, auto from_theme, std::optional<StringRef>& font) {
    const StringRef named = theme.Find(fonts.Get(from_theme));
    const StringRef given = named.empty() ? fonts.Get(plain).value_or(StringRef()) : named;
    // An empty name leaves the field unset instead of hiding an inherited font.
    if (!given.empty()) font = given;
  };
  read(w::Fonts::ascii, w::Fonts::asciiTheme, into.ascii);
  read(w::Fonts::hAnsi, w::Fonts::hAnsiTheme, into.high_ansi);
  read(w::Fonts::eastAsia, w::Fonts::eastAsiaTheme, into.east_asian);
  read(w::Fonts::cs, w::Fonts::cstheme, into.complex);
  // Any other hint is stored as false, which differs from having no hint.
  if (const auto hint = fonts.Get(w::Fonts::hint)) into.prefers_east_asian = *hint == tok::eastAsia;
}

void ReadLanguages(const Node& languages, RunProperties& into) {
  if (const auto value = languages.Get(w::Language::val)) into.language = value;
  if (const auto value = languages.Get(w::Language::eastAsia)) into.east_asian_language = value;
  if (const auto value = languages.Get(w::Language::bidi)) into.complex_language = value;
}

void ReadUnderline(const Node& line, const WordColors& colors, RunProperties& into) {
  // Kind and colour are independent: an element with only a colour leaves `underline` unset.
  if (const auto kind = line.Get(w::Underline::val)) into.underline = kind;
  const auto value = line.Get(w::Underline::color);
  const auto theme_color = line.Get(w::Underline::themeColor);
  const auto color =
      colors.Read(value, theme_color, line.Get(w::Underline::themeTint), line.Get(w::Underline::themeShade));
  // A colour that is stated but gives no value becomes 0, so the line follows the text; without
  // either attribute the field stays unset.
  if (value || theme_color) into.underline_color = color.value_or(0);
}

// ReadOther maps other values to `baseline`, a stated place that can undo an inherited
// superscript.
constexpr TokenRow<VerticalPlace> kPlaces[] = {{tok::superscript, VerticalPlace::superscript},
                                               {tok::subscript, VerticalPlace::subscript}};

constexpr TokenRow<Layout::Emphasis> kEmphasis[] = {{tok::dot, Layout::Emphasis::dot},
                                                    {tok::underDot, Layout::Emphasis::dot_below},
                                                    {tok::comma, Layout::Emphasis::comma},
                                                    {tok::circle, Layout::Emphasis::circle}};

constexpr XML::Emu kLargest = 1638 * XML::Emu{12700};  // of all sizes that Word allows

// Nothing for sizes that no program would write.
std::optional<XML::Emu> ReadSize(const Node& node) {
  // Zero, negative and oversized values count as missing, so the callers keep the field as it is.
  const std::optional<XML::Emu> size = node.Get(w::HpsMeasure::val);
  return size && *size > 0 && *size <= kLargest ? size : std::nullopt;
}

void ReadOutline(const Node& line, const FlowTheme& theme, RunProperties& into) {
  // 9525 EMU are 0.75 points, taken when the element gives no width.
  constexpr XML::Emu kUsual = 9525;
  const std::optional<uint32_t> color = ReadEffectColor(line, theme);
  // Only a colour of exactly 0 removes the line. If no colour can be read, the line keeps its
  // width and SetOutline draws it in the colour of the text. The upper limit is 1584 points.
  into.outline =
      color == 0u ? 0 : std::clamp<XML::Emu>(line.Get(XML::w14::TextOutlineEffect::w).value_or(kUsual), 0, 20116800);
  if (color) into.outline_color = color;
}

// Elements that match no branch are ignored.
void ReadOther(const Node& node, const FormatContext& context, RunProperties& into) {
  const XML::Name name = node.GetName();
  if (name == w::el::sz) {
    if (const auto size = ReadSize(node)) into.size = size;  // an unreadable one leaves the inherited one
  } else if (name == w::el::szCs) {
    if (const auto size = ReadSize(node)) into.complex_size = size;
  } else if (name == w::el::color) {
    // TextColor is set even if no colour comes out of the element. Its empty `argb` then means
    // automatic, which is not the same as a run without w:color.
    into.color = TextColor{context.colors.Read(node.Get(w::Color::val), node.Get(w::Color::themeColor),
                                               node.Get(w::Color::themeTint), node.Get(w::Color::themeShade))};
  } else if (name == w::el::rFonts) {
    ReadFonts(node, context.fonts, into);
  } else if (name == w::el::lang) {
    ReadLanguages(node, into);
  } else if (name == w::el::u) {
    ReadUnderline(node, context.colors, into);
  } else if (name == w::el::highlight) {
    // Without a readable highlight this stores 0, a stated "none", as the shading below does.
    into.highlight = ReadHighlight(node).value_or(0);
  } else if (name == w::el::shd) {
    into.shading = context.colors.ReadShading(node).value_or(0);
  } else if (name == w::el::bdr) {
    into.border = ReadBorder(node, context.colors);
  } else if (name == w::el::vertAlign) {
    into.place = Map(kPlaces, node.Get(w::VerticalAlignRun::val), VerticalPlace::baseline);
  } else if (name == w::el::spacing) {
    into.spacing = node.Get(w::SignedTwipsMeasure::val);
  } else if (name == w::el::position) {
    // The position may be negative, for lowered text, so it is limited on both sides rather than
    // checked like a size.
    if (const auto raise = node.Get(w::SignedHpsMeasure::val)) into.position = std::clamp(*raise, -kLargest, kLargest);
  } else if (name == w::el::kern) {
    into.kerning = node.Get(w::HpsMeasure::val);
  } else if (name == w::el::w) {
    const int32_t percent = node.Get(w::TextScale::val).value_or(0);
    // 0 must not get through, as MakeFormat divides by the scale. Values outside 1 to 600 leave
    // the field unset.
    if (percent > 0 && percent <= 600) into.scale = percent;
  } else if (name == XML::w14::el::ligatures) {
    if (context.has_font_features) into.ligatures = node.Get(XML::w14::Ligatures::val);
  } else if (name == w::el::em) {
    into.emphasis = Map(kEmphasis, node.Get(w::Em::val), Layout::Emphasis::none);
  } else if (name == XML::w14::el::textOutline) {
    ReadOutline(node, context.colors.theme, into);
  } else if (name == XML::w14::el::cntxtAlts) {
    // The element without its attribute means on.
    if (context.has_font_features) into.contextual_alternates = node.Get(XML::w14::OnOff::val).value_or(true);
  }
}

// Two that are one choice: who states one of them drops what the other has been so far.
void SettlePair(std::optional<bool>& one, std::optional<bool>& other) {
  // If a base has `strike` and a derived style states only `double_strike`, `strike` becomes a
  // stated false and the text does not get both. Stating false counts as well. With both or
  // neither stated, nothing changes.
  if (one && !other) other = false;
  if (other && !one) one = false;
}

}  // namespace

StringRef RunProperties::GetFont(FontSlot slot) const {
  // The order has to be that of FontSlot, whose value is the index.
  const std::optional<StringRef>* const fonts[] = {&ascii, &high_ansi, &complex, &east_asian};
  return fonts[static_cast<size_t>(slot)]->value_or(StringRef());
}

// The name alone decides between major and minor and the slot, so an ascii attribute may well
// point to the high_ansi font of the theme. No name, or an unknown one, gives an empty result, and
// ReadFonts goes on to the plain font.
StringRef ThemeFontNames::Find(std::optional<XML::Token> name) const {
  constexpr TokenRow<FontSlot> kMajor[] = {{tok::majorAscii, FontSlot::ascii},
                                           {tok::majorHAnsi, FontSlot::high_ansi},
                                           {tok::majorBidi, FontSlot::complex},
                                           {tok::majorEastAsia, FontSlot::east_asian}};
  constexpr TokenRow<FontSlot> kMinor[] = {{tok::minorAscii, FontSlot::ascii},
                                           {tok::minorHAnsi, FontSlot::high_ansi},
                                           {tok::minorBidi, FontSlot::complex},
                                           {tok::minorEastAsia, FontSlot::east_asian}};
  for (const auto& row : kMajor)
    if (name == row.token) return major[static_cast<size_t>(row.value)];
  for (const auto& row : kMinor)
    if (name == row.token) return minor[static_cast<size_t>(row.value)];
  return {};
}

RunProperties ReadRunProperties(const Node& properties, const FormatContext& context) {
  RunProperties result;
  // If an element is repeated, a later readable value replaces the earlier one.
  for (XML::Walk walk(properties); const Node* child = walk.Next();) {
    bool is_switch = false;
    for (const Switch& one : kSwitches)
      if (one.name == child->GetName()) result.*one.field = IsOn(*child), is_switch = true;
    if (!is_switch) ReadOther(*child, context, result);
  }
  // Has to wait for the end of the walk, since either element of a pair may come first.
  SettlePair(result.strike, result.double_strike);
  SettlePair(result.capitals, result.small_capitals);
  const Node* fill = properties.Child(XML::w14::el::textFill);  // counts before w:color
  const std::optional<uint32_t> color = fill ? ReadEffectColor(*fill, context.colors.theme) : std::nullopt;
  // A fill of 0 only marks the inside as empty; `color` keeps what w:color said, and SetOutline
  // can still use it for the line. Any other fill states false here and replaces the colour below.
  if (color) result.has_no_fill = *color == 0;
  if (color && *color) result.color = TextColor{color};
  return result;
}

}  // namespace qox::OOXML
