// Areas whose content is to be removed, and what comes in its place.
//
//   /QuadPoints (the areas)  /OC or /C (colour of their outlines)  /AFC or /IC (colour that covers them afterwards)
//   /RO (a form that covers them)  /OverlayText /DA /Q /Repeat (a text on it, its appearance, alignment, and whether it
//   fills the area)
#pragma once

#include "annots/marks/QuadPoints.h"
#include "pdf/annot/AppearanceStream.h"
#include "pdf/annot/Markup.h"

namespace qox::PDF {

class Redaction : public Markup {
public:
  using Markup::Markup;

  uint32_t GetQuadPointCount() const { return CountQuads(*this); }
  Quad GetQuadPoint(uint32_t index) const { return ReadQuad(*this, index, GetRect()); }
  void SetQuadPoint(uint32_t index, const Quad& quad) { WriteQuad(*this, index, quad); }

  SDF::Obj* GetAppFormXO() const;
  void SetAppFormXO(SDF::Obj* form);
  UString GetOverlayText() const;
  void SetOverlayText(const UString& text);
  bool GetUseRepeat() const;
  void SetUseRepeat(bool repeat);
  UString GetOverlayTextAppearance() const;  // /DA
  void SetOverlayTextAppearance(const UString& operators);
  void SetOverlayTextFont(const UString& name);
  void SetOverlayTextFontSize(double size);
  int32_t GetQuadForm() const;  // 0 left, 1 centred, 2 right
  void SetQuadForm(int32_t alignment);

private:
  void EnsureOverlayDefaults();
};

void RefreshRedaction(Annot annot, const RefreshOptions& options);
void ResizeRedaction(Annot annot, const Rect& rect);

}  // namespace qox::PDF
