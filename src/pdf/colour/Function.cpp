/*
 * Builds functions from their objects and evaluates them. A Function handle first looks for an
 * implementation kept for its object, and otherwise has FunctionImpl::Create choose one by name or
 * FunctionType. The base constructor reads Domain and Range before each kind checks its own
 * entries. Exponential and Stitching clip their input to the domain, and Stitching passes it on to
 * one of the functions that it holds as handles.
 */
#include "pdf/colour/Function.h"

#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "base/core/StringRef.h"
#include "base/values/Rect.h"
#include "pdf/colour/CalculatorFunction.h"
#include "pdf/colour/NumberArrays.h"
#include "pdf/colour/SampledFunction.h"
#include "pdf/colour/UnderConstruction.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

constexpr size_t kMostValues = 1024;  // inputs, and outputs

// Comes from a name and not a dictionary, so there is no domain to clip to and the counts are set
// here.
class Identity final : public FunctionImpl {
public:
  explicit Identity(SDF::Obj& name) : FunctionImpl(name) { m_inputs = m_outputs = 1; }
  Type GetType() const override { return e_identity; }
  void Eval(const double* in, double* out) const override { *out = *in; }
};

// y = C0 + x^N * (C1 - C0)
class Exponential final : public FunctionImpl {
public:
  explicit Exponential(SDF::Obj& dict) : FunctionImpl(dict) {
    QOX_REQUIRE(m_inputs == 1, "Exponential function expects a single input.");
    // Only a start: without a Range, the sizes of C0 and C1 decide below.
    if (!m_has_range) m_outputs = 1;
    m_c0 = ReadValues(dict, "C0", 0, "Invalid size of function's C0 array.");
    m_c1 = ReadValues(dict, "C1", 1, "Invalid size of function's C1 array.");
    // C1 is read last and may change the count, so C0 is brought to the same size: if C0 is absent
    // and C1 has four numbers, C0 grows from one 0 to four.
    m_c0.resize(m_outputs);
    m_exponent = dict.Get("N").Value()->GetNumber();
  }
  Type GetType() const override { return e_exponential; }

  void Eval(const double* in, double* out) const override {
    const double x = ClipToDomain(0, *in);
    // With C0 0.2, C1 1 and N 2, x = 0.5 gives a power of 0.25 and y = 0.2 + 0.25 * 0.8 = 0.4.
    const double power = m_exponent == 1 ? x : std::pow(x, m_exponent);
    for (int j = 0; j < m_outputs; ++j) out[j] = ClipToRange(j, m_c0[j] + power * (m_c1[j] - m_c0[j]));
  }

private:
  std::vector<double> ReadValues(const SDF::Obj& dict, SDF::Key key, double initial, const char* wrong_size) {
    const SDF::Obj* array = dict.FindObj(key);
    if (!array) return std::vector<double>(m_outputs, initial);
    const size_t size = array->Size();
    // A Range fixes the number of outputs and the array must agree; otherwise the array sets it,
    // up to the limit.
    QOX_REQUIRE(m_has_range ? size == static_cast<size_t>(m_outputs) : size <= kMostValues, "%s", wrong_size);
    m_outputs = static_cast<int>(size);
    return ReadNumbers(*array);
  }

  std::vector<double> m_c0, m_c1;
  double m_exponent;
};

// Other functions of one input, each for a part of the domain.
class Stitching final : public FunctionImpl {
public:
  explicit Stitching(SDF::Obj& dict) : FunctionImpl(dict) {
    QOX_REQUIRE(m_inputs == 1, "Stitching function expects a single input value");
    const SDF::Obj& functions = *dict.Get("Functions").Value();
    const size_t count = functions.Size();
    for (size_t i = 0; i < count; ++i) {
      m_functions.emplace_back(functions.GetAt(i));
      const Function& added = m_functions.back();
      QOX_REQUIRE(added.GetInputCardinality() == 1 &&
                      added.GetOutputCardinality() == m_functions.front().GetOutputCardinality(),
                  "Stitching functions must have the same cardinality");
    }
    const SDF::Obj& bounds = *dict.Get("Bounds").Value();
    // An empty Functions array fails here as well, so front() below has an element.
    QOX_REQUIRE(bounds.IsArray() && bounds.Size() + 1 == count, "Invalid size of Stitching Bounds array");
    const SDF::Obj& encode = *dict.Get("Encode").Value();
    QOX_REQUIRE(encode.IsArray() && encode.Size() == 2 * count, "Invalid size of Stitching Encode array");
    m_bounds = ReadNumbers(bounds);
    // With the ends of the domain added, part i runs from m_bounds[i] to m_bounds[i + 1].
    m_bounds.insert(m_bounds.begin(), m_domain[0]);
    m_bounds.push_back(m_domain[1]);
    m_encode = ReadNumbers(encode);
    m_outputs = m_functions.front().GetOutputCardinality();
  }
  Type GetType() const override { return e_stitching; }

