/*
 * Draws small pictures that are kept as PDF content, each in coordinates of its own from 0 0 to
 * its width and height. DrawIcon writes the annotation's colour and opacity as the current state,
 * then the operators of the drawing as they are, and has the result fitted into the rectangle. A
 * drawing changes only what it wants otherwise: many begin with 0 G for black lines and leave the
 * fill alone, so that B paints an area in the annotation's colour with a black edge.
 */
#include "annots/notes/Icons.h"

#include "annots/shapes/ShapePaint.h"

namespace qox::PDF {

// clang-format off
const Icon kNoteIcons[] = {
    // A speech balloon with text
    {20, 20,
     "0 G 0.6 w 1 j 3 17.6 m 17 17.6 l 18.5 17.6 19.6 16.5 19.6 15 c 19.6 7 l 19.6 5.4 18.5 4.3 17 4.3 c 9 "
     "4.3 l 4.9 0.4 l 4.9 4.3 l 3 4.3 l 1.5 4.3 0.4 5.4 0.4 7 c 0.4 15 l 0.4 16.5 1.5 17.6 3 17.6 c h B 0 g "
     "3.7 13.7 12.6 0.8 re 3.7 10.5 12.6 0.8 re 3.7 7.4 8.2 0.8 re f"},
    // A key
    {20, 20,
     "0 G 0.6 w 1 j 8.3 10.2 m 15.6 2.9 l 17.7 2.9 l 17.7 4.9 l 16.4 4.9 l 16.4 6.3 l 15 6.3 l 15 7.7 l 13.6 "
     "7.7 l 9.8 11.7 l h B 10.6 14 m 10.6 16.54 8.54 18.6 6 18.6 c 3.46 18.6 1.4 16.54 1.4 14 c 1.4 11.46 "
     "3.46 9.4 6 9.4 c 8.54 9.4 10.6 11.46 10.6 14 c h 6.3 15.1 m 6.3 15.87 5.67 16.5 4.9 16.5 c 4.13 16.5 "
     "3.5 15.87 3.5 15.1 c 3.5 14.33 4.13 13.7 4.9 13.7 c 5.67 13.7 6.3 14.33 6.3 15.1 c h B*"},
    // A question mark in a circle
    {20, 20,
     "0 G 0.6 w 1 j 19.6 10 m 19.6 15.3 15.3 19.6 10 19.6 c 4.7 19.6 0.4 15.3 0.4 10 c 0.4 4.7 4.7 0.4 10 0.4 "
     "c 15.3 0.4 19.6 4.7 19.6 10 c h B 1 J 2.8 w 6.9 12.6 m 6.9 14.4 8.2 15.6 10 15.6 c 11.8 15.6 13.1 14.4 "
     "13.1 12.8 c 13.1 10.6 10 10.4 10 8 c S 10 4.8 m 10 4.81 l S 1 G 1.7 w 6.9 12.6 m 6.9 14.4 8.2 15.6 10 "
     "15.6 c 11.8 15.6 13.1 14.4 13.1 12.8 c 13.1 10.6 10 10.4 10 8 c S 10 4.8 m 10 4.81 l S"},
    // A triangle above the letters NP
    {20, 20,
     "0 G 0.6 w 1 j 0.6 8.8 m 6.5 19.4 l 12.4 8.8 l h B 0 0 1 RG 1 w 1.6 1 m 1.6 6.8 l 5.4 1 l 5.4 6.8 l S "
     "7.9 1 m 7.9 6.8 l 10 6.8 l 12.3 6.8 12.3 3.6 10 3.6 c 7.9 3.6 l S"},
    // The sign for a paragraph
    {20, 20,
     "0 G 0.6 w 1 j 4.6 0.4 m 4.6 9.4 l 2 9.4 0.4 11.6 0.4 14.5 c 0.4 17.6 2.2 19.7 5 19.7 c 10.6 19.7 l 10.6 "
     "18.2 l 9.3 18.2 l 9.3 0.4 l 7.8 0.4 l 7.8 18.2 l 6.1 18.2 l 6.1 0.4 l h B"},
    // A caret
    {20, 20,
     "0 G 0.6 w 10.01 0.33 m 0.54 0.33 l 5.27 8.35 l 10.01 16.36 l 14.74 8.35 l 19.47 0.33 l h B"},
    // A page with text and a folded corner
    {20, 20,
     "0 G 0.6 w 2.3 0.4 m 12.7 0.4 l 17.7 5.4 l 17.7 19.6 l 2.3 19.6 l h B 12.7 0.4 m 12.7 5.4 l 17.7 5.4 l h "
     "B 0 g 4.6 15.4 10.8 0.8 re 4.6 12 10.8 0.8 re 4.6 8.6 7 0.8 re f"},
    // A check mark
    {20, 20,
     "0 G 0.6 w 1 j 7.2 1.2 m 18.5 15.4 l 15.3 18.8 l 6.9 8.1 l 2.7 10.4 l 0.3 6.8 l h B"},
};

// Where black or white is needed in between, q and Q bring the annotation's colours back. The bars
// are filled after Q, over black shadows that lie 0.55 to the right and below: x 2.8 against 2.25,
// y 1.35 against 1.9. The wire is stroked twice along one path, black at 1.7 and then in the
// annotation's colour at 0.7, which leaves a black edge of 0.5 on each side. B* keeps the hole in
// the label open.
const Icon kAttachmentIcons[] = {
    // Four bars with shadows
    {20, 20,
     "0 G 0.4 w 1 j q 1 g 0.27 0.24 19.38 19.38 re B 0 g 2.8 1.35 3 13.18 re 6.9 1.35 3 8.89 re 11 1.35 3 "
     "16.25 re 15.1 1.35 3 11.81 re f Q 2.25 1.9 3 13.18 re 6.35 1.9 3 8.89 re 10.45 1.9 3 16.25 re 14.55 1.9 "
     "3 11.81 re B"},
    // A pin
    {14, 20,
     "0 G 0.6 w 1 j 6.63 6.4 m 7.04 0.36 l 7.4 6.4 l h B 3.4 19.6 m 10.6 19.6 l 11.4 19.6 11.4 18 10.6 17.9 c "
     "9.4 17.7 9.2 17 9.2 16 c 9.2 12.5 l 9.2 11 13.6 10.5 13.6 6.4 c 0.4 6.4 l 0.4 10.5 4.8 11 4.8 12.5 c "
     "4.8 16 l 4.8 17 4.6 17.7 3.4 17.9 c 2.6 18 2.6 19.6 3.4 19.6 c h B 0.2 w 6.2 16.8 m 6.2 12 l S 5.8 11 m "
     "4.6 10 3.2 9.3 3 7.6 c S"},
    // A bent wire
    {7, 17,
     "1 j 1 J q 0 G 1.7 w 4.4 12 m 4.4 4.8 l 4.4 3.6 2.7 3.6 2.7 4.8 c 2.7 13.4 l 2.7 16.3 6 16.3 6 13.4 c 6 "
     "3.6 l 6 0.3 1 0.3 1 3.6 c 1 12.5 l S Q 0.7 w 4.4 12 m 4.4 4.8 l 4.4 3.6 2.7 3.6 2.7 4.8 c 2.7 13.4 l "
     "2.7 16.3 6 16.3 6 13.4 c 6 3.6 l 6 0.3 1 0.3 1 3.6 c 1 12.5 l S"},
    // A label on a cord
    {20, 16,
     "0 G 0.6 w 1 j 5.5 1 m 18.2 1 l 19 1 19.6 1.6 19.6 2.4 c 19.6 11 l 19.6 11.8 19 12.4 18.2 12.4 c 5.5 "
     "12.4 l 0.6 6.7 l h 5.6 6.7 m 5.6 7.25 5.15 7.7 4.6 7.7 c 4.05 7.7 3.6 7.25 3.6 6.7 c 3.6 6.15 4.05 5.7 "
     "4.6 5.7 c 5.15 5.7 5.6 6.15 5.6 6.7 c h B* 4.6 6.7 m 3 12 7 15.8 12 15.2 c S 0 g 8 9.2 9 0.7 re 8 6.4 9 "
     "0.7 re 8 3.6 5.5 0.7 re f"},
    // Nothing
    {20, 20,
     ""},
};

// There is no entry for an unknown icon here, so an index must be 0 or 1. 1 J gives the waves
// round ends, and 0 J takes that back for the speaker itself. Of the microphone, only the handle
// takes the annotation's colour: the head is black and the cable yellow.
const Icon kSoundIcons[] = {
    // A speaker and three waves
    {20, 20,
     "0 G 0.6 w 1 J 12.08 9.68 m 13.4 8.5 13.4 6.5 12.08 5.37 c S 13.77 11.99 m 16.2 9.6 16.2 5.4 13.77 3.01 "
     "c S 15.74 14.56 m 19.6 10.8 19.6 4 15.74 0.35 c S 0 J 1 j 0.38 5.01 m 0.38 10.05 l 5.43 10.05 l 9.68 "
     "14.38 l 9.68 0.7 l 5.43 5.01 l h B 0.2 w 5.19 10.07 m 5.19 5.09 l S"},
    // A microphone with its cable
    {20, 20,
     "0 G 0.6 w 1 j 5.2 14.3 m 13.6 3 l 12.3 2 l 2.5 12.3 l h B q 0 g 5.26 14.78 m 5.26 16.09 4.2 17.15 2.89 "
     "17.15 c 1.58 17.15 0.52 16.09 0.52 14.78 c 0.52 13.47 1.58 12.41 2.89 12.41 c 4.2 12.41 5.26 13.47 5.26 "
     "14.78 c h B 1 1 0 RG 0.8 w 5.1 13.9 m 2.9 12.2 l S 13 2.4 m 15.5 0 18.6 1.5 19.4 6 c S Q"},
};
// clang-format on

void DrawIcon(Annot annot, const Icon& icon, const Rect& rect, const RefreshOptions& options) {
  AppearanceStream appearance(annot, options);
  GState& state = appearance.builder.Path().State();
  const ColorPt color = annot.GetColorCompNum() ? annot.GetColorAsRGB() : ColorPt(1, 1, 1);
  SetFillColor(state, color, 3);
  // For lines of drawings that set no colour themselves, such as the second stroke of the bent
  // wire.
  SetStrokeColor(state, color, 3);
  SetOpacity(annot, state);
  // The path is empty and only carries the state: its changes are written, but nothing is painted.
  // This has to come before the drawing, which relies on that state.
  appearance.builder.PathBegin();
  appearance.writer.WriteGStateChanges(appearance.builder.PathEnd());
  appearance.writer.WriteBuffer(icon.drawing);
  // Width and height are scaled apart: an icon of 20 by 20 in a rectangle of 40 by 10 becomes
  // twice as wide and half as high.
  appearance.Install(rect, {0, 0, icon.width, icon.height});
}

}  // namespace qox::PDF
