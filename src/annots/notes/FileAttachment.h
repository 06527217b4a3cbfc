// Files that hang on a page: /FS (file specification)  /Name (the icon)
#pragma once

#include "pdf/annot/AppearanceStream.h"
#include "pdf/annot/Markup.h"

namespace qox::PDF {

class FileAttachment : public Markup {
public:
  enum IconType : uint32_t { e_graph, e_push_pin, e_paperclip, e_tag, e_unknown };

  using Markup::Markup;
  // Its text is the path of the file.
  static FileAttachment Create(SDF::Document& doc, const Rect& rect, SDF::Obj& file, StringRef icon);
  static FileAttachment Create(SDF::Document& doc, const Rect& rect, const UString& path, StringRef icon);

  SDF::Obj* GetFileSpec() const;
  void SetFileSpec(SDF::Obj* file);  // null changes nothing
  bool Export(const UString& path) const;
  IconType GetIcon() const;
  const char* GetIconName() const;
  void SetIcon(IconType icon) { SetIconName(NameOf(icon)); }
  void SetIconName(StringRef name);

  static const char* NameOf(IconType icon);
};

void RefreshFileAttachment(Annot annot, const RefreshOptions& options);

}  // namespace qox::PDF
