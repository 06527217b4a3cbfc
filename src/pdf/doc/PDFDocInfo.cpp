#include "pdf/doc/PDFDocInfo.h"

#include "base/core/Exception.h"
#include "base/text/UString.h"
#include "sdf/doc/Document.h"
#include "sdf/security/DocSecurity.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

Obj* PDFDocInfo::GetSDFObj() const { return m_trailer ? m_trailer->FindObj(N::Info) : nullptr; }

Obj* PDFDocInfo::FindInfoEntry(SDF::Key key) const {
  const Obj* info = GetSDFObj();
  return info && info->IsDict() ? info->FindObj(key) : nullptr;
}

Obj& PDFDocInfo::SetInfoEntry(SDF::Key key) const {
  QOX_REQUIRE(m_trailer, "The document has no trailer");
  Obj* info = GetSDFObj();
  if (!info || !info->IsDict()) info = m_trailer->Put(N::Info, m_trailer->RequireDoc().CreateIndirectDict()).Value();
  Obj* entry = info->FindObj(key);
  return entry && entry->IsString() ? *entry : *info->PutString(key, {});
}

UString PDFDocInfo::GetText(SDF::Key key) const {
  const Obj* entry = FindInfoEntry(key);
  if (!entry || !entry->IsString()) return UString();
  SDF::RequireTexts(entry);
  return entry->GetAsPDFText();
}

Date PDFDocInfo::GetDate(SDF::Key key) const {
  Date date;
  date.Attach(FindInfoEntry(key));
  return date;
}

bool PDFDocInfo::IsPDFX() const {
  const auto says = [&](const char* key) {
    const SDF::Obj* const text = FindInfoEntry(key);
    return text && text->IsString() && text->Size() > 0;
  };
  return says("GTS_PDFXConformance") || says("GTS_PDFXVersion");
}

}  // namespace qox::PDF
