// Commands that change what letters look like.
#include <cmath>

#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/ColourArguments.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/text/FrameEditor.h"
#include "editor/commands/text/TextCommands.h"
#include "graphics/font/InstalledFonts.h"

namespace qox::PDF::Editor {
namespace {

constexpr double kThousand = 1000;

// Anything but "true", in any case and with blanks around it, means off, also an empty text.
bool IsOn(const CommandRun& run) { return StringRef(GetText(run.command)).Trim(" \t\n").EqualsIgnoreCase("true"); }

// Shared by the commands for name, weight and slant. The lines are set after the font has changed,
// because letters may have other widths then, and the report comes last to see where they went.
// False goes back to the caller, and the change stays.
bool SetFont(CommandRun& run, const FontWish& wish) {
  FrameEditor editor(run);
  const bool has_all = editor.SetFont(editor.Choose(), wish);
  editor.SetLines();
  editor.Report();
  return has_all;
}

// Lines stay as they are.
void Decorate(CommandRun& run, DecorationKind kind) {
  FrameEditor editor(run);
  editor.Decorate(editor.Choose(), kind, IsOn(run));
  editor.Report();
}

// Of spaces and lines: beyond it, nothing can be seen
double RequireSensible(const CommandRun& run, double value) {
  // Checked on the number as given. The two spacing commands divide by kThousand afterwards, so
  // they end at ten times the size either way.
  constexpr double kMost = 10000;
  if (std::abs(value) > kMost)
    FailEdit(EditCode::limit_check, "%g is too much for <%s>", value, run.command.attribute("Name").value());
  return value;
}

bool IsInstalled(const std::string& name) {
  FontSupport::FontFaceInfo wanted = FontSupport::FontFaceInfo::FromName(name);
  // Another weight of the font will do, but not a last resort, with which a name that isn't there
  // could pass.
  wanted.request_flags = FontSupport::e_nearest_weight | FontSupport::e_no_last_resort;
  return FontSupport::FindInstalledFont(wanted);
}

}  // namespace

void SetBold(CommandRun& run) { SetFont(run, {.is_bold = IsOn(run)}); }

void SetItalic(CommandRun& run) {
  // Only this command puts an incomplete result into its answer; bold and the font name drop it.
  if (!SetFont(run, {.is_italic = IsOn(run)})) AddChild(run.answer, "MissingGlyphs", "true");
}

void SetUnderline(CommandRun& run) { Decorate(run, DecorationKind::underline); }
void SetStrike(CommandRun& run) { Decorate(run, DecorationKind::strike_through); }

void SetFont(CommandRun& run) {
  const std::string name = GetText(Require(run.command, "FontName"));
  FontChoice fonts(run.document.Get().GetDocument());
  // The document's own fonts come first, then the installed ones. This is settled before there is
  // an editor, so a refused name changes nothing.
  if (name.empty() || (!fonts.HasFamily(name) && !IsInstalled(name)))
    FailEdit(EditCode::not_available, "Font %s not available for <Set Font>", name.c_str());
  SetFont(run, {.name = name});
}

void SetFontSize(CommandRun& run) {
  const double size = GetNumber(Require(run.command, "FontSize"));
  constexpr double kLargest = 10000;
  // Written as a negation so that a size that is not a number is refused as well.
  if (!(size > 0 && size <= kLargest)) FailEdit(EditCode::limit_check, "Bad font size: %.2f for <Set Font Size>", size);
  FrameEditor editor(run);
  editor.Restyle(editor.Choose(), [size](Dress& dress, const Look& look, const TextLine& line) {
    // A look without height would make the next line divide by zero, so it keeps its size.
    if (!(look.height > 0)) return;
    // For size 12, a height of 10, a scale of 1 and a dress.size of 2, this is 0.6: dress.size
    // becomes 1.2, whatever it was before, and a rise of 3 shrinks with it to 1.8.
    const double by = size * line.old_scale / look.height / dress.size;
    dress.size *= by;
    dress.rise *= by;
  });
  editor.SetLines();
  editor.Report();
}

void SetTextColour(CommandRun& run) {
  // With both an F and an S, the F is taken and the S ignored.
  const bool is_fill = run.command.child("F");
  const pugi::xml_node colour = is_fill ? run.command.child("F") : run.command.child("S");
  if (!colour) FailEdit(EditCode::missing_key, "Missing 'S/F' from colour definition");
  const Paint paint = GetPaint(run, colour);
  FrameEditor editor(run);
  editor.Restyle(editor.Choose(), [&](Dress& dress, const Look&, const TextLine&) {
    (is_fill ? dress.fill : dress.stroke) = paint;
    // Taking the stroke away also takes back a width set for it. The lines aren't set anew, since
    // a colour moves no letter.
    if (!is_fill && !paint.space) dress.line_width.reset();
  });
  editor.Report();
}

void SetTextStrokeWidth(CommandRun& run) {
  const pugi::xml_node node = run.command.child("Width");
  // Without a Width the outlines get width 0.
  const double width = node ? RequireSensible(run, GetNumber(node)) : 0;
  if (width < 0) FailEdit(EditCode::invalid_argument, "'%s' in tag Width", GetText(node).c_str());
  FrameEditor editor(run);
  editor.Restyle(editor.Choose(), [width](Dress& dress, const Look&, const TextLine&) { dress.line_width = width; });
  editor.Report();
}

// In thousandths of the size
void SetCharSpace(CommandRun& run) {
  const double space = RequireSensible(run, GetNumber(run.command)) / kThousand;
  FrameEditor editor(run);
  const TextSpan chosen = editor.Choose();
  // Set by Restyle and read by SetBlanks, so their order matters. The last letter with a size
  // decides it for all chosen blanks.
  double more = 0;  // of the size, between letters
  editor.Restyle(chosen, [&](Dress& dress, const Look& look, const TextLine& line) {
    const double size = look.size / line.old_scale * dress.GetLength();
    // The dress only adds what the look lacks. With 50 thousandths, a size of 10, a scale of 1 and
    // 0.2 in the look, this is 0.5 - 0.2 = 0.3. If the dress had none before, more is 0.03, and a
    // blank on a line of size 10 grows by 0.6. more has to be worked out before dress.spacing is
    // replaced.
    const double spacing = space * size - look.spacing / line.old_scale;
    if (size > 0) more = (spacing - dress.spacing) / size;
    dress.spacing = spacing;
  });
  // A blank stands between the spaces of two codes.
  editor.SetBlanks(chosen, [&](double blank, const TextLine& line) { return blank + 2 * more * line.size; });
  editor.SetLines();
  editor.Report();
}

void SetWordSpace(CommandRun& run) {
  const double space = RequireSensible(run, GetNumber(run.command)) / kThousand;
  FrameEditor editor(run);
  constexpr double kUsualBlank = 0.25;  // of the size
  // Replaces the blank whatever its width was, so repeating the command adds nothing: 100 at size
  // 12 gives (0.25 + 0.1) * 12 = 4.2, and 0 gives the usual blank.
  editor.SetBlanks(editor.Choose(), [&](double, const TextLine& line) { return (kUsualBlank + space) * line.size; });
  editor.SetLines();
  editor.Report();
}

}  // namespace qox::PDF::Editor
