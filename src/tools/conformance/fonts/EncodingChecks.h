// How the codes of a font lead to its glyphs and to text. Each check tells whether the font must be embedded anew.
#pragma once

#include "pdf/font/Font.h"
#include "pdf/font/FontEmbedding.h"
#include "tools/conformance/run/ConformanceRun.h"

namespace qox::PDF::PDFA {

bool CheckToUnicode(ConformanceRun& run, const Font& font, const Fnt::UsedCodes& codes);
bool CheckTrueTypeEncoding(ConformanceRun& run, const Font& font, bool is_visible);
bool CheckCharSet(ConformanceRun& run, const Font& font);  // of a Type 1 subset
void CheckComposite(ConformanceRun& run, const Font& font, bool is_visible);

// A font that doesn't list the glyphs it has must not be called a subset. `descendant` may be null.
void RemoveSubsetTag(const Font& font, SDF::Obj& descriptor, SDF::Obj* descendant);

}  // namespace qox::PDF::PDFA
