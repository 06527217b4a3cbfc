// Objects of a document from PDF syntax, for tests.
#pragma once

#include <string>

#include "io/streams/ExtBufInputFilter.h"
#include "sdf/doc/Document.h"
#include "sdf/read/Parser.h"

namespace qox {

struct TextObjects {
  RefPtr<SDF::Document> doc = MakeRef<SDF::Document>();

  SDF::Obj* Make(const std::string& text) {
    Filters::ExtBufInputFilter source(reinterpret_cast<const unsigned char*>(text.data()), text.size());
    SDF::Parser parser(doc.get(), source);
    parser.GetObj();
    return doc->AddObj(parser.m_operand_stack.Pop());
  }
  // The entries of the dictionary without brackets.
  SDF::Obj* MakeStream(const std::string& entries, const std::string& data) {
    SDF::Obj* stream = doc->CreateIndirectStream(data.data(), data.size(), nullptr);
    for (const SDF::DictEntry entry : Make("<<" + entries + ">>")->Entries()) stream->PutCopy(*entry.key, *entry.value);
    return stream;
  }
};

}  // namespace qox
