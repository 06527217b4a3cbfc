/*
 * Turns formats read from RTF into the property elements of newer Word documents. A format is a
 * set of fields that may be unsaid, and the header resolves its numbers of fonts, colours, styles
 * and lists. PutRtfText fills an rPr for characters; PutRtfParagraph fills a pPr through a
 * ParagraphWriter that lives for one call. Both pass borders and shading to shared functions, and
 * the border template also serves sections, rows and cells. RtfUse decides in both whether styles
 * are named and how much of what is unsaid gets written.
 */
#include "legacy/rtf/format/RtfProperties.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "legacy/parts/WordNodes.h"

namespace qox::Legacy {

namespace {

namespace w = XML::w;
namespace el = XML::w::el;
namespace tok = XML::tok;
using rtf::Paragraph, rtf::Text;
using XML::Name;
using XML::Node;

// Fields such as underline and alignment store the number of an XML::Token itself, so a cast is
// enough. A field that holds an amount or an on/off value must not go through here.
XML::Token AsToken(int32_t value) { return static_cast<XML::Token>(value); }

struct Flag {
  Text field;
  Name element;
};
// Bold and italic stand twice, as newer documents switch them separately for complex scripts: one
// bold field writes both b and bCs.
constexpr Flag kFlags[] = {{Text::bold, el::b},           {Text::bold, el::bCs},
                           {Text::italic, el::i},         {Text::italic, el::iCs},
                           {Text::caps, el::caps},        {Text::small_caps, el::smallCaps},
                           {Text::strike, el::strike},    {Text::double_strike, el::dstrike},
                           {Text::outline, el::outline},  {Text::shadow, el::shadow},
                           {Text::emboss, el::emboss},    {Text::imprint, el::imprint},
                           {Text::hidden, el::vanish},    {Text::web_hidden, el::webHidden},
                           {Text::no_proof, el::noProof}, {Text::right_to_left, el::rtl}};

// Each script looks for its own font, then for the general one, then for the usual one. The
// fallback relies on FindFont giving null for -1, which stands for unsaid. With asian_font 3 and
// font 1, both in the header, eastAsia gets the name of font 3 and the other three scripts that of
// font 1.
void PutFonts(XML::Tree& tree, const Node& properties, const RtfHeader& header, const RtfTextFormat& format,
              RtfUse use) {
  // The -1 keeps the document's default font out of list levels that name no font themselves.
  const int32_t usual = use == RtfUse::list ? -1 : header.default_font;
  constexpr std::pair<Text, Name> kScripts[] = {{Text::low_font, w::Fonts::ascii.name},
                                                {Text::high_font, w::Fonts::hAnsi.name},
                                                {Text::asian_font, w::Fonts::eastAsia.name},
                                                {Text::complex_font, w::Fonts::cs.name}};
  for (const auto& [field, attribute] : kScripts) {
    const RtfFont* font = header.FindFont(format.Get(field, -1));
    if (!font) font = header.FindFont(format.Get(Text::font, usual));
    // rFonts is gathered here and not before the loop, so that text without a known font leaves no
    // empty element, which would also keep rPr from being removed.
    if (font) SetText(tree, Gather(tree, properties, el::rFonts), attribute, font->name);
  }
}

// The names that newer documents have for colours behind text. Any other becomes the nearest.
XML::Token GetHighlight(const std::string& colour) {
  // The order of rows settles ties, as the search keeps the first of equals. FF8000 is 16129 (127
  // squared) away from both yellow and darkYellow, and becomes yellow because that row comes
  // first.
  constexpr std::pair<uint32_t, XML::Token> kNames[] = {
      {0x000000, tok::black},    {0x0000FF, tok::blue},       {0x00FFFF, tok::cyan},      {0x00FF00, tok::green},
      {0xFF00FF, tok::magenta},  {0xFF0000, tok::red},        {0xFFFF00, tok::yellow},    {0xFFFFFF, tok::white},
      {0x000080, tok::darkBlue}, {0x008080, tok::darkCyan},   {0x008000, tok::darkGreen}, {0x800080, tok::darkMagenta},
      {0x800000, tok::darkRed},  {0x808000, tok::darkYellow}, {0x808080, tok::darkGray},  {0xC0C0C0, tok::lightGray}};
  uint32_t wanted = 0;
  StringRef(colour).ParseHexUInt32(&wanted);
  // Sums the squared differences of blue, green and red, which the shifts pick out in turn. The
  // largest sum, 3 * 255 * 255 = 195075, fits an int.
  const auto distance = [wanted](const std::pair<uint32_t, XML::Token>& row) {
    int sum = 0;
    for (const int shift : {0, 8, 16}) {
      const int difference = static_cast<int>(row.first >> shift & 0xFF) - static_cast<int>(wanted >> shift & 0xFF);
      sum += difference * difference;
    }
    return sum;
  };
  return std::ranges::min_element(kNames, {}, distance)->second;
}

void PutUnderline(XML::Tree& tree, const Node& properties, const RtfHeader& header, const RtfTextFormat& format) {
  if (format.Get(Text::underline) == 0) return;
  const Node& node = tree.Put(properties, el::u);
  SetToken(tree, node, kVal, AsToken(format.Get(Text::underline)));
  // An empty string stands for no colour: u then has no color attribute, and the line follows the
  // colour of the text.
  const std::string colour =
      format.Has(Text::underline_colour) ? header.GetColour(format.Get(Text::underline_colour), "000000") : "";
  if (!colour.empty()) SetText(tree, node, w::Underline::color.name, colour);
}

}  // namespace

// rPr is made first, filled by the steps below and taken away again if none of them wrote into it.
void PutRtfText(XML::Tree& tree, const Node& parent, const RtfHeader& header, const RtfTextFormat& format, RtfUse use) {
  const Node& properties = tree.Insert(parent, el::rPr);
  const int32_t style = format.Get(Text::style);
  // The style's number is written as its id, so it is checked against the header first to keep
  // rStyle from pointing at nothing. Style 0 is not named.
  if (use == RtfUse::text && style > 0 && header.HasStyle(style)) PutNumber(tree, properties, el::rStyle, style);
  PutFonts(tree, properties, header, format, use);
  // In newer documents an on/off element without a value means on, so the bare element is enough.
  for (const auto& [field, element] : kFlags)
    if (format.Get(field) != 0) tree.Insert(properties, element);
  if (format.Has(Text::colour))
    if (const std::string colour = header.GetColour(format.Get(Text::colour), "000000"); !colour.empty())
      PutValue(tree, properties, el::color, colour);
  // The result is in twentieths of a point, and a quarter point is five of them: a quarter_spacing
  // of 4 gives 20, one point. The finer field wins unless it is 0.
  const int32_t spacing = format.Get(Text::spacing) ? format.Get(Text::spacing) : format.Get(Text::quarter_spacing) * 5;
  const auto put = [&](Name element, int32_t value, int32_t usual) {
    if (value != usual) PutNumber(tree, properties, element, value);
  };
  put(el::spacing, spacing, 0);
  put(el::w, format.Get(Text::scale, 100), 100);
  put(el::kern, format.Get(Text::kerning), 0);
  // Tested with Has and not by value, so that a said 0 is written and can undo a raised position
  // that comes from a style.
  if (format.Has(Text::position)) PutNumber(tree, properties, el::position, format.Get(Text::position));
  // Sizes count half points, so 24 is 12 points, the usual size in RTF. In lists the 0 makes put
  // skip a size that is not said. The complex size follows this one unless it has its own.
  const int32_t size = format.Get(Text::size, use == RtfUse::list ? 0 : 24);
  put(el::sz, size, 0);
  put(el::szCs, format.Get(Text::complex_size, size), 0);
  // The element highlight takes a name and no hex value, so the colour goes through GetHighlight.
  // Number 0 means nothing behind the text.
  if (format.Has(Text::highlight) && format.Get(Text::highlight) != 0)
    if (const std::string colour = header.GetColour(format.Get(Text::highlight), "FFFFFF"); !colour.empty())
      SetToken(tree, tree.Insert(properties, el::highlight), kVal, GetHighlight(colour));
  PutUnderline(tree, properties, header, format);
  if (use != RtfUse::list) {
    if (format.Has(Text::border)) PutRtfBorder(tree, properties, el::bdr, header, format, Text::border);
    // The first 0 is the pattern: no named one is passed for characters, so the share picks it.
    PutRtfShading(tree, properties, header,
                  {0, format.Get(Text::shading), format.Get(Text::pattern_colour), format.Get(Text::fill_colour)});
  }
  if (format.Get(Text::fit) > 0) PutNumber(tree, properties, el::fitText, format.Get(Text::fit));
  if (format.Get(Text::script) != 0)
    SetToken(tree, tree.Insert(properties, el::vertAlign), kVal, AsToken(format.Get(Text::script)));
  // The element had to exist for the steps above to fill it. After the removal the reference is
  // dead, so new steps belong before this line.
  if (!properties.First()) tree.Remove(properties);
}

// The parts of a border are consecutive fields, found by adding an RtfBorderPart to the border's
// own field. Each Field enum must therefore keep these parts together and in that order, or width,
// colour and kind are read from the wrong fields.
template <class Field>
void PutRtfBorder(XML::Tree& tree, const Node& parent, Name element, const RtfHeader& header,
                  const RtfFormat<Field>& format, Field border) {
  const auto get = [&](RtfBorderPart part, int32_t other) {
    return format.Get(static_cast<Field>(static_cast<size_t>(border) + part), other);
  };
  const Node& node = tree.Put(parent, element);
  const std::string colour = header.GetColour(get(e_border_colour, -1), "000000");
  // A missing kind and a stored kUnstatedBorder end alike, as a single line.
  const int32_t kind = get(e_border_kind, kUnstatedBorder);
  SetToken(tree, node, kVal, kind == kUnstatedBorder ? tok::single : AsToken(kind));
  SetText(tree, node, w::Border::color.name, colour.empty() ? "000000" : colour);
  // From twentieths to eighths of a point, but at least 1 so that a thin line doesn't vanish. 15
  // gives 120 / 20 = 6, and 2 gives 16 / 20 = 0, raised to 1. Multiplying first matters, as 15 /
  // 20 alone would be 0.
  SetNumber(tree, node, w::Border::sz.name, std::max(get(e_border_width, 0) * 8 / 20, 1));
  // From twentieths to whole points, where adding 10 rounds to the nearest: 30 gives 40 / 20 = 2,
  // and 29 gives 39 / 20 = 1. Less than 0 becomes 0.
  SetNumber(tree, node, w::Border::space.name, std::max((get(e_border_space, 0) + 10) / 20, 0));
}
// The template's body is in this file, so a further kind of format needs its own line here, or
// callers elsewhere won't link.
template void PutRtfBorder(XML::Tree&, const Node&, Name, const RtfHeader&, const RtfFormat<rtf::Text>&, rtf::Text);
template void PutRtfBorder(XML::Tree&, const Node&, Name, const RtfHeader&, const RtfFormat<rtf::Paragraph>&,
                           rtf::Paragraph);
template void PutRtfBorder(XML::Tree&, const Node&, Name, const RtfHeader&, const RtfFormat<rtf::Section>&,
                           rtf::Section);
template void PutRtfBorder(XML::Tree&, const Node&, Name, const RtfHeader&, const RtfFormat<rtf::Row>&, rtf::Row);
template void PutRtfBorder(XML::Tree&, const Node&, Name, const RtfHeader&, const RtfFormat<rtf::Cell>&, rtf::Cell);

void PutRtfShading(XML::Tree& tree, const Node& parent, const RtfHeader& header, const RtfShading& shading) {
  // Must stay sorted by share, as it is searched by halves. The names drop the fraction: 1250, or
  // 12.5 percent, is pct12.
  constexpr std::pair<int32_t, XML::Token> kShares[] = {
      {0, tok::clear},    {500, tok::pct5},   {1000, tok::pct10}, {1250, tok::pct12}, {1500, tok::pct15},
      {2000, tok::pct20}, {2500, tok::pct25}, {3000, tok::pct30}, {3500, tok::pct35}, {3750, tok::pct37},
      {4000, tok::pct40}, {4500, tok::pct45}, {5000, tok::pct50}, {5500, tok::pct55}, {6000, tok::pct60},
      {6250, tok::pct62}, {6500, tok::pct65}, {7000, tok::pct70}, {7500, tok::pct75}, {8000, tok::pct80},
      {8500, tok::pct85}, {8750, tok::pct87}, {9000, tok::pct90}, {9500, tok::pct95}};
  const std::string colour = header.GetColour(shading.colour, "FFFFFF"),
                    fill = header.GetColour(shading.fill, "FFFFFF");
  // Colour number 0 counts as unsaid. One usable colour, of the pattern or of the fill, is enough
  // for shd to be written; the other then becomes auto if the header has none for it.
  const bool is_said = (shading.colour != 0 && !colour.empty()) || (shading.fill != 0 && !fill.empty());
  if (!is_said) return;
  const Node& node = tree.Put(parent, el::shd);
  // Finds the first row that is not below the share, so shares between rows go up: 2600 becomes
  // pct30, while 2500 stays pct25. Above 9500 there is no row left.
  const auto* row = std::ranges::lower_bound(kShares, shading.share, {}, &std::pair<int32_t, XML::Token>::first);
  // A named pattern wins over the share. The test for the end must come before row->second, which
  // would otherwise read past the table.
  SetToken(tree, node, kVal,
           shading.pattern            ? AsToken(shading.pattern)
           : row == std::end(kShares) ? tok::solid
                                      : row->second);
  SetText(tree, node, w::Shd::color.name, colour.empty() ? "auto" : colour);
  SetText(tree, node, w::Shd::fill.name, fill.empty() ? "auto" : fill);
}

namespace {

// Writes the groups of paragraph properties, one method for each, into a pPr that the caller has
// made. It keeps references alone, so the tree, node, header and format must outlive it.
class ParagraphWriter {
public:
  ParagraphWriter(XML::Tree& tree, const Node& properties, const RtfHeader& header, const RtfParagraphFormat& format)
      : m_tree(tree), m_properties(properties), m_header(header), m_format(format) {}

