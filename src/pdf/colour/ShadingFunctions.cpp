/*
 * Evaluates the functions that turn a shading's inputs into a colour, for one place or for many. A
 * lone function writes the whole colour at once. Of several, each runs on the same inputs, and its
 * first output becomes the component at its position. Eval and EvalMany rely on what Fit checks.
 */
#include "pdf/colour/ShadingFunctions.h"

#include <algorithm>

#include "sdf/objects/Objects.h"

namespace qox::PDF::Shd {

ShadingFunctions::ShadingFunctions(SDF::Obj& entry) {
  if (!entry.IsArray()) {
    m_functions.emplace_back(&entry);
    return;
  }
  for (size_t i = 0; i < entry.Size(); ++i) m_functions.emplace_back(entry.GetAt(i));
}

// A function may take fewer inputs than are offered, but with more it would read past them. Each
// of several needs an output because the evaluation reads its first one.
bool ShadingFunctions::Fit(int inputs) const {
  return std::all_of(m_functions.begin(), m_functions.end(), [&](const Function& part) {
    return part.GetInputCardinality() <= inputs && (m_functions.size() == 1 || part.GetOutputCardinality() > 0);
  });
}

int ShadingFunctions::GetOutputCardinality() const {
  return m_functions.size() == 1 ? m_functions[0].GetOutputCardinality() : static_cast<int>(m_functions.size());
}

void ShadingFunctions::Eval(const double* in, ColorPt& color) const {
  if (m_functions.size() == 1) {
    color.SetColorantNum(m_functions[0].GetOutputCardinality());
    return m_functions[0].Eval(in, color.Components());
  }
  color.SetColorantNum(static_cast<int>(m_functions.size()));
  std::vector<double> many;
  for (size_t i = 0; i < m_functions.size(); ++i) {
    double few[4];
    const auto outputs = static_cast<size_t>(m_functions[i].GetOutputCardinality());
    // Eval writes every output though one is kept, so a function with more than four needs the
    // vector.
    if (outputs > std::size(few)) many.resize(outputs);
    double* const result = outputs > std::size(few) ? many.data() : few;
    m_functions[i].Eval(in, result);
    color[static_cast<int>(i)] = result[0];
  }
}

int ShadingFunctions::EvalMany(const double* in, size_t stride, size_t count, std::vector<double>& colors) const {
  const auto numbers = static_cast<size_t>(GetOutputCardinality());
  colors.resize(count * numbers);
  if (m_functions.size() == 1) {
    m_functions[0]->EvalMany(in, stride, count, colors.data());
    return static_cast<int>(numbers);
  }
  std::vector<double> results;
  for (size_t k = 0; k < numbers; ++k) {
    const auto outputs = static_cast<size_t>(m_functions[k].GetOutputCardinality());
    results.resize(count * outputs);
    m_functions[k]->EvalMany(in, stride, count, results.data());
    // Colours lie one after another: of three functions, the second's result for place 2 goes to
    // colors[2 * 3 + 1].
    for (size_t i = 0; i < count; ++i) colors[i * numbers + k] = results[i * outputs];
  }
  return static_cast<int>(numbers);
}

}  // namespace qox::PDF::Shd
