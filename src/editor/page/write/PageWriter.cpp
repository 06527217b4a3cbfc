/*
 * Writes the changed items and texts of a page into its content. WriteItems hands an ItemJudge to
 * RewritePage, which shows it the elements: IsTouched numbers an element and finds out whether
 * something is due there, and Decide relies on what it noted to write a replacement or let the
 * element stay. A stack of Content entries, one for each content that is open, holds the counters
 * and matrices between BeginContent and EndContent. Lifted items only get marks in this pass;
 * MoveLifted takes them to their place afterwards.
 */
#include "editor/page/write/PageWriter.h"

#include <algorithm>

#include "base/text/NumberFormat.h"
#include "editor/page/write/ContentEdits.h"
#include "editor/page/write/LiftedContent.h"
#include "editor/page/write/MovedPattern.h"
#include "editor/page/write/OwnObjects.h"
#include "graphics/vector/Quad.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ShadowElement.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/RectArray.h"
#include "tools/content/Rewrite.h"
#include "tools/content/TextKey.h"

namespace qox::PDF::Editor {
namespace {

class ItemJudge final : public ContentJudge {
public:
  ItemJudge(const PageItems* items, const TextEdits& texts, OwnObjects& objects)
      : m_edits(items ? GatherEdits(*items) : EditsByForm()), m_texts(texts), m_objects(objects) {
    judges_each_drawing = true;
    loses_no_text = true;
  }

  void BeginContent(const SDF::Obj& object, const Matrix2D& place) override {
    // The page's own edits stand under null, and those of a form under the item that draws it. A
    // nested form without a changed item has null there, too, so it must not look it up, or it
    // would get the edits of the page.
    const auto edits = m_contents.empty() || m_form ? m_edits.find(m_form) : m_edits.end();
    m_contents.push_back({&object, edits == m_edits.end() ? nullptr : &edits->second, place, place});
  }

  bool EndContent(ElementWriter& out) override {
    Content& content = m_contents.back();
    // No element follows, so what waits for the end is written now, in the matrix that the last
    // element has left.
    content.number = PageItem::kNone;
    content.before = content.ctm;
    content.can_add = true;
    const bool has_written = WriteWaiting(content, out);
    // OnCopy takes this as the form that its copy replaces, so it has to come before another
    // content ends.
    m_ended = content.object;
    m_ended_room.reset();
    if (content.text_room) {
      // A box from 0 to 100 and a room from 90 to 120 make OnCopy set 0 to 120; a form that cuts
      // something else gets no room and keeps its box.
      if (!content.is_cut) m_ended_room = BoxOf(ToQuad(*content.text_room, content.base.Inverse()));
      // The form around this one may have to grow as well, so the room goes up to it, still in the
      // space of the page.
      if (m_contents.size() > 1) Extend(m_contents[m_contents.size() - 2].text_room, *content.text_room);
    }
    m_contents.pop_back();
    return has_written;
  }

  void OnCopy(SDF::Obj& copy) override {
    m_objects.AddCopy(*m_ended, copy);
    // Forms cut what lies outside their box: it grows with edited text, unless other things would show then.
    if (m_ended_room && SDF::HasName(&copy, SDF::N::Subtype, SDF::N::Form))
      copy.PutRect(SDF::N::BBox, Unite(GetFormBox(copy, {}), *m_ended_room));
  }

  bool IsTouched(const Element& element) override {
    Content& content = m_contents.back();
    // Elements count from 0 in each content, touched or not, as the edits find their places by
    // these numbers.
    content.number = content.next++;
    content.before = std::exchange(content.ctm, element.GetCTM());
    const Element::Type type = element.GetType();
    const bool was_in_text = content.is_in_text;
    if (type == Element::e_text_begin || type == Element::e_text_end)
      content.is_in_text = type == Element::e_text_begin;
    // BeginContent reads this for the form that was judged last, so any other element has to clear
    // it.
    m_form = nullptr;
    const bool has_new_text = HasNewText(element);
    if (type == Element::e_text) m_has_lost_text = has_new_text && HasLostAll(element);
    if (m_contents.size() > 1 && !m_texts.rooms.empty() && !content.is_cut) content.is_cut = IsCut(element, content);
    if (!content.edits) return has_new_text;
    // Paths and images can't stand within a text object. An addition due at 5 waits when elements
    // 4 to 7 are a text with its begin and end, and goes in front of 8.
    content.can_add = !was_in_text;
    const auto item = content.edits->items.find(content.number);
    content.item = item == content.edits->items.end() ? nullptr : item->second;
    if (type == Element::e_form) m_form = content.item;
    // The element behind a moved one counts as touched, since its Decide has to close the move
    // with Q.
    return has_new_text || content.item || content.is_moving || HasMark(content) || HasAddition(content);
  }

