// Describes the fields of a form and where they show, so that a document without them can get them. FDF documents have
// it as /PDFInfo:
//
//   /Version 1  /ImportVersion 4  /CalculationOrder [(a) (b.c)]  /Data [a field, its widgets, ...]
//   /GlobalActions << /Init (scripts) /Open (actions) >>  /Pages [<< /Number 1 /Actions (triggers) /VP (viewports) >>]
//
//   field    /Type /Field   /Name (a.b)  /FieldType /Tx  /Flags [/Required]  /TU (tool tip)  /DefaultValue  /MaxLength
//            /Options [<< /Value (x) /DisplayValue (X) >>]  /TopIndex /SelectedIndices  /Font  /Actions
//   widget   /Type /Widget  /Field (a.b)  /Index (which of the field's)  /Page (from 1)  /Rect << /x1 /y1 /x2 /y2 >>
//            /Rotation /Border << /Style /Width /Color >>  /BackgroundColor  /Captions << /Normal /Rollover /Down >>
//            /Flags /Quadding /Appearances << /On << >> >> /Appearance (the state)  /NM /Author /ModifiedDate
//            /Extra << /Font >>  /Lock /Actions /QoxCustomData
//   font     /Name /Type /Size /TextRendering /HorizontalScaling  /FillColor /StrokeColor [r g b]
//
// Actions and triggers are those of ActionEntries.h. The rectangle of a widget that is turned by a quarter is the one
// that it had before, with the same upper left corner.
#pragma once

#include <set>
#include <string>
#include <unordered_map>

#include "pdf/annot/Widget.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::FDF {

class FormDescriber {
public:
  // The dictionary gets it. Readers tell by the version what to expect: 4 for whole pages, 3 for chosen widgets.
  explicit FormDescriber(SDF::Obj& fdf, int version = 4);

  void AddField(const PDF::Field& field);  // once for each name
  void AddWidget(const PDF::Widget& widget, const PDF::Field& field, uint32_t page, const std::string& name,
                 bool has_custom_appearance);
  void AddPage(const PDF::Page& page, uint32_t number);
  void AddDocument(const PDF::PDFDoc& doc, bool with_actions);

private:
  SDF::Obj &m_info, &m_data;
  std::set<std::u16string> m_names;                       // of the fields
  std::unordered_map<const SDF::Obj*, size_t> m_indexes;  // of their widgets
};

// Leads to the annotation whose appearance this is, as the other document may still have it.
//
//   /Aprefs [<< /ObjNum /GenNum (of the annotation)  /X /Y (its upper left corner)
//               /AnnotState /Down  /AppearanceState /On  /BlendMode /multiply >>]
void DescribeAppearances(const PDF::Annot& annot, SDF::Obj& entry);

}  // namespace qox::FDF
