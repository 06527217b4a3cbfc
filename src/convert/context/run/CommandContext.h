// A document that a server works on by instructions in JSON: {"op": "image", "args": {"p": 0, "dest": PATH}}.
//
// Most answers are null: what operations make lies in files. Any number of threads may ask at once.
#pragma once

#include <memory>
#include <mutex>

#include "convert/context/base/Operation.h"

namespace qox::PDF {

class SourceFile;

class CommandContext final : public RefCountedObject {
public:
  explicit CommandContext(const PDFDoc& doc);
  CommandContext(const UString& from, const UString& to, const JSONValue& settings);  // see SourceFile.h
  ~CommandContext() override;
  const char* GetTypeName() const noexcept override { return "BlackBoxContext"; }

  std::string DoOperation(StringRef instructions);
  JSONValue DoOperation(const JSONValue& instructions);
  PDFDoc GetDoc() const;

private:
  void Unlock(const JSONValue& args);
  JSONValue Convert(const JSONValue& args);
  JSONValue SetUpTiles(const JSONValue& args);
  OperationInput GetInput(const JSONValue& args) const;

  mutable std::mutex m_lock;  // of what follows
  PDFDoc m_doc;
  bool m_is_unlocked = false;
  UString m_password;
  ZoomSteps m_zooms;

  std::mutex m_conversion_lock;
  std::unique_ptr<SourceFile> m_source;
};

}  // namespace qox::PDF
