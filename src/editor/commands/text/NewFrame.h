// A frame of text that a page is to get, behind all that it has.
#pragma once

#include "editor/commands/Command.h"
#include "editor/commands/text/Typist.h"

namespace qox::PDF::Editor {

struct NewFrame {
  std::vector<TypedRun> text{};  // a paragraph ends at U'\n'
  FontWish font{};               // unless the text says another one
  double size = 0;
  Paint fill{};
  std::optional<Paint> stroke{};
  double line_width = 1;  // of its outlines
  Alignment alignment = Alignment::left;
  char place = 'T';
  Rect box{};  // as callers see the page
  uint32_t id = 0;

  bool IsPoint() const noexcept { return box.x2 == 0 && box.y1 == 0; }
};

bool IsFontThere(CommandRun& run, const std::string& name);  // in the document, or for all of them
void RequireWholePage(CommandRun& run, uint32_t page);       // else it can't be changed

// The last one of the page's story then. False: some letters are in no font.
bool PlaceFrame(CommandRun& run, uint32_t page, const NewFrame& frame);

}  // namespace qox::PDF::Editor
