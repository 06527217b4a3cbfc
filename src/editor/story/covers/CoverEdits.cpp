/*
 * Moves the paths and annotations tied to letters after an edit. For each cover, its letters are
 * gathered line by line, each line gets an area with the margins of an old one, and the result is
 * compared with the stored areas. Paths are then changed among the page items at once. Annotations
 * take two calls: the first works out the new areas, the second writes them to the page. The
 * changes in between point into the covers of the story, so these must stay in place until the
 * second call is done.
 */
#include "editor/story/covers/CoverEdits.h"

#include <algorithm>
#include <cmath>

#include "annots/marks/TextMarkup.h"
#include "editor/story/TextItems.h"
#include "pdf/annot/AnnotKinds.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

using SDF::Obj;

constexpr char kGroup[] = "GroupID";  // links that belong together, as their text stands on several lines

// The letters of a cover that stand on one line now
struct CoveredLine {
  const TextLine* line;
  const Letter *first, *last;
};

// Gives a list for each cover, in the order of the story's covers. An empty list means that no
// visible letter of the cover is left. The entries point into the lines of the story and hold only
// as long as these don't change.
std::vector<std::vector<CoveredLine>> FindCoveredLines(const Story& story) {
  std::vector<std::vector<CoveredLine>> covered(story.covers.size());
  if (covered.empty()) return covered;
  for (const TextLine& line : story.lines)
    for (const Letter& letter : line.letters) {
      if (letter.IsBlank() || letter.covers == 0) continue;
      for (const uint32_t cover : story.cover_sets[letter.covers]) {
        std::vector<CoveredLine>& lines = covered[cover];
        // Letters come line by line, so a look at the last entry tells whether this line has one
        // already.
        if (lines.empty() || lines.back().line != &line) lines.push_back({&line, &letter, &letter});
        lines.back().last = &letter;
      }
    }
  return covered;
}

Point GetShift(const CoveredLine& covered, const Letter& letter) {
  return covered.line->ToPage(letter.x) - letter.origin;
}

Quad GetArea(const Cover& cover, const CoveredLine& covered) {
  const TextLine& line = *covered.line;
  const Cover::Area* model = &cover.areas.front();
  if (!covered.first->IsNew() && !covered.last->IsNew()) {
    const auto same = std::ranges::find_if(cover.areas, [&](const Cover::Area& area) {
      return area.first == covered.first->position && area.last == covered.last->position;
    });
    constexpr double kSame = 1e-3;
    const Point shift = GetShift(covered, *covered.first);
    // If the same letters have all moved alike, the old quad is only shifted and keeps its exact
    // shape, even where it is no plain box along the line.
    if (same != cover.areas.end() && line.GetChange() == 1 && line.tracking == 0 &&
        Length(GetShift(covered, *covered.last) - shift) < kSame) {
      Quad quad = same->quad;
      for (Point& corner : quad) corner = corner + shift;
      return quad;
    }
    // The same letters, but spaced or sized anew: the margins of their own area fit better than
    // those of the first one.
    if (same != cover.areas.end()) model = &*same;
  }
  // Margins grow with the text: 2 below at size 10 become 3 at size 15. Without a known size they
  // stay as they are.
  const double by = model->size > 0 ? line.size * line.scale / model->size : 1;
  const double begin = covered.first->x - model->before * by,
               end = covered.last->x + covered.last->advance * line.scale + model->behind * by;
  const Point up{-line.along.y, line.along.x};
  const Point below = up * (-model->below * by), above = up * (model->above * by);
  // The lower edge comes first, from begin to end, as GetMove takes the direction of the line from
  // the first two corners.
  return {line.ToPage(begin) + below, line.ToPage(end) + below, line.ToPage(end) + above, line.ToPage(begin) + above};
}

// Number and order count too, so an area more or less is a difference.
bool IsSame(const Cover& cover, const std::vector<Quad>& areas) {
  constexpr double kSame = 1e-3;
  return std::ranges::equal(cover.areas, areas, [](const Cover::Area& a, const Quad& b) {
    return std::ranges::equal(a.quad, b, [](Point p, Point q) { return Length(p - q) < kSame; });
  });
}