  Fate Decide(Element& element, ElementWriter& out) override {
    Content& content = m_contents.back();
    const bool has_written = WriteWaiting(content, out);
    const PageItem* const item = content.item;
    // New marks take the place of the old ones, which are dropped wherever they stand; a hyphen
    // mark goes only when the last text has lost all its codes.
    if (!m_texts.marks.empty() && (IsTextMark(element) || (m_has_lost_text && IsHyphenMark(element))))
      return Fate::drop;
    const TextMark* const mark = element.GetType() == Element::e_text ? FindMark(element) : nullptr;
    if (mark) WriteTextMark(*mark, out);
    const Fate stays = has_written ? Fate::insert : mark ? Fate::mark : Fate::keep;
    if (element.GetType() == Element::e_text && (item || FindNewText(element)))
      return WriteText(element, item, out), Fate::replace;
    if (element.GetType() == Element::e_marked_content_begin && WriteMarkWithoutText(element, m_texts, out))
      return Fate::replace;
    if (const Rect* const clip = item ? nullptr : FindClip(element))
      return WriteClip(element, *clip, out), Fate::replace;
    if (!item) return stays;
    if (item->is_removed) {
      // Later elements build on the state that this one sets, so its changes stay though it goes.
      out.WriteGStateChanges(element);
      return Fate::replace;
    }
    if (item->kind == ItemKind::path) return WritePath(element, *item, out), Fate::replace;
    if (item->move.IsIdentity()) return stays;
    // The changes have to stand in front of the q, or the Q behind the element would take them
    // back for the later ones.
    out.WriteGStateChanges(element);
    // The soft mask has to move, too, which a matrix in front of the element wouldn't do, so a new
    // one is built. A form with edits within takes the way below, where the element itself stays.
    if (element.GetXObject() && element.GetGState().GetSoftMask() && !m_edits.contains(item)) {
      StartMasked(element, element.GetGState(), *item);
      out.WritePlacedElement(m_builder.CreateImage(*element.GetXObject(), GetLocalMove(element, *item)));
      return Fate::replace;
    }
    Write(ToOperators(GetLocalMove(element, *item)), out);
    content.is_moving = true;
    return Fate::insert;
  }

private:
  struct Content {
    const SDF::Obj* object;
    const ContentEdits* edits;  // null: nothing changes in it
    Matrix2D base;              // from there to the page
    Matrix2D ctm;               // behind the element that is judged
    Matrix2D before{};          // in front of it
    uint32_t next = 0, number = 0;
    const PageItem* item = nullptr;  // that the element belongs to, when it changes
    // Both run forward only, so the lists have to be in the order of their places.
    size_t next_addition = 0, next_mark = 0;
    bool is_in_text = false, can_add = true;
    std::optional<Rect> text_room{};  // of edited text, on the page
    bool is_cut = false;              // something else in it
    bool is_moving = false;           // the transformation of the last element is still open
  };

  const std::vector<CodeEdit>* FindNewText(const Element& text) const {
    if (m_texts.texts.empty()) return nullptr;
    const auto found = m_texts.texts.find(GetTextKey(text));
    return found == m_texts.texts.end() ? nullptr : &found->second;
  }

  bool HasLostAll(const Element& text) const {
    const std::vector<CodeEdit>* const edits = FindNewText(text);
    return edits && std::ranges::all_of(*edits, &CodeEdit::is_gone);
  }

  const TextMark* FindMark(const Element& text) const {
    if (m_texts.marks.empty()) return nullptr;
    const auto found = m_texts.marks.find(GetTextKey(text));
    return found == m_texts.marks.end() ? nullptr : &found->second;
  }

