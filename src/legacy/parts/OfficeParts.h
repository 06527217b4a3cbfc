// The parts of the packages that old office files become.
//
//   opc::Package package;
//   opc::Part& text = AddPart(package, PartKind::document);
//   AddPart(text, PartKind::styles).SetTree(MakeStyles());
//
// A part's tree may also be made when somebody asks for it (`opc::Part::SetMaker`), so that a thousand slides need the
// memory of one.
#pragma once

#include "io/opc/OfficePackage.h"

namespace qox::Legacy {

enum class PartKind : uint8_t {
  document,
  glossary,
  styles,
  settings,
  font_table,
  numbering,
  footnotes,
  endnotes,
  comments,
  header,
  footer,
  presentation,
  slide_master,
  slide_layout,
  slide,
  notes_slide,
  notes_master,
  handout_master,
  workbook,
  worksheet,
  chart_sheet,
  shared_strings,
  sheet_styles,
  external_link,
  table,
  theme,
  theme_override,
  chart,
  drawing,
  vml_drawing,
  core_properties,
  extended_properties,
  custom_properties,
  picture,
};

// With the relationship, whose id is `id`. Parts that a package may have several of are numbered from 1 on.
opc::Part& AddPart(opc::Part& from, PartKind kind, std::string* id = nullptr);
opc::Part& AddPart(opc::Package& package, PartKind kind);  // of properties

// The relationship to a part that is there already; its id. An empty one is chosen here.
std::string LinkPart(opc::Part& from, const opc::Part& to, PartKind kind, StringRef id = {});

// A picture file, whose ending is "png" or the like. Each is one part, however many others link to it.
opc::Part& AddPicture(opc::Package& package, ByteSpan file, StringRef ending);

}  // namespace qox::Legacy
