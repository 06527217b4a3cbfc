// In which format and colours "Render" writes its pictures.
//
//   <Command Name="Render" FileFormat="png"><ColourDepth>Grey</ColourDepth><Transparent>true</Transparent></Command>
#pragma once

#include "editor/commands/Command.h"
#include "render/draw/PDFDraw.h"

namespace qox::PDF::Editor {

struct PictureFormat {
  const char* name;  // as PDFDraw knows it
  bool is_transparent = false;
  SDF::ObjHolder hints{new SDF::Dict};
};

PictureFormat GetPictureFormat(CommandRun& run);

}  // namespace qox::PDF::Editor
