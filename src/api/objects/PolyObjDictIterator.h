// A place in a dictionary, as the C interface hands it out.
#pragma once

#include "api/frame/PolyIterator.h"
#include "sdf/objects/Obj.h"

namespace qox {

class PolyObjDictIterator final : public DictPolyIterator {
public:
  // The end is kept beside the position because the position alone cannot tell that it has passed
  // the last entry. Both have to come from the same dictionary.
  PolyObjDictIterator(const SDF::DictIterator& position, const SDF::DictIterator& end) noexcept
      : m_position(position), m_end(end) {}

  void Next() override { ++m_position; }
  bool HasCurrent() const override { return m_position != m_end; }
  SDF::Obj* Key() override { return m_position.Key(); }
  SDF::Obj* Value() override { return m_position.Value(); }
  void Assign(const DictPolyIterator& source) override {
    *this = SameKind<PolyObjDictIterator>(source, "qox::PolyObjDictIterator::Assign");
  }
  std::unique_ptr<DictPolyIterator> Clone() const override { return std::make_unique<PolyObjDictIterator>(*this); }

  // Erasing makes the held position useless, so it is replaced by the end and HasCurrent() turns
  // false. `dict` has to be the dictionary the position was taken from.
  void EraseFrom(SDF::Obj& dict) {
    dict.Erase(m_position);
    m_position = m_end;
  }

private:
  SDF::DictIterator m_position, m_end;
};

}  // namespace qox
