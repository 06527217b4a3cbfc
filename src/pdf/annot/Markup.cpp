/*
 * Reads and writes the entries that markup annotations share, and keeps /Rect and /RD in step. The
 * content rectangle isn't stored: it is /Rect less the padding in /RD, so changing /Rect alone
 * moves the content. ResizeMarkup and IncludeInRect therefore read the content before they touch
 * /Rect, and set it again afterwards. They do so for the kinds in HasContentRect; for others just
 * /Rect changes.
 */
#include "pdf/annot/Markup.h"

#include "pdf/annot/ColorArray.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr char kRedactionFill[] = "AFC";

// The kinds whose /RD tells where in /Rect their content lies.
bool HasContentRect(const Annot& annot) {
  const Annot::Type type = annot.GetType();
  return type == Annot::e_free_text || type == Annot::e_square || type == Annot::e_circle || type == Annot::e_caret;
}

}  // namespace

UString Markup::GetTitle() const { return SDF::FindText(&Dict(), N::T); }
void Markup::SetTitle(const UString& title) { Dict().PutText(N::T, title); }
UString Markup::GetSubject() const { return SDF::FindText(&Dict(), N::Subj); }
void Markup::SetSubject(const UString& subject) { Dict().PutText(N::Subj, subject); }

Date Markup::GetCreationDates() const {
  Date date;
  date.Attach(Dict().FindObj(N::CreationDate));
  return date;
}
// /CreationDate is first replaced by an empty string, which Update then gets to write the date
// into.
void Markup::SetCreationDates(Date date) { date.Update(Dict().PutString(N::CreationDate, "")); }

Annot Markup::GetPopup() const { return Annot(Dict().FindObj(N::Popup)); }
void Markup::SetPopup(Annot popup) {
  Obj& dict = Dict();
  if (popup.GetSDFObj())
    dict.PutCopy(N::Popup, *popup.GetSDFObj());
  else
    dict.Erase(N::Popup);
}

void Markup::SetOpacity(double opacity) {
  SetStrokeOpacity(opacity);
  SetFillOpacity(opacity);
}

Markup::BorderEffect Markup::GetBorderEffect() const {
  return SDF::HasName(SDF::FindDict(&Dict(), N::BE), N::S, N::C) ? e_cloudy : e_no_effect;
}
void Markup::SetBorderEffect(BorderEffect effect) {
  Obj& border = SDF::GetOrCreateDict(Dict(), N::BE);
  border.PutName(N::S, effect == e_cloudy ? N::C : N::S);
  // Without /I the intensity would read as 0, so a new cloudy border starts with 2. A size that is
  // there stays, also when the effect is turned off.
  if (effect == e_cloudy && !border.FindObj(N::I)) border.PutNumber(N::I, 2);
}
double Markup::GetBorderEffectIntensity() const {
  const Obj* const intensity = SDF::FindNumber(SDF::FindDict(&Dict(), N::BE), N::I);
  return intensity ? intensity->GetNumber() : 0;
}
void Markup::SetBorderEffectIntensity(double intensity) {
  SDF::GetOrCreateDict(Dict(), N::BE).PutNumber(N::I, intensity);
}
bool Markup::HasBorderEffectIntensity() const { return SDF::FindLive(SDF::FindDict(&Dict(), N::BE), N::I); }

Obj* Markup::FindInteriorColor() const {
  const Obj& dict = Dict();
  // A redaction without an /AFC array falls back to /IC. SetInteriorColor writes /AFC for
  // redactions, so a colour set there is found first.
  Obj* const own = Is(e_redact) ? SDF::FindArray(&dict, kRedactionFill) : nullptr;
  return own ? own : dict.FindObj(N::IC);
}
int Markup::GetInteriorColorCompNum() const { return CountComponents(FindInteriorColor()); }
ColorPt Markup::GetInteriorColor() const { return ReadComponents(FindInteriorColor()); }
void Markup::SetInteriorColor(const ColorPt& color, int components) {
  Obj& dict = Dict();
  WriteComponents(dict, Is(e_redact) ? SDF::Key(kRedactionFill) : N::IC, color, components);
}

SDF::RectArray Markup::GetPadding() const { return SDF::RectArray(SDF::FindArray(m_dict, N::RD)); }
void Markup::SetPadding(const Rect& padding) { Dict().PutRect(N::RD, padding); }

Rect Markup::GetContentRect() const {
  const Rect rect = GetRect(), padding = GetPadding();
  // A /Rect of 10 10 110 60 with a padding of 5 on each side gives 15 15 105 55. Padding wider
  // than the rectangle would swap the sides, which Normalize puts in order again.
  Rect content(rect.x1 + padding.x1, rect.y1 + padding.y1, rect.x2 - padding.x2, rect.y2 - padding.y2);
  content.Normalize();
  return content;
}

void Markup::SetContentRect(const Rect& rect) {
  Rect content = rect;
  content.Normalize();
  // /Rect has to grow before the padding is measured: taken from the old rectangle, it would be
  // negative wherever the content sticks out.
  IncludeRect(content);
  const Rect outer = GetRect();
  SetPadding({content.x1 - outer.x1, content.y1 - outer.y1, outer.x2 - content.x2, outer.y2 - content.y2});
}

void ResizeMarkup(Annot annot, const Rect& rect) {
  if (!HasContentRect(annot)) return annot.SetRect(rect);
  Markup markup(annot);
  const Rect old = markup.GetRect(), content = markup.GetContentRect();
  // What had no size can't be scaled: it is moved.
  const double sx = old.x1 == old.x2 ? 1 : (rect.x2 - rect.x1) / (old.x2 - old.x1);
  const double sy = old.y1 == old.y2 ? 1 : (rect.y2 - rect.y1) / (old.y2 - old.y1);
  markup.SetRect(rect);
  // The content keeps its share of the rectangle. If /Rect goes from 0 0 100 50 to 0 0 200 50, sx
  // is 2 and sy 1, and a content of 10 10 90 40 becomes 20 10 180 40.
  markup.SetContentRect({(content.x1 - old.x1) * sx + rect.x1, (content.y1 - old.y1) * sy + rect.y1,
                         (content.x2 - old.x1) * sx + rect.x1, (content.y2 - old.y1) * sy + rect.y1});
}

void IncludeInRect(Markup markup, const Rect& rect) {
  if (!HasContentRect(markup)) return markup.IncludeRect(rect);
  const Rect content = markup.GetContentRect();
  markup.IncludeRect(rect);
  markup.SetContentRect(content);
}

}  // namespace qox::PDF
