// Makes widgets of FDF documents places of the fields that they name. A field that the document lacks is made.
#pragma once

#include <map>
#include <set>
#include <string>

#include "pdf/doc/PDFDoc.h"
#include "pdf/field/FieldTree.h"

namespace qox::PDF {

class WidgetJoiner {
public:
  explicit WidgetJoiner(PDFDoc& doc) : m_doc(doc), m_fields(doc.GetDocument()) {}

  // False for one that names no field or type. An error when the document has another kind of field of this name.
  bool CanJoin(const SDF::Obj& widget);
  // The widget of the document that is made from this copy.
  SDF::Obj& Join(const SDF::Obj& copy);

private:
  SDF::Obj& MakeApart(const UString& name, const SDF::Obj& type);
  void AddFont(const SDF::Obj& widget);

  PDFDoc& m_doc;
  acroforms::FieldTree m_fields;
  std::map<std::u16string, Field::Type> m_planned;  // fields that are to be made; of what has fields below it, none
  std::set<std::pair<std::u16string, Field::Type>> m_apart;
};

// The appearance that a widget has when it is on: it is called as in the document that it comes from.
void RestoreOnState(const SDF::Obj& copy, SDF::Obj& widget);

}  // namespace qox::PDF
