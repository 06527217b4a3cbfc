// The windows that show the texts of other annotations: /Parent (that one)  /Open
#pragma once

#include "pdf/annot/Annot.h"

namespace qox::PDF {

class Popup : public Annot {
public:
  using Annot::Annot;
  static Popup Create(SDF::Document& doc, const Rect& rect);  // doesn't print

  Annot GetParent() const { return Annot(Dict().FindObj(SDF::N::Parent)); }
  void SetParent(Annot parent);  // which gets no link to it: see Markup::SetPopup
  bool IsOpen() const;
  void SetOpen(bool open) { Dict().PutBool(SDF::N::Open, open); }
};

}  // namespace qox::PDF
