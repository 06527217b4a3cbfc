// Ids for copies of what has one: numbers that nothing in the document has yet.
#pragma once

#include <map>
#include <optional>
#include <set>

#include "io/opc/OfficePackage.h"

namespace qox::OOXML {

class FreshIds {
public:
  enum class Kind : uint8_t { paragraph, drawing, control, note };
  struct Id {
    Kind kind;
    XML::Attribute<uint32_t> attribute;
    uint32_t value;
  };
  // That of the node itself
  static std::optional<Id> Find(const XML::Node& node);

  explicit FreshIds(const opc::Part& main) : m_main(main) {}

  // The id in the copy with this number, from 1. Where the source has it several times, as in both branches of
  // mc:AlternateContent, the copy has, too.
  uint32_t Get(Kind kind, uint32_t old, uint32_t copy);

private:
  void ReadAll();
  void Read(const XML::Node& root);

  const opc::Part& m_main;
  bool m_is_read = false;
  std::map<Kind, std::set<uint32_t>> m_used;
  std::map<std::tuple<Kind, uint32_t, uint32_t>, uint32_t> m_given;
};

}  // namespace qox::OOXML
