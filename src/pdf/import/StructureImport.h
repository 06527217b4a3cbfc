// The logical structure of copied pages: its elements join the destination's tree, and their names never take over
// others that the destination has.
#pragma once

#include "pdf/import/StructImportCollector.h"
#include "sdf/import/ImportObjCloner.h"

namespace qox::PDF {

class StructureImport {
public:
  explicit StructureImport(const PDFDoc& source) : m_parts(source) {}
  void AddPage(Page page) { m_parts.AddPage(page); }
  void Collect(SDF::ImportExclusions& excluded);  // when all pages are known
  // Copies what was collected, after the pages. `at_front`: before the elements that are there.
  void Merge(PDFDoc& destination, SDF::ImportObjClonerBase& cloner, bool at_front);
  // The elements refer to the copy of an annotation, which something else has replaced.
  void Redirect(const SDF::ImportObjClonerBase& cloner, const SDF::Obj& source_annot, SDF::Obj& replacement) const;

private:
  Struct::StructImportCollector m_parts;
};

}  // namespace qox::PDF
