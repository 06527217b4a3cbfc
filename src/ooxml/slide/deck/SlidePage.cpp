/*
 * Reads slides, layouts and masters, which share one structure, into SlidePages, and finds the
 * shapes that placeholders take after. A page is read after the one below it, since it starts from
 * that page's theme and colours. TakePatterns then moves the placeholders of layouts and masters
 * out of their shapes, and FindPatterns searches them for a slide.
 */
#include "ooxml/slide/deck/SlidePage.h"

#include "base/core/Exception.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/p.h"
#include "ooxml/drawing/paint/ThemeElements.h"

namespace qox::Slides {

namespace {

namespace a = XML::a;
namespace p = XML::p;
namespace tok = XML::tok;
using OOXML::DrawingObject;
using OOXML::FlowTheme;
using XML::Node;

// A theme of the page's own comes first, then changes to the theme from below, then that theme as
// it is.
std::shared_ptr<const FlowTheme> ReadTheme(const opc::Part& part, const std::shared_ptr<const FlowTheme>& otherwise) {
  if (opc::Part* whole = part.Related("/theme"))
    return std::make_shared<const FlowTheme>(whole->Content().Root(), whole);
  opc::Part* changes = part.Related("/themeOverride");
  const Node* elements = changes ? changes->Content().Root().Child(a::el::themeOverride) : nullptr;
  if (!elements) return otherwise;
  // Changes go into a copy, because other pages share the original.
  auto theme = std::make_shared<FlowTheme>(*otherwise);
  OOXML::ReadThemeElements(*elements, changes, *theme);
  return theme;
}

// A background may give its fill itself, or refer to a fill of the theme by number and colour;
// these go to the look and the style, as with other shapes.
std::optional<DrawingObject> ReadBackground(const Node& background, const opc::Part& part) {
  DrawingObject shape;
  shape.part = &part;
  if (const Node* own = background.Child(p::el::bgPr)) shape.look.fill = OOXML::FindFill(*own, &part);
  if (const Node* reference = background.Child(p::el::bgRef))
    shape.style.fill = OOXML::FlowStyleReference{reference->Get(a::StyleMatrixReference::idx).value_or(0),
                                                 OOXML::FindColor(*reference)};
  return shape;
}

void TakePatterns(DrawingObject& group, std::vector<SlidePage::Pattern>& into) {
  for (DrawingObject& member : group.members) {
    // Inner members go first, while they are still in place: moving a group out takes along what
    // is left in it.
    TakePatterns(member, into);
    if (member.placeholder) into.push_back({ReadPlaceholder(*member.placeholder), std::move(member)});
  }
  // The members moved from are found by their placeholder, which must therefore outlast a move, as
  // a plain pointer does.
  std::erase_if(group.members, [](const DrawingObject& member) { return member.placeholder; });
}

}  // namespace

SlidePage ReadSlidePage(opc::Part& part, const SlidePage* below, const std::shared_ptr<const FlowTheme>& theme) {
  // The first element is taken whatever its name, as slides, layouts and masters each have their
  // own.
  const Node* root = XML::Walk(part.Content().Root()).Next();
  const Node* data = root ? root->Child(p::el::cSld) : nullptr;
  QOX_REQUIRE(data, "It has no content");
  SlidePage page{.below = below, .theme = ReadTheme(part, below ? below->theme : theme)};
  // The colours from below must be in place before the page's own map is read, since that is read
  // on top of them.
  if (below) page.colors = below->colors;
  const Node* own_colors = root->Child(p::el::clrMap);
  if (!own_colors) own_colors = Descend(root, p::el::clrMapOvr, a::el::overrideClrMapping);
  if (own_colors) page.colors = OOXML::ReadColorMap(*own_colors, page.colors);
  if (const Node* background = data->Child(p::el::bg)) page.background = ReadBackground(*background, part);
  if (const Node* tree = data->Child(p::el::spTree))
    if (auto shapes = OOXML::ReadDrawingObject(*tree, part)) page.shapes = std::move(*shapes);
  page.shows_below = root->Get(p::Slide::showMasterSp).value_or(true);
  // These two point into the content of the part, which must outlive their use.
  page.text_styles = root->Child(p::el::txStyles);
  page.timing = root->Child(p::el::timing);
  return page;
}

void TakePatterns(SlidePage& page) { TakePatterns(page.shapes, page.patterns); }

// Gives two shapes at most: the best of the layout, then the first of the master with the same
// role. The page must be a slide, as the one below it is taken for the layout.
std::vector<const DrawingObject*> FindPatterns(const SlidePage& page, const Placeholder& placeholder) {
  std::vector<const DrawingObject*> found;
  const SlidePage* layout = page.below;
  if (!layout) return found;
  int best = 0;
  // Only a higher rate replaces what was found, so the first of equals wins: of rates 1, 2 and 2
  // it is the second shape.
  for (const auto& [key, shape] : layout->patterns)
    if (const int rate = RateMatch(key, placeholder); rate > best) found = {&shape}, best = rate;
  if (!layout->below) return found;
  for (const auto& [key, shape] : layout->below->patterns)
    if (key.role == placeholder.role) {
      found.push_back(&shape);
      break;
    }
  return found;
}

}  // namespace qox::Slides
