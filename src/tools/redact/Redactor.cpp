#include "tools/redact/Redactor.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "base/core/Exception.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/doc/PageIterator.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/write/SaveState.h"
#include "tools/content/AllObjects.h"
#include "tools/content/ContentWalk.h"
#include "tools/content/KnownEntries.h"
#include "tools/redact/ContentRedactor.h"
#include "tools/redact/Leftovers.h"
#include "tools/redact/RedactionOverlay.h"

namespace qox::PDF::Redactor {
namespace {

using SDF::N;

// Damaged documents have empty pages in the place of missing ones, which can't be changed.
bool HasContent(const Page& page) { return page.IsValid() && !page.GetSDFObj()->IsDummyPage(); }

void RedactPage(const Page& page, const Regions& regions, const Appearance& appearance, Leftovers& leftovers) {
  leftovers.RemoveFrom(page, regions);
  ContentRedactor content(page.GetSDFObj()->RequireDoc(), regions, appearance.redacted_content_color);
  RewritePage(page, content);
  leftovers.AddFonts(content.GetFonts());
  if (appearance.redaction_overlay) DrawRedactionOverlay(page, regions, content.GetRemoved(), appearance);
}

void WriteBox(const Rect& box, const ColorPt& color, ElementBuilder& builder, ElementWriter& out) {
  Element& element = builder.CreateRect(box.x1, box.y1, box.x2 - box.x1, box.y2 - box.y1);
  element.SetPathFill(true);
  element.GetGState().SetFillColorSpace(ColorSpace::CreateDeviceRGB());
  element.GetGState().SetFillColor(color);
  out.WriteElement(element);
}

void BlankPage(const Page& page, const Appearance& appearance, Leftovers& leftovers) {
  constexpr double kFar = 1e7;
  Regions all;
  all.Add({0, {-kFar, -kFar, kFar, kFar}, false, {}});
  leftovers.RemoveFrom(page, all);
  ContentRedactor content(page.GetSDFObj()->RequireDoc(), all, appearance.redacted_content_color);
  RewritePage(page, content);  // tells which fonts lost text, and where there was something
  leftovers.AddFonts(content.GetFonts());
  ElementWriter out;
  out.Begin(page, ContentPlacement::replacement, false);
  ElementBuilder builder;
  Rect box = page.GetCropBox();
  box.Normalize();
  WriteBox(box, appearance.negative_overlay_color, builder, out);
  if (appearance.show_redacted_content_regions) {
    for (const Quad& quad : content.GetRemoved())
      WriteBox(BoxOf(quad), appearance.redacted_content_color, builder, out);
  }
  out.End();
}

// Frees all elements of the logical structure, which have the texts of the pages: some files have further ways to them,
// such as an index of their names.
void RemoveStructure(SDF::Document& doc) {
  std::vector<SDF::Obj*> waiting{SDF::FindLive(SDF::FindDict(doc.GetRoot(), N::StructTreeRoot), N::K)};
  std::vector<SDF::Indirect*> elements;
  for (std::set<const SDF::Obj*> seen; !waiting.empty();) {
    SDF::Obj* const kid = waiting.back();
    waiting.pop_back();
    if (!kid || !kid->IsContainer() || !seen.insert(kid->GetDirect()).second) continue;
    if (kid->IsArray()) {
      for (size_t i = 0; i < kid->Size(); ++i) waiting.push_back(kid->GetAt(i));
    } else if (SDF::FindName(kid, N::S)) {  // others lead to what pages show
      waiting.push_back(SDF::FindLive(kid, N::K));
      if (SDF::Indirect* const element = AsIndirect(kid)) elements.push_back(element);
    }
  }
  for (SDF::Indirect* const element : elements) doc.FreeObj(*element);
  for (const N key : {N::StructTreeRoot, N::MarkInfo}) doc.GetRoot()->Erase(key);
}

// The second form of some files has the values of their fields, and what other programs keep for themselves, such as an
// index, may have any text. So has what tells of web pages that were captured. No signature holds any more: what it
// allowed and the evidence for it would only tell who had signed.
void RemoveFromCatalog(SDF::Obj& root) {
  KeepKnownEntries(root, kCatalogEntries);
  for (const char* const key : {"Perms", "DSS", "SpiderInfo"}) root.Erase(key);
  if (SDF::Obj* const names = SDF::FindDict(&root, N::Names))
    for (const char* const key : {"IDS", "URLS"}) names->Erase(key);
  if (SDF::Obj* const form = SDF::FindDict(&root, N::AcroForm)) form->Erase(N::XFA);
}

}  // namespace

void Redact(PDFDoc& doc, std::span<const Redaction> redactions, const Appearance& appearance, bool extend_negative_mode,
            bool page_coordinates) {
  std::map<uint32_t, Regions> pages;
  bool has_negative = false;
  for (Redaction redaction : redactions) {
    const Page page = redaction.page > 0 ? doc.FindPage(static_cast<uint32_t>(redaction.page)) : Page();
    const Rect& r = redaction.rect;
    QOX_REQUIRE(std::isfinite(r.x1 + r.y1 + r.x2 + r.y2), "The area to redact has no place");
    if (!HasContent(page)) continue;
    redaction.rect.Normalize();
    if (page_coordinates) redaction.rect = redaction.rect.Transform(page.GetDefaultMatrix().Inverse());
    has_negative |= redaction.negative;
    pages[static_cast<uint32_t>(redaction.page)].Add(std::move(redaction));
  }
  doc.GetDocument().Part<SDF::SaveState>().has_removed_content = true;
  MakeCatalogIndirect(doc.GetDocument());
  RemoveStructure(doc.GetDocument());
  if (pages.empty()) return;
  RemoveFromCatalog(*doc.GetRoot());
  KeepKnownEntries(**doc.GetDocument().xref.GetEntry(0), kTrailerEntries);
  Leftovers leftovers(doc);
  for (const auto& [number, regions] : pages) RedactPage(doc.FindPage(number), regions, appearance, leftovers);
  if (extend_negative_mode && has_negative) {
    for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page) {
      const auto known = pages.find(page.GetPageNumber());
      const bool has_own = known != pages.end() && !known->second.GetNegative().empty();
      if (!has_own && HasContent(page.Current())) BlankPage(page.Current(), appearance, leftovers);
    }
  }
  leftovers.Finish();
}

}  // namespace qox::PDF::Redactor
