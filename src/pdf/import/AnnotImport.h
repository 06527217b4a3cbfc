// Gives the annotations of a copied page what had to stay behind in the source: their fields, and the places on other
// copied pages that they lead to.
#pragma once

#include <functional>

#include "pdf/import/FormImport.h"
#include "pdf/import/PageImport.h"

namespace qox::PDF {

class AnnotImport {
public:
  // `on_replaced` hears of each widget that another one now stands for.
  using OnReplaced = std::function<void(const SDF::Obj& source, SDF::Obj& widget)>;
  AnnotImport(PDFDoc& destination, FormImport& form, const PageMap& pages, OnReplaced on_replaced = {})
      : m_doc(destination), m_form(form), m_pages(pages), m_on_replaced(std::move(on_replaced)) {}
  void Fix(SDF::Obj& source, Page copied_page, uint32_t index);

private:
  SDF::ObjHolder CopyTarget(SDF::Obj* action) const;

  PDFDoc& m_doc;
  FormImport& m_form;
  const PageMap& m_pages;
  OnReplaced m_on_replaced;
};

}  // namespace qox::PDF
