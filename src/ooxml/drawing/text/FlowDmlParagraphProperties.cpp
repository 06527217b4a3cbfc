/*
 * Reads the paragraph settings of DrawingML text, merges settings from several sources, and turns
 * the result into layout styles and list markers. What the XML doesn't state stays an empty
 * optional during merging, and usual values come in only on conversion, in SetParagraphFormat and
 * ConfigureListLevel. So a caller reads each source with ReadTextParagraph, lays them over each
 * other from the weakest to the strongest with LayOver, and converts once at the end.
 */
#include "ooxml/drawing/text/FlowDmlParagraphProperties.h"

#include <algorithm>

#include "io/schema/Schema.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/values/Record.h"
#include "ooxml/values/SymbolText.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace tok = XML::tok;
using Layout::Justification;
using Layout::ListLevel;
using Layout::NumberFormat;
using Layout::ResolvedFormat;
using Layout::ResolvedParagraph;
using XML::Node;

// A percentage becomes a factor, so 90000 is 0.9, and points come in hundredths, so 1200 is 12. A
// percentage element without a value counts as 100%, while points without a value count as not
// stated, which lets an inherited spacing show through.
std::optional<FlowSpacing> ReadSpacing(const Node* spacing) {
  if (!spacing) return {};
  if (const Node* percent = spacing->Child(a::el::spcPct))
    return FlowSpacing{true, percent->Get(a::TextSpacingPercent::val).value_or(100000) / 1e5};
  const Node* points = spacing->Child(a::el::spcPts);
  const auto value = points ? points->Get(a::TextSpacingPoint::val) : std::nullopt;
  return value ? std::optional(FlowSpacing{false, *value / 100.0}) : std::nullopt;
}

// Tabs without a position are left out, and an alignment that isn't in the table, or is missing,
// counts as start.
std::vector<Layout::TabStop> ReadTabs(const Node& list) {
  constexpr TokenRow<Layout::TabAlignment> kAlignments[] = {{tok::r, Layout::TabAlignment::end},
                                                            {tok::ctr, Layout::TabAlignment::center},
                                                            {tok::dec, Layout::TabAlignment::decimal}};
  constexpr size_t kMost = 1000;  // PowerPoint takes 32. Each tab of the text looks at all of them
  std::vector<Layout::TabStop> tabs;
  // The count is checked before the walk goes on, so reading ends as soon as the limit is reached.
  for (XML::Walk walk(list); const Node* tab = tabs.size() < kMost ? walk.Next() : nullptr;)
    if (const auto position = tab->Get(a::TextTabStop::pos))
      tabs.push_back(
          {ToUnits(*position), Map(kAlignments, tab->Get(a::TextTabStop::algn), Layout::TabAlignment::start), {}});
  // Files may list tabs in another order, so they are put in order of rising position here.
  std::ranges::sort(tabs, {}, &Layout::TabStop::position);
  return tabs;
}

// Called for each child of the properties; names that have nothing to do with bullets match no
// line and change nothing. The marker and its look are kept apart, so a level may state only a
// colour and still inherit its character.
void ReadBullet(const Node& child, FlowDmlParagraphProperties& into) {
  const XML::Name name = child.GetName();
  FlowBulletLook& look = into.bullet_look;
  // This stores a stated bullet of kind none, not a missing one, so that it switches off an
  // inherited marker when it is laid on top.
  if (name == a::el::buNone) into.bullet = FlowBullet();
  if (name == a::el::buChar)
    into.bullet = FlowBullet{.kind = FlowBullet::Kind::character,
                             .character = child.Get(a::TextCharBullet::char_).value_or(StringRef())};
  if (name == a::el::buAutoNum) {
    using Number = a::TextAutonumberBullet;
    into.bullet = FlowBullet{.kind = FlowBullet::Kind::number,
                             .scheme = child.Get(Number::type).value_or(tok::arabicPeriod),
                             .start = child.Get(Number::startAt).value_or(1)};
  }
  // The outer optional tells whether a colour is stated, the inner one which it is. An empty inner
  // value means the colour of the text and still hides an inherited colour. Assigning nullopt
  // would empty the outer optional instead, hence emplace.
  if (name == a::el::buClrTx) look.color.emplace(std::nullopt);
  if (name == a::el::buClr) look.color.emplace(FindColor(child));
  if (name == a::el::buSzTx) look.size.emplace(std::nullopt);
  if (name == a::el::buSzPct)
    look.size.emplace(FlowSpacing{true, child.Get(a::TextBulletSizePercent::val).value_or(100000) / 1e5});
  // Without a value the size stays as it was, unlike a percentage, which then counts as 100%.
  if (name == a::el::buSzPts)
    if (const auto size = child.Get(a::TextBulletSizePoint::val)) look.size.emplace(FlowSpacing{false, *size / 100.0});
  if (name == a::el::buFontTx) look.font = StringRef();
  if (name == a::el::buFont) look.font = child.Get(a::TextFont::typeface).value_or(StringRef());
}

