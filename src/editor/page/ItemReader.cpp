// Reads the content of a page, and of the forms on it, into items.
#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "editor/page/PageItems.h"
#include "pdf/content/ElementReaderImpl.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

constexpr char kLockTag[] = "MirokLock";  // marks content that must stay where it is
// Damaged content clips without end. Beyond so many groups within each other, it is listed without further ones.
constexpr uint16_t kDeepest = 1000;

// Clipping goes before painting: a path that clips gets a clip code even if it is filled or
// stroked too.
PaintCode GetPaintCode(const Element& path) {
  if (path.IsClippingPath()) return path.IsClipWindingFill() ? PaintCode::clip : PaintCode::even_odd_clip;
  const bool winding = path.IsWindingFill();
  if (path.IsFilled() && path.IsStroked()) return winding ? PaintCode::fill_stroke : PaintCode::even_odd_fill_stroke;
  if (path.IsFilled()) return winding ? PaintCode::fill : PaintCode::even_odd_fill;
  return path.IsStroked() ? PaintCode::stroke : PaintCode::none;
}

// The box of the path's points, control points too, with the width of its lines: at least a point, so that it can be
// hit
class PathBox {
public:
  // Points go through the CTM to the page and from there to the frame. Line widths grow by the
  // root of the determinant, a mean of both directions: width 4 under a scale of 2 gives a half
  // width of 4. The least is 0.5, so that hairlines have some area.
  PathBox(const PageItem& path, const Matrix2D& to_frame) : m_matrix(to_frame * path.state->GetCTM()) {
    const Matrix2D& m = path.state->GetCTM();
    if (path.IsStroked())
      m_half = std::max(0.5, path.state->GetLineWidth() / 2 * std::sqrt(std::fabs(m.m_a * m.m_d - m.m_b * m.m_c)));
    const double* p = path.points.data();
    const double* const end = p + path.points.size();
    for (size_t i = 0; i < path.codes.size(); ++i) {
      const int count = GetPointNumbers(path.codes[i]);
      // A damaged path may have fewer numbers than its codes ask for; what came before still
      // counts.
      if (end - p < count) break;
      const bool is_last = i + 1 == path.codes.size();
      // A move that another one follows leaves no mark and would only widen the box. A last one is
      // left out too, unless the box is still empty: a path of a single move to 5 5 keeps the box
      // of that point.
      const bool draws_nothing =
          path.codes[i] == e_moveto && (is_last ? m_box.has_value() : path.codes[i + 1] == e_moveto);
      if (!draws_nothing) Add(path.codes[i], p, count);
      p += count;
    }
  }
  Rect Get() const { return m_box.value_or(Rect()); }

private:
  void Add(uint8_t code, const double* p, int count) {
    // The four numbers are x, y, width and height. Each corner is mapped by itself, since the
    // matrix may turn or skew the rectangle; negative sizes do no harm, as the box takes the least
    // and the greatest.
    if (code == e_rect) {
      m_start = Map(p[0], p[1]);
      Extend(m_box, {m_start.x, m_start.y, m_start.x, m_start.y});
      m_pen = m_start;
      for (const auto [x, y] :
           {Point{p[0] + p[2], p[1]}, {p[0] + p[2], p[1] + p[3]}, {p[0], p[1] + p[3]}, {p[0], p[1]}})
        LineTo(Map(x, y));
    } else if (code == e_closepath) {
      LineTo(m_start);
    } else if (code == e_moveto) {
      m_pen = m_start = Map(p[0], p[1]);
      Extend(m_box, {m_pen.x, m_pen.y, m_pen.x, m_pen.y});
    } else {
      // A curve counts as lines through its control points. It can't leave their hull, so the box
      // may be too large but not too small.
      for (int k = 0; k < count; k += 2) LineTo(Map(p[k], p[k + 1]));
    }
  }

  Point Map(double x, double y) const {
    m_matrix.Mult(&x, &y);
    return {x, y};
  }

