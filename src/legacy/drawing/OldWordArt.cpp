/*
 * Writes the text body of shapes whose letters are the drawing. WriteWordArt takes the text from
 * the options, sets up a body bent by the shape code and cuts the text into paragraphs. WriteRun
 * gives each line that isn't empty the same look from the same options.
 */
#include "legacy/drawing/OldWordArt.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"

namespace qox::Legacy {

namespace {

namespace a = XML::a;
namespace tok = XML::tok;
using XML::Node;

constexpr uint16_t kText = 192, kSize = 195, kFont = 197, kBold = 250, kItalic = 251, kIsFilled = 443, kHasLine = 508;
constexpr uint16_t kFillType = 384;
constexpr uint32_t kTexture = 2, kPicture = 3;
constexpr uint32_t kUsualSize = 36 << 16;

// Letters can't be drawn out of a picture: they get the colour stored beside it, which is close to it.
void WriteFillOfLetters(XML::Tree& tree, const Node& properties, const ShapeOptions& options,
                        const LookSource& source) {
  const uint32_t type = options.Get(kFillType, 0);
  if (type != kTexture && type != kPicture) return WriteFill(tree, properties, options, source);
  // A copy, as the caller's options are const and serve the runs of later lines too.
  ShapeOptions plain = options;
  plain.Set(kFillType, 0);
  WriteFill(tree, properties, plain, source);
}

void WriteRun(XML::Tree& tree, const Node& paragraph, StringRef text, const ShapeOptions& options,
              const LookSource& source) {
  const Node& run = tree.Insert(paragraph, a::el::r);
  const Node& properties = tree.Insert(run, a::el::rPr);
  using Text = a::TextCharacterProperties;
  // The option has points in 1/65536, the attribute hundredths of a point: 36 << 16 times 100,
  // shifted back by 16, is 3600. From 656 points on the product needs more than 32 bits.
  tree.Set(properties, Text::sz, static_cast<int32_t>(uint64_t{options.Get(kSize, kUsualSize)} * 100 >> 16));
  if (options.GetFlag(kBold, false)) tree.Set(properties, Text::b, true);
  if (options.GetFlag(kItalic, false)) tree.Set(properties, Text::i, true);
  // The schema orders the children of rPr: line, fill, font. These steps can't change places.
  // Without a word in the options, letters are filled and have no line.
  if (options.GetFlag(kHasLine, false)) WriteLine(tree, properties, options, source);
  if (options.GetFlag(kIsFilled, true)) WriteFillOfLetters(tree, properties, options, source);
  if (const std::string font = options.GetText(kFont); !font.empty())
    tree.Set(tree.Insert(properties, a::el::latin), a::TextFont::typeface, font);
  tree.SetText(tree.Insert(run, a::el::t), text);
}

XML::Token GetBend(uint16_t shape_code) {
  constexpr std::pair<uint16_t, XML::Token> kBends[] = {
      {138, tok::textTriangle},      {144, tok::textArchUp},      {152, tok::textCurveUp}, {154, tok::textCascadeUp},
      {156, tok::textWave1},         {158, tok::textDoubleWave1}, {159, tok::textWave4},   {161, tok::textDeflate},
      {163, tok::textDeflateBottom}, {170, tok::textFadeUp},      {172, tok::textSlantUp}, {175, tok::textCanDown}};
  // 144 gives textArchUp; a code that isn't listed gives textPlain.
  for (const auto& [code, bend] : kBends)
    if (code == shape_code) return bend;
  return tok::textPlain;
}

}  // namespace

void WriteWordArt(XML::Tree& tree, const Node& shape, XML::Name body_name, uint16_t shape_code,
                  const ShapeOptions& options, const LookSource& source) {
  const std::string text = options.GetText(kText);
  if (text.empty()) return;
  const Node& body = tree.Insert(shape, body_name);
  const Node& room = tree.Insert(body, a::el::bodyPr);
  tree.Set(room, a::TextBodyProperties::wrap, tok::none);
  tree.Set(room, a::TextBodyProperties::anchor, tok::ctr);
  tree.Set(tree.Insert(room, a::el::prstTxWarp), a::PresetTextShape::prst, GetBend(shape_code));
  StringRef rest = text;
  // Each break ends a paragraph: "A\n\nB" gives three, the middle one without a run. A break at
  // the very end adds none, as nothing is left then.
  while (!rest.empty()) {
    const Node& paragraph = tree.Insert(body, a::el::p);
    tree.Set(tree.Insert(paragraph, a::el::pPr), a::TextParagraphProperties::algn, tok::ctr);
    const StringRef line = rest.TakeWhile([](char c) { return c != '\r' && c != '\n' && c != '\v'; });
    if (!line.empty()) WriteRun(tree, paragraph, line, options, source);
    // Steps over the one character that stopped TakeWhile; without this the loop would never end.
    if (!rest.empty()) rest.TakeFront(1);
  }
}

}  // namespace qox::Legacy
