// Members with the keys under which documents are written. Most keys have a number, which is written in the place of
// the name.
#pragma once

#include <array>
#include <cstdint>

#include "base/core/StringRef.h"

namespace qox::Layout {

// The place is the number: stored documents have them. Those without a name are free.
inline constexpr std::array<const char*, 212> kPropertyKeyNames{"INVALID",
                                                                "Type",
                                                                "",
                                                                "Style",
                                                                "Text",
                                                                "Children",
                                                                "HRef",
                                                                "Flags",
                                                                "Name",
                                                                "BaseName",
                                                                "Bases",
                                                                "Left",
                                                                "Up",
                                                                "Right",
                                                                "Down",
                                                                "DiagonalUp",
                                                                "DiagonalDown",
                                                                "Background",
                                                                "BackgroundGradient",
                                                                "BackgroundImage",
                                                                "Foreground",
                                                                "AllCaps",
                                                                "Bold",
                                                                "Color",
                                                                "ContextualAlternatives",
                                                                "ContextualLigatures",
                                                                "DiscretionaryLigatures",
                                                                "DoubleStrikethrough",
                                                                "FontFamily",
                                                                "FlowDirection",
                                                                "HistoricalLigatures",
                                                                "Italic",
                                                                "Locale",
                                                                "RightToLeft",
                                                                "FontSize",
                                                                "Size",
                                                                "Width",
                                                                "Height",
                                                                "PercentageWidth",
                                                                "Rotation",
                                                                "InnerPadding",
                                                                "SmallCaps",
                                                                "SpacingAdjustment",
                                                                "StandardLigatures",
                                                                "Strikethrough",
                                                                "StrokeColor",
                                                                "StrokeWidth",
                                                                "Subscript",
                                                                "Superscript",
                                                                "TextBackgroundColor",
                                                                "TextBorder",
                                                                "TextClass",
                                                                "UnderlineColor",
                                                                "UnderlineStyle",
                                                                "UsePreciseAscender",
                                                                "UsePreciseDescender",
                                                                "NonSelectable",
                                                                "VerticalPositionAdjustment",
                                                                "XScaling",
                                                                "Kerning",
                                                                "StartIndent",
                                                                "EndIndent",
                                                                "TextIndent",
                                                                "TextIndentChar",
                                                                "SpaceBefore",
                                                                "SpaceBeforeAuto",
                                                                "SpaceBeforeLines",
                                                                "SpaceAfter",
                                                                "SpaceAfterAuto",
                                                                "SpaceAfterLines",
                                                                "OutlineLevel",
                                                                "LineBreakingRule",
                                                                "Justification",
                                                                "HorizontalJustification",
                                                                "VerticalJustification",
                                                                "HorizontalScalability",
                                                                "VerticalScalability",
                                                                "HorizontalGravity",
                                                                "VerticalGravity",
                                                                "Transformation",
                                                                "Borders",
                                                                "InsideHorizontalBorder",
                                                                "InsideVerticalBorder",
                                                                "CellSpacing",
                                                                "DefaultTabStop",
                                                                "SpacesPerTab",
                                                                "StackingDirection",
                                                                "LineHeightMultiple",
                                                                "LineHeightExactly",
                                                                "LineHeightAtLeast",
                                                                "LineHeightMode",
                                                                "TabStops",
                                                                "ShouldSkipLineNumbering",
                                                                "DisplayRtl",
                                                                "KeepWithNext",
                                                                "KeepLinesTogether",
                                                                "OrphanLineLimit",
                                                                "WidowLineLimit",
                                                                "AdjustRightIndent",
                                                                "PageBreakBefore",
                                                                "PageBreakType",
                                                                "Thickness",
                                                                "Offset",
                                                                "GradientColor",
                                                                "IsFloatingObstruction",
                                                                "RelativeArcSize",
                                                                "Clipping",
                                                                "FillString",
                                                                "Position",
                                                                "Alignment",
                                                                "IsListIndentTab",
                                                                "FlipHorizontal",
                                                                "FlipVertical",
                                                                "Crop",
                                                                "SourcePackage",
                                                                "DataPointer",
                                                                "DataSize",
                                                                "QRCodeData",
                                                                "ECCLevel",
                                                                "SignalType",
                                                                "StructProps",
                                                                "Id",
                                                                "OriginalId",
                                                                "Alias",
                                                                "ListInfo",
                                                                "ListId",
                                                                "IndentationLevel",
                                                                "Number",
                                                                "Levels",
                                                                "Ordered",
                                                                "NumberFormat",
                                                                "NumberingStart",
                                                                "RestartLevel",
                                                                "RestartNumberingOverride",
                                                                "Format",
                                                                "Image",
                                                                "ParagraphStyle",
                                                                "LegalNumFormat",
                                                                "Separator",
                                                                "LegacySpacing",
                                                                "Space",
                                                                "Indent",
                                                                "NumRows",
                                                                "NumColumns",
                                                                "PreferredWidth",
                                                                "ColumnWidths",
                                                                "RowHeights",
                                                                "RowFlags",
                                                                "TableFlags",
                                                                "IsSpacer",
                                                                "NoWrap",
                                                                "TextDirection",
                                                                "BorderHidden",
                                                                "BorderArea",
                                                                "BorderRule",
                                                                "HorizontalSpan",
                                                                "VerticalSpan",
                                                                "Row",
                                                                "Column",
                                                                "Columns",
                                                                "HorizontalDirection",
                                                                "VerticalDirection",
                                                                "HorizontalPlacement",
                                                                "VerticalPlacement",
                                                                "ColumnSpacing",
                                                                "AdvancedParagraphBreakingEnabled",
                                                                "TrackedInsertion",
                                                                "TrackedDeletion",
                                                                "TrackedStyleChange",
                                                                "Author",
                                                                "Date",
                                                                "EmbeddedRotation",
                                                                "LineNumbering",
                                                                "LineNumberingMode",
                                                                "FootnoteProperties",
                                                                "EndnoteProperties",
                                                                "HeaderFirstPage",
                                                                "HeaderOddPage",
                                                                "HeaderEvenPage",
                                                                "FooterFirstPage",
                                                                "FooterOddPage",
                                                                "FooterEvenPage",
                                                                "",
                                                                "NotePosition",
                                                                "ExcelLineAngle",
                                                                "Comment",
                                                                "SectionDescription",
                                                                "Margin",
                                                                "HeaderMargin",
                                                                "FooterMargin",
                                                                "PageWidth",
                                                                "PageHeight",
                                                                "FirstPageNumber",
                                                                "ChapterStyle",
                                                                "GridCharSpace",
                                                                "SuppressAutoHyphens",
                                                                "DataRange",
                                                                "DataDomainRange",
                                                                "CategoryRange",
                                                                "NameRange",
                                                                "DataLabelsRange",
                                                                "MarkerRange",
                                                                "PreAndPostSerialized",
                                                                "CommentMarkerType",
                                                                "Resolved",
                                                                "Replies",
                                                                "Reactions",
                                                                "",
                                                                "",
                                                                "",
                                                                "",
                                                                "EmphasisMark"};

// The key of one member, worked out while compiling. The constructor looks the name up in
// kPropertyKeyNames. When it is there, its place becomes the number and the digits of that number
// become the text, else the name itself is the text. Bold stands at place 22, so GetText gives 22,
// while a name that the table lacks comes out as it was spelled. The name is kept in both cases,
// for HasSameName.
class PropertyKey {
public:
  // Number and length stay 0, so GetText gives a text of no length. Unlike the other constructor
  // it can also run at run time.
  constexpr PropertyKey() = default;  // of what has none, such as the elements of arrays
  // consteval means that the name has to be known to the compiler: a text that is read at run time
  // can't become a key, only be compared with the text of one. It isn't explicit, so a plain
  // literal may stand where a key is wanted. The length set here is that of the name, and it stays
  // when no number is found.
  consteval PropertyKey(const char* name) : m_name(name), m_length(GetLength(name)) {
    // Starts at 1, because 0 stands for having no number. The first match wins, so a name entered
    // twice would get the lower number. A misspelt name is no error here: it matches nothing and
    // becomes a key that is written by name. Adding a name to the table changes the text of its
    // key from the name to the number, while documents already stored with the name keep it. If
    // the array were made larger than its list, the rest would be null pointers, and a search that
    // reached them wouldn't compile.
    for (uint32_t number = 1; number < kPropertyKeyNames.size() && m_number == 0; ++number)
      if (IsSame(kPropertyKeyNames[number], name)) m_number = number;
    // m_length still counts the letters of the name here, which is what GetText needs when it
    // gives the name.
    if (m_number == 0) return;
    // The digits take the place of the name, so the length has to follow: Left, 11, has 2, and
    // PageBreakType, 100, is the first with 3. The table ends at 211. Numbers from 1000 on would
    // need another case here, or their leading digit would be lost.
    m_length = m_number >= 100 ? 3 : m_number >= 10 ? 2 : 1;
    // Fills the digits from the last to the first, since the remainder by 10 gives the lowest one.
    // ListId is 125: 5 goes to place 2, then 2 to place 1 and 1 to place 0. The loop counts places
    // instead of waiting for rest to become 0, so exactly m_length digits are written.
    for (uint32_t rest = m_number, i = m_length; i > 0; rest /= 10) m_digits[--i] = static_cast<char>('0' + rest % 10);
  }