  // Widens the box only across the line, not beyond its ends: from 0 0 to 10 0 with a half width
  // of 1 it is 0 -1 10 1. A line of no length adds just its point, which also avoids a division by
  // zero.
  void LineTo(Point to) {
    const double dx = to.x - m_pen.x, dy = to.y - m_pen.y, length = std::hypot(dx, dy);
    const double across_x = length > 0 ? std::fabs(dy) / length * m_half : 0;
    const double across_y = length > 0 ? std::fabs(dx) / length * m_half : 0;
    Extend(m_box, {std::min(m_pen.x, to.x) - across_x, std::min(m_pen.y, to.y) - across_y,
                   std::max(m_pen.x, to.x) + across_x, std::max(m_pen.y, to.y) + across_y});
    m_pen = to;
  }

  Matrix2D m_matrix;
  double m_half = 0;
  std::optional<Rect> m_box;
  Point m_start{}, m_pen{};
};

// Only that of a single line, unless it runs along or across the page
double GetAngle(const PageItem& path) {
  if (path.codes.size() != 2 || path.codes[0] != e_moveto || path.codes[1] != e_lineto || path.points.size() < 4)
    return 0;
  double x1 = path.points[0], y1 = path.points[1], x2 = path.points[2], y2 = path.points[3];
  path.state->GetCTM().Mult(&x1, &y1);
  path.state->GetCTM().Mult(&x2, &y2);
  // The tolerance is a hundredth of a degree, in radians as atan2 gives them.
  constexpr double kTolerance = 0.01 * 3.14159265358979 / 180, kQuarter = 3.14159265358979 / 2;
  const double angle = std::atan2(y2 - y1, x2 - x1);
  // The remainder is near 0 at every quarter turn, so lines along either axis get an upright box
  // in spite of rounding.
  return std::fabs(std::remainder(angle, kQuarter)) < kTolerance ? 0 : angle;
}

}  // namespace

// Measures the path in a frame turned so that a slanting line lies flat, then turns the box back.
// A line from 0 0 to 10 10 thus gets a narrow quad about 14.1 long instead of a square. Other
// paths have angle 0 and an upright box.
Quad GetPathQuad(const PageItem& path) {
  const double angle = GetAngle(path);
  const Matrix2D turn = Matrix2D::RotationMatrix(-angle);  // against the clock
  return ToQuad(PathBox(path, turn.Inverse()).Get(), turn);
}

// Walks through one content after another, calling itself for forms, and appends an item for each
// thing painted. A clipping path opens a group that takes in what follows, until the graphics
// state it belongs to is restored. The state, the marks and the locks are kept across contents;
// levels, numbers and open clips belong to one content.
class ItemReader {
public:
  explicit ItemReader(PageItems& items) : m_items(items) {}

  void Read(const Page& page, OCG::Context* layers) {
    const IPDFElementReader::Scope content = m_reader.ScopedBegin(page, layers);
    ReadContent(nullptr);
  }

private:
  struct OpenClip {
    PageItem* group;
    size_t place;  // in the order
    int level;     // how many graphics states were saved
  };

  void ReadContent(PageItem* form) {
    std::vector<OpenClip> clips;
    int level = 0;
    uint32_t number = 0;
    // If Next throws, has_more is still true and reading goes on with the next element. No number
    // is used up then, whereas an element that fails later keeps its own.
    for (bool has_more = true; has_more;) {
      try {
        Element* const element = m_reader.Next();
        has_more = element;
        if (!element) break;
        const uint32_t current = number++;  // also of one that turns out to be damaged
        const Element::Type type = element->GetType();
        level += (type == Element::e_group_begin) - (type == Element::e_group_end);
        m_has_new_state |= type == Element::e_group_end;
        // A clip ends when the level falls below the one it was set at: set at level 1, it closes
        // with the restore that leads to 0, whose number becomes its last. This must come before
        // the parent is chosen.
        for (; !clips.empty() && clips.back().level > level; clips.pop_back()) Close(clips.back(), current);
        PageItem* const parent = clips.empty() ? form : clips.back().group;
        // Braces are evaluated from left to right, so the group and its outline are already in the
        // order when its size is taken, and size - 2 is the place of the group. At the greatest
        // depth the path is listed as a plain item instead.
        if (type == Element::e_path && element->IsClippingPath() && (!parent || parent->depth < kDeepest))
          clips.push_back({&OpenClipGroup(*element, current, parent), m_items.order.size() - 2, level});
        else
          Add(*element, current, parent);
      } catch (const Common::Exception&) {
        // The failed element may have left its changes half noted, so the next item takes a new
        // copy. The page can still be shown, but BeginChange refuses to edit it.
        m_has_new_state = true;
        m_items.is_complete = false;
      }
    }
    // These were ended by the content itself, so no element has closed them.
    for (; !clips.empty(); clips.pop_back()) Close(clips.back(), PageItem::kNone);
  }

