// Shapes of RTF documents, alone or in groups. Their properties have names and values:
//
//   {\shp{\*\shpinst\shpleft0\shptop0\shpright1440\shpbottom720{\sp{\sn fillColor}{\sv 255}}{\shptxt ..}}{\shprslt ..}}
//
// What stands behind \shprslt is for programs that know no shapes.
#pragma once

#include <functional>
#include <memory>

#include "legacy/drawing/ShapeOptions.h"
#include "legacy/drawing/TextRule.h"
#include "legacy/rtf/story/RtfDocument.h"

namespace qox::Legacy {

class RtfShapes {
public:
  // Reads the text of a shape into an element, up to the end of its group.
  using ReadText = std::function<void(XML::Tree& tree, const XML::Node& into)>;

  RtfShapes(RtfDocument& document, opc::Part& part, ReadText read_text)
      : m_document(document), m_part(part), m_read_text(std::move(read_text)) {}

  // Reads the rest of the group. The tree has a w:pict.
  std::unique_ptr<XML::Tree> Read();

private:
  struct Shape {
    // In twips, or in the units of the group
    int32_t left = 0, top = 0, right = 0, bottom = 0;
    int32_t order = 0, wrap = 2, wrap_side = 0, horizontal = 2, vertical = 2;
    uint16_t type = 0;
    bool is_behind = false, is_mirrored = false, is_upside_down = false, is_hidden = false;
    TextRule rule;
    ShapeOptions options;
    std::vector<std::vector<unsigned char>> data;       // of options
    std::array<int32_t, 4> bounds{0, 0, 20000, 20000};  // units of what the group holds
    std::unique_ptr<XML::Tree> text;
    std::vector<Shape> children;
  };

  Shape ReadShape(int level);
  void ReadWord(Shape& shape, const RtfToken& token);
  void ReadProperty(Shape& shape);
  void SetProperty(Shape& shape, StringRef name, const std::string& value);
  void SetPicture(Shape& shape, uint16_t option);
  void Write(XML::Tree& tree, const XML::Node& parent, const Shape& shape, bool is_child);
  std::string GetStyle(const Shape& shape, bool is_child) const;

  RtfDocument& m_document;
  opc::Part& m_part;
  ReadText m_read_text;
  std::vector<const opc::Part*> m_pictures;  // options have their numbers from 1 on
};

}  // namespace qox::Legacy
