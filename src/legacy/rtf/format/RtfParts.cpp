/*
 * Makes the trees of the styles, fonts, numbering and settings of a Word document from the header
 * of an RTF document. Each maker begins a tree of its own, only reads the header, and returns the
 * tree to the caller. Styles and overrides keep their RTF numbers as ids, so a reference by number
 * finds them; references to styles or lists that don't exist are left out. Formats are written by
 * shared functions, which are told the use.
 */
#include "legacy/rtf/format/RtfParts.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "legacy/parts/OldNumberFormats.h"
#include "legacy/parts/WordNodes.h"
#include "legacy/rtf/format/RtfProperties.h"

namespace qox::Legacy {

namespace {

namespace w = XML::w;
namespace el = XML::w::el;
namespace tok = XML::tok;
using XML::Name;
using XML::Node;

// Texts and paragraphs say themselves how they look: of styles only names and relations count.
void AddStyle(XML::Tree& tree, const Node& styles, const RtfHeader& header, const RtfStyle& style) {
  // In the order of RtfStyle::Kind. There is no entry for sections, which is why MakeRtfStyles
  // must not pass them on.
  constexpr XML::Token kKinds[] = {tok::paragraph, tok::character, tok::table};
  const Node& node = tree.Insert(styles, el::style);
  SetToken(tree, node, w::Style::type.name, kKinds[style.kind]);
  // Only paragraph style 0 is the default one.
  if (style.kind == RtfStyle::paragraph && style.number == 0) SetText(tree, node, w::Style::default_.name, "1");
  SetNumber(tree, node, w::Style::styleId.name, style.number);
  // Other names may follow the first behind a comma: "heading 1,Title" gives the name "heading 1"
  // and the alias "Title".
  const auto [name, others] = StringRef(style.name).SplitAtChar(',');
  PutValue(tree, node, el::name, name);
  if (!others.empty()) PutValue(tree, node, el::aliases, others);
  // A relation is written only to another style that exists, so no id points to nothing and no
  // style is based on itself.
  const auto relate = [&](Name element, int32_t other) {
    if (other != style.number && other != RtfStyle::kNone && header.HasStyle(other))
      PutNumber(tree, node, element, other);
  };
  relate(el::basedOn, style.base);
  relate(el::next, style.next);
  relate(el::link, style.link);
  if (style.priority != 0) PutNumber(tree, node, el::uiPriority, style.priority);
  if (style.is_locked) tree.Insert(node, el::locked);
}

// The number counts from 0 and the placeholders from 1. For number 1 the result is "%2.", or
// "%1.%2." if the level shows the previous one.
std::string GetLevelText(const RtfLevel& level, size_t number) {
  if (level.text) return *level.text;
  const std::string own = "%" + std::to_string(number + 1) + ".";
  return level.has_previous && number > 0 ? "%" + std::to_string(number) + "." + own : own;
}

// Serves both the levels of a list and those that an override replaces. The calls follow the order
// in which the standard lists the children of w:lvl.
void AddLevel(XML::Tree& tree, const Node& parent, const RtfHeader& header, const RtfLevel& level, size_t number) {
  const Node& node = tree.Insert(parent, el::lvl);
  SetNumber(tree, node, w::Lvl::ilvl.name, static_cast<int64_t>(number));
  if (level.is_tentative) SetText(tree, node, w::Lvl::tentative.name, "1");
  // Negative starts become 0.
  PutNumber(tree, node, el::start, std::max(level.start, 0));
  SetToken(tree, tree.Insert(node, el::numFmt), kVal, GetNumberFormat(static_cast<uint32_t>(level.format)));
  // With 0 the level goes on counting whatever levels stand above it, while a missing element
  // means the usual restart.
  if (level.never_restarts) PutNumber(tree, node, el::lvlRestart, 0);
  if (level.is_legal) tree.Insert(node, el::isLgl);
  SetToken(tree, tree.Insert(node, el::suff), kVal,
           level.follow == 0   ? tok::tab
           : level.follow == 1 ? tok::space
                               : tok::nothing);
  PutValue(tree, node, el::lvlText, GetLevelText(level, number));
  SetToken(tree, tree.Insert(node, el::lvlJc), kVal,
           level.alignment == 1   ? tok::center
           : level.alignment == 2 ? tok::right
                                  : tok::left);
  PutRtfParagraph(tree, node, header, level.paragraph_format, RtfUse::list);
  PutRtfText(tree, node, header, level.text_format, RtfUse::list);
}

void AddList(XML::Tree& tree, const Node& numbering, const RtfHeader& header, size_t number) {
  const RtfList& list = header.lists[number];
  const Node& node = tree.Insert(numbering, el::abstractNum);
  // The id is the place in header.lists and not the list's RTF id; AddOverride works out the same
  // number for its reference.
  SetNumber(tree, node, w::AbstractNum::abstractNumId.name, static_cast<int64_t>(number));
  SetToken(tree, tree.Insert(node, el::multiLevelType), kVal,
           list.is_simple   ? tok::singleLevel
           : list.is_hybrid ? tok::hybridMultilevel
                            : tok::multilevel);
  if (!list.name.empty()) PutValue(tree, node, el::name, list.name);
  // A simple list has one level, even if more were read.
  const size_t count = list.is_simple ? std::min<size_t>(list.levels.size(), 1) : list.levels.size();
  for (size_t i = 0; i < count; ++i) AddLevel(tree, node, header, list.levels[i], i);
}

void AddOverride(XML::Tree& tree, const Node& numbering, const RtfHeader& header, const RtfListOverride& change) {
  const auto list = std::ranges::find(header.lists, change.list, &RtfList::id);
  // Without its list an override has nothing to refer to. HasList is false for it, so callers can
  // tell beforehand.
  if (list == header.lists.end()) return;
  const Node& node = tree.Insert(numbering, el::num);
  SetNumber(tree, node, w::Num::numId.name, change.number);
  PutNumber(tree, node, el::abstractNumId, list - header.lists.begin());
  for (size_t i = 0; i < change.levels.size(); ++i) {
    const RtfListOverride::Level& level = change.levels[i];
    // The index still counts a level that is left out, so the ones behind it keep their numbers.
    if (!level.start && !level.level) continue;
    const Node& changed = tree.Insert(node, el::lvlOverride);
    SetNumber(tree, changed, w::NumLvl::ilvl.name, static_cast<int64_t>(i));
    if (level.start) PutNumber(tree, changed, el::startOverride, *level.start);
    if (level.level) AddLevel(tree, changed, header, *level.level, i);
  }
}

}  // namespace

// The header's default formats go into docDefaults, which holds for all styles, since AddStyle
// writes no look of its own.
XML::Tree MakeRtfStyles(const RtfHeader& header) {
  XML::Tree tree;
  const Node& styles = tree.Insert(tree.Root(), el::styles);
  const Node& defaults = tree.Insert(styles, el::docDefaults);
  PutRtfText(tree, tree.Insert(defaults, el::rPrDefault), header, header.default_text, RtfUse::defaults);
  PutRtfParagraph(tree, tree.Insert(defaults, el::pPrDefault), header, header.default_paragraph, RtfUse::defaults);
  for (const RtfStyle& style : header.styles)
    if (style.kind != RtfStyle::section) AddStyle(tree, styles, header, style);
  return tree;
}

XML::Tree MakeRtfFonts(const RtfHeader& header) {
  // The pitch of the font is the index here; numbers outside of 0 to 2 write no element.
  constexpr XML::Token kPitches[] = {tok::default_, tok::fixed, tok::variable};
  XML::Tree tree;
  const Node& fonts = tree.Insert(tree.Root(), el::fonts);
  for (const auto& [number, font] : header.fonts) {
    // FindFont doesn't find fonts without a name either, so the two agree on which fonts exist.
    if (font.name.empty()) continue;
    const Node& node = tree.Insert(fonts, el::font);
    SetText(tree, node, w::Font::name.name, font.name);
    if (!font.other_name.empty()) PutValue(tree, node, el::altName, font.other_name);
    char charset[8];
    // Two hexadecimal digits: 204 becomes "CC". The mask keeps negative and large numbers to two
    // digits, which the buffer holds.
    std::snprintf(charset, sizeof charset, "%02X", font.charset & 0xFF);
    PutValue(tree, node, el::charset, charset);
    if (font.family != XML::Token{}) SetToken(tree, tree.Insert(node, el::family), kVal, font.family);
    if (font.pitch >= 0 && font.pitch < static_cast<int>(std::size(kPitches)))
      SetToken(tree, tree.Insert(node, el::pitch), kVal, kPitches[font.pitch]);
  }
  return tree;
}

XML::Tree MakeRtfNumbering(const RtfHeader& header) {
  XML::Tree tree;
  const Node& numbering = tree.Insert(tree.Root(), el::numbering);
  // The standard wants every abstractNum before the first num, so all lists come before the
  // overrides.
  for (size_t i = 0; i < header.lists.size(); ++i) AddList(tree, numbering, header, i);
  for (const RtfListOverride& change : header.overrides) AddOverride(tree, numbering, header, change);
  return tree;
}

XML::Tree MakeRtfSettings(const RtfHeader& header) {
  constexpr std::pair<StringRef, StringRef> kOptions[] = {{"compatibilityMode", "14"},
                                                          {"overrideTableStyleFontSizeAndJustification", "1"},
                                                          {"enableOpenTypeFeatures", "1"},
                                                          {"doNotFlipMirrorIndents", "1"}};
  using rtf::Document;
  XML::Tree tree;
  const RtfDocumentFormat& format = header.format;
  const Node& settings = tree.Insert(tree.Root(), el::settings);
  // Without a stated width, tabs stand 720 twentieths of a point apart, which is half an inch.
  PutNumber(tree, settings, el::defaultTabStop, format.Get(Document::tab_width, 720));
  if (format.Get(Document::facing_pages)) tree.Insert(settings, el::evenAndOddHeaders);
  if (format.Get(Document::link_styles)) tree.Insert(settings, el::linkStyles);
  PutRtfNotes(tree, settings, format);
  // PutRtfNotes comes first and may have made the endnotePr already. Gather takes that one if it
  // is there, so there is no second. The place is a token kept as a number, and 0 means that
  // nothing was said.
  if (const int32_t place = format.Get(Document::endnotes_place))
    SetToken(tree, tree.Insert(Gather(tree, settings, el::endnotePr), el::pos), kVal, static_cast<XML::Token>(place));
  const Node& compatible = tree.Insert(settings, el::compat);
  tree.Insert(compatible, el::useFELayout);
  // These three work the other way round: the element is written when the RTF document does not
  // set the switch. A document that says nothing gets all three.
  if (!format.Get(Document::auto_spacing)) tree.Insert(compatible, el::doNotUseHTMLParagraphAutoSpacing);
  if (!format.Get(Document::no_table_lines)) tree.Insert(compatible, el::adjustLineHeightInTable);
  if (!format.Get(Document::no_blank_lines)) tree.Insert(compatible, el::ulTrailSpace);
  // These settings are the same for each document and don't depend on the header.
  for (const auto& [name, value] : kOptions) {
    const Node& option = tree.Insert(compatible, el::compatSetting);
    tree.Set(option, w::CompatSetting::name, name);
    tree.Set(option, w::CompatSetting::uri, "http://schemas.microsoft.com/office/word");
    tree.Set(option, w::CompatSetting::val, value);
  }
  return tree;
}

}  // namespace qox::Legacy
