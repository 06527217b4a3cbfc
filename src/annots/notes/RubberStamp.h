// Stamps: /Name (one of the usual ones, or any other)  /CA (opacity)
//
// The usual ones are drawn from their names. Others have the appearance that they were made with.
#pragma once

#include "pdf/annot/AppearanceStream.h"
#include "pdf/annot/Markup.h"

namespace qox::PDF {

class RubberStamp : public Markup {
public:
  // In the order of kRubberStampIcons.
  enum IconType : uint32_t {
    e_approved,
    e_experimental,
    e_not_approved,
    e_as_is,
    e_expired,
    e_not_for_public_release,
    e_confidential,
    e_final,
    e_sold,
    e_departmental,
    e_for_comment,
    e_top_secret,
    e_for_public_release,
    e_draft,
    e_unknown
  };

  using Markup::Markup;
  static RubberStamp Create(SDF::Document& doc, const Rect& rect);  // a draft
  // With a text and colours of its own: see CustomStamp.cpp. It begins at the lower left corner of the rectangle, which
  // becomes that of the stamp.
  static RubberStamp CreateCustom(SDF::Document& doc, Rect& rect, const SDF::Obj* options);

  IconType GetIcon() const;
  const char* GetIconName() const;
  void SetIcon(IconType icon);
  void SetIcon(StringRef name);
  void SetOpacity(double opacity);  // of its appearance, which must be there
};

void RefreshRubberStamp(Annot annot, const RefreshOptions& options);

// A line of text in the middle of a place.
void DrawStampText(const UString& text, const Font& font, double size, Point middle, AppearanceStream& appearance);

}  // namespace qox::PDF
