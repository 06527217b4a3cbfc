// How the text of a field looks: /DA, its default appearance, as the graphics state of the text.
#pragma once

#include "pdf/annot/AppearanceStream.h"
#include "pdf/content/DAParser.h"
#include "pdf/field/Field.h"

namespace qox::PDF {

class TextState {
public:
  // The builder of the appearance has the state from then on.
  TextState(const Field& field, AppearanceStream& appearance);

  double GetSize() const;  // 0: as large as fits
  double GetLeading() const;
  // The field's own font when it is embedded and has all letters, else one that looks like it.
  Font FindFont(const UString& text) const;
  void Begin() const;  // of the text

private:
  AppearanceStream& m_appearance;
  Font m_font;         // may be empty
  std::string m_name;  // of the font, when there is only that
  double m_size = 0;
};

// The same state for any element; a damaged /DA counts up to its damage.
void ReadTextState(const Field& field, ElementBuilderImpl& element, DAParser& parser);

}  // namespace qox::PDF
