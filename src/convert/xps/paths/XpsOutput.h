// A content stream in the making: of a page, or of a form that the page shows. Elements are written at the places that
// they have in the stream, whatever transforms they lie in, so that patterns and masks need to know no others.
#pragma once

#include "convert/xps/brushes/XpsColors.h"
#include "graphics/vector/PathStorage.h"
#include "pdf/content/ResourceNames.h"
#include "pdf/doc/Page.h"

namespace qox::XPS {

class XpsOutput {
public:
  // The area is all that can be seen of the stream. The digits behind the point must do where it is shown largest.
  XpsOutput(SDF::Document& doc, const Rect& area, int decimals, bool is_on_page);
  XpsOutput(const XpsOutput&) = delete;
  // A form that is shown in the same place
  std::unique_ptr<XpsOutput> MakeInner() const;

  SDF::Document& GetDoc() const noexcept { return m_doc; }
  const Rect& GetArea() const noexcept { return m_area; }
  bool IsOnPage() const noexcept { return m_is_on_page; }  // as its places are the page's
  int GetDecimals() const noexcept { return m_decimals; }

  // How many elements of visuals a reader draws to show it: a few visuals that show each other can have more than
  // anybody can draw, which is an error.
  double GetWeight() const noexcept { return m_weight; }
  void AddWeight(double weight);

  class Group {  // "q" to "Q": what is set and clipped in between
  public:
    explicit Group(XpsOutput& out);
    ~Group();
    Group(const Group&) = delete;

  private:
    XpsOutput& m_out;
  };

  void SetColor(bool strokes, const XpsColor& color);
  void SetPattern(bool strokes, SDF::Obj& pattern);
  void SetOpacity(double opacity);
  void SetPen(const std::string& operators);
  void SetMask(SDF::Obj& mask);  // in a group
  void Write(std::string_view operators) { m_content += operators; }
  void Draw(SDF::Obj& picture, const Matrix2D& place);  // an image or a form
  void Shade(SDF::Obj& shading);
  std::string GetFontName(const SDF::Obj& font) { return m_names.GetName(SDF::N::Font, "F", font); }

  SDF::Obj& FinishForm();  // translucent as a whole, where that is wanted
  SDF::Obj& FinishPattern(const Rect& cell, const Matrix2D& place);
  void FinishPage(PDF::Page page);

private:
  struct State {
    std::string fill, stroke, pen;
    double opacity = 1;
  };
  SDF::Obj& Finish(SDF::Obj* page = nullptr);  // which then has the resources
  void SetPaint(bool strokes, std::string operators);
  void SetState(SDF::ObjHolder settings);

  SDF::Document& m_doc;
  const Rect m_area;
  const int m_decimals;
  const bool m_is_on_page;
  SDF::ObjHolder m_resources;
  PDF::ResourceNames m_names;
  std::string m_content;
  double m_weight = 0;
  State m_state;
  std::vector<State> m_outer;  // of the open groups
};

void AppendPath(std::string& out, const PathStorage& path, const Matrix2D& matrix, int decimals);
void AppendMatrix(std::string& out, const Matrix2D& matrix, int decimals);  // six numbers, each with a blank
std::string GetRectPath(const Rect& r, int decimals);

}  // namespace qox::XPS
