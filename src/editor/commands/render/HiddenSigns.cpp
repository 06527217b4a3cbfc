/*
 * Draws signs for blanks, tabs and paragraph ends over a page. DrawHiddenSigns walks the lines of
 * each paragraph and hands SignWriter a place on the line and a table of strokes. SignWriter
 * scales and turns these to suit the text and writes one stroked path for each sign. Its
 * constructor begins the writing, so End has to follow the last sign.
 */
#include "editor/commands/render/HiddenSigns.h"

#include <array>

#include "graphics/vector/PathCodes.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ElementWriter.h"

namespace qox::PDF::Editor {
namespace {

// Lines of one sign, in its own units: sizes of the text from where it stands on the baseline
using Stroke = std::array<double, 4>;
constexpr Stroke kDot[] = {{-0.05, 0.25, 0.05, 0.25}};
constexpr Stroke kArrow[] = {{-0.3, 0.25, 0.3, 0.25}, {0.15, 0.4, 0.3, 0.25}, {0.15, 0.1, 0.3, 0.25}};
constexpr Stroke kParagraph[] = {{0.35, -0.1, 0.35, 0.7}, {0.5, -0.1, 0.5, 0.7},   {0.55, 0.7, 0.25, 0.7},
                                 {0.25, 0.7, 0.15, 0.6},  {0.15, 0.6, 0.15, 0.45}, {0.15, 0.45, 0.25, 0.35},
                                 {0.25, 0.35, 0.35, 0.35}};

class SignWriter {
public:
  explicit SignWriter(const Page& page) {
    m_out.Begin(page, ContentPlacement::overlay, false);
    GState& state = m_builder.Path().GetGState();
    state.SetStrokeColorSpace(ColorSpace::CreateDeviceRGB());
    state.SetStrokeColor(ColorPt(0.2, 0.5, 0.9));
  }
  void End() { m_out.End(); }

  void Add(const TextLine& line, double x, std::span<const Stroke> sign) {
    const double size = line.size * line.scale;
    // The direction of the line turned left by a right angle: along 1, 0 gives up 0, 1. Signs thus
    // follow text that is rotated.
    const Point up{-line.along.y, line.along.x}, place = line.ToPage(x);
    std::vector<double> points;
    std::vector<uint8_t> codes;
    for (const Stroke& stroke : sign)
      for (const size_t end : {0, 2}) {
        const Point point = place + line.along * (stroke[end] * size) + up * (stroke[end + 1] * size);
        points.insert(points.end(), {point.x, point.y});
        codes.push_back(end == 0 ? e_moveto : e_lineto);
      }
    constexpr double kThick = 0.07, kThin = 0.04;
    // A sign of one stroke counts as a dot and is drawn thicker: at size 10 it is 0.7 wide, the
    // others 0.4.
    m_builder.Path().GetGState().SetLineWidth((sign.size() == 1 ? kThick : kThin) * size);
    Element& path = m_builder.CreatePath(points, codes);
    path.SetPathStroke(true);
    m_out.WriteElement(path);
  }

private:
  ElementBuilder m_builder;
  ElementWriter m_out;
};

}  // namespace

void DrawHiddenSigns(const Page& page, const Story& story) {
  SignWriter out(page);
  for (const Paragraph& paragraph : story.paragraphs)
    for (uint32_t i = paragraph.begin; i < paragraph.end; ++i) {
      const TextLine& line = story.lines[i];
      for (const Letter& letter : line.letters)
        if (letter.IsBlank())
          out.Add(line, letter.x + letter.advance * line.scale / 2,
                  letter.IsTab() ? std::span<const Stroke>(kArrow) : kDot);
      // Only the last line of a paragraph gets the mark. Its strokes lie 0.15 to 0.55 sizes right
      // of where it is put, so for text that runs from the right it starts a full size left of the
      // line, where such text ends.
      if (i + 1 == paragraph.end) out.Add(line, line.runs_from_right ? line.begin - line.size : line.end, kParagraph);
    }
  out.End();
}

}  // namespace qox::PDF::Editor
