/*
 * Turns the links of a page into empty anchors that are placed above its text. Link annotations
 * come first and their areas are kept; then addresses found in the text are added where no such
 * area covers them. Both go through one lambda, which drops empty targets and turns areas upright.
 */
#include "convert/html/pages/HtmlLinks.h"

#include <algorithm>

#include "annots/marks/Link.h"
#include "base/core/Exception.h"
#include "base/text/XmlEscape.h"
#include "convert/pages/LinkAddress.h"
#include "convert/paint/PathMarkup.h"
#include "sdf/objects/Lookup.h"
#include "text/search/WebLinks.h"

namespace qox::HTML {
namespace {

// Empty when it leads nowhere, or where no link is wanted.
std::string GetTarget(const PDF::Action& action, const PageNames& names, const HtmlOptions& options) {
  if (!action.IsValid()) return {};
  const PDF::ActionType type = action.GetType();
  if (type == PDF::ActionType::URI && options.links_web) {
    const SDF::Obj* const address = SDF::FindLive(action.GetSDFObj(), SDF::N::URI);
    return address && address->IsString() ? PDF::GetWebAddress(address->GetAsPDFText().ConvertToUtf8()) : "";
  }
  if (type != PDF::ActionType::GoTo || !options.links_pages) return {};
  const int32_t number = action.FindPageNumber();
  return number > 0 ? names.GetFile(static_cast<uint32_t>(number)) : "";
}

// The area is upright and measured in points from the lower left corner. At a scale of 2, one from
// x 10 to x 60 gets 20 pixels for left and 100 for width.
std::string GetAnchor(const std::string& target, Rect area, double scale) {
  std::string markup = "<a class=\"qox_link\" href=\"" + XMLEscapeAttribute(target) + "\" style=\"";
  const std::pair<const char*, double> lengths[] = {
      {"left:", area.x1}, {"bottom:", area.y1}, {"width:", area.x2 - area.x1}, {"height:", area.y2 - area.y1}};
  for (const auto& [name, length] : lengths) {
    markup += name;
    PDF::AppendNumber(markup, length * scale, 1);
    markup += "px;";
  }
  return markup + "\"></a>\n";
}

}  // namespace

std::string GetLinks(const PDF::PDFDoc& doc, uint32_t number, const PageNames& names, double scale,
                     const HtmlOptions& options) {
  if (!options.links_web && !options.links_pages) return {};
  const PDF::Page page = doc.GetPage(number);
  const Matrix2D upright = page.GetDefaultMatrix();
  std::string markup;
  std::vector<Rect> areas;
  const auto add = [&](const std::string& target, const Rect& on_page) {
    if (target.empty()) return;
    // On a turned page the corners change places. Normalize orders them again, else a width or
    // height could be negative.
    Rect area = on_page.Transform(upright);
    area.Normalize();
    markup += GetAnchor(target, area, scale);
  };
  for (uint32_t i = 0, count = page.GetNumAnnots(); i < count; ++i) {
    // Caught for one annotation at a time, so that a damaged one doesn't cost the page its other
    // links.
    try {
      const PDF::Annot annot(page.GetAnnot(i));
      if (!annot.Is(PDF::Annot::e_link) || !annot.IsShown(false)) continue;
      // Kept before the target is looked up: an annotation whose target is empty or can't be read
      // still stops the address in the text below it from becoming a link.
      areas.push_back(annot.GetRect());
      add(GetTarget(PDF::Link(annot.GetSDFObj()).GetAction(), names, options), areas.back());
    } catch (const Common::Exception&) {  // it is damaged
    }
  }
  if (options.links_web) {
    for (const PDF::Text::WebLink& link : PDF::Text::FindWebLinks(doc, number, false)) {
      const auto has_it = [&](const Rect& area) { return area.ContainsRect(link.area); };
      // An area has to contain the whole address. One that covers just a part of it doesn't count,
      // and the address gets its own anchor.
      if (std::ranges::none_of(areas, has_it)) add(PDF::GetWebAddress(link.address), link.area);
    }
  }
  return markup.empty() ? markup : "<div class=\"AnnotContainer\">\n" + markup + "</div>\n";
}

}  // namespace qox::HTML
