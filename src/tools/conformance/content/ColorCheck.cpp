/*
 * Decides whether a colour space gives its colours a definite look, and reports where it doesn't.
 * Check goes through indexed and ink spaces to what lies beneath, then hands device spaces to
 * CheckDevice and ICC spaces to CheckProfile. What device colours lack is gathered in m_undefined
 * by resources. Define later turns that into an output intent or default spaces, so it has to run
 * after the checks. m_checked keeps work that doesn't depend on the place from being done twice.
 */
#include "tools/conformance/content/ColorCheck.h"

#include <algorithm>

#include "sdf/objects/Lookup.h"

namespace qox::PDF::PDFA {
namespace {

using SDF::N;
using SDF::Obj;

// Any count other than 1 and 3 is taken for CMYK.
SDF::N DefaultKey(int components) {
  return components == 1 ? N::DefaultGray : components == 3 ? N::DefaultRGB : N::DefaultCMYK;
}

// An ICC space is an array with the profile behind its name. Anything else is handed back as it
// is, null included, for CheckProfile to judge.
Obj* ProfileOf(const ColorSpace& space) {
  Obj* const object = space.GetSDFObj();
  return object && object->IsArray() && object->Size() > 1 ? object->GetAt(1) : object;
}

// A colorant that every printer has, or that the space itself describes
bool IsDescribed(const Obj& name, const Obj* attributes) {
  for (const char* const process : {"Cyan", "Magenta", "Yellow", "Black", "None"})
    if (name.IsName(process)) return true;
  if (const Obj* const components = SDF::FindArray(SDF::FindDict(attributes, "Process"), "Components")) {
    for (size_t i = 0; i < components->Size(); ++i)
      if (name.IsName() && components->GetAt(i)->IsName(name.GetName())) return true;
  }
  const Obj* const colorants = SDF::FindDict(attributes, "Colorants");
  const Obj* const space = name.IsName() ? SDF::FindArray(colorants, name.GetName()) : nullptr;
  return space && space->Size() > 0 && space->GetAt(0)->IsName(N::Separation);
}

bool AreAlike(const Obj& a, const Obj& b) {
  SDF::EqualityOptions options;
  return a.IsEqualValue(&b, true, options);
}

}  // namespace

void ColorCheck::Check(const ColorSpace& given, const ContentPlace& place) {
  if (!given) return;
  ColorSpace space = given.GetType() == ColorSpace::e_indexed ? given.GetBaseColorSpace() : given;
  if (!space) return;
  const Obj* alternate_of = nullptr;
  if (space.GetType() == ColorSpace::e_separation || space.GetType() == ColorSpace::e_device_n) {
    // The ink array itself is looked at once, but its alternate below is judged at each place,
    // because that answer depends on the resources there.
    const bool is_new = m_checked.insert(space.GetSDFObj()).second;
    if (m_run.IsFrom2On() && is_new)
      space.GetType() == ColorSpace::e_separation ? CheckSeparation(space) : CheckInks(space, place);
    alternate_of = space.GetSDFObj();
    // Asked for after CheckSeparation, which may have put another alternate into the array.
    space = space.GetAlternateColorSpace();
    if (!space) return;
  }
  switch (space.GetType()) {
    case ColorSpace::e_icc:
      return CheckProfile(space, place);
    case ColorSpace::e_device_gray:
    case ColorSpace::e_device_rgb:
    case ColorSpace::e_device_cmyk:
      return CheckDevice(space.GetComponentNum(), place, alternate_of);
    default:
      return;
  }
}

void ColorCheck::CheckDevice(int components, const ContentPlace& place, const Obj* alternate_of) {
  if (SDF::FindLive(SDF::FindDict(place.resources, N::ColorSpace), DefaultKey(components))) return;
  // Zero means that there is no intent. An intent of 4 components covers CMYK and grey, while RGB
  // is reported as belonging to another intent.
  const int defined = m_intents.GetCurrent().components;
  if (defined == components || (defined && components == 1)) return;
  // In part 4 the space of the group serves as well if it has enough components: one with 3 covers
  // grey and RGB, but not CMYK.
  const Obj* const group = m_run.IsPart4() ? place.group_space : nullptr;
  if (group && ColorSpace::GetComponentNum(ColorSpace::GetType(place.group_space), place.group_space) >= components)
    return;
  // Without resources there is no place where Define could put a default space.
  if (place.resources) m_undefined[place.resources].insert(components);
  if (alternate_of)
    m_run.Report(Finding::device_color_in_alternate, alternate_of);
  else
    m_run.Report(defined ? Finding::device_color_of_other_intent : Finding::device_color_without_intent, place.owner);
}

void ColorCheck::CheckInks(const ColorSpace& space, const ContentPlace& place) {
  const Obj& array = *space.GetSDFObj();
  const Obj* const attributes = array.Size() > 4 && array.GetAt(4)->IsDict() ? array.GetAt(4) : nullptr;
  const Obj& names = *array.GetAt(1);
  bool are_described = true;
  for (size_t i = 0; i < names.Size(); ++i) {
    const Obj& name = *names.GetAt(i);
    // The loop goes on after an unknown ink, so that the spaces of the remaining ones are still
    // checked.
    are_described &= IsDescribed(name, attributes);
    Obj* const own = name.IsName() ? SDF::FindLive(SDF::FindDict(attributes, "Colorants"), name.GetName()) : nullptr;
    // Check has put this array into m_checked already, so an entry that leads back to it doesn't
    // recurse without end.
    if (own && !m_checked.contains(own)) Check(ColorSpace(own), place);
  }
  if (!are_described) m_run.Report(Finding::unknown_colorant, &array);
}

void ColorCheck::CheckSeparation(const ColorSpace& space) {
  Obj& array = *space.GetSDFObj();
  if (array.Size() < 4) return;
  const auto [known, is_new] = m_separations.try_emplace(array.GetAt(1)->GetUTF8String(), &array);
  if (is_new) return;
  constexpr size_t kAlternate = 2, kTint = 3;
  bool mends = false;
  // Both parts are compared before one is replaced, so that both differences get reported.
  if (!AreAlike(*known->second->GetAt(kAlternate), *array.GetAt(kAlternate)))
    mends |= m_run.Report(Finding::alternate_spaces_differ, &array);
  if (!AreAlike(*known->second->GetAt(kTint), *array.GetAt(kTint)))
    mends |= m_run.Report(Finding::tint_transforms_differ, &array);
  if (!mends) return;
  // The two go together even if one of them was alike: a tint transform yields values for its own
  // alternate space, say 4 for CMYK, which another space couldn't take.
  for (const size_t i : {kAlternate, kTint}) array.Replace(i, known->second->GetAt(i)->Clone());
}

void ColorCheck::CheckProfile(const ColorSpace& space, const ContentPlace& place) {
  Obj* const profile = ProfileOf(space);
  if (!profile || !profile->IsStream()) {
    m_run.Report(Finding::bad_profile, profile);
    return;
  }
  // The profile is checked once for a space, but whether it repeats the intent or the group is
  // asked at each place.
  if (m_checked.insert(space.GetSDFObj()).second) m_profiles.Check(*profile, space.GetSDFObj());
  if (m_run.IsPart4() && space.GetComponentNum() == 4 && RepeatsProfile(*profile, place))
    m_run.Report(Finding::profile_repeats_intent, place.owner);
}

bool ColorCheck::RepeatsProfile(Obj& profile, const ContentPlace& place) {
  Obj* const intended = m_intents.GetCurrent().profile;
  if (intended && m_profiles.AreSame(profile, *intended)) return true;
  const Obj* const group = place.group_space;
  return group && group->IsArray() && group->Size() > 1 && m_profiles.AreSame(profile, *group->GetAt(1));
}

bool ColorCheck::Lacks(int components) const {
  return std::ranges::any_of(m_undefined, [&](const auto& lack) { return lack.second.contains(components); });
}

// Mirrors the choice in Define: CMYK gets a default space if there is an intent already or if RGB
// is lacking too. It has to be asked before Define, which adds an intent and so changes the
// answer.
bool ColorCheck::WillGiveCMYKProfile() const { return Lacks(4) && (m_intents.GetCurrent().components || Lacks(3)); }

// One kind of colours is best defined by the document's intent: then nothing else changes.
void ColorCheck::Define() {
  // Has to be read before Add, or the new intent would pass for an old one.
  const bool had_intent = m_intents.GetCurrent().components;
  m_intents.Add(Lacks(4) && !Lacks(3) ? 4 : 3);
  const int defined = m_intents.GetCurrent().components;
  for (const auto& [resources, lacks] : m_undefined) {
    for (const int components : lacks) {
      // If 1, 3 and 4 are lacking and there was no intent, the new one has 3 components and covers
      // 1 and 3, so that 4 alone gets a default space. Under an earlier intent, CheckDevice has
      // noted just what that one didn't cover, so nothing is skipped.
      if (!had_intent && (components == defined || components == 1)) continue;
      Obj& spaces = SDF::GetOrCreateDict(*resources, N::ColorSpace);
      if (!spaces.FindObj(DefaultKey(components)))
        spaces.PutCopy(DefaultKey(components), m_profiles.GetOwnSpace(components));
    }
  }
}

}  // namespace qox::PDF::PDFA
