// Makes annotations part of the content of their pages.
#pragma once

#include "pdf/annot/Annot.h"
#include "pdf/annot/AppearanceStream.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/field/Field.h"

namespace qox::PDF {

// Nothing happens when it isn't on the page.
void Flatten(Annot annot, Page page);
// All of its widgets there; of a widget, only itself.
void Flatten(const Field& field, Page page);

enum FlattenFlag : uint32_t { e_flatten_widgets = 1, e_flatten_markups = 2, e_flatten_links = 4, e_flatten_all = 8 };
// Without any flag, the widgets. When these go, the form goes, too. What can't be drawn stays as it is.
void FlattenAnnotations(const PDFDoc& doc, uint32_t flags);
void FlattenPage(Page page, uint32_t flags);  // only its own; the form stays

// Gives appearances to the annotations that have none; with `refresh_existing`, to all.
void RefreshAnnotAppearances(const PDFDoc& doc, const RefreshOptions& options);

// The rectangle that it fills on its page, also when it has no appearance yet.
Rect GetVisibleContentBox(Annot annot);

}  // namespace qox::PDF
