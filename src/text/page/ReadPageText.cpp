/*
 * Turns the content of a page into PageText. The intake hands over runs one by one, and Take gives
 * them to the line assembly of the page or of a table's cell. Then Read has the lines finished as
 * blocks by direction, puts insets for tables and zones among them, merges them and writes them
 * flow by flow. An inset is a block with one placeholder run; for a table, the run's cell tells
 * Write what to write in its place. The intake must be done before zones are placed, for their
 * direction rests on the glyphs that Take counts.
 */
#include "text/page/ReadPageText.h"

#include <algorithm>
#include <array>
#include <map>
#include <tuple>

#include "text/layout/BlockMerger.h"
#include "text/layout/LineAssembly.h"
#include "text/layout/ReadingOrder.h"
#include "text/layout/TableFinder.h"
#include "text/page/DrawnBrackets.h"
#include "text/page/FlowWriter.h"
#include "text/zones/ZoneFit.h"

namespace qox::PDF::Text {
namespace {

class PageReader {
public:
  // Members are set up in the order of their declaration, so m_text has the memory before m_out
  // refers to it and writes into it. In m_glyphs the page comes first, and table i stands at i +
  // 1.
  PageReader(const GlyphIntake::Settings& settings, PageText memory, const PageZones* zones)
      : m_settings(settings),
        m_page(settings.options, settings.right_to_left),
        m_intake(settings, [this](RunPtr run, uint32_t direction) { Take(std::move(run), direction); }),
        m_glyphs(zones ? zones->tables.size() + 1 : 1),
        m_text(std::move(memory)),
        m_out(m_text, settings.options) {
    if (!zones) return;
    m_structure = std::make_shared<PageStructure>();
    m_structure->zones = *zones;
  }

  PageText Read(const Page& page) {
    m_intake.Read(page);
    m_out.Reserve(m_glyph_count);
    std::vector<LineAssembly::Group> groups = m_page.Finish();
    std::vector<Inset> insets;
    if (m_structure) insets = PlaceZones(groups, page);
    for (const Inset& inset : insets) {
      const auto is_there = [&inset](const LineAssembly::Group& group) { return group.direction == inset.direction; };
      // A direction may have insets but no lines of its own, as when all text stands in cells. It
      // gets an empty group, or its insets would not be written.
      if (std::none_of(groups.begin(), groups.end(), is_there)) groups.push_back({inset.direction, {}});
    }
    for (LineAssembly::Group& group : groups) {
      // Before the insets join and blocks merge, so that tables are sought among the blocks of
      // text alone.
      if (!(m_settings.options & e_content_order)) SetTablesApart(group);
      for (Inset& inset : insets) {
        if (inset.direction == group.direction) group.blocks.push_back(std::move(inset.block));
      }
      MergeBlocks(group.blocks, m_settings.options, m_settings.cancel);
      Write(std::move(group), {});
    }
    m_text.structure = std::move(m_structure);
    m_text.lacks_invisible = m_intake.HasLeftOutInvisible();
    if (!(m_settings.options & e_raw_codes)) SetDrawnBrackets(m_text.units, m_settings.right_to_left);
    return std::move(m_text);
  }

private:
  struct Inset {  // a zone or a table among the blocks of a direction
    uint32_t direction;
    Block block;
  };
  using Quarters = std::array<uint32_t, 4>;  // glyphs that run in each quarter turn

  void Take(RunPtr run, uint32_t direction) {
    // Text that is drawn again on top of a cover is no shadow of the old one.
    if (m_cover_count != m_intake.GetCovers().size()) m_page.ForgetTexts();
    m_cover_count = m_intake.GetCovers().size();
    m_glyph_count += run->glyph_count;
    const CellPlace place = run->cell;
    Quarters& glyphs = m_glyphs[static_cast<size_t>(place.table + 1)];
    // Quarter turns have the codes 0, 10, 20 and 30; text at other angles has no say in the main
    // direction.
    if (direction % 10 == 0) glyphs[direction / 10] += run->glyph_count;
    if (place.cell < 0) {  // also what stands in a table, but in none of its cells
      // A table's number left in the run would make Write take its block for an inset and write
      // that table here.
      run->cell = {};
      return m_page.Add(std::move(run), direction);
    }
    m_cells.try_emplace({place.table, place.cell}, m_settings.options, m_settings.right_to_left)
        .first->second.Add(std::move(run), direction);
  }

