/*
 * Checks how an axis turns values into places from 0 to 1 and which marks it sets. ScaleAxis is
 * tested alone, first on a table and then on random ranges, since it picks the round ends and the
 * step from plain numbers. The other tests fill a small model and its prepared form by hand, build
 * an AxisScale from them and compare places, ticks or texts. The fields must be set before Scale()
 * or Show() is called, because the expected results come from them.
 */
#include "layout/paginate/charts/data/AxisScale.h"

#include <gtest/gtest.h>

#include <random>

#include "base/format/SerialDateTime.h"
#include "layout/paginate/charts/data/NiceScale.h"

namespace qox::Layout {
namespace {

using Kind = ChartSeries::Kind;

// The prepared axis points to the model beside it, so a copy would still point to the model of the
// original. Tests therefore make one object for each case and change it in place.
struct Axis {
  ChartAxis model;
  PreparedAxis prepared;
  Axis() { prepared.model = &model; }
  AxisScale Scale(Unit length = 8000, Unit label = 800) const { return AxisScale(prepared, length, label); }
};

TEST(AxisScale, FindsRoundEndsAroundTheData) {
  // Ends are multiples of the step: 3 to 97 gives six steps of 20 up to 120. Zero joins the range
  // unless the data lie far from it, as 95 to 100 do. A fixed end wins over the data: with a most
  // of 5 for data from 10 to 20, the least falls to 0. A step of 0 leaves the choice open. A least
  // above the most, as in the last row, stands for a range without values.
  const struct {
    double least, most;
    std::optional<double> fixed_least, fixed_most;
    double fixed_step;
    NiceScale expected;
  } kCases[] = {
      {3, 97, {}, {}, 0, {0, 120, 20}},
      {0, 95, {}, {}, 0, {0, 100, 10}},
      {95, 100, {}, {}, 0, {92, 101, 1}},  // far from zero
      {-50, -10, {}, {}, 0, {-60, 0, 10}},
      {7, 7, {}, {}, 0, {0, 8, 1}},
      {0, 0, {}, {}, 0, {0, 1, 0.1}},
      {-0.001, 0.00004, {}, {}, 0, {-0.0012, 0.0002, 0.0002}},
      {0, 95, {}, {}, 25, {0, 100, 25}},
      {0, 95, 80, 20, 0, {20, 80, 10}},              // mixed up
      {10, 20, {}, 5, 0, {0, 5, 0.5}},               // all data lie beyond
      {0, 1e6, {}, {}, 1e-3, {0, 1200000, 200000}},  // too many steps
      {INFINITY, -INFINITY, {}, {}, 0, {0, 1, 0.1}},
  };
  for (const auto& one : kCases) {
    const NiceScale scale = ScaleAxis({.data_least = one.least,
                                       .data_most = one.most,
                                       .least = one.fixed_least,
                                       .most = one.fixed_most,
                                       .step = one.fixed_step});
    SCOPED_TRACE(one.least);
    EXPECT_DOUBLE_EQ(scale.least, one.expected.least);
    EXPECT_DOUBLE_EQ(scale.most, one.expected.most);
    EXPECT_DOUBLE_EQ(scale.step, one.expected.step);
  }
}

TEST(AxisScale, HoldsAllValuesInFewRoundSteps) {
  // The fixed seed gives the same 2000 ranges in each run, so a failure can be repeated.
  std::mt19937 random(7);
  std::uniform_real_distribution<double> exponent(-9, 12), part(-1, 1);
  for (int i = 0; i < 2000; ++i) {
    const double size = std::pow(10, exponent(random)), one = part(random) * size, other = part(random) * size;
    const double least = std::min(one, other), most = std::max(one, other);
    const NiceScale scale = ScaleAxis({.data_least = least, .data_most = most, .least = {}, .most = {}});
    // Leaves the leading digit of the step. The factor helps steps that rounding put just below a
    // power of ten: 0.09999999999 would otherwise give a digit near 10 instead of 1.
    const double digit = scale.step / std::pow(10, std::floor(std::log10(scale.step * 1.0001)));
    SCOPED_TRACE(testing::Message() << least << " to " << most << ": " << scale.least << ", " << scale.most);
    EXPECT_LE(scale.least, least + scale.step * 1e-4);
    EXPECT_GE(scale.most, most - scale.step * 1e-4);
    // Ten steps at most; the rest is room for rounding.
    EXPECT_LE((scale.most - scale.least) / scale.step, 10.001);
    EXPECT_TRUE(std::abs(digit - 1) < 1e-6 || std::abs(digit - 2) < 1e-6 || std::abs(digit - 5) < 1e-6) << digit;
  }
}

// Upright or not, reversed or not, logarithmic or not; and whether the partner is reversed or crossed at its end moves
// the axis, but never its values.
TEST(AxisScale, RunsToTheSideThatItsAxisWants) {
  for (const bool is_upright : {false, true})
    for (const bool is_reversed : {false, true})
      for (const bool is_log : {false, true}) {
        Axis axis;
        axis.prepared.is_upright = is_upright, axis.model.is_reversed = is_reversed;
        axis.model.log_base = is_log ? 10 : 0;
        axis.prepared.range.Add(1), axis.prepared.range.Add(1000);
        // Fixed ends keep the scale at exactly 1 to 1000, so that the ends have the places 0 and
        // 1.
        axis.model.least = 1, axis.model.most = 1000;
        const AxisScale scale = axis.Scale();
        // Places grow from 0 to 1 along the plot. An upright axis has its least value at place 1,
        // and reversing swaps the ends of either kind.
        const bool begins_at_end = is_upright != is_reversed;
        EXPECT_DOUBLE_EQ(scale.GetPlace(1), begins_at_end ? 1 : 0);
        EXPECT_NEAR(scale.GetPlace(1000), begins_at_end ? 0 : 1, 1e-12);
        // Halfway between 1 and 1000 is 500.5 on an even scale, but about 31.6 on a logarithmic
        // one, since its logarithm 1.5 is half of 3.
        const double middle = is_log ? std::sqrt(1000) : 500.5;
        EXPECT_NEAR(scale.GetPlace(middle), 0.5, 1e-12);

        for (const auto crossing : {ChartAxis::Crossing::at_least, ChartAxis::Crossing::at_most}) {
          Axis partner;
          partner.model.crossing = crossing;
          const bool is_at_most = crossing == ChartAxis::Crossing::at_most;
          // The partner's model says where it crosses, while the place is found on this axis. At
          // the least value it is 1 if the axis begins at its end, otherwise 0; at the most it is
          // the other way round.
          EXPECT_DOUBLE_EQ(FindCrossing(partner.prepared, axis.prepared, scale), begins_at_end != is_at_most ? 1 : 0);
        }
      }
}

// Four categories have a quarter each, so the first has its middle at 0.125 and five marks bound
// the bands. Without bands the first and last categories stand on the ends, and four marks are
// enough.
TEST(AxisScale, GivesEachCategoryItsBand) {
  Axis axis;
  axis.model.has_categories = true, axis.prepared.categories = 4;
  const AxisScale bands = axis.Scale();
  EXPECT_DOUBLE_EQ(bands.GetPlace(0), 0.125);
  EXPECT_DOUBLE_EQ(bands.GetStep(), 0.25);
  ASSERT_EQ(bands.GetTicks().size(), 5u);
  EXPECT_DOUBLE_EQ(bands.GetTicks()[4].place, 1);
  axis.prepared.is_between = false;
  EXPECT_DOUBLE_EQ(axis.Scale().GetPlace(3), 1);
  EXPECT_EQ(axis.Scale().GetTicks().size(), 4u);
}

TEST(AxisScale, CountsDatesByTheCalendar) {
  using namespace std::chrono;
  const auto serial = [](year_month_day date) {
    return double((sys_days(date) - Common::SerialDateTime::kEpoch).count());
  };
  // The first row counts weeks from January 31: days 0, 7 and so on to 35 are six marks within 39
  // days. A gap of 30 days leads to marks on the first of a month. The step of one day over 7100
  // years grows to 710 years, which leaves ten steps.
  const struct {
    year_month_day from, to;
    double gap;
    std::optional<double> step;
    ChartTimeUnit unit;
    size_t ticks;
    year_month_day second;
  } kCases[] = {
      {2020y / 1 / 31, 2020y / 3 / 10, 1, {}, {}, 6, 2020y / 2 / 7},
      {2020y / 1 / 15, 2020y / 9 / 15, 30, {}, {}, 9, 2020y / 2 / 1},                   // by month
      {2020y / 1 / 31, 2020y / 5 / 2, 1, 1, ChartTimeUnit::months, 4, 2020y / 2 / 29},  // ends of months
      {2020y / 1 / 1, 2020y / 1 / 4, 1, 0.5, ChartTimeUnit::days, 4, 2020y / 1 / 2},    // no half days
      {1900y / 1 / 1, 9000y / 1 / 1, 1, 1, ChartTimeUnit::days, 11, 2610y / 1 / 1},     // not each day of 7100 years
  };
  for (const auto& one : kCases) {
    Axis axis;
    axis.model.has_categories = axis.prepared.has_dates = true, axis.prepared.is_between = false;
    axis.model.step = one.step, axis.model.step_unit = one.unit;
    axis.prepared.range.Add(serial(one.from)), axis.prepared.range.Add(serial(one.to));
    axis.prepared.smallest_gap = one.gap;
    const auto ticks = axis.Scale().GetTicks();
    ASSERT_EQ(ticks.size(), one.ticks) << int(one.from.year());
    EXPECT_EQ(ticks[1].value, serial(one.second));
  }
}

// Stated ends count from 1904 here, while the range of the data is already shifted. The shift is
// added to the stated least only, so it becomes 42005, and the most stays that of the data.
TEST(AxisScale, CountsStatedDaysAsThoseOfTheData) {
  Axis axis;
  axis.model.has_categories = axis.prepared.has_dates = true, axis.prepared.stated_shift = kDaysTo1904;
  axis.prepared.range.Add(42000), axis.prepared.range.Add(42010);
  axis.prepared.smallest_gap = 1, axis.model.least = 42005 - kDaysTo1904;
  EXPECT_EQ(axis.Scale().GetLeast(), 42005);
  EXPECT_EQ(axis.Scale().GetMost(), 42010);
}

// The display unit divides the value before it is formatted: 2500000 in thousands is shown as
// 2,500. A unit of 0 divides nothing.
TEST(AxisScale, ShowsNumbersAsSpreadsheetsDo) {
  const struct {
    const char* format;
    double value, unit;
    const char* text;
  } kCases[] = {
      {"", 1250000, 0, "1250000"}, {"General", 0.1 + 0.2, 0, "0.3"},  {"0.0\"s\"", 2.5, 0, "2.5s"},
      {"0%;;;", 0, 0, ""},         {"#,##0", 2500000, 1000, "2,500"}, {"mmm yy", 44197, 0, "Jan 21"},
  };
  for (const auto& one : kCases) {
    Axis axis;
    axis.prepared.format = one.format, axis.model.display_unit = one.unit;
    EXPECT_EQ(AxisScale::Show(axis.prepared, one.value), one.text) << one.format;
  }
}

}  // namespace
}  // namespace qox::Layout
