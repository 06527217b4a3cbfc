/*
 * Writes the layout of a section, from paper and columns to page numbers and borders, into a
 * properties element that the caller provides. PutRtfSection runs the methods of a SectionWriter
 * one after another and then PutRtfNotes, which also serves the format of a whole document. Page
 * size, margins and gutter fall back from the section to the document in the header, and then to a
 * constant. Lengths are in twentieths of a point in both formats, so they mostly pass unchanged.
 */
#include <algorithm>
#include <span>

#include "io/schema/office/Tokens.h"
#include "legacy/parts/WordNodes.h"
#include "legacy/rtf/format/RtfProperties.h"

namespace qox::Legacy {

namespace {

namespace w = XML::w;
namespace el = XML::w::el;
namespace tok = XML::tok;
using rtf::Document, rtf::Section;
using XML::Name;
using XML::Node;

// Half an inch, as an inch has 1440 twentieths of a point.
constexpr int32_t kDistance = 720;  // between columns; from the paper to headers

// Holds references alone, and m_format points into m_section, so the section must outlive the
// writer. The methods share no changing state beside the tree.
class SectionWriter {
public:
  SectionWriter(XML::Tree& tree, const Node& properties, const RtfHeader& header, const RtfSection& section)
      : m_tree(tree), m_properties(properties), m_header(header), m_section(section), m_format(section.format) {}

  void PutPage() {
    const int32_t width = Get(Section::width, Document::width), height = Get(Section::height, Document::height);
    // A size needs both sides, so with one missing pgSz is left out, and the orientation with it.
    // Landscape doesn't swap the sides; they go over as they are.
    if (width > 0 && height > 0) {
      const Node& size = m_tree.Insert(m_properties, el::pgSz);
      SetNumber(m_tree, size, w::PageSz::w.name, width);
      SetNumber(m_tree, size, w::PageSz::h.name, height);
      if (m_format.Get(Section::landscape)) SetToken(m_tree, size, w::PageSz::orient.name, tok::landscape);
    }
    const Node& margins = m_tree.Insert(m_properties, el::pgMar);
    // Takes the section's margin, else the document's, else the constant. If the section has no
    // left margin and the document says 1000, the result is 1000; if neither says one, it is 1800,
    // an inch and a quarter.
    const auto set = [&](Name attribute, Section own, Document usual, int32_t other) {
      SetNumber(m_tree, margins, attribute, Get(own, usual, other));
    };
    set(w::PageMar::top.name, Section::top, Document::top, 1440);
    set(w::PageMar::right.name, Section::right, Document::right, 1800);
    set(w::PageMar::bottom.name, Section::bottom, Document::bottom, 1440);
    set(w::PageMar::left.name, Section::left, Document::left, 1800);
    // The distances of headers and footers don't ask the document: a section that says none gets
    // half an inch.
    SetNumber(m_tree, margins, w::PageMar::header.name, m_format.Get(Section::header, kDistance));
    SetNumber(m_tree, margins, w::PageMar::footer.name, m_format.Get(Section::footer, kDistance));
    SetNumber(m_tree, margins, w::PageMar::gutter.name, Get(Section::gutter, Document::gutter, 0));
  }

  void PutKind() {
    const auto put = [this](Name element, Section field) {
      // These fields hold tokens, and 0 means that nothing was said.
      if (const int32_t value = m_format.Get(field))
        SetToken(m_tree, m_tree.Insert(m_properties, element), kVal, static_cast<XML::Token>(value));
    };
    put(el::type, Section::kind);
    put(el::vAlign, Section::vertical);
    if (m_format.Get(Section::mirror) && m_format.Get(Section::right_to_left))
      m_tree.Insert(m_properties, el::rtlGutter);
    if (m_format.Get(Section::title_page)) m_tree.Insert(m_properties, el::titlePg);
    if (m_format.Get(Section::right_to_left)) m_tree.Insert(m_properties, el::bidi);
    if (m_format.Get(Section::unlocked)) PutValue(m_tree, m_properties, el::formProt, "false");
    // Flows count from 1, so the order of this table is their meaning: flow 2 is btLr. Flow 0 and
    // numbers past the table write nothing, and the range check keeps the index inside.
    constexpr XML::Token kFlows[] = {tok::tbRl, tok::btLr, tok::lrTbV, tok::tbRlV};
    if (const int32_t flow = m_format.Get(Section::flow); flow > 0 && flow <= static_cast<int>(std::size(kFlows)))
      SetToken(m_tree, m_tree.Insert(m_properties, el::textDirection), kVal, kFlows[flow - 1]);
  }

