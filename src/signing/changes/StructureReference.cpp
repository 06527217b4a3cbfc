/*
 * Tells whether two states of a document write the catalog's reference to the structure alike, and
 * whether the current catalog has no other fault. CatalogReader parses a catalog from its place in
 * the file and notes where that reference ends, ReadReference cuts out the text up to there, and
 * HasOnlyOldStructureFault compares both texts.
 */
#include "signing/changes/StructureReference.h"

#include "sdf/doc/Document.h"
#include "sdf/read/PDFAComplianceImpl.h"
#include "sdf/read/Parser.h"

namespace qox::PDF {

using SDF::Document;
using SDF::Indirect;

namespace {

constexpr char kStructure[] = "StructTreeRoot";

class CatalogReader : public SDF::Parser {
public:
  using Parser::Parser;

  // Where the reference to the structure ends, 0 without one. All others are checked.
  uint64_t Read(const Indirect& catalog) {
    m_stream.Seek(static_cast<ptrdiff_t>(catalog.GetLocation()), Filters::Filter::e_begin);
    ParseToKeyword(true);  // "1 0 obj"
    m_operand_stack.Clear();
    GetObj();
    return m_end;
  }

private:
  // On top of the stack lie the key, the number and the generation, hence the 3. This one
  // reference doesn't go through PushReference, so its generation isn't held against the catalog.
  bool ContainerOperator(StringRef token) override {
    const size_t size = m_operand_stack.Size();
    uint32_t number, generation;
    if (size < 3 || !m_operand_stack.IsNameAt(size - 3) || m_operand_stack.GetNameAt(size - 3).Text() != kStructure ||
        !TakeReference(token, &number, &generation))
      return PushReference(token);
    m_end = static_cast<uint64_t>(m_stream.Tell());
    m_operand_stack.PushObj(mp_doc->GetReferenced(number));
    return true;
  }

  uint64_t m_end = 0;
};

// "StructTreeRoot 21 65535 R", or nothing.
std::string ReadReference(Document& doc) {
  const Indirect& catalog = *doc.GetObj(doc.GetRoot()->GetObjNum());
  if (catalog.GetState() != Indirect::e_in_use) return {};
  const auto file = doc.source->CreateInputIterator();
  const uint64_t end = CatalogReader(&doc, *file).Read(catalog);
  // An end of 40 reads 40 bytes from place 0, and an end of 0 none, so the seek can't go below the
  // start.
  std::string text(std::min<uint64_t>(end, 64), 0);
  file->Seek(static_cast<ptrdiff_t>(end - text.size()), Filters::Filter::e_begin);
  text.resize(Filters::FilterReader(*file).Read(reinterpret_cast<unsigned char*>(text.data()), text.size()));
  const size_t start = text.rfind(kStructure);
  return start == text.npos ? std::string() : text.substr(start);
}

}  // namespace

bool HasOnlyOldStructureFault(Document& current, Document& earlier) {
  auto& log = current.Part<PDFA::PDFAComplianceImpl>();
  log.ClearErrorFlags();
  // The flags are cleared before this parse and asked for after it, so that only faults of this
  // catalog count.
  const std::string reference = ReadReference(current);
  return !reference.empty() && !log.HasFlaggedErrors() && reference == ReadReference(earlier);
}

}  // namespace qox::PDF