  const Direction& GetDirection(uint32_t code) const {
    static const Direction upright;  // of a page without text
    const Direction* known = m_intake.FindDirection(code);
    return known ? *known : upright;
  }

  static uint32_t GetMainDirection(const Quarters& glyphs) {
    // The first of equal counts wins: 5, 9, 9, 0 gives 10, and no glyphs at all give 0.
    return static_cast<uint32_t>(std::max_element(glyphs.begin(), glyphs.end()) - glyphs.begin()) * 10;
  }

  // Of text against the page as displayed
  static uint32_t GetTurns(const Page& page, uint32_t direction) {
    // The 4 keeps the unsigned difference from falling below 0: rotation 0 and direction 10 give
    // (0 + 4 - 1) % 4 = 3.
    return (static_cast<uint32_t>(page.GetRotation()) + 4 - direction / 10) % 4;
  }

  // Takes the text of zones out of the blocks, and answers with what has no place in a line.
  std::vector<Inset> PlaceZones(std::vector<LineAssembly::Group>& groups, const Page& page) {
    std::vector<Layer> layers;
    for (LineAssembly::Group& group : groups) {
      // Layers point into the groups, so no group may be added while they are in use; Read adds
      // its own afterwards.
      if (group.direction % 10 == 0) layers.push_back({GetDirection(group.direction).to_frame, &group.blocks});
    }
    std::vector<Inset> insets;
    std::vector<Table>& tables = m_structure->zones.tables;
    for (size_t i = 0; i < tables.size(); ++i) {
      if (const std::optional<Rect> content = m_settings.cells->GetContent(i)) TrimTable(tables[i], *content, layers);
      const uint32_t direction = GetMainDirection(m_glyphs[i + 1]);
      TurnTable(tables[i], GetTurns(page, direction));
      insets.push_back({direction, Block(Line(MakeInset(tables[i].box, direction)))});
      Run& run = *insets.back().block.lines[0].runs[0];
      run.is_inset = true;
      run.cell.table = static_cast<int32_t>(i);
    }
    std::vector<Zone>& zones = m_structure->zones.zones;
    // Joined before the loop, as the index of a zone goes into its position.
    JoinZones(zones);
    FitZones(zones, layers);
    const uint32_t direction = GetMainDirection(m_glyphs[0]);
    for (size_t i = 0; i < zones.size(); ++i) {
      zones[i].turns = GetTurns(page, direction);
      for (const Layer& layer : layers) TakeText(zones[i], layer);
      RunPtr run = MakeInset(zones[i].box, direction);
      // Positions count down from zone to zone, which tells them apart: the third stands at
      // kZonePosition - 2.
      run->fragments[0].glyphs[0].position -= static_cast<int32_t>(i);
      if (IsInText(zones[i], run, layers)) continue;
      run->is_inset = true;
      insets.push_back({direction, Block(Line(std::move(run)))});
    }
    return insets;
  }

  static bool IsInText(const Zone& zone, RunPtr& run, std::span<const Layer> layers) {
    // Rests on the order of ZoneKind: the kinds from table to footnote become blocks of their own,
    // while others first try to find room in a line.
    const bool is_apart = zone.kind >= ZoneKind::table && zone.kind <= ZoneKind::footnote;
    return !is_apart &&
           std::any_of(layers.begin(), layers.end(), [&](const Layer& layer) { return InsertIntoLine(run, layer); });
  }

  RunPtr MakeInset(const Rect& box, uint32_t direction) const {
    constexpr double kSize = 12;  // of a text that might stand in its place
    auto run = std::make_unique<Run>();
    run->fragments.push_back({{{0, ToQuad(box, {}), kZoneUnit, kZonePosition}}, true, true});
    // The glyph's quad keeps the box as the page has it, but layout compares boxes in the frame of
    // the direction.
    run->box = box.Transform(GetDirection(direction).to_frame);
    run->size = kSize;
    run->glyph_count = 1;
    run->number = ~0u;  // nothing covers it
    return run;
  }

