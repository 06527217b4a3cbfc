/*
 * Turns the text table from BuiltinTableStyles() into a map of styles by id, once, and answers
 * lookups from it. ReadStyles goes through the text line by line: a line with an id opens a style,
 * perhaps as a changed copy of another, and each line after it fills one part through ReadWord.
 * Colours stay names of the scheme with their transforms here, so that one map serves
 * presentations with different themes.
 */
#include "ooxml/slide/tables/BuiltinTableStyles.h"

#include <algorithm>

#include "base/core/BuiltinData.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"

namespace qox::Slides {

namespace {

namespace a = XML::a;
using OOXML::FlowSolidFill;
using OOXML::FlowStyleReference;
using Part = SlideTableStyle::Part;
using Styles = std::map<StringRef, SlideTableStyle>;

// ReadStyles and Change use a name's place in this list as the index into SlideTableStyle::parts,
// so both must keep the same order. The assertion below checks only the count.
constexpr StringRef kParts[] = {"wholeTbl", "band1V",  "band2V", "band1H", "band2H", "firstCol", "lastCol",
                                "firstRow", "lastRow", "nwCell", "neCell", "swCell", "seCell"};
static_assert(std::size(kParts) == kTableParts);
constexpr StringRef kEdges[] = {"left", "top", "right", "bottom", "insideH", "insideV"};
static_assert(std::size(kEdges) == kTableEdges);

// A name that is no known token becomes tx1.
XML::Token ReadScheme(StringRef name) {
  return XML::ParseValue<XML::Token>(name, XML::Form::plain).value_or(XML::tok::tx1);
}

FlowSolidFill ReadColor(StringRef text) {  // "dk1/tint20000"
  const auto [name, change] = text.SplitAtChar('/');
  FlowSolidFill color{0xFF000000, ReadScheme(name), {}};
  constexpr std::pair<StringRef, XML::Name> kChanges[] = {
      {"alpha", a::el::alpha}, {"tint", a::el::tint}, {"shade", a::el::shade}};
  for (const auto& [word, element] : kChanges) {
    // Each word is tried on a fresh copy, and at most one fits: "tint20000" loses "tint" and
    // leaves the amount 20000.
    StringRef value = change;
    int32_t amount = 0;
    if (value.ConsumePrefix(word) && value.ParseInt32(&amount)) color.transforms.push_back({element, amount});
  }
  return color;
}

std::optional<FlowStyleReference> ReadReference(StringRef text) {  // "ref2:accent1"
  auto [index, color] = text.SplitAtChar(':');
  uint32_t number = 0;
  if (!index.ConsumePrefix("ref") || !index.ParseUInt32(&number)) return {};
  return FlowStyleReference{number, ReadColor(color)};
}

SlideTableStyle::Line ReadLine(StringRef text) {
  // The own line starts without a fill. That is what "none" means, and it also stands in when the
  // theme has no line of the index in the reference.
  SlideTableStyle::Line line{.own = {.fill = OOXML::FlowNoFill()}, .theme = ReadReference(text)};
  if (line.theme || text == "none") return line;
  auto [width, color] = text.SplitAtChar(':');
  // "dbl38100:dk1" is a double line of 38100 EMU in all; SlideTableLook::GetBorder divides that
  // width later.
  line.is_double = width.ConsumePrefix("dbl");
  uint32_t emu = 0;
  width.ParseUInt32(&emu);
  line.own = {.width = emu, .fill = ReadColor(color)};
  return line;
}

void ReadWord(StringRef word, Part& into) {
  const auto [names, value] = word.SplitAtChar('=');
  if (names == "bold") {
    into.bold = true;
  } else if (names == "text") {
    into.text = ReadColor(value);
  } else if (names == "fill") {
    into.theme_fill = ReadReference(value);
    if (!into.theme_fill) into.fill = ReadColor(value);
  } else {
    const std::vector<StringRef> sides = names.Split(',');
    // Words apply from left to right, so a later one can replace a single side after "all" has set
    // the six.
    for (size_t i = 0; i < kTableEdges; ++i)
      if (names == "all" || std::ranges::find(sides, kEdges[i]) != sides.end()) into.lines[i] = ReadLine(value);
  }
}

struct Exchange {
  XML::Token from, to;

  // Only the name of the colour changes; its transforms stay, so dk1/tint20000 becomes
  // accent1/tint20000.
  void In(std::optional<FlowSolidFill>& color) const {
    if (color && color->scheme == from) color->scheme = to;
  }
  void InFills(Part& part) const {
    if (auto* solid = part.fill ? std::get_if<FlowSolidFill>(&*part.fill) : nullptr; solid && solid->scheme == from)
      solid->scheme = to;
    if (part.theme_fill) In(part.theme_fill->color);
  }
  void InLines(Part& part) const {
    for (auto& line : part.lines) {
      if (!line) continue;
      if (line->theme) In(line->theme->color);
      auto* solid = line->own.fill ? std::get_if<FlowSolidFill>(&*line->own.fill) : nullptr;
      if (solid && solid->scheme == from) solid->scheme = to;
    }
  }
};

void Change(StringRef change, SlideTableStyle& style) {
  const auto [before, behind] = change.SplitAtChar(':');
  // With a colon, as in "firstRow:dk1>accent2", the change is for one part, and its lines as well
  // as the table's background stay as they are.
  const bool is_for_one = !behind.empty();
  const auto [from, to] = (is_for_one ? behind : change).SplitAtChar('>');
  const Exchange exchange{ReadScheme(from), ReadScheme(to)};
  for (size_t i = 0; i < kTableParts; ++i) {
    if (!style.parts[i] || (is_for_one && kParts[i] != before)) continue;
    exchange.InFills(*style.parts[i]);
    if (!is_for_one) exchange.InLines(*style.parts[i]);
  }
  if (style.background && !is_for_one) exchange.InFills(*style.background);
}

Styles ReadStyles() {
  Styles styles;
  SlideTableStyle* open = nullptr;
  for (const StringRef line : BuiltinTableStyles().Split('\n')) {
    const std::vector<StringRef> words = line.Split(' ');
    if (line.empty() || line[0] == '#') continue;
    if (line[0] == '{') {
      open = &styles[words[0]];
      // The other style must stand further up in the text, or the copy is empty. Its parts come
      // along, and the changes behind it work on the copy, each on the result of the one before.
      if (words.size() > 1) *open = styles[words[1]];
      for (size_t i = 2; i < words.size(); ++i) Change(words[i], *open);
      continue;
    }
    const auto part = std::ranges::find(kParts, words[0]) - std::begin(kParts);
    // emplace begins the part anew: a part stated below a copied style replaces the copied one as
    // a whole.
    Part& into = words[0] == "tblBg" ? open->background.emplace() : open->parts[static_cast<size_t>(part)].emplace();
    for (size_t i = 1; i < words.size(); ++i) ReadWord(words[i], into);
  }
  return styles;
}

}  // namespace

const SlideTableStyle* FindBuiltinTableStyle(StringRef id) {
  // Read at the first call and never changed afterwards, so pointers into the map stay valid.
  static const Styles styles = ReadStyles();
  const auto found = styles.find(id);
  return found == styles.end() ? nullptr : &found->second;
}

}  // namespace qox::Slides
