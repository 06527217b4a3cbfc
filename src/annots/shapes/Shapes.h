// Squares, circles and carets. Their content lies inside of /Rect, at the distances that /RD has.
#pragma once

#include "pdf/annot/AppearanceStream.h"
#include "pdf/annot/Markup.h"

namespace qox::PDF {

class Caret : public Markup {
public:
  using Markup::Markup;
  const char* GetSymbol() const;  // "P" for a new paragraph, or "None"
  void SetSymbol(StringRef symbol);
};

Markup CreateShape(SDF::Document& doc, Annot::Type type, const Rect& rect);  // with a red border

void RefreshSquare(Annot annot, const RefreshOptions& options);
void RefreshCircle(Annot annot, const RefreshOptions& options);
void RefreshCaret(Annot annot, const RefreshOptions& options);

}  // namespace qox::PDF
