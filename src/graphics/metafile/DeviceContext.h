// What the records of a metafile draw on: pens, brushes, fonts and coordinates as Windows has them, over a page. Places
// and lengths are logical ones, which the coordinates in force map to the page.
#pragma once

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "base/values/ByteFields.h"
#include "graphics/font/FreeTypeLibrary.h"
#include "graphics/metafile/DrawingPage.h"

namespace qox::Meta {

constexpr uint32_t kBlack = 0, kWhite = 0xFFFFFF;  // colours are 0x00BBGGRR
constexpr uint32_t kPlain = 13, kInvert = 7;       // what SetROP2 takes: the colour alone, or with XOR

struct Pen {
  bool is_seen = true;
  double width = 0;  // 0: as thin as possible
  uint32_t color = kBlack;
  uint32_t style = 0;               // dashes and caps, as CreatePen has them
  std::vector<double> dashes = {};  // of its own, for the style that says so
};
struct Brush {
  bool is_seen = true;
  uint32_t color = kWhite;
  std::shared_ptr<const Cell> cell = {};  // null: the colour alone
  // In place of its own. Without a cell, only where paper may show: programs mean a hollow shape then.
  bool has_text_color = false;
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
  bool shows_paper = true;            // between the marks of patterns
  uint32_t text_place = 0;            // as SetTextAlign has it
  bool fills_all = false;             // whatever lies inside a path, also where it is there twice
  uint32_t color_operation = kPlain;  // of pens and brushes with what is there, as SetROP2 has them
  double miter_limit = 10;
  Point brush_origin;  // in dots
  bool runs_clockwise = false;
  Point position;
  ClipChain clip, widest_clip;  // the one in force, and what a reset leaves of it
};

class DeviceContext : public DeviceState {
public:
  // `device` leads from dots to the page, a dot is this large in millimetres.
  DeviceContext(iDrawingPage& page, FT::FreeTypeLibrary& fonts, const Matrix2D& device, Point dot)
      : m_page(page), m_fonts(fonts), m_device(device), m_dot(dot) {}

  std::vector<uint32_t> palette;  // for bitmaps that don't tell their colours

  // The state, and the clip with it
  void Save();
  void Restore(int32_t level);  // below 0: so many saves back; else one of them, from 1
  void Select(const Tool& tool);

  // Between these, what is drawn only adds to a path.
  void BeginPath();
  bool BeginFigure();  // at the position. False: it only adds to a path that was begun before
  void EndPath() { m_has_path = false; }
  void DropPath();
  void PaintPath(bool fills, bool draws);

  void MoveTo(Point to);
  void LineTo(Point to);
  void CloseFigure() { m_path.Close(); }
  void DrawLines(std::span<const Point> points);
  void DrawCurves(std::span<const Point> points);  // the first one is where they begin
  void DrawPolygons(std::span<const std::vector<Point>> polygons);
  void DrawRectangle(Point corner, Point other, Point rounding = {});
  // Beside the path that is being made
  void FillRectangle(Point corner, Point size, uint32_t color) { FillRectangle(corner, size, Brush{true, color}); }
  void FillRectangle(Point corner, Point size, const Brush& with, Mix mix = Mix::copy);

  enum class Arc : uint8_t { open, chord, pie, connected };  // the last one goes on from the position
  void DrawEllipse(Point corner, Point other);
  void DrawArc(Point corner, Point other, Point towards_begin, Point towards_end, Arc kind);
  // Goes on from the position. Degrees count against the clock.
  void DrawAngleArc(Point middle, double radius, double start, double sweep);

  using Rectangle = std::array<Point, 2>;  // two corners
  void FillRegion(std::span<const Rectangle> rectangles, const Brush& with);
  void FrameRegion(std::span<const Rectangle> rectangles, Point thickness, const Brush& with);

  // How a new clip changes the one in force, as CombineRgn has it
  enum class Clip : uint8_t { inside = 1, add = 2, exclusive = 3, outside = 4, replace = 5 };
  void ResetClip() { clip = widest_clip; }
  void FixClip() { widest_clip = clip; }  // from now on, no reset makes it wider
  void ClipPath(Clip how);
  void ClipRectangles(std::span<const Rectangle> rectangles, Clip how);
  void ClipRectangle(const Rectangle& rectangle, Clip how) { ClipRectangles({&rectangle, 1}, how); }
  void MoveClip(Point by);

  // The steps say how far each letter is from the next one; without them the font does.
  void Write(Point at, std::u32string text, std::span<const double> steps);

  // A part of the picture, in pixels from its upper left corner, fills the area: the matrix leads there from the unit
  // square, whose origin is that corner.
  void DrawPicture(Picture picture, Point from, Point from_size, const Matrix2D& area, Mix mix = Mix::copy,
                   double opacity = 1);

  // What is drawn twice with XOR leaves nothing but what was drawn black in between: there, it can be seen. So the
  // next area or picture isn't drawn but kept, and black shows it from then on.
  void KeepNext() { m_kept.emplace(), m_keeps_next = true; }
  bool KeepsNext() const noexcept { return m_keeps_next; }
  void DropKept() { m_kept.reset(), m_keeps_next = false; }

private:
  struct Kept {
    uint32_t color = kBlack;
    Picture picture = {};  // null: the colour
    Matrix2D place = {};
  };
  struct ChosenFace {
    std::shared_ptr<FT::FreeTypeFace> face;  // null: there is none
    bool is_made_bold = false;
    double slant = 0;  // how far letters of size 1 lean over, as the face doesn't
  };

  Matrix2D GetMatrix() const;
  Point GetScale() const;  // dots to a logical unit; negative where an axis is turned round
  Point ToPage(Point place) const;

  PathStorage& Begin();  // where the next figure goes
  void Finish(bool fills);
  void Draw(const PathStorage& path, bool fills, bool draws);
  void Fill(const PathStorage& path, const Brush& with, Mix mix);
  void Uncover(const PathStorage& path, const Brush& with);
  std::optional<Paint> MakePaint(const Brush& with) const;
  std::optional<PathLine> MakeLine(const PathStorage& path);
  std::vector<double> GetDashes(double width) const;
  bool Mingle(uint32_t& color, Mix& mix) const;  // false when nothing is to be drawn
  bool CanDash(const PathStorage& path, double cycle);
  void AddArc(PathStorage& path, Point middle, Point radius, double from, double to, bool begins);
  PathStorage MakeRegion(std::span<const Rectangle> rectangles) const;

  void CountCrossings(size_t points);  // which areas that are combined may have; an error for too many
  void CombineClip(PathStorage path, bool path_fills_all, Clip how);
  void NarrowClip(PathStorage path, bool path_fills_all);

  ChosenFace ChooseFace(const Font& shown, const std::u32string& text);
  void AddOutlines(const ChosenFace& chosen, std::span<const Letter> letters, const Matrix2D& matrix);
  void DrawRule(Point begin, Point end, double thickness);

  iDrawingPage& m_page;
  FT::FreeTypeLibrary& m_fonts;
  const Matrix2D m_device;
  const Point m_dot;
  bool m_has_path = false;  // one is being made
  PathStorage m_path;       // that one, or the last one
  PathStorage m_figure;     // what is drawn at once
  std::optional<Kept> m_kept;
  bool m_keeps_next = false;
  double m_pixel_count = 0;  // of all pictures
  double m_crossing_count = 0;
  double m_dash_count = 0;
  std::vector<DeviceState> m_saved;
  std::map<std::string, ChosenFace> m_faces;  // of texts
};

}  // namespace qox::Meta
