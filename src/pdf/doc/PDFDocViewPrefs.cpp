#include "pdf/doc/PDFDocViewPrefs.h"

#include <iterator>

#include "base/core/Exception.h"
#include "pdf/doc/Action.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr const char* kPageModes[] = {"UseNone", "UseThumbs", "UseOutlines", "FullScreen", "UseOC", "UseAttachments"};
constexpr const char* kLayouts[] = {
    "",  // has no entry
    "SinglePage", "OneColumn", "TwoColumnLeft", "TwoColumnRight", "TwoPageLeft", "TwoPageRight"};
constexpr const char* kFlags[] = {"HideToolbar", "HideMenubar",  "HideWindowUI",
                                  "FitWindow",   "CenterWindow", "DisplayDocTitle"};

// The place of a name in the table; 0 for what isn't there.
template <size_t size>
uint32_t IndexOf(const Obj* name, const char* const (&table)[size]) {
  if (!name || !name->IsName()) return 0;
  for (uint32_t i = 0; i < size; ++i)
    if (name->IsName(table[i])) return i;
  return 0;
}

Obj& FindOrPutPreferences(Obj& catalog) {
  Obj* found = catalog.FindObj(N::ViewerPreferences);
  return found ? *found : *catalog.PutDict(N::ViewerPreferences);
}

const char* NameOf(PDFDocViewPrefs::PageMode mode) {
  return kPageModes[mode < std::size(kPageModes) ? mode : PDFDocViewPrefs::e_use_none];
}

}  // namespace

void PDFDocViewPrefs::SetInitialPage(const Destination& destination) {
  if (destination.IsValid()) m_catalog->Put(N::OpenAction, Action::CreateGoto(*destination.GetSDFObj()).GetSDFObj());
}

PDFDocViewPrefs::PageMode PDFDocViewPrefs::GetPageMode() const {
  return static_cast<PageMode>(IndexOf(m_catalog->FindObj(N::PageMode), kPageModes));
}
void PDFDocViewPrefs::SetPageMode(PageMode mode) { m_catalog->PutName(N::PageMode, NameOf(mode)); }

PDFDocViewPrefs::PageLayout PDFDocViewPrefs::GetLayoutMode() const {
  return static_cast<PageLayout>(IndexOf(m_catalog->FindObj(N::PageLayout), kLayouts));
}
void PDFDocViewPrefs::SetLayoutMode(PageLayout layout) {
  if (layout == e_default) return m_catalog->Erase(N::PageLayout);
  m_catalog->PutName(N::PageLayout, kLayouts[layout < std::size(kLayouts) ? layout : e_single_page]);
}

Obj* PDFDocViewPrefs::Find(SDF::Key key) const {
  const Obj* preferences = m_catalog->FindObj(N::ViewerPreferences);
  return preferences ? preferences->FindObj(key) : nullptr;
}

// An entry of another kind than expected stays as it is.
void PDFDocViewPrefs::SetName(SDF::Key key, const char* name) {
  if (Obj* entry = Find(key); !entry)
    FindOrPutPreferences(*m_catalog).PutName(key, name);
  else if (entry->IsName())
    entry->SetName(name);
}

bool PDFDocViewPrefs::GetPref(ViewerPref pref) const {
  const Obj* entry = pref < std::size(kFlags) ? Find(kFlags[pref]) : nullptr;
  return entry && entry->IsBool() && entry->GetBool();
}
void PDFDocViewPrefs::SetPref(ViewerPref pref, bool on) {
  QOX_REQUIRE(pref < std::size(kFlags), "Unknown viewer preference");
  if (Obj* entry = Find(kFlags[pref]); !entry)
    FindOrPutPreferences(*m_catalog).PutBool(kFlags[pref], on);
  else if (entry->IsBool())
    entry->SetBool(on);
}

PDFDocViewPrefs::PageMode PDFDocViewPrefs::GetNonFullScreenPageMode() const {
  return static_cast<PageMode>(IndexOf(Find("NonFullScreenPageMode"), kPageModes));
}
void PDFDocViewPrefs::SetNonFullScreenPageMode(PageMode mode) {
  if (mode != e_full_screen) SetName("NonFullScreenPageMode", NameOf(mode));
}

bool PDFDocViewPrefs::GetDirection() const {
  const Obj* direction = Find("Direction");
  return !direction || !direction->IsName("R2L");
}
void PDFDocViewPrefs::SetDirection(bool left_to_right) { SetName("Direction", left_to_right ? "L2R" : "R2L"); }

PageBox PDFDocViewPrefs::GetBox(SDF::Key key) const {
  const Obj* name = Find(key);
  for (const PageBox box : {PageBox::media, PageBox::bleed, PageBox::trim, PageBox::art})
    if (name && name->IsName(GetPageBoxKey(box))) return box;
  return PageBox::crop;
}

}  // namespace qox::PDF
