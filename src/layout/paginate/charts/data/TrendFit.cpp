/*
 * Fits a curve to the points of a series, samples it as a line and writes the texts beside it.
 * Moving averages need no fit and have no text. Other kinds go through a polynomial, directly or
 * by way of logarithms, and write their equation while they are fitted. An empty curve in the fit
 * means that there is none, and so does an empty list of samples; the result is then empty too.
 */
#include "layout/paginate/charts/data/TrendFit.h"

#include <cmath>
#include <functional>

#include "base/core/StringRef.h"
#include "layout/paginate/charts/data/PolynomialFit.h"
#include "layout/paginate/charts/data/ShownNumbers.h"

namespace qox::Layout {

namespace {

using Kind = ChartTrendline::Kind;
using Curve = std::function<double(double)>;

constexpr uint32_t kMostOrder = 6;
constexpr double kIsOne = 1e-5;  // a factor that no equation writes

// Halves each piece until its middle is near enough to the line.
class Sampler {
public:
  // A value that is not finite at one of the 17 first places leaves the result empty, and FitTrend
  // then drops the trendline.
  Sampler(const Curve& curve, double begin, double end) : m_curve(curve) {
    constexpr int kPieces = 16;
    std::vector<Point> points;
    double least = INFINITY, most = -INFINITY;
    for (int i = 0; i <= kPieces; ++i) {
      const double x = begin + (end - begin) * i / kPieces;
      points.push_back({x, curve(x)});
      if (!std::isfinite(points.back().y)) return;
      least = std::min(least, points.back().y), most = std::max(most, points.back().y);
    }
    // The tolerance follows the height of the curve: one that rises by 400 may stray by 0.1 at the
    // middle of a piece.
    m_tolerance = (most - least) / 4000;
    m_points.push_back(points[0]);
    for (int i = 0; i < kPieces; ++i) Add(points[i], points[i + 1], 12);
  }
  std::vector<Point> Take() { return std::move(m_points); }

private:
  // Adds only the end of a piece, as its beginning is there already; so no joint is added twice.
  // The depth bounds the halving at 4096 pieces for each of the first 16.
  void Add(Point from, Point to, int depth) {
    const double x = (from.x + to.x) / 2;
    const Point middle{x, m_curve(x)};
    if (depth > 0 && std::abs(middle.y - (from.y + to.y) / 2) > m_tolerance) {
      Add(from, middle, depth - 1);
      Add(middle, to, depth - 1);
    } else {
      m_points.push_back(to);
    }
  }

  const Curve& m_curve;
  double m_tolerance = 0;
  std::vector<Point> m_points;
};

// The square of the correlation between the values and those of the curve
double GetRSquared(const Curve& curve, std::span<const Point> points) {
  double mean = 0, curve_mean = 0;
  for (const Point point : points) mean += point.y, curve_mean += curve(point.x);
  mean /= double(points.size()), curve_mean /= double(points.size());
  double both = 0, own = 0, fitted = 0;
  for (const Point point : points) {
    const double a = point.y - mean, b = curve(point.x) - curve_mean;
    both += a * b, own += a * a, fitted += b * b;
  }
  // Without any spread in the values or in the curve there is no correlation, and the division
  // would be by 0.
  return own > 0 && fitted > 0 ? both * both / (own * fitted) : 0;
}

class Equation {
public:
  // An empty format stands for the rounding in Show.
  explicit Equation(const std::string& format) : m_format(format == "General" ? "" : format) {}

  void Add(const std::string& text) { AddRun(text, false); }
  void Raise(const std::string& text) { AddRun(text, true); }
  std::string Show(double value, int decimals = 4) const {
    if (!m_format.empty()) return ShowNumber(value, m_format);
    char text[64];
    // Very small and very large numbers are written with an exponent. This also keeps the plain
    // form short enough for the buffer.
    const bool is_usual = std::abs(value) >= 0.0001 && std::abs(value) < 1e15;
    std::snprintf(text, sizeof text, is_usual ? "%.*f" : "%.*g", is_usual ? decimals : 6, value);
    std::string shown = text;
    // 3 is first "3.0000", then "3." and at last "3". The form with an exponent must keep its
    // zeros, or "1e+20" would become "1e+2".
    if (is_usual) shown.erase(shown.find_last_not_of('0') + 1);
    if (shown.ends_with('.')) shown.pop_back();
    return shown;
  }
  std::string ShowFactor(double value, int decimals = 4) const {
    return std::abs(value - 1) < kIsOne ? "" : Show(value, decimals);
  }
  std::vector<TrendText> Take() { return std::move(m_runs); }

private:
  void AddRun(const std::string& text, bool is_raised) {
    if (text.empty()) return;
    // Neighbouring texts at the same height become one run.
    if (m_runs.empty() || m_runs.back().is_raised != is_raised) m_runs.push_back({{}, is_raised});
    m_runs.back().text += text;
  }

