// What the kinds of widgets share.
#pragma once

#include "api/annots/Annots.h"
#include "api/frame/PolyVector.h"
#include "forms/widgets/NewWidget.h"
#include "lumosa/QOX_Field.h"

namespace qox::api {

// Builds the field from mp_leaf_node alone; no other member of the C struct is looked at.
inline PDF::Field FieldOf(const QOX_Field* field) {
  return PDF::Field(ObjectOf(Unwrap<const QOX_Field>(field).mp_leaf_node));
}

// Makes a widget for a field given by name, while the overload below takes a field that exists
// already.
inline QOX_Exception CreateWidget(QOX_SDFDoc doc, const QOX_Rect* position, QOX_UString field_name,
                                  const PDF::WidgetKind& kind, QOX_WidgetAnnot* result) {
  return Guard(
      [&] { *result = Lend(PDF::CreateWidget(Unwrap<SDF::Document>(doc), Value(position), Text(field_name), kind)); });
}
inline QOX_Exception CreateWidget(QOX_SDFDoc doc, const QOX_Rect* position, const QOX_Field* field,
                                  const PDF::WidgetKind& kind, QOX_WidgetAnnot* result) {
  return Guard(
      [&] { *result = Lend(PDF::CreateWidget(Unwrap<SDF::Document>(doc), Value(position), FieldOf(field), kind)); });
}

inline std::vector<UString> ReadTexts(const QOX_UString* texts, uint32_t count) {
  std::vector<UString> read;
  // Order and duplicates are kept.
  for (const QOX_UString text : Values(texts, count)) read.push_back(Text(text));
  return read;
}
// Each text gets a string handle of its own, and the vector then takes them all over: two texts
// make two string handles inside one vector handle.
inline QOX_Vector NewVector(const std::vector<UString>& texts) {
  std::vector<QOX_UString> handles;
  for (const UString& text : texts) handles.push_back(NewHandle(text));
  return NewHandle(std::make_unique<PolyVectorUString>(std::move(handles)));
}

}  // namespace qox::api
