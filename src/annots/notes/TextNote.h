// Notes: an icon on the page, and a text that viewers show in a window.
//
//   /Name (the icon)  /Open (whether the window is)  /StateModel /State (what a reviewer has decided: (Review)
//   (Accepted))
#pragma once

#include "pdf/annot/AppearanceStream.h"
#include "pdf/annot/Markup.h"

namespace qox::PDF {

class TextNote : public Markup {
public:
  // In the order of kTextNoteIcons.
  enum IconType : uint32_t {
    e_comment,
    e_key,
    e_help,
    e_new_paragraph,
    e_paragraph,
    e_insert,
    e_note,
    e_check,
    e_unknown
  };

  using Markup::Markup;
  // It keeps its size and stays upright however the page is shown.
  static TextNote Create(SDF::Document& doc, const Rect& rect);
  static TextNote Create(SDF::Document& doc, Point corner);  // the lower left one

  bool IsOpen() const;
  void SetOpen(bool open);
  IconType GetIcon() const;
  const char* GetIconName() const;
  void SetIcon(IconType icon);
  void SetIcon(StringRef name);
  UString GetState() const;
  void SetState(const UString& state);  // an empty one is the first of its model
  UString GetStateModel() const;
  void SetStateModel(const UString& model);
};

void RefreshTextNote(Annot annot, const RefreshOptions& options);

}  // namespace qox::PDF
