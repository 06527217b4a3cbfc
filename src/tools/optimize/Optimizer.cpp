#include "tools/optimize/Optimizer.h"

#include <algorithm>
#include <set>

#include "base/core/Exception.h"
#include "graphics/font/CFFFontBuilder.h"
#include "pdf/font/FontImpl.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "tools/content/ContentWalk.h"
#include "tools/content/UnusedResources.h"
#include "tools/content/Usage.h"
#include "tools/optimize/CleanUp.h"
#include "tools/optimize/DuplicateStreams.h"
#include "tools/optimize/StreamCompression.h"

namespace qox::PDF {
namespace {

using SDF::Indirect;
using SDF::N;

std::set<const Indirect*> FindMasks(const Usage& usage) {
  std::set<const Indirect*> masks;
  for (const auto& [image, size] : usage.sizes) {
    masks.insert(AsIndirect(SDF::FindLive(image, N::Mask)));
    masks.insert(AsIndirect(SDF::FindLive(image, N::SMask)));
  }
  return masks;
}

void OptimizeImages(SDF::Document& doc, const Usage& usage, const ImageRules& rules) {
  const std::set<const Indirect*> masks = FindMasks(usage);
  for (const auto& [image, size] : usage.sizes) {
    try {
      OptimizeImage(doc, *image, size, masks.contains(image), rules);
    } catch (const Common::Exception&) {  // it stays as it is
    }
  }
}

// The fonts of forms stay whole, as fields get new text.
std::set<const Indirect*> FindFormFonts(const PDFDoc& doc) {
  std::set<const Indirect*> fonts;
  const SDF::Obj* const resources = SDF::FindDict(SDF::FindDict(doc.GetRoot(), N::AcroForm), N::DR);
  if (const SDF::Obj* const list = SDF::FindDict(resources, N::Font)) {
    for (const SDF::DictEntry entry : list->Entries()) fonts.insert(AsIndirect(entry.value));
  }
  return fonts;
}

// It may be good for other programs, so nothing takes its place.
bool HasUnreadableProgram(const Font& font) {
  const SDF::Obj* const descriptor = font.GetDescriptor();
  const auto has = [descriptor](N key) { return SDF::FindLive(descriptor, key) != nullptr; };
  return (has(N::FontFile) || has(N::FontFile2) || has(N::FontFile3)) && !font.GetImpl().GetCarrier().GetProgram();
}

// Nothing tells here which letters its codes mean, but they show where the font is installed.
bool HasOnlyUnknownLetters(const Font& font, const Fnt::UsedCodes& codes) {
  return std::ranges::all_of(codes, [&font](const auto& used) {
    char16_t text[10];
    int32_t size = 0;
    GlyphOutline outline;
    if (font.MapToUnicode(used.first, text, size)) return false;
    font.GetGlyphPath(used.first, outline);
    return outline.points.empty();
  });
}

void OptimizeFonts(const PDFDoc& doc, const Usage& usage, const TextSettings& settings) {
  if (!settings.subset_fonts && !settings.embed_fonts) return;
  const std::set<const Indirect*> form_fonts = FindFormFonts(doc);
  for (const auto& [object, codes] : usage.codes) {
    try {
      const Font font(object);
      if (form_fonts.contains(object) || font.GetType() == Font::e_Type3 || HasUnreadableProgram(font)) continue;
      const bool is_embedded = font.IsEmbedded();
      if (!(is_embedded ? settings.subset_fonts : settings.embed_fonts)) continue;
      if (!is_embedded && HasOnlyUnknownLetters(font, codes)) continue;
      Fnt::CFFFontBuilder builder;
      Fnt::CreateCIDFontProgram(doc.GetDocument(), *object, codes, builder, {.only_if_smaller = is_embedded});
      doc.GetDocument().resources.Clear();  // other fonts may have parts of the old one
    } catch (const Common::Exception&) {    // it stays as it is
    }
  }
}

}  // namespace

void Optimize(PDFDoc& doc, const ImageRules& images, const TextSettings& text, bool removes_unknown_entries) {
  RemoveDuplicateStreams(doc);
  RemoveDanglingDests(doc);
  if (removes_unknown_entries) RemoveUnknownEntries(doc);
  RemoveUnusedResources(doc.GetDocument());
  const Usage usage = FindUsage(doc);
  OptimizeImages(doc.GetDocument(), usage, images);
  OptimizeFonts(doc, usage, text);
  CompressStreams(doc.GetDocument());
}

void RemoveDuplicateStreams(PDFDoc& doc) {
  doc.GetDocument().parts.BeforeSave(SDF::SaveStep::fonts);  // those that wait for it aren't what they will be
  doc.GetDocument().resources.Clear();                       // in damaged files, other fonts may share their parts
  MergeDuplicateStreams(doc.GetDocument());
}

}  // namespace qox::PDF
