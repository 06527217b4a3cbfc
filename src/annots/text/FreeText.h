// Text boxes on pages, perhaps with a line that points at something.
//
//   /DA (colours and font, as operators)  /DS (the same as a CSS style, which goes first)  /Q (alignment)  /RC (rich
//   text) /CL [start, knee, end] (the line)  /LE (its ending, at the start)  /IT /FreeTextCallout /LineColor,
//   /TextColor (what other programs write, too)
#pragma once

#include <optional>

#include "annots/text/DefaultAppearance.h"
#include "pdf/annot/AppearanceStream.h"
#include "pdf/annot/Markup.h"

namespace qox::PDF {

class FreeText : public Markup {
public:
  enum IntentName : uint32_t { e_plain, e_callout, e_type_writer, e_unknown_intent };
  struct Callout {
    Point start, knee, end;  // the end is at the text
  };
  struct Color {
    ColorPt components;
    int count = 0;
  };

  using Markup::Markup;
  static FreeText Create(SDF::Document& doc, const Rect& rect);

  UString GetDefaultAppearance() const;
  void SetDefaultAppearance(StringRef operators);
  std::string GetDefaultStyle() const;
  int32_t GetQuaddingFormat() const;
  void SetQuaddingFormat(int32_t alignment);

  std::optional<Callout> GetCalloutLinePoints() const;
  void SetCalloutLinePoints(const std::vector<Point>& points);  // two or three
  IntentName GetIntentName() const;
  void SetIntentName(IntentName intent);
  LineEnding GetEndingStyle() const;
  void SetEndingStyle(StringRef name);

  Color GetLineColor() const;
  void SetLineColor(const ColorPt& color, int components);
  Color GetTextColor() const;
  void SetTextColor(const ColorPt& color, int components);
  std::string GetFontName() const;
  void SetFontName(StringRef name);
  double GetFontSize() const;
  void SetFontSize(double size);
  double GetShownFontSize() const;  // of the first text in the appearance; 0 when that has none

private:
  std::string GetOperators() const;
  TextAppearance ReadAppearance() const;
  void SetStyleEntry(StringRef name, StringRef value);
};

void RefreshFreeText(Annot annot, const RefreshOptions& options);
void ResizeFreeText(Annot annot, const Rect& rect);

}  // namespace qox::PDF
