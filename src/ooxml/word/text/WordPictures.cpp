/*
 * Turns one drawing element of Word's text into elements at the end of a paragraph, and builds the
 * text that stands in boxes. BuildPictures chooses between the newer and the older description of
 * a drawing, and tells by the paragraph's last element whether a try has added something.
 * BuildBoxText opens a story of its own for a box, one level deeper than the story around it, and
 * hands that to BuildBlocks.
 */
#include "ooxml/word/text/WordPictures.h"

#include "io/opc/XmlPath.h"
#include "io/schema/office/a.h"
#include "io/schema/office/w14.h"
#include "io/schema/office/wp.h"
#include "layout/elements/insets/Canvas.h"
#include "layout/elements/insets/Insets.h"
#include "ooxml/drawing/pictures/PictureFill.h"
#include "ooxml/word/text/WordDrawings.h"
#include "ooxml/word/vml/WordVml.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace w14 = XML::w14;
using XML::Node;

constexpr int kMostTextBoxes = 20;  // and tables, in each other

// What somebody has drawn by hand, with a pen that lets the text below show through
bool IsOfMarker(const Story& story, const Node& drawing) {
  const Node* node = &drawing;
  for (const XML::Name name : {XML::wp::el::anchor, XML::a::el::graphic, XML::a::el::graphicData, w14::el::contentPart})
    if (!node || !(node = node->Child(name))) return false;
  // A missing id is looked up as an empty one; if no part is found, the drawing counts as not made
  // with a marker.
  opc::Part* ink = story.part->Related(node->Get(w14::ContentPart::r_id).value_or(StringRef()));
  return ink && opc::XmlTexts(*ink).Find("ink/definitions/brush/brushProperty[@value='maskPen']");
}

void MixWithText(Layout::Element& element) {
  if (auto* image = Layout::As<Layout::Image>(&element)) image->picture.blend = Layout::Blend::multiply;
  if (auto* figure = Layout::As<Layout::Figure>(&element))
    for (std::shared_ptr<const Layout::Shape>& shape : figure->shapes) {
      if (!shape->picture) continue;
      // Shapes are shared and const, so a changed copy takes the place of the old one, and others
      // who hold the old one see no change.
      auto mixed = std::make_shared<Layout::Shape>(*shape);
      auto picture = std::make_shared<Layout::Picture>(*shape->picture);
      picture->blend = Layout::Blend::multiply;
      mixed->picture = std::move(picture);
      shape = std::move(mixed);
    }
  Layout::ContentNode* node = Layout::AsNode(&element);
  for (Layout::Element* child = node ? node->First() : nullptr; child; child = child->Next()) MixWithText(*child);
}

}  // namespace

std::shared_ptr<const Layout::ImageSource> GetImageSource(const Story& story, StringRef id) {
  const opc::Part* part = id.empty() ? nullptr : story.part->Related(id);
  return part ? MakeImageSource(*part) : nullptr;
}

void BuildBoxText(WordBuild& build, const Story& story, const Node& text, const WordTextLook& look, Layout::Box& box) {
  if (story.depth >= kMostTextBoxes) return build.info.Warn("The text of a box is left out: it lies too deep");
  CellText given;
  // The box's own paper comes first, then the background of the cell around it.
  given.background = look.paper || !story.cell ? look.paper : story.cell->background;  // which shows through
  given.is_in_table = false;
  if (look.color) given.run.color = TextColor{look.color};
  // A list of its own, so that marks in the box can't close fields that are open around it.
  std::vector<OpenField> fields;
  BuildBlocks(build,
              {.into = &box,
               .part = story.part,
               .fields = &fields,
               .cell = &given,
               .depth = story.depth + 1,
               .is_repeated = story.is_repeated,
               .is_in_box = true},
              text);
}

// Files hold many drawings twice, the second time in the older language, which our trees show first. The newer one says
// more.
void BuildPictures(WordBuild& build, const Story& story, const Node& node, Layout::Paragraph& into) {
  // Null in an empty paragraph. A different last element later on means that a try has added
  // something.
  const Layout::Element* last = into.Last();
  if (node.GetName() == w::el::drawing) {
    if (const Node* chart = FindExtendedChart(node)) BuildDrawing(build, story, *chart, true, into);
    if (into.Last() == last) BuildDrawing(build, story, node, false, into);
    return;
  }
  const Node* alternatives = node.Parent()->Parent();
  const Node* other = alternatives ? alternatives->OtherBranch() : nullptr;
  const Node* drawing = Descend(other, w::el::drawing);
  if (drawing) BuildDrawing(build, story, *drawing, true, into);
  if (into.Last() != last) return;
  BuildVml(build, story, node, into);
  // Reached only when the newer drawing gave nothing: the older one is shown, but the newer one
  // still tells which pen it was.
  if (into.Last() != last && drawing && IsOfMarker(story, *drawing)) MixWithText(*into.Last());
}

}  // namespace qox::OOXML