  std::string m_format;
  std::vector<TrendText> m_runs;
};

// The place of a coefficient is its power, and the highest comes first: {3, -2, 0, 0.5} gives
// 0.5x³ - 2x + 3. Signs are written apart from the sizes, so that they can join the terms.
void WritePolynomial(Equation& equation, const std::vector<double>& coefficients) {
  bool is_first = true;
  for (size_t k = coefficients.size(); k-- > 0;) {
    const double factor = coefficients[k];
    if (factor == 0) continue;
    equation.Add(is_first ? factor < 0 ? "-" : "" : factor < 0 ? " - " : " + ");
    equation.Add(equation.Show(std::abs(factor)));
    if (k > 0) equation.Add("x");
    if (k > 1) equation.Raise(std::to_string(k));
    is_first = false;
  }
}

struct Fit {
  Curve curve;
  std::vector<Point> used;  // points that count
};

Fit FitPolynomial(const ChartTrendline& trendline, std::span<const Point> points, Equation& equation) {
  const uint32_t order = trendline.kind == Kind::linear ? 1 : std::clamp(trendline.order, 2u, kMostOrder);
  const PolynomialFit fit(points, order, trendline.intercept);
  if (fit.IsEmpty()) return {};
  WritePolynomial(equation, fit.GetCoefficients());
  // The curve holds its own copy of the fit, since it is called after this method has ended.
  return {[fit](double x) { return fit.Evaluate(x); }, {points.begin(), points.end()}};
}

// Those that become a straight line, once one or both of their numbers are logarithms
Fit FitByLogarithms(const ChartTrendline& trendline, std::span<const Point> points, Equation& equation) {
  const bool has_log_x = trendline.kind != Kind::exponential, has_log_y = trendline.kind != Kind::logarithmic;
  Fit fit;
  std::vector<Point> straight;
  for (const Point point : points) {
    // These have no logarithm. They are left out of `used` as well, so that R² is not taken over
    // places where the curve may not exist.
    if ((has_log_x && point.x <= 0) || (has_log_y && point.y <= 0)) continue;
    fit.used.push_back(point);
    straight.push_back({has_log_x ? std::log(point.x) : point.x, has_log_y ? std::log(point.y) : point.y});
  }
  std::optional<double> fixed;
  // The line is fitted to logarithms, so the intercept must become one too, and counts only above
  // 0. Where x is a logarithm, the line has no value at x = 0 to be fixed.
  if (trendline.kind == Kind::exponential && trendline.intercept.value_or(0) > 0)
    fixed = std::log(*trendline.intercept);
  const PolynomialFit line(straight, 1, fixed);
  if (straight.size() < 2 || line.IsEmpty()) return {};
  std::vector<double> coefficients = line.GetCoefficients();
  // Makes sure that a slope can be read, as 0 if the fit gives none.
  coefficients.resize(2);
  const double slope = coefficients[1], start = has_log_y ? std::exp(coefficients[0]) : coefficients[0];
  fit.curve = [line, has_log_x, has_log_y](double x) {
    const double y = line.Evaluate(has_log_x ? std::log(x) : x);
    return has_log_y ? std::exp(y) : y;
  };
  if (trendline.kind == Kind::logarithmic) {
    equation.Add(equation.ShowFactor(slope, 3) + "ln(x)");
    if (start != 0) equation.Add((start > 0 ? " + " : " - ") + equation.Show(std::abs(start)));
  } else {
    const bool is_power = trendline.kind == Kind::power;
    equation.Add(equation.ShowFactor(start) + (is_power ? "x" : "e"));
    // A power of 1 raises nothing and leaves a plain x; an exponential keeps at least its x.
    equation.Raise(equation.ShowFactor(slope, 3) + (is_power ? "" : "x"));
  }
  return fit;
}

// Keeps a running sum of the last `period` values and puts each mean at the last x of its window.
// With a period of 3, the values 2, 4, 9, 5 give 5 at the third point and 6 at the fourth. A
// period of 0, or one longer than the points, gives no curve.
std::vector<Point> Average(std::span<const Point> points, size_t period) {
  std::vector<Point> curve;
  double sum = 0;
  for (size_t i = 0; i < points.size() && period > 0; ++i) {
    sum += points[i].y;
    if (i >= period) sum -= points[i - period].y;
    if (i + 1 >= period) curve.push_back({points[i].x, sum / double(period)});
  }
  return curve;
}

}  // namespace

FittedTrend FitTrend(const ChartTrendline& trendline, std::span<const Point> points, double begin, double end) {
  if (trendline.kind == Kind::moving_average) return {Average(points, trendline.period), {}};
  const bool is_polynomial = trendline.kind == Kind::linear || trendline.kind == Kind::polynomial;
  Equation equation(trendline.format);
  equation.Add("y = ");
  const Fit fit =
      is_polynomial ? FitPolynomial(trendline, points, equation) : FitByLogarithms(trendline, points, equation);
  if (!fit.curve) return {};
  const bool needs_positive = trendline.kind == Kind::logarithmic || trendline.kind == Kind::power;
  // The logarithm needs x above 0, which each used point has here. As this may move the beginning
  // past the end, the end is raised to it below.
  if (needs_positive && begin <= 0) begin = fit.used.front().x;
  FittedTrend trend{Sampler(fit.curve, begin, std::max(begin, end)).Take(), {}};
  if (trend.curve.empty()) return {};
  // A text in the file replaces both the equation and R², but only where one of them is to be
  // shown.
  if (!trendline.text.empty() && (trendline.shows_equation || trendline.shows_r_squared)) {
    for (const StringRef line : StringRef(trendline.text).Split('\n')) trend.lines.push_back({{line.ToStdString()}});
    return trend;
  }
  if (trendline.shows_equation) trend.lines.push_back(equation.Take());
  if (trendline.shows_r_squared)
    trend.lines.push_back({{"R"}, {"2", true}, {" = " + equation.Show(GetRSquared(fit.curve, fit.used))}});
  return trend;
}

}  // namespace qox::Layout
