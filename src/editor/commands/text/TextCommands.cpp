/*
 * Binds the names of the text commands to the functions that carry them out, together with what
 * each needs before it can run. The functions live in other files of this folder and share the
 * signature that takes a CommandRun.
 */
#include "editor/commands/text/TextCommands.h"

namespace qox::PDF::Editor {
namespace {

// A row holds the name that a command gives in its Name attribute, the function, what has to be
// there first and a status. The two font commands at the top ask for nothing, so they can run
// before a document is open. "Text Sel From Points" leaves the last two members to the defaults of
// Command.
constexpr Command kCommands[] = {
    {"Dump Core Fonts", DumpCoreFonts, Needs::nothing, Status::none},
    {"Set Substitute Font", SetSubstituteFont, Needs::nothing, Status::none},
    {"Dump Text Box", DumpTextBox, Needs::document, Status::none},
    {"ShowInvisibles", ShowInvisibles, Needs::document, Status::none},
    {"Insert Text", InsertText, Needs::document, Status::none},
    {"Place Text", PlaceText, Needs::document, Status::none},
    {"Delete Text", DeleteText, Needs::document, Status::none},
    {"Copy Text", CopyText, Needs::document, Status::none},
    {"Insert Undo", InsertUndo, Needs::document, Status::none},
    {"Text Sel From Points", TextSelFromPoints},
    {"Get Text Attributes", GetTextAttributes, Needs::document, Status::none},
    {"Set Font", SetFont, Needs::document, Status::none},
    {"Set Font Size", SetFontSize, Needs::document, Status::none},
    {"Set Bold", SetBold, Needs::document, Status::none},
    {"Set Italic", SetItalic, Needs::document, Status::none},
    {"Set Underline", SetUnderline, Needs::document, Status::none},
    {"Set Strike", SetStrike, Needs::document, Status::none},
    {"Set Text Colour", SetTextColour, Needs::document, Status::none},
    {"Set Text Stroke Width", SetTextStrokeWidth, Needs::document, Status::none},
    {"Set Char Space", SetCharSpace, Needs::document, Status::none},
    {"Set Word Space", SetWordSpace, Needs::document, Status::none},
    {"Get Para Attribs", GetParaAttribs, Needs::document, Status::none},
    {"Set Para Attribs", SetParaAttribs, Needs::document, Status::none},
    {"Get Text Align", GetTextAlign, Needs::document, Status::none},
    {"Set Text Align", SetTextAlign, Needs::document, Status::none},
    {"AlignParaText", AlignParaText, Needs::document, Status::none},
};

}  // namespace

// The table is private to this file, so a new command needs a row above as well as its declaration
// in the header.
CommandTable GetTypingCommands() { return kCommands; }

}  // namespace qox::PDF::Editor
