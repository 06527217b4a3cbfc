// Content as the lexer has read it: its operators with their operands. Who reads the same content again, such as a
// viewer for its next tile, needs neither a decoder nor the lexer.
//
//   10 72.5 m   ->   'i' 10, 'd' 72.5, 'o' 1 "m"
//
// Each value is a letter for its kind and its bytes; an operator stands behind its operands.
#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "base/memory/LRUObjectCache.h"
#include "sdf/doc/DocPart.h"
#include "sdf/read/OperandStack.h"

namespace qox::PDF {

class ContentRecord final : public iSizedObject {
public:
  void Add(SDF::OperandStack& operands, StringRef keyword);
  // Puts the operands of the next operator onto the stack and goes on behind it. False at the end.
  bool Read(size_t& position, SDF::OperandStack& operands, std::string& keyword) const;
  uint32_t GetSizeInBytes() const override { return static_cast<uint32_t>(m_bytes.capacity() + sizeof *this); }

private:
  void AddNumber(double value);
  void AddText(char kind, StringRef text);
  void AddCount(char kind, size_t count);
  void AddObj(const SDF::Obj& value);
  template <class T>
  void Append(const T& value);

  std::vector<char> m_bytes;
};

// The records of a document, for all who draw it. Any change of the document ends them: finding out what a change
// concerns mostly takes longer than reading the content again.
class ContentRecords final : public SDF::DocPart {
public:
  explicit ContentRecords(SDF::Document& doc);

  // The content is an indirect object.
  std::shared_ptr<const ContentRecord> Find(const SDF::Obj& content);

  // Takes the operators of content while they are read. Only a whole record is kept.
  struct Recording {
    ContentRecords& records;
    const SDF::Obj& content;
    uint64_t changes;  // of the document, when it began
    std::shared_ptr<ContentRecord> record = std::make_shared<ContentRecord>();

    bool Add(SDF::OperandStack& operands, StringRef keyword);  // false when there is no room for so much
    void Keep();
  };
  std::unique_ptr<Recording> Begin(const SDF::Obj& content);  // null when nothing may be kept

  void SetCapacity(uint64_t bytes);  // at first, it is the library's
  void Forget();                     // for who knows that nobody reads the same again

  void Reopened() override { Forget(); }
  void Restored() override { Forget(); }

private:
  SDF::Document& m_doc;
  std::atomic<uint64_t> m_most_bytes;
  std::mutex m_lock;
  uint64_t m_changes = 0;  // of the document, when the records were made
  LRUObjectCache m_records;
};

}  // namespace qox::PDF
