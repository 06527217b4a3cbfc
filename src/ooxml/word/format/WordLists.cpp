/*
 * Builds the list styles of the layout from Word's numbering and hands out the items that use
 * them. The constructor only indexes the definitions; a list is read when its number is first
 * asked for, first its levels, then its own overrides, and is kept from then on. Take ties an item
 * to a count, which is shared by lists with the same levels within one strand. Items that are
 * hidden wait under that count until the next Take for it picks them up, so the order of these
 * calls must follow the text.
 */
#include "ooxml/word/format/WordLists.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/word/format/RunFormat.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;
using Layout::NumberFormat;
using XML::Node;

// Decimal has no row, as ReadNumberFormat falls back on it for whatever isn't found here.
constexpr TokenRow<NumberFormat> kFormats[] = {
    {tok::lowerRoman, NumberFormat::lower_roman},
    {tok::upperRoman, NumberFormat::upper_roman},
    {tok::lowerLetter, NumberFormat::lower_letter},
    {tok::upperLetter, NumberFormat::upper_letter},
    {tok::ordinal, NumberFormat::ordinal},
    {tok::ordinalText, NumberFormat::ordinal_text},
    {tok::cardinalText, NumberFormat::cardinal_text},
    {tok::decimalZero, NumberFormat::decimal_zero},
    {tok::decimalFullWidth, NumberFormat::decimal_full_width},
    {tok::decimalEnclosedCircle, NumberFormat::decimal_enclosed_circle_limit_20},
    {tok::decimalEnclosedCircleChinese, NumberFormat::decimal_enclosed_circle_limit_10},
    {tok::decimalEnclosedFullstop, NumberFormat::decimal_with_full_stop_limit_20},
    {tok::decimalEnclosedParen, NumberFormat::decimal_parenthesized_limit_20},
    {tok::chineseCounting, NumberFormat::chinese_counting},
    {tok::chineseCountingThousand, NumberFormat::chinese_counting_thousand},
    {tok::taiwaneseCounting, NumberFormat::taiwanese_counting},
    {tok::taiwaneseDigital, NumberFormat::taiwanese_digital},
    {tok::taiwaneseCountingThousand, NumberFormat::taiwanese_counting_thousand},
    {tok::ideographDigital, NumberFormat::ideograph_digital},
    {tok::ideographTraditional, NumberFormat::ideograph_traditional},
    {tok::ideographZodiac, NumberFormat::ideograph_zodiac},
    {tok::ideographZodiacTraditional, NumberFormat::ideograph_zodiac_traditional},
    {tok::ideographLegalTraditional, NumberFormat::ideograph_legal_traditional},
    {tok::hebrew1, NumberFormat::hebrew_1},
    {tok::hebrew2, NumberFormat::hebrew_2},
    {tok::hindiVowels, NumberFormat::hindi_vowels},
    {tok::hindiConsonants, NumberFormat::hindi_consonants},
    {tok::hindiNumbers, NumberFormat::hindi_numbers},
    {tok::hindiCounting, NumberFormat::hindi_counting},
    {tok::thaiLetters, NumberFormat::thai_letters},
    {tok::thaiNumbers, NumberFormat::thai_numbers},
    {tok::thaiCounting, NumberFormat::thai_counting},
    {tok::vietnameseCounting, NumberFormat::vietnamese_counting},
    {tok::russianLower, NumberFormat::russian_lower},
    {tok::russianUpper, NumberFormat::russian_upper},
    {tok::arabicAlpha, NumberFormat::arabic_alpha},
    {tok::arabicAbjad, NumberFormat::arabic_abjad},
    {tok::japaneseCounting, NumberFormat::japanese_counting},
    {tok::japaneseLegal, NumberFormat::japanese_legal},
    {tok::japaneseDigitalTenThousand, NumberFormat::japanese_digital_ten_thousand},
    {tok::koreanDigital, NumberFormat::korean_digital},
    {tok::koreanCounting, NumberFormat::korean_counting},
    {tok::koreanLegal, NumberFormat::korean_legal},
    {tok::koreanDigital2, NumberFormat::korean_digital_2},
};

struct LevelFormat {
  std::optional<XML::Token> kind;
  StringRef sample;  // of a custom one
};