  // Tells the two forms apart without a look at the text. It can be used in constant expressions,
  // such as case labels.
  constexpr uint32_t GetNumber() const { return m_number; }  // 0: it has a name only
  // Chooses at each call instead of storing a pointer to the text, because a stored pointer to
  // m_digits would still lead to the old object after a copy. For a key with a number, the pointer
  // handed over leads into this very object, so the key has to outlive its use. A name made of
  // digits alone couldn't be told from a number: 22 as a name would read like Bold.
  StringRef GetText() const { return StringRef(m_number ? m_digits : m_name, m_length); }
  // Compares names and not numbers, since all keys without a number have 0 and would look alike.
  // Where there is a number it comes to the same, as one name leads to one number. Upper and lower
  // case differ, and two keys made by the default constructor count as the same.
  constexpr bool HasSameName(const PropertyKey& other) const { return IsSame(m_name, other.m_name); }

private:
  // Written out because std::strlen isn't declared constexpr, and the constructor needs the length
  // while compiling. The text has to end in a zero and mustn't be null; in the constructor, a
  // breach of this stops the build.
  static constexpr uint32_t GetLength(const char* text) {
    // Counts bytes without the closing zero: Bold gives 4.
    uint32_t length = 0;
    while (text[length]) ++length;
    return length;
  }
  // Compares the letters, since equal literals needn't share an address. Asking for the end of a
  // alone is enough: when b ends first, its zero differs from the letter in a and stops the loop.
  static constexpr bool IsSame(const char* a, const char* b) {
    while (*a && *a == *b) ++a, ++b;
    // True only when both are at their end. Space against SpaceBefore stops after five letters,
    // with a zero on one side and B on the other. Without this test Text, at 4, would be found for
    // TextIndent, whose place is 62.
    return *a == *b;
  }

