#include "pdf/content/ContentResources.h"

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/read/PDFAComplianceImpl.h"
#include "sdf/read/PDFALevel.h"

namespace qox::PDF {
namespace {

using SDF::N;

// The code of a finding in a check of PDF/A conformance
constexpr int32_t kMissingResource = 46223;

// The font of text that names none. It is never saved: reading content changes nothing. Nor can callers change it, or
// put into it what may go before it does. It lies in an array, so that who wants it in the document gets a copy.
class DefaultFont final : public SDF::DocPart {
public:
  explicit DefaultFont(SDF::Document& doc)
      : m_owner(doc, MakeArray(), 0, 0, 0, uint8_t{SDF::Indirect::e_in_use} | SDF::Indirect::e_stand_in, false) {}
  ~DefaultFont() override { m_owner.UnloadDirect(); }
  SDF::Obj* Get() const { return m_owner.GetAt(0); }

private:
  static SDF::Obj* MakeArray() {
    auto* array = new SDF::Array;
    SDF::Obj& font = *array->PushBackDict();
    font.PutName(N::Type, N::Font);
    font.PutName(N::Subtype, N::Type1);
    font.PutName(N::BaseFont, "Helvetica");
    font.PutName(N::Encoding, N::WinAnsiEncoding);
    return array;
  }
  SDF::Indirect m_owner;
};

}  // namespace

SDF::Obj* ContentResources::FindInStack(N category, SDF::Key name, int* index) const {
  if (index) *index = -1;
  for (size_t i = stack.size(); i-- > 0;) {
    SDF::Obj* found = SDF::FindLive(SDF::FindDict(stack[i], category), name);
    if (!found) continue;
    if (index) *index = static_cast<int>(i);
    return found;
  }
  return nullptr;
}

// Part 4 of PDF/A wants each resource in the content's own dictionary.
void ContentResources::ReportMissing() const {
  PDFA::PDFAComplianceImpl* log = doc && content ? PDFA::FindLog(doc) : nullptr;
  if (log && PDFA::GetPart(log->level) == 4) log->AddError(kMissingResource, content);
}

SDF::Obj* ContentResources::FindResource(N category, SDF::Key name, int* index) const {
  SDF::Obj* res = FindInStack(category, name, index);
  if (!res) ReportMissing();
  return res;
}

SDF::Obj* ContentResources::GetResource(N category, SDF::Key name, int* index) const {
  SDF::Obj* res = FindResource(category, name, index);
  QOX_REQUIRE_AS("res", res, "Missing resource");
  return res;
}

SDF::Obj* ContentResources::GetFont(SDF::Key name, bool repair) const {
  if (SDF::Obj* font = FindResource(N::Font, name)) return font;
  if (repair) {
    SDF::Obj* innermost = stack.empty() ? nullptr : stack.back();
    return doc ? doc->CreateAndAddReplacementFontDictToResourceDict(innermost, name.Text().ToStdString().c_str())
               : nullptr;
  }
  SDF::Obj* font = doc ? doc->Part<DefaultFont>().Get() : nullptr;
  QOX_REQUIRE_AS("font", font, "Missing resource");
  return font;
}

}  // namespace qox::PDF
