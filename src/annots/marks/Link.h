// Links: areas that lead somewhere when they are clicked.
//
//   /A (an action) or /Dest (a place in the document)  /H (what a click looks like: /N, /I, /O or /P)
//   /QuadPoints (the areas, when they aren't the whole rectangle; their corners stay as they are given)
#pragma once

#include "annots/marks/QuadPoints.h"
#include "pdf/annot/AppearanceStream.h"
#include "pdf/doc/Action.h"

namespace qox::PDF {

class Link : public Annot {
public:
  enum HighlightingMode : uint32_t { e_none, e_invert, e_outline, e_push };

  using Annot::Annot;

  void RemoveAction();
  Action GetAction() const;  // also a bare destination
  void SetAction(Action action);
  HighlightingMode GetHighlightingMode() const;
  void SetHighlightingMode(HighlightingMode mode);

  uint32_t GetQuadPointCount() const { return CountQuads(*this); }
  Quad GetQuadPoint(uint32_t index) const { return ReadQuad(*this, index, GetInside()); }
  void SetQuadPoint(uint32_t index, const Quad& quad) { WriteQuad(*this, index, quad); }
  std::vector<Quad> GetQuadPoints() const { return ReadQuads(*this, GetInside()); }

private:
  Rect GetInside() const;  // between the middles of the borders
};

void RefreshLink(Annot annot, const RefreshOptions& options);
void ResizeLink(Annot annot, const Rect& rect);

// What people type as an address, with its scheme: "www.example.org" is "https://www.example.org".
UString GetNormalizedUrl(const UString& url);

}  // namespace qox::PDF
