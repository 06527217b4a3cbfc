/*
 * Makes the background of the pages from the w:background element, which stands next to the body
 * and not in it. A VML drawing with a fill goes first; otherwise the colour in the element's
 * attributes is used, and a drawing without a fill doesn't prevent that.
 */
#include "ooxml/word/sections/PageBackground.h"

#include "io/schema/office/v.h"
#include "ooxml/drawing/vml/VmlLook.h"

namespace qox::OOXML {

namespace v = XML::v;
namespace w = XML::w;
using XML::Node;

std::shared_ptr<const Layout::Shape> ReadPageBackground(const WordDocument& document, const Layout::PageFormat& page) {
  const Node* background = document.GetBody().Parent()->Child(w::el::background);
  // The document's settings must ask for the background too, even when it has one.
  if (!background || !document.settings.shows_background) return nullptr;
  const Node* drawing = background->Child(v::el::background);
  if (drawing && drawing->Child(v::el::fill)) {
    Layout::Shape look = ReadVmlLook(*drawing, nullptr, {Layout::ToPoints(page.width), Layout::ToPoints(page.height)},
                                     document.file.main, {document.theme, document.context.colors.names, {}})
                             .shape;
    // Only the fill is wanted: an outline would run around each page.
    look.stroke = 0;
    return std::make_shared<const Layout::Shape>(std::move(look));
  }
  const auto color = document.context.colors.Read(
      background->Get(w::Background::color), background->Get(w::Background::themeColor),
      background->Get(w::Background::themeTint), background->Get(w::Background::themeShade));
  if (!color) return nullptr;
  auto look = std::make_shared<Layout::Shape>();
  look->fill = *color;
  return look;
}

}  // namespace qox::OOXML
