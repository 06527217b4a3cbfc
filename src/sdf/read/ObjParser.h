// Loads the objects of a document from its file.
//
//   12 0 obj  value  endobj          a value at the position that the table tells
//   12 0 obj  << >> stream ...       a stream: its data stays in the file
//
// Compressed objects lie in an object stream, see ObjStm.h: one that is asked for brings all its neighbours.
#pragma once

#include <map>
#include <optional>
#include <unordered_map>

#include "sdf/doc/Document.h"
#include "sdf/read/Parser.h"

namespace qox::SDF {

class ObjParser final : public Parser, public iObjLoader {
public:
  ObjParser(Document& doc, Filters::Filter& source);

  using Parser::GetObj;
  void GetObj(Indirect& object) override;
  // With undecrypted strings, and numbers that keep their text.
  ObjHolder ReadStored(const Indirect& object) override;
  void LoadCompressedObjects(Indirect& stream);

private:
  struct Header {
    uint32_t number;
    uint16_t generation;
    uint64_t offset;
  };
  bool ContainerOperator(StringRef token) override;
  void PushNumber(double value) override;

  std::optional<Header> ReadHeader(uint64_t offset);
  std::optional<Header> FindHeader(const Indirect& object);  // none: the file doesn't have it
  std::optional<Header> FindLost(uint32_t number);
  std::optional<Header> ReadDamagedHeader(const Indirect& object);
  ObjHolder ReadValue(const Header& header);
  void CheckLayout(uint64_t offset);
  void CheckEnd(bool on_own_line);
  Indirect& StreamOf(const Indirect& compressed);
  bool LoadFromStream(const Indirect& compressed);
  bool LoadFromAnyStream(Indirect& object);
  void Decrypt(Obj& value, const Indirect& object, const Header& header);

  bool m_keep_text = false;
  // Where objects are that the table has at a wrong place: their offsets, and the numbers of their object streams.
  std::optional<std::map<uint32_t, uint64_t>> m_lost;
  std::optional<std::map<uint32_t, uint32_t>> m_packed;
  std::vector<uint32_t> m_object_streams;
};

// Finds the text that numbers of the document have in its file, object by object.
class NumberTextLookup final : public iNumberText {
public:
  explicit NumberTextLookup(Document& doc) : m_doc(doc) {}
  bool Find(const Obj& number, std::string* text) override;

private:
  void ReadTexts(const Indirect& object);

  Document& m_doc;
  const Indirect* m_last = nullptr;
  ObjHolder m_stored;                                                   // its value as it stands in the file
  std::unordered_map<const Obj*, const OriginalStringNumber*> m_texts;  // of the numbers at the same places
};

}  // namespace qox::SDF
