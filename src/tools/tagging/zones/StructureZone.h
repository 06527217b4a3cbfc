// What a page consists of, as somebody recognized it: headings, paragraphs, tables, figures, each with its place. A
// tree for each page, which becomes the logical structure of the document.
//
//   page        headings, paragraphs, lists, tables ...
//   paragraph   spans, which give way to the content that lies in them (marks)
//   link        the marks of what it covers
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/text/UString.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF::structure_zones {

enum class ZoneType : uint8_t {
  unknown,
  heading,
  paragraph,
  text_line,
  list,
  list_item,
  list_label,
  list_body,
  table,
  row,
  data_cell,
  header_cell,
  text_box,
  image,
  graphic,
  group,
  toc,
  toc_item,
  header,  // it and the footer are no part of the text
  footer,
  page_number,
  span,
  link,  // this and the next two stand for an annotation
  form,
  annotation,
  page,
  mark  // content that lies in the zone above
};

// One for what the name says in a description; unknown for others
ZoneType GetZoneType(StringRef name);

struct TableCell {
  int32_t row_span = 1, column_span = 1;
  std::string scope{};  // of a header, if it is given
};

struct StructureZone {
  explicit StructureZone(ZoneType kind) noexcept : type(kind) {}
  StructureZone& Add(std::unique_ptr<StructureZone> kid);
  StructureZone& Add(ZoneType kind) { return Add(std::make_unique<StructureZone>(kind)); }

  ZoneType type;
  StructureZone* parent = nullptr;
  std::vector<std::unique_ptr<StructureZone>> kids{};
  Rect rect{};  // without area when nobody knows

  int32_t level = 0;                  // of a heading
  UString text{};                     // of a span
  std::unique_ptr<TableCell> cell{};  // of a table
  uint32_t annot_number = 0;          // the object that the description names
  SDF::Obj* annot = nullptr;          // of a mark or span: the link that covers it

  // Of a mark
  SDF::Obj* owner = nullptr;  // the page or the form that has the content; null when it was never written
  int32_t mcid = -1;
  uint32_t place = 0;  // among the kids of its zone
};

inline bool IsArtifact(const StructureZone& zone) {
  return zone.type == ZoneType::header || zone.type == ZoneType::footer;
}
inline bool StandsForAnnotation(const StructureZone& zone) {
  return zone.type == ZoneType::link || zone.type == ZoneType::form || zone.type == ZoneType::annotation;
}
bool HasArea(const Rect& rect);  // also false for places that are no numbers

// Marks of spans become marks of the zones around them.
void DissolveSpans(StructureZone& zone);
// Takes out what has no content, but no cells of tables. True when nothing is left.
bool RemoveEmptyZones(StructureZone& zone);

}  // namespace qox::PDF::structure_zones