// A custom format stands beside a known one, for programs that don't know it.
LevelFormat ReadFormat(const Node& level) {
  LevelFormat format;
  // Takes what each branch offers, in either order: a known kind replaces a custom one, but not
  // the reverse. With "decimal" in one branch and a custom "001, 002, 003, ..." in the other, the
  // kind is decimal and the sample is kept too.
  const auto read = [&format](const Node* node) {
    const auto kind = node ? node->Get(w::NumFmt::val) : std::nullopt;
    // A custom kind can only have come from a node, so `node` isn't null here.
    if (kind == tok::custom) format.sample = node->Get(w::NumFmt::format).value_or(StringRef());
    if (kind && (kind != tok::custom || !format.kind)) format.kind = kind;
  };
  read(level.Child(w::el::numFmt));
  for (const Node* child = level.First(); child; child = child->Next())
    if (const Node* other = child->OtherBranch()) read(other->Child(w::el::numFmt));
  return format;
}

std::optional<int32_t> GetNumber(const Node& parent, XML::Name name) {
  const Node* number = parent.Child(name);
  return number ? number->Get(w::DecimalNumber::val) : std::nullopt;
}

StringRef GetText(const Node& string) { return string.Get(w::String::val).value_or(StringRef()); }

// "Article %1.%2:" has the numbers of the first two levels. One with the number of a deeper level, or of none, leaves
// the item without a marker. A "%" without a digit is text.
std::vector<Layout::ListLevel::Piece> ReadMarker(StringRef text, int32_t own_level) {
  // A piece is a level, whose number comes first, and the text behind it; -1 stands for text
  // alone. "Article %1.%2:" on the second level gives {-1, "Article "}, {0, "."}, {1, ":"}. On the
  // first level it gives nothing, as %2 lies deeper.
  std::vector<Layout::ListLevel::Piece> pieces;
  const StringRef before = text.TakeUntilChar('%');
  if (!before.empty()) pieces.push_back({-1, before.ToStdString()});
  while (!text.empty()) {
    text.ConsumePrefix("%");
    // Digits count from 1 and levels from 0, so "%1" is level 0 and "%0" becomes -1, which is
    // refused below rather than taken as text.
    const int32_t level = text.Front() - '1';
    if (level < -1 || level > 8) {
      // The character behind the sign isn't consumed yet, so it stays in the text. In "%%1" the
      // first sign becomes a piece of its own and the second starts a number.
      pieces.push_back({-1, "%" + text.TakeUntilChar('%').ToStdString()});
      continue;
    }
    if (level < 0 || level > own_level) return {};
    text.TakeFront(1);
    pieces.push_back({level, text.TakeUntilChar('%').ToStdString()});
  }
  return pieces;
}

StringRef ReadSeparator(const Node& level) {
  constexpr TokenRow<const char*> kSeparators[] = {{tok::space, " "}, {tok::nothing, ""}};
  const Node* suffix = level.Child(w::el::suff);
  // A tab is also what a missing w:suff stands for.
  return Map(kSeparators, suffix ? suffix->Get(w::LevelSuffix::val) : std::nullopt, "\t");
}

// Of the lists that Word 95 made
std::optional<Layout::ListLevel::MarkerRoom> ReadMarkerRoom(const Node& level) {
  constexpr XML::Emu kUsualColumn = 500 * kEmuPerTwip;
  const Node* legacy = level.Child(w::el::legacy);
  // The element alone switches this on; only an explicit false in its attribute switches it off.
  if (!legacy || !legacy->Get(w::LvlLegacy::legacy).value_or(true)) return {};
  return Layout::ListLevel::MarkerRoom{ToUnits(legacy->Get(w::LvlLegacy::legacyIndent).value_or(kUsualColumn)),
                                       ToUnits(legacy->Get(w::LvlLegacy::legacySpace).value_or(0))};
}

}  // namespace

NumberFormat ReadNumberFormat(std::optional<XML::Token> format, StringRef sample) {
  constexpr std::pair<StringRef, NumberFormat> kSamples[] = {
      {"001, 002, 003, ...", NumberFormat::decimal_double_zero},
      {"0001, 0002, 0003, ...", NumberFormat::decimal_triple_zero},
      {"00001, 00002, 00003, ...", NumberFormat::decimal_quadruple_zero}};
  // The sample goes first, because its kind may be custom or a mere substitute for programs that
  // don't know it.
  for (const auto& [text, known] : kSamples)
    if (text == sample) return known;
  return Map(kFormats, format, NumberFormat::decimal);
}

