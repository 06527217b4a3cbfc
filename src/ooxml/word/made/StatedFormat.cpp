/*
 * Collects what a style and its bases state, and writes just that over the properties of a run or
 * paragraph. StatedFormat keeps the styles in order of precedence, and its lookups return the
 * first value found, or nothing if no style states one. StateRun and StateParagraph skip what
 * isn't stated, so properties already there remain. WriteColor and WriteBorder serve tables as
 * well. The format holds plain pointers, so the styles must outlive it.
 */
#include "ooxml/word/made/StatedFormat.h"

#include <cmath>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/w.h"
#include "ooxml/word/made/MadeParts.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;
using Layout::ResolvedFormat;
using Layout::ResolvedParagraph;
using Layout::Underline;
using XML::Node;

const Node& Get(XML::Tree& tree, const Node& parent, XML::Name name) {
  const Node* child = parent.Child(name);
  return child ? *child : tree.Insert(parent, name);
}

void StateUnderline(XML::Tree& tree, const Node& properties, const StatedFormat& format) {
  constexpr std::pair<Underline, XML::Token> kKinds[] = {
      {Underline::none, tok::none},   {Underline::plain, tok::single}, {Underline::two, tok::double_},
      {Underline::dots, tok::dotted}, {Underline::dashes, tok::dash},  {Underline::wave, tok::wave}};
  const Underline* underline = format.Find<&ResolvedFormat::underline>();
  // Not stated differs from stated as none: the first leaves the text's underline alone, the
  // second writes "none" over it.
  if (!underline) return;
  const Node& line = tree.Put(properties, w::el::u);
  XML::Token kind = tok::single;
  for (const auto& [known, token] : kKinds)
    if (known == *underline) kind = token;
  tree.Set(line, w::Underline::val, kind);
  const uint32_t* color = format.Find<&ResolvedFormat::underline_color>();
  // A color of 0 is left out. Opaque black is 0xFF000000, not 0, so it is still written.
  if (color && *color) tree.Set(line, w::Underline::color, StringRef(WriteColor(*color)));
}

void StateFont(XML::Tree& tree, const Node& properties, StringRef font) {
  // An existing element is reused, so that attributes not named here, such as the East Asian font,
  // survive.
  const Node& fonts = Get(tree, properties, w::el::rFonts);
  for (const auto& name : {w::Fonts::ascii, w::Fonts::hAnsi, w::Fonts::cs}) tree.Set(fonts, name, font);
  // A theme font takes precedence over a named one, so the new name would have no effect beside
  // it.
  for (const auto& theme : {w::Fonts::asciiTheme, w::Fonts::hAnsiTheme, w::Fonts::cstheme})
    tree.Unset(fonts, theme.name);
}

}  // namespace

// Goes depth first: a style comes before its bases, and a base with all of its own before the next
// one. The first source style ends the whole walk, not just its branch. With bases B, S and C,
// where S is a source, the style and B are kept, but C is never reached.
bool StatedFormat::Add(const Layout::Style& style, const IsSource& is_source) {
  if (is_source(style)) return false;
  m_styles.push_back(&style);
  for (const auto& base : style.GetBases())
    if (!Add(*base, is_source)) return false;
  return true;
}

std::optional<bool> StatedFormat::FindFlag(uint32_t flag) const {
  for (const Layout::Style* style : m_styles)
    if (style->GetStatedFlags() & flag) return (style->GetOwnFlags() & flag) != 0;
  return std::nullopt;
}

std::string WriteColor(uint32_t argb) {
  constexpr char kDigits[] = "0123456789ABCDEF";
  std::string text;
  // Starts at the highest digit of the red part and so drops the alpha: 0xFF1E90FF becomes
  // "1E90FF".
  for (int shift = 20; shift >= 0; shift -= 4) text += kDigits[argb >> shift & 0xF];
  return text;
}

void WriteBorder(XML::Tree& tree, const Node& side, const Layout::Border& border) {
  constexpr std::pair<Layout::LineKind, XML::Token> kKinds[] = {
      {Layout::LineKind::two, tok::double_},   {Layout::LineKind::dashes, tok::dashed},
      {Layout::LineKind::dots, tok::dotted},   {Layout::LineKind::square_dots, tok::dotted},
      {Layout::LineKind::raised, tok::outset}, {Layout::LineKind::lowered, tok::inset}};
  if (!border.IsVisible()) return tree.Set(side, w::Border::val, tok::nil);
  XML::Token kind = tok::single;
  for (const auto& [known, token] : kKinds)
    if (known == border.kind) kind = token;
  tree.Set(side, w::Border::val, kind);
  // In eighths of a point, and at least 2, which is a quarter of a point. A line of 0.5 points
  // gives 4, while one of 0.1 gives 1 and is raised to 2.
  tree.Set(side, w::Border::sz, std::max<int64_t>(std::lround(Layout::ToPoints(border.thickness) * 8), 2));
  tree.Set(side, w::Border::space, std::lround(Layout::ToPoints(border.distance)));
  tree.Set(side, w::Border::color, StringRef(WriteColor(border.color)));
}

