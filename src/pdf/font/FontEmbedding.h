// Turns a font of a document into a composite font whose program has the glyphs of the text in use, and no more.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/core/StringRef.h"

namespace qox::SDF {
class Indirect;
class Obj;
class Document;
}  // namespace qox::SDF

namespace qox::PDF::Fnt {

class CFFFontBuilder;

// Character codes and their lengths in bytes. One of four bytes is the character of a pair of surrogates.
using UsedCodes = std::map<uint32_t, uint8_t>;

struct EmbedOptions {
  // Takes the old font, for who frees many at once. Else it is freed, with all that only it leads to.
  std::vector<SDF::Indirect*>* old_fonts = nullptr;
  bool keeps_code_0_visible = false;  // the glyph of code 0 gets a CID of its own
  bool only_if_smaller = false;       // else the old font stays
  bool renews_tag = false;            // that of the old subset may tell which glyphs it had
  // The old codes by the new ones, when text gets others; else null. In a composite font, these are CIDs.
  const std::map<uint32_t, uint32_t>* old_codes = nullptr;
};

// Puts the new font in the place of the old one, so that all references lead to it. Handles of the old font are empty
// then. The result is the CID of code 0, when that was asked for. Does nothing for a font that is no indirect object.
std::optional<uint16_t> CreateCIDFontProgram(SDF::Document& doc, SDF::Obj& font, const UsedCodes& used,
                                             CFFFontBuilder& builder, const EmbedOptions& options = {});

// From now on, whoever writes text with the font adds the codes to its /_Subst, and the next save embeds them.
void MarkForSubset(SDF::Obj& font);
// Of a marked font; what a save does.
void EmbedUsedCodes(SDF::Document& doc, SDF::Obj& font, uint32_t rounding, std::vector<SDF::Indirect*>& old_fonts);
bool CollectsUsedCodes(const SDF::Obj& font);
bool AddUsedCode(SDF::Obj& font, uint32_t code, uint32_t length);  // false: it was known, or the font collects none

std::string MakeSubsetTag(const UsedCodes& used);  // six letters and "+"

}  // namespace qox::PDF::Fnt
