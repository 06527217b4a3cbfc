/*
 * Collects the operators of one content stream as text and ends it as a page's contents, a form or
 * a tiling pattern. The setters for paint, opacity and pen compare with m_state, which mirrors
 * what a reader has set at this point, and write just what changes; a Group saves and restores it
 * along with q and Q. Fonts, patterns and pictures get their names from m_names, which works on
 * m_resources. Finishing comes last and once, as it gives the resources away.
 */
#include "convert/xps/paths/XpsOutput.h"

#include "convert/paint/PathMarkup.h"
#include "io/codecs/Codecs.h"
#include "sdf/doc/Document.h"

namespace qox::XPS {

using PDF::AppendNumber;
using SDF::N;

namespace {

// These factors are multiplied by coordinates: one that is off by 0.0005 moves a point at 1000 by
// half a unit.
constexpr int kMatrixDecimals = 8;
constexpr double kMostWeight = 1e6;
constexpr int kContentLevel = 4;  // of compression: numbers gain little from more

void AppendValue(std::string& out, double value, int decimals) {
  AppendNumber(out, value, decimals);
  out += ' ';
}

}  // namespace

XpsOutput::XpsOutput(SDF::Document& doc, const Rect& area, int decimals, bool is_on_page)
    : m_doc(doc), m_area(area), m_decimals(decimals), m_is_on_page(is_on_page), m_resources(new SDF::Dict) {
  m_names.Begin(doc, *m_resources, false);
}

std::unique_ptr<XpsOutput> XpsOutput::MakeInner() const {
  return std::make_unique<XpsOutput>(m_doc, m_area, m_decimals, m_is_on_page);
}

void XpsOutput::AddWeight(double weight) {
  // Tested before the sum is stored; exactly 1e6 still passes.
  QOX_REQUIRE(m_weight + weight <= kMostWeight, "Visuals show too much");
  m_weight += weight;
}

XpsOutput::Group::Group(XpsOutput& out) : m_out(out) {
  // The state is copied, not cleared: inside the group all settings still hold and needn't be
  // written again. Groups must end in the reverse order of their start, since the last entry is
  // the one restored.
  out.m_outer.push_back(out.m_state);
  out.m_content += "q\n";
}

XpsOutput::Group::~Group() {
  m_out.m_content += "Q\n";
  m_out.m_state = std::move(m_out.m_outer.back());
  m_out.m_outer.pop_back();
}

// The operators set color space and color together, so equal text means equal paint: a second
// shape in the same gray writes nothing.
void XpsOutput::SetPaint(bool strokes, std::string operators) {
  std::string& known = strokes ? m_state.stroke : m_state.fill;
  if (known == operators) return;
  m_content += operators;
  known = std::move(operators);
}

void XpsOutput::SetColor(bool strokes, const XpsColor& color) {
  std::string operators;
  if (color.space) {
    operators = '/' + m_names.GetName(N::ColorSpace, "C", *color.space) + (strokes ? " CS " : " cs ");
    for (int i = 0; i < color.count; ++i) AppendValue(operators, color.values[static_cast<size_t>(i)], 4);
    operators += strokes ? "SCN\n" : "scn\n";
  } else {
    AppendValue(operators, color.values[0], 4);
    operators += strokes ? "G\n" : "g\n";
  }
  SetPaint(strokes, std::move(operators));
}

void XpsOutput::SetPattern(bool strokes, SDF::Obj& pattern) {
  SetPaint(strokes, std::string(strokes ? "/Pattern CS /" : "/Pattern cs /") +
                        m_names.GetName(N::Pattern, "P", pattern) + (strokes ? " SCN\n" : " scn\n"));
}

void XpsOutput::SetState(SDF::ObjHolder settings) {
  m_content += '/' + m_names.GetName(N::ExtGState, "G", *settings) + " gs\n";
}

void XpsOutput::SetOpacity(double opacity) {
  // Starts as 1, a reader's own default, so opaque content needs no graphics state. Both keys are
  // set, so one value serves strokes and fills.
  if (m_state.opacity == opacity) return;
  m_state.opacity = opacity;
  SDF::ObjHolder settings(new SDF::Dict);
  settings->PutNumber(N::CA, opacity);
  settings->PutNumber("ca", opacity);
  SetState(std::move(settings));
}

// State doesn't know the mask, so no later call takes it off; the Q of the group around it does.
void XpsOutput::SetMask(SDF::Obj& mask) {
  SDF::ObjHolder settings(new SDF::Dict);
  settings->PutCopy("SMask", mask);
  SetState(std::move(settings));
}

void XpsOutput::SetPen(const std::string& operators) {
  if (m_state.pen == operators) return;
  m_content += operators;
  m_state.pen = operators;
}

void XpsOutput::Draw(SDF::Obj& picture, const Matrix2D& place) {
  // The q and Q keep the matrix from what follows. m_state needs no copy here, as nothing that it
  // tracks is set in between.
  std::string operators = "q ";
  if (!place.IsIdentity()) {
    AppendMatrix(operators, place, m_decimals);
    operators += "cm ";
  }
  m_content += operators + '/' + m_names.GetName(N::XObject, "X", picture) + " Do Q\n";
}

void XpsOutput::Shade(SDF::Obj& shading) { m_content += '/' + m_names.GetName(N::Shading, "S", shading) + " sh\n"; }

SDF::Obj& XpsOutput::Finish(SDF::Obj* page) {
  const int level = Filters::GetDefaultFlateCompressionLevel();
  SDF::Obj& stream =
      *m_doc.CreateIndirectStream(m_content.data(), m_content.size(),
                                  std::make_unique<Filters::FlateEncode>(nullptr, level < 0 ? kContentLevel : level));
  (page ? *page : stream).Put(N::Resources, std::move(m_resources));
  return stream;
}

SDF::Obj& XpsOutput::FinishForm() {
  SDF::Obj& form = Finish();
  form.PutName(N::Type, N::XObject);
  form.PutName(N::Subtype, N::Form);
  form.PutRect(N::BBox, m_area);
  // As a group, the form is composed first and then fades as one, so overlaps inside it don't show
  // through.
  SDF::Obj& group = *form.PutDict(N::Group);
  group.PutName(N::S, N::Transparency);
  group.PutName(N::CS, N::DeviceRGB);
  return form;
}

SDF::Obj& XpsOutput::FinishPattern(const Rect& cell, const Matrix2D& place) {
  SDF::Obj& pattern = Finish();
  pattern.PutName(N::Type, N::Pattern);
  // A tiling pattern with colors of its own. The steps below are the size of the cell, so that
  // cells touch: from 10 to 30 the step is 20.
  for (const char* const key : {"PatternType", "PaintType", "TilingType"}) pattern.PutNumber(key, 1);
  pattern.PutRect(N::BBox, cell);
  pattern.PutNumber(N::XStep, cell.x2 - cell.x1);
  pattern.PutNumber(N::YStep, cell.y2 - cell.y1);
  pattern.PutMatrix("Matrix", place);
  return pattern;
}

void XpsOutput::FinishPage(PDF::Page page) {
  SDF::Obj& dictionary = *page.GetSDFObj();
  dictionary.Put(N::Contents, &Finish(&dictionary));
}

void AppendMatrix(std::string& out, const Matrix2D& m, int decimals) {
  for (const double value : {m.m_a, m.m_b, m.m_c, m.m_d}) AppendValue(out, value, kMatrixDecimals);
  AppendValue(out, m.m_h, decimals);
  AppendValue(out, m.m_v, decimals);
}

void AppendPath(std::string& out, const PathStorage& path, const Matrix2D& matrix, int decimals) {
  // Each of a curve's three points is an item of its own, so the operator waits for the third. The
  // count runs on through the path, which needs curves in whole triples.
  int controls = 0;
  for (const PathStorage::Item& item : path.Items()) {
    if (!IsVertex(item.command)) {
      if (item.command == VertexCommand::close_poly) out += "h\n";
      continue;
    }
    double x = item.x, y = item.y;
    matrix.Mult(&x, &y);
    AppendValue(out, x, decimals);
    AppendValue(out, y, decimals);
    if (item.command == VertexCommand::move_to) out += "m\n";
    if (item.command == VertexCommand::line_to) out += "l\n";
    if (item.command == VertexCommand::cubic_to && ++controls % 3 == 0) out += "c\n";
  }
}

// The second corner becomes a size: 10,20 to 30,60 gives 10 20 20 40.
std::string GetRectPath(const Rect& r, int decimals) {
  std::string path;
  for (const double value : {r.x1, r.y1, r.x2 - r.x1, r.y2 - r.y1}) AppendValue(path, value, decimals);
  return path + "re\n";
}

}  // namespace qox::XPS