// Makes the indices by which Get finds a list. If an id occurs twice, the later definition
// replaces the earlier one.
WordLists::WordLists(const Node* numbering, const opc::Part* part, const FormatContext& context,
                     Layout::FlowDocument& flow)
    : m_context(context), m_flow(flow) {
  if (!numbering) return;
  m_pictures = ReadPictureBullets(*numbering, *part);
  for (XML::Walk walk(*numbering); const Node* node = walk.Next();) {
    if (node->GetName() == w::el::num) m_nodes[node->Get(w::Num::numId).value_or(0)] = node;
    if (node->GetName() != w::el::abstractNum) continue;
    m_abstract[node->Get(w::AbstractNum::abstractNumId).value_or(0)] = node;
    if (const Node* style = node->Child(w::el::styleLink)) m_of_styles[GetText(*style)] = node;
  }
}

// A definition may lead on to that of a style.
const Node* WordLists::FindLevels(const Node& list) const {
  // The -1 stands for a missing reference and, as ids aren't negative, finds nothing.
  const auto found = m_abstract.find(GetNumber(list, w::el::abstractNumId).value_or(-1));
  if (found == m_abstract.end()) return nullptr;
  const Node* link = found->second->Child(w::el::numStyleLink);
  const auto of_style = link ? m_of_styles.find(GetText(*link)) : m_of_styles.end();
  // A link to a style that no definition claims falls back on the definition that holds it. Links
  // are followed for one step only. The node returned is also what GetCount knows shared lists by.
  return of_style == m_of_styles.end() ? found->second : of_style->second;
}

// Reads a list once. The entry is made before anything is looked up, so unknown numbers are
// remembered as well, and references to it stay valid while the map grows.
WordLists::List& WordLists::Get(int32_t number) {
  const auto [place, is_new] = m_lists.try_emplace(number);
  List& list = place->second;
  if (!is_new) return list;
  const auto found = m_nodes.find(number);
  list.levels = found == m_nodes.end() ? nullptr : FindLevels(*found->second);
  if (list.levels) ReadLevels(*list.levels, list);
  // Has to come after ReadLevels, since overrides keep the start that the level had before.
  if (found != m_nodes.end()) ReadOverrides(*found->second, list);
  // Without levels, the fields set below replace what an override may have said, but a start from
  // it stays.
  if (list.levels) return list;
  for (int32_t level = 0; level < kLevels; ++level) {  // an unknown list counts 1., 2., 3.
    Layout::ListLevel& plain = list.style->GetLevel(level);
    plain.marker = {{level, "."}};
    plain.is_numbered = true;
    plain.restarts_behind = level - 1;
  }
  return list;
}

// Gives a list its count within one strand. If lists 3 and 7 lead to the same levels, they get one
// number in the body and another one in the footnotes. What is to begin anew is still kept for
// each list and strand, so it is copied here from the list.
WordLists::Count& WordLists::GetCount(List& list, const Strand& strand) {
  const auto [place, is_new] = list.counts.try_emplace(strand);
  Count& count = place->second;
  if (!is_new) return count;
  count.restarting = list.restarting;
  // Lists without levels have nothing to share, so the reference then leads to the count's own
  // number.
  uint32_t& number = list.levels ? m_numbers[{list.levels, strand}] : count.number;
  // 0 means that no number was given yet; counting up first keeps it from being handed out.
  if (!number) number = ++m_flow.list_count;
  count.number = number;
  return count;
}

void WordLists::ReadLevels(const Node& levels, List& into) {
  for (XML::Walk walk(levels); const Node* node = walk.Next();)
    if (node->GetName() == w::el::lvl) ReadLevel(*node, node->Get(w::Lvl::ilvl).value_or(0), into);
}

void WordLists::ReadOverrides(const Node& node, List& into) {
  for (XML::Walk walk(node); const Node* change = walk.Next();) {
    if (change->GetName() != w::el::lvlOverride) continue;
    const int32_t level = change->Get(w::NumLvl::ilvl).value_or(0);
    // Must precede GetLevel, which is asked for this level next.
    if (level < 0 || level >= kLevels) continue;
    // A reference into the style, which ReadLevel writes through as well; hence the copy in
    // `usual`. If the level started at 1 and its replacement says 5, the start is 1 again
    // afterwards, unless w:startOverride gives another, say 4.
    int32_t& first = into.style->GetLevel(level).start;
    const int32_t usual = first;
    if (const Node* levels = change->Child(w::el::lvl)) ReadLevel(*levels, level, into);
    const auto start = GetNumber(*change, w::el::startOverride);
    first = start.value_or(usual);  // the new level's own start counts for nothing
    // Even an override that repeats the usual start makes the list begin anew.
    if (start) into.restarting.insert(level);
  }
}

