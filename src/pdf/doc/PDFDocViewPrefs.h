// How a document asks to be shown when it is opened: entries of its catalog, and of the /ViewerPreferences in there.
#pragma once

#include "pdf/doc/Page.h"

namespace qox::PDF {

class Destination;

class PDFDocViewPrefs {
public:
  enum PageMode : uint32_t {
    e_use_none,
    e_use_thumbs,
    e_use_bookmarks,
    e_full_screen,
    e_use_OC,
    e_use_attachments,
  };
  enum PageLayout : uint32_t {
    e_default,  // the viewer's own
    e_single_page,
    e_one_column,
    e_two_column_left,
    e_two_column_right,
    e_two_page_left,
    e_two_page_right,
  };
  enum ViewerPref : uint32_t {
    e_hide_toolbar,
    e_hide_menubar,
    e_hide_window_UI,
    e_fit_window,
    e_center_window,
    e_display_doc_title,
  };

  explicit PDFDocViewPrefs(SDF::Obj* catalog) noexcept : m_catalog(catalog) {}

  void SetInitialPage(const Destination& destination);  // nothing happens for an invalid one
  PageMode GetPageMode() const;
  void SetPageMode(PageMode mode);
  PageLayout GetLayoutMode() const;
  void SetLayoutMode(PageLayout layout);

  bool GetPref(ViewerPref pref) const;
  void SetPref(ViewerPref pref, bool on);
  PageMode GetNonFullScreenPageMode() const;
  void SetNonFullScreenPageMode(PageMode mode);  // ignores e_full_screen
  bool GetDirection() const;                     // true: from left to right
  void SetDirection(bool left_to_right);
  // The page box for /ViewArea, /ViewClip, /PrintArea or /PrintClip.
  PageBox GetBox(SDF::Key key) const;
  void SetBox(SDF::Key key, PageBox box) { SetName(key, GetPageBoxKey(box)); }

private:
  SDF::Obj* Find(SDF::Key key) const;
  void SetName(SDF::Key key, const char* name);

  SDF::Obj* m_catalog;
};

}  // namespace qox::PDF
