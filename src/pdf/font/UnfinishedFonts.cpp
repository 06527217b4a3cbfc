#include "pdf/font/UnfinishedFonts.h"

#include <algorithm>
#include <map>

#include "pdf/font/FontEmbedding.h"
#include "pdf/font/ToUnicodeSupplement.h"
#include "sdf/doc/Document.h"
#include "sdf/import/ImportObjCloner.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/PrivateKeys.h"
#include "sdf/objects/Visitors.h"

namespace qox::PDF {

void UnfinishedFonts::BeforeSave(SDF::SaveStep step) {
  if (step == SDF::SaveStep::fonts) Finish();
}

// The copies wait for a save, too. They get names that nobody asks for, as their documents may have such fonts already.
void UnfinishedFonts::Copied(const SDF::ImportObjClonerBase& copies) {
  std::map<std::string, const SDF::Obj*> unfinished;
  for (const auto [name, font] : m_fonts) {
    const SDF::Obj* const copy = copies.FindClone(*font);
    if (copy) unfinished.emplace(name->Text().ToStdString() + " copy " + std::to_string(copy->GetObjNum()), copy);
  }
  for (const auto& [name, copy] : unfinished)
    copies.GetDestination().Part<UnfinishedFonts>().Put(SDF::Key(name), *copy);
}

void UnfinishedFonts::Finish() {
  std::vector<std::string> finished;
  std::vector<SDF::Indirect*> old_fonts;
  for (auto [name, font] : m_fonts) {
    if (!font->IsDict()) continue;
    const SDF::Obj* rounding = SDF::FindNumber(font, SDF::kGlyphRounding);
    const uint32_t denominator = rounding ? static_cast<uint32_t>(std::clamp(rounding->GetNumber(), 0.0, 65536.0)) : 0;
    for (const char* key : {SDF::kGlyphWidths, SDF::kScaling, SDF::kGlyphRounding}) font->Erase(key);
    if (font->FindObj(SDF::kUsedCodes)) {
      Fnt::EmbedUsedCodes(m_doc, *font, denominator, old_fonts);
      // It has no glyphs for other text any more, so the next one who asks needs a new font.
      if (!font->FindObj(SDF::kUsedCodes)) finished.push_back(name->c_str());
      continue;
    }
    const SDF::Obj* supplement = font->FindObj(SDF::kMoreText);
    if (!supplement) continue;
    if (SDF::Obj* map = font->FindObj(SDF::N::ToUnicode)) Fnt::MergeToUnicodeSupplement(*map, *supplement);
    font->Erase(SDF::kMoreText);
  }
  for (const std::string& name : finished) m_fonts.Erase(name);
  if (!old_fonts.empty()) SDF::DeletingDirtCleaner(m_doc).Free(old_fonts);
}

}  // namespace qox::PDF
