// Options whose value is one of a few words, as a name or a string.
#pragma once

#include <optional>
#include <span>

#include "sdf/objects/Objects.h"

namespace qox::PDF {

// Which of the words the option is. None when it is missing or something else; an error when it is no text.
std::optional<uint32_t> FindOptionWord(const SDF::Obj* options, const char* key, std::span<const char* const> words);

// In the order of their numbers, see FlattenSettings and PDFRasterizer
inline constexpr const char* kThresholds[] = {"VERY_STRICT", "STRICT", "DEFAULT", "KEEP_MOST", "KEEP_ALL"};
inline constexpr const char* kOverprints[] = {"OFF", "ON", "PDFX"};

}  // namespace qox::PDF
