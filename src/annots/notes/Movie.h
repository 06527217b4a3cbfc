// Films on pages: /T (title)  /A (whether a click plays it)
#pragma once

#include "pdf/annot/Annot.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

class Movie : public Annot {
public:
  using Annot::Annot;

  UString GetTitle() const { return SDF::FindText(&Dict(), SDF::N::T); }
  void SetTitle(const UString& title) { Dict().PutText(SDF::N::T, title); }
  bool IsToBePlayed() const {
    const SDF::Obj* const plays = Dict().FindObj(SDF::N::A);
    return plays && plays->GetBool();
  }
  void SetToBePlayed(bool plays) { Dict().PutBool(SDF::N::A, plays); }
};

}  // namespace qox::PDF
