// A page of a document, as the C interface hands it out.
#pragma once

#include "api/frame/PolyIterator.h"
#include "pdf/doc/PageIterator.h"

namespace qox {

class PolyPageIterator final : public PolyIterator {
public:
  explicit PolyPageIterator(PDF::PageIterator at) noexcept : m_at(std::move(at)) {}
  PDF::PageIterator& GetPosition() noexcept { return m_at; }

  void Next() override { ++m_at; }
  bool HasNext() const override { return !m_at.AtEnd(); }
  void* Current() override {
    PolyIterator::RequireItem();
    m_page = m_at.Current().GetSDFObj();
    return &m_page;
  }
  void Assign(const PolyIterator& source) override {
    m_at = SameKind<PolyPageIterator>(source, "qox::PolyPageIterator::Assign").m_at;
  }
  void RequireItem() const override {}  // Next raises an error of its own
  std::unique_ptr<PolyIterator> Clone() const override { return std::make_unique<PolyPageIterator>(m_at); }

private:
  PDF::PageIterator m_at;
  SDF::Obj* m_page = nullptr;  // what the caller sees
};

}  // namespace qox
