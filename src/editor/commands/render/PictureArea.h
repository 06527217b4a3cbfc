// What "Render" shows of a page, and how large.
//
//   <BBox>TrimBox</BBox>                     BleedBox, MediaBox; or a rectangle, as in <Patch>. Else the crop box
//   <ParaID>p3-5</ParaID>                    a paragraph as translations name it, in the middle of the picture
//   <Scale ScaleMode="width">800</Scale>     pixels; height and max (the longer side) likewise
//   <Scale>2</Scale>                         times the size of the page
//   <Width>800</Width><Height>600</Height>   as large as fits; with <Stretch/> exactly so
//   <DPI>150</DPI>                           pixels of an inch when nothing else says the size; else 72
#pragma once

#include "editor/commands/Command.h"

namespace qox::PDF::Editor {

struct PictureArea {
  Rect box;   // on the page
  Rect seen;  // the same as callers see the page
  int width, height;

  // In pixels, on a picture of the whole page
  Rect GetPlace() const noexcept;
};

PictureArea GetPictureArea(CommandRun& run, uint32_t page);
uint32_t GetParagraphPage(CommandRun& run);  // of the one that is wanted; 0: none is, or its name has no page

}  // namespace qox::PDF::Editor
