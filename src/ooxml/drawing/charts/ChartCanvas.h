// Lines, areas and lines of text on the canvas of a chart. Places are units of the layout, from its upper left corner.
#pragma once

#include <span>

#include "base/values/Point.h"
#include "layout/elements/insets/Canvas.h"
#include "ooxml/drawing/charts/ChartData.h"
#include "ooxml/drawing/objects/iDrawingHost.h"

namespace qox::OOXML {

constexpr double kChartGap = 4 * Layout::kUnitsPerPoint;  // between labels and what they belong to

class ChartCanvas {
public:
  struct Room {
    double x = 0, y = 0, width = 0, height = 0;
  };
  enum class Turn : uint8_t { none, up };  // up: the text is read from below

  ChartCanvas(const opc::Part& part, const iDrawingHost& host, Layout::Canvas& canvas);

  void DrawLine(std::span<const Point> points, const ChartLine& line);
  void DrawLine(Point from, Point to, const ChartLine& line) { DrawLine(std::array{from, to}, line); }
  void DrawCurve(std::span<const Point> points, const ChartLine& line);  // smoothly through all of them
  void FillArea(std::span<const Point> corners, uint32_t fill, const ChartLine& line = {});
  void FillRoom(const Room& room, uint32_t fill, const ChartLine& line = {});
  // Fills a slice between two angles, in radians clockwise from above. `hole` is the part of the radius that stays
  // free.
  void FillSlice(Point middle, double radius, double hole, double from, double to, uint32_t fill,
                 const ChartLine& line);
  void FillCircle(Point middle, double radius, uint32_t fill);

  // Text stands in the middle of the height. It is never cut: room that is too small only moves it. Single words
  // keep to one line.
  void Write(StringRef text, const FlowDmlRunProperties& format, const Room& room, Layout::Justification side,
             Turn turn = Turn::none);
  void Write(const ChartText& text, const Room& room, Turn turn = Turn::none);  // centred

private:
  Layout::Box& AddText(const Room& room, Turn turn);

  const opc::Part& m_part;
  const iDrawingHost& m_host;
  Layout::Canvas& m_canvas;
};

// About as wide and high as a text will be: its real size is known only when pages are made.
Point GuessSize(StringRef text, const FlowDmlRunProperties& format);
double GetLineHeight(const FlowDmlRunProperties& format);
std::string Shorten(StringRef text, const FlowDmlRunProperties& format, double width);  // "Like th…"
double GetHeight(const ChartText& text, double width);                                  // of all its lines

}  // namespace qox::OOXML
