/*
 * Turns the differences between two texts into highlight annotations on the pages of both.
 * CompareAndMark gets the differences, lets moves be found in one of two ways, and hands both
 * lists to a Marker. That one decides for each difference which sides to mark, splits the text by
 * pages, gathers the letters into quads and adds one annotation for each page. A running count
 * numbers the differences and ties together the highlights that belong to the same one.
 */
#include "tools/compare/DiffMarks.h"

#include <algorithm>
#include <cmath>

#include "annots/marks/TextMarkup.h"
#include "base/values/PackedColor.h"
#include "graphics/vector/QuadMerge.h"
#include "pdf/annot/AnnotKinds.h"
#include "sdf/doc/Document.h"
#include "text/diff/Moves.h"
#include "tools/compare/GapPlace.h"

namespace qox::PDF {
namespace {

using Text::ComparedText;
using Text::Difference;
using Text::DiffKind;
using Text::Span;
using Ink = TextDiffOptions::Ink;

// The value of the kind is the index, so the names must keep the order of DiffKind, and a new kind
// needs its name at the same place.
const char16_t* NameOf(DiffKind kind) {
  static constexpr const char16_t* kNames[] = {u"insert", u"delete", u"edit", u"move", u"style"};
  return kNames[static_cast<size_t>(kind)];
}

class Marker {
public:
  Marker(const ComparedText& a, const ComparedText& b, const TextDiffOptions& options)
      : m_a(a), m_b(b), m_options(options) {}

  void Mark(const std::vector<Difference>& differences, const std::vector<std::vector<Difference>>& moves) {
    for (const Difference& it : differences) {
      // Move numbers count from 1, and 0 means none. The differences inside a move are marked from
      // the side where the text is gone, so that they don't appear a second time at its new place.
      if (it.is_gone_moved && it.move) {
        for (const Difference& inside : moves[it.move - 1]) Mark(inside);
      }
      // When only the old text of an edit has moved away, the new text is left as a plain
      // insertion, with an empty span in the first text to show where. The next branch is the
      // mirror image. A difference whose sides have all moved gets no mark of its own.
      if (it.is_gone_moved && it.kind == DiffKind::edit && !it.is_new_moved) {
        Mark({DiffKind::insert, {it.a.begin, it.a.begin}, it.b});
      } else if (it.is_new_moved && it.kind == DiffKind::edit && !it.is_gone_moved) {
        Mark({DiffKind::remove, it.a, {it.b.begin, it.b.begin}});
      } else if (!it.is_gone_moved && !it.is_new_moved) {
        Mark(it);
      }
    }
  }
  uint32_t GetCount() const noexcept { return m_count; }

private:
  void Mark(const Difference& it) {
    // As a number this is 0 or 1. Without placeholders the bars are still added, but with opacity
    // 0.
    const double seen = m_options.placeholders;
    switch (it.kind) {
      case DiffKind::insert:
        MarkText(m_b, it, it.b, m_options.b);
        // The bar lies on the first text's page and so has that text's colour, not the one of the
        // insertion.
        MarkGap(m_a, it, FindGapPlace(m_b, it.b, m_a, it.a.begin, it.has_whole_lines),
                {m_options.a.color, seen * m_options.a.opacity});
        break;
      case DiffKind::remove:
        MarkText(m_a, it, it.a, m_options.a);
        MarkGap(m_b, it, FindGapPlace(m_a, it.a, m_b, it.b.begin, it.has_whole_lines),
                {m_options.b.color, seen * m_options.b.opacity});
        break;
      case DiffKind::edit:
        MarkBoth(it, m_options.a, m_options.b);
        break;
      case DiffKind::move:
        MarkBoth(it, m_options.move, m_options.move);
        break;
      case DiffKind::style:
        MarkBoth(it, m_options.style, m_options.style);
        break;
    }
    // Counts only after both sides are marked, because Add writes the current count as their
    // common number. A difference counts even if no quad could be drawn for it.
    ++m_count;
  }

  void MarkBoth(const Difference& it, const Ink& a, const Ink& b) {
    MarkText(m_a, it, it.a, a);
    MarkText(m_b, it, it.b, b);
  }

  // A highlight for each page that the text is on
  void MarkText(const ComparedText& text, const Difference& it, Span span, const Ink& ink) {
    // Each round goes to the last line on the page where it begins. With a page that ends at unit
    // 30, the span from 10 to 50 becomes 10 to 30 and 30 to 50.
    for (size_t begin = span.begin; begin < span.end;) {
      size_t line = text.FindLine(begin);
      const uint32_t page = text.GetLines()[line].page;
      while (line + 1 < text.GetLines().size() && text.GetLines()[line + 1].page == page) ++line;
      const Span part{begin, std::min(span.end, text.GetLines()[line].end)};
      Add(text.GetPages()[page], it, CollectQuads(text, part), ink, text.GetText(part));
      begin = part.end;
    }
  }

  static std::vector<Quad> CollectQuads(const ComparedText& text, Span span) {
    constexpr double kGap = 2.5;  // in widths of the letter
    std::vector<Quad> quads;
    for (size_t i = span.begin; i < span.end; ++i) {
      const Quad quad = text.GetQuad(i);
      const double width = Length(quad[1] - quad[0]);
      // Letters without width are left out. A letter 6 wide may join the last quad across a gap of
      // 15; otherwise it begins a new one.
      if (width > 0 && (quads.empty() || !MergeQuads(quads.back(), quad, kGap * width))) quads.push_back(quad);
    }
    return quads;
  }

  void MarkGap(const ComparedText& text, const Difference& it, const std::optional<GapPlace>& place, const Ink& ink) {
    if (place) Add(text.GetPages()[place->page], it, {place->bar}, ink, {});
  }

  void Add(Page page, const Difference& it, const std::vector<Quad>& quads, const Ink& ink, std::u16string_view text) {
    // Text may consist of nothing but letters without width, and the box below needs a first quad.
    if (quads.empty()) return;
    SDF::Document& doc = page.GetSDFObj()->RequireDoc();
    TextMarkup mark(Annot::Create(doc, Annot::e_highlight, BoxOf(quads[0])));
    for (uint32_t i = 0; i < quads.size(); ++i) mark.SetQuadPoint(i, quads[i]);
    mark.SetOpacity(ink.opacity);
    mark.SetTitle(UString(UStringRef(text)));
    mark.SetCustomData(kDiffNumber, UString(StringRef(std::to_string(m_count))));
    mark.SetCustomData(kDiffKind, NameOf(it.kind));
    mark.SetColor(UnpackColor(ink.color));
    page.AnnotInsert(page.GetNumAnnots(), mark.GetSDFObj());
    // Comes last, since the appearance is drawn from the quads, colour and opacity set above.
    RefreshAppearance(mark, {});
  }

  const ComparedText &m_a, &m_b;
  const TextDiffOptions& m_options;
  uint32_t m_count = 0;
};

}  // namespace

uint32_t CompareAndMark(const ComparedText& a, const ComparedText& b, const TextDiffOptions& options) {
  std::vector<Difference> differences = CompareTexts(a, b, options.styles);
  std::vector<std::vector<Difference>> moves;
  // Extra moves are written into the differences themselves and the list of moves stays empty.
  // Marker looks into that list by move number, so AddExtraMoves must leave no such number on text
  // that is gone.
  if (options.extra_moves) {
    AddExtraMoves(a, b, differences);
  } else {
    moves = FindMoves(a, b, differences, options.styles);
  }
  Marker marker(a, b, options);
  marker.Mark(differences, moves);
  return marker.GetCount();
}

}  // namespace qox::PDF