  static Rect GetFormBox(const SDF::Obj& form, const Matrix2D& place) {
    const Rect box = SDF::RectArray(SDF::FindArray(&form, SDF::N::BBox));
    return BoxOf(ToQuad(box, place));
  }

  // Whether the form that it is in shows only a part of it
  static bool IsCut(const Element& element, const Content& content) {
    // In units of the page: with a form box that ends at 100, a path up to 100.4 fits in and one
    // up to 100.6 is cut.
    constexpr double kOff = 0.5;
    const Element::Type type = element.GetType();
    Rect box;
    if (type == Element::e_text || type == Element::e_form || !IsPaintingElement(element) || !element.GetBBox(box) ||
        !SDF::HasName(content.object, SDF::N::Subtype, SDF::N::Form))
      return false;
    const Rect form = GetFormBox(*content.object, content.base);
    return box.x1 < form.x1 - kOff || box.y1 < form.y1 - kOff || box.x2 > form.x2 + kOff || box.y2 > form.y2 + kOff;
  }

  const Rect* FindClip(const Element& path) const {
    if (m_texts.clips.empty() || !path.IsClippingPath()) return nullptr;
    const auto found = m_texts.clips.find(GetClipKey(path));
    return found == m_texts.clips.end() ? nullptr : &found->second;
  }

  // Forms may hold some.
  bool HasNewText(const Element& element) const {
    const Element::Type type = element.GetType();
    if (type == Element::e_marked_content_begin)
      return !m_texts.old_texts.empty() && m_texts.old_texts.contains(GetReplacementText(element));
    if (type == Element::e_marked_content_point)
      return !m_texts.marks.empty() && (IsTextMark(element) || (m_has_lost_text && IsHyphenMark(element)));
    if (type == Element::e_form) return !m_texts.texts.empty();
    if (type == Element::e_path) return FindClip(element);
    return type == Element::e_text && (FindNewText(element) || FindMark(element));
  }

  static bool HasMark(const Content& content) {
    const std::vector<ContentEdits::Mark>& marks = content.edits->marks;
    return content.next_mark < marks.size() && marks[content.next_mark].before <= content.number;
  }

  static bool HasAddition(const Content& content) {
    const std::vector<ContentEdits::Addition>& additions = content.edits->additions;
    return content.can_add && content.next_addition < additions.size() &&
           additions[content.next_addition].before <= content.number;
  }

  // What has to stand in front of the element
  bool WriteWaiting(Content& content, ElementWriter& out) {
    if (!content.edits) return false;
    const bool was_moving = std::exchange(content.is_moving, false);
    // The move of the last element ends first, or the marks and additions would come under it.
    if (was_moving) Write("Q\r", out);
    bool has_written = was_moving;
    for (; HasMark(content); ++content.next_mark, has_written = true) {
      const ContentEdits::Mark& mark = content.edits->marks[content.next_mark];
      Write(ToOperator(mark.mark, mark.id), out);
    }
    for (; HasAddition(content); ++content.next_addition, has_written = true) {
      const PageItem& item = *content.edits->additions[content.next_addition].item;
      if (item.is_lifted)
        Write(ToOperator(LiftedMark::place, item.id), out);
      else
        Draw(item, content.before, out);
    }
    return has_written;
  }

  static void Write(const std::string& operators, ElementWriter& out) {
    out.Flush();
    out.WriteBuffer(operators);
  }

  void Draw(const PageItem& item, const Matrix2D& ctm, ElementWriter& out) {
    m_builder.Reset(&*item.state, &ctm);
    if (item.kind == ItemKind::text) return DrawText(item, out);
    // The writer's matrix is taken out and the item's own put in. Where the content is doubled in
    // size, an item at 100 that moves by 10 gets a shift by 55 and half the scale.
    const Matrix2D place = ctm.Inverse() * item.move * item.state->GetCTM();
    if (item.kind != ItemKind::path) return out.WritePlacedElement(m_builder.CreateImage(*item.object, place));
    ShadowElement path(m_builder.CreatePath(item.points, item.codes));
    MovePath(path, place);
    path.SetPathFill(item.IsFilled());
    path.SetPathStroke(item.IsStroked());
    path.SetWindingFill(item.paint != PaintCode::even_odd_fill && item.paint != PaintCode::even_odd_fill_stroke);
    out.WritePlacedElement(path);
  }