  void PutFlags() {
    constexpr std::pair<Paragraph, Name> kOn[] = {{Paragraph::keep_next, el::keepNext},
                                                  {Paragraph::keep, el::keepLines},
                                                  {Paragraph::page_break, el::pageBreakBefore},
                                                  {Paragraph::adjust_right, el::adjustRightInd},
                                                  {Paragraph::mirror_indents, el::mirrorIndents},
                                                  {Paragraph::contextual, el::contextualSpacing},
                                                  {Paragraph::right_to_left, el::bidi}};
    for (const auto& [field, element] : kOn)
      if (m_format.Get(field) != 0) m_tree.Insert(m_properties, element);
    // Newer documents take widow control as on where it is missing, so a said 0 has to be written
    // too. The same holds for the grid below, where just the off is of use.
    if (m_format.Has(Paragraph::widow_control))
      PutNumber(m_tree, m_properties, el::widowControl, m_format.Get(Paragraph::widow_control));
    if (m_format.Has(Paragraph::no_grid)) PutValue(m_tree, m_properties, el::snapToGrid, "off");
    if (const int32_t wrap = m_format.Get(Paragraph::tight_wrap)) PutToken(el::textboxTightWrap, AsToken(wrap));
  }

  // Left and right are those of the page; in newer documents left is where the text begins.
  void PutAlignment() {
    constexpr int32_t kMedium = 10, kHigh = 20;
    const int32_t kashida = m_format.Get(Paragraph::kashida);
    // Kashida justification wins over the plain alignment: 10 is medium, 20 is high, and other
    // values above 0 become ordinary justified text.
    if (kashida > 0)
      return PutToken(el::jc, kashida == kMedium ? tok::mediumKashida
                              : kashida == kHigh ? tok::highKashida
                                                 : tok::both);
    XML::Token side = AsToken(m_format.Get(Paragraph::alignment, static_cast<int32_t>(tok::left)));
    const bool is_side = side == tok::left || side == tok::right;
    // In right-to-left paragraphs the two sides trade places, so an unsaid alignment, left on the
    // page, is written as right. Centred and justified text has no side and stays.
    if (is_side && IsRightToLeft()) side = side == tok::left ? tok::right : tok::left;
    PutToken(el::jc, side);
  }