  void PutColumns() {
    constexpr int32_t kMostColumns = 45;
    // Keeps the count between 1 and 45, so that 0 or a negative number still gives one column.
    const int32_t count = std::clamp(m_format.Get(Section::columns, 1), 1, kMostColumns);
    const Node& node = m_tree.Insert(m_properties, el::cols);
    SetNumber(m_tree, node, w::Columns::num.name, count);
    SetNumber(m_tree, node, w::Columns::space.name, std::max(m_format.Get(Section::column_space, kDistance), 0));
    if (count < 2) return;
    if (m_format.Get(Section::column_line)) SetText(m_tree, node, w::Columns::sep.name, "1");
    // Where one has no width, all are equal.
    const auto own = std::span(m_section.columns).first(std::min<size_t>(m_section.columns.size(), count));
    // all_of is also true for an empty span, so the comparison of sizes below is needed as well.
    // With three columns and widths for two, nothing more is written and the three are equally
    // wide.
    const bool have_widths = std::ranges::all_of(own, [](const RtfColumn& column) { return column.width > 0; });
    if (own.size() < static_cast<size_t>(count) || !have_widths) return;
    // Without this 0 the widths of the single columns would not count.
    SetText(m_tree, node, w::Columns::equalWidth.name, "0");
    for (const RtfColumn& one : own) {
      const Node& column = m_tree.Insert(node, el::col);
      SetNumber(m_tree, column, w::Column::w.name, one.width);
      if (one.space > 0) SetNumber(m_tree, column, w::Column::space.name, one.space);
    }
  }

  void PutNumbers() {
    constexpr std::pair<Section, Name> kLines[] = {{Section::line_step, w::LineNumber::countBy.name},
                                                   {Section::line_distance, w::LineNumber::distance.name}};
    // Without a step above 0 there are no line numbers, whatever the other fields say.
    if (m_format.Get(Section::line_step) > 0) {
      const Node& lines = m_tree.Insert(m_properties, el::lnNumType);
      for (const auto& [field, attribute] : kLines)
        if (m_format.Get(field) > 0) SetNumber(m_tree, lines, attribute, m_format.Get(field));
      // Word files tell what stands before the first number.
      if (const int32_t start = m_format.Get(Section::line_start); start > 1)
        SetNumber(m_tree, lines, w::LineNumber::start.name, start - 1);
      // Written even when unsaid, since newer documents would otherwise start again on each page.
      SetToken(m_tree, lines, w::LineNumber::restart.name, GetToken(Section::line_restart, tok::newSection));
    }
    const bool restarts = m_format.Get(Section::page_restart) != 0;
    const int32_t chapter = m_format.Get(Section::chapter_level);
    // Keeps an empty pgNumType out when there is no restart, format or chapter to tell.
    if (!restarts && !m_format.Has(Section::page_format) && chapter < 1) return;
    const Node& pages = m_tree.Insert(m_properties, el::pgNumType);
    // The first number counts just together with a restart: page_start 5 without page_restart is
    // not written, and a restart without page_start begins at 1.
    if (restarts) SetNumber(m_tree, pages, w::PageNumber::start.name, m_format.Get(Section::page_start, 1));
    if (m_format.Has(Section::page_format))
      SetToken(m_tree, pages, w::PageNumber::fmt.name, GetToken(Section::page_format, tok::decimal));
    if (chapter < 1) return;
    SetNumber(m_tree, pages, w::PageNumber::chapStyle.name, chapter);
    SetToken(m_tree, pages, w::PageNumber::chapSep.name, GetToken(Section::chapter_separator, tok::hyphen));
  }

  void PutBorders() {
    constexpr std::pair<Section, Name> kSides[] = {{Section::border_top, el::top},
                                                   {Section::border_left, el::left},
                                                   {Section::border_bottom, el::bottom},
                                                   {Section::border_right, el::right}};
    // Two bits of the options. 40 is 8 + 32, so the borders lie behind the text and are measured
    // from the page; 8 alone gives back and text, 32 alone front and page.
    constexpr int32_t kBehindText = 8, kFromPage = 32;
    for (const auto& [side, element] : kSides)
      if (m_format.Has(side))
        PutRtfBorder(m_tree, Gather(m_tree, m_properties, el::pgBorders), element, m_header, m_format, side);
    // The sides above create pgBorders on demand, so null here means that no side was said, and
    // there is nothing for the options to describe.
    const Node* borders = m_properties.Child(el::pgBorders);
    const int32_t options = m_format.Get(Section::border_options);
    if (!borders || (options & (kBehindText | kFromPage)) == 0) return;
    SetToken(m_tree, *borders, w::PageBorders::zOrder.name, options & kBehindText ? tok::back : tok::front);
    SetToken(m_tree, *borders, w::PageBorders::offsetFrom.name, options & kFromPage ? tok::page : tok::text);
  }

