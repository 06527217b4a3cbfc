/*
 * Reads the properties of a section into the layout's own types, one function for each topic. They
 * keep no state, and all but the reading of pages can be called in any order and without the
 * sections before; ReadPageFormat takes the page above, which a continuous section may carry on.
 * Missing values get defaults, and numbers out of range are brought back into it, so that layout
 * doesn't meet negative gaps or endless counts.
 */
#include "ooxml/word/sections/SectionFormat.h"

#include <algorithm>
#include <cstdlib>

#include "io/schema/office/Tokens.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/word/format/RunFormat.h"
#include "ooxml/word/format/WordBorder.h"
#include "ooxml/word/format/WordLists.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
using Layout::Direction;
using XML::Emu;

constexpr double kPointsPerInch = 72;
constexpr int32_t kMostNotes = 1000000;

// Options give lengths in inches, and an inch is 72 points: 8.5 become 612.
Layout::Unit FromInches(const std::optional<double>& inches, double otherwise) {
  return Layout::ToUnits({inches.value_or(otherwise) * kPointsPerInch});
}

// Starts from the options, or from a Letter page with margins of an inch, and then lets the
// section override what it names.
Layout::PageFormat ReadPage(const XML::Node* section, const WordDocument& document, const Layout::PageFormat* above) {
  const OfficeOptions& options = document.options;
  Layout::PageFormat page;
  page.width = FromInches(options.page_width, 8.5);
  page.height = FromInches(options.page_height, 11);
  page.margins[Direction::left] = FromInches(options.margin_left, 1);
  page.margins[Direction::up] = FromInches(options.margin_top, 1);
  page.margins[Direction::right] = FromInches(options.margin_right, 1);
  page.margins[Direction::down] = FromInches(options.margin_bottom, 1);
  if (!section) return page;
  const bool goes_on = ReadStart(*section, document) == Layout::Section::Start::below;
  // Before size and margins are read, since it replaces the whole page. A continuous section
  // without its own size goes on with the page above, but its own margins still count.
  if (above && goes_on && !section->Child(w::el::pgSz)) page = *above;

  if (const XML::Node* size = section->Child(w::el::pgSz)) {
    const auto take = [size](auto attribute, Emu otherwise) {
      // A side that is missing, 0 or negative falls back to Letter: 12240 twips, at 20 to a point,
      // are 612 points, and 15840 are 792. The options don't matter once there is a pgSz.
      const Emu length = size->Get(attribute).value_or(0);
      return ToUnits(length > 0 ? length : otherwise * kEmuPerTwip);
    };
    page.width = take(w::PageSz::w, 12240);
    page.height = take(w::PageSz::h, 15840);
  }
  const XML::Node* margins = section->Child(w::el::pgMar);
  if (!margins) return page;
  // A margin below 0 is one that headers don't move.
  const auto take = [&](auto attribute, Direction side) {
    // A side that isn't named keeps its margin. For one below 0 the amount counts here, and the
    // sign is looked at again further down: -1440 twips at the top give a margin of 72 points that
    // the header doesn't push down.
    if (const auto length = margins->Get(attribute)) page.margins[side] = ToUnits(std::abs(*length));
  };
  take(w::PageMar::left, Direction::left);
  take(w::PageMar::top, Direction::up);
  take(w::PageMar::right, Direction::right);
  take(w::PageMar::bottom, Direction::down);
  if (const auto distance = margins->Get(w::PageMar::header)) page.header_distance = ToUnits(*distance);
  if (const auto distance = margins->Get(w::PageMar::footer)) page.footer_distance = ToUnits(*distance);
  page.header_moves_body = margins->Get(w::PageMar::top).value_or(0) >= 0;
  page.footer_moves_body = margins->Get(w::PageMar::bottom).value_or(0) >= 0;
  // After the margins are taken, as it comes on top of one of them and would be overwritten
  // otherwise.
  page.margins[document.settings.gutter_at_top ? Direction::up : Direction::left] +=
      ToUnits(margins->Get(w::PageMar::gutter).value_or(0));
  return page;
}

}  // namespace

