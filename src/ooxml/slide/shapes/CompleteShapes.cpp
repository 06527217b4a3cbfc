/*
 * Fills in what the shapes of a page leave open: place, look and text styles from the patterns of
 * layout and master, then the styles of the master and the presentation. Completion walks the
 * groups and drops placeholders that end up without a size. Patterns are applied nearest first and
 * fill gaps, so a nearer one wins over a farther one.
 */
#include "ooxml/slide/shapes/CompleteShapes.h"

#include <algorithm>

#include "io/schema/office/a.h"
#include "io/schema/office/p.h"
#include "ooxml/drawing/objects/ShapeLook.h"

namespace qox::Slides {

namespace {

namespace a = XML::a;
namespace p = XML::p;
using OOXML::DrawingObject;
using XML::Node;
using Kind = DrawingObject::Kind;

void TakeLook(const DrawingObject& pattern, DrawingObject& object) {
  if (!object.look.geometry) object.look.geometry = pattern.look.geometry;
  // Fill and reference go together: a shape that has either takes neither, or a pattern's direct
  // fill could replace the shape's own reference.
  if (!object.look.fill && !object.style.fill) {
    object.look.fill = pattern.look.fill;
    object.style.fill = pattern.style.fill;
  }
  if (!object.style.line) object.style.line = pattern.style.line;
  if (pattern.look.outline) {
    // Outlines are merged rather than replaced: the shape's own goes over a copy of the pattern's,
    // so one that gives a colour alone can still take its width from there.
    OOXML::FlowOutline line = *pattern.look.outline;
    if (object.look.outline) LayOver(line, *object.look.outline);
    object.look.outline = std::move(line);
  }
}

void TakeAfter(const DrawingObject& pattern, DrawingObject& object) {
  OOXML::FlowTransformation& place = object.look.transformation;
  // The place is taken as a whole, and size tells whether there is one. Once a pattern has given a
  // size, later patterns don't change it.
  if (!place.size) place = pattern.look.transformation;
  // Other kinds, such as tables, take nothing but the place.
  if (object.kind != Kind::shape && object.kind != Kind::picture) return;
  TakeLook(pattern, object);
  if (const Node* style = pattern.text_body ? pattern.text_body->Child(a::el::lstStyle) : nullptr)
    object.text_bases.styles.push_back(style);
  if (pattern.body_properties) object.text_bases.rooms.push_back(pattern.body_properties);
}

class Completion {
public:
  Completion(const SlidePage& page, const Node* text_style)
      : m_page(page), m_text_style(text_style), m_background(FindBackground(page)) {
    // Goes down from the page to the first one that has text styles.
    for (const SlidePage* one = &page; one && !m_master_styles; one = one->below) m_master_styles = one->text_styles;
  }

  void Complete(DrawingObject& group) const {
    std::erase_if(group.members, [this](DrawingObject& member) { return !CompleteMember(member); });
  }

private:
  bool CompleteMember(DrawingObject& object) const {
    if (object.kind == Kind::group) Complete(object);
    // Comes before the patterns, so that this fill counts as the shape's own and TakeLook leaves
    // it alone.
    if (object.shows_background) TakeBackground(object);
    const Placeholder key = object.placeholder ? ReadPlaceholder(*object.placeholder) : Placeholder();
    if (object.placeholder)
      for (const DrawingObject* pattern : FindPatterns(m_page, key)) TakeAfter(*pattern, object);
    // Tables use the general styles even as placeholders. The master's otherStyle steps in when
    // the presentation has no default text style.
    if (!object.placeholder || object.kind == Kind::table) {
      AddStyle(m_text_style, object);
      if (!m_text_style) AddStyle(Descend(m_master_styles, p::el::otherStyle), object);
      // A placeholder for which neither it nor a pattern gives a size has no place on the slide
      // and is dropped. Other shapes are kept in any case.
      return !object.placeholder || object.look.transformation.size;
    }
    AddStyle(Descend(m_master_styles, key.role == PlaceholderRole::title     ? p::el::titleStyle
                                      : key.role == PlaceholderRole::content ? p::el::bodyStyle
                                                                             : p::el::otherStyle),
             object);
    // Bases are added from the nearest to the most general: patterns, the master's style for the
    // role, then the presentation's default.
    AddStyle(m_text_style, object);
    return object.look.transformation.size.has_value();
  }

  static void AddStyle(const Node* style, DrawingObject& object) {
    if (style) object.text_bases.styles.push_back(style);
  }

  void TakeBackground(DrawingObject& object) const {
    // Without a background the shape is filled with opaque white.
    object.look.fill = m_background ? m_background->look.fill : OOXML::FlowSolidFill{0xFFFFFFFF, {}, {}};
    object.style.fill = m_background ? m_background->style.fill : std::nullopt;
  }

  const SlidePage& m_page;
  const Node* const m_text_style;
  const DrawingObject* const m_background;
  const Node* m_master_styles = nullptr;
};

}  // namespace

void CompleteShapes(const SlidePage& page, const Node* text_style, DrawingObject& group) {
  Completion(page, text_style).Complete(group);
}

// Gives the nearest background that paints something, or null. One that resolves to no fill lets
// the page below it have its turn. Colours are those of the page asked about, even for a master's
// background. The result points into one of these pages and lives no longer than it.
const DrawingObject* FindBackground(const SlidePage& page) {
  for (const SlidePage* one = &page; one; one = one->below) {
    if (!one->background) continue;
    const OOXML::PaintedFill paint = OOXML::FindFillOf(*one->background, {nullptr, page.GetColors()});
    if (paint.fill && !std::holds_alternative<OOXML::FlowNoFill>(*paint.fill)) return &*one->background;
  }
  return nullptr;
}

}  // namespace qox::Slides