  void PutRest() {
    if (m_format.Get(Section::grid)) {
      const Node& grid = m_tree.Insert(m_properties, el::docGrid);
      SetToken(m_tree, grid, w::DocGrid::type.name, GetToken(Section::grid, tok::lines));
      if (const int32_t pitch = m_format.Get(Section::grid_pitch); pitch > 0)
        SetNumber(m_tree, grid, w::DocGrid::linePitch.name, pitch);
      // Whole-number division, so 720 gives 10 and 100 gives 1.
      if (const int32_t space = m_format.Get(Section::grid_space); space > 0)
        SetNumber(m_tree, grid, w::DocGrid::charSpace.name, space / 72);
    }
    const int32_t first = m_format.Get(Section::first_tray), other = m_format.Get(Section::other_tray);
    // With neither tray above 0, no empty paperSrc is left behind.
    if (first < 1 && other < 1) return;
    const Node& trays = m_tree.Insert(m_properties, el::paperSrc);
    if (first > 0) SetNumber(m_tree, trays, w::PaperSource::first.name, first);
    if (other > 0) SetNumber(m_tree, trays, w::PaperSource::other.name, other);
  }

private:
  // Both formats are asked through their defaults: the document's answer, or other, is what the
  // section's lookup falls back on.
  int32_t Get(Section own, Document usual, int32_t other = 0) const {
    return m_format.Get(own, m_header.format.Get(usual, other));
  }
  // The field must hold the number of a token; the default makes the trip through int32_t so that
  // both come out by the same cast.
  XML::Token GetToken(Section field, XML::Token other) const {
    return static_cast<XML::Token>(m_format.Get(field, static_cast<int32_t>(other)));
  }

  XML::Tree& m_tree;
  const Node& m_properties;
  const RtfHeader& m_header;
  const RtfSection& m_section;
  const RtfSectionFormat& m_format;
};

}  // namespace

// Adds to properties and neither creates nor removes it. PutRtfNotes comes last and needs just the
// format, not the columns.
void PutRtfSection(XML::Tree& tree, const Node& properties, const RtfHeader& header, const RtfSection& section) {
  SectionWriter writer(tree, properties, header, section);
  writer.PutKind();
  writer.PutPage();
  writer.PutColumns();
  writer.PutNumbers();
  writer.PutBorders();
  writer.PutRest();
  PutRtfNotes(tree, properties, section.format);
}

// Works for both formats because their enums use the same field names. The elements for footnotes
// and endnotes are gathered when there is something to put in, so notes without settings leave no
// trace.
template <class Field>
void PutRtfNotes(XML::Tree& tree, const Node& parent, const RtfFormat<Field>& format) {
  const auto put = [&](Name notes, Name element, Field field) {
    if (format.Get(field) == 0) return;
    SetToken(tree, tree.Insert(Gather(tree, parent, notes), element), kVal, static_cast<XML::Token>(format.Get(field)));
  };
  // Asks with Has, unlike put, because a start is a plain number and a said 0 must not be taken
  // for unsaid.
  const auto start = [&](Name notes, Field field) {
    if (format.Has(field)) PutNumber(tree, Gather(tree, parent, notes), el::numStart, format.Get(field));
  };
  put(el::footnotePr, el::pos, Field::footnotes_below);
  put(el::footnotePr, el::numFmt, Field::footnote_format);
  start(el::footnotePr, Field::footnote_start);
  put(el::footnotePr, el::numRestart, Field::footnote_restart);
  put(el::endnotePr, el::numFmt, Field::endnote_format);
  start(el::endnotePr, Field::endnote_start);
  put(el::endnotePr, el::numRestart, Field::endnote_restart);
}
// The body is in this file, so the two kinds of format that others may pass are made here for the
// linker.
template void PutRtfNotes(XML::Tree&, const Node&, const RtfSectionFormat&);
template void PutRtfNotes(XML::Tree&, const Node&, const RtfDocumentFormat&);

}  // namespace qox::Legacy
