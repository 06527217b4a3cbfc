/*
 * Takes instructions in JSON, sends each to the code for its "op" and gives back the answer.
 * DoOperation unlocks the document once, then either changes the context itself, for "convert" and
 * "tilesetup", or runs a function from the table. m_lock is held just while the document, password
 * and zooms are read or set; the functions in the table run without it, so a long one does not
 * hold up the others.
 */
#include "convert/context/run/CommandContext.h"

#include <algorithm>
#include <string_view>

#include "base/core/Exception.h"
#include "base/core/StringStream.h"
#include "convert/context/base/GlobalWishes.h"
#include "convert/context/data/DocumentFiles.h"
#include "convert/context/data/PageList.h"
#include "convert/context/data/PageTextFile.h"
#include "convert/context/data/ViewerPackages.h"
#include "convert/context/pictures/PagePictureFiles.h"
#include "convert/context/run/LoadTests.h"
#include "convert/context/run/SourceFile.h"

namespace qox::PDF {

namespace {

constexpr Operation kOperations[] = {
    {"image", MakePageImage},
    {"tiles", MakeTiles},
    {"pages", WritePageList},
    {"text", WritePageText},
    {"linearize", WriteLinearized},
    {"docmod", WriteModified},
    {"print", WritePrinting},
    {"wvp", WritePackage},
    {"annots", WriteAnnotFile},
    {"cAnnots", WriteAnnotChunks},
    {"ApString2Wvp", WriteAppearancePackage},
    {"debug", RunLoadTest},
};

}  // namespace

CommandContext::CommandContext(const PDFDoc& doc) : m_doc(doc) {}

CommandContext::CommandContext(const UString& from, const UString& to, const JSONValue& settings)
    : m_source(std::make_unique<SourceFile>(from, to, settings)) {
  m_doc = m_source->GetDoc();
}

// Stands here because the header only declares SourceFile, and unique_ptr needs the whole type to
// delete it.
CommandContext::~CommandContext() = default;

PDFDoc CommandContext::GetDoc() const {
  const std::scoped_lock lock(m_lock);
  return m_doc;
}

std::string CommandContext::DoOperation(StringRef instructions) {
  QOX_REQUIRE_AS("instructions.GetLength() > 0", !instructions.empty(), "Empty input aruments");  // callers know it so
  StdStringStream answer;
  return DoOperation(JSONValue::ParseJSON(instructions)).ToJSON(answer).ToStdString();
}

JSONValue CommandContext::DoOperation(const JSONValue& instructions) {
  QOX_REQUIRE_AS("input.is_dictionary()", instructions.GetType() == JSONValue::eDict,
                 "Input to DoOperation must be a dictionary");
  const std::string name = instructions.Get("op").GetString();
  const JSONValue args = instructions.Get("args");
  // Comes before Unlock, so it works without a password.
  if (name == "config") {
    StoreGlobalWishes(args.Get("globalOptions"));
    return JSONValue::Null();
  }
  Unlock(args);
  if (name == "convert") return Convert(args);
  if (name == "tilesetup") return SetUpTiles(args);
  const auto* const operation = std::ranges::find(kOperations, std::string_view(name), &Operation::name);
  // The name goes in as an argument of "%s", so percent signs in it are not read as a format.
  QOX_REQUIRE_AS("op_is_ok", operation != std::end(kOperations), "%s", name.c_str());
  return operation->run(GetInput(args));
}

OperationInput CommandContext::GetInput(const JSONValue& args) const {
  const std::scoped_lock lock(m_lock);
  return {m_doc, args, m_password, m_zooms};
}

// The first operation says the password.
void CommandContext::Unlock(const JSONValue& args) {
  const std::scoped_lock lock(m_lock);
  if (m_is_unlocked) return;
  const bool has_password = args.Contains("password");
  const UString password(args.Get("password").GetStringRef());
  // A refusal throws before the flag is set, so the next operation can try another password.
  QOX_REQUIRE_AS("m_doc->InitSecurityHandler()",
                 has_password ? m_doc.InitStdSecurityHandler(password) : m_doc.InitSecurityHandler(),
                 "password not ok");
  m_password = password;
  m_is_unlocked = true;
}

JSONValue CommandContext::Convert(const JSONValue& args) {
  // Held for the whole conversion, while m_lock is taken only to exchange the document; until
  // then, other operations get the old one. A second "convert" waits here and, once the first has
  // succeeded, finds no m_source and does nothing.
  const std::scoped_lock conversion(m_conversion_lock);
  if (!m_source) return JSONValue::Null();
  m_source->Convert(args);
  const PDFDoc doc = m_source->GetDoc();
  m_source.reset();
  const std::scoped_lock lock(m_lock);
  m_doc = doc;
  return JSONValue::Null();
}

JSONValue CommandContext::SetUpTiles(const JSONValue& args) {
  const JSONValue steps = args.Get("zooms");
  ZoomSteps zooms{args.Get("m").GetInt(), {}};
  QOX_REQUIRE_AS("mult > 0 && zooms.is_array()", zooms.parts > 0 && steps.ArraySize() != 0,
                 "Missing valid \"m\" or \"zooms\" element");
  // Steps count in parts of a zoom: with "m" 2, the steps 1, 2, 4 are the zooms 0.5, 1 and 2. They
  // are gathered aside, so a failed check leaves the former ones in place.
  for (uint32_t i = 0; i < steps.ArraySize(); ++i) zooms.steps.push_back(steps.GetAt(i).GetInt());
  const std::scoped_lock lock(m_lock);
  m_zooms = std::move(zooms);
  return JSONValue::Null();
}

}  // namespace qox::PDF
