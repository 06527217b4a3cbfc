/*
 * Reads and writes the entries that all kinds of annotation share, straight in the dictionary, so
 * that several Annot objects on one dictionary agree. The methods reach it through Dict(), which
 * raises an error when it is missing or freed. Create builds a new dictionary with the same
 * setters that callers use. Some setters also remove what their change makes stale: SetRect the
 * rectangle kept from before a turn, SetContents the rich text and the wrapped lines, SetDate the
 * count of changes within a second.
 */
#include "pdf/annot/Annot.h"

#include "base/core/Exception.h"
#include "base/text/EnumNames.h"
#include "base/text/XmlEscape.h"
#include "os/Random.h"
#include "pdf/annot/Markup.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr char kVersion[] = "__qoxVersion";  // counts changes within a second, for who records them

// What is left of rich text without its tags. Each paragraph but the first begins a line.
UString StripTags(StringRef rich_text) {
  const std::string_view text = rich_text.View();
  std::string plain;
  bool is_tag = false;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '<') is_tag = true;
    // Three characters tell "<p>" and "<p " from longer names such as "<pre". For example,
    // "<p>a</p><p>b&amp;c</p>" gives "a", a carriage return and "b&c".
    const std::string_view tag = text[i] == '<' ? text.substr(i, 3) : std::string_view();
    if ((tag == "<p " || tag == "<p>" || tag == "<br") && !plain.empty()) plain += '\r';
    if (!is_tag && text[i] != '>') plain += text[i];
    if (text[i] == '>') is_tag = false;
  }
  // Unescaping comes last. Done earlier, an "&lt;" in the text would become a "<" and be taken for
  // the start of a tag.
  return UString(StringRef(XMLUnescape(plain)));
}

// The annotation whose text a pop-up shows. One step up only: pop-ups may have each other as their parents.
Obj* FindTextHolder(Obj& annot) {
  Obj* const parent = SDF::HasName(&annot, N::Subtype, N::Popup) ? SDF::FindDict(&annot, N::Parent) : nullptr;
  return parent ? parent : &annot;
}

// The flag is unsigned, so the upper bound is enough. The shifts in GetFlag and SetFlag rely on
// this check.
void RequireFlag(Annot::Flag flag) {
  QOX_REQUIRE_AS("flag>=e_invisible && flag<=e_locked_contents", flag <= Annot::e_locked_contents,
                 "Enum value out of range");
}

int64_t ReadInteger(const Obj* number) { return number ? static_cast<int64_t>(number->GetNumber()) : 0; }

}  // namespace

// The default argument is evaluated where Dict() is called, so the error names the calling method
// and not this one.
Obj& Annot::Dict(std::source_location caller) const {
  if (!IsValid()) [[unlikely]]
    Common::Throw("this->IsValid()", caller.line(), caller.file_name(), caller.function_name(),
                  "Operation on invalid object");
  return *m_dict;
}

Annot Annot::Create(SDF::Document& doc, Type type, const Rect& rect) {
  Obj* const dict = doc.CreateIndirectDict();
  dict->PutName(N::Type, N::Annot);
  dict->PutName(N::Subtype, kAnnotationTypes.GetName(static_cast<int32_t>(type)));
  Annot annot(dict);
  annot.SetRect(rect);
  annot.SetFlag(e_print, true);
  Date now;
  now.SetCurrentTime();
  annot.SetDate(now);
  // IsMarkup reads the /Subtype that was put above, so the name has to be there first.
  if (annot.IsMarkup()) Markup(annot).SetCreationDates(now);
  annot.SetUniqueID(os::MakeUUIDText());
  return annot;
}

bool Annot::IsValid() const { return m_dict && !m_dict->IsFree() && m_dict->IsDict(); }

Annot::Type Annot::GetType() const {
  const Obj* const type = Dict().FindObj(N::Subtype);
  return type ? static_cast<Type>(kAnnotationTypes.GetType(type->GetName())) : e_unknown;
}

bool Annot::IsMarkup() const {
  // A kind added to the enumeration counts as markup until it is listed here.
  switch (GetType()) {
    case e_link:
    case e_popup:
    case e_movie:
    case e_widget:
    case e_screen:
    case e_watermark:
    case e_3d:
    case e_rich_media:
    case e_unknown:
      return false;
    default:
      return true;
  }
}

SDF::RectArray Annot::GetUnnormalizedRect() const {
  Obj* const array = Dict().FindObj(N::Rect);
  if (!array || !array->IsArray() || array->Size() != 4) return {-1, -1, -1, -1};
  return SDF::RectArray(array);
}

SDF::RectArray Annot::GetRect() const {
  SDF::RectArray rect = GetUnnormalizedRect();
  rect.Normalize();
  return rect;
}