// "alphaLcParenR" is a), b) and so on.
void SetNumber(const FlowBullet& bullet, ListLevel& level) {
  // A scheme is named by its format and then its ending, so each is looked up on its own:
  // "romanUcPeriod" gives upper_roman and ".", which shows the fourth item as "IV.".
  const StringRef scheme = XML::Schema::Literal(bullet.scheme);
  constexpr std::pair<StringRef, NumberFormat> kFormats[] = {
      {"alphaLc", NumberFormat::lower_letter},
      {"alphaUc", NumberFormat::upper_letter},
      {"romanLc", NumberFormat::lower_roman},
      {"romanUc", NumberFormat::upper_roman},
      {"arabicDb", NumberFormat::decimal_full_width},
      {"circleNum", NumberFormat::decimal_enclosed_circle_limit_20},
      {"ea1JpnChs", NumberFormat::japanese_counting},
      {"ea1JpnKor", NumberFormat::japanese_counting},
      {"ea1Chs", NumberFormat::chinese_counting_thousand},
      {"ea1Cht", NumberFormat::taiwanese_counting_thousand},
      {"hebrew", NumberFormat::hebrew_1},
      {"thaiAlpha", NumberFormat::thai_letters},
      {"thaiNum", NumberFormat::thai_numbers},
      {"hindiNum", NumberFormat::hindi_numbers},
      {"hindiAlpha", NumberFormat::hindi_consonants}};
  // Schemes that match no row, such as "arabicPeriod", count in plain decimal digits.
  const auto* format = std::ranges::find_if(kFormats, [&](const auto& row) { return scheme.StartsWith(row.first); });
  // "DbPeriod" has to stand before "Period", because a name that ends with the first also ends
  // with the second and the first hit counts. A scheme with none of these endings shows the bare
  // number.
  constexpr std::pair<StringRef, StringRef> kEnds[] = {
      {"ParenBoth", ")"}, {"ParenR", ")"}, {"DbPeriod", "．"}, {"Period", "."}, {"Minus", "-"}};
  const auto* end = std::ranges::find_if(kEnds, [&](const auto& row) { return scheme.EndsWith(row.first); });
  level.is_numbered = true;
  level.start = bullet.start;
  level.format = format == std::end(kFormats) ? NumberFormat::decimal : format->second;
  // A piece with level -1 is plain text, and one with level 0 is the number with what follows it.
  // "arabicParenBoth" makes "(" and then the number with ")", which reads (1). The 0 is a
  // placeholder that BodyBuilder::SetItem replaces with the real level.
  if (scheme.EndsWith("ParenBoth")) level.marker.push_back({-1, "("});
  level.marker.push_back({0, end == std::end(kEnds) ? std::string() : end->second.ToStdString()});
}

// Left and right aren't listed, since GetJustification settles them by the direction of the text
// before it looks here.
constexpr TokenRow<Justification> kJustifications[] = {{tok::ctr, Justification::center},
                                                       {tok::just, Justification::justify},
                                                       {tok::justLow, Justification::justify},
                                                       {tok::dist, Justification::distribute},
                                                       {tok::thaiDist, Justification::distribute}};

