// Document properties. They grew with each version, so old files end early:
//
//   0    flags: bit 0 odd and even pages differ, 5 and 6 where footnotes stand
//   2    16 bits: 0 and 1 where footnotes begin anew, the rest their first number
//   6    16 bits: 5 margins are mirrored
//   8    16 bits: the first 12 options; 84 the first 32, most of them; 508 all of these; 512 20 more
//   10   width of tabs
//   82   16 bits: 3 to 11 zoom, 12 and 13 its kind
//   90   16 bits: 0 punctuation is kerned, 1 and 2 how East Asian text is squeezed
//   408  16 bits: 0 to 6, 8 to 14 every how many lines of the grid show, down and across, 15 it begins at the margins
//   410  16 bits: 6 the grammar is checked
//   548  16 bits: 0 system fonts aren't embedded
//   554  16 bits: which styles are listed
#include "legacy/word/styles/SettingsPart.h"

#include "legacy/parts/WordNodes.h"

namespace qox::Legacy {

namespace {

namespace w = XML::w;
namespace el = XML::w::el;
using XML::Name;
using XML::Node;

// No bit in the file decides about these; AddOptions writes them for every document.
constexpr Name kAlways[] = {el::splitPgBreakAndParaMark,
                            el::doNotVertAlignCellWithSp,
                            el::doNotVertAlignInTxbx,
                            el::useAnsiKerningPairs,
                            el::cachedColBalance,
                            el::allowSpaceOfSameStyleInTable,
                            el::doNotSuppressIndentation,
                            el::doNotAutofitConstrainedTables,
                            el::autofitToFirstFixedWidthCell,
                            el::displayHangulFixedWidth,
                            el::doNotBreakConstrainedForcedTable,
                            el::useAltKinsokuLineBreakRules};

// Bits count through both words that ReadOptions joins: 0 to 31 lie in the first, 32 and up in the
// second.
struct Option {
  int bit;
  Name element;
  bool is_opposite = false;  // written when the bit is off
};
// Bits without a row, such as 8, 9 and 16, write nothing even when they are on.
constexpr Option kOptions[] = {
    {0, el::noTabHangInd},
    {1, el::noSpaceRaiseLower},
    {2, el::suppressSpBfAfterPgBrk},
    {3, el::wrapTrailSpaces},
    {4, el::printColBlack},
    {5, el::noColumnBalance},
    {6, el::convMailMergeEsc},
    {7, el::suppressTopSpacing},
    {10, el::showBreaksInFrames},
    {11, el::swapBordersFacingPages},
    {12, el::doNotLeaveBackslashAlone, true},
    {13, el::doNotExpandShiftReturn, true},
    {14, el::ulTrailSpace, true},
    {15, el::balanceSingleByteDoubleByteWidth, true},
    {17, el::spacingInWholePoints},
    {18, el::printBodyTextBeforeHeader},
    {19, el::noLeading},
    {20, el::spaceForUL},
    {21, el::mwSmallCaps},
    {24, el::subFontBySize},
    {25, el::lineWrapLikeWord6},
    {29, el::wpSpaceWidth},
    {30, el::wpJustification},
    {31, el::usePrinterMetrics},
    {32, el::shapeLayoutLikeWW8},
    {33, el::footnoteLayoutLikeWW8},
    {34, el::doNotUseHTMLParagraphAutoSpacing},
    {35, el::adjustLineHeightInTable, true},
    {36, el::forgetLastTabAlignment},
    {37, el::autoSpaceLikeWord95},
    {38, el::alignTablesRowByRow},
    {39, el::layoutRawTableWidth},
    {40, el::layoutTableRowsApart},
    {41, el::useWord97LineBreakRules},
    {42, el::doNotBreakWrappedTables},
    {43, el::doNotSnapToGridInCell},
    {44, el::selectFldWithFirstOrLastChar},
    {45, el::applyBreakingRules},
    {46, el::doNotWrapTextWithPunct},
    {47, el::doNotUseEastAsianBreakRules},
    {48, el::useWord2002TableStyleRules},
    {49, el::growAutofit},
    {50, el::useNormalStyleForList},
    {51, el::doNotUseIndentAsNumberingTabStop},
};

// What a version did before there was a bit for it
uint32_t GetUsualOptions(uint16_t version) {
  // These are bits of the second word, so bit n is option n + 32. 0x400 is bit 10 and stands for
  // option 42, doNotBreakWrappedTables; 0xC0000 stands for options 50 and 51. The limits are
  // tested from the oldest version up, so the first that fits decides.
  constexpr uint32_t kOfAll = 0xC0000;
  if (version <= 194) return kOfAll | 0x3DFD7;
  if (version <= 217) return kOfAll | 0x3DC00;
  if (version <= 257) return kOfAll | 0x30400;
  return version <= 268 ? kOfAll | 0x400 : kOfAll;
}

// Begins with the oldest field and lets each newer one replace it if the properties are long
// enough to hold it whole: 88 is 84 plus 4 bytes, 512 is 508 plus 4. The result has the second
// word in its upper half.
uint64_t ReadOptions(const ByteFields& properties, size_t size, uint16_t version) {
  constexpr uint32_t kOldest = 0xFFF, kOlder = 0x2F0FFF, kFirstVersionOfLastTwo = 274;
  uint32_t first = properties.Get<uint16_t>(8) & kOldest, second = GetUsualOptions(version);
  // The mask drops bits 12 to 15 and 20, among others. As 12 to 15 are opposites in kOptions,
  // their elements are then written.
  if (size >= 88) first = properties.Get<uint32_t>(84) & kOlder;
  if (size >= 512) first = properties.Get<uint32_t>(508);
  if (size >= 516) {
    // Before version 274 only the lower 18 bits are taken from the file and the upper two come
    // from the usual options. With version 268 and a stored 0, the second word becomes 0xC0000, so
    // options 50 and 51 are on.
    const uint32_t own = version >= kFirstVersionOfLastTwo ? 0xFFFFF : 0x3FFFF;
    second = (properties.Get<uint32_t>(512) & own) | (second & ~own);
  }
  // Widened before the shift, since shifting a 32-bit value by 32 is undefined.
  return uint64_t{second} << 32 | first;
}

void AddOptions(XML::Tree& tree, const Node& settings, uint64_t options) {
  const Node& node = tree.Insert(settings, el::compat);
  for (const Name always : kAlways) tree.Insert(node, always);
  for (const Option& option : kOptions)
    if (static_cast<bool>(options >> option.bit & 1) != option.is_opposite) tree.Insert(node, option.element);
}

void AddFootnotes(XML::Tree& tree, const Node& settings, const ByteFields& properties) {
  constexpr StringRef kPlaces[] = {"sectEnd", "pageBottom", "beneathText"}, kRestarts[] = {"", "eachSect", "eachPage"};
  // Both are two bits wide and can be 3, which has no name, hence the tests against the size of
  // the lists. A word of 0x0016 gives restart 2, "eachPage", and first number 5.
  const size_t place = properties.Get<uint8_t>(0) >> 5 & 3, restart = properties.Get<uint16_t>(2) & 3;
  const int first = properties.Get<uint16_t>(2) >> 2;
  const Node& footnotes = tree.Insert(settings, el::footnotePr);
  if (place < std::size(kPlaces)) PutValue(tree, footnotes, el::pos, kPlaces[place]);
  if (first != 0) PutNumber(tree, footnotes, el::numStart, first);
  // A restart of 0 is left out, as numbers that simply run on are the default.
  if (restart > 0 && restart < std::size(kRestarts)) PutValue(tree, footnotes, el::numRestart, kRestarts[restart]);
}

// 0x8201 shows every second line across and every line down, and its top bit keeps the origin at
// the margins, so no third element is written.
void AddGrid(XML::Tree& tree, const Node& settings, uint16_t grid) {
  PutNumber(tree, settings, el::displayHorizontalDrawingGridEvery, grid >> 8 & 127);
  PutNumber(tree, settings, el::displayVerticalDrawingGridEvery, grid & 127);
  if (!(grid >> 15)) tree.Insert(settings, el::doNotUseMarginsForDrawingGridOrigin);
}

// The first bit is stored as a yes but the element is a no, so it is written when the bit is off.
// A squeeze of 0 writes nothing, 1 is punctuation alone, and 2 and 3 include kana.
void AddEastAsianText(XML::Tree& tree, const Node& settings, uint16_t typography) {
  if (!(typography & 1)) tree.Insert(settings, el::noPunctuationKerning);
  if (const int squeeze = typography >> 1 & 3)
    PutValue(tree, settings, el::characterSpacingControl,
             squeeze == 1 ? "compressPunctuation" : "compressPunctuationAndJapaneseKana");
}

}  // namespace

// Eight upper-case digits with leading zeros, as w:rsid values are written: 0x1A2B becomes
// "00001A2B".
std::string FormatSession(uint32_t number) {
  char text[16];
  std::snprintf(text, sizeof text, "%08X", number);
  return text;
}

XML::Tree MakeSettings(const OldWordFile& file, bool has_background, const std::set<uint32_t>& sessions) {
  constexpr StringRef kZooms[] = {"none", "fullPage", "bestFit", "textFit"};
  XML::Tree tree;
  const Node& settings = tree.Insert(tree.Root(), el::settings);
  const Bytes bytes = file.GetTable(OldWordTable::document_properties);
  const ByteFields properties(bytes);
  // 0x1320 holds 100 percent and kind 1, "fullPage". Without a percentage the element is left out,
  // whatever the kind is.
  if (const int zoom = properties.Get<uint16_t>(82) >> 3 & 511) {
    const Node& node = tree.Insert(settings, el::zoom);
    // Two bits can't go beyond the four names, so no test is needed here.
    SetText(tree, node, w::Zoom::val.name, kZooms[properties.Get<uint16_t>(82) >> 12 & 3]);
    SetNumber(tree, node, w::Zoom::percent.name, zoom);
  }
  const auto add = [&](Name element, bool is_on) {
    if (is_on) tree.Insert(settings, element);
  };
  add(el::displayBackgroundShape, has_background);
  add(el::embedSystemFonts, !(properties.Get<uint16_t>(548) & 1));
  add(el::mirrorMargins, properties.Get<uint16_t>(6) >> 5 & 1);
  add(el::evenAndOddHeaders, properties.Get<uint8_t>(0) & 1);
  if (properties.Get<uint16_t>(410) >> 6 & 1)
    SetText(tree, tree.Insert(settings, el::proofState), w::Proof::grammar.name, "clean");
  if (const auto filter = properties.Get<uint16_t>(554)) {
    char text[8];
    // Written as four hexadecimal digits, which fit into the 8 characters with the closing zero.
    std::snprintf(text, sizeof text, "%04x", filter);
    PutValue(tree, settings, el::stylePaneFormatFilter, text);
  }
  if (const auto width = properties.Get<uint16_t>(10)) PutNumber(tree, settings, el::defaultTabStop, width);
  // The word for the grid ends at 410, so shorter properties don't have it. The East Asian word
  // lies earlier but is used under the same condition.
  if (bytes.size() >= 410) {
    AddGrid(tree, settings, properties.Get<uint16_t>(408));
    AddEastAsianText(tree, settings, properties.Get<uint16_t>(90));
  }
  AddFootnotes(tree, settings, properties);
  AddOptions(tree, settings, ReadOptions(properties, bytes.size(), file.GetInfo().version));
  // The set gives the sessions in rising order and without duplicates. As w:rsids is gathered
  // inside the loop, it doesn't appear when there are no sessions.
  for (const uint32_t session : sessions)
    SetText(tree, tree.Insert(Gather(tree, settings, el::rsids), el::rsid), kVal, FormatSession(session));
  return tree;
}

}  // namespace qox::Legacy
