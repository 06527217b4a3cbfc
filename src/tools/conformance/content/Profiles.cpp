/*
 * Judges the colour profiles of a document and makes replacements. Read parses a stream once and
 * keeps the facts, on which the other checks rest. Check reports a profile that is unusable or of
 * the wrong size and mends it where the run allows. GetOwnProfile and GetOwnSpace create their
 * objects at the first call for a number of components and return the same ones afterwards.
 */
#include "tools/conformance/content/Profiles.h"

#include <algorithm>

#include "base/core/BuiltinData.h"
#include "base/core/Rounding.h"
#include "base/values/Md5.h"
#include "graphics/cms/ProfileFile.h"
#include "io/codecs/Codecs.h"
#include "io/streams/ReadAllBytes.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::PDFA {

using SDF::N;
using SDF::Obj;

const Profiles::Facts& Profiles::Read(Obj& stream) {
  // The entry is made before anything is read, so a stream that fails keeps the default facts,
  // unusable, and isn't tried again. References into a std::map stay valid when others are added.
  const auto [known, is_new] = m_facts.try_emplace(stream.GetDirect());
  Facts& facts = known->second;
  if (!is_new || !stream.IsStream()) return facts;
  constexpr size_t kLargest = 1 << 28;
  std::vector<unsigned char> bytes;
  try {
    bytes = Filters::ReadAll(*stream.GetDecodedStream(), kLargest);
  } catch (const Common::Exception&) {
    return facts;
  }
  if (const CMS::ProfileRef profile = m_engine.CreateProfile(bytes.data(), bytes.size())) {
    const CMS::ColorProfile::Class kind = profile->GetProfileClass();
    facts.is_usable = profile->GetColorSpace() <= CMS::ColorProfile::e_lab &&
                      kind <= CMS::ColorProfile::e_color_space &&
                      profile->GetMajorVersion() <= (m_run.IsPart1() ? 2 : 4);
    facts.is_for_output = kind == CMS::ColorProfile::e_display || kind == CMS::ColorProfile::e_output;
    facts.components = profile->GetComponentNum();
  }
  // Flags, the rendering intent and the identifier, which is computed like this
  for (const auto& [first, end] : {std::pair(44, 48), std::pair(64, 68), std::pair(84, 100)})
    for (int i = first; i < end && i < static_cast<int>(bytes.size()); ++i) bytes[i] = 0;
  // Also done for bytes that make no profile, so these can be compared as well.
  MD5(bytes.data(), bytes.size(), facts.digest.data());
  return facts;
}

void Profiles::Check(Obj& stream, Obj* space) {
  const Facts& facts = Read(stream);
  const Obj* const stated = SDF::FindNumber(&stream, N::N);
  // The stated number decides, since colours are written with that many values. If a stream says 3
  // and its profile has 4, a colour space gets an own profile of 3 components; without a space, /N
  // becomes 4.
  const int components = stated ? ToInt32Saturated(stated->GetNumber()) : facts.components;
  const bool fits = facts.components == components;
  if (facts.is_usable && fits) return;
  const bool mends =
      m_run.Report(facts.is_usable ? Finding::wrong_profile_size : Finding::bad_profile, space ? space : &stream);
  if (mends && !space && facts.is_usable) stream.PutNumber(N::N, facts.components);
  if (mends && space && space->IsArray() && (components == 1 || components == 3 || components == 4)) {
    // The profile stands at index 1, behind the name of the space.
    space->EraseAt(1);
    space->Insert(1, GetOwnProfile(components).Clone());
  }
}

bool Profiles::AreSame(Obj& a, Obj& b) {
  return a.IsStream() && b.IsStream() && (a.GetDirect() == b.GetDirect() || Read(a).digest == Read(b).digest);
}

Obj& Profiles::GetOwnProfile(int components) {
  Obj*& own = m_own[components];
  if (own) return *own;
  // The span below only views the bytes, so these vectors must live until the stream is made.
  const std::vector<uint8_t> screen = components == 3 ? CMS::MakeScreenProfileFile() : std::vector<uint8_t>();
  const std::vector<uint8_t> gray = components == 1 ? CMS::MakeGrayProfileFile() : std::vector<uint8_t>();
  const std::span<const unsigned char> file = components == 3   ? std::span<const unsigned char>(screen)
                                              : components == 1 ? std::span<const unsigned char>(gray)
                                                                : BuiltinCMYKProfile();
  own = m_run.doc.GetDocument().CreateIndirectStream(file.data(), file.size(),
                                                     std::make_unique<Filters::FlateEncode>(nullptr));
  own->PutNumber(N::N, components);
  return *own;
}

Obj& Profiles::GetOwnSpace(int components) {
  Obj*& own = m_own_spaces[components];
  if (own) return *own;
  own = m_run.doc.GetDocument().CreateIndirectArray();
  own->PushBackName(N::ICCBased);
  own->PushBackCopy(GetOwnProfile(components));
  return *own;
}

}  // namespace qox::PDF::PDFA