// Files name the sides of the page, while the layout counts from where a line starts. In
// right-to-left text r therefore becomes start and l becomes end. An alignment that isn't stated
// becomes start in both directions.
Justification GetJustification(const FlowDmlParagraphProperties& paragraph) {
  const bool from_right = paragraph.right_to_left.value_or(false);
  if (paragraph.alignment == tok::r) return from_right ? Justification::start : Justification::end;
  if (paragraph.alignment == tok::l) return from_right ? Justification::end : Justification::start;
  return Map(kJustifications, paragraph.alignment, Justification::start);
}

}  // namespace

FlowDmlParagraphProperties ReadTextParagraph(const Node& properties, const opc::Part* part) {
  using Paragraph = a::TextParagraphProperties;
  FlowDmlParagraphProperties result{.left = properties.Get(Paragraph::marL),
                                    .right = properties.Get(Paragraph::marR),
                                    .first = properties.Get(Paragraph::indent),
                                    .tab_width = properties.Get(Paragraph::defTabSz),
                                    .alignment = properties.Get(Paragraph::algn),
                                    .right_to_left = properties.Get(Paragraph::rtl),
                                    .line = ReadSpacing(properties.Child(a::el::lnSpc)),
                                    .before = ReadSpacing(properties.Child(a::el::spcBef)),
                                    .after = ReadSpacing(properties.Child(a::el::spcAft)),
                                    .bullet = {},
                                    .tabs = {},
                                    .bullet_look = {},
                                    .run = {}};
  // The bullet settings are choices between several elements, so the children are handed over one
  // by one, in the order they stand.
  for (XML::Walk walk(properties); const Node* child = walk.Next();) ReadBullet(*child, result);
  // A list without tabs in it still counts as stated, so it clears inherited tabs.
  if (const Node* tabs = properties.Child(a::el::tabLst)) result.tabs = ReadTabs(*tabs);
  if (const Node* run = properties.Child(a::el::defRPr)) result.run = ReadTextProperties(*run, part);
  return result;
}

// The run format and the look of the bullet aren't in kFields, so they are merged here part by
// part: a level that states only a bullet colour keeps the inherited size and font. A new field
// needs a place in kFields or a line here to be merged.
void LayOver(FlowDmlParagraphProperties& base, const FlowDmlParagraphProperties& top) {
  Overlay(base, top);
  Overlay(base.run, top.run);
  if (top.bullet_look.color) base.bullet_look.color = top.bullet_look.color;
  if (top.bullet_look.size) base.bullet_look.size = top.bullet_look.size;
  if (top.bullet_look.font) base.bullet_look.font = top.bullet_look.font;
}

