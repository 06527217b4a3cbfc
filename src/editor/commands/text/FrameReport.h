// Tells callers what an edit has changed in a frame, so that they draw only that anew.
//
//   <Quad> the corners, when they moved </Quad>
//   <Redraw> the edges of what looks different </Redraw>
//   <TextBox Lines="12"><Line Num="3">
//     <UC>72 100 200 108 200 108 212 100 212</UC>        a character and its corners; "*": as before
//     <UC>[102, 105] 108 * 114 * 114 * 108 *</UC>        one that stands for several
//   </Line></TextBox>
//   <Overset>12:0</Overset>
#pragma once

#include "editor/commands/Command.h"
#include "editor/commands/text/FrameText.h"

namespace qox::PDF::Editor {

Quad GetPlaceQuad(const Story& story, const TextPlace& place);  // on the page, before the frame has moved as a whole
Matrix2D GetFrameMove(const Story& story, const Frame& frame, const PageItems& items);  // from there to where it is

class FrameReport {
public:
  FrameReport(const CommandRun& run, const Story& story, size_t frame);  // before the edit

  void Write(CommandRun& run, bool is_whole = false) const;

private:
  struct Line {
    uint64_t look;  // a number that differs when it does
    Rect box;       // on the page
  };
  std::vector<Line> ListLines() const;
  Quad GetQuad(const CommandRun& run) const;
  void AddLines(CommandRun& run, const Matrix2D& to_view, const std::vector<bool>& are_changed) const;

  const Story& m_story;
  const size_t m_frame;
  const Quad m_quad;
  const std::vector<Line> m_lines;
};

}  // namespace qox::PDF::Editor
