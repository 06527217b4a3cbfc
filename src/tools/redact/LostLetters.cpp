#include "tools/redact/LostLetters.h"

#include "annots/text/DefaultAppearance.h"
#include "graphics/font/CFFFontBuilder.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/field/Field.h"
#include "pdf/font/Font.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "tools/content/ContentWalk.h"
#include "tools/redact/CodeOrder.h"

namespace qox::PDF {
namespace {

using SDF::Indirect;
using SDF::N;
using SDF::Obj;

// The glyphs of such a font are content, which may be whole words. Others may have the same list of them.
void KeepGlyphs(Obj& font, const Fnt::UsedCodes& used) {
  const Font::Encoding names = Font(&font).GetEncoding();
  const Obj* const old = SDF::FindDict(&font, N::CharProcs);
  SDF::ObjHolder kept(new SDF::Dict);
  for (const auto& [code, length] : used) {
    const char* const name = code < names.size() ? names[code] : nullptr;
    if (const Obj* const glyph = name ? SDF::FindLive(old, name) : nullptr) kept->PutCopy(name, *glyph);
  }
  font.Put(N::CharProcs, std::move(kept));
}

// Content may still choose a font that no text is left for.
void BecomePlain(Indirect& font) {
  font.GetDocument().resources.Forget(font.GetDirect());
  std::vector<std::string> keys;
  for (const SDF::DictEntry entry : font.Entries()) keys.emplace_back(entry.key->GetName());
  for (const std::string& key : keys) font.Erase(key);
  font.PutName(N::Type, N::Font);
  font.PutName(N::Subtype, "Type1");
  font.PutName(N::BaseFont, "Helvetica");
}

// Fields get new text in the fonts that they name, so these stay whole. Others may be in the list as well.
void SpareFieldFonts(PDFDoc& doc, std::set<Indirect*>& lost) {
  const Obj* const form = SDF::FindDict(doc.GetRoot(), N::AcroForm);
  const Obj* const fonts = SDF::FindDict(SDF::FindDict(form, N::DR), N::Font);
  if (!fonts) return;
  const auto spare = [&](const Obj* look) {
    const std::string name = ReadDefaultAppearance(look, nullptr).font;
    if (!name.empty()) lost.erase(AsIndirect(SDF::FindLive(fonts, name.c_str())));
  };
  spare(SDF::FindLive(form, N::DA));
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page) {
    for (uint32_t i = 0; page.Current().IsValid() && i < page.Current().GetNumAnnots(); ++i) {
      Obj* const annot = page.Current().GetAnnot(i);
      if (annot->IsDict()) spare(Field(annot).GetDefaultAppearance());
    }
  }
}

}  // namespace

void ShrinkFonts(PDFDoc& doc, std::set<Indirect*> fonts) {
  SpareFieldFonts(doc, fonts);
  if (fonts.empty()) return;
  Usage usage = FindUsage(doc);
  std::map<Indirect*, Fnt::UsedCodes>& used = usage.codes;
  const std::set<Indirect*> done = SortCodes(doc, fonts, usage);
  for (Indirect* const font : fonts) {
    if (done.contains(font)) continue;
    if (!used.contains(font)) {
      BecomePlain(*font);
      continue;
    }
    if (Font::GetTypeFromObj(*font) == Font::e_Type3) {
      KeepGlyphs(*font, used[font]);
      continue;
    }
    Fnt::CFFFontBuilder builder;
    Fnt::CreateCIDFontProgram(doc.GetDocument(), *font, used[font], builder, {.renews_tag = true});
    doc.GetDocument().resources.Clear();  // other fonts may have parts of the old one
  }
}

}  // namespace qox::PDF
