/*
 * Paginates a one-page document around a generated chart and checks where its words land. Each
 * test fills a model with MakeColumns and hands it to Draw, which runs the whole pagination with
 * DrawnWords as the receiver. That receiver follows the pen through moves and transforms and keeps
 * upright runs as words with their places, so the tests only compare coordinates. These are page
 * units and include the margin.
 */
#include <gtest/gtest.h>

#include <random>

#include "base/text/Unicode.h"
#include "graphics/font/InstalledFonts.h"
#include "layout/elements/boxes/Box.h"
#include "layout/elements/charts/Chart.h"
#include "layout/elements/insets/Canvas.h"
#include "layout/paginate/pages/Pagination.h"

namespace qox::Layout {
namespace {

// A chart 16000 wide therefore reaches from 400 to 16400 on the page.
constexpr Unit kMargin = 400;

// The words of a page that aren't turned, with the places that they take.
class DrawnWords : public iContentHandler {
public:
  struct Word {
    std::string text;
    double left, right, baseline, size;
    double GetMiddle() const { return (left + right) / 2; }
  };

  void MoveBy(Vec move) override { m_pen = m_pen + move; }
  // Only the shift of the matrix moves the pen. Where m_b isn't 0 the text is turned, and
  // AddGlyphs drops it, since left, right and baseline would mean nothing there.
  void BeginTransform(const Matrix2D& matrix) override {
    m_outer.push_back(m_pen);
    m_turned += matrix.m_b != 0;
    m_pen = m_pen + Vec{static_cast<Unit>(matrix.m_h), static_cast<Unit>(matrix.m_v)};
  }
  void EndTransform() override {
    // Moves made inside the transform end with it. Each call needs its BeginTransform, or the
    // stack would be empty here.
    m_pen = m_outer.back(), m_outer.pop_back();
    m_turned = 0;
  }
  void AddGlyphs(const GlyphRun& run) override {
    if (m_turned) return;
    // Left begins at 1e9 and right at 0, so the first visible glyph sets both.
    Word word{{}, 1e9, 0, double(m_pen.y), run.face->GetSize().size / 64.0 * kUnitsPerPoint};
    for (const ShapedGlyph& glyph : run.glyphs) {
      // Blanks leave no trace in the text: a run of two words with a space between them has to be
      // looked up without the space.
      if (glyph.character <= ' ' || glyph.glyph == ShapedGlyph::kNoGlyph) continue;
      word.text += Uni::FromUTF32(&glyph.character, 1, false);
      // Glyph places are sixteenths of a unit: 320 lies 20 units right of the pen.
      const double left = m_pen.x + (glyph.x + run.shift) / 16.0;
      word.left = std::min(word.left, left), word.right = std::max(word.right, left + glyph.advance / 16.0);
    }
    if (!word.text.empty()) words.push_back(std::move(word));
  }

  const Word& Find(const std::string& text) const {
    const auto found = std::ranges::find(words, text, &Word::text);
    // A missing word fails the test with its name. Where a text was drawn twice, the first one
    // counts.
    if (found == words.end()) throw std::runtime_error(text + " isn't there");
    return *found;
  }

  std::vector<Word> words;

private:
  Vec m_pen;
  std::vector<Vec> m_outer;
  int m_turned = 0;
};

ChartNames MakeNames(std::initializer_list<const char*> texts) {
  ChartNames names;
  for (const char* text : texts) names.push_back({static_cast<uint32_t>(names.size()), text});
  return names;
}

class PlaceChart : public testing::Test {
protected:
  void SetUp() override {
    if (FontSupport::GetInstalledFonts().empty()) GTEST_SKIP() << "no fonts are installed";
  }