  void DrawText(const PageItem& item, ElementWriter& out) {
    const auto text = m_texts.placed.find(item.id);
    if (text == m_texts.placed.end()) return;
    // The group keeps the state that the text sets away from the elements behind it.
    out.WriteElement(m_builder.CreateGroupBegin());
    WritePlacedText(text->second, item.move, m_builder, out);
    out.WriteElement(m_builder.CreateGroupEnd());
  }

  static std::string ToOperators(const Matrix2D& m) {
    std::string text = "q ";
    for (const double number : {m.m_a, m.m_b, m.m_c, m.m_d, m.m_h, m.m_v}) text += FormatDouble(number) + ' ';
    return text + "cm\r";
  }

  // The move as it is in the space that the element is drawn in
  static Matrix2D GetLocalMove(const Element& element, const PageItem& item) {
    // CTM times the result is the move times CTM. Under a matrix that doubles, a move by 10 on the
    // page becomes a shift by 5.
    return element.GetCTM().Inverse() * item.move * element.GetCTM();
  }

  void SetState(Element& element, const PageItem& item) {
    GState& state = element.GetGState();
    if (item.has_new_fill) {
      // The space has to come first: setting one brings back its initial colour.
      state.SetFillColorSpace(item.state->GetFillColorSpace());
      state.SetFillColor(item.state->GetFillColor());
    }
    if (item.has_new_stroke) {
      state.SetStrokeColorSpace(item.state->GetStrokeColorSpace());
      state.SetStrokeColor(item.state->GetStrokeColor());
    }
    if (item.has_new_width) state.SetLineWidth(item.state->GetLineWidth());
    if (item.kind == ItemKind::text && item.has_new_paint) state.SetTextRenderMode(item.state->GetTextRenderMode());
    if (!item.move.IsIdentity()) {
      // A pattern's matrix leads into the space of its content and not into that of the element,
      // so the CTM at the element doesn't count here.
      const Matrix2D& base = m_contents.back().base;
      m_patterns.Move(state, base.Inverse() * item.move * base);
    }
  }

  // A soft mask moves with what it lies over. The builder begins where the element is.
  void StartMasked(const Element& element, const GState& look, const PageItem& item) {
    GStateImpl state(look);
    const SoftMask mask = *look.GetSoftMask();
    state.ClearChangeList();
    state.SetSoftMask(&mask, item.move * look.GetSoftMaskTransform());
    m_builder.Reset(&state, &element.GetCTM());
  }

  void WritePath(Element& element, const PageItem& item, ElementWriter& out) {
    out.WriteGStateChanges(element);
    ShadowElement path(element);
    SetState(path, item);
    if (item.has_new_paint) {
      path.SetPathFill(item.IsFilled());
      path.SetPathStroke(item.IsStroked());
      path.SetWindingFill(item.paint != PaintCode::even_odd_fill && item.paint != PaintCode::even_odd_fill_stroke);
    }
    if (!item.move.IsIdentity()) MovePath(path, GetLocalMove(element, item));
    // WritePlacedElement closes a group around what it writes, and a clip would end with it, so
    // clipping paths go the plain way.
    if (item.move.IsIdentity() || !path.GetGState().GetSoftMask() || path.IsClippingPath())
      return out.WriteElement(path);
    StartMasked(element, path.GetGState(), item);
    Element& masked = m_builder.CreatePath(path.GetPathPoints(), path.GetPathTypes());
    masked.SetPathFill(path.IsFilled());
    masked.SetPathStroke(path.IsStroked());
    masked.SetWindingFill(path.IsWindingFill());
    out.WritePlacedElement(masked);
  }

