/*
 * Collects what lies over the letters of a story and tells the letters about it. FindCovers takes
 * the annotations of the page first, then drawn lines, and both ways end in Add, which appends
 * covers to the story and gathers their numbers for the letters under them. Finish has to come
 * last, as it turns the gathered lists into numbers of cover sets. Until then letters are known by
 * their addresses, so the lines and their letters must stay where they are in memory.
 */
#include "editor/recognition/Covers.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>

#include "annots/marks/Link.h"
#include "annots/marks/TextMarkup.h"
#include "editor/recognition/BoxRows.h"
#include "editor/story/covers/CoverEdits.h"
#include "editor/story/decoration/Decoration.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

constexpr double kMiddle = 0.3;  // of the size: so high above the baseline, letters have their middle

class CoverFinder {
public:
  explicit CoverFinder(Story& story) : m_story(story) {}

  void FindAnnots(const std::vector<SDF::Obj*>& annots) {
    if (annots.empty()) return;
    for (uint32_t i = 0; i < m_story.lines.size(); ++i) m_rows.Add(GetBox(m_story.lines[i]), i);
    for (SDF::Obj* const annot : annots)
      if (Annot(annot).IsValid()) AddAnnot(Annot(annot));
  }

  void FindLines(EditSession& session, uint32_t page) {
    if (!MayHaveLines()) return;
    PageItems& items = session.Items(page);
    // Items that aren't complete give no covers for lines; those of annotations stay.
    if (!items.is_complete) return;
    const DecorationFinder finder(items);
    const GStateImpl state;  // whatever its colour, a line stays as it is
    for (TextLine& line : m_story.lines) {
      std::vector<LetterPlace> places;
      for (const Letter& letter : line.letters)
        places.push_back({line.ToPage(letter.x), line.ToPage(letter.x + letter.advance), line.size, &state});
      for (const DecorationFinder::Found& found : finder.Find(places)) {
        // The end that was found is exclusive, the last letter of a range is inclusive: 3 to 8
        // becomes letters 3 to 7. Blanks at both ends are then cut off, but one letter stays in
        // any case, so it needs the check that follows.
        Range range{&line, found.begin, found.end - 1};
        while (range.first < range.last && line.letters[range.first].IsBlank()) ++range.first;
        while (range.first < range.last && line.letters[range.last].IsBlank()) --range.last;
        if (line.letters[range.last].IsBlank()) continue;
        Cover cover;
        cover.paths = {items.Find(found.path->id)};
        Add(std::move(cover), {{range, found.path->quad}});
      }
    }
  }

  // Each letter learns of all that lies over it.
  void Finish() {
    // Add keeps the lists sorted and without duplicates, so letters under the same covers have
    // equal lists here.
    for (const auto& [letter, covers] : m_covers) letter->covers = m_story.cover_sets.GetNumber(covers);
  }

private:
  struct Range {
    TextLine* line;
    // Both inclusive, so a range has at least one letter.
    size_t first, last;
  };
  struct Covered {
    Range range;
    Quad quad;
  };

  // The box on the page, from the baseline to one size above it. With a size of 10 and a line that
  // runs along (1, 0), up is (0, 10). What hangs below the baseline is outside.
  static Rect GetBox(const TextLine& line) {
    const Point up{-line.along.y * line.size, line.along.x * line.size};
    const Point begin = line.ToPage(line.begin), end = line.ToPage(line.end);
    return BoxOf({begin, end, end + up, begin + up});
  }

  static bool IsMark(Annot::Type type) {
    return type == Annot::e_highlight || type == Annot::e_underline || type == Annot::e_squiggly ||
           type == Annot::e_strike_out;
  }

  // Takes links, text markup and carets; other types leave no trace. Areas that meet letters of
  // exactly one line are tied to these letters, the rest stay fixed. An annotation without a
  // single tied area gives no cover at all, whatever fixed areas it has.
  void AddAnnot(const Annot& annot) {
    const Annot::Type type = annot.GetType();
    const bool is_link = type == Annot::e_link;
    if (!is_link && !IsMark(type) && type != Annot::e_caret) return;
    Cover cover;
    cover.annots = {annot.GetSDFObj()};
    cover.has_many_areas = IsMark(type) || (is_link && HasQuads(annot));
    std::vector<Quad> quads{ToQuad(annot.GetRect(), {})};
    // The quads replace the rectangle, which would span all lines of a mark that goes over
    // several.
    if (cover.has_many_areas) quads = TextMarkup(annot.GetSDFObj()).GetQuadPoints();
    std::vector<Covered> covered;
    for (const Quad& quad : quads) {
      const std::vector<Range> ranges = type == Annot::e_caret ? FindBefore(quad) : FindLetters(quad);
      if (ranges.size() == 1)
        covered.push_back({ranges[0], quad});
      else  // what lies over several lines is no mark on words
        cover.fixed.push_back(quad);
    }
    if (!covered.empty()) Add(std::move(cover), covered);
  }

  // What is lower than the line may belong to raised letters, such as the number of a footnote.
  static bool LiesOn(const TextLine& line, const Rect& room) {
    constexpr double kBelow = 0.2;  // of the size
    const double middle = line.y + kMiddle * line.size, centre = (room.y1 + room.y2) / 2;
    const bool is_low = room.y2 - room.y1 < line.size;
    return (middle > room.y1 && middle < room.y2) ||
           (is_low && centre > line.y - kBelow * line.size && centre < line.y + line.size);
  }

