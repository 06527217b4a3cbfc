/*
 * Reports as a bit mask which kinds of removable content a document has, and removes those asked
 * for. Both entry points use one table of side content, whose handlers find or remove depending on
 * the task, and both walk the pages for annotations and hidden text. Removal keeps an order:
 * layers, then annotations and text page by page, then the form dictionary and side content. One
 * Originals object is passed through the layer and page steps and freed at the end.
 */
#include "tools/sanitize/Sanitizer.h"

#include "forms/pages/Flatten.h"
#include "pdf/doc/PageIterator.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/write/SaveState.h"
#include "tools/content/AllObjects.h"
#include "tools/sanitize/HiddenLayers.h"
#include "tools/sanitize/HiddenText.h"
#include "tools/sanitize/SideContent.h"
#include "tools/sanitize/StandInTexts.h"

namespace qox::PDF {
namespace {

using SDF::N;

constexpr std::pair<uint32_t, bool (*)(PDFDoc&, Task)> kSideContent[] = {{e_embedded_content, HandleEmbeddedFiles},
                                                                         {e_actions, HandleActions},
                                                                         {e_bookmarks, HandleBookmarks},
                                                                         {e_search_indices, HandleSearchIndices},
                                                                         {e_metadata, HandleMetadata}};

bool IsOfForm(const Annot& annot) { return annot.Is(Annot::e_widget) || annot.Is(Annot::e_link); }

uint32_t FindAnnotations(const Page& page) {
  uint32_t found = 0;
  for (uint32_t i = 0; i < page.GetNumAnnots(); ++i) {
    const Annot annot(page.GetAnnot(i));
    if (annot.IsValid()) found |= IsOfForm(annot) ? e_form_data : e_markups;
  }
  return found;
}

void RemoveAnnotations(Page page, uint32_t content, Originals& originals) {
  const auto goes = [content](const Annot& annot) { return content & (IsOfForm(annot) ? e_form_data : e_markups); };
  // A pass of its own before anything changes, while the annotations are still there to be
  // recorded.
  for (uint32_t i = 0; i < page.GetNumAnnots(); ++i) {
    const SDF::Obj* const annot = page.GetAnnot(i);
    if (!annot->IsDict() || !goes(Annot(page.GetAnnot(i)))) continue;
    originals.AddAnnotation(*annot);
    if (!IsOfForm(Annot(page.GetAnnot(i)))) RemoveStandInTexts(*annot);
  }
  // Must precede the loop below, which deletes what is still listed: a widget removed first would
  // leave nothing of its look on the page.
  if (content & e_form_data) FlattenPage(page, e_flatten_widgets | e_flatten_links);
  for (uint32_t i = page.GetNumAnnots(); i-- > 0;) {
    if (goes(Annot(page.GetAnnot(i)))) page.AnnotRemove(i);
  }
  if (page.GetAnnots() && page.GetNumAnnots() == 0) page.GetSDFObj()->Erase(N::Annots);
}

uint8_t GetHiddenKinds(uint32_t content) {
  // Translates the public bits into HiddenKind: 768 asks for both and gives 3, 512 gives 2, and 0
  // means that no text is searched.
  return (content & e_hidden_text ? e_hidden : 0) | (content & e_occluded_text ? e_covered : 0);
}

uint32_t FindText(const Page& page, HiddenText& text) {
  uint32_t found = 0;
  for (const auto& [key, glyphs] : text.Find(page)) {
    for (const uint8_t kinds : glyphs) {
      if (kinds & e_hidden) found |= e_hidden_text;
      if (kinds & e_covered) found |= e_occluded_text;
    }
  }
  return found;
}

}  // namespace

uint32_t FindSanitizableContent(PDFDoc& doc) {
  constexpr uint32_t kText = e_hidden_text | e_occluded_text;
  MakeCatalogIndirect(doc.GetDocument());
  uint32_t found = HasHiddenLayers(doc) ? uint32_t{e_hidden_layers} : 0;
  for (const auto& [content, handle] : kSideContent) {
    if (handle(doc, Task::find)) found |= content;
  }
  if (doc.GetAcroForm()) found |= e_form_data;
  HiddenText text;
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page) {
    if (!page.Current().IsValid()) continue;
    found |= FindAnnotations(page.Current());
    // Drawing pages is costly, so the text search ends once both bits are found.
    if ((found & kText) != kText) found |= FindText(page.Current(), text);
  }
  return found;
}

void Sanitize(PDFDoc& doc, uint32_t content) {
  doc.GetDocument().Part<SDF::SaveState>().has_removed_content = true;
  MakeCatalogIndirect(doc.GetDocument());
  Originals originals(doc);
  HiddenText text;
  // Goes first, so that the text search below no longer meets content of hidden layers.
  if (content & e_hidden_layers) RemoveHiddenLayers(doc, originals);
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page) {
    if (!page.Current().IsValid()) continue;
    // Comes before the text step, so what flattening adds to the page is searched for hidden text,
    // too.
    if (content & (e_form_data | e_markups)) RemoveAnnotations(page.Current(), content, originals);
    if (const uint8_t kinds = GetHiddenKinds(content)) text.Remove(page.Current(), kinds, originals);
  }
  // Waits until all pages are flattened, as fields may take resources and default appearances from
  // this dictionary.
  if (content & e_form_data) doc.GetRoot()->Erase(N::AcroForm);
  for (const auto& [kind, handle] : kSideContent) {
    if (content & kind) handle(doc, Task::remove);
  }
  // Comes last, when no step can add to it any more.
  originals.Free();
}

}  // namespace qox::PDF