void SetParagraphFormat(const FlowDmlParagraphProperties& paragraph, double line_reduction, Layout::Style& style) {
  constexpr double kUsualLine = 1.2;  // in font sizes, for spaces that count lines
  // Sizes are in hundredths of a point, so text without a stated size counts as 18 points.
  const Layout::Unit size = Layout::ToUnits({paragraph.run.size.value_or(1800) / 100.0});
  // Spaces that count lines go by the font size of the paragraph: 50% at 20 points gives 0.5 * 1.2
  // * 20 = 12 points.
  const auto get_space = [&](const std::optional<FlowSpacing>& space) {
    if (!space) return 0;
    return space->is_percent ? static_cast<Layout::Unit>(std::lround(space->value * kUsualLine * size))
                             : Layout::ToUnits({space->value});
  };
  // Settings that aren't stated are set to their usual value too: no indents, no spaces, no tabs
  // of their own, and a tab width of 914400 EMU, which is one inch.
  style.Set<&ResolvedParagraph::start_indent>(ToUnits(paragraph.left.value_or(0)))
      .Set<&ResolvedParagraph::end_indent>(ToUnits(paragraph.right.value_or(0)))
      .Set<&ResolvedParagraph::first_indent>(ToUnits(paragraph.first.value_or(0)))
      .Set<&ResolvedParagraph::before>(get_space(paragraph.before))
      .Set<&ResolvedParagraph::after>(get_space(paragraph.after))
      .Set<&ResolvedParagraph::justification>(GetJustification(paragraph))
      .Set<&ResolvedParagraph::right_to_left>(paragraph.right_to_left.value_or(false))
      .Set<&ResolvedParagraph::tabs>(paragraph.tabs.value_or(std::vector<Layout::TabStop>()))
      .Set<&ResolvedParagraph::tab_width>(ToUnits(paragraph.tab_width.value_or(914400)));
  const FlowSpacing line = paragraph.line.value_or(FlowSpacing{true, 1});
  if (line.is_percent) {
    // The reduction is subtracted from the factor, so 0.9 less 0.2 gives 0.7. The lower bound
    // keeps a large reduction from making the height zero or negative.
    style.Set<&ResolvedParagraph::height_rule>(Layout::LineHeightRule::multiple)
        .Set<&ResolvedParagraph::line_height>(std::max(line.value - line_reduction, 0.1));
  } else {
    // A height in points is scaled instead: 20 points with a reduction of 0.2 give 16.
    style.Set<&ResolvedParagraph::height_rule>(Layout::LineHeightRule::exactly)
        .Set<&ResolvedParagraph::fixed_height>(Layout::ToUnits({line.value * (1 - line_reduction)}));
  }
}

// The text format comes by value, because the look of the bullet is written into this copy, and
// what the look leaves open stays as in the text. A bullet of kind none would get an empty marker,
// so SetItem returns before it calls this.
ListLevel ConfigureListLevel(const FlowDmlParagraphProperties& paragraph, ResolvedFormat text,
                             const ColorContext& colors) {
  ListLevel level;
  const FlowBullet bullet = paragraph.bullet.value_or(FlowBullet());
  const FlowBulletLook& look = paragraph.bullet_look;
  const bool is_numbered = bullet.kind == FlowBullet::Kind::number;
  // Numbers stay in the font of the text. So do characters whose bullet font starts with "+",
  // since such names lead to the theme and aren't looked up here.
  if (const StringRef font = look.font.value_or(StringRef()); !is_numbered && !font.empty() && !font.StartsWith("+"))
    text.font = font.ToStdString();
  if (look.color && *look.color) text.color = Resolve(**look.color, colors);
  // A percentage is taken of the size of the text, so 150% at 12 points gives 18.
  if (look.size && *look.size)
    text.size = (*look.size)->is_percent ? static_cast<Layout::Unit>(std::lround(text.size * (*look.size)->value))
                                         : Layout::ToUnits({(*look.size)->value});
  if (is_numbered) {
    SetNumber(bullet, level);
  } else {
    // Only the first code point is shown. What is left after popping it tells its length, by the
    // difference of the two sizes. The font must be settled by now, because ShowSymbols takes it
    // together with the character.
    StringRef rest = bullet.character;
    if (!rest.empty()) rest.PopFrontCodePoint();
    level.marker.push_back(
        {-1, ShowSymbols(bullet.character.SubView(0, bullet.character.size() - rest.size()), text.font)});
  }
  if (paragraph.first.value_or(0) >= 0) level.separator.clear();  // there is no room to stand in front of the text
  level.style = std::make_shared<Layout::Style>();
  level.style->Set<&ResolvedFormat::font>(text.font)
      .Set<&ResolvedFormat::size>(text.size)
      .Set<&ResolvedFormat::color>(text.color)
      .Set<&ResolvedFormat::underline>(Layout::Underline::none);
  // Characters are shown upright and in normal weight even next to bold text, while for numbers
  // this style leaves both unstated.
  if (!is_numbered) level.style->SetFlags(Layout::e_bold | Layout::e_italic, false);
  return level;
}

}  // namespace qox::OOXML
