/*
 * Reads and changes the entries that say what comes in the place of removed content: a form, or a
 * text with its font, colour and alignment. Setting the text, its font or its size also fills in a
 * default appearance and covering colour where these are missing. The setters for font and size
 * rely on that, as they rewrite operators that must already be there.
 */
#include "annots/marks/Redaction.h"

#include "base/core/Exception.h"
#include "pdf/content/DAParser.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr char kOverlayText[] = "OverlayText", kRepeat[] = "Repeat", kForm[] = "RO";
// The position is the number that /Q has for the same alignment.
constexpr const char* kAlignments[] = {"Left-justified", "Centered", "Right-justified"};

}  // namespace

Obj* Redaction::GetAppFormXO() const { return Dict().FindObj(kForm); }
void Redaction::SetAppFormXO(Obj* form) {
  Obj& dict = Dict();
  QOX_REQUIRE(form, "The value can't be NULL (0)");
  dict.PutCopy(kForm, *form);
}

UString Redaction::GetOverlayText() const { return SDF::FindText(&Dict(), kOverlayText); }
void Redaction::SetOverlayText(const UString& text) {
  Dict().PutText(kOverlayText, text);
  EnsureOverlayDefaults();
}

bool Redaction::GetUseRepeat() const {
  const Obj* const repeat = Dict().FindObj(kRepeat);
  return repeat && repeat->GetBool();
}
void Redaction::SetUseRepeat(bool repeat) { Dict().PutBool(kRepeat, repeat); }

UString Redaction::GetOverlayTextAppearance() const { return SDF::FindText(&Dict(), N::DA); }
void Redaction::SetOverlayTextAppearance(const UString& operators) { Dict().PutText(N::DA, operators); }

void Redaction::SetOverlayTextFont(const UString& name) {
  // Must come first: the next line reads /DA without asking whether it exists.
  EnsureOverlayDefaults();
  const StringRef operators = SDF::BytesOf(*m_dict->FindObj(N::DA));
  m_dict->PutString(N::DA, DAParser().UpdateDAStringFont(operators, name.ConvertToUtf8(), std::nullopt));
}
void Redaction::SetOverlayTextFontSize(double size) {
  Dict();
  QOX_REQUIRE_AS("font_size > 0", size > 0, "Redaction overlay text font size must be greater than 0");
  EnsureOverlayDefaults();
  const StringRef operators = SDF::BytesOf(*m_dict->FindObj(N::DA));
  m_dict->PutString(N::DA, DAParser().UpdateDAStringFont(operators, std::nullopt, size));
}

// Red text on black.
void Redaction::EnsureOverlayDefaults() {
  const Obj* const operators = Dict().FindObj(N::DA);
  // A string is kept, whatever it says; anything else under this key is replaced.
  if (!operators || !operators->IsString()) m_dict->PutString(N::DA, " 1 0 0 RG /Helv 12 Tf ");
  // No components means that no colour was set, so a chosen one stays.
  if (!GetInteriorColorCompNum()) SetInteriorColor(ColorPt(0, 0, 0), 3);
}

int32_t Redaction::GetQuadForm() const {
  const Obj* const alignment = SDF::FindLive(&Dict(), N::Q);
  // Takes the number 2 as well as the name "Right-justified". Left isn't looked for, because it is
  // the answer for all that isn't recognized.
  for (int32_t i = 1; alignment && i < 3; ++i)
    if (alignment->IsNumber() ? alignment->GetNumber() == i : alignment->IsName(kAlignments[i])) return i;
  return 0;
}
void Redaction::SetQuadForm(int32_t alignment) {
  // Values other than 1 and 2 are stored as 0, so 7 becomes left.
  Dict().PutNumber(N::Q, alignment == 1 || alignment == 2 ? alignment : 0);
}

// What is marked elsewhere now is what will be removed.
void ResizeRedaction(Annot annot, const Rect& rect) {
  // The areas go first, while GetRect still gives the old rectangle to map them from.
  MoveQuads(annot, annot.GetRect(), rect);
  annot.SetRect(rect);
}

}  // namespace qox::PDF
