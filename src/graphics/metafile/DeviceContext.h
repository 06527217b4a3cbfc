// What the records of a metafile draw on: pens, brushes, fonts and coordinates as Windows has them, on a surface of
// cairo. Places and lengths are logical ones, which the coordinates in force map to the page.
#pragma once

#include <cairo.h>

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "base/values/ByteFields.h"
#include "base/values/Matrix2D.h"

namespace qox::Meta {

constexpr uint32_t kBlack = 0, kWhite = 0xFFFFFF;  // colours are 0x00BBGGRR

struct Pen {
  bool is_seen = true;
  double width = 0;  // 0: as thin as possible
  uint32_t color = kBlack;
  uint32_t style = 0;  // dashes and caps, as CreatePen has them
};
struct Brush {
  bool is_seen = true;
  uint32_t color = kWhite;
  // Patterns of one bit have the colours of text and paper in force. They are drawn as one colour between both.
  std::optional<double> paper_share = {};
};
struct Font {
  std::string family;
  double height = 0;  // of the letters when negative, of the lines when positive
  double angle = 0;   // of the baseline, in degrees against the clock
  bool is_bold = false, is_italic = false, is_underlined = false, is_struck = false;
  uint8_t charset = 0;  // of its 8-bit text, as Windows numbers them

  // Letters of several bytes have the sum of their steps.
  std::u32string Decode(std::span<const uint8_t> text, std::vector<double>& steps) const;
};
uint32_t MixColors(uint32_t color, uint32_t other, double share);  // how much the other one counts, up to 1
std::string ToUtf8(const std::u32string& text);

using Tool = std::variant<std::monostate, Pen, Brush, Font>;

struct Coordinates {
  Matrix2D world;
  int mode = 1;  // as SetMapMode has them
  Point window, window_size{1, 1}, viewport, viewport_size{1, 1};
};

struct DeviceState {
  Coordinates coordinates;
  Pen pen;
  Brush brush;
  Font font;
  uint32_t text_color = kBlack, paper_color = kWhite;
  bool shows_paper = true;  // between the marks of patterns
  uint32_t text_place = 0;  // as SetTextAlign has it
  bool fills_all = false;   // whatever lies inside a path, also where it is there twice
  bool runs_clockwise = false;
  Point position;
  size_t clip_count = 0;  // parts of the clip in force
};

class DeviceContext : public DeviceState {
public:
  enum class Mix : uint8_t { copy, darken, lighten };  // with what is there

  // `device` leads from dots to the page, a dot is this large in millimetres.
  DeviceContext(cairo_t* page, const Matrix2D& device, Point dot) : m_page(page), m_device(device), m_dot(dot) {}

  // The state, and the clip with it
  void Save();
  void Restore(int32_t level);  // below 0: so many saves back; else one of them, from 1
  void Select(const Tool& tool);

  // Between these, what is drawn only adds to a path.
  void BeginPath();
  void EndPath() { m_has_path = false; }
  void PaintPath(bool fills, bool draws);

  void MoveTo(Point to);
  void LineTo(Point to);
  void CloseFigure() { cairo_close_path(m_page); }
  void DrawLines(std::span<const Point> points);
  void DrawCurves(std::span<const Point> points);  // the first one is where they begin
  void DrawPolygons(std::span<const std::vector<Point>> polygons);
  void DrawRectangle(Point corner, Point other, Point rounding = {});
  void FillRectangle(Point corner, Point size, uint32_t color);
  uint32_t GetBrushColor() const;

  enum class Arc : uint8_t { open, chord, pie, connected };  // the last one goes on from the position
  void DrawEllipse(Point corner, Point other);
  void DrawArc(Point corner, Point other, Point towards_begin, Point towards_end, Arc kind);

  enum class Clip : uint8_t { reset, replace, inside, outside };
  void ClipPath(Clip how);
  using Rectangle = std::array<Point, 2>;  // two corners
  void ClipRectangles(std::span<const Rectangle> rectangles, Clip how);
  void ClipRectangle(const Rectangle& rectangle, Clip how) { ClipRectangles({&rectangle, 1}, how); }

  // The steps say how far each letter is from the next one; without them the font does.
  void Write(Point at, std::u32string text, std::span<const double> steps);

  // A part of the picture, in pixels from its upper left corner, fills the rectangle.
  void DrawPicture(cairo_surface_t* picture, Point from, Point from_size, Point corner, Point size, Mix mix);

private:
  Matrix2D GetMatrix() const;
  Point GetScale() const;  // dots to a logical unit; negative where an axis is turned round
  Point ToPage(Point place) const;
  void Begin() const;
  void Finish(bool fills);
  void Stroke();
  bool CanDash(double cycle);
  void CountClips();
  void SetColor(uint32_t color) const;
  void AddArc(Point middle, Point radius, double from, double to, bool begins);

  cairo_t* const m_page;
  const Matrix2D m_device;
  const Point m_dot;
  bool m_has_path = false;  // one is being made
  size_t m_clip_work = 0;
  double m_pixel_count = 0;  // of all pictures
  double m_dash_count = 0;
  std::vector<DeviceState> m_saved;
  std::map<std::string, std::shared_ptr<cairo_font_face_t>> m_faces;  // of texts
};

}  // namespace qox::Meta
