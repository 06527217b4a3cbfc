// Commands for links over text. They go where their words go.
#include <algorithm>
#include <map>

#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/TextArguments.h"
#include "editor/commands/notes/DictionaryXML.h"
#include "editor/commands/notes/NoteCommands.h"
#include "editor/commands/text/FrameEditor.h"
#include "editor/story/covers/LinkEdits.h"
#include "pdf/annot/Annot.h"

namespace qox::PDF::Editor {
namespace {

const char* GetName(const CommandRun& run) { return run.command.attribute("Name").value(); }

// Some links belong to no letters, as they lie over several lines at once.
struct FreeLink {
  SDF::Obj* annot;
  Rect box;
};

std::vector<FreeLink> ListFreeLinks(CommandRun& run, const Story& story) {
  std::vector<FreeLink> links;
  for (SDF::Obj* const annot : run.document.GetSession().ListAnnots(run.page)) {
    // An annotation that a cover of the story holds is found through its letters, and would
    // otherwise count twice.
    const auto has_annot = [annot](const Cover& cover) { return std::ranges::count(cover.annots, annot) > 0; };
    if (!GetAddress(*annot).empty() && std::ranges::none_of(story.covers, has_annot))
      links.push_back({annot, Annot(annot).GetRect()});
  }
  return links;
}

// That over most of the letters, when these are no small part: as one annotation for each line. Empty: there is none.
std::vector<SDF::Obj*> FindLink(CommandRun& run, const Story& story, const TextSelection& letters) {
  constexpr double kLeastPart = 0.3;
  // The key is the whole set of annotations, so a link over three lines gathers its width in one
  // place instead of competing with itself.
  std::map<std::vector<SDF::Obj*>, double> widths;
  const std::vector<FreeLink> free_links = ListFreeLinks(run, story);
  double whole = 0;
  for (const LetterRange& range : letters)
    for (size_t i = range.begin; i < range.end; ++i) {
      const TextLine& line = story.lines[range.line];
      const Letter& letter = line.letters[i];
      // Blanks count neither for a link nor for the whole, so wide gaps don't change the share.
      if (letter.IsBlank()) continue;
      whole += letter.advance;
      for (const uint32_t cover : story.cover_sets[letter.covers])
        if (const std::vector<SDF::Obj*>& annots = story.covers[cover].annots;
            !annots.empty() && !GetAddress(*annots[0]).empty())
          widths[annots] += letter.advance;
      // A free link has only its box, so a letter counts as linked when its middle, in the page's
      // coordinates, lies within.
      const Point centre = line.ToPage(letter.x + letter.advance / 2);
      for (const FreeLink& link : free_links)
        if (link.box.Contains(centre.x, centre.y)) widths[{link.annot}] += letter.advance;
    }
  const auto widest = std::ranges::max_element(widths, {}, [](const auto& link) { return link.second; });
  // The share has to be more than 0.3: of 100 units of letters, a link over 30 isn't found and one
  // over 31 is. Letters that are all blank leave the map empty and give none.
  return widest == widths.end() || widest->second <= kLeastPart * whole ? std::vector<SDF::Obj*>() : widest->first;
}

std::optional<Paint> ReadColour(CommandRun& run) {
  const pugi::xml_node colour = run.command.child("Colour");
  // Without the first value ReadPaint would take the colour for black, so it is refused here.
  if (colour && !colour.attribute("col1"))
    FailEdit(EditCode::read_failed, "Unable to load colour for <%s>", GetName(run));
  return ReadPaint(colour);
}

}  // namespace

void InsertHyperlink(CommandRun& run) {
  FrameEditor editor(run);
  const TextSpan span = editor.Choose();
  const std::string address = GetText(run.command.child("URL"));
  if (address.empty()) FailEdit(EditCode::read_failed, "URL missing for <%s>", GetName(run));
  const std::optional<Paint> colour = ReadColour(run);
  const bool is_underlined = !run.command.child("NoUnderline");
  // A link alone lies over the text and needs no editable letters; an underline or a colour
  // changes them. This and the other checks come before the first change to the page.
  if (is_underlined || colour) editor.RequireEditable(span);
  Story& story = editor.GetStory();
  // Letters and box are taken before the text is decorated or restyled, and serve for the link as
  // well as for the area to redraw.
  const TextSelection letters = editor.GetText().Select(span.begin, span.end);
  const Rect box = GetBox(story, letters);
  // A box without width means that the span holds no letters.
  if (box.x1 == box.x2) FailEdit(EditCode::no_such_object, "There is no text to link");
  // Looked for before the new link is added, or that one could be found and removed. Its entries
  // are answered while the annotation is still on the page; the first stands for those of the
  // other lines.
  const std::vector<SDF::Obj*> old = FindLink(run, story, letters);
  if (!old.empty()) AddEntries(run.answer.append_child("Annot"), *old[0]);

  EditSession& session = run.document.GetSession();
  session.AddAnnot(run.page, CoverWithLink(story, letters, address));
  // A link may have an annotation for each line, and all of them have to go, or parts of the old
  // one would stay under the new.
  for (SDF::Obj* const link : old) session.RemoveAnnot(run.page, *link);
  if (is_underlined) editor.Decorate(span, DecorationKind::underline, true);
  if (colour) editor.Restyle(span, [&](Dress& dress, const Look&, const TextLine&) { dress.fill = colour; });
  AddEdges(run.answer.append_child("Redraw"), box);
}

void GetHyperlinkURL(CommandRun& run) {
  FrameEditor editor(run);
  const TextSpan span = editor.Choose();
  const std::vector<SDF::Obj*> link = FindLink(run, editor.GetStory(), editor.GetText().Select(span.begin, span.end));
  // No link is no failure: the answer then simply has no "URL".
  if (!link.empty()) AddChild(run.answer, "URL", GetAddress(*link[0]));
}

}  // namespace qox::PDF::Editor
