// An annotation: what all kinds have in common.
//
//   /Type /Annot  /Subtype (the kind)  /Rect (its place on the page)  /F (flags)  /M (date)  /NM (a unique name)
//   /Contents (text)  /C (colour)  /Border, /BS (border)  /CA, /ca (opacity)  /Rotate (degrees)
//   /AP << /N /R /D: a form each, or a dictionary of forms >>  /AS (which of these shows)
//
// The class is a pointer to the dictionary, which belongs to the document. Kinds derive from it to add functions; they
// have neither members nor virtual functions, so that each can be made from any other. What a kind does in its own way,
// as drawing its appearance, stands in the table of AnnotKinds.h.
//
// An entry that is missing reads as its default; reading changes nothing. All functions but IsValid and FindAppearance
// raise an error when there is no dictionary.
#pragma once

#include <source_location>
#include <vector>

#include "base/values/ColorPt.h"
#include "base/values/Point.h"
#include "pdf/doc/Date.h"
#include "pdf/doc/Page.h"
#include "sdf/objects/RectArray.h"

namespace qox::PDF {

// The names under which custom data have what the library itself keeps, in files, too.
inline constexpr char16_t kWrappedLines[] = u"qox-wrapped-text-lines";  // of a text box, as a viewer has set them
inline constexpr char16_t kUnrotatedRect[] = u"qox-unrotated-rect";  // before the appearance was turned; also from XFDF
inline constexpr char16_t kAnchor[] = u"no_zoom_rotate_anchor";

struct BorderStyle {
  enum Style : uint32_t { e_unbroken, e_dashed, e_beveled, e_inset, e_underline };

  Style style = e_unbroken;
  double hr = 0, vr = 0;  // of the corners
  double width = 1;
  std::vector<double> dash{};  // lengths of dashes and gaps; empty: none

  std::vector<double> GetDrawnDash() const;                            // a dashed border may come without lengths
  friend bool operator==(const BorderStyle& a, const BorderStyle& b);  // about equal
};

class Annot {
public:
  // In the order of kAnnotationTypes.
  enum Type : uint32_t {
    e_text,
    e_link,
    e_free_text,
    e_line,
    e_square,
    e_circle,
    e_polygon,
    e_polyline,
    e_highlight,
    e_underline,
    e_squiggly,
    e_strike_out,
    e_stamp,
    e_caret,
    e_ink,
    e_popup,
    e_file_attachment,
    e_sound,
    e_movie,
    e_widget,
    e_screen,
    e_printer_mark,
    e_trap_net,
    e_watermark,
    e_3d,
    e_redact,
    e_projection,
    e_rich_media,
    e_unknown
  };
  // The bits of /F.
  enum Flag : uint32_t {
    e_invisible,
    e_hidden,
    e_print,
    e_no_zoom,
    e_no_rotate,
    e_no_view,
    e_read_only,
    e_locked,
    e_toggle_no_view,
    e_locked_contents
  };
  enum State : uint32_t { e_normal, e_rollover, e_down };  // under the mouse

  explicit Annot(SDF::Obj* dictionary = nullptr) noexcept : m_dict(dictionary) {}
  // On no page yet. It prints, and has the time and a name.
  static Annot Create(SDF::Document& doc, Type type, const Rect& rect);

  SDF::Obj* GetSDFObj() const noexcept { return m_dict; }
  bool IsValid() const;
  Type GetType() const;
  bool Is(Type type) const { return IsValid() && GetType() == type; }
  bool IsMarkup() const;

  SDF::RectArray GetRect() const;              // with its corners in order; all -1 when there is none
  SDF::RectArray GetUnnormalizedRect() const;  // as it is stored
  void SetRect(const Rect& rect);
  void IncludeRect(const Rect& rect);  // grows its own as far as needed

  bool GetFlag(Flag flag) const;
  void SetFlag(Flag flag, bool on);

  UString GetContents() const;  // a pop-up has the text of its parent
  void SetContents(const UString& text);
  Date GetDate() const;  // of the last change
  void SetDate(Date date);
  SDF::Obj* GetUniqueID() const;
  void SetUniqueID(StringRef id);
  Page GetPage() const;
  void SetPage(Page page);
  int32_t GetStructParent() const;
  void SetStructParent(int32_t key);
  SDF::Obj* GetOptionalContent() const;
  void SetOptionalContent(SDF::Obj* layer);

  // The number of components tells the colour space: 1 is gray, 3 RGB, any other CMYK. Without a colour it is 0.
  int GetColorCompNum() const;
  ColorPt GetColor() const;
  ColorPt GetColorAsRGB() const;
  ColorPt GetColorAsCMYK() const;
  ColorPt GetColorAsGray() const;
  void SetColor(const ColorPt& color, int components = 3);
  BorderStyle GetBorderStyle() const;
  void SetBorderStyle(const BorderStyle& border, bool border_array_only = false);
  double GetStrokeOpacity() const;
  void SetStrokeOpacity(double opacity);
  double GetFillOpacity() const;
  void SetFillOpacity(double opacity);
  double GetRotationInternal() const;  // in degrees
  int32_t GetRotation() const;         // 0 unless it turns by quarters
  void SetRotation(double degrees);

  // The appearance: a form. A state may have many, by name; without a name, it is the one that the state of the field,
  // or else /AS, chooses.
  SDF::Obj* GetAppearance(State state = e_normal, const char* name = nullptr) const;
  void SetAppearance(SDF::Obj& form, State state = e_normal, const char* name = nullptr);
  void RemoveAppearance(State state = e_normal, const char* name = nullptr);
  const char* GetActiveAppearanceState() const;  // /AS, or null
  void SetActiveAppearanceState(StringRef name);
  SDF::Obj* FindAppearance() const;   // what a viewer draws, by /AS alone; null when there is no such form
  bool IsShown(bool in_print) const;  // by its kind and flags

  // Texts that programs keep with the annotation, by name.
  UString GetCustomData(const UString& key) const;
  void SetCustomData(const UString& key, const UString& value);
  void DeleteCustomData(const UString& key);
  // The point that stays where it is when the page is zoomed and turned but the annotation isn't: as shares of the
  // rectangle, from its lower left corner.
  Point GetAnchorPosition() const;
  void SetAnchorPosition(Point anchor);

protected:
  // The dictionary; an error that names the caller when there is none.
  SDF::Obj& Dict(std::source_location caller = std::source_location::current()) const;

  SDF::Obj* m_dict;
};

}  // namespace qox::PDF
