/*
 * Clones annotations with a cloner that stops at pages, and builds names from the identifier of
 * the file, the object number and the path to the annotation. Nothing random or stored goes into a
 * name, so the same file gives the same one again.
 */
#include "forms/pages/AnnotExport.h"

#include "base/core/Exception.h"
#include "base/core/StringConcat.h"
#include "sdf/doc/Document.h"
#include "sdf/import/Import.h"
#include "sdf/import/ImportObjCloner.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

class WithoutPages final : public SDF::ImportObjClonerBase {
public:
  using ImportObjClonerBase::ImportObjClonerBase;

protected:
  // Annotations refer to their page, and a page through its parent to all others, so without this
  // a copy would take the whole document along.
  bool ShouldSkip(const Obj*, const Obj& object) const override {
    return object.IsIndirect() && object.IsDict() &&
           (SDF::HasName(&object, N::Type, N::Page) || SDF::HasName(&object, N::Type, N::Pages));
  }
};

using Seed = std::array<uint32_t, 4>;

std::string HexDigits(const Obj& id) {
  std::string digits;
  for (const char byte : SDF::BytesOf(id)) {
    if (byte == '-') continue;
    if (!std::isxdigit(static_cast<unsigned char>(byte))) return {};
    digits += byte;
  }
  // A text of 36 characters with four dashes leaves 32 digits. Anything else gives an empty
  // string, and MakeSeed then takes the plain bytes.
  return id.Size() > 32 && digits.size() >= 32 ? digits : std::string();
}

// From the identifier of the file: as text with dashes, or as 16 bytes.
Seed MakeSeed(const Obj* ids) {
  Seed seed{0x55DEAB8A, 0x03673F3B, 0x13B5A26B, 0x48E7AB21};
  const Obj* const id = ids && ids->IsArray() && ids->Size() ? ids->GetAt(0) : nullptr;
  if (!id || !id->IsString()) return seed;
  const std::string digits = HexDigits(*id);
  for (size_t i = 0; i < seed.size() && !digits.empty(); ++i) {
    const auto word = static_cast<uint32_t>(std::stoul(digits.substr(8 * i, 8), nullptr, 16));
    // Words of all zeros or all ones keep the default.
    if (word && word != UINT32_MAX) seed[i] = word;
  }
  for (size_t i = 0; i < std::min<size_t>(id->Size(), 16) && digits.empty(); ++i) {
    // The lowest byte comes first: byte 5 goes to bits 8 to 15 of word 1. A short identifier
    // leaves the rest of the defaults.
    const int shift = static_cast<int>(i % 4) * 8;
    seed[i / 4] = (seed[i / 4] & ~(0xFFu << shift)) | uint32_t{id->GetBuffer()[i]} << shift;
  }
  return seed;
}

}  // namespace

Obj* CopyAnnot(Annot annot, SDF::Document& target) {
  QOX_REQUIRE(annot.IsValid(), "Operation on invalid object");
  return CopyWithoutPages(*annot.GetSDFObj(), target);
}

Obj* CopyWithoutPages(Obj& object, SDF::Document& target) {
  WithoutPages cloner(target);
  return SDF::ImportObjHelper({&object}, cloner).front();
}

// An annotation that is no object of its own is told from others by its place in the one that has it.
std::string MakeAnnotName(Annot annot) {
  const Obj* const dict = annot.GetSDFObj();
  QOX_REQUIRE_AS("annot != nullptr && annot->GetDoc() && annot->GetDoc()->GetTrailer()",
                 annot.IsValid() && dict->GetDoc(), "Corrupt annotation");
  const Seed seed = MakeSeed((*dict->RequireDoc().xref.GetEntry(0))->FindObj(N::ID));
  const uint32_t number = dict->GetObjNum();
  uint32_t place = 0;
  std::vector<SDF::DirectPathStep> path;
  const SDF::Indirect* const owner = dict->GetIndirect();
  // Only for an annotation inside another object; otherwise the place stays 0. The 1 added for
  // each step makes a step with index 0 and no key count, too.
  if (owner && owner->GetDirect() != dict->GetDirect()) FindDirectPath(*dict, path);
  for (const SDF::DirectPathStep& step : path)
    place = place * 65599 + static_cast<uint32_t>(step.index) + static_cast<uint32_t>(step.key.size()) + 1;
  return StringPrintf("%08x%08x-%08x%08x", seed[0] + number, seed[1] + number + place, seed[2] - number,
                      seed[3] - number - place);
}

}  // namespace qox::PDF
