// How high a line is: by the fonts and objects in it, and by the rule and the grid of its paragraph.
#pragma once

#include "layout/document/FlowDocument.h"
#include "layout/paginate/fonts/FontChooser.h"
#include "layout/paginate/insets/InlineObjects.h"

namespace qox::Layout {

struct LineHeight {
  Unit ascent = 0, descent = 0;
  Unit below = 0;  // kept free in front of the next line, if there is one on the page
};

class HeightMeter {
public:
  HeightMeter(const ResolvedParagraph& format, DocumentKind made_for) : m_format(format), m_made_for(made_for) {}

  void AddText(FontHeight font, const ResolvedFormat& format);
  void AddObject(const ObjectSize& size);
  LineHeight GetHeight() const;

private:
  LineHeight SnapToGrid() const;

  const ResolvedParagraph& m_format;
  const DocumentKind m_made_for;
  LineHeight m_content;
  Unit m_text = 0, m_objects = 0;  // what they need on a grid
};

}  // namespace qox::Layout