// Fills one level of the style, for a definition or for an override that replaces it. Nearly all
// fields are set even where the element is silent, so nothing of a replaced level shines through.
void WordLists::ReadLevel(const Node& node, int32_t number, List& into) {
  if (number < 0 || number >= kLevels) return;
  Layout::ListLevel& level = into.style->GetLevel(number);
  const auto [kind, sample] = ReadFormat(node);
  // A level that names no kind is numbered.
  level.is_numbered = kind != tok::bullet && kind != tok::none;
  level.format = ReadNumberFormat(kind, sample);
  level.start = GetNumber(node, w::el::start).value_or(0);
  // w:lvlRestart counts levels from 1, `restarts_behind` from 0. For level 2, nothing stated gives
  // 1, a value of 1 gives 0, and 0 gives -1. A value deeper than the level itself, such as 5, is
  // treated like none.
  const int32_t behind = GetNumber(node, w::el::lvlRestart).value_or(number);
  level.restarts_behind = (behind <= number ? behind : number) - 1;
  level.shows_decimals = IsOn(&node, w::el::isLgl);
  level.marker_room = ReadMarkerRoom(node);
  // With a marker room the separator is a tab, whatever w:suff says.
  level.separator = level.marker_room ? "\t" : ReadSeparator(node).ToStdString();
  constexpr TokenRow<Layout::Alignment> kPlaces[] = {{tok::center, Layout::Alignment::middle},
                                                     {tok::right, Layout::Alignment::end},
                                                     {tok::end, Layout::Alignment::end}};
  const Node* place = node.Child(w::el::lvlJc);
  level.marker_place = Map(kPlaces, place ? place->Get(w::Jc::val) : std::nullopt, Layout::Alignment::begin);

  // Needed before the marker, whose symbols depend on the font of the run.
  RunProperties run;
  if (const Node* properties = node.Child(w::el::rPr)) run = ReadRunProperties(*properties, m_context);
  const Node* text = node.Child(w::el::lvlText);
  level.marker = ReadMarker(text ? text->Get(w::LevelText::val).value_or(StringRef()) : StringRef(), number);
  const auto picture = m_pictures.find(GetNumber(node, w::el::lvlPicBulletId).value_or(-1));
  level.picture = picture == m_pictures.end() ? nullptr : picture->second;
  for (Layout::ListLevel::Piece& piece : level.marker)
    piece.text = ShowSymbols(piece.text, run.GetFont(FontSlot::ascii));
  level.style = MakeMarkerStyle(run, level.is_numbered);
  // Paragraph properties are the exception: an override without w:pPr leaves those of the replaced
  // level in place.
  if (const Node* properties = node.Child(w::el::pPr))
    into.paragraphs[number] = ReadParagraphProperties(*properties, m_context.colors);
}

int32_t WordLists::FindLevel(const List& list, int32_t level) {
  // With three levels read, a request for level 7 gets 2. If there are none, `last` is -1, and the
  // inner maximum keeps the bounds of the clamp in order.
  const auto last = static_cast<int32_t>(list.style->GetLevels().size()) - 1;
  return std::clamp(level, 0, std::max(last, 0));
}

Layout::ListItem WordLists::Take(int32_t number, int32_t level, const Strand& strand) {
  List& list = Get(number);
  Count& count = GetCount(list, strand);
  level = FindLevel(list, level);
  const bool restarts = count.restarting.contains(level);
  // One new beginning uses up the others: with levels 0 and 1 marked, a first item on level 1
  // restarts, and a later one on level 0 doesn't. An item on level 2 before them would change
  // nothing.
  if (restarts) count.restarting.clear();
  // The hidden items move into this one, which leaves their place empty for those that follow.
  return {.list = count.number,
          .level = static_cast<uint32_t>(level),
          .hidden = std::exchange(m_hidden[count.number], {}),
          .restarts = restarts,
          .is_continuation = false,
          .style = list.style};
}

// Expects an item from the latest Take of its count, as it replaces what waits there. Take has
// emptied that place and put the earlier hidden items into this one, so they go back first and the
// item itself behind them. If A and B are hidden in turn, the next visible item gets A, B in a
// flat row.
void WordLists::Hide(Layout::ListItem item) {
  std::vector<Layout::ListItem>& hidden = m_hidden[item.list];
  hidden = std::exchange(item.hidden, {});
  hidden.push_back(std::move(item));
}

// Picks the level as Take does, so the properties fit the item, but counts nothing. The pointer
// leads into the stored list, which isn't read again.
const ParagraphProperties* WordLists::FindParagraph(int32_t number, int32_t level) {
  const List& list = Get(number);
  const auto found = list.paragraphs.find(FindLevel(list, level));
  return found == list.paragraphs.end() ? nullptr : &found->second;
}

}  // namespace qox::OOXML
