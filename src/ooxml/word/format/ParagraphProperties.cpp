/*
 * Turns the children of a paragraph's property element into a ParagraphProperties, in which
 * whatever isn't stated stays empty. On/off elements are matched through a table of switches. The
 * others go by name to a reader of their own, and names that neither knows are passed over.
 * Children are read in document order into one result, so later ones can replace what earlier ones
 * set. OverlayParagraph then lays one such set over another.
 */
#include "ooxml/word/format/ParagraphProperties.h"

#include <algorithm>
#include <cmath>

#include "io/schema/office/Tokens.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/word/format/WordBorder.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;
using Layout::Direction;
using XML::Node;

// Ties an element to the field it sets, so that a new on/off property needs a row in the table and
// no further branch.
struct Switch {
  XML::Name name;
  std::optional<bool> ParagraphProperties::*field;
};
constexpr Switch kSwitches[] = {
    {w::el::pageBreakBefore, &ParagraphProperties::begins_page},
    {w::el::keepLines, &ParagraphProperties::keeps_together},
    {w::el::keepNext, &ParagraphProperties::keeps_with_next},
    {w::el::widowControl, &ParagraphProperties::widow_control},
    {w::el::contextualSpacing, &ParagraphProperties::contextual_spacing},
    {w::el::bidi, &ParagraphProperties::right_to_left},
    {w::el::snapToGrid, &ParagraphProperties::snaps_to_grid},
    {w::el::adjustRightInd, &ParagraphProperties::ends_on_grid},
    {w::el::suppressLineNumbers, &ParagraphProperties::skips_line_numbers},
    {w::el::autoSpaceDE, &ParagraphProperties::sets_letters_apart},
    {w::el::autoSpaceDN, &ParagraphProperties::sets_digits_apart},
    {w::el::overflowPunct, &ParagraphProperties::hangs_punctuation},
    {w::el::suppressAutoHyphens, &ParagraphProperties::keeps_words_whole},
};

// A missing attribute leaves `into` as it is. With two calls for one field, the second wins only
// if its attribute is there.
template <class Attribute, class Value>
void Take(const Node& node, Attribute attribute, std::optional<Value>& into) {
  if (const auto value = node.Get(attribute)) into = *value;
}

// Where both are given, `start` wins over `left` and `end` over `right`, since they are read
// later.
void ReadIndents(const Node& ind, ParagraphProperties& into) {
  Take(ind, w::Ind::left, into.start_indent);
  Take(ind, w::Ind::start, into.start_indent);
  Take(ind, w::Ind::right, into.end_indent);
  Take(ind, w::Ind::end, into.end_indent);
  Take(ind, w::Ind::firstLine, into.first_indent);
  // A hanging indent is a negative first indent and wins over firstLine: hanging by 360 is stored
  // as -360.
  if (const auto hanging = ind.Get(w::Ind::hanging)) into.first_indent = -*hanging;
  constexpr int32_t kMostChars = 100000;  // a thousand letters
  // Clamped before the sign is turned, since the lowest int32_t has no positive counterpart.
  if (const auto chars = ind.Get(w::Ind::hangingChars))
    into.first_chars = -std::clamp(*chars, -kMostChars, kMostChars);
  else
    Take(ind, w::Ind::firstLineChars, into.first_chars);
}

void ReadSpacing(const Node& spacing, ParagraphProperties& into) {
  Take(spacing, w::Spacing::before, into.before);
  Take(spacing, w::Spacing::after, into.after);
  Take(spacing, w::Spacing::beforeLines, into.before_lines);
  Take(spacing, w::Spacing::afterLines, into.after_lines);
  // A distance ends the automatic one of a style.
  if (into.before) into.automatic_before = false;
  if (into.after) into.automatic_after = false;
  // Read after the distances, so that a stated automatic spacing wins over the `false` that a
  // distance has just set.
  Take(spacing, w::Spacing::beforeAutospacing, into.automatic_before);
  Take(spacing, w::Spacing::afterAutospacing, into.automatic_after);
  if (const auto line = spacing.Get(w::Spacing::line)) {
    constexpr XML::Emu kHighest = 31680;  // that Word allows: 22 inches, or 132 lines
    // Clamped while still in the wider type, so that the cast to int32_t can't cut off a large
    // value.
    into.line = static_cast<int32_t>(std::clamp(*line / kEmuPerTwip, -kHighest, kHighest));
    // Set together with `line`, because the rule decides what its number means. Without one it is
    // auto.
    into.line_rule = spacing.Get(w::Spacing::lineRule).value_or(tok::auto_);
  }
}

