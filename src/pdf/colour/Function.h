// PDF functions: m numbers in, n numbers out. All handles of one object share one implementation.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "sdf/doc/SharedResource.h"

namespace qox::PDF {

class FunctionImpl : public SDF::SharedResource {
public:
  enum Type : int32_t { e_sampled = 0, e_exponential = 2, e_stitching = 3, e_postscript = 4, e_identity = 5 };

  static std::unique_ptr<FunctionImpl> Create(SDF::Obj& object);

  SDF::Obj* GetSDFObj() const override { return m_object; }
  SDF::Document* GetDoc() const override;
  virtual Type GetType() const = 0;
  int GetInputCardinality() const noexcept { return m_inputs; }
  int GetOutputCardinality() const noexcept { return m_outputs; }
  // Reads as many numbers as there are inputs and writes as many as there are outputs. The arrays may overlap. Any
  // number of threads may evaluate.
  virtual void Eval(const double* in, double* out) const = 0;
  // For `count` places, whose inputs begin `stride` numbers apart. The outputs lie one behind the other.
  virtual void EvalMany(const double* in, size_t stride, size_t count, double* out) const {
    for (; count > 0; --count, in += stride, out += m_outputs) Eval(in, out);
  }

protected:
  explicit FunctionImpl(SDF::Obj& object);
  double ClipToDomain(int input, double x) const noexcept;
  double ClipToRange(int output, double y) const noexcept;  // without a Range: as it is

  int m_inputs = 0;
  int m_outputs = 0;
  std::vector<double> m_domain;
  std::vector<double> m_range;  // empty when the object has none
  bool m_has_range = false;

private:
  SDF::Obj* m_object;
};

class Function {
public:
  Function() noexcept = default;
  // What is shared for the object, or made from it; null gives an empty handle.
  explicit Function(SDF::Obj* object);

  explicit operator bool() const noexcept { return static_cast<bool>(m_ref); }
  SDF::Obj* GetSDFObj() const { return m_ref ? m_ref.get()->GetSDFObj() : nullptr; }

  // The rest raises an error for an empty handle.
  const FunctionImpl& Get() const;
  const FunctionImpl* operator->() const { return &Get(); }
  FunctionImpl::Type GetType() const { return Get().GetType(); }
  int GetInputCardinality() const { return Get().GetInputCardinality(); }
  int GetOutputCardinality() const { return Get().GetOutputCardinality(); }
  void Eval(const double* in, double* out) const { Get().Eval(in, out); }

private:
  SDF::SharedResourceRef m_ref;
};

}  // namespace qox::PDF
