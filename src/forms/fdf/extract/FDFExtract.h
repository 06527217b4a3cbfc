// Takes form data and comments out of a document, into one of their own.
//
// Annotations are copied with all that they refer to, but without their pages and fields. What they need of these comes
// along as entries of their own:
//
//   /Page (its number, from 0)  /NM (a name)
//   /Aprefs (where its appearance stands in the document, when somebody else has made that)
//   of a widget: /T (the full name of the field)  /FT /Ff /V /DA  /N (the appearance that is on)  /BC /BG /ButtonLabel
//   /R
//
// With widgets, a description of the form comes along, for documents without it: see FormDescriber.h.
#pragma once

#include "forms/fdf/doc/FDFDoc.h"
#include "pdf/annot/Annot.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/doc/PageSet.h"

namespace qox::PDF {

enum class FDFContent : uint32_t {
  fields,
  comments,  // and links
  all,       // widgets, too
  links,
  page_matrices,  // from each page to its picture at 96 dpi
  only_comments
};

// The fields come with the first page.
FDF::FDFDoc ExtractFDF(const PDFDoc& doc, const PageSet& pages, FDFContent content);
FDF::FDFDoc ExtractFDF(const PDFDoc& doc, const std::vector<Annot>& annots);
// As commands: /Add and /Modify have annotations, /Delete the names of those that are gone.
FDF::FDFDoc ExtractFDF(const PDFDoc& doc, const std::vector<Annot>& added, const std::vector<Annot>& modified,
                       const std::vector<Annot>& deleted);

}  // namespace qox::PDF
