/*
 * Translates the page settings of a sheet, which lie scattered over several records, into the
 * print elements of the XML. PutPageSetup serves worksheets and PutChartPageSetup chart sheets;
 * they share the margins and headers but differ in orientation and in what else they write. Both
 * read the set-up record once into a Setup, whose flags decide which of its other fields count.
 * That record may be absent, so is_there has to be asked before its values are used.
 */
#include "legacy/excel/sheet/PageSetup.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/x.h"
#include "legacy/excel/file/BiffText.h"

namespace qox::Legacy {

namespace {

namespace x = XML::x;
namespace el = XML::x::el;
namespace tok = XML::tok;
using XML::Node;
using XML::Tree;

enum Flag : uint16_t {
  e_first_across = 1,
  e_upright = 1 << 1,
  e_no_printer = 1 << 2,
  e_no_colour = 1 << 3,
  e_draft = 1 << 4,
  e_no_orientation = 1 << 6,
  e_first_page = 1 << 7,
};

// The flags are read through the fields, so fields must stay declared before flags.
struct Setup {
  explicit Setup(Bytes record) : is_there(!record.empty()), fields(record), flags(fields.Get<uint16_t>(10)) {}
  bool Has(uint16_t flag) const { return flags & flag; }
  uint16_t GetPaper() const {  // 0: it isn't known
    const auto paper = fields.Get<uint16_t>(0);
    // Without printer data the stored number means nothing, and from 255 on it names no standard
    // paper; both give 0, and the callers then write no size.
    return Has(e_no_printer) || paper >= 255 ? 0 : paper;
  }

