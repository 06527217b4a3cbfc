// The options of a list, one a line, from the first that is chosen. Chosen ones have a bar behind them.
#pragma once

#include "forms/fields/WidgetFrame.h"
#include "pdf/field/ChoiceOptions.h"

namespace qox::PDF {

class ListBoxAppearance {
public:
  ListBoxAppearance(const Widget& widget, const UprightBox& box);

  UString GetText() const;  // of all options, for who looks for a font
  // A size of 0 stands for 12 points, or less when the widest option needs it.
  void SetFont(const Font& font, double size);
  void DrawBars(AppearanceStream& appearance) const;
  void WriteOptions(AppearanceStream& appearance) const;  // inside of text that has begun

private:
  struct Line {
    UString text;
    bool is_chosen;
  };
  std::vector<Line> GetLines() const;
  double GetBaseline(size_t line) const;

  const UprightBox& m_box;
  const ChoiceOptions m_options;
  const double m_border;
  std::vector<size_t> m_chosen;  // ascending
  Font m_font;
  double m_size = 12;
};

}  // namespace qox::PDF
