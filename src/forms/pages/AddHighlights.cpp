/*
 * Loads highlights, asks them for the quads on each page and puts a highlight annotation with a
 * finished appearance on the page for each one.
 */
#include "forms/pages/AddHighlights.h"

#include "annots/marks/TextMarkup.h"
#include "pdf/annot/AnnotKinds.h"
#include "sdf/doc/Document.h"
#include "text/search/Highlights.h"

namespace qox::PDF {

void AddHighlights(const PDFDoc& doc, const UString& file_or_text) {
  Text::Highlights highlights;
  highlights.Load(file_or_text);
  for (const auto& [number, quads] : highlights.CollectQuads(doc)) {
    Page page = doc.GetPage(number);
    for (const Quad& quad : quads) {
      TextMarkup mark = TextMarkup::CreateHighlight(doc.GetDocument(), BoxOf(quad));
      mark.SetColor(ColorPt(0, 1, 1));
      RefreshAppearance(mark, {});
      // The present count as the place puts it behind all others.
      page.AnnotInsert(page.GetNumAnnots(), mark.GetSDFObj());
    }
  }
}

}  // namespace qox::PDF