  // Kept for keys with a number too. The constructor can only store a pointer to static storage,
  // such as a literal, so nothing has to be freed and copies of a key may share it.
  const char* m_name = "";
  // m_length belongs to the text that GetText chooses, not always to the name: it is 2 for Bold.
  // The two have to change together.
  uint32_t m_length = 0, m_number = 0;
  // Three digits are enough up to 211, and the fourth place stays zero. They lie inside the key,
  // so each copy brings its own.
  char m_digits[4] = {};
};

// Ties a key to a pointer to member, so that code with a list of such entries can reach each value
// as object.*member, whatever the member is called. Value is part of the type: members of
// different types make different Property types, which can't share one plain array. It is an
// aggregate, so its parts are given in this order, and changing the order would break the entries
// that rely on it.
template <class Owner, class Value>
struct Property {
  // A literal may stand here and is turned into a key while compiling. An entry with empty braces
  // here compiles as well and has no name.
  PropertyKey key;
  // Says which member, not of which object, so it has to be applied to an Owner. Bit-fields and
  // references can't be listed, since no pointer to member can lead to them. An entry that leaves
  // this out in its braces holds null, which mustn't be applied.
  Value Owner::*member;
  // An entry of key and member alone leaves this false, so a whole number that is a count, a
  // colour or an identifier has to state true, or it counts as a length. Opaque black, 0xFF000000,
  // is far above the 1 << 27 that ToUnits keeps lengths to.
  bool is_number = false;  // that may be any; whole numbers are lengths else, and these are limited
};

}  // namespace qox::Layout
