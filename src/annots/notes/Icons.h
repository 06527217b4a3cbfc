// The small pictures of notes, attached files and sounds.
#pragma once

#include "pdf/annot/AppearanceStream.h"

namespace qox::PDF {

struct Icon {
  double width, height;
  const char* drawing;  // content that begins with the annotation's colour, for lines and areas
};

extern const Icon kNoteIcons[];        // in the order of kTextNoteIcons, without the unknown one
extern const Icon kAttachmentIcons[];  // in the order of kFileAttachmentIcons
extern const Icon kSoundIcons[];       // a speaker and a microphone

// White unless the annotation has a colour. The icon fills the rectangle.
void DrawIcon(Annot annot, const Icon& icon, const Rect& rect, const RefreshOptions& options);

}  // namespace qox::PDF
