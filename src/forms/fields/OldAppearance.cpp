/*
 * Copies an existing appearance stream around a new text. Find reads the stream through to see
 * whether its frame and its place for the text can be reused, and gives nothing if not. After
 * that, WriteUpToText copies up to the opening mark, the caller writes its text, and WriteRest
 * copies what remains. Both go on with the same reader and the same count of open marks, so they
 * must be called once each and in this order.
 */
#include "forms/fields/OldAppearance.h"

#include <cmath>

#include "sdf/objects/Lookup.h"
#include "sdf/objects/RectArray.h"

namespace qox::PDF {
namespace {

// Relies on the types of text lying together in the enum, between these two.
bool IsText(const Element& element) {
  const Element::Type type = element.GetType();
  return type >= Element::e_text_begin && type <= Element::e_text_end;
}

// Makes up for rounding in files, both when boxes are compared and when Find shrinks the room for
// the text.
constexpr double kTolerance = 0.01;

// The box must start at the origin and not just have the right size: for 100 by 20, a BBox of 0 0
// 100.005 20 fits, but 10 10 110 30 doesn't.
bool Fits(SDF::Obj& form, const UprightBox& box) {
  SDF::Obj* const sides = SDF::FindArray(&form, SDF::N::BBox);
  if (!sides) return false;
  Rect area = SDF::RectArray(sides);
  area.Normalize();
  return std::abs(area.x1) <= kTolerance && std::abs(area.y1) <= kTolerance &&
         std::abs(area.x2 - box.width) <= kTolerance && std::abs(area.y2 - box.height) <= kTolerance;
}

bool OpensText(const Element& element) {
  const SDF::Obj* const tag = element.GetType() == Element::e_marked_content_begin ? element.GetMCTag() : nullptr;
  return tag && tag->IsName(kTextTag);
}

// Some programs draw the border between the marks, so that it would go with the text.
bool HasFrameAmongText(SDF::Obj& form, SDF::Obj* resources) {
  ElementReaderImpl reader;
  reader.Begin(form, resources, nullptr, true);
  // The first thing drawn decides. A path behind the end mark counts as well, since WriteRest
  // leaves out paths wherever they stand after the opening mark.
  for (bool is_text = false; const Element* const element = reader.Next();) {
    const Element::Type type = element->GetType();
    const bool is_drawn = type == Element::e_path && (element->IsStroked() || element->IsFilled());
    if (is_drawn || type == Element::e_form || type == Element::e_image) return is_text;
    is_text |= OpensText(*element);
  }
  return false;
}

// Whether a text that is written after the mark would stand where the field has its place for it: nothing moves it or
// cuts it off.
bool HasRoomForText(SDF::Obj& form, const Rect& room, SDF::Obj* resources) {
  ElementReaderImpl reader;
  reader.Begin(form, resources, nullptr, true);
  std::vector<Rect> clips{room};  // what shows of the room, by open groups
  while (Element* const element = reader.Next()) {
    const Element::Type type = element->GetType();
    if (type == Element::e_group_begin) clips.push_back(clips.back());
    if (type == Element::e_group_end && clips.size() > 1) clips.pop_back();
    if (OpensText(*element)) return element->GetCTM().IsIdentity() && clips.back().Equals(room);
    Rect clip;
    // A clip at least as large as the room leaves it as it is; one that misses it, or has no box,
    // leaves nothing. The end of a group brings back what showed before it.
    if (type != Element::e_path || !element->IsClippingPath()) continue;
    if (!element->GetBBox(clip) || !clips.back().IntersectRect(clip, Rect(clips.back()))) clips.back() = {};
  }
  // Without a mark there is no place to check: WriteUpToText sets one behind everything else.
  return true;
}

}  // namespace

std::unique_ptr<OldAppearance> OldAppearance::Find(const Widget& widget, const UprightBox& box, SDF::Obj* resources) {
  SDF::Obj* const form = SDF::FindLive(SDF::FindDict(widget.GetSDFObj(), SDF::N::AP), SDF::N::N);
  if (!form || !form->IsStream() || SDF::FindLive(form, kOwnAppearance) || !Fits(*form, box)) return nullptr;
  Rect room = box.GetRect();
  // A clip that runs right along the border would differ from the room by rounding alone; the
  // tolerance puts the room just inside of it.
  const double border = GetFrameWidth(widget) + kTolerance;
  room.Inflate(-border, -border);
  if (HasFrameAmongText(*form, resources) || !HasRoomForText(*form, room, resources)) return nullptr;
  return std::unique_ptr<OldAppearance>(new OldAppearance(*form, resources));
}

OldAppearance::OldAppearance(SDF::Obj& form, SDF::Obj* resources) { m_reader.Begin(form, resources, nullptr, true); }

// Returns whether the element was written. Text is dropped outside of the marks, too.
bool OldAppearance::WriteUnlessText(Element& element, ElementWriter& writer) {
  if (IsText(element)) {
    // Text that is left out may be the first thing in a system of coordinates that holds for others, too.
    const bool moves = element.GetType() == Element::e_text_begin && !element.GetGState().GetTransform().IsIdentity();
    if (moves) writer.WriteGStateChanges(element);
    return false;
  }
  if (element.GetType() == Element::e_marked_content_begin) ++m_open_marks;
  // An end without a beginning is dropped, and the count goes back to 0, or else the next mark
  // would be taken for closed.
  if (element.GetType() == Element::e_marked_content_end && --m_open_marks < 0) return m_open_marks = 0, false;
  writer.WriteElement(element);
  return true;
}

void OldAppearance::WriteUpToText(AppearanceStream& appearance) {
  while (Element* const element = m_reader.Next()) {
    // Writing comes first in the test, so that the opening mark itself is in the output before the
    // new text.
    if (WriteUnlessText(*element, appearance.writer) && OpensText(*element)) return;
  }
  // Counted like a copied mark, so that WriteRest closes it.
  ++m_open_marks;
  appearance.writer.WriteElement(appearance.builder.CreateMarkedContentBegin(kTextTag));
}

void OldAppearance::WriteRest(AppearanceStream& appearance) {
  while (Element* const element = m_reader.Next()) {
    const Element::Type type = element->GetType();
    // Groups still go through, so that those opened before the text get their ends.
    if (type != Element::e_path && type != Element::e_form) WriteUnlessText(*element, appearance.writer);
  }
  // Closes what the old stream left open; after a well-paired one the count is 0 already.
  for (; m_open_marks > 0; --m_open_marks) appearance.writer.WriteElement(appearance.builder.CreateMarkedContentEnd());
}

}  // namespace qox::PDF