  PageItem& Append(ItemKind kind, const Element& element, uint32_t number, PageItem* parent) {
    PageItem& item = m_items.Make(parent, kind);
    m_items.order.push_back(&item);
    item.number = item.last = number;
    item.state = GetState(element);
    item.is_hidden = !element.IsOCVisible();
    item.is_locked = m_locks > 0;
    return item;
  }

  // Most items have the state of the one before: together, they need little memory.
  const SharedPart<GStateImpl>& GetState(const Element& element) {
    const auto is_of_state = [](GState::Attribute attribute) { return attribute != GState::e_text_pos_adjustment; };
    // Shifts within a text don't count as a new state, else nearly every text would need its own
    // copy. Other changes stay in the list until a copy is taken.
    if (m_has_new_state || std::ranges::any_of(m_reader.GetChanges(), is_of_state)) {
      m_state.Edit() = static_cast<const GStateImpl&>(element.GetGState());
      m_reader.ClearChangeList();
      m_has_new_state = false;
    }
    return m_state;
  }

  // The group and its outline come from the same element and share its number. The outline follows
  // the group at once, which Close relies on when it skips two places.
  PageItem& OpenClipGroup(const Element& path, uint32_t number, PageItem* parent) {
    PageItem& group = Append(ItemKind::group, path, number, parent);
    group.group = GroupKind::clip;
    group.clip_path = &AddPath(path, number, &group);
    group.quad = group.clip_path->quad;
    return group;
  }

  void Add(const Element& element, uint32_t number, PageItem* parent) {
    switch (element.GetType()) {
      case Element::e_path:
        AddPath(element, number, parent);
        break;
      case Element::e_text:
        AddBox(Append(ItemKind::text, element, number, parent), element);
        break;
      case Element::e_image:
      case Element::e_inline_image: {
        const bool is_inline = element.GetType() == Element::e_inline_image;
        PageItem& item = Append(is_inline ? ItemKind::inline_image : ItemKind::image, element, number, parent);
        item.object = element.GetXObject();
        // An image fills the unit square, which the CTM puts on the page: 100 0 0 50 10 20 gives
        // the corners 10 20 and 110 70.
        item.quad = ToQuad({0, 0, 1, 1}, element.GetCTM());
        break;
      }
      case Element::e_shading: {
        PageItem& item = Append(ItemKind::shading, element, number, parent);
        item.object = element.GetXObject();
        if (parent && parent->clip_path) item.quad = parent->quad;  // it fills all of the clip
        // A box of its own replaces that of the clip.
        AddBox(item, element);
        break;
      }
      case Element::e_form:
        AddForm(element, number, parent);
        break;
      case Element::e_marked_content_begin:
        // Each mark is remembered, locking or not, so that its end takes away the right one. Locks
        // are counted because they may be nested, and they hold within forms read meanwhile.
        m_marks.push_back(element.GetMCTag() && element.GetMCTag()->IsName(kLockTag));
        m_locks += m_marks.back();
        break;
      case Element::e_marked_content_end:
        if (m_marks.empty()) break;
        m_locks -= m_marks.back();
        m_marks.pop_back();
        break;
      default:
        break;
    }
  }

