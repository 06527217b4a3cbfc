/*
 * Reads a drawn shape with its nested shapes and writes it as VML inside a pict element. ReadShape
 * fills a Shape from words of the group through ReadWord, from pairs of name and value through
 * ReadProperty, and from nested groups with text, pictures and children. Write starts only when
 * the whole tree of shapes is read, since words and properties may set the same fields and the
 * children decide whether a shape becomes a group. Pictures are kept in m_pictures and options
 * refer to them by number, so reading and writing must share one RtfShapes.
 */
#include "legacy/rtf/objects/RtfShapes.h"

#include <algorithm>
#include <cstring>

#include "base/text/NumberFormat.h"
#include "base/text/UString.h"
#include "io/schema/office/v.h"
#include "legacy/drawing/VmlShape.h"
#include "legacy/parts/WordNodes.h"
#include "legacy/rtf/objects/RtfPictures.h"
#include "legacy/rtf/read/RtfText.h"
#include "legacy/shapes/ShapeTypes.h"

namespace qox::Legacy {

namespace {

namespace v = XML::v;
using XML::Node;

constexpr double kTwipsOfPoint = 20;

// The names of the options that count, in the order of their numbers
struct OptionName {
  // The kind tells how a value is stored: number as its bits, flag by SetFlag, text and array as
  // bytes kept in the shape. A picture has a group as its value instead of text, so ReadProperty
  // takes it before SetProperty.
  enum Kind : uint8_t { number, flag, text, array, picture };
  StringRef name;
  uint16_t id;
  Kind kind = number;
};
constexpr OptionName kOptions[] = {{"rotation", 4},
                                   {"dxTextLeft", 129},
                                   {"dyTextTop", 130},
                                   {"dxTextRight", 131},
                                   {"dyTextBottom", 132},
                                   {"anchorText", 135},
                                   {"txflTextFlow", 136},
                                   {"gtextUNICODE", 192, OptionName::text},
                                   {"gtextFont", 197, OptionName::text},
                                   {"gtextFBold", 250, OptionName::flag},
                                   {"gtextFItalic", 251, OptionName::flag},
                                   {"cropFromTop", 256},
                                   {"cropFromBottom", 257},
                                   {"cropFromLeft", 258},
                                   {"cropFromRight", 259},
                                   {"pib", 260, OptionName::picture},
                                   {"geoLeft", 320},
                                   {"geoleft", 320},
                                   {"geoTop", 321},
                                   {"geotop", 321},
                                   {"geoRight", 322},
                                   {"georight", 322},
                                   {"geoBottom", 323},
                                   {"geobottom", 323},
                                   {"pVerticies", 325, OptionName::array},
                                   {"pSegmentInfo", 326, OptionName::array},
                                   {"adjustValue", 327},
                                   {"adjust2Value", 328},
                                   {"adjust3Value", 329},
                                   {"adjust4Value", 330},
                                   {"adjust5Value", 331},
                                   {"adjust6Value", 332},
                                   {"adjust7Value", 333},
                                   {"adjust8Value", 334},
                                   {"fillType", 384},
                                   {"fillColor", 385},
                                   {"fillOpacity", 386},
                                   {"fillBackColor", 387},
                                   {"fillBlip", 390, OptionName::picture},
                                   {"fillAngle", 395},
                                   {"fillFocus", 396},
                                   {"fFilled", 443, OptionName::flag},
                                   {"lineColor", 448},
                                   {"lineWidth", 459},
                                   {"lineStyle", 461},
                                   {"lineDashing", 462},
                                   {"lineStartArrowhead", 464},
                                   {"lineEndArrowhead", 465},
                                   {"lineStartArrowWidth", 466},
                                   {"lineStartArrowLength", 467},
                                   {"lineEndArrowWidth", 468},
                                   {"lineEndArrowLength", 469},
                                   {"lineEndCapStyle", 471},
                                   {"fLine", 508, OptionName::flag},
                                   {"dxWrapDistLeft", 900},
                                   {"dyWrapDistTop", 901},
                                   {"dxWrapDistRight", 902},
                                   {"dyWrapDistBottom", 903},
                                   {"posh", 911},
                                   {"posrelh", 912},
                                   {"posv", 913},
                                   {"posrelv", 914},
                                   {"fBehindDocument", 954, OptionName::flag},
                                   {"pctHoriz", 1984},
                                   {"pctVert", 1985},
                                   {"pctHorizPos", 1986},
                                   {"pctVertPos", 1987},
                                   {"sizerelh", 1988},
                                   {"sizerelv", 1989}};

int32_t ToNumber(StringRef text) {
  text = text.TrimStart(" ");
  const bool is_negative = text.ConsumePrefix("-");
  int64_t number = 0;
  for (const char c : text) {
    // Stops above 32 bits, long before 64 could overflow. Numbers up to 4294967295 keep their
    // bits: that one becomes -1, and turns back when it is stored as an unsigned option.
    if (c < '0' || c > '9' || number > UINT32_MAX) break;
    number = number * 10 + c - '0';
  }
  return static_cast<int32_t>(is_negative ? -number : number);
}

// "8;2;(0,0);(21600,0)": size and number of elements, then these, as a file of today has them.
std::vector<unsigned char> MakeArray(StringRef text) {
  constexpr size_t kPoint = 8;
  const std::vector<StringRef> pieces = text.Split(';');
  if (pieces.size() < 3) return {};
  // Points take 8 bytes, all else 2. The count is the least of what the text claims, what it holds
  // and what 16 bits can tell, so that no piece is read past the end.
  const size_t size = ToNumber(pieces[0]) == kPoint ? kPoint : 2,
               count =
                   std::min<size_t>({pieces.size() - 2, static_cast<size_t>(std::max(ToNumber(pieces[1]), 0)), 0xFFFF});
  // The count goes in twice, then the size. The example above gives 2, 2, 8 and then 0, 0, 21600,
  // 0 as 32 bit numbers, 22 bytes in all.
  const uint16_t head[] = {static_cast<uint16_t>(count), static_cast<uint16_t>(count), static_cast<uint16_t>(size)};
  std::vector<unsigned char> data(sizeof head + size * count);
  std::memcpy(data.data(), head, sizeof head);
  for (size_t i = 0; i < count; ++i) {
    StringRef piece = pieces[i + 2];
    piece.ConsumePrefix("(");
    const auto [x, y] = piece.SplitAtChar(',');
    const int32_t numbers[] = {ToNumber(x), ToNumber(y)};
    // For elements of 2 bytes only the low half of x is copied, on a little-endian machine; y is
    // left out.
    std::memcpy(data.data() + sizeof head + size * i, numbers, size);
  }
  return data;
}

}  // namespace

std::unique_ptr<XML::Tree> RtfShapes::Read() {
  auto tree = std::make_unique<XML::Tree>();
  const Shape shape = ReadShape(0);
  Write(*tree, tree->Insert(tree->Root(), XML::w::el::pict), shape, false);
  return tree;
}

// Reads to the end of the group and calls itself for nested shapes, one level deeper each time. At
// RtfDocument::kMostLevels it skips them, which bounds the recursion.
RtfShapes::Shape RtfShapes::ReadShape(int level) {
  Shape shape;
  RtfReader& reader = m_document.reader;
  for (RtfGroup group(reader); const RtfToken* token = group.Next();) {
    if (token->kind != RtfToken::word) continue;
    if (token->text == "sp") {
      ReadProperty(shape);
    } else if (token->text == "shprslt") {
      // The drawing for readers that don't know shapes; read as well, it would mix with this one.
      reader.SkipGroup();
    } else if (token->text == "pict") {
      // 260 is the id of pib, so a picture directly in the shape counts like that property.
      SetPicture(shape, 260);
    } else if (token->text == "shptxt") {
      shape.text = std::make_unique<XML::Tree>();
      // The text gets a tree of its own, as its place in the output doesn't exist yet. Write later
      // steps over the txbxContent made here.
      m_read_text(*shape.text, shape.text->Insert(shape.text->Root(), XML::w::el::txbxContent));
    } else if (token->text == "shp" || token->text == "shpgrp") {
      if (level < RtfDocument::kMostLevels)
        shape.children.push_back(ReadShape(level + 1));
      else
        reader.SkipGroup();
    } else {
      ReadWord(shape, *token);
    }
  }
  return shape;
}

// Each row names the field that a word sets. Value -1 takes the number of the word, others are
// stored themselves: shpleft-720 puts -720 in left, shpbypara puts 2 in vertical.
void RtfShapes::ReadWord(Shape& shape, const RtfToken& token) {
  struct Row {
    StringRef word;
    int32_t Shape::*field;
    int32_t value = -1;  // the word has a number
  };
  constexpr Row kRows[] = {{"shpleft", &Shape::left},
                           {"shptop", &Shape::top},
                           {"shpright", &Shape::right},
                           {"shpbottom", &Shape::bottom},
                           {"shpz", &Shape::order},
                           {"shpwr", &Shape::wrap},
                           {"shpwrk", &Shape::wrap_side},
                           {"shpbxmargin", &Shape::horizontal, 0},
                           {"shpbxpage", &Shape::horizontal, 1},
                           {"shpbxcolumn", &Shape::horizontal, 2},
                           {"shpbymargin", &Shape::vertical, 0},
                           {"shpbypage", &Shape::vertical, 1},
                           {"shpbypara", &Shape::vertical, 2}};
  for (const Row& row : kRows)
    if (token.text == row.word) shape.*row.field = row.value < 0 ? token.number : row.value;
  if (token.text == "shpfblwtxt") shape.is_behind = token.number != 0;
}

// Takes a name from sn and then its value from sv, so the name has to come first. The option is
// looked up before the value is read, because a picture must be read from its group and would be
// lost as text.
void RtfShapes::ReadProperty(Shape& shape) {
  RtfReader& reader = m_document.reader;
  std::string name;
  for (RtfGroup group(reader); const RtfToken* token = group.Next();) {
    if (token->Is("sn")) name = ReadRtfText(reader, m_document.header.code_page);
    if (!token->Is("sv")) continue;
    const auto* option = std::ranges::find(kOptions, StringRef(name), &OptionName::name);
    if (option == std::end(kOptions) || option->kind != OptionName::picture) {
      SetProperty(shape, name, ReadRtfText(reader, m_document.header.code_page));
      continue;
    }
    for (RtfGroup value(reader); const RtfToken* inner = value.Next();)
      if (inner->Is("pict")) SetPicture(shape, option->id);
  }
}

// Names found in none of the tables change nothing. relLeft and shpleft set the same field, so the
// later one in the file counts. The number is worked out for texts and arrays too, but isn't used
// there.
void RtfShapes::SetProperty(Shape& shape, StringRef name, const std::string& value) {
  const int32_t number = ToNumber(value);
  constexpr std::pair<StringRef, size_t> kBounds[] = {
      {"groupLeft", 0}, {"groupTop", 1}, {"groupRight", 2}, {"groupBottom", 3}};
  constexpr std::pair<StringRef, int32_t Shape::*> kPlaces[] = {
      {"relLeft", &Shape::left}, {"relTop", &Shape::top}, {"relRight", &Shape::right}, {"relBottom", &Shape::bottom}};
  constexpr std::pair<StringRef, bool Shape::*> kFlags[] = {
      {"fFlipH", &Shape::is_mirrored}, {"fFlipV", &Shape::is_upside_down}, {"fHidden", &Shape::is_hidden}};
  for (const auto& [bound, index] : kBounds)
    if (name == bound) shape.bounds[index] = number;
  for (const auto& [place, field] : kPlaces)
    if (name == place) shape.*field = number;
  for (const auto& [flag, field] : kFlags)
    if (name == flag) shape.*field = number != 0;
  shape.rule.Set(name, value);
  if (name == "shapeType" || name == "shapetype") shape.type = static_cast<uint16_t>(number);
  const auto* option = std::ranges::find(kOptions, name, &OptionName::name);
  if (option == std::end(kOptions)) return;
  switch (option->kind) {
    case OptionName::flag:
      return shape.options.SetFlag(option->id, number != 0);
    case OptionName::array:
      // The bytes stay in shape.data, so they live as long as the shape and not just during this
      // call.
      shape.data.push_back(MakeArray(value));
      return shape.options.Set(option->id, 0, shape.data.back());
    case OptionName::text: {
      const UString text{StringRef(value)};
      const auto* bytes = reinterpret_cast<const unsigned char*>(text.GetBuffer());
      shape.data.emplace_back(bytes, bytes + text.GetLength() * 2);
      return shape.options.Set(option->id, 0, shape.data.back());
    }
    default:
      // The bits stay: -1 is stored as 4294967295.
      return shape.options.Set(option->id, static_cast<uint32_t>(number));
  }
}

// Numbers count from 1: the first picture gets 1, and Write subtracts it again. A picture without
// a file takes no number and sets no option.
void RtfShapes::SetPicture(Shape& shape, uint16_t option) {
  const RtfPicture picture = ReadRtfPicture(m_document.reader, m_part.GetPackage());
  if (!picture.file) return;
  m_pictures.push_back(picture.file);
  shape.options.Set(option, static_cast<uint32_t>(m_pictures.size()));
}

std::string RtfShapes::GetStyle(const Shape& shape, bool is_child) const {
  // 64 bits, as the difference of two 32 bit edges may not fit in 32.
  const int64_t width = int64_t{shape.right} - shape.left, height = int64_t{shape.bottom} - shape.top;
  // Edges in reverse order are a flip as well, and two flips cancel out. Left 3000 and right 1000
  // give width -2000: the shape is mirrored unless is_mirrored is set too, and is written with
  // left 1000 and width 2000.
  std::string own = GetVmlStyle(shape.options, shape.is_mirrored != (width < 0), shape.is_upside_down != (height < 0));
  if (shape.is_hidden) own += "visibility:hidden;";
  const int32_t left = std::min(shape.left, shape.right), top = std::min(shape.top, shape.bottom);
  // Places in a group are in its own coordinates and have no unit; outside they are twips, written
  // as points: 1440 become 72pt.
  if (is_child)
    return "position:absolute;left:" + std::to_string(left) + ";top:" + std::to_string(top) +
           ";width:" + std::to_string(std::abs(width)) + ";height:" + std::to_string(std::abs(height)) + ";" + own;
  const auto points = [](const char* name, double twips) {
    return name + FormatDouble(twips / kTwipsOfPoint, 2) + "pt;";
  };
  return "position:absolute;" + points("margin-left:", left) + points("margin-top:", top) +
         points("width:", static_cast<double>(std::abs(width))) +
         points("height:", static_cast<double>(std::abs(height))) + own +
         GetVmlPlace(shape.options, static_cast<uint32_t>(shape.horizontal), static_cast<uint32_t>(shape.vertical),
                     shape.is_behind, shape.order + 1);
}

void RtfShapes::Write(XML::Tree& tree, const Node& parent, const Shape& shape, bool is_child) {
  // The counter lies in the document, so numbering goes on from one drawing to the next. A group
  // takes its number before its children.
  const std::string id = "_x0000_s" + std::to_string(++m_document.shapes), style = GetStyle(shape, is_child);
  const Node* node = nullptr;
  if (shape.children.empty()) {
    node = &PutVmlShape(tree, parent, shape.type, shape.options, [this](uint32_t number) {
      return LinkPart(m_part, *m_pictures[number - 1], PartKind::picture);
    });
    tree.Set(*node, v::Shape::id, id);
    tree.Set(*node, v::Shape::style, style);
    shape.rule.Put(tree, *node);
  } else {
    const auto& [left, top, right, bottom] = shape.bounds;
    node = &tree.Insert(parent, v::el::group);
    tree.Set(*node, v::Group::id, id);
    tree.Set(*node, v::Group::style, style);
    tree.Set(*node, v::Group::coordorigin, std::to_string(left) + "," + std::to_string(top));
    tree.Set(*node, v::Group::coordsize,
             std::to_string(std::abs(int64_t{right} - left)) + "," + std::to_string(std::abs(int64_t{bottom} - top)));
    for (const Shape& child : shape.children) Write(tree, *node, child, true);
  }
  // Only a shape without children gets a text box; a group is written without one.
  if (shape.text && shape.children.empty()) {
    const Node& text = PutVmlTextBox(tree, *node, shape.options);
    // Root().First() is the txbxContent made in ReadShape; its blocks are copied without it.
    for (const Node* block = shape.text->Root().First()->First(); block; block = block->Next())
      tree.Copy(text, *shape.text, *block);
  }
  // Only the outermost shape wraps text. The words count from 1 and VmlWrap from 0: shpwr3 becomes
  // 2, while 0 or a number above 5 writes no wrap.
  if (!is_child && shape.wrap >= 1 && shape.wrap <= 5)
    PutVmlWrap(tree, *node, static_cast<VmlWrap>(shape.wrap - 1), static_cast<uint32_t>(shape.wrap_side));
}

}  // namespace qox::Legacy
