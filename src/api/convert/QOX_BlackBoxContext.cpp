#include "lumosa/QOX_BlackBoxContext.h"

#include "api/pdfdoc/Doc.h"
#include "convert/context/run/CommandContext.h"

using namespace qox;
using namespace qox::api;
using PDF::CommandContext;

QOX_Exception QOX_ConvertCreateBlackBoxContext(QOX_UString path, QOX_BlackBoxContext* result) {
  return Guard([&] {
    const UString& name = Text(path);
    const PDF::PDFDoc doc = name.Empty() ? PDF::PDFDoc() : PDF::PDFDoc::CreateFromMappedFile(name);
    *result = reinterpret_cast<QOX_BlackBoxContext>(MakeRef<CommandContext>(doc).release());
  });
}
QOX_Exception QOX_BlackBoxContextDestroy(QOX_BlackBoxContext* context) {
  return Guard([&] { Take<CommandContext>(Unwrap<QOX_BlackBoxContext>(context)); });
}
QOX_Exception QOX_BlackBoxContextDoOperation(QOX_BlackBoxContext context, QOX_UString instructions,
                                             QOX_UString* result) {
  return Guard([&] {
    const std::string answer = Unwrap<CommandContext>(context).DoOperation(Text(instructions).ConvertToUtf8());
    *result = NewHandle(UString(StringRef(answer)));
  });
}
QOX_Exception QOX_BlackBoxContextGetDoc(QOX_BlackBoxContext context, QOX_PDFDoc* result) {
  return Guard([&] { *result = NewHandle(Unwrap<CommandContext>(context).GetDoc().GetHandle()); });
}
