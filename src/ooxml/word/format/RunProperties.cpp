#include "ooxml/word/format/RunProperties.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/w14.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/word/format/WordBorder.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace w14 = XML::w14;
namespace tok = XML::tok;
using XML::Node;

struct Switch {
  XML::Name name;
  std::optional<bool> RunProperties::*field;
};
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
    {w::el::outline, &RunProperties::is_outlined},
};

void ReadFonts(const Node& fonts, const ThemeFontNames& theme, RunProperties& into) {
  const auto read = [&](auto plain, auto from_theme, std::optional<StringRef>& font) {
    const StringRef named = theme.Find(fonts.Get(from_theme));
    const StringRef given = named.empty() ? fonts.Get(plain).value_or(StringRef()) : named;
    if (!given.empty()) font = given;
  };
  read(w::Fonts::ascii, w::Fonts::asciiTheme, into.ascii);
  read(w::Fonts::hAnsi, w::Fonts::hAnsiTheme, into.high_ansi);
  read(w::Fonts::eastAsia, w::Fonts::eastAsiaTheme, into.east_asian);
  read(w::Fonts::cs, w::Fonts::cstheme, into.complex);
  if (const auto hint = fonts.Get(w::Fonts::hint)) into.prefers_east_asian = *hint == tok::eastAsia;
}

void ReadLanguages(const Node& languages, RunProperties& into) {
  if (const auto value = languages.Get(w::Language::val)) into.language = value;
  if (const auto value = languages.Get(w::Language::eastAsia)) into.east_asian_language = value;
  if (const auto value = languages.Get(w::Language::bidi)) into.complex_language = value;
}

void ReadUnderline(const Node& line, const WordColors& colors, RunProperties& into) {
  into.underline = line.Get(w::Underline::val).value_or(tok::none);
  const auto color = colors.Read(line.Get(w::Underline::color), line.Get(w::Underline::themeColor),
                                 line.Get(w::Underline::themeTint), line.Get(w::Underline::themeShade));
  if (color) into.underline_color = color;
}

constexpr TokenRow<VerticalPlace> kPlaces[] = {{tok::superscript, VerticalPlace::superscript},
                                               {tok::subscript, VerticalPlace::subscript}};

// Nothing for sizes that no program would write.
std::optional<XML::Emu> ReadSize(const Node& node) {
  constexpr XML::Emu kLargest = 1638 * XML::Emu{12700};
  const std::optional<XML::Emu> size = node.Get(w::HpsMeasure::val);
  return size && *size >= 0 && *size <= kLargest ? size : std::nullopt;
}

// Of the line along the edges of letters, or inside them
std::optional<uint32_t> ReadFill(const Node& effect, const WordColors& colors) {
  const Node* fill = effect.Child(w14::el::solidFill);
  if (!fill) return {};
  const Node *rgb = fill->Child(w14::el::srgbClr), *named = fill->Child(w14::el::schemeClr);
  if (rgb) return 0xFF000000 | rgb->Get(w14::SRgbColor::val).value_or(0);
  if (!named) return {};
  constexpr TokenRow<XML::Token> kNames[] = {
      {tok::tx1, tok::text1}, {tok::bg1, tok::background1}, {tok::tx2, tok::text2}, {tok::bg2, tok::background2}};
  const auto name = named->Get(w14::SchemeColor::val);
  return colors.Read({}, Map(kNames, name, name.value_or(tok::none)), {}, {});
}

void ReadOutline(const Node& outline, const WordColors& colors, RunProperties& into) {
  into.outline_width = outline.Get(w14::TextOutlineEffect::w).value_or(kEmuPerPoint);
  into.outline_color = ReadFill(outline, colors);
  if (into.outline_color || outline.Child(w14::el::noFill)) into.is_outlined = into.outline_color.has_value();
}

void ReadOther(const Node& node, const FormatContext& context, RunProperties& into) {
  const XML::Name name = node.GetName();
  if (name == w::el::sz) {
    if (const auto size = ReadSize(node)) into.size = size;  // an unreadable one leaves the inherited one
  } else if (name == w::el::szCs) {
    if (const auto size = ReadSize(node)) into.complex_size = size;
  } else if (name == w::el::color) {
    into.color = TextColor{context.colors.Read(node.Get(w::Color::val), node.Get(w::Color::themeColor),
                                               node.Get(w::Color::themeTint), node.Get(w::Color::themeShade))};
  } else if (name == w::el::rFonts) {
    ReadFonts(node, context.fonts, into);
  } else if (name == w::el::lang) {
    ReadLanguages(node, into);
  } else if (name == w::el::u) {
    ReadUnderline(node, context.colors, into);
  } else if (name == w::el::highlight) {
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
    into.position = node.Get(w::SignedHpsMeasure::val);
  } else if (name == w::el::kern) {
    into.kerning = node.Get(w::HpsMeasure::val);
  } else if (name == w::el::w) {
    const int32_t percent = node.Get(w::TextScale::val).value_or(0);
    if (percent > 0 && percent <= 600) into.scale = percent;
  } else if (name == w::el::em) {
    into.emphasis = node.Get(w::Em::val);
  } else if (name == w14::el::textOutline) {
    ReadOutline(node, context.colors, into);
  } else if (name == w14::el::textFill) {
    const auto color = node.Child(w14::el::noFill) ? 0 : ReadFill(node, context.colors);
    if (color) into.color = TextColor{color};
  } else if (name == w14::el::ligatures) {
    into.ligatures = node.Get(w14::Ligatures::val);
  } else if (name == w14::el::cntxtAlts) {
    into.contextual_alternates = node.Get(w14::OnOff::val).value_or(true);
  }
}

}  // namespace

StringRef RunProperties::GetFont(FontSlot slot) const {
  const std::optional<StringRef>* const fonts[] = {&ascii, &high_ansi, &complex, &east_asian};
  return fonts[static_cast<size_t>(slot)]->value_or(StringRef());
}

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
  for (XML::Walk walk(properties); const Node* child = walk.Next();) {
    bool is_switch = false;
    for (const Switch& one : kSwitches)
      if (one.name == child->GetName()) result.*one.field = IsOn(*child), is_switch = true;
    if (!is_switch) ReadOther(*child, context, result);
  }
  return result;
}

}  // namespace qox::OOXML
