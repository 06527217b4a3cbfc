/*
 * Makes sound annotations and reads and writes their entries, which live in the annotation's
 * dictionary. Raw samples are compressed into a new indirect stream that carries their format, and
 * go through the same setter as a ready stream. Refreshing turns the icon name back into a type
 * and draws its picture.
 */
#include "annots/notes/Sound.h"

#include "annots/notes/Icons.h"
#include "base/core/Exception.h"
#include "io/codecs/Codecs.h"
#include "io/streams/FilterRW.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr const char* kIcons[] = {"Speaker", "Mic", "Unknown"};

}  // namespace

Sound Sound::Create(SDF::Document& doc, const Rect& rect) {
  Sound sound(Annot::Create(doc, e_sound, rect));
  sound.SetIcon(e_speaker);
  return sound;
}

Obj* Sound::GetSoundStream() const { return Dict().FindObj(N::Sound); }
void Sound::SetSoundStream(Obj* stream) {
  Obj& dict = Dict();
  QOX_REQUIRE(stream, "The value can't be NULL (0)");
  dict.PutCopy(N::Sound, *stream);
}

void Sound::SetSoundRawData(Filters::Filter& samples, const Format& format) {
  SDF::Document* const doc = Dict().GetDoc();
  QOX_REQUIRE_AS("doc", doc, "Cannot create stream without an associated document");
  Filters::FilterReader data(samples);
  Obj* const stream = doc->CreateIndirectStream(data, std::make_unique<Filters::FlateEncode>(nullptr));
  stream->PutNumber(N::R, format.rate);
  stream->PutName(N::Type, N::Sound);
  // One channel and 8 bits are the defaults of PDF, so they are left out: 16-bit stereo gets /C 2
  // and /B 16.
  if (format.channels != 1) stream->PutNumber(N::C, format.channels);
  if (format.bits != 8) stream->PutNumber(N::B, format.bits);
  SetSoundStream(stream);
}

Sound::IconType Sound::GetIcon() const {
  const char* const name = GetIconName();
  for (uint32_t i = 0; name && i < e_unknown; ++i)
    if (StringRef(name) == kIcons[i]) return IconType(i);
  return e_unknown;
}
const char* Sound::GetIconName() const {
  const Obj* const name = Dict().FindObj(N::Name);
  return name ? name->GetName() : nullptr;
}
// Values beyond the enum become e_unknown, which keeps the index inside kIcons.
void Sound::SetIcon(IconType icon) { SetIcon(kIcons[std::min(icon, e_unknown)]); }
void Sound::SetIcon(StringRef name) { Dict().PutName(N::Name, name); }

void RefreshSound(Annot annot, const RefreshOptions& options) {
  // Whatever is not the microphone, a missing name included, is drawn as the speaker.
  const bool is_mic = Sound(annot).GetIcon() == Sound::e_mic;
  DrawIcon(annot, kSoundIcons[is_mic ? Sound::e_mic : Sound::e_speaker], annot.GetRect(), options);
}

}  // namespace qox::PDF