  static void MovePath(ShadowElement& path, const Matrix2D& move) {
    std::vector<uint8_t> codes;
    std::vector<double> points;
    const auto add = [&](double x, double y) {
      move.Mult(&x, &y);
      points.insert(points.end(), {x, y});
    };
    const double* p = path.GetPathPoints().data();
    for (const uint8_t code : path.GetPathTypes()) {
      const int count = GetPointNumbers(code);
      // A turned rectangle is none any more, so it becomes its corners: 10 20 30 40 gives 10 20,
      // 40 20, 40 60 and 10 60 before they are moved.
      if (code == e_rect) {
        codes.insert(codes.end(), {e_moveto, e_lineto, e_lineto, e_lineto, e_closepath});
        add(p[0], p[1]);
        add(p[0] + p[2], p[1]);
        add(p[0] + p[2], p[1] + p[3]);
        add(p[0], p[1] + p[3]);
      } else {
        codes.push_back(code);
        for (int i = 0; i < count; i += 2) add(p[i], p[i + 1]);
      }
      p += count;
    }
    // Set only now, as p reads the path's own points during the loop.
    path.SetPathTypes(codes);
    path.SetPathPoints(points);
  }

  void WriteText(Element& element, const PageItem* item, ElementWriter& out) {
    const std::vector<CodeEdit>* const edits = FindNewText(element);
    out.WriteGStateChanges(element);
    if (item && item->is_removed) return;
    ShadowElement text(element);
    if (item) SetState(text, *item);
    if (item && !item->move.IsIdentity()) text.SetTextMatrix(GetLocalMove(element, *item) * element.GetTextMatrix());
    if (edits) {
      if (const auto room = m_texts.rooms.find(GetTextKey(element)); room != m_texts.rooms.end())
        Extend(m_contents.back().text_room, room->second);
      // The old text matrix goes along, as the shifts of the edits count from where the codes
      // stood, whatever move the item has.
      return WriteEditedText(text, element.GetTextMatrix(), *edits, out);
    }
    size_t count = 0;
    for (CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next()) ++count;
    WriteGlyphs(text, std::vector<bool>(count, true), out);
  }

  EditsByForm m_edits;
  const TextEdits& m_texts;
  OwnObjects& m_objects;
  std::vector<Content> m_contents;
  const SDF::Obj* m_ended = nullptr;  // the last content
  std::optional<Rect> m_ended_room;   // of its edited text, in its own space
  const PageItem* m_form = nullptr;   // that the last element draws, when something in it changes
  bool m_has_lost_text = false;       // the last text
  ElementBuilder m_builder;
  // Shared by all items of the page, so that those with the same pattern and move get one copy.
  MovedPatterns m_patterns;
};

// What lies within a group that goes elsewhere, too, leaves it first.
std::vector<uint32_t> ListLifted(const PageItems& items) {
  std::vector<const PageItem*> lifted;
  for (const PageItem* const item : items.order)
    if (item->is_lifted && !item->is_removed) lifted.push_back(item);
  // Of a group from 3 to 9 and an item in it from 5 to 6, the differences are 6 and 1, so the
  // inner one goes first. Equal ones keep their order.
  std::ranges::stable_sort(lifted, {}, [](const PageItem* item) { return item->last - item->number; });
  std::vector<uint32_t> ids;
  for (const PageItem* const item : lifted) ids.push_back(item->id);
  return ids;
}

}  // namespace

void WriteItems(const Page& page, const PageItems* items, const TextEdits& texts, OwnObjects& objects) {
  // Marks in the content call the styles of paragraphs by their names there.
  const SDF::Obj* const styles = SDF::FindDict(page.FindInheritedAttribute(SDF::N::Resources), kParagraphType);
  // Taken before the rewrite, as the page may have other resources behind it, and put back at the
  // end.
  const SDF::ObjHolder kept_styles(styles ? styles->Clone() : nullptr);
  ItemJudge judge(items, texts, objects);
  objects.Add(page);
  if (!RewritePage(page, judge)) return;
  MarkOwn(*page.GetContents());
  for (const uint32_t id : items ? ListLifted(*items) : std::vector<uint32_t>()) {
    // Each lift writes the content again, so the stream of the step before is noted to be freed,
    // too.
    objects.Add(page);
    MoveLifted(page, id, objects);
    MarkOwn(*page.GetContents());
  }
  if (kept_styles) page.GetResourceDict()->PutCopy(kParagraphType, *kept_styles);
}

}  // namespace qox::PDF::Editor
