#include "ooxml/word/text/WordPictures.h"

#include "ooxml/word/text/WordDrawings.h"
#include "ooxml/word/vml/WordVml.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
using XML::Node;

constexpr int kMostTextBoxes = 20;  // and tables, in each other

}  // namespace

std::shared_ptr<const Layout::ImageSource> GetImageSource(const Story& story, StringRef id) {
  const opc::Part* part = id.empty() ? nullptr : story.part->Related(id);
  if (!part) return nullptr;
  return std::make_shared<const Layout::ImageSource>(
      Layout::ImageSource{part->Name().ToStdString(), part->GetReader()});
}

void BuildBoxText(WordBuild& build, const Story& story, const Node& text, const WordTextLook& look, Layout::Box& box) {
  if (story.depth >= kMostTextBoxes) return;
  CellText given;
  given.background = look.paper;
  if (look.color) given.run.color = TextColor{look.color};
  std::vector<OpenField> fields;
  BuildBlocks(build,
              {.into = &box,
               .part = story.part,
               .fields = &fields,
               .cell = &given,
               .depth = story.depth + 1,
               .is_repeated = story.is_repeated},
              text);
}

// Files hold many drawings twice, the second time in the older language, which our trees show first. The newer one says
// more.
void BuildPictures(WordBuild& build, const Story& story, const Node& node, Layout::Paragraph& into) {
  if (node.GetName() == w::el::drawing) return BuildDrawing(build, story, node, false, into);
  const Node* alternatives = node.Parent()->Parent();
  const Node* other = alternatives ? alternatives->OtherBranch() : nullptr;
  const Node* drawing = other ? other->Child(w::el::drawing) : nullptr;
  const Layout::Element* last = into.Last();
  if (drawing) BuildDrawing(build, story, *drawing, true, into);
  if (into.Last() == last) BuildVml(build, story, node, into);
}

}  // namespace qox::OOXML