  static void MakeColumns(ChartModel& model, uint32_t series) {
    model.axes.resize(2);
    // The axes name each other by id and the series name both, so these ids have to agree.
    model.axes[0].id = 1, model.axes[0].partner = 2, model.axes[0].has_categories = true;
    model.axes[1].id = 2, model.axes[1].partner = 1, model.axes[1].side = Direction::left;
    for (uint32_t i = 0; i < series; ++i) {
      ChartSeries& one = model.series.emplace_back();
      one.names_axis = 1, one.values_axis = 2;
      one.name = "Series" + std::to_string(i);
      one.fill.color = 0xFF336699;
    }
  }

  static DrawnWords Draw(std::unique_ptr<Chart> chart, Vec size) {
    FlowDocument document;
    document.GetBody().page = {size.x + 2 * kMargin, size.y + 2 * kMargin, {{kMargin, kMargin, kMargin, kMargin}}};
    Figure& figure = document.GetBody().Add<Canvas>(size).Add<Figure>();
    figure.size = size;
    figure.Insert(std::move(chart));
    DrawnWords drawn;
    RunInfo info;
    const PageTotals totals;
    Pagination(document, drawn, info, totals).PaginateNextPage();
    return drawn;
  }
};

TEST_F(PlaceChart, WordsNeitherMeetNorLeaveTheChart) {
  // The fixed seed gives the same 60 charts in every run, so a failure can be repeated.
  std::mt19937 random(3);
  const char* kWords[] = {"of", "growth", "Northwest", "internationalisation", "a", "Customer"};
  const auto make_name = [&](uint32_t most) {
    std::string name = kWords[random() % 6];
    // One word and up to most - 1 more: make_name(5) gives one to five.
    for (uint32_t i = random() % most; i > 0; --i) name += std::string(" ") + kWords[random() % 6];
    return name;
  };
  size_t met = 0;
  for (int i = 0; i < 60; ++i) {
    auto chart = std::make_unique<Chart>();
    MakeColumns(chart->model, 1 + random() % 5);
    const uint32_t count = 1 + random() % 12;
    ChartNames& names = chart->model.axes[0].names.emplace_back();
    for (uint32_t point = 0; point < count; ++point) {
      names.push_back({point, make_name(5)});
      for (ChartSeries& series : chart->model.series) series.values.push_back({point, random() % 1000 / 7.0});
    }
    for (ChartSeries& series : chart->model.series) series.name = make_name(3);
    chart->model.legend.Own().side = static_cast<ChartLegend::Side>(1 + random() % 5);
    const auto style = std::make_shared<Style>();
    style->Set<&ResolvedFormat::size>(720);
    chart->Add<Box>().Add<Paragraph>(style).Add<TextRun>(make_name(8), style);
    chart->model.title.box = 1;
    const Vec size{12000 + static_cast<Unit>(random() % 8000), 8000 + static_cast<Unit>(random() % 6000)};
    const std::vector<DrawnWords::Word> words = Draw(std::move(chart), size).words;
    for (size_t a = 0; a < words.size(); ++a) {
      EXPECT_GE(words[a].left, kMargin - 20) << words[a].text;
      EXPECT_LE(words[a].right, size.x + kMargin + 20) << words[a].text;
      EXPECT_LE(words[a].baseline, size.y + kMargin) << words[a].text;
      for (size_t b = 0; b < a; ++b) {
        // Words meet when their baselines are closer than 0.7 of the smaller size and they overlap
        // by more than 20 units. Two overlapping words of size 200 count with baselines 130 apart,
        // but not with 150.
        const double height = std::min(words[a].size, words[b].size) * 0.7;
        met += std::abs(words[a].baseline - words[b].baseline) < height && words[a].left + 20 < words[b].right &&
               words[b].left + 20 < words[a].right;
      }
    }
  }
  EXPECT_EQ(met, 0u);
}

TEST_F(PlaceChart, ValuesStandUnderTheirCategories) {
  auto chart = std::make_unique<Chart>();
  MakeColumns(chart->model, 1);
  chart->model.axes[0].names = {MakeNames({"one", "two", "three"})};
  chart->model.series[0].values = {{0, 111}, {2, 333}};  // a gap moves nothing
  chart->model.table = ChartDataTable{};
  const DrawnWords drawn = Draw(std::move(chart), {16000, 10000});
  EXPECT_NEAR(drawn.Find("111").GetMiddle(), drawn.Find("one").GetMiddle(), 40);
  EXPECT_NEAR(drawn.Find("333").GetMiddle(), drawn.Find("three").GetMiddle(), 40);
  EXPECT_LT(drawn.Find("one").baseline, drawn.Find("111").baseline);
  EXPECT_EQ(std::ranges::count(drawn.words, "one", &DrawnWords::Word::text), 1) << "the axis leaves names to the table";
}

TEST_F(PlaceChart, OneNarrowGroupHidesNoOthers) {
  auto chart = std::make_unique<Chart>();
  MakeColumns(chart->model, 1);
  ChartNames days;
  for (uint32_t i = 0; i < 100; ++i) days.push_back({i, "d"}), chart->model.series[0].values.push_back({i, 1});
  // A spans the days 0 to 49 and C those from 51 to 99, but B only day 50, which has at most 16000
  // / 100 = 160 units. B may go; its neighbours must stay.
  chart->model.axes[0].names = {days, {{0, "A"}, {50, "B"}, {51, "C"}}};
  chart->model.axes[0].side = Direction::down;
  const std::vector<DrawnWords::Word> words = Draw(std::move(chart), {16000, 10000}).words;
  for (const char* name : {"A", "B", "C"})
    EXPECT_EQ(std::ranges::count(words, name, &DrawnWords::Word::text), *name == 'B' ? 0 : 1) << name;
}

TEST_F(PlaceChart, TablesWithLongNamesLeaveRoomForThePlot) {
  auto chart = std::make_unique<Chart>();
  MakeColumns(chart->model, 1);
  ChartSeries& series = chart->model.series[0];
  series.kind = ChartSeries::Kind::bars;  // the table stands below them, too
  series.name = std::string(300, 's'), series.values = {{0, 111}, {2, 333}};
  chart->model.table = ChartDataTable{};
  const Vec size{16000, 10000};
  const DrawnWords drawn = Draw(std::move(chart), size);
  // The values are two columns apart, so with equal columns all three take more than half of the
  // chart, however long the name of the series is.
  EXPECT_GT(drawn.Find("333").GetMiddle() - drawn.Find("111").GetMiddle(), size.x / 3);
}

TEST_F(PlaceChart, PartsStandWhereTheFileWantsThem) {
  auto chart = std::make_unique<Chart>();
  MakeColumns(chart->model, 1);
  chart->model.series[0].values = {{0, 5}};
  const auto style = std::make_shared<Style>();
  chart->Add<Box>().Add<Paragraph>(style).Add<TextRun>("Title", style);
  chart->model.title = {.box = 1, .turn = {}, .place = {.left = 0.5, .top = 0.25, .width = {}, .height = {}}};
  ChartPlace& place = chart->model.legend.Own().place;
  place.left = 0.1, place.top = 0.75;
  const Vec size{16000, 10000};
  const DrawnWords drawn = Draw(std::move(chart), size);
  // Places are parts of the chart's size: 0.5 of 16000 is 8000, which is 8400 on the page.
  EXPECT_NEAR(drawn.Find("Title").left, kMargin + size.x / 2, 40);
  // The place states the top, while the baseline lies lower within the line, so 600 units around
  // 2900 are allowed, and around 7900 for the legend.
  EXPECT_NEAR(drawn.Find("Title").baseline, kMargin + size.y / 4, 600);
  EXPECT_NEAR(drawn.Find("Series0").baseline, kMargin + size.y * 3 / 4, 600);
  EXPECT_LT(drawn.Find("Series0").left, kMargin + size.x / 4);
}

}  // namespace
}  // namespace qox::Layout
