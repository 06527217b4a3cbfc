/* Tells the title of a document, or gives it one.
 *
 *   title DOCUMENT [RESULT TITLE]
 *
 * Programs in C++17 can begin as this one does: errors become exceptions, texts std::string in UTF-8, and handles free
 * themselves.
 */
#include <iostream>
#include <memory>
#include <stdexcept>
#include <string>

#include "lumosa/lumosa.h"

namespace {

void Check(QOX_Exception error) {
  if (error) throw std::runtime_error(QOX_GetMessage(error));
}

template <auto destroy>
struct Free {
  template <class Body>
  void operator()(Body* handle) const {
    destroy(handle);
  }
};
template <class Handle, auto destroy>
using Owner = std::unique_ptr<std::remove_pointer_t<Handle>, Free<destroy>>;

using Document = Owner<QOX_PDFDoc, QOX_PDFDocDestroy>;
using Text = Owner<QOX_UString, QOX_UStringDestroy>;

Text ToText(const std::string& utf8) {
  QOX_UString text;
  Check(QOX_UStringCreateFromCharString(utf8.data(), static_cast<int32_t>(utf8.size()), QOX_UStringUtf8, &text));
  return Text(text);
}

std::string ToString(const Text& text) {
  uint32_t size;
  Check(QOX_UStringConvertToUtf8(text.get(), nullptr, 0, false, &size));
  std::string utf8(size, 0);
  Check(QOX_UStringConvertToUtf8(text.get(), utf8.data(), size, false, &size));
  return utf8;
}

/* From here on, it is this program's own. */

Document Open(const char* path) {
  QOX_PDFDoc doc;
  Check(QOX_PDFDocCreateFromFilePath(path, &doc));
  return Document(doc);
}

std::string GetTitle(const Document& doc) {
  QOX_Obj info;
  QOX_UString title;
  Check(QOX_PDFDocGetDocInfo(doc.get(), &info));
  Check(QOX_PDFDocInfoGetTitle(info, &title));
  return ToString(Text(title));
}

void SetTitle(const Document& doc, const std::string& title) {
  QOX_Obj info;
  Check(QOX_PDFDocGetDocInfo(doc.get(), &info));
  Check(QOX_PDFDocInfoSetTitle(info, ToText(title).get()));
}

}  // namespace

int main(int argc, char** argv) try {
  if (argc != 2 && argc != 4) throw std::invalid_argument("usage: title DOCUMENT [RESULT TITLE]");
  Check(QOX_LumosaInitialize(nullptr));
  const Document doc = Open(argv[1]);
  if (argc == 4) {
    SetTitle(doc, argv[3]);
    Check(QOX_PDFDocSave(doc.get(), ToText(argv[2]).get(), QOX_SDFDocSaveIncremental)); /* signatures stay valid */
  }
  std::cout << GetTitle(doc) << '\n';
} catch (const std::exception& error) {
  std::cerr << error.what() << '\n';
  return 1;
}
