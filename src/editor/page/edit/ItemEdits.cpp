/*
 * Changes chosen items in place: removes, moves, colours and repaints them. Each edit first calls
 * BeginChange, which throws on a damaged page before anything is touched. It then alters the items
 * and flags what is new, and those that affect extents fit the groups around them at the end.
 * Removed items stay in the order and are only marked.
 */
#include "editor/page/edit/ItemEdits.h"

#include <algorithm>
#include <unordered_set>

namespace qox::PDF::Editor {
namespace {

// The groups around changed items are as large as what they hold.
void FitGroups(PageItems& page, const Selection& items) {
  std::unordered_set<const PageItem*> known;
  Selection groups;
  for (const PageItem* const item : items)
    for (PageItem* group = item->parent; group && known.insert(group).second; group = group->parent)
      groups.push_back(group);
  // The deepest come first, so that outer groups measure inner ones that already fit.
  std::ranges::stable_sort(groups, std::ranges::greater(), &PageItem::depth);
  for (PageItem* const group : groups) {
    if (group->clip_path) {
      group->quad = group->clip_path->quad;
      continue;
    }
    std::optional<Rect> box;
    const size_t begin = page.PlaceOf(*group), end = page.EndOf(begin);
    // Jumps from one direct member to the next, over what they hold.
    for (size_t i = begin + 1; i < end; i = page.EndOf(i)) {
      const PageItem& member = *page.order[i];
      if (!member.is_removed && (member.kind != ItemKind::path || member.paint != PaintCode::none))
        Extend(box, BoxOf(member.quad));
    }
    // With nothing left to see, the group keeps its former quad.
    if (box) group->quad = ToQuad(*box, {});
  }
}

void TransformQuad(PageItem& item, const Matrix2D& matrix) {
  for (Point& corner : item.quad) matrix.Mult(&corner.x, &corner.y);
}

// Only a path that is stroked gains a fill here; codes that already fill keep their rule.
PaintCode WithFill(PaintCode code) { return code == PaintCode::stroke ? PaintCode::even_odd_fill_stroke : code; }

PaintCode WithoutFill(PaintCode code) {
  switch (code) {
    case PaintCode::fill_stroke:
    case PaintCode::even_odd_fill_stroke:
    case PaintCode::stroke:
      return PaintCode::stroke;
    // What remains paints nothing: a path that was only filled ends up with the code end, not
    // none.
    default:
      return PaintCode::end;
  }
}

PaintCode WithStroke(PaintCode code) {
  switch (code) {
    case PaintCode::fill_stroke:
    case PaintCode::fill:
      return PaintCode::fill_stroke;
    case PaintCode::even_odd_fill_stroke:
    case PaintCode::even_odd_fill:
      return PaintCode::even_odd_fill_stroke;
    case PaintCode::none:  // nobody sees it, and who colours all of a group doesn't mean it
      return PaintCode::none;
    default:
      return PaintCode::stroke;
  }
}

PaintCode WithoutStroke(PaintCode code) {
  switch (code) {
    case PaintCode::fill_stroke:
    case PaintCode::fill:
      return PaintCode::fill;
    case PaintCode::even_odd_fill_stroke:
    case PaintCode::even_odd_fill:
      return PaintCode::even_odd_fill;
    default:
      return PaintCode::end;
  }
}

// 0 fills, 1 strokes, 2 does both, 3 neither; above that, text clips as well.
void SetTextPaint(PageItem& text, bool is_filled, bool is_stroked) {
  // The third bit is kept, so text of mode 6 that loses its stroke gets 4: filled, and still
  // clipping.
  const uint32_t clips = text.state->GetTextRenderMode() & 4;
  text.state.Edit().SetTextRenderMode(clips | (is_filled ? (is_stroked ? 2 : 0) : is_stroked ? 1 : 3));
  text.has_new_paint = true;
}

// It is only there to be found, and stays so.
bool IsInvisibleText(const PageItem& item) {
  return item.kind == ItemKind::text && !item.IsFilled() && !item.IsStroked();
}

// A paint without a colour space means that nothing is to be painted. Text is switched by its
// render mode and paths by their code, while clip paths keep their code.
void SetPaint(PageItem& item, bool fill, const Paint& paint) {
  const bool is_text = item.kind == ItemKind::text;
  if (!is_text && item.kind != ItemKind::path) return;
  if (is_text) {
    const bool paints = static_cast<bool>(paint.space);
    if (!IsInvisibleText(item)) SetTextPaint(item, fill ? paints : item.IsFilled(), fill ? item.IsStroked() : paints);
  } else if (!item.IsClipPath()) {
    const PaintCode code = fill ? (paint.space ? WithFill(item.paint) : WithoutFill(item.paint))
                                : (paint.space ? WithStroke(item.paint) : WithoutStroke(item.paint));
    item.has_new_paint |= code != item.paint;
    item.paint = code;
  }
  if (!paint.space) return;
  if (fill) {
    // The space goes first, as in PDF the choice of a space resets the colour.
    item.state.Edit().SetFillColorSpace(paint.space);
    item.state.Edit().SetFillColor(paint.color);
    item.has_new_fill = true;
  } else {
    item.state.Edit().SetStrokeColorSpace(paint.space);
    item.state.Edit().SetStrokeColor(paint.color);
    item.has_new_stroke = true;
  }
}

}  // namespace

void Remove(PageItems& page, const Selection& items) {
  if (items.empty()) return;
  page.BeginChange();
  for (PageItem* const chosen : items) {
    const size_t begin = page.PlaceOf(*chosen), end = page.EndOf(begin);
    for (size_t i = begin; i < end; ++i) page.order[i]->is_removed = true;
  }
  FitGroups(page, items);
}

// The matrix applies on the page. No chosen item may lie within another, or it would move twice.
void Transform(PageItems& page, const Selection& items, const Matrix2D& matrix) {
  if (items.empty()) return;
  page.BeginChange();
  for (PageItem* const chosen : items) {
    const size_t begin = page.PlaceOf(*chosen), end = page.EndOf(begin);
    for (size_t i = begin; i < end;) {
      PageItem& item = *page.order[i];
      // Clips and pictures have no move of their own; the loop steps into them and moves what they
      // hold, the outline included.
      if (item.kind == ItemKind::group && !item.IsGroup(GroupKind::form)) {
        TransformQuad(item, matrix);
        ++i;
        continue;
      }
      const size_t next = page.EndOf(i);
      if (!item.is_locked) {
        const Matrix2D outer = item.GetOuterMove();
        // Carries the matrix into the space of the item's content. Within a form scaled by 2, a
        // shift of 10 on the page becomes one of 5 here.
        item.move = outer.Inverse() * matrix * outer * item.move;
        // The contents of a form follow by its move alone, so only their quads are changed.
        for (size_t k = i; k < next; ++k) TransformQuad(*page.order[k], matrix);
      }
      i = next;
    }
  }
  FitGroups(page, items);
}

void SetFill(PageItems& page, const Selection& items, const Paint& paint) {
  page.BeginChange();
  for (PageItem* const item : GetLeaves(page, items)) SetPaint(*item, true, paint);
}

void SetStroke(PageItems& page, const Selection& items, const Paint& paint) {
  page.BeginChange();
  for (PageItem* const item : GetLeaves(page, items)) SetPaint(*item, false, paint);
}

void SetPaintCode(PageItems& page, const Selection& items, PaintCode code) {
  page.BeginChange();
  // A code paints in one way if something is left once the other is taken off: stroke without its
  // stroke is end, so it doesn't fill.
  const bool fills = WithoutStroke(code) != PaintCode::end, strokes = WithoutFill(code) != PaintCode::end;
  for (PageItem* const item : GetLeaves(page, items)) {
    if (item->kind == ItemKind::text && !IsInvisibleText(*item)) SetTextPaint(*item, fills, strokes);
    if (item->kind != ItemKind::path || item->IsClipPath() || item->paint == code) continue;
    item->paint = code;
    item->has_new_paint = true;
  }
}

void SetLineWidth(PageItems& page, const Selection& items, double width) {
  page.BeginChange();
  const Selection leaves = GetLeaves(page, items);
  for (PageItem* const item : leaves) {
    if ((!item->IsFilled() && !item->IsStroked()) || (item->kind != ItemKind::path && item->kind != ItemKind::text))
      continue;
    item->state.Edit().SetLineWidth(width);
    item->has_new_width = true;
    if (item->kind != ItemKind::path) continue;
    // This measures the path where it was read, so its own move and then those of the forms around
    // it must be applied again.
    item->quad = GetPathQuad(*item);
    TransformQuad(*item, item->GetOuterMove() * item->move);
  }
  // Takes the leaves, not the chosen items, so that groups which were themselves chosen are fitted
  // too.
  FitGroups(page, leaves);
}

}  // namespace qox::PDF::Editor
