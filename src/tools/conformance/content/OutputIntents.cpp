/*
 * Finds the profile that gives device colours their meaning and keeps it as the current intent.
 * CheckCatalog has to run first, because BeginPage goes back to what it found before it looks at a
 * page's own intents in part 4. Check goes through an array and removes bad entries in a
 * conversion, while CheckEntry picks the intent that becomes current. Add supplies one to a
 * document that has none.
 */
#include "tools/conformance/content/OutputIntents.h"

#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::PDFA {
namespace {

using SDF::Obj;

constexpr char kIntents[] = "OutputIntents";
constexpr char kProfile[] = "DestOutputProfile";
constexpr char kCondition[] = "OutputConditionIdentifier";
constexpr char kForArchives[] = "GTS_PDFA1";

Obj* FindProfile(const Obj* intent) { return SDF::FindLive(intent, kProfile); }

// All profiles must be the same, and that of the intent for archives counts.
Obj* FindLeadingProfile(const Obj& intents) {
  // The first profile found is only a fallback: an archive intent later in the array still wins.
  Obj* first = nullptr;
  for (size_t i = 0; i < intents.Size(); ++i) {
    const Obj* const intent = intents.GetAt(i);
    Obj* const profile = FindProfile(intent);
    if (profile && SDF::HasName(intent, SDF::N::S, kForArchives)) return profile;
    if (!first) first = profile;
  }
  return first;
}

}  // namespace

void OutputIntents::CheckCatalog() {
  Check(*m_run.doc.GetRoot());
  m_document = m_current;
}

void OutputIntents::BeginPage(const Page& page) {
  // Without this, the intent of one page would hold for the next.
  m_current = m_document;
  if (m_run.IsPart4()) Check(*page.GetSDFObj());
}

void OutputIntents::Check(Obj& owner) {
  Obj* const intents = SDF::FindArray(&owner, kIntents);
  if (!m_run.IsPDFA() || !intents) return;
  const Obj* const leading = FindLeadingProfile(*intents);
  for (size_t i = 0; i < intents->Size(); ++i) {
    Obj* const intent = intents->GetAt(i);
    bool is_at_fault = !intent->IsDict();
    m_run.Try(Finding::corrupt_document, intent, [&] {
      const bool refers = SDF::FindLive(intent, "DestOutputProfileRef") && m_run.IsFrom2On() &&
                          (m_run.IsPart4() || SDF::HasName(intent, SDF::N::S, "GTS_PDFX"));
      if (refers && m_run.Report(Finding::profile_reference, intent)) is_at_fault = true;
      const Obj* const profile = FindProfile(intent);
      if (profile && !profile->IsEqual(leading) && m_run.Report(Finding::profiles_differ, intents)) is_at_fault = true;
      // An entry already at fault is not looked at further, so it can't become the current intent.
      if (!is_at_fault) CheckEntry(*intent);
    });
    const Obj* const profile = FindProfile(intent);
    // In a conversion an unusable profile costs the entry its place, whatever the intent is for.
    if (profile && m_run.Converts() && !m_profiles.IsUsable(*FindProfile(intent))) is_at_fault = true;
    // The next entry moves to this index, so the index must not advance. At 0 the unsigned value
    // wraps around, and the loop's increment brings it back to 0.
    if (is_at_fault && m_run.Converts()) intents->EraseAt(i--);
  }
  if (m_run.Converts() && intents->Size() == 0) owner.Erase(kIntents);
}

void OutputIntents::CheckEntry(Obj& intent) {
  Obj* const profile = FindProfile(&intent);
  QOX_REQUIRE(SDF::FindName(&intent, SDF::N::S), "An output intent doesn't say what it is for");
  if (SDF::HasName(&intent, SDF::N::S, kForArchives) && profile) {
    if (!profile->IsStream() || !m_profiles.IsForOutput(*profile)) {
      m_run.Report(Finding::bad_profile, profile);
    } else {
      m_profiles.Check(*profile, nullptr);
      // The number of components comes from the profile itself, not from what its stream states.
      if (m_profiles.IsUsable(*profile)) m_current = {m_profiles.GetComponentNum(*profile), profile};
    }
  }
  if (!SDF::FindLive(&intent, kCondition) && m_run.Report(Finding::corrupt_document, &intent))
    intent.PutString(kCondition, "Custom");
}

void OutputIntents::Add(int components) {
  // Components other than 0 mean that the document has a usable intent already, so a second call
  // adds nothing.
  if (!m_run.Converts() || !m_run.IsPDFA() || m_document.components) return;
  m_document = m_current = {components, &m_profiles.GetOwnProfile(components)};
  Obj& intent = *SDF::GetOrCreateArray(*m_run.doc.GetRoot(), kIntents).PushBackDict();
  intent.PutName(SDF::N::Type, "OutputIntent");
  intent.PutName(SDF::N::S, kForArchives);
  intent.PutString(kCondition, components == 4 ? "Coated web offset" : "sRGB IEC61966-2.1");
  intent.PutCopy(kProfile, *m_document.profile);
}

}  // namespace qox::PDF::PDFA