  PageItem& AddPath(const Element& path, uint32_t number, PageItem* parent) {
    PageItem& item = Append(ItemKind::path, path, number, parent);
    item.codes.assign(path.GetPathTypes().begin(), path.GetPathTypes().end());
    item.points.assign(path.GetPathPoints().begin(), path.GetPathPoints().end());
    item.paint = GetPaintCode(path);
    // The quad depends on the state, codes, points and paint, so it comes last.
    item.quad = GetPathQuad(item);
    return item;
  }

  static void AddBox(PageItem& item, const Element& element) {
    Rect box;
    if (element.GetBBox(box)) item.quad = ToQuad(box, {});
  }

  void AddForm(const Element& element, uint32_t number, PageItem* parent) {
    PageItem& item = Append(ItemKind::group, element, number, parent);
    item.group = GroupKind::form;
    item.object = element.GetXObject();
    const size_t place = m_items.order.size() - 1;
    if (item.depth < kDeepest) {
      const IPDFElementReader::Scope content = m_reader.ScopedFormBegin();
      // The form starts with a state of its own, and behind it the outer one is back; neither
      // needs to show up in the list of changes.
      m_has_new_state = true;
      ReadContent(&item);
      m_has_new_state = true;
    }
    std::optional<Rect> box;
    // Only direct members count, as groups already cover theirs. The place is still right: clips
    // closed inside the form insert their groups behind it.
    for (size_t i = place + 1; i < m_items.order.size(); ++i)
      if (const PageItem& member = *m_items.order[i]; member.parent == &item && IsSeen(member))
        Extend(box, BoxOf(member.quad));
    item.quad = ToQuad(box.value_or(Rect()), {});
  }

  static bool IsSeen(const PageItem& item) { return item.kind != ItemKind::path || item.paint != PaintCode::none; }

  // A picture that is clipped, with nothing else beside it, is a group of its own with its clip.
  void Close(const OpenClip& clip, uint32_t last) {
    clip.group->last = last;
    std::vector<PageItem*>& order = m_items.order;
    size_t pictures = 0;
    // All that stands behind the outline belongs to this clip, as the next element isn't added
    // yet. One picture is allowed; anything further must be locked, hidden or unpainted, or there
    // is no picture group.
    for (size_t i = clip.place + 2; i < order.size(); ++i) {
      if (order[i]->IsPicture() && ++pictures == 1) continue;
      if (order[i]->is_locked || order[i]->is_hidden || !IsSeen(*order[i])) continue;
      return;
    }
    if (pictures == 0) return;
    PageItem& group = m_items.Make(clip.group->parent, ItemKind::group);
    group.group = GroupKind::picture;
    group.number = clip.group->number;
    group.last = last;
    group.state = clip.group->state;
    group.quad = clip.group->quad;
    group.is_hidden = clip.group->is_hidden;
    group.is_locked = clip.group->is_locked;
    // The new group goes in front of the clip: depths 0 1 1 for clip, outline and image become 0 1
    // 2 2 with the picture group first. Clips still open stand further ahead, so their places stay
    // right.
    order.insert(order.begin() + static_cast<ptrdiff_t>(clip.place), &group);
    clip.group->parent = &group;
    for (size_t i = clip.place + 1; i < order.size(); ++i) ++order[i]->depth;
  }

  PageItems& m_items;
  ElementReaderImpl m_reader;
  std::vector<bool> m_marks;  // that are open: whether each is a lock
  int m_locks = 0;
  SharedPart<GStateImpl> m_state;  // of the last item
  bool m_has_new_state = true;     // an earlier one is back, or that of another content
};

// The counter is kept by reference and must outlive the items, as later edits take numbers from it
// too.
PageItems::PageItems(const Page& page, OCG::Context* layers, uint32_t& next_id) : m_next_id(next_id) {
  ItemReader(*this).Read(page, layers);
}

}  // namespace qox::PDF::Editor
