package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.pdf.annots.Caret;
import com.kavello.pdf.annots.Circle;
import com.kavello.pdf.annots.FileAttachment;
import com.kavello.pdf.annots.FreeText;
import com.kavello.pdf.annots.Highlight;
import com.kavello.pdf.annots.Ink;
import com.kavello.pdf.annots.Line;
import com.kavello.pdf.annots.Link;
import com.kavello.pdf.annots.Movie;
import com.kavello.pdf.annots.PolyLine;
import com.kavello.pdf.annots.Polygon;
import com.kavello.pdf.annots.Popup;
import com.kavello.pdf.annots.Redaction;
import com.kavello.pdf.annots.RubberStamp;
import com.kavello.pdf.annots.Screen;
import com.kavello.pdf.annots.Sound;
import com.kavello.pdf.annots.Square;
import com.kavello.pdf.annots.Squiggly;
import com.kavello.pdf.annots.StrikeOut;
import com.kavello.pdf.annots.Text;
import com.kavello.pdf.annots.Underline;
import com.kavello.pdf.annots.Watermark;
import com.kavello.pdf.annots.Widget;

/** Which class an annotation of each kind has. */
final class AnnotKinds {
  private AnnotKinds() {}

  static Annot of(Lifetime document, long handle, int type) {
    switch (type) {
      case Annot.TYPE_TEXT:
        return Text.of(document, handle);
      case Annot.TYPE_LINK:
        return Link.of(document, handle);
      case Annot.TYPE_FREE_TEXT:
        return FreeText.of(document, handle);
      case Annot.TYPE_LINE:
        return Line.of(document, handle);
      case Annot.TYPE_SQUARE:
        return Square.of(document, handle);
      case Annot.TYPE_CIRCLE:
        return Circle.of(document, handle);
      case Annot.TYPE_POLYGON:
        return Polygon.of(document, handle);
      case Annot.TYPE_POLY_LINE:
        return PolyLine.of(document, handle);
      case Annot.TYPE_HIGHLIGHT:
        return Highlight.of(document, handle);
      case Annot.TYPE_UNDERLINE:
        return Underline.of(document, handle);
      case Annot.TYPE_SQUIGGLY:
        return Squiggly.of(document, handle);
      case Annot.TYPE_STRIKE_OUT:
        return StrikeOut.of(document, handle);
      case Annot.TYPE_STAMP:
        return RubberStamp.of(document, handle);
      case Annot.TYPE_CARET:
        return Caret.of(document, handle);
      case Annot.TYPE_INK:
        return Ink.of(document, handle);
      case Annot.TYPE_POPUP:
        return Popup.of(document, handle);
      case Annot.TYPE_FILE_ATTACHMENT:
        return FileAttachment.of(document, handle);
      case Annot.TYPE_SOUND:
        return Sound.of(document, handle);
      case Annot.TYPE_MOVIE:
        return Movie.of(document, handle);
      case Annot.TYPE_WIDGET:
        return Widget.of(document, handle);
      case Annot.TYPE_SCREEN:
        return Screen.of(document, handle);
      case Annot.TYPE_WATERMARK:
        return Watermark.of(document, handle);
      case Annot.TYPE_REDACT:
        return Redaction.of(document, handle);
      default:
        return new Annot(document, handle);
    }
  }
}