  // One block stands for each table that nobody has recognized: cell -1 of table -1 is text, others are such tables.
  void SetTablesApart(LineAssembly::Group& group) {
    for (FoundTable& table : TakeTables(group.blocks)) {
      RunPtr run = MakeInset({}, 0);
      run->box = table.box;
      run->is_inset = true;
      run->cell.cell = static_cast<int32_t>(m_found.size());
      group.blocks.push_back(Block(Line(std::move(run))));
      m_found.push_back(std::move(table));
    }
  }

  void WriteFound(FoundTable& table, FlowWriter& writer) {
    for (std::vector<Block>& row : table.rows) {
      MergeBlocks(row, m_settings.options, m_settings.cancel);
      std::ranges::stable_sort(row, {}, [](const Block& cell) { return cell.box.x1; });
      for (const Block& cell : row) writer.Write(cell);
    }
  }

  void Write(LineAssembly::Group group, const CellPlace& place) {
    FlowWriter writer(m_out, GetDirection(group.direction), m_intake, m_settings.right_to_left);
    for (const Flow& flow : OrderBlocks(std::move(group.blocks), m_settings.options)) {
      writer.BeginFlow();
      for (const Block& block : flow.blocks) {
        const CellPlace& inset = block.lines[0].runs[0]->cell;
        // Runs of a cell still carry the number of their table, so the test of `place` keeps a
        // cell's own text from being taken for an inset, which would write the same table again
        // without end.
        if (place.table < 0 && inset.table >= 0) {
          // This comes back to Write for the cells, and those calls enter the new lines in the
          // structure.
          WriteCells(inset.table);
          continue;
        }
        if (place.table < 0 && inset.cell >= 0) {
          WriteFound(m_found[static_cast<size_t>(inset.cell)], writer);
        } else {
          writer.Write(block);
        }
        if (!m_structure) continue;
        for (const Line& line : block.lines) FindMargins(line, m_structure->zones.zones);
        // Lines written since the last block get this place: with 7 entries and 10 lines, three
        // are added.
        m_structure->lines.resize(m_text.LineCount(), place);
      }
    }
  }

  // Row by row
  void WriteCells(int32_t table) {
    const std::vector<TableCell>& cells = m_structure->zones.tables[static_cast<size_t>(table)].cells;
    std::vector<int32_t> with_text;
    // Keys sort by table and then by cell, so the cells of one table stand together, up to the
    // first key of the next.
    const auto end = m_cells.lower_bound({table + 1, 0});
    for (auto cell = m_cells.lower_bound({table, 0}); cell != end; ++cell) with_text.push_back(cell->first.second);
    std::stable_sort(with_text.begin(), with_text.end(), [&cells](int32_t a, int32_t b) {
      const TableCell &left = cells[static_cast<size_t>(a)], &right = cells[static_cast<size_t>(b)];
      return std::tie(left.first_row, left.first_column) < std::tie(right.first_row, right.first_column);
    });
    for (const int32_t cell : with_text) {
      for (LineAssembly::Group& group : m_cells.at({table, cell}).Finish()) {
        MergeBlocks(group.blocks, m_settings.options, m_settings.cancel);
        Write(std::move(group), {table, cell});
      }
    }
  }

  GlyphIntake::Settings m_settings;
  LineAssembly m_page;
  std::map<std::pair<int32_t, int32_t>, LineAssembly> m_cells;  // with text, by table and cell
  GlyphIntake m_intake;
  size_t m_cover_count = 0, m_glyph_count = 0;
  std::vector<Quarters> m_glyphs;  // of the page, then of each table
  std::vector<FoundTable> m_found;
  PageText m_text;
  PageTextWriter m_out;
  std::shared_ptr<PageStructure> m_structure;
};

}  // namespace

// With tables among the zones, settings.cells must be set, since PlaceZones asks it for the
// content of a table.
PageText ReadPageText(const Page& page, const GlyphIntake::Settings& settings, PageText memory,
                      const PageZones* zones) {
  return PageReader(settings, std::move(memory), zones).Read(page);
}

}  // namespace qox::PDF::Text