  void PutIndents() {
    const auto set = [this](Name attribute, int32_t value) {
      if (value != 0) SetNumber(m_tree, Gather(m_tree, m_properties, el::ind), attribute, value);
    };
    // The sign picks the attribute, which takes no negative value: 360 becomes firstLine 360, and
    // -360 becomes hanging 360. For 0 nothing is written.
    const int32_t first = m_format.Get(Paragraph::first_indent);
    // An indent given by start or end wins unless it is 0. Otherwise the page's side is chosen by
    // direction: in a right-to-left paragraph a right_indent of 720 is written as left, where its
    // text begins.
    const auto choose = [this](Paragraph own, Paragraph left, Paragraph right) {
      const int32_t value = m_format.Get(own);
      return value ? value : m_format.Get(IsRightToLeft() ? right : left);
    };
    set(first > 0 ? w::Ind::firstLine.name : w::Ind::hanging.name, std::abs(first));
    set(w::Ind::left.name, choose(Paragraph::start_indent, Paragraph::left_indent, Paragraph::right_indent));
    set(w::Ind::right.name, choose(Paragraph::end_indent, Paragraph::right_indent, Paragraph::left_indent));
  }

  void PutSpacing() {
    const Node& node = m_tree.Insert(m_properties, el::spacing);
    // Written even when 0, so that spacing from a style doesn't show through.
    SetNumber(m_tree, node, w::Spacing::before.name, std::max(m_format.Get(Paragraph::space_before), 0));
    SetNumber(m_tree, node, w::Spacing::after.name, std::max(m_format.Get(Paragraph::space_after), 0));
    if (m_format.Get(Paragraph::before_auto)) SetText(m_tree, node, w::Spacing::beforeAutospacing.name, "on");
    if (m_format.Get(Paragraph::after_auto)) SetText(m_tree, node, w::Spacing::afterAutospacing.name, "on");
    const int32_t line = m_format.Get(Paragraph::line);
    // A line of 0 means single spacing, 240 with the rule auto, which counts 240ths of a line; 360
    // as a multiple is one and a half lines. Otherwise the sign is the rule: 300 is at least 300,
    // and -300 is exactly 300.
    const bool is_multiple = line == 0 || m_format.Get(Paragraph::line_multiple) != 0;
    SetNumber(m_tree, node, w::Spacing::line.name, line == 0 ? 240 : is_multiple ? line : std::abs(line));
    SetToken(m_tree, node, w::Spacing::lineRule.name, is_multiple ? tok::auto_ : line > 0 ? tok::atLeast : tok::exact);
  }