  const bool is_there;
  const ByteFields fields;
  const uint16_t flags;
};

// Only exactly 1 is on; another value than 0 counts as off too.
bool IsOn(const BiffIndex& records, uint16_t id) { return ByteFields(records.GetLast(id)).Get<uint16_t>(0) == 1; }

// A set-up whose headers have no room, in a sheet that states no margin, is that of a page without any.
void PutMargins(Tree& tree, const Node& sheet, const BiffIndex& records, const Setup& setup) {
  constexpr std::pair<uint16_t, double> kSides[] = {
      {BiffId::left_margin, 0.75}, {BiffId::right_margin, 0.75}, {BiffId::top_margin, 1}, {BiffId::bottom_margin, 1}};
  const Node& node = tree.Insert(sheet, el::pageMargins);
  const double header = setup.fields.Get<double>(16), footer = setup.fields.Get<double>(24);
  // Decides what a missing margin means. With a set-up, printer data, header and footer of 0 and
  // no margin record, the four sides are 0. A single margin record is enough to change that: with
  // just a left margin of 0.5, the others get their usual 0.75, 1 and 1.
  bool is_stated = !setup.is_there || setup.Has(e_no_printer) || header > 0 || footer > 0;
  for (const auto& [id, usual] : kSides) is_stated |= records.Has(id);
  const auto find = [&](size_t side) {
    const auto& [id, usual] = kSides[side];
    return records.Has(id) ? ByteFields(records.GetLast(id)).Get<double>(0) : is_stated ? usual : 0;
  };
  tree.Set(node, x::PageMargins::left, find(0));
  tree.Set(node, x::PageMargins::right, find(1));
  tree.Set(node, x::PageMargins::top, find(2));
  tree.Set(node, x::PageMargins::bottom, find(3));
  constexpr double kUsualHeader = 0.5;
  tree.Set(node, x::PageMargins::header, setup.is_there ? header : kUsualHeader);
  tree.Set(node, x::PageMargins::footer, setup.is_there ? footer : kUsualHeader);
}

void PutPaper(Tree& tree, const Node& sheet, const Setup& setup) {
  using Record = x::PageSetup;
  const Node& node = tree.Insert(sheet, el::pageSetup);
  const auto get = [&](size_t place) { return setup.fields.Get<uint16_t>(place); };
  if (const uint16_t paper = setup.GetPaper()) tree.Set(node, Record::paperSize, paper);
  if (!setup.Has(e_no_printer)) {
    // The schema allows a scale from 10 to 400, so another value is left out and the default of
    // 100 holds.
    if (get(2) >= 10 && get(2) <= 400) tree.Set(node, Record::scale, get(2));
    if (!setup.Has(e_no_orientation))
      tree.Set(node, Record::orientation, setup.Has(e_upright) ? tok::portrait : tok::landscape);
  }
  if (setup.Has(e_first_page)) {
    tree.Set(node, Record::firstPageNumber, get(4));
    tree.Set(node, Record::useFirstPageNumber, true);
  }
  // Written even when 0, because a missing attribute would mean one page, while 0 leaves the
  // number of pages open.
  tree.Set(node, Record::fitToWidth, get(6));
  tree.Set(node, Record::fitToHeight, get(8));
  if (setup.Has(e_first_across)) tree.Set(node, Record::pageOrder, tok::overThenDown);
  if (setup.Has(e_no_colour)) tree.Set(node, Record::blackAndWhite, true);
  if (setup.Has(e_draft)) tree.Set(node, Record::draft, true);
  constexpr XML::Token kErrors[] = {tok::displayed, tok::blank, tok::dash, tok::NA};
  // Two bits pick the entry, and the mask keeps the index within the four: flags of 0x0800 give 2,
  // a dash.
  tree.Set(node, Record::errors, kErrors[setup.flags >> 10 & 3]);
}

// Those of a user's own view have its identifier.
Bytes FindMoreHeaders(const BiffIndex& records) {
  for (const Bytes record : records.GetAll(BiffId::more_headers)) {
    const ByteFields fields(record);
    // The identifier takes 16 bytes, compared as two halves. Both must be 0 for the record to be
    // that of the sheet itself, and the first such record is taken.
    if (!fields.Get<uint64_t>(12) && !fields.Get<uint64_t>(20)) return record;
  }
  return {};
}

void PutHeaders(Tree& tree, const Node& sheet, const BiffIndex& records) {
  const auto read = [&](uint16_t id) {
    ByteReader reader(records.GetLast(id));
    return ReadLongText(reader);
  };
  const std::string header = read(BiffId::page_header), footer = read(BiffId::page_footer);
  const Bytes more = FindMoreHeaders(records);
  if (header.empty() && footer.empty() && more.empty()) return;
  const Node& node = tree.Insert(sheet, el::headerFooter);
  const auto put = [&](XML::Name name, const std::string& text) {
    if (!text.empty()) tree.SetText(tree.Insert(node, name), text);
  };
  put(el::oddHeader, header);
  put(el::oddFooter, footer);
  if (more.empty()) return;
  // The flags begin right behind the identifier, at 12 + 16 = 28.
  ByteReader reader(more, 28);
  const auto flags = reader.Read<uint16_t>();
  // The flags are written even when they are off, as the last two are on by default in the schema.
  tree.Set(node, x::HeaderFooter::differentOddEven, flags & 1);
  tree.Set(node, x::HeaderFooter::differentFirst, flags & 2);
  tree.Set(node, x::HeaderFooter::scaleWithDoc, flags & 4);
  tree.Set(node, x::HeaderFooter::alignWithMargins, flags & 8);
  constexpr XML::Name kNames[] = {el::evenHeader, el::evenFooter, el::firstHeader, el::firstFooter};
  uint16_t lengths[4];
  // The four lengths stand together before the texts, so they are read first. A length of 0 means
  // that no text follows for that place, and reading one would take the next. With lengths of 0,
  // 0, 12 and 0, the only text goes to firstHeader.
  for (uint16_t& length : lengths) length = reader.Read<uint16_t>();
  for (size_t i = 0; i < 4; ++i)
    if (lengths[i]) put(kNames[i], ReadLongText(reader));
}

void PutBreaks(Tree& tree, const Node& sheet, XML::Name name, Bytes record) {
  if (record.empty()) return;
  const Node& breaks = tree.Insert(sheet, name);
  ByteReader reader(record);
  // Each break takes 6 bytes: its place, then the first and last row or column that it spans.
  for (size_t left = reader.ReadCount<uint16_t>(6); left > 0; --left) {
    const Node& node = tree.Insert(breaks, el::brk);
    tree.Set(node, x::Break::id, reader.Read<uint16_t>());
    tree.Set(node, x::Break::min, reader.Read<uint16_t>());
    tree.Set(node, x::Break::max, reader.Read<uint16_t>());
    tree.Set(node, x::Break::man, true);
  }
}

}  // namespace

void PutPageSetup(Tree& tree, const Node& sheet, const BiffIndex& records) {
  const Setup setup(records.Get(BiffId::page_setup, 0));
  const Node& options = tree.Insert(sheet, el::printOptions);
  tree.Set(options, x::PrintOptions::horizontalCentered, IsOn(records, BiffId::centre_across));
  tree.Set(options, x::PrintOptions::verticalCentered, IsOn(records, BiffId::centre_down));
  tree.Set(options, x::PrintOptions::headings, IsOn(records, BiffId::print_headings));
  tree.Set(options, x::PrintOptions::gridLines, IsOn(records, BiffId::print_gridlines));
  PutMargins(tree, sheet, records, setup);
  // Margins have defaults for a missing set-up, but paper and scale have none, so their element is
  // left out.
  if (setup.is_there) PutPaper(tree, sheet, setup);
  PutHeaders(tree, sheet, records);
  PutBreaks(tree, sheet, el::rowBreaks, records.GetLast(BiffId::row_breaks));
  PutBreaks(tree, sheet, el::colBreaks, records.GetLast(BiffId::column_breaks));
}

// Without an orientation they lie on their side.
void PutChartPageSetup(Tree& tree, const Node& sheet, const BiffIndex& records) {
  using Record = x::CsPageSetup;
  const Setup setup(records.Get(BiffId::page_setup, 0));
  PutMargins(tree, sheet, records, setup);
  PutHeaders(tree, sheet, records);
  if (!setup.is_there) return;
  const Node& node = tree.Insert(sheet, el::pageSetup);
  // Upright needs the flag itself and neither of the two that make it void. Unlike in PutPaper,
  // the orientation is written in either case.
  const bool is_upright = setup.Has(e_upright) && !setup.Has(e_no_printer) && !setup.Has(e_no_orientation);
  if (const uint16_t paper = setup.GetPaper()) tree.Set(node, Record::paperSize, paper);
  tree.Set(node, Record::orientation, is_upright ? tok::portrait : tok::landscape);
  if (!setup.Has(e_first_page)) return;
  tree.Set(node, Record::firstPageNumber, setup.fields.Get<uint16_t>(4));
  tree.Set(node, Record::useFirstPageNumber, true);
}

}  // namespace qox::Legacy
