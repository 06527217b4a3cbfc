// What a drawing asks the document that it stands in.
#pragma once

#include "layout/document/FlowDocument.h"
#include "layout/elements/boxes/Box.h"
#include "layout/elements/insets/Canvas.h"
#include "ooxml/drawing/objects/DrawingObject.h"
#include "ooxml/formula/SheetFormula.h"

namespace qox::OOXML {

struct WordTextLook {
  std::optional<uint32_t> color;  // of text that has none of its own
  uint32_t paper = 0;             // below it
};

class iDrawingHost {
public:
  virtual ~iDrawingHost() = default;

  virtual ColorContext GetColors() const = 0;
  virtual Layout::FlowDocument& GetDocument() const = 0;  // that is being built
  // Fills the canvas, unless the chart is damaged or shows itself.
  virtual void DrawChart(const DrawingObject& chart, Layout::Canvas& into) const = 0;
  // Adds m:oMath with the size and the colour of this text.
  virtual void AddFormula(const XML::Node& formula, const Layout::ResolvedFormat& text,
                          Layout::Paragraph& into) const = 0;

  // Only some documents have these.

  // Builds the blocks of a text box, or leaves it to the text of another one that it goes on with.
  virtual void BuildWordText(const DrawingObject& /*object*/, const WordTextLook& /*look*/,
                             Layout::Box& /*into*/) const {}
  virtual void DrawTable(const DrawingObject& /*table*/, Layout::Canvas& /*into*/) const {}
  // What a field shows now, by its type, such as "slidenum"; empty: what it showed last
  virtual std::string GetFieldText(StringRef /*type*/) const { return {}; }
  // Where a relationship leads, perhaps to another slide; empty: nowhere
  virtual std::string GetLink(const opc::Part& part, StringRef id) const { return part.Link(id).ToStdString(); }
  // The cells that a chart shows, for one that hasn't stored their values
  virtual std::vector<Calc::Scalar> GetValues(StringRef /*reference*/) const { return {}; }
  // Slides show through charts that state no background, and these have no frame.
  virtual bool ShowsThroughCharts() const { return false; }
};

}  // namespace qox::OOXML
