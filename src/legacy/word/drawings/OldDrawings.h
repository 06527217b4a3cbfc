// Drawings that float in old Word files: shapes, groups, pictures and text boxes, as VML.
//
//   tables    the drawing group's record with all pictures; then 8 bits kind and the record of a drawing:
//             that of the body, then that of the headers
//   anchor    at a position of the text: 32 bits number of the shape, its edges in twips, 20 bits 1 and 2, 3 and 4 what
//             it is placed by across and down, 5 to 8
//             how text flows around, 14 behind the text
#pragma once

#include <functional>
#include <map>

#include "io/opc/OfficePackage.h"
#include "legacy/drawing/Blip.h"
#include "legacy/drawing/OfficeRecord.h"
#include "legacy/drawing/ShapeOptions.h"
#include "legacy/word/file/OldWordFile.h"

namespace qox::Legacy {

class OldDrawings {
public:
  // Writes the text of a text box, by its number from 0 on, into an element.
  using WriteText =
      std::function<void(XML::Tree& tree, const XML::Node& into, opc::Part& part, size_t box, bool in_header)>;

  OldDrawings(const OldWordFile& file, WriteText write_text);

  // What all pages show behind their text: false when there is nothing.
  bool PutBackground(XML::Tree& tree, const XML::Node& document) const;

  // What is anchored at this position; nothing when nothing is.
  void Put(XML::Tree& tree, const XML::Node& run, opc::Part& part, uint32_t position);

private:
  struct Anchor {
    uint32_t shape;
    int left, top, right, bottom;
    uint16_t flags;
    int order = 1;
    bool is_inline = false;  // stands in the line like a letter
  };
  struct Shape {
    const OfficeRecord* container;
    int order;  // those with higher numbers lie above the others
  };
  struct Target {
    XML::Tree& tree;
    opc::Part& part;
    bool in_header;
  };

  static std::string GetStyle(const OfficeRecord& container, const ShapeOptions& options, const Anchor* anchor);
  bool IsInline(const OfficeRecord& container, uint32_t position) const;
  std::optional<Anchor> FindAnchor(uint32_t position, bool& in_header) const;
  void IndexShapes(const OfficeRecord& container);
  void WriteShape(const Target& target, const XML::Node& parent, const OfficeRecord& container, const Anchor* anchor);
  void WriteGroup(const Target& target, const XML::Node& parent, const OfficeRecord& group, const Anchor* anchor);
  void WriteTextBox(const Target& target, const XML::Node& shape, const OfficeRecord& container,
                    const ShapeOptions& options);
  std::string LinkPicture(const Target& target, uint32_t number);

  const OldWordFile& m_file;
  WriteText m_write_text;
  RecordTree m_group;  // with the pictures
  std::vector<std::unique_ptr<RecordTree>> m_drawings;
  const RecordTree* m_body = nullptr;         // its drawing
  std::map<uint32_t, Shape> m_shapes;         // by their numbers
  std::map<uint32_t, opc::Part*> m_pictures;  // by their numbers
};

}  // namespace qox::Legacy
