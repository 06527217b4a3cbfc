// Lines between two points, perhaps as the measure of something: with leader lines at both ends and a caption.
//
//   /L [x1 y1 x2 y2]  /LE [/OpenArrow /None] (endings)  /LL /LLE /LLO (leader lines: length, what they have beyond the
//   line, offset from the points)  /Cap true (the contents are shown)  /CP /Inline or /Top  /CO [along across]  /IT
#pragma once

#include "pdf/annot/AppearanceStream.h"
#include "pdf/annot/Markup.h"

namespace qox::PDF {

// Lines and chains of lines
class EndedLine : public Markup {
public:
  using Markup::Markup;
  LineEnding GetStartStyle() const { return GetEnding(0); }
  LineEnding GetEndStyle() const { return GetEnding(1); }
  void SetStartStyle(LineEnding ending) { SetEnding(0, ending); }
  void SetEndStyle(LineEnding ending) { SetEnding(1, ending); }

private:
  LineEnding GetEnding(size_t index) const;
  void SetEnding(size_t index, LineEnding ending);
};

class Line : public EndedLine {
public:
  enum IntentType : uint32_t { e_arrow, e_dimension, e_other_intent };
  enum CaptionPosition : uint32_t { e_inline, e_top };

  using EndedLine::EndedLine;
  static Line Create(SDF::Document& doc, const Rect& rect);  // along its diagonal

  Point GetStartPoint() const;
  void SetStartPoint(Point point);
  Point GetEndPoint() const;
  void SetEndPoint(Point point);
  double GetLeaderLineLength() const;
  void SetLeaderLineLength(double length);
  double GetLeaderLineExtensionLength() const;
  void SetLeaderLineExtensionLength(double length);
  double GetLeaderLineOffset() const;
  void SetLeaderLineOffset(double offset);
  IntentType GetIntentType() const;
  void SetIntentType(IntentType intent);
  bool GetShowCaption() const;
  void SetShowCaption(bool shown);
  CaptionPosition GetCaptionPosition() const;
  void SetCaptionPosition(CaptionPosition position);
  double GetTextHOffset() const { return GetTextOffset(0); }
  void SetTextHOffset(double offset) { SetTextOffset(0, offset); }
  double GetTextVOffset() const { return GetTextOffset(1); }
  void SetTextVOffset(double offset) { SetTextOffset(1, offset); }

private:
  double GetTextOffset(size_t index) const;
  void SetTextOffset(size_t index, double offset);
};

void RefreshLine(Annot annot, const RefreshOptions& options);
void ResizeLine(Annot annot, const Rect& rect);

}  // namespace qox::PDF
