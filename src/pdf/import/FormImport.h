// The form fields of copied pages: they join the destination's form by their full names.
#pragma once

#include <map>
#include <string>

#include "pdf/doc/PDFDoc.h"
#include "pdf/field/FieldTree.h"
#include "pdf/field/WidgetOwners.h"
#include "sdf/doc/Document.h"
#include "sdf/import/ImportObjCloner.h"

namespace qox::PDF {

class FormImport {
public:
  FormImport(PDFDoc& destination, const PDFDoc& source, SDF::ImportObjClonerBase& cloner)
      : m_doc(destination),
        m_source_form(source.GetAcroForm()),
        m_owners(m_source_form),
        m_cloner(cloner),
        m_fields(destination.GetDocument().Part<acroforms::FieldTree>()) {}
  // What the fields need of the whole form: fonts and other resources. A name that means something else in the
  // destination is changed, here and in the fields that come after.
  void MergeResources();
  // The field or widget that stands for the copy of a widget.
  SDF::Obj* AddWidget(SDF::Obj& widget, const SDF::Obj& copy, Page page);
  void MergeCalculationOrder();

private:
  SDF::Obj* FindField(const UString& name);
  void CarryInherited(SDF::Obj* source, SDF::Obj* target, SDF::Key key);
  void CarryTextStyle(SDF::Obj* source, SDF::Obj& target);
  SDF::ObjHolder RenameOnState(const SDF::Obj& appearance, const SDF::Obj& field);
  std::string RenameFonts(StringRef style) const;
  SDF::Obj* Copy(SDF::Obj& object);

  PDFDoc& m_doc;
  SDF::Obj* m_source_form;
  WidgetOwners m_owners;
  SDF::ImportObjClonerBase& m_cloner;
  acroforms::FieldTree& m_fields;
  std::map<std::string, std::string> m_renamed_fonts;
  std::map<std::string, size_t> m_on_states;  // how many buttons have each
};

}  // namespace qox::PDF
