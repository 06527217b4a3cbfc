/*
 * Reads and writes the entries of line annotations: end points, endings, leader lines, caption and
 * intent. The array setters first fill a short array with neutral values, so that one element can
 * be set without the other. Most getters answer with a default when an entry is missing, but the
 * end point is required and raises an exception. Resizing reads both points, changes the rectangle
 * and then writes the moved points back.
 */
#include "annots/shapes/Line.h"

#include "annots/PointArray.h"
#include "annots/shapes/LineEndings.h"
#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr char kLength[] = "LL", kExtension[] = "LLE", kOffset[] = "LLO", kCaption[] = "Cap", kPosition[] = "CP",
               kTextOffsets[] = "CO";
constexpr const char* kIntents[] = {"LineArrow", "LineDimension"};

double ReadNumber(const Obj& dict, SDF::Key key) {
  const Obj* const number = dict.FindObj(key);
  return number ? number->GetNumber() : 0;
}

}  // namespace

LineEnding EndedLine::GetEnding(size_t index) const {
  const Obj* const endings = SDF::FindArray(&Dict(), "LE");
  // A missing or short array hands over null, so ReadLineEnding decides what such an ending is.
  return ReadLineEnding(endings && index < endings->Size() ? endings->GetAt(index) : nullptr);
}

void EndedLine::SetEnding(size_t index, LineEnding ending) {
  // Both places are filled with "None" first, so that setting only the end leaves the start
  // without an ending.
  Obj& endings = SDF::GetOrCreateArray(Dict(), "LE");
  while (endings.Size() < 2) endings.PushBackName("None");
  endings.Replace(index, new SDF::Name(GetLineEndingName(ending)));
}

Line Line::Create(SDF::Document& doc, const Rect& rect) {
  Line line(Annot::Create(doc, e_line, rect).GetSDFObj());
  line.SetColor(ColorPt(1, 0, 0));
  // The start goes first because its setter extends /L to four numbers, which makes room for the
  // end.
  line.SetStartPoint({rect.x1, rect.y1});
  line.SetEndPoint({rect.x2, rect.y2});
  return line;
}

Point Line::GetStartPoint() const {
  const Obj* const ends = Dict().FindObj(N::L);
  // Fewer than two numbers give (-1, -1) rather than an exception, unlike GetEndPoint.
  if (!ends || !ends->IsArray() || ends->Size() < 2) return {-1, -1};
  return {ends->GetAt(0)->GetNumber(), ends->GetAt(1)->GetNumber()};
}

Point Line::GetEndPoint() const {
  const Obj* const ends = Dict().FindObj(N::L);
  // Three numbers are enough, and the missing y is then 0: [10 20 30] ends at (30, 0).
  QOX_REQUIRE(ends && ends->IsArray() && ends->Size() > 2,
              "Line annotation does not have a correct L entry, which is required.");
  return {ends->GetAt(2)->GetNumber(), ends->Size() > 3 ? ends->GetAt(3)->GetNumber() : 0};
}

void Line::SetStartPoint(Point point) {
  Obj& ends = SDF::GetOrCreateArray(Dict(), N::L);
  while (ends.Size() < 4) ends.PushBackNumber(0);
  PutPoint(ends, 0, point);
  IncludeRect({point.x, point.y, point.x, point.y});
}

void Line::SetEndPoint(Point point) {
  Obj& ends = SDF::GetOrCreateArray(Dict(), N::L);
  PutPoint(ends, 1, point);
  IncludeRect({point.x, point.y, point.x, point.y});
}

double Line::GetLeaderLineLength() const { return ReadNumber(Dict(), kLength); }
void Line::SetLeaderLineLength(double length) { Dict().PutNumber(kLength, length); }
double Line::GetLeaderLineExtensionLength() const { return ReadNumber(Dict(), kExtension); }
void Line::SetLeaderLineExtensionLength(double length) { Dict().PutNumber(kExtension, length); }
double Line::GetLeaderLineOffset() const { return ReadNumber(Dict(), kOffset); }
void Line::SetLeaderLineOffset(double offset) { Dict().PutNumber(kOffset, offset); }

Line::IntentType Line::GetIntentType() const {
  const Obj* const intent = Dict().FindObj(N::IT);
  // An intent without a place in kIntents, or none at all, is e_other_intent.
  for (uint32_t i = 0; intent && i < std::size(kIntents); ++i)
    if (StringRef(intent->GetName()) == kIntents[i]) return IntentType(i);
  return e_other_intent;
}
void Line::SetIntentType(IntentType intent) {
  Obj& dict = Dict();
  // e_other_intent has no name to write, so passing it leaves the present /IT as it is.
  if (intent < std::size(kIntents)) dict.PutName(N::IT, kIntents[intent]);
}

bool Line::GetShowCaption() const {
  const Obj* const shown = Dict().FindObj(kCaption);
  return shown && shown->GetBool();
}
void Line::SetShowCaption(bool shown) { Dict().PutBool(kCaption, shown); }
Line::CaptionPosition Line::GetCaptionPosition() const {
  // Whatever is not "Top" counts as inline, a missing entry included.
  return SDF::HasName(&Dict(), kPosition, "Top") ? e_top : e_inline;
}
void Line::SetCaptionPosition(CaptionPosition position) {
  Obj& dict = Dict();
  // Checked before the write, so a bad value leaves the dictionary unchanged.
  QOX_REQUIRE(position <= e_top, "unrecognized enum value passed.");
  dict.PutName(kPosition, position == e_top ? "Top" : "Inline");
}

double Line::GetTextOffset(size_t index) const {
  const Obj* const offsets = SDF::FindArray(&Dict(), kTextOffsets);
  // Index 0 is the offset along the line and 1 the one across it; what is missing counts as 0.
  return offsets && index < offsets->Size() ? offsets->GetAt(index)->GetNumber() : 0;
}
void Line::SetTextOffset(size_t index, double offset) {
  Obj& offsets = SDF::GetOrCreateArray(Dict(), kTextOffsets);
  while (offsets.Size() < 2) offsets.PushBackNumber(0);
  offsets.Replace(index, new SDF::Number(offset));
}

void ResizeLine(Annot annot, const Rect& rect) {
  Line line(annot.GetSDFObj());
  // Without end points there is nothing to move, and the rectangle alone changes.
  if (!SDF::FindLive(line.GetSDFObj(), N::L)) return line.SetRect(rect);
  const Rect old = line.GetRect();
  // Both points are read before the rectangle is set, so an /L that GetEndPoint refuses raises
  // while the annotation is still unchanged.
  const Point start = line.GetStartPoint(), end = line.GetEndPoint();
  line.SetRect(rect);
  line.SetStartPoint(MovePoint(start, old, rect));
  line.SetEndPoint(MovePoint(end, old, rect));
}

}  // namespace qox::PDF
