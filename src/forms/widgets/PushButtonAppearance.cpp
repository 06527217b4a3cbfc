// What push buttons show: their caption.
#include "annots/text/AppearanceText.h"
#include "forms/fields/FieldTextLayout.h"
#include "forms/fields/TextState.h"
#include "forms/widgets/WidgetAppearance.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

constexpr char kFont[] = "Helvetica-Bold";
constexpr double kInset = 0.5;

// In the middle of the box, as large as fits.
void DrawCaption(const Widget& widget, const UString& caption, AppearanceStream& appearance) {
  const UprightBox box(widget);
  const double width = box.width - 2 * kInset, height = box.height - 2 * kInset;
  // Written as negations so that a size that is not a number is turned away, too.
  if (!(width > 0) || !(height > 0)) return;
  const Font font = FindTextFont(appearance.GetDoc(), kFont, caption);
  const std::vector<UString> lines = GetCaptionLines(caption);
  // Everything is measured at font size 1, so that widths and heights only need to be multiplied
  // by the final size.
  const auto measure = [&font](const UString& line) { return MeasureText(line, font, 1).width; };
  double text_width = 0;
  for (const UString& line : lines) text_width = std::max(text_width, measure(line));
  const InkRange ink = GetInkRange(caption, font, 1);
  // With three lines this starts at twice kLineHeight and falls to 0 for the last one.
  double baseline = static_cast<double>(lines.size() - 1) * kLineHeight;  // of the first line, seen from the last one
  const double text_height = ink.top - ink.bottom + baseline;
  // Starts near the full height and shrinks by 5% until the text takes at most 90% of both
  // directions. For a height of 20 and a text height of 1, 18.81 is too large and 17.87 fits, if
  // the width does.
  double size = 0.99 * 0.95 * height;
  while (text_width * size > 0.9 * width || text_height * size > 0.9 * height) size *= 0.95;

  const Rect rect = widget.GetRect();
  const TextState colors(widget.GetField(), appearance);
  appearance.BeginGroup(Matrix2D(1, 0, 0, 1, rect.x1, rect.y1) * box.GetMatrix());
  appearance.builder.Path().State().SetFont(font, size);
  colors.Begin();
  // Centers the ink rather than the baselines. In a box 20 high, one line of size 10 with ink from
  // -0.2 to 0.8 gets its baseline at 7, so the ink reaches from 5 to 15.
  const double bottom = (box.height - text_height * size) / 2 - ink.bottom * size;
  for (const UString& line : lines) {
    WriteTextLine(line, font, {(box.width - measure(line) * size) / 2, bottom + baseline * size}, appearance);
    baseline -= kLineHeight;
  }
  appearance.writer.WriteElement(appearance.builder.CreateTextEnd());
  appearance.writer.WriteElement(appearance.builder.CreateGroupEnd());
}

}  // namespace

void RefreshPushButton(Widget widget, const RefreshOptions& options) {
  const UString caption = widget.GetCaption();
  const bool has_frame = HasColor(widget.GetBorderColorCompNum()) || HasColor(widget.GetBackgroundColorCompNum());
  // With neither colors nor caption there is nothing to draw, and an existing appearance stays.
  if (!has_frame && caption.Empty()) return;
  // Only a frame and a caption are drawn here, which would replace the icon, so a finished
  // appearance is kept unless a target is given.
  if (widget.GetIcon() && widget.GetAppearance() && !options.target) return;
  AppearanceStream appearance(widget, options);
  const Rect rect = widget.GetRect();
  Rect inner = rect;
  inner.Inflate(-kInset, -kInset);
  PaintFrame(widget, CreateBorderRect(inner, widget.GetBorderStyle(), appearance.builder, options), true, true,
             appearance);
  if (!options.background_only && !caption.Empty()) DrawCaption(widget, caption, appearance);
  appearance.Install(rect, rect);
}

}  // namespace qox::PDF
