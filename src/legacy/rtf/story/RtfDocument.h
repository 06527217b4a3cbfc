// What all texts of an RTF document share while it is read.
#pragma once

#include "base/sys/RunInfo.h"
#include "legacy/parts/OfficeParts.h"
#include "legacy/rtf/format/RtfHeader.h"

namespace qox::Legacy {

// Footnotes or endnotes: a part of their own, made with the first one.
class RtfNotes {
public:
  explicit RtfNotes(PartKind kind) : m_kind(kind) {}

  const XML::Node& Add(opc::Part& document);  // an empty note
  opc::Part& GetPart() const { return *m_part; }
  XML::Tree& GetTree() { return m_tree; }
  int GetCount() const noexcept { return m_count; }
  void Finish();

private:
  PartKind m_kind;
  opc::Part* m_part = nullptr;
  XML::Tree m_tree;
  const XML::Node* m_root = nullptr;
  int m_count = 0;
};

struct RtfDocument {
  // Texts lie in shapes, which lie in texts. Deeper ones are passed over.
  static constexpr int kMostLevels = 100;

  RtfDocument(Bytes file, opc::Part& part, RunInfo& info) : reader(file), part(part), info(info) {}

  RtfReader reader;
  RtfHeader header;
  opc::Part& part;  // of the text
  RunInfo& info;
  RtfNotes footnotes{PartKind::footnotes}, endnotes{PartKind::endnotes};
  int changes = 0, level = 0, shapes = 0, section = 1;
  bool is_cut = false;  // the file ends before its last group does
};

}  // namespace qox::Legacy
