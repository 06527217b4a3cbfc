/*
 * Makes notes and keeps their icon, open flag and review state in the annotation's dictionary.
 * Where an entry is missing the getters fall back, so that a bare note is closed and has the note
 * icon. The default for an empty state depends on the state model, so the model has to be set
 * first.
 */
#include "annots/notes/TextNote.h"

#include "annots/notes/Icons.h"
#include "base/text/EnumNames.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr char kState[] = "State", kStateModel[] = "StateModel";
constexpr double kSize = 20;

}  // namespace

TextNote TextNote::Create(SDF::Document& doc, const Rect& rect) {
  TextNote note(Annot::Create(doc, e_text, rect));
  note.SetFlag(e_no_zoom, true);
  note.SetFlag(e_no_rotate, true);
  return note;
}
TextNote TextNote::Create(SDF::Document& doc, Point corner) {
  return Create(doc, {corner.x, corner.y, corner.x + kSize, corner.y + kSize});
}

bool TextNote::IsOpen() const {
  const Obj* const open = Dict().FindObj(N::Open);
  return open && open->GetBool();
}
void TextNote::SetOpen(bool open) { Dict().PutBool(N::Open, open); }

TextNote::IconType TextNote::GetIcon() const {
  const Obj* const name = Dict().FindObj(N::Name);
  if (name && name->IsName()) return IconType(kTextNoteIcons.GetType(name->GetName()));
  // The icon may also be given as a text string, which is looked up in the same table as a name.
  if (name && name->IsString()) return IconType(kTextNoteIcons.GetType(name->GetUTF8String()));
  return e_note;
}
const char* TextNote::GetIconName() const {
  const Obj* const name = Dict().FindObj(N::Name);
  return name ? name->GetName() : "Note";
}
void TextNote::SetIcon(IconType icon) { SetIcon(kTextNoteIcons.GetName(static_cast<int32_t>(icon))); }
void TextNote::SetIcon(StringRef name) { Dict().PutName(N::Name, name); }

UString TextNote::GetState() const { return SDF::FindText(&Dict(), kState); }
void TextNote::SetState(const UString& state) {
  // The model "Marked" begins with "Unmarked"; another model, or none, begins with "None".
  const UString first = GetStateModel() == UString(u"Marked") ? u"Unmarked" : u"None";
  Dict().PutText(kState, state.Empty() ? first : state);
}
UString TextNote::GetStateModel() const { return SDF::FindText(&Dict(), kStateModel); }
void TextNote::SetStateModel(const UString& model) { Dict().PutText(kStateModel, model); }

// The icon hangs from the upper left corner.
void RefreshTextNote(Annot annot, const RefreshOptions& options) {
  const TextNote::IconType icon = TextNote(annot).GetIcon();
  const Rect rect = annot.GetRect();
  // The icon takes 20 units whatever the size of the rectangle: with x1 = 100 and y2 = 700 it lies
  // from 100 to 120 across and from 680 to 700 up. An unknown icon is drawn as a note.
  DrawIcon(annot, kNoteIcons[icon < TextNote::e_unknown ? icon : TextNote::e_note],
           {rect.x1, rect.y2 - kSize, rect.x1 + kSize, rect.y2}, options);
}

}  // namespace qox::PDF