// Margins that leave no room can't be meant, nor can pages larger than those that PDF readers show.
Layout::PageFormat ReadPageFormat(const XML::Node* section, const WordDocument& document,
                                  const Layout::PageFormat* above) {
  // In points, which makes 200 inches.
  constexpr double kLongestSide = 14400;
  Layout::PageFormat page = ReadPage(section, document, above);
  page.width = std::min(page.width, Layout::ToUnits({kLongestSide}));
  page.height = std::min(page.height, Layout::ToUnits({kLongestSide}));
  // Asked only after the sides are cut, since margins that fitted a huge page may leave nothing of
  // the smaller one.
  const Layout::Vec room = page.GetRoom();
  // An eighth on each side leaves three quarters: 612 points wide gives margins of 76.5 and 459
  // between them.
  const Layout::Unit across = page.width / 8, down = page.height / 8;
  if (room.x <= 0 || room.y <= 0) page.margins = {{across, down, across, down}};
  return page;
}

// Columns are either equal, with a count and one gap, or listed with widths of their own, where
// the count comes from the list and `num` is ignored.
Layout::Columns ReadColumns(const XML::Node& section) {
  constexpr int32_t kMostColumns = 45;
  Layout::Columns columns;
  columns.right_to_left = IsOn(&section, w::el::bidi);
  const XML::Node* node = section.Child(w::el::cols);
  if (!node) return columns;
  columns.count = static_cast<uint32_t>(std::clamp(node->Get(w::Columns::num).value_or(1), 1, kMostColumns));
  // The default of 720 twips is half an inch.
  columns.gap = std::max(ToUnits(node->Get(w::Columns::space).value_or(720 * kEmuPerTwip)), 0);
  columns.has_lines = node->Get(w::Columns::sep).value_or(false);
  if (node->Get(w::Columns::equalWidth).value_or(true)) return columns;
  for (XML::Walk walk(*node); const XML::Node* column = walk.Next();) {
    const Layout::Unit width = ToUnits(column->Get(w::Column::w).value_or(0));
    // Columns without a width are left out and don't count, nor do those beyond the limit.
    if (width > 0 && columns.own.size() < kMostColumns)
      columns.own.push_back({width, std::max(ToUnits(column->Get(w::Column::space).value_or(0)), 0)});
  }
  // A list without any usable column still gives one, as text needs a place to go.
  columns.count = std::max(static_cast<uint32_t>(columns.own.size()), 1u);
  return columns;
}

std::optional<Layout::LineNumbers> ReadLineNumbers(const XML::Node& section, const WordDocument& document) {
  using Restart = Layout::LineNumbers::Restart;
  constexpr TokenRow<Restart> kRestarts[] = {{XML::tok::continuous, Restart::never},
                                             {XML::tok::newSection, Restart::in_each_section}};
  const XML::Node* node = section.Child(w::el::lnNumType);
  const int32_t step = node ? node->Get(w::LineNumber::countBy).value_or(0) : 0;
  // Lines are numbered only with a step above 0, so a missing countBy turns numbering off.
  if (step <= 0) return {};
  Layout::LineNumbers numbers;
  // The file counts from 0: a start of 4 makes 5 the first number. Cut before adding 1, so the sum
  // can't overflow.
  numbers.first = std::clamp(node->Get(w::LineNumber::start).value_or(0), 0, kMostNotes) + 1;
  numbers.step = step;
  if (const auto distance = node->Get(w::LineNumber::distance)) numbers.distance = std::max(ToUnits(*distance), 0);
  numbers.restart = Map(kRestarts, node->Get(w::LineNumber::restart), Restart::on_each_page);
  numbers.format = MakeFormat(document.styles.default_run, FontSlot::ascii);
  return numbers;
}

// The same element decides in ReadStart how the section begins. There, odd and even pages are just
// a new page; which one it has to be is told here.
Layout::Section::FirstPage ReadFirstPage(const XML::Node& section) {
  using FirstPage = Layout::Section::FirstPage;
  constexpr TokenRow<FirstPage> kPages[] = {{XML::tok::oddPage, FirstPage::odd}, {XML::tok::evenPage, FirstPage::even}};
  const XML::Node* type = section.Child(w::el::type);
  return Map(kPages, type ? type->Get(w::SectType::val) : std::nullopt, FirstPage::any);
}

