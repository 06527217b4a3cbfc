/*
 * Creates sound annotations for C callers, empty or filled with raw samples, and gives access to
 * their sound stream and icon. The icon can be set by enum value or by name through overloads of
 * Sound::SetIcon.
 */
#include "lumosa/QOX_SoundAnnot.h"

#include "annots/notes/Sound.h"
#include "api/annots/Annots.h"
#include "api/frame/Filters.h"
#include "api/frame/SameValues.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using PDF::Sound;

// Guards the plain enum casts in the icon getter and setter: the build stops if the unknown values
// differ.
static_assert(SameValues({QOX_SoundUnknown}, {Sound::e_unknown}));

QOX_Exception QOX_SoundAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_SoundAnnot* result) {
  return Guard([&] { *result = Lend(Sound::Create(Unwrap<SDF::Document>(doc), Value(position))); });
}
QOX_Exception QOX_SoundAnnotCreateAtPoint(QOX_SDFDoc doc, const QOX_Point* corner, QOX_SoundAnnot* result) {
  return Guard([&] {
    // The point becomes the lower corner of a rectangle 20 units on each side: (100, 200) gives
    // 100, 200, 120, 220.
    const Point p = ReadPoint(corner);
    *result = Lend(Sound::Create(Unwrap<SDF::Document>(doc), {p.x, p.y, p.x + 20, p.y + 20}));
  });
}
QOX_Exception QOX_SoundAnnotCreateWithData(QOX_SDFDoc doc, const QOX_Rect* position, QOX_Filter samples,
                                           uint32_t bits_per_sample, uint32_t samples_per_second, uint32_t channels,
                                           QOX_SoundAnnot* result) {
  return Guard([&] {
    // The input is taken before the annotation is created, so a failure here adds no sound to the
    // document. It stays alive until the samples have been stored.
    const auto data = TakeInput(samples);
    Sound sound = Sound::Create(Unwrap<SDF::Document>(doc), Value(position));
    // The format is filled by position and its three numbers share one type, so a swapped order
    // would still compile. Keep it as bits, rate, channels.
    sound.SetSoundRawData(*data, {bits_per_sample, samples_per_second, channels});
    *result = Lend(sound);
  });
}
QOX_Exception QOX_SoundAnnotCreateFromObj(QOX_Obj dictionary, QOX_SoundAnnot* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_SoundAnnotCreateFromAnnot(QOX_Annot annot, QOX_SoundAnnot* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}

QOX_Exception QOX_SoundAnnotGetSoundStream(QOX_SoundAnnot annot, QOX_Obj* result) {
  return Guard([&] { *result = Lend(As<Sound>(annot).GetSoundStream()); });
}
// Replaces the stream as a whole; to build one from raw samples, use QOX_SoundAnnotCreateWithData.
QOX_Exception QOX_SoundAnnotSetSoundStream(QOX_SoundAnnot annot, QOX_Obj stream) {
  return Guard([&] { As<Sound>(annot).SetSoundStream(ObjectOf(stream)); });
}
QOX_Exception QOX_SoundAnnotGetIcon(QOX_SoundAnnot annot, QOX_SoundIcon* result) {
  return Guard([&] { *result = static_cast<QOX_SoundIcon>(As<Sound>(annot).GetIcon()); });
}
QOX_Exception QOX_SoundAnnotSetIcon(QOX_SoundAnnot annot, QOX_SoundIcon icon) {
  return Guard([&] { As<Sound>(annot).SetIcon(static_cast<Sound::IconType>(icon)); });
}
QOX_Exception QOX_SoundAnnotGetIconName(QOX_SoundAnnot annot, const char** result) {
  return Guard([&] { *result = As<Sound>(annot).GetIconName(); });
}
QOX_Exception QOX_SoundAnnotSetIconName(QOX_SoundAnnot annot, const char* name) {
  return Guard([&] { As<Sound>(annot).SetIcon(StringRef(name)); });
}
