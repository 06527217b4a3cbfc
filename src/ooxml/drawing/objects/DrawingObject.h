// What an office file draws, as one tree: shapes, pictures and groups of Word, of sheets, slides and charts, and those
// that a diagram was stored as.
#pragma once

#include "ooxml/drawing/objects/FlowShapeProperties.h"
#include "ooxml/drawing/text/TextRoom.h"

namespace qox::OOXML {

struct FlowNonVisualProperties {
  uint32_t id = 0;   // files may have several objects with one
  std::string text;  // for those who can't see it
  StringRef link;    // the id of a relationship
  bool is_hidden = false;
  bool is_decorative = false;  // nobody needs to be told of it
};
FlowNonVisualProperties ReadNonVisualProperties(const XML::Node& properties);  // cNvPr or docPr

struct FlowTextLink {  // text boxes with one id share a text
  uint32_t id = 0, part = 0;
};

struct DrawingObject {
  enum class Kind : uint8_t { shape, picture, chart, table, group, canvas };  // a canvas is a group with a look

  Kind kind = Kind::shape;
  const opc::Part* part = nullptr;  // whose relationships it names
  FlowNonVisualProperties about;
  FlowShapeProperties look;
  FlowShapeStyle style;
  std::vector<DrawingObject> members;      // of a group, the lowest one first; of a chart: what is shown when it fails
  StringRef chart;                         // the id of a relationship
  const XML::Node* table = nullptr;        // a:tbl
  const XML::Node* placeholder = nullptr;  // p:ph, which names what the object takes its place and look from
  bool shows_background = false;           // of the slide, as if it were a hole in what lies below

  const XML::Node* text_body = nullptr;        // with paragraphs of DrawingML
  int32_t text_size = 1800;                    // where these don't state it, in 1/100 point; 0: that of one line
  const XML::Node* word_text = nullptr;        // or with content of Word
  std::optional<FlowTextLink> text_link;       // that may go on in other boxes, or comes from there
  const XML::Node* body_properties = nullptr;  // of either
  TextBases text_bases;
  std::vector<UnseenText> unseen_text;
  std::optional<FlowTransformation> text_place;  // unless it is the shape's own

  bool HasWordText() const { return word_text || (text_link && text_link->part > 0); }
};

// An element that is one, whatever its namespace, or what a:graphicData holds. Nothing for elements of other kinds, and
// for diagrams without a stored drawing or texts.
std::optional<DrawingObject> ReadDrawingObject(const XML::Node& element, const opc::Part& part);

// The frame of an extended chart that `shown`, a picture of it, stands for in mc:AlternateContent; null: there is none.
// Programs name what such a chart needs in a way that only they themselves know, so that trees show the picture.
const XML::Node* FindExtendedChart(const XML::Node& shown);

}  // namespace qox::OOXML
