// The appearance that another program has given a field, while a new text takes the place of its text. The text lies
// between marks, and what is around it stays:
//
//   (background, border)  /Tx BMC  (text)  EMC
#pragma once

#include "forms/fields/WidgetFrame.h"
#include "pdf/content/ElementReader.h"

namespace qox::PDF {

inline constexpr char kTextTag[] = "Tx";
// In appearances that the library has made itself: these are made anew, as their colours may have changed.
inline constexpr char kOwnAppearance[] = "_lumosa_default_AP";

class OldAppearance {
public:
  // None when the widget has no appearance of another program's that fits its box. The resources are those of the form.
  static std::unique_ptr<OldAppearance> Find(const Widget& widget, const UprightBox& box, SDF::Obj* resources);

  // Writes what stands before the text, with the mark that opens it.
  void WriteUpToText(AppearanceStream& appearance);
  // What stands behind it, with the mark that ends it. Other drawings within the marks belonged to the old text.
  void WriteRest(AppearanceStream& appearance);

private:
  OldAppearance(SDF::Obj& form, SDF::Obj* resources);
  bool WriteUnlessText(Element& element, ElementWriter& writer);

  ElementReaderImpl m_reader;
  int m_open_marks = 0;
};

}  // namespace qox::PDF