// Leads from the one box to the other, along the line. What has no width or height keeps that.
Matrix2D GetMove(const Quad& from, const Quad& to) {
  const Point edge = to[1] - to[0];
  const double length = Length(edge);
  const Point along = length > 0 ? edge * (1 / length) : Point{1, 0};
  // Lays the line along the x axis, so that a slanted box is stretched along and across itself and
  // not along the page.
  const Matrix2D turn(along.x, -along.y, along.y, along.x, 0, 0);
  const auto map = [&](Quad quad) {
    for (Point& corner : quad) turn.Mult(&corner.x, &corner.y);
    return BoxOf(quad);
  };
  const Rect old = map(from), wanted = map(to);
  constexpr double kThin = 1e-6;
  const auto get_scale = [](double old_size, double size) { return old_size > kThin ? size / old_size : 1; };
  const double sx = get_scale(old.x2 - old.x1, wanted.x2 - wanted.x1),
               sy = get_scale(old.y2 - old.y1, wanted.y2 - wanted.y1);
  // Turns, scales and shifts, then turns back. From 10 to 30 into 50 to 90, the scale is 2 and the
  // shift 50 - 10 * 2 = 30, which leads 10 to 50 and 30 to 90.
  return turn.Inverse() * Matrix2D(sx, 0, 0, sy, wanted.x1 - old.x1 * sx, wanted.y1 - old.y1 * sy) * turn;
}

// Needs at least one area. ChangeAnnots checks that before it gets here.
Rect GetBox(const std::vector<Quad>& areas) {
  Rect box = BoxOf(areas[0]);
  for (const Quad& area : areas) box = Unite(box, BoxOf(area));
  return box;
}

void SetAreas(Annot annot, const std::vector<Quad>& areas) {
  TextMarkup marks(annot.GetSDFObj());
  for (uint32_t i = 0; i < areas.size(); ++i) marks.SetQuadPoint(i, areas[i]);
  Obj& numbers = *annot.GetSDFObj()->FindObj(SDF::N::QuadPoints);
  // Old numbers behind the new areas would still mark text: when three areas become two, 24
  // numbers are cut to 16.
  constexpr size_t kNumbers = 8;  // of an area
  while (numbers.Size() > kNumbers * areas.size()) numbers.EraseAt(numbers.Size() - 1);
  annot.SetRect(GetBox(areas));
  if (annot.FindAppearance()) RefreshAppearance(annot);
}

// The object number moves up by 10 bits to make room for the generation: object 12 of generation 0
// gives 12288. A direct object gives 0.
int32_t GetObjectKey(const Obj& object) {
  const SDF::Indirect* const owner = object.GetIndirect();
  return owner ? static_cast<int32_t>(owner->GetObjNum() << 10 | owner->GetGenNum()) : 0;
}

// The same link for a further line of its text
Obj& CopyLink(Page page, Obj& link) {
  // The link itself is marked before its entries are copied, so it and all its copies carry the
  // same number.
  if (!SDF::FindNumber(&link, kGroup)) link.PutNumber(kGroup, GetObjectKey(link));
  SDF::Document& doc = link.RequireDoc();
  Obj& copy = *doc.CreateIndirectDict();
  // A name has to be unique on its page, and StructParent leads to the one place of the original
  // in the structure tree, so a copy can't share them.
  for (const SDF::DictEntry entry : link.Entries())
    if (!entry.key->IsName("StructParent") && !entry.key->IsName("NM") && !entry.key->IsName("MKUID"))
      copy.PutCopy(*entry.key, *entry.value);
  page.AnnotInsert(static_cast<uint32_t>(page.FindAnnot(link)) + 1, &copy, false);
  return copy;
}

}  // namespace

// Measures how far the quad reaches beyond its letters, which GetArea later applies to wherever
// they stand. Letters from 10 to 50 in a box from 8 to 51 have 2 before and 1 behind. A margin is
// negative where the box ends short of them, as below a line struck through text.
Cover::Area MakeArea(const TextLine& line, const Letter& first, const Letter& last, const Quad& quad) {
  Quad box = quad;
  for (Point& corner : box) corner = {Dot(line.along, corner), Cross(line.along, corner)};
  const Rect reach = BoxOf(box);
  return {quad,
          first.position,
          last.position,
          line.size * line.scale,
          first.x - reach.x1,
          reach.x2 - last.x - last.advance * line.scale,
          line.y - reach.y1,
          reach.y2 - line.y};
}

// The whole list of the cover is cleared, not just this entry, and FindAnnotChanges passes over
// covers without annotations.
void LeaveAnnot(Story& story, const Obj& annot) {
  for (Cover& cover : story.covers)
    if (std::ranges::count(cover.annots, &annot)) cover.annots.clear();
}