  void PutTabs() {
    std::vector<int32_t> places;
    for (const RtfTabStop& stop : m_format.tabs) {
      // Of several stops at one place the first wins.
      if (std::ranges::find(places, stop.place) != places.end()) continue;
      places.push_back(stop.place);
      const Node& node = m_tree.Insert(Gather(m_tree, m_properties, el::tabs), el::tab);
      SetToken(m_tree, node, kVal, stop.alignment ? AsToken(stop.alignment) : tok::left);
      if (stop.leader) SetToken(m_tree, node, w::TabStop::leader.name, AsToken(stop.leader));
      SetNumber(m_tree, node, w::TabStop::pos.name, stop.place);
    }
  }

  void PutBorders() {
    constexpr std::pair<Paragraph, Name> kSides[] = {{Paragraph::top, el::top},
                                                     {Paragraph::left, el::left},
                                                     {Paragraph::bottom, el::bottom},
                                                     {Paragraph::right, el::right}};
    for (const auto& [side, element] : kSides)
      if (m_format.Has(side))
        PutRtfBorder<Paragraph>(m_tree, Gather(m_tree, m_properties, el::pBdr), element, m_header, m_format, side);
    PutRtfShading(m_tree, m_properties, m_header,
                  {0, m_format.Get(Paragraph::shading), m_format.Get(Paragraph::pattern_colour),
                   m_format.Get(Paragraph::fill_colour)});
  }

