#include "layout/elements/ElementCopy.h"

#include "base/core/Exception.h"
#include "layout/elements/Paragraph.h"
#include "layout/elements/Section.h"
#include "layout/elements/boxes/Box.h"
#include "layout/elements/boxes/FloatingBox.h"
#include "layout/elements/insets/Canvas.h"
#include "layout/elements/insets/Formula.h"
#include "layout/elements/insets/Insets.h"
#include "layout/elements/insets/Note.h"
#include "layout/elements/tables/Table.h"

namespace qox::Layout {
namespace {

template <class T>
std::unique_ptr<Element> CopyAs(const Element& element) {
  return std::make_unique<T>(static_cast<const T&>(element));
}

std::unique_ptr<Element> CopyAlone(const Element& element) {
  switch (element.GetKind()) {
    case Kind::section:
      return CopyAs<Section>(element);
    case Kind::group:
      return CopyAs<Group>(element);
    case Kind::paragraph:
      return CopyAs<Paragraph>(element);
    case Kind::table:
      return CopyAs<Table>(element);
    case Kind::table_row:
      return CopyAs<TableRow>(element);
    case Kind::table_cell:
      return CopyAs<TableCell>(element);
    case Kind::box:
      return CopyAs<Box>(element);
    case Kind::floating_box:
      return CopyAs<FloatingBox>(element);
    case Kind::note:
      return CopyAs<Note>(element);
    case Kind::canvas:
      return CopyAs<Canvas>(element);
    case Kind::figure:
      return CopyAs<Figure>(element);
    case Kind::text_run:
      return CopyAs<TextRun>(element);
    case Kind::image:
      return CopyAs<Image>(element);
    case Kind::anchor:
      return CopyAs<Anchor>(element);
    case Kind::field:
      return CopyAs<Field>(element);
    case Kind::running_text:
      return CopyAs<RunningText>(element);
    case Kind::formula:
      return CopyAs<Formula>(element);
    case Kind::rule:
      return CopyAs<Rule>(element);
    case Kind::line_break:
      return CopyAs<LineBreak>(element);
    case Kind::document:
      break;
  }
  QOX_FAIL("A document stands in no other one");
}

}  // namespace

std::unique_ptr<Element> CopyElement(const Element& element, const ElementCopied& tell) {
  std::unique_ptr<Element> copy = CopyAlone(element);
  tell(element, *copy);
  const ContentNode* node = AsNode(&element);
  for (const Element* child = node ? node->First() : nullptr; child; child = child->Next())
    AsNode(copy.get())->Insert(CopyElement(*child, tell));
  return copy;
}

}  // namespace qox::Layout
