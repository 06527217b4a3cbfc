/*
 * Turns the owners of content items into runs, each of which becomes one mark. A stack of levels
 * follows the text objects and marks that are open; a run that fills a whole level is widened to
 * its ends and handed to the level outside, where it may grow further. Runs that can't grow any
 * more move to the content's list, which is sorted and numbered at the end. Forms get a Joiner of
 * their own.
 */
#include "tools/tagging/marks/JoinRuns.h"

#include <algorithm>

#include "base/core/Exception.h"

namespace qox::PDF::structure_zones {
namespace {

// CanJoin compares these places, so they have to be set after the last change to the tree and
// before any joining.
void NumberKids(StructureZone& zone) {
  for (uint32_t i = 0; i < zone.kids.size(); ++i) {
    zone.kids[i]->place = i;
    NumberKids(*zone.kids[i]);
  }
}

bool IsMark(const StructureZone* owner) { return owner && owner->type == ZoneType::mark; }

// Marks that follow each other in the content must do so in their zone, too.
bool CanJoin(const MarkedRun& a, const MarkedRun& b) {
  // Artifacts have no owner, and headers and footers are no marks, so those join with the same
  // owner only. Marks at places 3 and 4 of one zone join; 3 and 5 don't, as the one between them
  // would lose its turn in the reading order.
  if (!IsMark(a.last) || !IsMark(b.first)) return a.last == b.first;
  return a.last == b.first || (a.last->parent == b.first->parent && a.last->place + 1 == b.first->place);
}

class Joiner {
public:
  Joiner(Content& content, size_t& copies) : m_content(content), m_copies(copies) { m_levels.emplace_back(); }

  // What the content needs inside, or else the one run that it is.
  std::vector<MarkedRun> Join() {
    for (size_t i = 0; i < m_content.items.size(); ++i) {
      Content::Item& item = m_content.items[i];
      m_is_changed |= item.is_dropped || item.needs_space;
      switch (item.kind) {
        case Content::silent:
          break;
        case Content::shown:
          if (item.parts.empty())
            Add({i, i, item.owner, item.owner});
          else
            AddParts(item, i);
          break;
        case Content::begin:
          m_levels.push_back({.begin = i});
          break;
        case Content::end:
          Close(item.partner, i);
          break;
        case Content::form:
          AddForm(item, i);
          break;
      }
    }
    while (m_levels.size() > 1) Keep(m_levels.back()), m_levels.pop_back();
    return std::move(m_levels[0].runs);
  }

  bool IsChanged() const noexcept { return m_is_changed || !m_content.runs.empty(); }

  void Finish(std::vector<MarkedRun> outer) {
    std::vector<MarkedRun>& runs = m_content.runs;
    // Runs were kept when their levels closed, which isn't the order of the content, while
    // MarkWriter takes them one after the other. The parts of one text have the same beginning, so
    // the sort has to be stable.
    runs.insert(runs.end(), outer.begin(), outer.end());
    std::ranges::stable_sort(runs, {}, &MarkedRun::begin);
    int32_t next = 0;
    for (const MarkedRun& run : runs)
      if (IsMark(run.first)) run.first->mcid = next++;
  }

private:
  struct Level {  // a text object or another mark that is open
    size_t begin = 0;
    std::vector<MarkedRun> runs{};  // those behind the last border
    bool has_border = false;        // something in it has marks of its own
  };

  void Add(const MarkedRun& run) {
    Level& level = m_levels.back();
    if (!level.runs.empty() && CanJoin(level.runs.back(), run)) {
      level.runs.back().end = run.end;
      level.runs.back().last = run.last;
    } else {
      level.runs.push_back(run);
    }
  }

  void AddParts(const Content::Item& text, size_t index) {
    // The border comes first, so that no run can reach across a text that has several marks
    // inside.
    AddBorder();
    for (const Content::Part& part : text.parts) m_content.runs.push_back({index, index, part.mark, part.mark});
  }

  // Runs on both sides of what keeps its own marks stay apart.
  void AddBorder() {
    Level& level = m_levels.back();
    Keep(level);
    level.has_border = true;
  }

  void Keep(Level& level) {
    m_content.runs.insert(m_content.runs.end(), level.runs.begin(), level.runs.end());
    level.runs.clear();
  }

  void Close(size_t begin, size_t end) {
    // The lowest level also begins at 0, like a text object that is the first item, so the size
    // has to be checked, too.
    const bool is_nested = m_levels.back().begin == begin && m_levels.size() > 1;
    if (!is_nested) {  // it crosses another one, so nothing can be joined across any of them
      for (Level& level : m_levels) Keep(level), level.has_border = true;
      std::erase_if(m_levels, [&](const Level& level) { return &level != &m_levels[0] && level.begin == begin; });
      return;
    }
    Level level = std::move(m_levels.back());
    // Removed before anything is added, because Add and AddBorder work on the last level, which
    // must now be the one outside.
    m_levels.pop_back();
    if (level.has_border || level.runs.size() > 1) {
      Keep(level);
      AddBorder();
    } else if (!level.runs.empty()) {
      // With BT at 3, text at 4 and ET at 5, the run 4 to 4 becomes 3 to 5, and can then join one
      // that ends at 2.
      level.runs[0].begin = begin;
      level.runs[0].end = end;
      Add(level.runs[0]);
    }
  }

  void AddForm(Content::Item& item, size_t index) {
    Joiner inner(*item.inner, m_copies);
    std::vector<MarkedRun> runs = inner.Join();
    if (inner.IsChanged() || runs.size() > 1) {
      // The count is shared by all Joiners of a page, however deep the forms are nested: 10000
      // copies pass, and one more raises the error.
      QOX_REQUIRE(++m_copies <= kMostCopies, "The page shows too many forms");
      inner.Finish(std::move(runs));
      return AddBorder();
    }
    // Without inner content, MarkWriter leaves the form itself as it is and treats it as a single
    // item.
    item.inner.reset();
    if (!runs.empty()) Add({index, index, runs[0].first, runs[0].last});
  }

  static constexpr size_t kMostCopies = 10000;

  Content& m_content;
  size_t& m_copies;
  std::vector<Level> m_levels;
  bool m_is_changed = false;
};

}  // namespace

void JoinRuns(Content& page, StructureZone& zones) {
  NumberKids(zones);
  size_t copies = 0;
  Joiner joiner(page, copies);
  joiner.Finish(joiner.Join());
}

}  // namespace qox::PDF::structure_zones
