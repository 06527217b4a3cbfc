/*
 * Walks the pages and their annotations and gathers how large images are drawn and which character
 * codes fonts show. One callback fills a single result for the whole document, so what pages share
 * has one entry.
 */
#include "tools/content/Usage.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/image/Image.h"
#include "tools/content/ContentWalk.h"

namespace qox::PDF {
namespace {

void AddImage(SDF::Obj* image, double size, Usage& usage) {
  SDF::Indirect* const object = image && image->IsStream() ? AsIndirect(image) : nullptr;
  if (!object) return;
  double& largest = usage.sizes[object];
  // The largest drawing counts: sizes 40, 100 and 60 leave 100.
  largest = std::max(largest, size);
}

void AddElement(const Element& element, Usage& usage) {
  if (element.GetType() == Element::e_image) {
    const double size = GetSize(element.GetCTM());
    AddImage(element.GetXObject(), size, usage);
    // Masks cover the same area as their image, so they get its size. A mask that is no stream,
    // such as a range of colours, is passed over.
    AddImage(Image(element.GetXObject()).GetMask(), size, usage);
    AddImage(Image(element.GetXObject()).GetSoftMask(), size, usage);
  } else if (element.GetType() == Element::e_text) {
    SDF::Indirect* const font = AsIndirect(element.GetGState().GetFontObj());
    if (!font) return;
    Fnt::UsedCodes& codes = usage.codes[font];
    for (CharIterator c = element.GetCharIterator(); c != element.GetCharIteratorEnd(); c.Next())
      codes.emplace(c->char_code, static_cast<uint8_t>(c->bytes));
  }
}

}  // namespace

Usage FindUsage(const PDFDoc& doc) {
  Usage usage;
  ContentWalk walk([&usage](const Element& element) { AddElement(element, usage); });
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page) {
    if (!page.Current().IsValid()) continue;
    try {
      walk.AddPage(page.Current());
    } catch (const Common::Exception&) {  // a page that can't be read shows nothing
    }
    // This stands outside the try, so annotations count even when the content of the page failed.
    walk.AddAnnotations(page.Current());
  }
  return usage;
}

}  // namespace qox::PDF
