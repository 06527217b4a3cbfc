// Makes widgets of FDF documents places of the fields that they name. A field that the document lacks is made.
#pragma once

#include <map>
#include <string>

#include "pdf/doc/PDFDoc.h"
#include "pdf/field/FieldTree.h"

namespace qox::PDF {

class WidgetJoiner {
public:
  explicit WidgetJoiner(PDFDoc& doc) : m_doc(doc), m_fields(doc.GetImpl()) {}

  // False for one that names no field or type. An error when its field can't be in the document beside those that are
  // there, or were asked for.
  bool CanJoin(const SDF::Obj& widget);
  // The widget of the document that is made from this copy.
  SDF::Obj& Join(const SDF::Obj& copy);

private:
  void AddFont(const SDF::Obj& widget);

  PDFDoc& m_doc;
  acroforms::FieldTree m_fields;
  std::map<std::u16string, Field::Type> m_planned;  // fields that are to be made; of what has fields below it, none
};

// The look that a widget has when it is on: it is called as in the document that it comes from.
void RestoreOnState(const SDF::Obj& copy, SDF::Obj& widget);

}  // namespace qox::PDF
