/*
 * Reads the web addresses of links over a story's letters and lays new links over them. A letter
 * holds the number of a cover set, the set holds numbers of covers, and a cover holds its
 * annotations, so finding an address follows that chain. Adding a link appends a cover to the
 * story, then moves the selected letters to sets that include it.
 */
#include "editor/story/covers/LinkEdits.h"

#include <algorithm>

#include "annots/marks/Link.h"
#include "base/core/Ascii.h"
#include "editor/story/covers/CoverEdits.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

// "mailto:a@example.org" has one, "example.org:8080" has none.
bool HasScheme(StringRef address) {
  StringRef rest = address;
  const StringRef scheme = rest.TakeWhile([](char c) { return IsLetter(c) || IsDigit(c) || c == '+' || c == '-'; });
  return IsLetter(scheme.Front()) && rest.Front() == ':';
}

Quad GetQuad(const TextLine& line, const Letter& first, const Letter& last) {
  constexpr double kBelow = 0.22, kAbove = 0.78;  // of the size
  const double size = line.size * line.scale;
  const Rect box{first.x, line.y - kBelow * size, last.x + last.advance * line.scale, line.y + kAbove * size};
  return ToQuad(box, Matrix2D(line.along.x, line.along.y, -line.along.y, line.along.x));
}

}  // namespace

std::string GetAddress(SDF::Obj& annot) {
  if (!Annot(&annot).Is(Annot::e_link)) return {};
  const SDF::Obj* const action = SDF::FindDict(&annot, SDF::N::A);
  return SDF::HasName(action, SDF::N::S, SDF::N::URI) ? SDF::FindText(action, SDF::N::URI).ConvertToUtf8()
                                                      : std::string();
}

std::string FindAddress(const Story& story, const Letter& letter) {
  for (const uint32_t cover : story.cover_sets[letter.covers])
    for (SDF::Obj* const annot : story.covers[cover].annots)
      if (std::string address = GetAddress(*annot); !address.empty()) return address;
  return {};
}

Rect GetBox(const Story& story, const TextSelection& letters) {
  std::optional<Rect> box;
  for (const LetterRange& range : letters) {
    const TextLine& line = story.lines[range.line];
    // An empty range has no last letter to measure.
    if (range.begin < range.end)
      Extend(box, BoxOf(GetQuad(line, line.letters[range.begin], line.letters[range.end - 1])));
  }
  return box.value_or(Rect());
}

SDF::Obj& CoverWithLink(Story& story, const TextSelection& letters, StringRef address) {
  SDF::Document& doc = story.page.GetSDFObj()->RequireDoc();
  // At least one range must not be empty. It alone gives the area of the link.
  const LetterRange& range = *std::ranges::find_if(letters, [](const LetterRange& one) { return one.begin < one.end; });
  const TextLine& line = story.lines[range.line];
  size_t begin = range.begin, end = range.end;
  while (begin + 1 < end && line.letters[begin].IsBlank()) ++begin;
  while (end - 1 > begin && line.letters[end - 1].IsBlank()) --end;
  const Letter &first = line.letters[begin], &last = line.letters[end - 1];
  const Quad box = GetQuad(line, first, last);
  Link link(Annot::Create(doc, Annot::e_link, BoxOf(box)).GetSDFObj());
  const std::string target = (HasScheme(address) ? "" : "http://") + address.ToStdString();
  link.SetAction(Action::CreateURI(doc, target));
  // Without this, PDF viewers draw a border of width 1.
  link.SetBorderStyle({.width = 0});

  Cover cover;
  cover.annots = {link.GetSDFObj()};
  cover.areas = {MakeArea(line, first, last, box)};
  // Areas are kept relative to where the letters first stood: if the first one has moved from x
  // 100 to 105, the corners go back by 5.
  for (Point& corner : cover.areas[0].quad) corner = corner - (line.ToPage(first.x) - first.origin);
  const auto number = static_cast<uint32_t>(story.covers.size());
  story.covers.push_back(std::move(cover));
  for (const LetterRange& part : letters)
    for (size_t i = part.begin; i < part.end; ++i) {
      Letter& letter = story.lines[part.line].letters[i];
      if (letter.IsBlank()) continue;
      // A copy, as letters outside the selection may share the set. The new number is the highest,
      // so the set stays sorted.
      std::vector<uint32_t> covers = story.cover_sets[letter.covers];
      covers.push_back(number);
      letter.covers = story.cover_sets.GetNumber(covers);
    }
  return *link.GetSDFObj();
}

}  // namespace qox::PDF::Editor