void ReadTabs(const Node& tabs, ParagraphProperties& into) {
  using Layout::TabAlignment;
  constexpr TokenRow<TabAlignment> kAlignments[] = {
      {tok::start, TabAlignment::start},    {tok::left, TabAlignment::start}, {tok::num, TabAlignment::start},
      {tok::end, TabAlignment::end},        {tok::right, TabAlignment::end},  {tok::center, TabAlignment::center},
      {tok::decimal, TabAlignment::decimal}};
  for (XML::Walk walk(tabs); const Node* tab = walk.Next();) {
    const Layout::Unit position = ToUnits(tab->Get(w::TabStop::pos).value_or(0));
    const auto kind = tab->Get(w::TabStop::val);
    // The position gets an empty entry instead of none, so that OverlayParagraph can carry the
    // removal to a stop of the base.
    if (kind == tok::clear || kind == tok::bar)
      into.tabs[position] = std::nullopt;
    else
      into.tabs[position] = Layout::TabStop{position, Map(kAlignments, kind, TabAlignment::start),
                                            ReadTabLeader(tab->Get(w::TabStop::leader))};
  }
}

void ReadBorders(const Node& borders, const WordColors& colors, ParagraphProperties& into) {
  const auto read = [&](XML::Name name, std::optional<Layout::Border>& border) {
    if (const Node* node = borders.Child(name)) border = ReadBorder(*node, colors);
  };
  read(w::el::left, into.left_border);
  read(w::el::top, into.top_border);
  read(w::el::right, into.right_border);
  read(w::el::bottom, into.bottom_border);
  read(w::el::between, into.between);
}

Layout::Justification ReadJustification(const Node& jc) {
  using Layout::Justification;
  constexpr TokenRow<Justification> kRows[] = {
      {tok::right, Justification::end},
      {tok::end, Justification::end},
      {tok::center, Justification::center},
      {tok::both, Justification::justify},
      {tok::lowKashida, Justification::justify},
      {tok::mediumKashida, Justification::justify},
      {tok::highKashida, Justification::justify},
      {tok::distribute, Justification::distribute},
      {tok::thaiDistribute, Justification::distribute},
  };
  // Whatever has no row, such as left or a missing value, becomes start.
  return Map(kRows, jc.Get(w::Jc::val), Justification::start);
}

void ReadList(const Node& numbering, ParagraphProperties& into) {
  if (const Node* level = numbering.Child(w::el::ilvl)) Take(*level, w::DecimalNumber::val, into.list_level);
  if (const Node* list = numbering.Child(w::el::numId)) Take(*list, w::DecimalNumber::val, into.list);
  // An empty optional differs from 0 as well, so properties that don't name a list also return
  // here. Only a stated 0 goes on.
  if (into.list != 0) return;
  // Stated zeros, not empty fields, so that they count as set. An indent element that comes later
  // among the same properties still replaces them.
  into.start_indent = into.first_indent = 0;  // taken out of its list
  into.first_chars = 0;
}

void ReadOther(const Node& node, const WordColors& colors, ParagraphProperties& into) {
  const XML::Name name = node.GetName();
  if (name == w::el::spacing)
    ReadSpacing(node, into);
  else if (name == w::el::ind)
    ReadIndents(node, into);
  else if (name == w::el::jc)
    into.justification = ReadJustification(node);
  else if (name == w::el::tabs)
    ReadTabs(node, into);
  else if (name == w::el::pBdr)
    ReadBorders(node, colors, into);
  else if (name == w::el::shd)
    into.shading = colors.ReadShading(node).value_or(0);
  else if (name == w::el::numPr)
    ReadList(node, into);
  else if (name == w::el::outlineLvl)
    Take(node, w::DecimalNumber::val, into.outline_level);
}

}  // namespace

// Gives an empty string for a missing leader or one without a row. A heavy line is drawn with the
// same character as an underscore.
std::string ReadTabLeader(std::optional<XML::Token> leader) {
  constexpr TokenRow<const char*> kLeaders[] = {
      {tok::dot, "."}, {tok::hyphen, "-"}, {tok::underscore, "_"}, {tok::heavy, "_"}, {tok::middleDot, "\xC2\xB7"}};
  return Map(kLeaders, leader, "");
}

ParagraphProperties ReadParagraphProperties(const Node& properties, const WordColors& colors) {
  ParagraphProperties result;
  for (XML::Walk walk(properties); const Node* child = walk.Next();) {
    bool is_switch = false;
    for (const Switch& one : kSwitches)
      if (one.name == child->GetName()) result.*one.field = IsOn(*child), is_switch = true;
    if (!is_switch) ReadOther(*child, colors, result);
  }
  return result;
}

// Tab stops aren't in kFields and are merged here by position. If the base has stops at 10 and 20
// and the top removes 20 and adds 30, the base ends with 10, an empty entry at 20, and 30.
void OverlayParagraph(ParagraphProperties& base, const ParagraphProperties& top) {
  Overlay(base, top);
  for (const auto& [position, tab] : top.tabs) base.tabs[position] = tab;
}

}  // namespace qox::OOXML