  std::vector<Range> FindLetters(const Quad& quad) {
    std::vector<Range> ranges;
    const Rect box = BoxOf(quad);
    // A line that is visited twice must not give two ranges, as AddAnnot would take them for two
    // lines and leave the area fixed.
    std::unordered_set<uint32_t> seen;
    m_rows.Visit(box.y1, box.y2, [&](uint32_t number) {
      if (!seen.insert(number).second) return;
      TextLine& line = m_story.lines[number];
      Quad turned = quad;
      // Turns the corners into distances along and across the line, so that they compare with
      // line.begin, line.y and letter.x even for turned text.
      for (Point& corner : turned) corner = {Dot(line.along, corner), Cross(line.along, corner)};
      const Rect room = BoxOf(turned);
      if (!LiesOn(line, room) || line.end <= room.x1 || line.begin >= room.x2) return;
      std::optional<Range> range;
      for (size_t i = 0; i < line.letters.size(); ++i) {
        const Letter& letter = line.letters[i];
        const double centre = letter.x + letter.advance / 2;
        // A letter belongs to the area when its centre does: one at 10 with an advance of 6 counts
        // for a room that begins at 12, not for one that begins at 14.
        if (letter.IsBlank() || centre <= room.x1 || centre >= room.x2) continue;
        if (!range) range = {&line, i, i};
        range->last = i;
      }
      if (range) ranges.push_back(*range);
    });
    return ranges;
  }

  // An insertion mark belongs to the letter in front of it.
  std::vector<Range> FindBefore(const Quad& quad) {
    // Two corners move to the left on the page so that the area reaches the letters before the
    // mark. Each range is then cut down to its last letter.
    constexpr double kWide = 20;
    Quad wide = quad;
    wide[0].x -= kWide;
    wide[3].x -= kWide;
    std::vector<Range> ranges = FindLetters(wide);
    for (Range& range : ranges) range.first = range.last;
    return ranges;
  }

  // Links on several lines that belong together have a number in common, which earlier edits gave them.
  uint32_t FindGroup(const Cover& cover) {
    // The index that a new cover will get. Add relies on this: a smaller number means that the
    // group has its cover already.
    const auto number = static_cast<uint32_t>(m_story.covers.size());
    if (cover.annots.empty() || cover.has_many_areas) return number;
    const SDF::Obj* const group = SDF::FindNumber(cover.annots[0], "GroupID");
    // The first link of a group settles the number. If it came when there were 3 covers, later
    // links with the same GroupID get 3 as well.
    return group ? m_groups.try_emplace(group->GetNumber(), number).first->second : number;
  }

  void Add(Cover cover, const std::vector<Covered>& covered) {
    const uint32_t number = FindGroup(cover);
    // A further link of a group adds just its annotation and its areas. Nothing else is lost: such
    // a link has a single area, which is tied to letters or Add wouldn't have been called.
    if (number < m_story.covers.size())
      m_story.covers[number].annots.push_back(cover.annots[0]);
    else
      m_story.covers.push_back(std::move(cover));
    for (const auto& [range, quad] : covered) {
      std::vector<Letter>& letters = range.line->letters;
      m_story.covers[number].areas.push_back(MakeArea(*range.line, letters[range.first], letters[range.last], quad));
      for (size_t i = range.first; i <= range.last; ++i) {
        std::vector<uint32_t>& covers = m_covers[&letters[i]];
        // Several areas of one cover may meet the same letter, which still lists the number once.
        if (const auto place = std::ranges::lower_bound(covers, number); place == covers.end() || *place != number)
          covers.insert(place, number);
      }
    }
  }

  // Whether something thin lies where it could underline text or strike it out. Only then the page is read again.
  bool MayHaveLines() const {
    constexpr double kThickest = 2;  // sizes: bars behind text, too
    BoxRows rows;
    for (uint32_t i = 0; i < m_story.drawings.size(); ++i) rows.Add(m_story.drawings[i], i);
    return std::ranges::any_of(m_story.lines, [&](const TextLine& line) {
      const Rect box = GetBox(line);
      bool has_any = false;
      rows.Visit(box.y1 - line.size / 2, box.y2, [&](uint32_t number) {
        const Rect& drawing = m_story.drawings[number];
        // With a size of 10, the shorter side has to be below 20, and the drawing may stick out of
        // the box by less than 10 at the sides and below, and by less than 5 above.
        has_any |= std::min(drawing.x2 - drawing.x1, drawing.y2 - drawing.y1) < kThickest * line.size &&
                   drawing.x1 > box.x1 - line.size && drawing.x2 < box.x2 + line.size &&
                   drawing.y1 > box.y1 - line.size && drawing.y2 < box.y2 + line.size / 2;
      });
      return has_any;
    });
  }

  Story& m_story;
  BoxRows m_rows;  // of lines
  std::unordered_map<Letter*, std::vector<uint32_t>> m_covers;
  std::unordered_map<double, uint32_t> m_groups;
};

}  // namespace

void FindCovers(Story& story, EditSession& session, uint32_t page) {
  CoverFinder finder(story);
  finder.FindAnnots(session.ListAnnots(page));
  finder.FindLines(session, page);
  finder.Finish();
}

}  // namespace qox::PDF::Editor
