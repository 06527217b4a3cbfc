/*
 * Finds room for the texts along an axis and draws them, with the names of outer category levels
 * beyond them. The constructor settles the marks and the groups. Fit then chooses labels for a
 * length, gives the groups their depth, and wraps, thins or turns the labels in what is left. It
 * has to run before the overhang is asked for or anything is drawn, since both use the sizes and
 * the turn it stored. That turn and the number of skipped labels carry over to the next Fit.
 */
#include "layout/paginate/charts/parts/AxisTexts.h"

#include <numbers>

namespace qox::Layout {
namespace {

constexpr double kSlanted = -45, kStanding = -90;

// Tells how many slots a text needs, so that only each nth label is kept: 250 over slots of 100
// gives 3. The lower bound of the slot avoids a division by zero, and the clamp keeps the result
// fit for an integer.
uint32_t CountSteps(double length, double slot) {
  return static_cast<uint32_t>(std::clamp(std::ceil(length / std::max(slot, 1e-3)), 1.0, double(kMostChartPoints)));
}

double ToRadians(double degrees) { return degrees * std::numbers::pi / 180; }

}  // namespace

// The line height is at least 1 because other methods divide by it.
AxisTexts::AxisTexts(PaginationRun& run, const PreparedChart& chart, const PreparedAxis& axis, const AxisScale& scale)
    : m_run(run),
      m_chart(chart),
      m_axis(axis),
      m_scale(scale),
      m_format(GetChartFormat(run, chart.model, axis.model->style)),
      m_line_height(std::max(GetLineHeight(run, m_format), 1)),
      m_gap(m_format.size * 2 / 5) {
  if (axis.has_dates || !HasNames()) {
    m_ticks = scale.GetTicks();
    if (axis.has_dates)  // where days have a part of the axis, the last mark only ends it
      std::erase_if(m_ticks, [&](const AxisTick& tick) {
        // The tolerance keeps marks that rounding has put just outside the ends.
        const double place = scale.GetPlace(tick.value);
        return place < -1e-6 || place > 1 + 1e-6;
      });
  }
  m_count = axis.has_dates || !HasNames() ? static_cast<uint32_t>(m_ticks.size()) : axis.categories;
  // This comes last, since the last group of a level ends at m_count.
  AddGroups();
}

// The number is an index into the ticks for dates and numbers, otherwise that of a category.
// Categories without names are counted from 1.
std::string AxisTexts::GetText(uint32_t number) const {
  if (m_axis.has_dates || !HasNames()) return AxisScale::Show(m_axis, m_ticks[number].value);
  const bool has_names = !m_axis.model->names.empty() && !m_axis.model->names[0].empty();
  return has_names ? m_chart.ShowCategory(m_axis, number) : std::to_string(number + 1);
}

// A name of an outer level holds up to the next one.
void AxisTexts::AddGroups() {
  constexpr size_t kMostGroups = 1000;
  const std::vector<ChartNames>& levels = m_axis.model->names;
  if (m_axis.has_dates || !HasNames()) return;
  // Half a band, with its sign turned where the axis runs backwards, so that groups reach the
  // outer edges of their bands. Of four categories, a group of the first two goes from 0.125 -
  // 0.125 = 0 to 0.375 + 0.125 = 0.5.
  const double half = m_scale.GetStep() / 2 * (m_scale.BeginsAtEnd() ? -1 : 1);
  // Level 0 holds the labels themselves, so names of level n belong to m_levels[n - 1].
  for (size_t number = 1; number < levels.size(); ++number) {
    const ChartNames& names = levels[number];
    Level& level = m_levels.emplace_back();
    for (size_t i = 0; i < names.size() && m_groups.size() < kMostGroups; ++i) {
      const double end = i + 1 < names.size() ? names[i + 1].point : m_count;
      Group group{ChartLabel(m_run, m_format, names[i].text), m_scale.GetPlace(names[i].point) - half,
                  m_scale.GetPlace(end - 1) + half, number - 1, 0};
      group.width = group.text.GetNaturalWidth();
      level.widest = std::max(level.widest, group.width);
      m_groups.push_back(std::move(group));
    }
  }
}

// Takes those labels that could have room at all.
void AxisTexts::Choose(Unit length) {
  const uint32_t stated = HasNames() && !m_axis.has_dates ? m_axis.model->labels_every : 0;
  // Five numbers over a length of 4000 are 1000 apart, while five categories have 800 each.
  const uint32_t slots = HasNames() ? m_count : m_count - 1;  // numbers stand at both ends
  const double slot = double(length) / std::max(slots, 1u);
  // A label takes at least the height of a line along the axis, however it is turned. As the
  // former value counts too, labels that were dropped don't come back in a later Fit.
  const uint32_t every = std::max({stated, CountSteps(m_line_height, slot), m_every, 1u});
  if (every == m_every) return;
  m_every = every;
  m_labels.clear();
  for (uint32_t i = 0; i < m_count; i += m_every) {
    const double value = m_ticks.empty() ? i : m_ticks[i].value;
    m_labels.push_back({ChartLabel(m_run, m_format, GetText(i)), m_scale.GetPlace(value)});
  }
}

// The groups take their depth first and the labels get the rest, but at least one line. The slot
// is measured after Choose, as it spans all the categories that one kept label stands for: ten
// over 8000, with every second one kept, give 1600.
void AxisTexts::Fit(Unit length, Unit depth) {
  m_length = std::max(length, 1);
  depth = std::max(depth - m_gap, m_line_height);
  Choose(m_length);
  const Unit groups = FitGroups(m_length, depth);
  const Unit slot = ToPlace({double(m_length) / std::max(m_count, 1u) * m_every, 0}).x;
  m_axis.is_upright ? FitUpright(slot, std::max(depth - groups, m_line_height))
                    : FitFlat(slot, std::max(depth - groups, m_line_height));
  // Measured only now, because fitting may have wrapped, turned or dropped labels.
  m_label_depth = 0;
  for (const Label& label : m_labels) {
    const Vec size = label.text.GetSize();
    m_label_depth = std::max(m_label_depth, m_axis.is_upright ? size.x : size.y);
  }
  m_depth = m_labels.empty() ? 0 : m_label_depth + m_gap + groups;
}

// Numbers are never cut.
void AxisTexts::FitUpright(Unit slot, Unit depth) {
  m_turn = m_axis.model->turn.value_or(0);
  for (Label& label : m_labels) {
    label.text.Turn(m_turn);
    if (HasNames() && m_turn == 0) label.text.Fit(depth, static_cast<size_t>(std::max(slot / m_line_height, 1)), depth);
  }
}

// Tries the mildest way first: labels in one line, then names wrapped at words, then numbers
// thinned out, and at last names turned. A turn found by an earlier Fit is kept, so the layout
// doesn't swing between two states.
void AxisTexts::FitFlat(Unit slot, Unit depth) {
  const double stated = m_axis.model->turn.value_or(0);
  if (stated != 0) m_turn = stated;
  if (m_turn != 0) return FitTurned(depth);
  Unit widest = 0, widest_word = 0;
  for (const Label& label : m_labels) {
    widest = std::max(widest, label.text.GetNaturalWidth());
    widest_word = std::max(widest_word, label.text.GetWidestWord());
  }
  const Unit air = m_line_height / 4;
  if (widest + air <= slot) {
    for (Label& label : m_labels) label.text.Fit(kMostUnits);
    return;
  }
  const uint32_t skipped = CountSteps(widest + air, slot);
  // A stated turn of 0 also counts: the labels then have to stay flat.
  const bool may_turn = HasNames() && !m_axis.model->turn;
  // Names wrap if their widest word fits. They also do where turning is ruled out, and then words
  // may be cut.
  if (HasNames() && !m_axis.has_dates && (widest_word + air <= slot || !may_turn)) {
    const auto lines = static_cast<size_t>(std::clamp(depth / m_line_height, 1, 5));
    for (Label& label : m_labels) label.text.Fit(std::max(slot - air, 1), lines, std::max(slot - air, 1));
    return;
  }
  if (!may_turn) {
    // The factor is kept in m_every, so that the next Fit reckons with the labels that are left.
    // If texts of 1000 meet slots of 400, each third one stays.
    m_every *= skipped;
    std::vector<Label> kept;
    for (size_t i = 0; i < m_labels.size(); i += skipped) kept.push_back(std::move(m_labels[i]));
    m_labels = std::move(kept);
    return;
  }
  // At 45 degrees a line takes about 1.41 times its height along the axis, so slanted labels need
  // slots of one and a half lines. In narrower ones they stand.
  m_turn = slot >= m_line_height * 3 / 2 ? kSlanted : kStanding;
  FitTurned(depth);
}

// A turned text is as deep as its length times the sine plus its line height times the cosine;
// this is solved for the length. At -45 degrees, a depth of 1000 and lines of 200 leave (1000 -
// 141) / 0.707, about 1214. The lower bound of the sine keeps nearly flat texts from getting an
// endless length.
void AxisTexts::FitTurned(Unit depth) {
  const double down = std::max(std::abs(std::sin(ToRadians(m_turn))), 0.1),
               across = std::abs(std::cos(ToRadians(m_turn)));
  const auto longest = static_cast<Unit>(std::max((depth - across * m_line_height) / down, double(m_line_height)));
  for (Label& label : m_labels) {
    if (HasNames()) label.text.Fit(longest, 1, longest);
    label.text.Turn(m_turn);
  }
}

// Outer levels stand in lines of their own. Their names are turned where one of them is wider than its group. Groups
// that are narrower than a line of text have none.
Unit AxisTexts::FitGroups(Unit length, Unit depth) {
  // Start afresh, since the length may differ from that of the last Fit.
  for (Level& level : m_levels) level.has_room = false, level.is_flat = true;
  for (const Group& group : m_groups) {
    const double room = std::abs(group.end - group.begin) * length;
    if (room < m_line_height) continue;
    Level& level = m_levels[group.level];
    level.has_room = true, level.is_flat &= group.width <= room;
  }
  Unit whole = 0;
  for (Level& level : m_levels) {
    // A level of turned names is as deep as its widest name, but takes no more than a third of the
    // depth, so that the labels keep some. On an upright axis the names run along it and need only
    // one line.
    level.depth = level.is_flat || m_axis.is_upright ? m_line_height : std::min(level.widest, depth / 3) + m_gap;
    if (!level.has_room) level.depth = 0;
    whole += level.depth;
  }
  for (Group& group : m_groups) {
    const Level& level = m_levels[group.level];
    const Unit room = ToPlace({std::abs(group.end - group.begin) * length, 0}).x;
    const bool stands = m_axis.is_upright || level.depth > m_line_height;
    // The longest text is bounded by the depth of the level if the name stands across a flat axis,
    // otherwise by the length of its group.
    const Unit longest = stands && !m_axis.is_upright ? level.depth : room;
    group.text.Fit(longest, 1, longest);
    group.text.Turn(stands ? kStanding : 0);
  }
  return whole;
}

// Slanted labels end at their mark, all others have their middle there.
Area AxisTexts::FindRoom(const Label& label, Vec begin, Unit length) const {
  const Vec size = label.text.GetSize();
  const Unit place = ToPlace({label.place * length, 0}).x;
  const bool is_first = m_axis.side == Direction::left || m_axis.side == Direction::up;
  if (m_axis.is_upright)
    return {begin.x + (is_first ? -m_gap - size.x : m_gap), begin.y + place - size.y / 2, size.x, size.y};
  // The remainder is the distance to the nearest multiple of 90 degrees: 45 for a slanted text,
  // but 5 for one turned by 85, which is still centred.
  const bool is_slanted = std::abs(std::remainder(m_turn, 90)) > 10;
  const bool ends_there = (m_turn < 0) != is_first;
  const Unit half = m_line_height / 3;
  const Unit left = !is_slanted ? -size.x / 2 : ends_there ? half - size.x : -half;
  return {begin.x + place + left, begin.y + (is_first ? -m_gap - size.y : m_gap), size.x, size.y};
}

// Tells how far labels stick out beyond the start or the end of the axis, for the length of the
// last Fit. A label of width 600 centred on the start gives 300; without any such label it is 0.
Unit AxisTexts::GetOverhang(bool is_end) const {
  Unit overhang = 0;
  for (const Label& label : m_labels) {
    const Area room = FindRoom(label, {}, m_length);
    const Unit from = m_axis.is_upright ? room.y : room.x, to = from + (m_axis.is_upright ? room.height : room.width);
    overhang = std::max(overhang, is_end ? to - m_length : -from);
  }
  return overhang;
}

void AxisTexts::Draw(Drawing& drawing, Vec begin, Unit length) const {
  std::optional<Area> last;
  const bool is_slanted = std::abs(std::remainder(m_turn, 90)) > 10;
  drawing.BeginTag({"P", Element::MakeSerial()});
  for (const Label& label : m_labels) {
    if (label.text.IsEmpty()) continue;
    const Area room = FindRoom(label, begin, length);
    // Compares with the last label that was drawn, so one that is left out doesn't hide its
    // followers. Both sides are checked, as the places fall on an axis that runs backwards.
    // Slanted labels are exempt because the boxes around them overlap even where the texts don't,
    // and on an upright axis a tenth of the height may overlap.
    const bool meets =
        last && !is_slanted &&
        (m_axis.is_upright ? room.y < last->y + last->height * 9 / 10 && last->y < room.y + room.height * 9 / 10
                           : room.x < last->x + last->width && last->x < room.x + room.width);
    if (meets) continue;
    // Beside an upright axis, wrapped lines are aligned at the side that faces it.
    const Alignment lines = !m_axis.is_upright               ? Alignment::middle
                            : m_axis.side == Direction::left ? Alignment::end
                                                             : Alignment::begin;
    label.text.Draw(drawing, {room.x, room.y}, lines);
    last = room;
  }
  DrawGroups(drawing, begin, length);
  drawing.EndTag();
}

void AxisTexts::DrawGroups(Drawing& drawing, Vec begin, Unit length) const {
  const int outwards = m_axis.side == Direction::left || m_axis.side == Direction::up ? -1 : 1;
  // Takes a part of the length along the axis and a distance from it in units, so that the code
  // below is the same for all four sides.
  const auto at = [&](double along, double away) {
    return m_axis.is_upright ? Point{begin.x + outwards * away, begin.y + along * length}
                             : Point{begin.x + along * length, begin.y + outwards * away};
  };
  double inner = m_gap + m_label_depth;
  size_t level = 0;
  for (const Group& group : m_groups) {
    // Relies on AddGroups having stored the groups level by level: the distance from the axis only
    // grows, by the depth of each level that is passed.
    for (; level < group.level; ++level) inner += m_levels[level].depth;
    const Unit depth = m_levels[level].depth;
    if (depth == 0) continue;
    const Vec size = group.text.GetSize();
    const Point middle = at((group.begin + group.end) / 2, inner + depth / 2.0);
    // One unit more allows for the rounding in FitGroups.
    const bool has_room = (m_axis.is_upright ? size.y : size.x) <= std::abs(group.end - group.begin) * length + 1;
    if (has_room) group.text.Draw(drawing, ToPlace(middle - Point{size.x / 2.0, size.y / 2.0}));
    // The edges are drawn from the axis to the far side of the level, even where the name itself
    // has no room.
    for (const double edge : {group.begin, group.end})
      DrawLine(drawing, at(edge, 0), at(edge, inner + depth), m_axis.model->line);
  }
}

}  // namespace qox::Layout
