/*
 * Collects the document's JavaScript actions in tree order and turns the text of each into a
 * UString, whether it is a string or a stream.
 */
#include "sdf/trees/Scripts.h"

#include "base/core/Exception.h"
#include "io/streams/ReadAllBytes.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/trees/NameTree.h"

namespace qox::SDF {

UString GetObjText(const Obj* object) {
  if (!object || !object->IsStream()) return object && object->IsString() ? object->GetAsPDFText() : UString();
  // 33,554,432 bytes, the bound given to ReadAll for the decoded data.
  constexpr size_t kMostBytes = 32 << 20;
  const std::vector<unsigned char> bytes = Filters::ReadAll(*object->GetDecodedStream(), kMostBytes);
  return UString(StringRef(bytes.data(), bytes.size()), UString::e_src_pdftext);
}

std::vector<UString> GetDocumentJavaScripts(Document& doc) {
  std::vector<UString> scripts;
  // The try is around the whole walk, since the step to the next node can fail as well as the
  // reading of a script. The texts found before that are still returned.
  try {
    const NameTree tree = NameTree::Find(doc, N::JavaScript);
    if (!tree.IsValid()) return scripts;
    for (NTreeNode node = tree.GetIteratorBegin(); !node.AtEnd(); node.Next()) {
      if (!HasName(node.Value(), N::S, N::JavaScript)) continue;
      if (const Obj* script = FindLive(node.Value(), N::JS)) scripts.push_back(GetObjText(script));
    }
  } catch (const Common::Exception&) {
  }
  return scripts;
}

}  // namespace qox::SDF
