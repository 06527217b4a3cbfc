// Commands on the text of frames. "OID" names the frame, "Pos" and "GlyphCount" what is meant of its text: see
// FrameText.h. Without them, all of it is.
//
//   <Command Name="Insert Text" OID="A-C" Pos="5"><Text>new </Text></Command>
//   <Command Name="Set Bold" OID="A-C" Pos="5" GlyphCount="3">true</Command>
//
// The answers tell what looks different now: see FrameReport.h.
#pragma once

#include "editor/commands/Command.h"

namespace qox::PDF::Editor {

CommandTable GetTypingCommands();

// LetterStyles.cpp
void SetBold(CommandRun& run);
void SetItalic(CommandRun& run);
void SetUnderline(CommandRun& run);
void SetStrike(CommandRun& run);
void SetFont(CommandRun& run);
void SetFontSize(CommandRun& run);
void SetTextColour(CommandRun& run);
void SetTextStrokeWidth(CommandRun& run);
void SetCharSpace(CommandRun& run);
void SetWordSpace(CommandRun& run);

// LetterAttributes.cpp
void GetTextAttributes(CommandRun& run);

// Typing.cpp
void InsertText(CommandRun& run);
void DeleteText(CommandRun& run);

void PlaceText(CommandRun& run);  // PlaceText.cpp

// Copying.cpp
void CopyText(CommandRun& run);

// TextChoice.cpp
void DumpTextBox(CommandRun& run);
void ShowInvisibles(CommandRun& run);
void InsertUndo(CommandRun& run);
void TextSelFromPoints(CommandRun& run);
void AlignParaText(CommandRun& run);

// ParagraphAttributes.cpp
void GetParaAttribs(CommandRun& run);
void SetParaAttribs(CommandRun& run);

// FrameFitting.cpp
void SetTextAlign(CommandRun& run);
void GetTextAlign(CommandRun& run);

// CoreFonts.cpp
void DumpCoreFonts(CommandRun& run);
void SetSubstituteFont(CommandRun& run);

}  // namespace qox::PDF::Editor