  void PutFrame() {
    constexpr Paragraph kOfFrames[] = {Paragraph::frame_width, Paragraph::frame_height, Paragraph::frame_x,
                                       Paragraph::frame_y,     Paragraph::frame_x_kind, Paragraph::frame_y_kind,
                                       Paragraph::drop_lines,  Paragraph::drop_kind};
    // These fields make a paragraph a frame. Anchors, wrapping or distances alone do not, and are
    // then left unwritten.
    if (std::ranges::none_of(kOfFrames, [this](Paragraph field) { return m_format.Has(field); })) return;
    const Node& node = m_tree.Insert(m_properties, el::framePr);
    const auto set = [&](Name attribute, int32_t value) { SetNumber(m_tree, node, attribute, value); };
    const auto name = [&](Name attribute, Paragraph field, XML::Token other) {
      SetToken(m_tree, node, attribute, AsToken(m_format.Get(field, static_cast<int32_t>(other))));
    };
    // The sign holds the rule: -500 is written as a height of 500 with exact, 500 as at least
    // that, and 0 as auto without a height.
    const int32_t height = m_format.Get(Paragraph::frame_height);
    if (m_format.Get(Paragraph::frame_width) > 0) set(w::FramePr::w.name, m_format.Get(Paragraph::frame_width));
    if (height != 0) set(w::FramePr::h.name, std::abs(height));
    SetToken(m_tree, node, w::FramePr::hRule.name, height == 0 ? tok::auto_ : height < 0 ? tok::exact : tok::atLeast);
    name(w::FramePr::hAnchor.name, Paragraph::frame_horizontal, tok::text);
    name(w::FramePr::vAnchor.name, Paragraph::frame_vertical, tok::margin);
    // A place by name wins over one by numbers.
    if (m_format.Has(Paragraph::frame_x_kind))
      name(w::FramePr::xAlign.name, Paragraph::frame_x_kind, tok::left);
    else
      set(w::FramePr::x.name, m_format.Get(Paragraph::frame_x));
    if (m_format.Has(Paragraph::frame_y_kind))
      name(w::FramePr::yAlign.name, Paragraph::frame_y_kind, tok::top);
    else
      set(w::FramePr::y.name, m_format.Get(Paragraph::frame_y));
    // Has to come before the return below, which frames without a dropped capital take.
    PutFrameWrap(node);
    const int32_t lines = m_format.Get(Paragraph::drop_lines), kind = m_format.Get(Paragraph::drop_kind);
    if (lines < 1 || kind < 1) return;
    set(w::FramePr::lines.name, lines);
    if (kind < 3) SetToken(m_tree, node, w::FramePr::dropCap.name, kind == 1 ? tok::drop : tok::margin);
  }

private:
  bool IsRightToLeft() const { return m_format.Get(Paragraph::right_to_left) != 0; }
  void PutToken(Name element, XML::Token value) { SetToken(m_tree, m_tree.Insert(m_properties, element), kVal, value); }

