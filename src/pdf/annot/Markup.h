// Annotations that mark up a page: all that people write, draw and stamp on it.
//
//   /T (author)  /Subj  /CreationDate  /Popup (the window with its text)  /IC (interior colour; redactions: /AFC)
//   /BE << /S /C or /S  /I (size) >> (a border of clouds)  /RD (what /Rect has around the content)
#pragma once

#include "pdf/annot/Annot.h"

namespace qox::PDF {

// In the order of kLineEndingStyles.
enum class LineEnding : uint32_t {
  square,
  circle,
  diamond,
  open_arrow,
  closed_arrow,
  butt,
  reversed_open_arrow,
  reversed_closed_arrow,
  slash,
  none,
  unknown
};

class Markup : public Annot {
public:
  enum BorderEffect : uint32_t { e_no_effect, e_cloudy };

  using Annot::Annot;
  explicit Markup(Annot annot) noexcept : Annot(annot) {}

  UString GetTitle() const;
  void SetTitle(const UString& title);
  UString GetSubject() const;
  void SetSubject(const UString& subject);
  Date GetCreationDates() const;
  void SetCreationDates(Date date);
  Annot GetPopup() const;
  void SetPopup(Annot popup);

  double GetOpacity() const { return GetStrokeOpacity(); }
  void SetOpacity(double opacity);  // of lines and areas
  BorderEffect GetBorderEffect() const;
  void SetBorderEffect(BorderEffect effect);
  double GetBorderEffectIntensity() const;
  void SetBorderEffectIntensity(double intensity);
  bool HasBorderEffectIntensity() const;
  int GetInteriorColorCompNum() const;
  ColorPt GetInteriorColor() const;
  void SetInteriorColor(const ColorPt& color, int components);

  SDF::RectArray GetPadding() const;  // left, bottom, right and top, as x1 to y2
  void SetPadding(const Rect& padding);
  Rect GetContentRect() const;
  void SetContentRect(const Rect& rect);  // /Rect grows around it

private:
  SDF::Obj* FindInteriorColor() const;
};

// The new /Rect of shapes and text boxes, which takes their content along; of other kinds, just the new /Rect.
void ResizeMarkup(Annot annot, const Rect& rect);
// The rectangle grows, and the content stays where it is.
void IncludeInRect(Markup markup, const Rect& rect);

}  // namespace qox::PDF
