// Sounds on pages: /Sound (a stream of samples)  /Name (the icon)
#pragma once

#include "pdf/annot/AppearanceStream.h"
#include "pdf/annot/Markup.h"

namespace qox::PDF {

class Sound : public Markup {
public:
  enum IconType : uint32_t { e_speaker, e_mic, e_unknown };
  struct Format {
    uint32_t bits, rate, channels;  // of a sample, samples a second
  };

  using Markup::Markup;
  static Sound Create(SDF::Document& doc, const Rect& rect);  // a speaker without a sound

  SDF::Obj* GetSoundStream() const;
  void SetSoundStream(SDF::Obj* stream);
  void SetSoundRawData(Filters::Filter& samples, const Format& format);
  IconType GetIcon() const;
  const char* GetIconName() const;  // null when there is none
  void SetIcon(IconType icon);
  void SetIcon(StringRef name);
};

void RefreshSound(Annot annot, const RefreshOptions& options);

}  // namespace qox::PDF