  void PutFrameWrap(const Node& node) {
    if (m_format.Has(Paragraph::frame_no_wrap)) return SetToken(m_tree, node, w::FramePr::wrap.name, tok::none);
    if (const int32_t wrap = m_format.Get(Paragraph::frame_wrap))
      SetToken(m_tree, node, w::FramePr::wrap.name, AsToken(wrap));
    // The common distance counts just when neither direction has its own. With x 100 and y 0,
    // hSpace is 100 and vSpace stays out; with both 0 and a common 180, both are 180.
    int32_t x = m_format.Get(Paragraph::frame_distance_x), y = m_format.Get(Paragraph::frame_distance_y);
    if (x < 1 && y < 1) x = y = m_format.Get(Paragraph::frame_distance);
    if (x > 0) SetNumber(m_tree, node, w::FramePr::hSpace.name, x);
    if (y > 0) SetNumber(m_tree, node, w::FramePr::vSpace.name, y);
  }

  XML::Tree& m_tree;
  const Node& m_properties;
  const RtfHeader& m_header;
  const RtfParagraphFormat& m_format;
};

}  // namespace

// Unlike an rPr, the pPr stays even when empty, because the caller gets a reference to it.
const Node& PutRtfParagraph(XML::Tree& tree, const Node& parent, const RtfHeader& header,
                            const RtfParagraphFormat& format, RtfUse use) {
  const Node& properties = tree.Insert(parent, el::pPr);
  ParagraphWriter writer(tree, properties, header, format);
  const int32_t style = format.Get(Paragraph::style), list = format.Get(Paragraph::list);
  if (use == RtfUse::text && style > 0 && header.HasStyle(style)) PutNumber(tree, properties, el::pStyle, style);
  // The list's own number becomes numId, so the numbering part must use the same numbers. A level
  // that is not said is 0, the outermost.
  if (use == RtfUse::text && header.HasList(list)) {
    const Node& numbering = tree.Insert(properties, el::numPr);
    PutNumber(tree, numbering, el::ilvl, format.Get(Paragraph::level));
    PutNumber(tree, numbering, el::numId, list);
  }
  writer.PutFlags();
  writer.PutIndents();
  writer.PutTabs();
  // Lists must leave here: PutAlignment and PutSpacing write values even where the format says
  // nothing, and a list level would then impose them on its paragraphs.
  if (use == RtfUse::list) return properties;
  writer.PutAlignment();
  writer.PutSpacing();
  writer.PutBorders();
  writer.PutFrame();
  return properties;
}

}  // namespace qox::Legacy