void Annot::SetRect(const Rect& rect) {
  Rect ordered = rect;
  ordered.Normalize();
  Dict().PutRect(N::Rect, ordered);
  // Whoever wants to keep an unrotated rectangle must therefore store it after calling SetRect, as
  // TurnAppearance does.
  DeleteCustomData(kUnrotatedRect);
}

void Annot::IncludeRect(const Rect& rect) {
  const Rect old = GetRect();
  Rect grown = old;
  grown.AddPoint(rect.x1, rect.y1);
  grown.AddPoint(rect.x2, rect.y2);
  // An unchanged rectangle isn't written, since SetRect would also drop the unrotated one. A
  // rectangle of 0,0,10,10 that includes 5,5,20,8 becomes 0,0,20,10.
  if (!grown.Equals(old)) SetRect(grown);
}

bool Annot::GetFlag(Flag flag) const {
  const Obj& dict = Dict();
  RequireFlag(flag);
  // Flags are bit positions, not masks: e_print is 2, so an /F of 4 gives 4 >> 2 & 1 = 1. Without
  // /F all flags are off.
  return ReadInteger(SDF::FindNumber(&dict, N::F)) >> flag & 1;
}

void Annot::SetFlag(Flag flag, bool on) {
  Obj& dict = Dict();
  RequireFlag(flag);
  const int64_t bit = int64_t{1} << flag, flags = ReadInteger(SDF::FindNumber(&dict, N::F));
  dict.PutNumber(N::F, static_cast<double>(on ? flags | bit : flags & ~bit));
}

UString Annot::GetContents() const {
  const Obj* const holder = FindTextHolder(Dict());
  // A /Contents string wins even when it is empty; rich text is used only when there is no such
  // string.
  const Obj* const text = SDF::FindLive(holder, N::Contents);
  if (text && text->IsString()) return text->GetAsPDFText();
  const Obj* const rich_text = SDF::FindLive(holder, N::RC);
  return rich_text && rich_text->IsString() ? StripTags(rich_text->GetUTF8String()) : UString();
}

// Rich text that says something else would still be drawn, and so would the lines that it was set in.
void Annot::SetContents(const UString& text) {
  Annot holder(FindTextHolder(Dict()));
  // Compared before anything is written, and with the text as it reads. Rich text that already
  // says the same keeps its formatting, even if there was no /Contents.
  if (!(holder.GetContents() == text)) {
    holder.m_dict->Erase(N::RC);
    holder.DeleteCustomData(kWrappedLines);
  }
  holder.m_dict->PutText(N::Contents, text);
}

Date Annot::GetDate() const {
  Date date;
  date.Attach(Dict().FindObj(N::M));
  return date;
}

void Annot::SetDate(Date date) {
  Obj& dict = Dict();
  const Obj* const old = dict.FindObj(N::M);
  // Noted before PutString replaces the entry. A first date starts no count.
  const bool had_date = old;
  const UString before = SDF::FindText(&dict, N::M);
  Obj* const text = dict.PutString(N::M, "");
  date.Update(text);
  if (!had_date) return;
  // PDF dates end at the second. A second change within it leaves the text equal and sets the
  // count to 1, a third to 2; a different date removes the count.
  if (text->GetAsPDFText() == before)
    dict.PutNumber(kVersion, static_cast<double>(ReadInteger(SDF::FindNumber(&dict, kVersion)) + 1));
  else
    dict.Erase(kVersion);
}

Obj* Annot::GetUniqueID() const { return Dict().FindObj(N::NM); }
void Annot::SetUniqueID(StringRef id) { Dict().PutString(N::NM, id); }

Page Annot::GetPage() const { return Dict().FindObj(N::P); }
void Annot::SetPage(Page page) {
  QOX_REQUIRE_AS("page.GetSDFObj()", page.GetSDFObj(), "The value can't be NULL (0)");
  Dict().PutCopy(N::P, *page.GetSDFObj());
}

int32_t Annot::GetStructParent() const { return static_cast<int32_t>(ReadInteger(Dict().FindObj(N::StructParent))); }
void Annot::SetStructParent(int32_t key) { Dict().PutNumber(N::StructParent, key); }

// The /OC of a redaction may be its colour.
Obj* Annot::GetOptionalContent() const {
  Obj* const layer = Dict().FindObj(N::OC);
  return layer && layer->IsArray() ? nullptr : layer;
}

void Annot::SetOptionalContent(Obj* layer) {
  Obj& dict = Dict();
  QOX_REQUIRE(layer, "The value can't be NULL (0)");
  // The layer takes the place of a redaction's colour, so the colour moves to /C first, where
  // FindColor looks next.
  if (const Obj* const color = SDF::FindArray(&dict, N::OC)) dict.PutCopy(N::C, *color);
  dict.PutCopy(N::OC, *layer);
}

}  // namespace qox::PDF