PageItem& CopyPath(PageItems& items, const PageItem& path) {
  PageItem& copy = items.Add(items.EndOf(items.PlaceOf(path)), path.parent, ItemKind::path);
  copy.state = path.state;
  copy.codes = path.codes;
  copy.points = path.points;
  copy.paint = path.paint;
  copy.quad = path.quad;
  copy.move = path.move;
  return copy;
}

void PlaceCoverLines(Story& story, PageItems& items) {
  const TextItems texts(story, &items);
  const std::vector<std::vector<CoveredLine>> covered = FindCoveredLines(story);
  for (size_t i = 0; i < story.covers.size(); ++i) {
    Cover& cover = story.covers[i];
    if (cover.paths.empty()) continue;
    std::vector<Quad> areas;
    for (const CoveredLine& line : covered[i]) areas.push_back(GetArea(cover, line));
    // Compared before the moves of the text items are applied, as Decorate stores its areas
    // without them, too.
    if (cover.paths.size() == 1 && IsSame(cover, areas)) continue;
    for (size_t k = 0; k < areas.size(); ++k)  // to where the text has been moved as a whole
      if (const PageItem* const text = texts.Find(*covered[i][k].first))
        for (Point& corner : areas[k]) GetWholeMove(*text).Mult(&corner.x, &corner.y);
    while (cover.paths.size() < areas.size()) cover.paths.push_back(&CopyPath(items, *cover.paths[0]));
    // The first paths take the areas in order. Those left over, such as the third when three lines
    // become two, are removed from the page but stay in the list, and the check keeps a later call
    // from removing them again.
    for (size_t k = 0; k < cover.paths.size(); ++k) {
      PageItem& path = *cover.paths[k];
      if (k < areas.size())
        Transform(items, {&path}, GetMove(path.quad, areas[k]));
      else if (!path.is_removed)
        Remove(items, {&path});
    }
  }
}

// Without items no text counts as moved or removed, and the areas follow from the lines alone.
std::vector<CoverChange> FindAnnotChanges(const Story& story, const PageItems* items) {
  const TextItems texts(story, items);
  std::vector<CoverChange> changes;
  const std::vector<std::vector<CoveredLine>> covered = FindCoveredLines(story);
  for (size_t i = 0; i < story.covers.size(); ++i) {
    const Cover& cover = story.covers[i];
    if (cover.annots.empty()) continue;
    CoverChange change{&cover, {}};
    for (const CoveredLine& line : covered[i]) {
      const PageItem* const item = texts.Find(*line.first);
      // The item of the first letter decides for the whole line. If all lines drop out, the change
      // has no areas and the annotation goes.
      if (item && item->is_removed) continue;
      Quad& area = change.areas.emplace_back(GetArea(cover, line));
      if (!item) continue;
      const Matrix2D move = GetWholeMove(*item);
      for (Point& corner : area) move.Mult(&corner.x, &corner.y);
    }
    // Here the moves are already in the areas, so a text item that was only moved counts as a
    // change as well.
    if (!IsSame(cover, change.areas)) changes.push_back(std::move(change));
  }
  return changes;
}

void ChangeAnnots(const Page& page, const std::vector<CoverChange>& changes) {
  for (const auto& [cover, areas] : changes) {
    // A copy: the cover doesn't learn of links added below, so the same changes are to be applied
    // only once.
    std::vector<Obj*> annots = cover->annots;
    // One annotation holds all areas, and the fixed ones are kept behind the new ones. If there
    // are none of either, the loop below removes it.
    if (cover->has_many_areas && areas.size() + cover->fixed.size() > 0) {
      std::vector<Quad> all = areas;
      all.insert(all.end(), cover->fixed.begin(), cover->fixed.end());
      SetAreas(Annot(annots[0]), all);
      continue;
    }
    while (annots.size() < areas.size()) annots.push_back(&CopyLink(page, *annots[0]));
    // A link whose text now stands on three lines has two copies by now. Of two links for one
    // line, the second is removed.
    for (size_t i = 0; i < annots.size(); ++i) {
      if (i < areas.size())
        Annot(annots[i]).SetRect(BoxOf(areas[i]));
      else
        Page(page).AnnotRemove(annots[i]);
    }
  }
}

}  // namespace qox::PDF::Editor
