/*
 * Writes formatted text as DrawingML paragraphs. PutParagraphs walks the units once, cuts them at
 * line ends and where a run of another font begins, and has SetTextFont fill the properties of
 * each piece that a run covers. SetTextFont looks the font up by its number in the file and adds
 * attributes and child elements to the node it gets.
 */
#include "legacy/excel/looks/DrawnText.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "legacy/excel/looks/OldFormats.h"

namespace qox::Legacy {

namespace a = XML::a;
namespace tok = XML::tok;
using XML::Node;
using XML::Tree;

void SetTextFont(Tree& tree, const Node& properties, const OldWorkbook& workbook, size_t number) {
  using Record = a::TextCharacterProperties;
  // A height of 200, which is 10 points, becomes 1000.
  constexpr int32_t kHundredths = 5;  // 1/100 points in 1/20
  const OldFont font = ReadFont(workbook, number);
  if (font.height) tree.Set(properties, Record::sz, font.height * kHundredths);
  tree.Set(properties, Record::b, font.is_bold);
  tree.Set(properties, Record::i, font.is_italic);
  if (font.is_struck) tree.Set(properties, Record::strike, tok::sngStrike);
  // The low four bits tell single from double, so 2 and 0x22 both give a double line.
  if (font.underline) tree.Set(properties, Record::u, (font.underline & 15) == 2 ? tok::dbl : tok::sng);
  if (font.script) tree.Set(properties, Record::baseline, font.script == 1 ? 30000 : -25000);
  tree.Set(tree.Insert(tree.Insert(properties, a::el::solidFill), a::el::srgbClr), a::SRgbColor::val,
           workbook.GetColour(font.colour));
  if (font.name.empty()) return;
  for (const XML::Name script : {a::el::latin, a::el::ea, a::el::cs})
    tree.Set(tree.Insert(properties, script), a::TextFont::typeface, font.name);
}

void PutParagraphs(Tree& tree, const Node& body, const OldWorkbook& workbook, const FormattedText& text,
                   uint8_t across) {
  constexpr std::pair<uint8_t, XML::Token> kAlignments[] = {
      {e_begin, tok::l}, {e_middle, tok::ctr}, {e_end, tok::r}, {e_justified, tok::just}, {e_distributed, tok::dist}};
  const std::u16string_view units = text.units;
  size_t run = 0;
  // The end itself counts as a beginning: an empty text still gets one paragraph, and "a\n" gets a
  // second, empty one.
  for (size_t begin = 0; begin <= units.size();) {
    const size_t end = std::min(units.find_first_of(u"\r\n", begin), units.size());
    const Node& paragraph = tree.Insert(body, a::el::p);
    for (const auto& [code, token] : kAlignments)
      if (across == code) tree.Set(tree.Insert(paragraph, a::el::pPr), a::TextParagraphProperties::algn, token);
    const auto get_font = [&]() -> std::optional<size_t> {
      return run < text.runs.size() && text.runs[run].begin <= begin ? std::optional(text.runs[run].font)
                                                                     : std::nullopt;
    };
    for (;;) {
      while (run + 1 < text.runs.size() && text.runs[run + 1].begin <= begin) ++run;
      if (begin >= end) break;
      const std::optional<size_t> font = get_font();
      // Before the first run there is no font, and the next cut is where that run begins. With one
      // run at 2, "abcd" becomes "ab" without properties and "cd" with them.
      const size_t next = font ? run + 1 : run;
      const size_t stop = std::min<size_t>(end, next < text.runs.size() ? text.runs[next].begin : end);
      const Node& piece = tree.Insert(paragraph, a::el::r);
      if (font) SetTextFont(tree, tree.Insert(piece, a::el::rPr), workbook, *font);
      tree.SetText(tree.Insert(piece, a::el::t), ToUtf8(units.substr(begin, stop - begin)));
      begin = stop;
    }
    if (const std::optional<size_t> font = get_font())
      SetTextFont(tree, tree.Insert(paragraph, a::el::endParaRPr), workbook, *font);
    // A pair of \r\n ends one line, not two.
    begin = end + (units.substr(end).starts_with(u"\r\n") ? 2 : 1);
  }
}

}  // namespace qox::Legacy