Layout::PageBorder ReadPageBorder(const XML::Node& section, const WordColors& colors) {
  using Pages = Layout::PageBorder::Pages;
  constexpr TokenRow<Pages> kPages[] = {{XML::tok::firstPage, Pages::first},
                                        {XML::tok::notFirstPage, Pages::all_but_first}};
  Layout::PageBorder border;
  const XML::Node* node = section.Child(w::el::pgBorders);
  if (!node) return border;
  for (const auto& [name, side] : {std::pair{w::el::left, Direction::left},
                                   {w::el::top, Direction::up},
                                   {w::el::right, Direction::right},
                                   {w::el::bottom, Direction::down}})
    if (const XML::Node* line = node->Child(name)) border.sides[side] = ReadBorder(*line, colors);
  // Without offsetFrom, or with another value, the distance is not measured from the edge of the
  // page.
  border.is_at_edge = node->Get(w::PageBorders::offsetFrom) == XML::tok::page;
  border.pages = Map(kPages, node->Get(w::PageBorders::display), Pages::all);
  return border;
}

// Goes through the document's settings and then the section's, each overriding only what it names.
// If the document starts at 5 in Roman numerals and the section says just 1, the notes are Roman
// and start at 1. Either may be null.
Layout::NoteNumbering ReadNoteNumbering(const XML::Node* of_document, const XML::Node* of_section,
                                        Layout::NumberFormat otherwise) {
  Layout::NoteNumbering numbering{.format = otherwise};
  for (const XML::Node* node : {of_document, of_section}) {
    const XML::Node* format = Descend(node, w::el::numFmt);
    const XML::Node* start = Descend(node, w::el::numStart);
    const XML::Node* restart = Descend(node, w::el::numRestart);
    if (format)
      numbering.format =
          ReadNumberFormat(format->Get(w::NumFmt::val), format->Get(w::NumFmt::format).value_or(StringRef()));
    if (start) numbering.first = std::clamp(start->Get(w::DecimalNumber::val).value_or(1), 0, kMostNotes);
    const XML::Node* place = Descend(node, w::el::pos);
    if (place) numbering.follow_text = place->Get(w::FtnPos::val) == XML::tok::beneathText;
    if (!restart) continue;
    // Both are set together, so a section that numbers continuously also undoes a restart that the
    // document asks for.
    numbering.begins_anew = restart->Get(w::NumRestart::val) == XML::tok::eachSect;
    numbering.begins_on_each_page = restart->Get(w::NumRestart::val) == XML::tok::eachPage;
  }
  return numbering;
}

TextGrid ReadTextGrid(const XML::Node& section, Layout::Unit font_size) {
  const XML::Node* node = section.Child(w::el::docGrid);
  const auto type = node ? node->Get(w::DocGrid::type) : std::nullopt;
  // Without a type there is no grid, even if the element gives a pitch.
  if (!type || type == XML::tok::default_) return {};
  TextGrid grid{.line = std::max(ToUnits(node->Get(w::DocGrid::linePitch).value_or(0) * kEmuPerTwip), 0)};
  const auto space = node->Get(w::DocGrid::charSpace);  // in 1/4096 point, which count as whole twips
  // A grid of lines alone has no cells for letters. For others the space is added to the font
  // size: 2048 are half a point, or 10 twips, so letters of 10.5 points get cells of 11. The space
  // may be negative, but the cell never is.
  if (space && type != XML::tok::lines)
    grid.letter = std::max(font_size + ToUnits(std::llrint(*space / 4096.0 * 20) * kEmuPerTwip), 0);
  return grid;
}

// Since the edition of 2013, Word begins a new page for the next column.
Layout::Section::Start ReadStart(const XML::Node& section, const WordDocument& document) {
  using Start = Layout::Section::Start;
  const XML::Node* type = section.Child(w::el::type);
  const std::optional<XML::Token> start = type ? type->Get(w::SectType::val) : std::nullopt;
  if (start == XML::tok::continuous) return Start::below;
  // Everything else begins a new page, also a section without a type.
  return start == XML::tok::nextColumn && document.settings.mode < 15 ? Start::column : Start::page;
}

}  // namespace qox::OOXML
