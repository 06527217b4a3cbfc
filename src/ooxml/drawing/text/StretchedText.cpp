/*
 * Decides from the XML whether the text of a shape is to be stretched, and turns laid-out
 * paragraphs into one string with one format. The two functions share no state: the first reads
 * the properties, the second walks a box that must have its text by then.
 */
#include "ooxml/drawing/text/StretchedText.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "layout/elements/Paragraph.h"

namespace qox::OOXML {

// No warp, or a warp that names no form, counts as not stretched.
bool IsStretched(const XML::Node* properties) {
  namespace tok = XML::tok;
  constexpr XML::Token kOthers[] = {tok::textNoShape,   tok::textArchUp,     tok::textArchDown,     tok::textCircle,
                                    tok::textButton,    tok::textArchUpPour, tok::textArchDownPour, tok::textCirclePour,
                                    tok::textButtonPour};  // these run along a line
  const XML::Node* warp = Descend(properties, XML::a::el::prstTxWarp);
  const auto form = warp ? warp->Get(XML::a::PresetTextShape::prst) : std::nullopt;
  return form && std::ranges::find(kOthers, *form) == std::end(kOthers);
}

std::shared_ptr<const Layout::Lettering> MakeLettering(const Layout::Box& text) {
  auto letters = std::make_shared<Layout::Lettering>();
  bool has_format = false;
  for (const Layout::Element* child = text.First(); child; child = child->Next()) {
    const auto* paragraph = Layout::As<Layout::Paragraph>(child);
    // Empty paragraphs before the first letters add no break; breaks after the last letters are
    // trimmed below.
    if (!letters->text.empty()) letters->text += '\n';
    for (const Layout::Element* part = paragraph ? paragraph->First() : nullptr; part; part = part->Next()) {
      const auto* run = Layout::As<Layout::TextRun>(part);
      if (!run) continue;
      letters->text += run->text;
      if (!std::exchange(has_format, true)) letters->format = run->style->Resolve().text;
    }
  }
  letters->text = StringRef(letters->text).Trim("\n").ToStdString();
  const Layout::ResolvedFormat& format = letters->format;
  // Takes each byte to be half the font size wide. At size 200 and width 1000, 20 bytes give 2000
  // and still pass, 21 are too many. Lines that don't wrap are exempt.
  const bool is_long = static_cast<double>(letters->text.size()) * format.size / 2 > 2. * text.width;
  if (letters->text.empty() || (is_long && !text.fits_lines)) return nullptr;
  if (format.outline > 0 && format.outline_color >> 24) {
    Layout::Shape look;
    look.fill = format.color, look.stroke = format.outline_color, look.width = format.outline;
    letters->look = std::make_shared<const Layout::Shape>(std::move(look));
  }
  return letters;
}

}  // namespace qox::OOXML
