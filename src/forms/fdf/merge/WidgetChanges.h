// Widgets that an FDF document describes otherwise than the document has them: their place, border, captions, actions,
// and what their fields say besides the value.
#pragma once

#include <unordered_map>

#include "forms/fdf/merge/AnnotChanges.h"
#include "pdf/field/Field.h"

namespace qox::PDF {

// The widgets of fields in their order, for data that tell nothing else of them than the field
class WidgetsInOrder {
public:
  explicit WidgetsInOrder(const PDFDoc& doc) : m_doc(doc) {}
  SDF::Obj* Next(const UString& field);  // null when the field has no more

private:
  struct Place {
    std::vector<SDF::Obj*> widgets;
    size_t next = 0;
  };
  const PDFDoc& m_doc;
  std::map<std::u16string, Place> m_places;
};

// The entries that describe fields, by their full names: see FormDescriber.h.
using FieldsByName = std::unordered_map<std::u16string, const SDF::Obj*>;
FieldsByName FindDescribedFields(const FDF::FDFDoc& fdf);

// Signed fields stay as they are.
void ChangeWidgets(const PDFDoc& doc, const FDF::FDFDoc& fdf, const KnownAnnots& known);

bool IsSigned(const Field& field);

}  // namespace qox::PDF