  void Eval(const double* in, double* out) const override {
    const double x = ClipToDomain(0, *in);
    // A bound belongs to the part above it, and the last part also takes the upper end of the
    // domain. With Domain 0 1 and Bounds 0.5, x = 0.5 picks the second function.
    size_t i = 0;
    while (i + 1 < m_functions.size() && !(m_bounds[i + 1] > x)) ++i;
    const double low = m_bounds[i], high = m_bounds[i + 1];
    const double encode_low = m_encode[2 * i], encode_high = m_encode[2 * i + 1];
    // With Encode 1 0 for the part from 0.5 to 1, x = 0.6 becomes 0.2 * (0 - 1) + 1 = 0.8. A part
    // without width would divide by zero, so it takes the low end of its Encode pair.
    const double t =
        AlmostEqual(low, high) ? encode_low : (x - low) / (high - low) * (encode_high - encode_low) + encode_low;
    m_functions[i].Eval(&t, out);
  }

private:
  std::vector<Function> m_functions;
  std::vector<double> m_bounds;  // with both ends of the domain
  std::vector<double> m_encode;
};

}  // namespace

FunctionImpl::FunctionImpl(SDF::Obj& object) : m_object(&object) {
  if (object.IsName()) return;
  m_domain = ReadNumbers(*object.Get("Domain").Value());
  QOX_REQUIRE(m_domain.size() / 2 <= kMostValues, "Function has invalid number of inputs.");
  // Numbers come in pairs of low and high, so a Domain of four makes two inputs.
  m_inputs = static_cast<int>(m_domain.size() / 2);
  if (const SDF::Obj* range = object.FindObj("Range")) {
    m_has_range = true;
    m_range = ReadNumbers(*range);
    QOX_REQUIRE(m_range.size() / 2 <= kMostValues, "Function has invalid number of outputs.");
    m_outputs = static_cast<int>(m_range.size() / 2);
  }
}

std::unique_ptr<FunctionImpl> FunctionImpl::Create(SDF::Obj& object) {
  // Stitching comes back here for its functions, so the guard is held while those are built too.
  const UnderConstruction guard(object);
  if (object.IsName()) {
    QOX_REQUIRE(StringRef(object.GetName()).EqualsIgnoreCase("identity"), "Unknown function type.");
    return std::make_unique<Identity>(object);
  }
  switch (ToInt32(object.Get("FunctionType").Value()->GetNumber())) {
    case e_sampled:
      return std::make_unique<SampledFunction>(object);
    case e_exponential:
      return std::make_unique<Exponential>(object);
    case e_stitching:
      return std::make_unique<Stitching>(object);
    case e_postscript:
      return std::make_unique<CalculatorFunction>(object);
    default:
      QOX_FAIL("Unknown function type.");
  }
}

SDF::Document* FunctionImpl::GetDoc() const { return m_object->GetDoc(); }

double FunctionImpl::ClipToDomain(int input, double x) const noexcept {
  return x < m_domain[2 * input] ? m_domain[2 * input] : x > m_domain[2 * input + 1] ? m_domain[2 * input + 1] : x;
}

double FunctionImpl::ClipToRange(int output, double y) const noexcept {
  // Without a Range, m_range is empty and can't be indexed.
  if (!m_has_range) return y;
  return y < m_range[2 * output] ? m_range[2 * output] : y > m_range[2 * output + 1] ? m_range[2 * output + 1] : y;
}

Function::Function(SDF::Obj* object) {
  // Null gives an empty handle, which Get() refuses.
  if (!object) return;
  m_ref.FindCached(object);
  if (!m_ref) m_ref.AttachCached(FunctionImpl::Create(*object));
  // What is kept for an object may be another kind of resource; this check is what lets Get() use
  // a static_cast.
  QOX_REQUIRE(dynamic_cast<FunctionImpl*>(m_ref.get()), "Corrupt function");
}

const FunctionImpl& Function::Get() const {
  QOX_REQUIRE_AS("m_ref", m_ref, "NULL Function");
  return static_cast<const FunctionImpl&>(*m_ref.get());
}

}  // namespace qox::PDF