void StateRun(XML::Tree& tree, const Node& run, const StatedFormat& format) {
  const Node& properties = Get(tree, run, w::el::rPr);
  // Bold and italic have a twin for complex scripts, which must agree with them. Strike has none,
  // and the empty name marks that.
  constexpr std::tuple<uint32_t, XML::Name, XML::Name> kFlags[] = {{Layout::e_bold, w::el::b, w::el::bCs},
                                                                   {Layout::e_italic, w::el::i, w::el::iCs},
                                                                   {Layout::e_strike, w::el::strike, XML::Name{}}};
  for (const auto& [flag, name, complex] : kFlags) {
    const auto value = format.FindFlag(flag);
    if (!value) continue;
    for (const XML::Name one : {name, complex}) {
      if (one == XML::Name{}) continue;
      const Node& made = tree.Put(properties, one);
      // The bare element already means on. Off has to be said, or a style beneath could still turn
      // the flag on.
      if (!*value) tree.Set(made, w::OnOff::val, false);
    }
  }
  if (const std::string* font = format.Find<&ResolvedFormat::font>()) StateFont(tree, properties, *font);
  if (const Layout::Unit* size = format.Find<&ResolvedFormat::size>())
    for (const XML::Name name : {w::el::sz, w::el::szCs})
      tree.Set(tree.Put(properties, name), w::HpsMeasure::val, ToEmu(*size));
  if (const uint32_t* color = format.Find<&ResolvedFormat::color>())
    tree.Set(tree.Put(properties, w::el::color), w::Color::val, StringRef(WriteColor(*color)));
  StateUnderline(tree, properties, format);
  if (const uint32_t* paper = format.Find<&ResolvedFormat::background>()) {
    const Node& shading = tree.Put(properties, w::el::shd);
    // A stated background of 0 means none, and is written as such rather than skipped.
    tree.Set(shading, w::Shd::val, *paper ? tok::clear : tok::nil);
    if (*paper) tree.Set(shading, w::Shd::fill, StringRef(WriteColor(*paper)));
  }
  // If nothing was stated and nothing was there before, no empty element is left behind.
  if (!properties.First()) tree.Remove(properties);
}

void StateParagraph(XML::Tree& tree, const Node& paragraph, const StatedFormat& format) {
  const Node& properties = Get(tree, paragraph, w::el::pPr);
  if (const auto* justification = format.Find<&ResolvedParagraph::justification>())
    tree.Set(tree.Put(properties, w::el::jc), w::Jc::val,
             *justification == Layout::Justification::center ? tok::center : tok::left);
  const auto* start = format.Find<&ResolvedParagraph::start_indent>();
  const auto* first = format.Find<&ResolvedParagraph::first_indent>();
  if (start || first) {
    const Node& indent = Get(tree, properties, w::el::ind);
    if (start) tree.Set(indent, w::Ind::left, ToEmu(*start));
    if (first) {
      // Word has separate attributes for the two directions, and a hanging indent would override
      // one of the first line. So the opposite one is taken away: -18 points become a hanging
      // indent of 18, and 18 points an indent of the first line.
      tree.Unset(indent, (*first < 0 ? w::Ind::firstLine : w::Ind::hanging).name);
      tree.Set(indent, *first < 0 ? w::Ind::hanging : w::Ind::firstLine, ToEmu(std::abs(Layout::Unit{*first})));
    }
  }
  if (const Layout::BoxBorder* border = format.Find<&ResolvedParagraph::border>()) {
    const Node& sides = tree.Put(properties, w::el::pBdr);
    constexpr std::pair<Layout::Direction, XML::Name> kSides[] = {{Layout::Direction::up, w::el::top},
                                                                  {Layout::Direction::left, w::el::left},
                                                                  {Layout::Direction::down, w::el::bottom},
                                                                  {Layout::Direction::right, w::el::right}};
    for (const auto& [side, name] : kSides)
      if ((*border)[side].IsVisible()) WriteBorder(tree, tree.Insert(sides, name), (*border)[side]);
  }
  const bool* keeps = format.Find<&ResolvedParagraph::keeps_with_next>();
  // Only a stated yes is written; a stated no leaves the paragraph as it is.
  if (keeps && *keeps) tree.Put(properties, w::el::keepNext);
  const int32_t* level = format.Find<&ResolvedParagraph::outline_level>();
  // Levels count from 0, as in Word, and a negative one writes nothing.
  if (level && *level >= 0) tree.Set(tree.Put(properties, w::el::outlineLvl), w::DecimalNumber::val, *level);
  if (!properties.First()) tree.Remove(properties);
}

}  // namespace qox::OOXML
