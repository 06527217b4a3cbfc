// An object stream: N pairs of an object number and an offset, then at /First the values that these tell of.
// It is decoded once, into memory, and its values are read in any order.
#pragma once

#include <vector>

#include "io/streams/ExtBufInputFilter.h"
#include "sdf/read/Parser.h"

namespace qox::SDF {

class ObjStmParser final : public Parser {
public:
  struct Item {
    uint32_t number;
    uint32_t offset;  // from /First
  };

  ObjStmParser(Indirect& stream, Document& doc);

  const std::vector<Item>& GetItems() const noexcept { return m_items; }
  StringRef GetData() const noexcept { return {m_data.data(), m_data.size()}; }
  ObjHolder ReadObj(size_t index);  // null when it lies beyond the data or can't be read
  void KeepNumberText() noexcept { Parser::KeepNumberText(m_keep_text = true); }

private:
  bool ContainerOperator(StringRef token) override;
  void PushNumber(double value) override;
  void ReadItems(size_t count);
  bool IsIndexAt(size_t place) const;

  std::vector<unsigned char> m_data;
  std::unique_ptr<Filters::ExtBufInputFilter> m_input;
  std::vector<Item> m_items;
  uint64_t m_first;
  bool m_keep_text = false;
};

}  // namespace qox::SDF
