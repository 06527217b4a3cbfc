/*
 * Reads the colours, fonts and formats of a theme from XML into a FlowTheme, and colour maps into
 * a ColorMap. ReadThemeElements changes just the parts that the XML states, so a full theme and an
 * override laid on top of it can take the same path. Colours are replaced one by one, while a font
 * set or the format scheme is replaced as a whole. The helpers work by position: the order of a
 * table or list here decides which slot is filled.
 */
#include "ooxml/drawing/paint/ThemeElements.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
using XML::Node;

// The order must be that of FlowTheme::colors, since ReadThemeElements uses one index for both.
constexpr XML::Name kColors[] = {a::el::dk1,     a::el::lt1,     a::el::dk2,     a::el::lt2,
                                 a::el::accent1, a::el::accent2, a::el::accent3, a::el::accent4,
                                 a::el::accent5, a::el::accent6, a::el::hlink,   a::el::folHlink};

// The two window colours are fixed as white and black whatever lastClr says. Another system colour
// takes its lastClr, or black without one. A slot with neither a system nor an RGB colour keeps
// the value passed in as `otherwise`.
uint32_t ReadColor(const Node& slot, uint32_t otherwise) {
  if (const Node* system = slot.Child(a::el::sysClr)) {
    const auto name = system->Get(a::SystemColor::val);
    if (name == XML::tok::window) return 0xFFFFFFFF;
    if (name == XML::tok::windowText) return 0xFF000000;
    return 0xFF000000 | system->Get(a::SystemColor::lastClr).value_or(0);
  }
  const Node* rgb = slot.Child(a::el::srgbClr);
  const auto value = rgb ? rgb->Get(a::SRgbColor::val) : std::nullopt;
  return value ? 0xFF000000 | *value : otherwise;
}

StringRef ReadTypeface(const Node& fonts, XML::Name name) {
  const Node* font = fonts.Child(name);
  return font ? font->Get(a::TextFont::typeface).value_or(StringRef()) : StringRef();
}

ThemeFonts ReadFonts(const Node& fonts) {
  ThemeFonts result{.latin = ReadTypeface(fonts, a::el::latin),
                    .east_asian = ReadTypeface(fonts, a::el::ea),
                    .complex = ReadTypeface(fonts, a::el::cs)};
  // The fonts for single scripts are siblings of latin, ea and cs, hence the check of the name. If
  // a script occurs twice, the later typeface wins.
  for (const Node* font = fonts.First(); font; font = font->Next())
    if (font->GetName() == a::el::font)
      result.by_script[font->Get(a::SupplementalFont::script).value_or(StringRef())] =
          font->Get(a::SupplementalFont::typeface).value_or(StringRef());
  return result;
}

std::vector<FlowFillProperties> ReadFills(const Node* list, const opc::Part* part) {
  std::vector<FlowFillProperties> fills;
  if (!list) return fills;
  for (XML::Walk walk(*list); const Node* child = walk.Next();)
    fills.push_back(ReadFill(*child, part).value_or(FlowNoFill()));  // each keeps its number
  return fills;
}

FlowFormatScheme ReadFormats(const Node& scheme, const opc::Part* part) {
  FlowFormatScheme formats{
      ReadFills(scheme.Child(a::el::fillStyleLst), part), ReadFills(scheme.Child(a::el::bgFillStyleLst), part), {}};
  if (const Node* lines = scheme.Child(a::el::lnStyleLst))
    for (XML::Walk walk(*lines); const Node* line = walk.Next();) formats.lines.push_back(ReadOutline(*line, part));
  return formats;
}

}  // namespace

ColorMap ReadColorMap(const Node& map, const ColorMap& otherwise) {
  using Map = a::ColorMapping;
  // The order must match the indices of ColorMap: bg1 is 0, tx1 is 1, and so on.
  constexpr XML::Attribute<XML::Token> kNames[] = {Map::bg1,     Map::tx1,     Map::bg2,     Map::tx2,
                                                   Map::accent1, Map::accent2, Map::accent3, Map::accent4,
                                                   Map::accent5, Map::accent6, Map::hlink,   Map::folHlink};
  ColorMap colors = otherwise;
  // The values are looked up through the usual map, not through the one being filled, so the
  // result doesn't depend on the order of the names. A name that the element leaves out keeps its
  // entry from `otherwise`.
  for (size_t i = 0; i < colors.size(); ++i)
    if (const auto name = map.Get(kNames[i])) colors[i] = FindThemeColor(*name, kUsualColorMap);
  return colors;
}

void ReadThemeElements(const Node& elements, const opc::Part* part, FlowTheme& into) {
  if (const Node* scheme = elements.Child(a::el::clrScheme))
    for (size_t i = 0; i < into.colors.size(); ++i)
      if (const Node* slot = scheme->Child(kColors[i])) into.colors[i] = ReadColor(*slot, into.colors[i]);
  if (const Node* scheme = elements.Child(a::el::fontScheme)) {
    if (const Node* fonts = scheme->Child(a::el::majorFont)) into.major = ReadFonts(*fonts);
    if (const Node* fonts = scheme->Child(a::el::minorFont)) into.minor = ReadFonts(*fonts);
  }
  if (const Node* scheme = elements.Child(a::el::fmtScheme)) into.formats = ReadFormats(*scheme, part);
}

}  // namespace qox::OOXML
