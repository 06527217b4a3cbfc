/*
 * Writes the objects of a page as XML by appending to one string, without building nodes. Add
 * tells an item with its corners and, for a path, its outline; AddFrame tells a frame of text as
 * one group with its angle and its number of lines. Points go through the view matrix just before
 * they are written. Take moves the string out, so it belongs after the last object.
 */
#include "editor/commands/objects/ObjectReport.h"

#include <charconv>
#include <cmath>

#include "base/core/StringConcat.h"
#include "editor/commands/Answers.h"
#include "editor/page/edit/Selection.h"
#include "graphics/vector/PathCodes.h"

namespace qox::PDF::Editor {
namespace {

constexpr char kIndent[] = "\n\t\t\t\t";  // of an object; the answer is laid out around it

// The order of the tests matters: shadings and clipping paths are named before the kind of group
// is looked at. Null means that the object gets no Subtype.
const char* GetSubtypeName(const PageItem& item) {
  if (item.kind == ItemKind::shading) return "ShadeF";
  if (item.paint == PaintCode::clip) return "Clip";
  if (item.paint == PaintCode::even_odd_clip) return "EoClip";
  switch (item.group) {
    case GroupKind::none:
      return nullptr;
    case GroupKind::picture:
      return "Select";
    case GroupKind::clip:
      return "Clip";
    case GroupKind::form:
      return "Form";
  }
  return nullptr;
}

bool IsNear(const Rect& a, const Rect& b) {
  constexpr double kTolerance = 0.0005;
  return std::abs(a.x1 - b.x1) < kTolerance && std::abs(a.y1 - b.y1) < kTolerance &&
         std::abs(a.x2 - b.x2) < kTolerance && std::abs(a.y2 - b.y2) < kTolerance;
}

// The value goes in as it is, without escapes, so it must not hold quotes, ampersands or angle
// brackets.
void AddAttribute(std::string& text, const char* name, std::string_view value) {
  ((((text += ' ') += name) += "=\"") += value) += '"';
}

}  // namespace

const char* GetTypeName(const PageItem& item) {
  switch (item.kind) {
    case ItemKind::text:
      return "Text";
    case ItemKind::path:
    case ItemKind::shading:
      return "Path";
    case ItemKind::image:
      return "Image";
    case ItemKind::inline_image:
      return "InlineImage";
    case ItemKind::group:
      return "Group";
  }
  return "";
}

std::string GetOversetText(const Story& story, const Frame& frame) {
  const uint32_t count = story.paragraphs[frame.end - 1].end - story.paragraphs[frame.begin].begin;
  // An overset frame counts one line as without room: with 12 lines it gives "11:1".
  const uint32_t overset = frame.is_overset ? 1 : 0;
  return StringPrintf("%u:%u", count - overset, overset);
}

void ObjectReport::Add(const PageItem& item) {
  (m_text += kIndent) += "<Object";
  AddAttribute(m_text, "Type", GetTypeName(item));
  if (const char* subtype = GetSubtypeName(item)) AddAttribute(m_text, "Subtype", subtype);
  AddAttribute(m_text, "OID", EncodeItemId(m_page - 1, item.id));
  if (item.is_locked) AddAttribute(m_text, "Locked", "True");
  m_text += '>';
  const Rect seen = GetVisibleBox(item);
  // A picture of which only a part is visible is told by the upright box of that part. If the
  // boxes agree, its own quad is used, which keeps the corners of a turned picture.
  AddQuad(item.IsPicture() && !IsNear(seen, BoxOf(item.quad)) ? ToQuad(seen, {}) : item.quad);
  if (item.kind == ItemKind::path) AddShape(item);
  (m_text += kIndent) += "</Object>";
}

void ObjectReport::AddFrame(const Story& story, const Frame& frame, const Quad& quad) {
  (m_text += kIndent) += "<Object";
  AddAttribute(m_text, "Type", "Group");
  AddAttribute(m_text, "Subtype", "Text");
  AddAttribute(m_text, "OID", EncodeItemId(m_page - 1, frame.item));
  const Point along = story.lines[story.paragraphs[frame.begin].begin].along;
  constexpr double kDegrees = 180 / 3.14159265358979;
  // atan2 gives -180 to 180 degrees, and negative angles are moved up by a full turn: a line that
  // runs along (0, -1) has -90 and is told as 270.00. Level text gets no attribute.
  if (const double angle = std::atan2(along.y, along.x) * kDegrees; angle != 0)
    AddAttribute(m_text, "Angle", StringPrintf("%.2f", angle < 0 ? angle + 360 : angle));
  m_text += '>';
  AddQuad(quad);
  (m_text += kIndent) += "\t<Overset>" + GetOversetText(story, frame) + "</Overset>";
  (m_text += kIndent) += "</Object>";
}

void ObjectReport::AddQuad(Quad quad) {
  static constexpr const char* kCorners[] = {"BL", "BR", "TR", "TL"};  // as a quad has them
  (m_text += kIndent) += "\t<Quad>";
  // Counting down gives the order TL, TR, BR, BL. The quad is a copy, so its points can be mapped
  // in place.
  for (int i = 3; i >= 0; --i) {
    m_view.Mult(&quad[i].x, &quad[i].y);
    (m_text += kIndent) += "\t\t<Point";
    AddAttribute(m_text, "Name", kCorners[i]);
    AddAttribute(m_text, "X", NumberText(quad[i].x));
    AddAttribute(m_text, "Y", NumberText(quad[i].y));
    m_text += " />";
  }
  (m_text += kIndent) += "\t</Quad>";
}

void ObjectReport::AddShape(const PageItem& path) {
  if (path.codes.empty()) return;
  // Read from right to left: the matrix of the graphics state comes first, then the item's own
  // move, then that of what is around it, and the view last.
  const Matrix2D to_view = m_view * path.GetOuterMove() * path.move * path.state->GetCTM();
  (m_text += kIndent) += path.IsFilled() ? "\t<Shape Solid=\"1\">" : "\t<Shape>";
  const double* p = path.points.data();
  for (const uint8_t code : path.codes) {
    const int count = GetPointNumbers(code);
    // When the numbers run out, the rest of the path is dropped instead of read past the end. What
    // was written so far stays, and the element is still closed.
    if (path.points.data() + path.points.size() - p < count) break;
    if (code == e_rect) {
      // A rectangle is kept as corner, width and height: 10 20 30 40 gives the points 10 20, 40
      // 20, 40 60 and 10 60. Each is mapped by itself, since the view may turn the rectangle.
      AddPoint(to_view, p[0], p[1], "m ");
      AddPoint(to_view, p[0] + p[2], p[1], "l ");
      AddPoint(to_view, p[0] + p[2], p[1] + p[3], "l ");
      AddPoint(to_view, p[0], p[1] + p[3], "l ");
    } else {
      // Only the last point of a segment gets the operator: the six numbers of a curve make three
      // points, with "c" after the third.
      for (int i = 0; i < count; i += 2)
        AddPoint(to_view, p[i], p[i + 1],
                 i + 2 < count      ? ""
                 : code == e_moveto ? "m "
                 : code == e_lineto ? "l "
                                    : "c ");
    }
    if (code == e_rect || code == e_closepath) m_text += "h\n";
    p += count;
  }
  m_text += "</Shape>";
}

void ObjectReport::AddPoint(const Matrix2D& to_view, double x, double y, const char* operation) {
  to_view.Mult(&x, &y);
  constexpr int kDigits = 6;
  // Six significant digits turn 123.4567 into 123.457. A number takes at most 13 characters, as in
  // -1.23457e-100, so both fit with their spaces.
  char text[64];
  char* end = std::to_chars(text, std::end(text), x, std::chars_format::general, kDigits).ptr;
  *end++ = ' ';
  end = std::to_chars(end, std::end(text), y, std::chars_format::general, kDigits).ptr;
  *end++ = ' ';
  m_text.append(text, end) += operation;
}

}  // namespace qox::PDF::Editor
