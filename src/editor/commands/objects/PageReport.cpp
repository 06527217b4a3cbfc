#include "editor/commands/objects/PageReport.h"

#include <algorithm>
#include <set>

#include "base/core/StringConcat.h"
#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/CurrentDocument.h"
#include "pdf/content/Element.h"
#include "sdf/save/Draft.h"

namespace qox::PDF::Editor {
namespace {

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

// Where an item is now, from where it was read
Matrix2D GetMove(const PageItem& item) {
  Matrix2D move = item.move;
  for (const PageItem* group = item.parent; group; group = group->parent)
    if (group->IsGroup(GroupKind::form)) move = group->move * move;
  return move;
}

class Outline {
public:
  explicit Outline(const PageItem& path, const Matrix2D& view) : m_matrix(view * GetMove(path) * path.state.GetCTM()) {
    const double* p = path.points.data();
    for (const uint8_t code : path.codes) {
      if (p + GetPointNumbers(code) > path.points.data() + path.points.size()) break;
      Add(code, p);
      p += GetPointNumbers(code);
    }
  }
  std::string Take() { return std::move(m_text); }

private:
  void Add(uint8_t code, const double* p) {
    switch (code) {
      case e_rect:
        AddPoint(p[0], p[1], "m ");
        AddPoint(p[0] + p[2], p[1], "l ");
        AddPoint(p[0] + p[2], p[1] + p[3], "l ");
        AddPoint(p[0], p[1] + p[3], "l ");
        m_text += "h\n";
        break;
      case e_closepath:
        m_text += "h\n";
        break;
      case e_moveto:
      case e_lineto:
        AddPoint(p[0], p[1], code == e_moveto ? "m " : "l ");
        break;
      default:
        for (int i = 0; i < GetPointNumbers(code); i += 2) AddPoint(p[i], p[i + 1], "");
        m_text += "c ";
    }
  }

  void AddPoint(double x, double y, const char* operation) {
    m_matrix.Mult(&x, &y);
    m_text += StringPrintf("%g %g %s", x, y, operation);
  }

  Matrix2D m_matrix;
  std::string m_text;
};

class Report {
public:
  Report(pugi::xml_node parent, uint32_t page, const Matrix2D& view) : m_parent(parent), m_page(page), m_view(view) {}

  void Add(const PageItem& item) {
    pugi::xml_node object = m_parent.append_child("Object");
    object.append_attribute("Type") = GetTypeName(item);
    if (const char* subtype = GetSubtypeName(item)) object.append_attribute("Subtype") = subtype;
    object.append_attribute("OID") = EncodeItemId(m_page - 1, item.id).c_str();
    if (item.is_locked) object.append_attribute("Locked") = "True";
    AddQuad(object.append_child("Quad"), item);
    if (item.kind == ItemKind::path) AddShape(object, item);
  }

private:
  void AddQuad(pugi::xml_node parent, const PageItem& item) {
    static constexpr const char* kCorners[] = {"BL", "BR", "TR", "TL"};  // as a quad has them
    Quad quad = item.quad;
    if (item.IsPicture())
      if (const Rect seen = GetVisibleBox(item); !IsNear(seen, BoxOf(quad))) quad = ToQuad(seen, {});
    for (int i = 3; i >= 0; --i) {
      m_view.Mult(&quad[i].x, &quad[i].y);
      pugi::xml_node point = parent.append_child("Point");
      point.append_attribute("Name") = kCorners[i];
      point.append_attribute("X") = NumberText(quad[i].x).c_str();
      point.append_attribute("Y") = NumberText(quad[i].y).c_str();
    }
  }

  static bool IsNear(const Rect& a, const Rect& b) {
    constexpr double kTolerance = 0.0005;
    return std::abs(a.x1 - b.x1) < kTolerance && std::abs(a.y1 - b.y1) < kTolerance &&
           std::abs(a.x2 - b.x2) < kTolerance && std::abs(a.y2 - b.y2) < kTolerance;
  }

  void AddShape(pugi::xml_node object, const PageItem& item) {
    const std::string outline = Outline(item, m_view).Take();
    if (outline.empty()) return;
    pugi::xml_node shape = object.append_child("Shape");
    if (item.IsFilled()) shape.append_attribute("Solid") = "1";
    shape.text() = outline.c_str();
  }

  pugi::xml_node m_parent;
  uint32_t m_page;
  Matrix2D m_view;
};

bool IsWanted(const PageItem& item, bool pictures_only) { return IsTold(item) && (!pictures_only || item.IsPicture()); }

uint32_t GetStartPage(CommandRun& run) {
  const int64_t first = GetPageNumber(run, "StartPage", 1), count = run.document.Get().GetPageCount();
  if (first < 1) run.Warn(EditCode::page_range, "StartPage less than 1");
  if (GetPageNumber(run, "EndPage", 1) > count) run.Warn(EditCode::page_range, "EndPage greater than Nof Pages");
  if (first > count) FailEdit(EditCode::not_available, "Page %lld not available", static_cast<long long>(first));
  return static_cast<uint32_t>(std::max<int64_t>(first, 1));
}

}  // namespace

bool IsTold(const PageItem& item) {
  const bool is_empty = item.kind == ItemKind::path && item.codes.empty();
  return item.kind != ItemKind::text && !is_empty && !item.is_hidden && !item.is_ignored && !item.is_removed;
}

Matrix2D GetView(CommandRun& run, uint32_t page) {
  const pugi::xml_node ignores = run.command.child("IgnoreRotation");
  const bool turns = ignores ? !IsYes(ignores) : run.document.GetMemory().turns_with_page;
  const Page found = run.document.Get().GetPage(page);
  return turns && found.GetRotation() != PageRotate::none ? found.GetDefaultMatrix() : Matrix2D();
}

Rect Map(const Matrix2D& matrix, const Rect& box) { return BoxOf(ToQuad(box, matrix)); }

void AddObjects(CommandRun& run, const Selection& objects) {
  Report report(run.answer.append_child("Page"), run.page, GetView(run, run.page));
  const std::set<const PageItem*> chosen(objects.begin(), objects.end());
  for (size_t i = 0, end = 0; i < run.items->order.size(); ++i) {
    const PageItem& item = *run.items->order[i];
    if (chosen.contains(&item)) end = std::max(end, run.items->EndOf(i));
    if (i < end && IsTold(item)) report.Add(item);
  }
}

void EditPage(CommandRun& run) {
  CommandMemory& memory = run.document.GetMemory();
  memory.page_command = ToText(run.command);
  memory.turns_with_page = run.command.child("IgnoreRotation") && !IsYes(run.command.child("IgnoreRotation"));
  const uint32_t number = GetStartPage(run);
  const PageItems& items = run.document.GetSession().Items(number);
  if (!items.is_complete)
    run.Warn(EditCode::invalid_data, StringPrintf("Page %u is damaged: it can't be changed", number));

  pugi::xml_node page = run.answer.append_child("Page");
  Report report(page, number, GetView(run, number));
  const bool pictures_only = run.command.child("ImagesOnly") || run.command.child("ImagesAndText");
  for (const PageItem* item : items.order)
    if (IsWanted(*item, pictures_only)) report.Add(*item);
  if (!run.command.child("Output")) return;
  SDF::SaveText(UString(RequirePath(run, "Output")), ToText(page));
  run.answer.remove_child(page);
}

}  // namespace qox::PDF::Editor
