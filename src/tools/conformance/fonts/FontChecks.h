// Whether the text of a document will always look like this, and can be read by programs: each font once, then each of
// its characters that is shown. A conversion embeds a font anew when something is wrong with it.
#pragma once

#include <map>
#include <optional>
#include <set>

#include "pdf/font/FontEmbedding.h"
#include "tools/conformance/content/ContentChecks.h"

namespace qox::PDF::PDFA {

class FontChecks final : public iTextChecks {
public:
  FontChecks(ConformanceRun& run, ContentChecks& content);

  void CheckText(Element& text, const ContentPlace& place) override;
  bool WriteText(Element& text, ElementWriter& out) override;

  void Finish();  // once all text was seen: what takes all codes in use, and what they make necessary

private:
  struct Shown {  // what was found about a code
    bool is_missing = false, has_other_width = false, is_notdef = false;
  };
  struct Use {
    Fnt::UsedCodes codes;
    std::map<uint32_t, Shown> shown;
    std::set<uint16_t> cids;
    bool is_visible = false;  // and was checked as such
    bool needs_embedding = false;
  };

  void CheckFont(const Font& font, Use& use);
  bool IsEmbedded(const Font& font) const;
  bool HasForeignProgram(const Font& font) const;
  void CheckCodes(Element& text, const ContentPlace& place, const Font& font, Use& use);
  Shown Look(const Font& font, uint32_t code, bool is_visible) const;
  void CheckUnicode(const Font& font, uint32_t code, const Element& text, const ContentPlace& place);
  void CheckType3(Element& text, const ContentPlace& place, const Font& font);
  void CheckCIDSet(const Font& font, const Use& use);
  void PutNewCIDSet(const Font& font, const Use& use) const;
  void EmbedAnew(SDF::Obj& font, Use& use);
  void AddFieldCodes(const SDF::Obj& dictionary, Use& use) const;

  ConformanceRun& m_run;
  ContentChecks& m_content;
  std::map<SDF::Obj*, Use> m_uses;  // by the font's dictionary
  std::set<const SDF::Obj*> m_glyphs;
  std::set<std::pair<const SDF::Obj*, uint32_t>> m_texts;  // characters whose meaning was checked
  std::set<const SDF::Obj*> m_field_fonts;
  std::map<const SDF::Obj*, uint16_t> m_codes_for_0;  // in new fonts, where 0 shows nothing
};

}  // namespace qox::PDF::PDFA
