// The text of recorded drawings. Its fonts come with the drawing, or are found among the installed ones: then the
// characters of the glyphs count, and not their numbers.
#pragma once

#include "convert/records/DrawingRecords.h"
#include "layout/paginate/fonts/FontChooser.h"
#include "pdf/flow/FlowToPDFStream.h"

namespace qox::PDF {

class RecordedText {
public:
  RecordedText(RunInfo& info, FlowToPDFStream& output) : m_fonts(info), m_output(output) {}

  // The name is that of SetFont, with a number at its end.
  void AddFont(StringRef name, StringRef file);
  void SetStyle(const DrawingRecord& record);
  void SetFont(const DrawingRecord& record);
  // From a line of text to where it stands; nothing when it runs from left to right.
  std::optional<Matrix2D> GetTurn() const;
  // Returns where the text stands, seen from the pen.
  Layout::Area DrawGlyphs(const DrawingRecord& record);
  void DrawText(StringRef text);

private:
  void Choose();
  void Straighten(std::vector<ShapedGlyph>& glyphs) const;
  void Draw(std::vector<ShapedGlyph> glyphs, std::shared_ptr<FT::FreeTypeFace> face);

  Layout::FontChooser m_fonts;
  FlowToPDFStream& m_output;
  std::map<std::string, std::shared_ptr<const FT::FontData>, std::less<>> m_files;

  FontSupport::FontFaceInfo m_wanted;
  Layout::ResolvedFormat m_style;
  double m_stretch = 1;
  enum class Course : uint8_t { right_to_left, upwards, left_to_right, downwards } m_course = Course::left_to_right;
  bool m_is_drawing = false;
  Layout::Unit m_ascent = 0, m_descent = 0;

  // The format and face that these settings lead to; null while nothing has asked for them
  const Layout::ResolvedFormat* m_format = nullptr;
  std::shared_ptr<FT::FreeTypeFace> m_own_face;  // of the drawing
};

}  // namespace qox::PDF
