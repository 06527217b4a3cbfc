/*
 * Compares each element with the redacted regions and writes what may stay. IsTouched sorts out
 * elements that need no change; for the others, ChooseGlyphs picks the glyphs of a text to keep,
 * and Decide keeps, drops or replaces the rest. The object carries state from one element to the
 * next, namely the clip of a text object and the stack of open marks, so elements have to come in
 * the order of the content. Places and fonts that lost something pile up for the caller to fetch
 * at the end.
 */
#include "tools/redact/ContentRedactor.h"

#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "graphics/vector/PathLines.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ShadowElement.h"
#include "tools/content/ContentWalk.h"
#include "tools/redact/ImageRedaction.h"

namespace qox::PDF {
namespace {

// In PDF, text of mode 3 is neither filled nor stroked, and the modes from 4 on add their glyphs
// to the clip.
constexpr uint32_t kInvisible = 3, kFirstClippingMode = 4;

// Boxes with infinite or undefined numbers can't be compared with areas; glyphs that have them are
// removed.
bool IsFinite(const Rect& r) noexcept {
  return std::isfinite(r.x1) && std::isfinite(r.y1) && std::isfinite(r.x2) && std::isfinite(r.y2);
}

// As a clip, it lets nothing through.
PathParts MakeNothing() { return {{e_rect}, {0, 0, 0, 0}}; }

bool IsPlainClip(const Element& path) {
  const std::span<const uint8_t> codes = path.GetPathTypes();
  return path.IsClippingPath() && !path.IsFilled() && !path.IsStroked() && codes.size() == 1 && codes[0] == e_rect;
}

}  // namespace

// More than a question: it resets and fills the state of the current text object, so no element
// may be skipped. Paths and images without a box count as untouched, but a form without one is
// touched.
bool ContentRedactor::IsTouched(const Element& element) {
  switch (element.GetType()) {
    case Element::e_text_begin:
      // Glyphs clip together, and only from the end of the text object on, so the flags gather
      // over all its texts.
      m_has_lost_clip = m_has_clip = false;
      return false;
    case Element::e_text_end:
      // If even one clipping text kept glyphs, these still limit what follows, and nothing has to
      // be added.
      return m_has_lost_clip && !m_has_clip;
    case Element::e_text:
      return IsTextTouched(element);
    case Element::e_marked_content_begin:
    case Element::e_marked_content_end:
    case Element::e_marked_content_point:
      return true;
    case Element::e_path:
      // Other copies of a cell show it anyway, and a rectangle that only clips tells nothing.
      if (tiling || IsPlainClip(element)) return false;
      [[fallthrough]];
    case Element::e_image:
    case Element::e_inline_image: {
      Rect box;
      return element.GetBBox(box) && Judge(box) != Regions::e_keep;
    }
    case Element::e_shading:
      return !tiling;
    case Element::e_form: {  // what it shows may lie anywhere when it has no bounds
      Rect box;
      return tiling || !element.GetBBox(box) || Judge(box) != Regions::e_keep;
    }
    default:
      return false;
  }
}

// Leaves the placed glyphs in m_glyphs and a verdict for each in m_are_kept, which ChooseGlyphs
// uses.
bool ContentRedactor::IsTextTouched(const Element& text) {
  PlaceGlyphs(text, m_glyphs);
  const uint32_t mode = text.GetGState().GetTextRenderMode();
  std::optional<Rect> all;
  for (const PlacedGlyph& glyph : m_glyphs) {
    Extend(all, BoxOf(glyph.quad));
    Extend(all, BoxOf(glyph.cell));
  }
  const bool is_apart = all && IsFinite(*all) && !tiling && m_regions.Judge(*all) == Regions::e_keep;
  // When the box around the whole text is clear of the areas, all glyphs are marked as kept here
  // and the loop below has nothing to do: for five glyphs it starts at 5. Otherwise it starts at 0
  // and judges each.
  m_are_kept.assign(is_apart ? m_glyphs.size() : 0, true);
  for (size_t i = m_are_kept.size(); i < m_glyphs.size(); ++i) {
    // A glyph stays only if its quad and, outside of patterns, its cell both pass. For visible
    // text the quad is judged by the greater part, for invisible text strictly.
    const Rect box = BoxOf(m_glyphs[i].quad);
    // Callers have their areas from the text of the page, whose boxes a tall bracket reaches far beyond.
    m_are_kept.push_back(IsFinite(box) && Judge(box, mode != kInvisible) == Regions::e_keep &&
                         (tiling || m_regions.JudgeByPositive(BoxOf(m_glyphs[i].cell), true) == Regions::e_keep));
  }
  const bool is_kept = std::find(m_are_kept.begin(), m_are_kept.end(), false) == m_are_kept.end();
  if (mode >= kFirstClippingMode) {
    const bool has_some = std::find(m_are_kept.begin(), m_are_kept.end(), true) != m_are_kept.end();
    m_has_clip |= has_some;
    m_has_lost_clip |= !has_some;
  }
  return !is_kept;
}

// Where a method has written the element's remains to `out` itself, it answers Fate::replace.
Fate ContentRedactor::Decide(Element& element, ElementWriter& out) {
  switch (element.GetType()) {
    case Element::e_text_end:
      return DecideTextEnd(element, out);
    case Element::e_marked_content_begin:
    case Element::e_marked_content_end:
    case Element::e_marked_content_point:
      return DecideMark(element);
    case Element::e_path:
      return DecidePath(element, out);
    case Element::e_image:
    case Element::e_inline_image:
      return DecideImage(element, out);
    case Element::e_shading:
      return DecideShading(element, out);
    default:
      return Fate::keep;  // what a form holds is judged for itself
  }
}

std::vector<bool> ContentRedactor::ChooseGlyphs(const Element& text) {
  IsTextTouched(text);  // once more: text within its pattern may have been judged meanwhile
  // Other fonts than embedded subsets don't tell what they were used for.
  const Font& font = text.GetGState().GetFont();
  SDF::Indirect* const object = AsIndirect(font.GetSDFObj());
  if (object && (font.GetType() == Font::e_Type3 || (font.IsSubsetted() && font.IsEmbedded()))) m_fonts.insert(object);
  bool shows = false;
  // Spaces alone show nothing, so losing them leaves no place to report.
  for (size_t i = 0; i < m_glyphs.size(); ++i) shows |= !m_are_kept[i] && m_glyphs[i].code != ' ';
  if (shows && !tiling && text.GetGState().GetTextRenderMode() != kInvisible) {
    std::optional<Rect> box;
    // The place reported is that of the whole text element, with the glyphs that stay.
    for (const PlacedGlyph& glyph : m_glyphs) Extend(box, BoxOf(glyph.quad));
    m_removed.push_back(ToQuad(*box, {}));
  }
  return m_are_kept;
}

// All that clipped has gone: what comes behind it still must not show.
Fate ContentRedactor::DecideTextEnd(Element& end, ElementWriter& out) {
  // The end goes first, since a path may not stand within a text object.
  out.WriteElement(end);
  ElementBuilder builder;
  builder.Reset(&end.GetGState());
  const PathParts parts = MakeNothing();
  Element& nothing = builder.CreatePath(parts.points, parts.codes);
  nothing.SetPathClip(true);
  out.WriteElement(nothing);
  return Fate::replace;
}

// Marks tell of the content that they hold, but for those that put it on layers.
Fate ContentRedactor::DecideMark(const Element& mark) {
  if (mark.GetType() == Element::e_marked_content_point) return Fate::drop;
  if (mark.GetType() == Element::e_marked_content_begin) {
    const SDF::Obj* const tag = mark.GetMCTag();
    // Each begin pushes its fate and each end pops it, so that pairs stay or go together. With a
    // /Span around an /OC, the stack is false, true: the first end stays, the second goes. An end
    // without a begin is dropped.
    m_marks.push_back(tag && tag->IsName("OC"));
    return m_marks.back() ? Fate::keep : Fate::drop;
  }
  if (m_marks.empty()) return Fate::drop;
  const bool stays = m_marks.back();
  m_marks.pop_back();
  return stays ? Fate::keep : Fate::drop;
}

Fate ContentRedactor::DecidePath(Element& path, ElementWriter& out) {
  const Matrix2D& ctm = path.GetCTM();
  // The path is cut in its own coordinates, so the areas are brought there and the CTM can stay as
  // it is.
  const Matrix2D from_page = ctm.Inverse();
  CurveFlattener flattener;
  // Curves must be as fine as their size on the page demands. For a plain scaling by 2 this is
  // hypot(2, 2) * 0.7071 = 2.
  flattener.SetScale(std::hypot(ctm.m_a + ctm.m_b, ctm.m_c + ctm.m_d) * 0.707106781);
  PathStorage lines;
  AddLines({path.GetPathTypes(), path.GetPathPoints()}, {}, lines, flattener);
  // Frames lie around most areas.
  const bool is_area = path.IsFilled() || path.IsClippingPath();
  // In units of the page. A width of 0 is still a line, so -1 tells that there is none.
  const double width = path.IsStroked() ? std::abs(path.GetGState().GetLineWidth()) * GetSize(ctm) : -1;
  const bool is_winding = path.IsFilled() ? path.IsWindingFill() : path.IsClipWindingFill();
  if (!m_regions.Touches(lines, is_area, is_winding, width, from_page)) return Fate::keep;

  // Fill and stroke are cut apart from each other: stroking the cut area would draw new lines
  // along the edges of the redaction.
  PathStorage area, strokes;
  if (path.IsFilled()) {
    area = lines;
    m_regions.CutAway(area, path.IsWindingFill(), from_page);
  }
  if (path.IsStroked()) {
    strokes = lines;
    m_regions.CutAwayLines(strokes, from_page);
  }
  if (area.IsEmpty()) LeaveOutPattern(path.GetGState(), true);
  if (strokes.IsEmpty()) LeaveOutPattern(path.GetGState(), false);

  enum Use : uint8_t { e_fill, e_stroke, e_clip };
  bool has_rest = false;
  // Writes one part with a single use, and the changes of the graphics state once, before the
  // first part. Fill, stroke and clip follow in the order in which PDF applies them to one path.
  const auto write = [&](const PathParts& parts, Use use) {
    if (!std::exchange(has_rest, true)) out.WriteGStateChanges(path);
    ShadowElement rest(path);
    rest.SetPathTypes(parts.codes);
    rest.SetPathPoints(parts.points);
    rest.SetPathFill(use == e_fill);
    rest.SetPathStroke(use == e_stroke);
    rest.SetPathClip(use == e_clip);
    out.WriteElement(rest);
  };
  if (!area.IsEmpty()) write(ToParts(area), e_fill);
  if (!strokes.IsEmpty()) write(ToParts(strokes), e_stroke);
  if (path.IsClippingPath()) {
    // This cuts `lines` itself, which is possible only now that fill and stroke have their copies.
    // A clip that loses everything is still written, as an empty one, or the content after it
    // would show unclipped.
    m_regions.CutAway(lines, path.IsClipWindingFill(), from_page);
    write(lines.IsEmpty() ? MakeNothing() : ToParts(lines), e_clip);
  }
  return has_rest ? Fate::replace : Fate::drop;  // its pattern, too, unless others show that
}

Fate ContentRedactor::DecideImage(Element& image, ElementWriter& out) {
  Rect box;
  // IsTouched has already found a box for this image.
  image.GetBBox(box);
  if (!tiling) m_removed.push_back(ToQuad(box, {}));
  if (!tiling && Judge(box) == Regions::e_remove) return Fate::drop;
  SDF::Obj* const redacted = RedactImage(image, m_regions, tiling, m_color, m_doc);
  // An image that couldn't be redacted goes as a whole rather than staying as it was.
  if (!redacted) return Fate::drop;
  if (image.GetType() == Element::e_image) {
    image.SetXObject(redacted);
    out.WriteElement(image);
    return Fate::replace;
  }
  // An inline image has no object to exchange, so a new element draws the redacted one in the same
  // graphics state.
  out.WriteGStateChanges(image);
  ElementBuilder builder;
  builder.Reset(&image.GetGState());
  out.WriteElement(builder.CreateImage(*redacted));
  return Fate::replace;
}

// It fills all that the clip lets through, so it needs a narrower one.
Fate ContentRedactor::DecideShading(Element& shading, ElementWriter& out) {
  constexpr double kFar = 1e5;
  const Matrix2D from_page = shading.GetCTM().Inverse();
  PathStorage area;
  // A square that reaches 100000 units to each side of the page's origin stands for "everywhere";
  // the areas are then cut out of it.
  AddQuad(ToQuad({-kFar, -kFar, kFar, kFar}, from_page), area);
  m_regions.CutAway(area, true, from_page);
  const PathParts parts = ToParts(area);
  out.WriteGStateChanges(shading);
  ElementBuilder builder;
  builder.Reset(&shading.GetGState());
  // The group ends the narrower clip right after the shading, so later elements don't get it.
  out.WriteElement(builder.CreateGroupBegin());
  Element& clip = builder.CreatePath(parts.points, parts.codes);
  clip.SetPathClip(true);
  out.WriteElement(clip);
  out.WriteElement(shading);
  out.WriteElement(builder.CreateGroupEnd());
  return Fate::replace;
}

}  // namespace qox::PDF
