// Widgets, the places where form fields show on a page, and what screens share with them: how they look.
//
//   /MK << /BC, /BG (colours of border and background)  /CA, /RC, /AC (captions)  /I, /RI, /IX (icons)  /R (degrees)
//          /TP (where the caption is beside the icon)  /IF << /SW /S /A /FB >> (how the icon fits) >>
#pragma once

#include "pdf/annot/Annot.h"
#include "pdf/doc/Action.h"
#include "pdf/field/Field.h"

namespace qox::PDF {

struct IconFit {
  enum Condition : uint32_t { e_always, e_when_bigger, e_when_smaller, e_never };
  Condition scales = e_always;
  bool is_proportional = true;
  double left = 0.5, bottom = 0.5;  // the shares of the room beside the icon
  bool covers_border = false;
};

class Control : public Annot {
public:
  using Annot::Annot;
  explicit Control(Annot annot) noexcept : Annot(annot) {}

  int GetBorderColorCompNum() const;
  ColorPt GetBorderColor() const;
  void SetBorderColor(const ColorPt& color, int components);
  int GetBackgroundColorCompNum() const;
  ColorPt GetBackgroundColor() const;
  void SetBackgroundColor(const ColorPt& color, int components);

  UString GetCaption(State state = e_normal) const;
  void SetCaption(const UString& text, State state = e_normal);
  SDF::Obj* GetIcon(State state = e_normal) const;
  void SetIcon(SDF::Obj* icon, State state = e_normal);
  int32_t GetIconCaptionRelation() const;
  void SetIconCaptionRelation(int32_t relation);
  IconFit GetIconFit() const;
  void SetScaleCondition(IconFit::Condition condition);
  void SetScaleType(bool is_proportional);
  void SetFitFull(bool covers_border);
  void SetHIconLeftOver(double share);
  void SetVIconLeftOver(double share);

  Action GetAction() const;
  void SetAction(const Action& action);

private:
  SDF::Obj& Owner() const;  // of /MK
  SDF::Obj* FindCharacteristic(SDF::Key key) const;
  SDF::Obj& Characteristics();  // /MK, made when it is missing
  SDF::Obj& Fit();              // /IF, the same
  void SetLeftOver(size_t index, double share);
};

class Widget : public Control {
public:
  enum HighlightingMode : uint32_t { e_none, e_invert, e_outline, e_push, e_toggle };

  using Control::Control;
  Field GetField() const { return Field(&Dict()); }
  HighlightingMode GetHighlightingMode() const;
  void SetHighlightingMode(HighlightingMode mode);
};

}  // namespace qox::PDF
