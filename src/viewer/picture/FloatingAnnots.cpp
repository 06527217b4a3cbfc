/*
 * Draws annotations as pictures or outlines of their own, apart from the page, and reports what
 * becomes of them. Draw, Invalidate and End leave their wishes in m_request under m_lock; Run
 * waits for them, takes a copy and calls ShowAll. That first compares the visible pages with
 * m_known, which holds what the program has been told, and puts items that need a new picture into
 * m_waiting. Then it draws these one by one, with a new read lock for each. News collect in m_news
 * until TellAll reports them, outside the read lock.
 */
#include "viewer/picture/FloatingAnnots.h"

#include <algorithm>

#include "annots/marks/Ink.h"
#include "base/core/Exception.h"
#include "graphics/vector/Quad.h"
#include "pdf/content/GState.h"
#include "render/draw/AnnotPainter.h"
#include "render/pixel/PageTransfer.h"
#include "sdf/doc/Document.h"
#include "viewer/picture/AnnotOutline.h"

namespace qox::View {

using PDF::Annot;

namespace {

// Boxes include their last pixel: from 3 to 7 are 5. An empty one counts as 0, whatever its edges
// are.
int32_t WidthOf(const PixelBox& box) { return box.IsEmpty() ? 0 : box.x2 - box.x1 + 1; }
int32_t HeightOf(const PixelBox& box) { return box.IsEmpty() ? 0 : box.y2 - box.y1 + 1; }
int64_t AreaOf(const PixelBox& box) { return int64_t{WidthOf(box)} * HeightOf(box); }

PixelBox ToPixels(const Rect& area) {
  constexpr int32_t kFar = INT32_MAX / 4;  // lengths still fit
  return PixelsOf(area).Intersected({-kFar, -kFar, kFar, kFar});
}

// Of the page, then of the comments that others have made beside it
SDF::Obj* GetAnnot(const PDF::Page& page, const PDF::Page& comments, uint32_t index) {
  const uint32_t count = page.IsValid() ? page.GetNumAnnots() : 0;
  if (index < count) return page.GetAnnot(index);
  // An index runs on from the page to the comments: with 3 annotations on the page, 4 is the
  // second comment. Both passes of ShowAll count this way, and the program gets the same index.
  return comments.IsValid() && index - count < comments.GetNumAnnots() ? comments.GetAnnot(index - count) : nullptr;
}

bool IsMultiplied(const Annot& annot) {
  if (annot.GetType() == Annot::e_highlight) return true;
  if (annot.GetType() != Annot::e_ink) return false;
  const PDF::Ink ink(annot);
  return ink.GetHighlightIntent() || ink.GetBlendMode() == PDF::BlendMode::multiply;
}

// What a page gets when it is complete. False when the picture isn't to be multiplied any more: it would vanish on a
// dark page, and lies over it as a veil.
bool PostProcess(const PDF::ColorPostProcess& process, const PDF::PixelTarget& target, bool is_multiplied) {
  using enum PDF::ColorPostProcess::Mode;
  constexpr int kVeil = 110;
  // Rounded to the nearest: 200 at an alpha of 128 is 100.
  const auto share = [](int value, int alpha) { return static_cast<uint8_t>((value * alpha + 127) / 255); };
  const bool is_veil = is_multiplied && (process.mode == e_invert || process.mode == e_night_mode);
  // The process works on plain colours, so the alpha is taken out of them before and multiplied in
  // again below.
  PDF::Unpremultiply(target);
  process.Apply({target.first_row, target.width, target.height, static_cast<uint32_t>(target.stride), 4, 8});
  for (int32_t y = 0; y < target.height; ++y) {
    uint8_t* pixel = target.Row(y);
    for (int32_t x = 0; x < target.width; ++x, pixel += 4) {
      if (is_veil) pixel[3] = share(pixel[3], kVeil);
      // To be multiplied, a pixel is mixed with white, which leaves the page as it is: 55 at an
      // alpha of 128 becomes 255 - 100 = 155, and an empty pixel 255. Its alpha may become 255
      // only after the three colours have used it.
      for (int i = 0; i < 3; ++i)
        pixel[i] = is_multiplied && !is_veil ? static_cast<uint8_t>(255 - share(255 - pixel[i], pixel[3]))
                                             : share(pixel[i], pixel[3]);
      if (is_multiplied && !is_veil) pixel[3] = 255;
    }
  }
  return is_multiplied && !is_veil;
}

// All of the annotation, or of a large one what shows and half a window around it
PixelBox ClipTo(const PixelBox& place, const Viewport& view, const PlacedPage& page) {
  const PixelBox image{0, 0, static_cast<int32_t>(page.pixels.width) - 1, static_cast<int32_t>(page.pixels.height) - 1};
  const PixelBox whole = place.Intersected(image);
  // Up to two thirds of the window: 600 pixels in one of 900. Such an annotation is drawn whole
  // and needs no new picture when the view scrolls.
  const auto is_small = [](int64_t length, int64_t window) { return length * 3 <= window * 2; };
  if (is_small(WidthOf(whole), view.Width()) && is_small(HeightOf(whole), view.Height())) return whole;
  PixelBox around = page.PartIn(view.VisiblePixels());
  around.x1 -= view.Width() / 2;
  around.x2 += view.Width() / 2;
  around.y1 -= view.Height() / 2;
  around.y2 += view.Height() / 2;
  return whole.Intersected(around);
}

// A picture that is stretched with its annotation
PixelBox Stretch(const PixelBox& picture, const PixelBox& from, const PixelBox& to) {
  // 64 bits, as the product of two lengths may not fit 32. A size of 0 counts as 1, to have
  // something to divide by.
  const auto move = [](int64_t edge, int64_t first, int64_t size, int64_t to_first, int64_t to_size) {
    return static_cast<int32_t>(to_first + (edge - first) * to_size / std::max<int64_t>(size, 1));
  };
  const int32_t width = WidthOf(from), height = HeightOf(from);
  // Far edges are moved as the first pixel behind the box and then taken back by one. From 0..9 to
  // 0..19, a picture at 5..9 becomes 10..19; moving 9 itself would give 18 and leave a gap.
  return {move(picture.x1, from.x1, width, to.x1, WidthOf(to)), move(picture.y1, from.y1, height, to.y1, HeightOf(to)),
          move(picture.x2 + int64_t{1}, from.x1, width, to.x1, WidthOf(to)) - 1,
          move(picture.y2 + int64_t{1}, from.y1, height, to.y1, HeightOf(to)) - 1};
}

}  // namespace

void FloatingAnnots::Start(ShownDocument& shown) {
  m_shown = shown.weak_from_this();
  // The function holds this object for as long as it runs, while m_shown is weak: the two don't
  // keep each other alive.
  shown.Start("floating annotations", [self = shared_from_this()](ShownDocument& doc) { self->Run(doc); });
}

void FloatingAnnots::End() {
  {
    const std::lock_guard lock(m_lock);
    // HasWork sees it and ends the wait, and ShowAll looks for it between two pictures.
    m_has_ended = true;
  }
  if (const auto shown = m_shown.lock()) shown->Notify();
}

void FloatingAnnots::Draw(const Viewport& view, std::shared_ptr<const DrawSettings> settings) {
  {
    const std::lock_guard lock(m_lock);
    // The number tells a new request from one that is done. View and settings of an older request
    // are replaced, but its changes stay until Run takes them.
    ++m_request.number;
    m_request.view = view;
    m_request.settings = std::move(settings);
  }
  if (const auto shown = m_shown.lock()) shown->Notify();
}

void FloatingAnnots::Invalidate(uint32_t page, const Rect& area) {
  const std::lock_guard lock(m_lock);
  // Leaves the number as it is and wakes nobody: the change is looked at with the next run, so a
  // call of Draw should follow.
  m_request.changes.emplace_back(page, area);
}

bool FloatingAnnots::HasWork() const {
  const std::lock_guard lock(m_lock);
  // A reset counts once a request has been done; before that there may be no view or settings to
  // draw with.
  return m_has_ended || m_request.number != m_done || (m_done && m_tiles->GetLastReset() != m_last_reset);
}

void FloatingAnnots::Run(ShownDocument& shown) {
  while (shown.Wait([this] { return HasWork(); })) {
    Request request;
    {
      const std::lock_guard lock(m_lock);
      if (m_has_ended) return;
      request = m_request;
      // Taken over by this run. From here on, the `waits` of the known annotations remembers what
      // has changed.
      m_request.changes.clear();
    }
    try {
      ShowAll(shown, request);  // data may be missing: then the same request comes again
    } catch (const std::exception& error) {
      if (request.settings->on_error) request.settings->on_error(error.what());
    }
    // Reached after errors that were reported, too, so that they don't repeat without end. An
    // exception of another type leaves before this line, and the request still counts as open.
    m_done = request.number;
  }
}

void FloatingAnnots::ShowAll(ShownDocument& shown, const Request& request) {
  // Annotations that Compare meets get this stamp; one that keeps an older stamp is gone or its
  // page doesn't show.
  ++m_stamp;
  m_waiting.clear();
  // After a reset nothing that was told before holds: the program drops it with one piece of news,
  // and all annotations start anew.
  if (const uint64_t reset = m_tiles->GetLastReset(); reset != m_last_reset) {
    m_last_reset = reset;
    if (!m_known.empty()) AddNews(AnnotNews::e_all_removed, {});
    m_known.clear();
  }
  const DrawSettings& settings = *request.settings;
  const CanvasLayout& layout = request.view.Layout();
  if (settings.options.draw_annotations && !request.view.IsEmpty()) {
    const ReadLock reading(shown);
    if (!reading) return;
    m_layers = settings.Prepare(m_rasterizer);
    // Before Compare, which decides by `waits` what to place and draw.
    MarkChanges(request);
    for (const PlacedPage* placed : layout.GetPagesIn(request.view.VisiblePixels()))
      if (placed->IsDrawable()) Compare(shown.GetDoc().FindPage(placed->page.number), request, *placed);
    std::ranges::reverse(m_waiting);  // the first one is taken from the end
    // The program knows no new places for pages that don't show.
    if (std::exchange(m_zoom, layout.Zoom()) != layout.Zoom())
      for (Item& item : m_known) {
        // Compare has just placed those with this stamp for the new zoom.
        if (item.second.seen == m_stamp) continue;
        Remove(item);
        item.second.waits = true;  // when its page shows again
      }
  }
  // Moves and removals go out before the first picture is drawn, which may take a while. The read
  // lock is already released.
  TellAll();

  // Asked before the loop empties the list: e_complete is told after a run that had something to
  // draw.
  const bool has_drawn = !m_waiting.empty();
  while (!m_waiting.empty()) {
    Item& item = *m_waiting.back();
    m_waiting.pop_back();
    const auto [number, annot] = item.first;
    {
      const ReadLock reading(shown);  // writers get their turn between two
      if (!reading) return;
      const PDF::Page page = shown.GetDoc().FindPage(number);
      // Others may have written since Compare, and the annotation may be gone or stand at another
      // index. Its pointer is compared before anything is read through it.
      if (GetAnnot(page, settings.FindComments(number), item.second.index) == annot) {
        Draw(page, request, *layout.Find(number), item);
        item.second.waits = false;  // it still does when data was missing
      }
    }
    TellAll();
    const std::lock_guard lock(m_lock);
    // A newer request makes the rest pointless. What wasn't drawn still has `waits` set, so the
    // next Compare puts it in the list again.
    if (m_has_ended || m_request.number != request.number) return;
  }
  if (!has_drawn) return;
  AddNews(AnnotNews::e_complete, {});
  TellAll();
}

// An annotation has changed when most of it, or of the changed area, lies in both: its neighbours stay.
void FloatingAnnots::MarkChanges(const Request& request) {
  for (const auto& [page, area] : request.changes) {
    const PlacedPage* const placed = request.view.Layout().Find(page);
    const PixelBox changed = placed ? ToPixels(BoxOf(ToQuad(area, placed->ToImage()))) : PixelBox();
    // A null pointer sorts before the annotations, so the search starts at the first one of the
    // page.
    for (auto i = m_known.lower_bound({page, nullptr}); i != m_known.end() && i->first.first == page; ++i) {
      Floating& floating = i->second;
      // Measured by the smaller of both areas: if that has 100 pixels, an overlap of 60 marks the
      // annotation and one of 40 doesn't. Without a place for the page nothing can be compared,
      // and all its annotations wait.
      const int64_t least = std::min(AreaOf(changed), AreaOf(floating.place));
      if (!placed || 2 * AreaOf(changed.Intersected(floating.place)) > least) floating.waits = true;
    }
  }
}

void FloatingAnnots::Compare(const PDF::Page& page, const Request& request, const PlacedPage& placed) {
  const uint32_t number = placed.page.number;
  const PDF::Page comments = request.settings->FindComments(number);
  // Has no pixels to draw into: it is there to find areas.
  PDF::AnnotPainter painter(m_rasterizer, page, {}, placed.ToImage(), {}, nullptr);
  const IntRect visible = request.view.VisiblePixels();
  const uint32_t count =
      (page.IsValid() ? page.GetNumAnnots() : 0) + (comments.IsValid() ? comments.GetNumAnnots() : 0);
  for (uint32_t i = 0; i < count; ++i) {
    SDF::Obj* const annot = GetAnnot(page, comments, i);
    if (!Annot(annot).IsValid()) continue;
    // Finds a known item or adds an empty one. m_waiting keeps pointers to items, so they have to
    // stay where they are until it is empty again.
    Item& item = *m_known.try_emplace({number, annot}).first;
    Floating& floating = item.second;
    floating.seen = m_stamp;
    if (floating.index != i && floating.state != Floating::e_none) {
      // The news carry the old index, by which the program knows the annotation, and the new one
      // as the width. That is why floating.index changes further down.
      AddNews(AnnotNews::e_renumbered, item).width = static_cast<int32_t>(i);
      if (!(m_options & e_keep_renumbered)) floating.waits = true;
    }
    floating.index = i;
    try {
      Place(placed, visible, painter, item);
    } catch (const Common::Exception&) {  // a damaged one doesn't show
      floating.waits = false;
      Remove(item);
    }
    if (floating.waits) m_waiting.push_back(&item);
  }

  // What the page no longer has is reported as removed before its entry goes, as the news are made
  // from it.
  for (auto i = m_known.lower_bound({number, nullptr}); i != m_known.end() && i->first.first == number;) {
    if (i->second.seen == m_stamp) {
      ++i;
      continue;
    }
    Remove(*i);
    i = m_known.erase(i);
  }
}

void FloatingAnnots::Place(const PlacedPage& placed, const IntRect& visible, PDF::AnnotPainter& painter, Item& item) {
  Floating& floating = item.second;
  // The page's size in pixels stands for its zoom: if it is the same and nothing has changed, the
  // known place still holds.
  const bool is_resized = floating.page_width != placed.pixels.width || floating.page_height != placed.pixels.height;
  if (is_resized || floating.waits) {
    const PixelBox place = ToPixels(painter.FindArea(Annot(item.first.second)));
    floating.page_width = placed.pixels.width;
    floating.page_height = placed.pixels.height;
    if (is_resized && floating.state != Floating::e_none) {
      // Until the new picture is ready, the program can show the old one stretched. Stretch needs
      // the old place, so that is replaced afterwards.
      floating.picture = Stretch(floating.picture, floating.place, place);
      floating.place = place;
      AddNews(AnnotNews::e_moved, item);
    }
    floating.place = place;
    // An outline can be zoomed as it is, and what paints nothing does so at any size. With |= a
    // change that was marked before isn't lost.
    floating.waits |= floating.state != Floating::e_has_outline && !floating.paints_nothing;
  } else if (floating.state != Floating::e_has_outline && !floating.paints_nothing) {
    const PixelBox window = placed.PartIn(visible);
    const PixelBox wanted = floating.place.Intersected(window), there = floating.picture.Intersected(window);
    // After scrolling, a picture that ClipTo has cut may not reach far enough. If 300 of the
    // visible pixels belong to the annotation and the picture covers 200 of them, it is drawn
    // again; with equal areas it does.
    floating.waits = AreaOf(wanted) != AreaOf(there);
  }
}

void FloatingAnnots::Draw(const PDF::Page& page, const Request& request, const PlacedPage& placed, Item& item) {
  Floating& floating = item.second;
  const PDF::PDFRasterizer::Options& options = request.settings->options;
  // Tried afresh: the annotation may have changed since it painted nothing.
  floating.paints_nothing = false;
  try {
    const Annot annot(item.first.second);
    const bool has_marks = options.highlight_fields && annot.GetType() == Annot::e_widget;
    // An outline knows nothing of the page below it or of the drawing options, so whatever is
    // multiplied, highlighted, hidden, optional or recoloured is left to DrawPixels.
    if ((m_options & e_outlines) && !IsMultiplied(annot) && !has_marks && !annot.GetOptionalContent() &&
        annot.IsShown(false) && !m_rasterizer.IsHidden(*annot.GetSDFObj()) &&
        options.post_process.mode == PDF::ColorPostProcess::e_none) {
      if (std::string text = DrawOutline(annot, placed); !text.empty()) {
        // Filled up with zeros to whole pixels of four bytes: 10 become 12.
        text.resize((text.size() + 3) / 4 * 4);
        floating.picture = floating.place;
        AnnotNews& news = AddNews(AnnotNews::e_outline, item, {text.begin(), text.end()});
        // The text goes out as a picture of one row, 12 bytes as 3 pixels. The size of the
        // annotation, which AddNews has put into width and height, moves to the offsets; these are
        // 0 here, as the picture is the whole place.
        news.offset_x = std::exchange(news.width, static_cast<int32_t>(text.size() / 4));
        news.offset_y = std::exchange(news.height, 1);
        news.stride = static_cast<int32_t>(text.size());
        floating.state = Floating::e_has_outline;
        return;
      }
    }
    if (DrawPixels(page, request, placed, item)) {
      floating.state = Floating::e_has_picture;
      return;
    }
  } catch (const Common::Exception& error) {
    // Keeps Place from trying a damaged one again at each scroll or zoom. A marked change still
    // does.
    floating.paints_nothing = true;
    if (request.settings->on_error) request.settings->on_error(error.what());
  }
  // Nothing came out, so a picture from before must not stay.
  Remove(item);
}

bool FloatingAnnots::DrawPixels(const PDF::Page& page, const Request& request, const PlacedPage& placed, Item& item) {
  Floating& floating = item.second;
  const PDF::PDFRasterizer::Options& options = request.settings->options;
  const PixelBox picture = floating.picture = ClipTo(floating.place, request.view, placed);
  // Out of reach for now, which isn't the same as painting nothing: paints_nothing stays false,
  // and it gets its picture when it scrolls into view.
  if (picture.IsEmpty()) return false;
  const Annot annot(item.first.second);
  const bool has_post_process = options.post_process.mode != PDF::ColorPostProcess::e_none;
  bool is_multiplied = IsMultiplied(annot);
  const int32_t width = WidthOf(picture), height = HeightOf(picture);
  // White is neutral when it is multiplied with the page. With a post process the pixels start
  // transparent, as that needs their alpha and mixes in the white itself.
  std::vector<uint8_t> pixels(static_cast<size_t>(AreaOf(picture)) * 4, is_multiplied && !has_post_process ? 255 : 0);
  const PDF::PixelTarget target{pixels.data(), width, height, ptrdiff_t{width} * 4, 3, picture.x1, picture.y1};
  const Rect box = PDF::GetDrawnBox(page, nullptr, options.box);
  if (!PDF::AnnotPainter(m_rasterizer, page, target, placed.ToImage(), box, nullptr).Draw(annot)) {
    floating.paints_nothing = true;
    return false;
  }
  // The process may turn a multiplied picture into a veil, so the kind of the news is chosen after
  // it.
  if (has_post_process) is_multiplied = PostProcess(options.post_process, target, is_multiplied);
  AddNews(is_multiplied ? AnnotNews::e_multiplied : AnnotNews::e_picture, item, std::move(pixels)).stride = width * 4;
  return true;
}

void FloatingAnnots::Remove(Item& item) {
  // The program knows nothing of an annotation without a state, and gets no removal for it.
  if (std::exchange(item.second.state, Floating::e_none) == Floating::e_none) return;
  AnnotNews& news = AddNews(AnnotNews::e_removed, item);
  // AddNews has filled in places and sizes that mean nothing for a removal: they go back to their
  // defaults.
  news = {.kind = news.kind, .page = news.page, .index = news.index, .annot = news.annot};
}

AnnotNews& FloatingAnnots::AddNews(AnnotNews::Kind kind, const Item& item, std::vector<uint8_t> data) {
  const auto& [key, floating] = item;
  AnnotNews news{.kind = kind, .page = key.first, .index = floating.index, .annot = key.second};
  // News without an annotation concern all of them and have no place; for e_renumbered the width
  // is needed for the index.
  if (key.second && kind != AnnotNews::e_renumbered) {
    news.width = WidthOf(floating.picture);
    news.height = HeightOf(floating.picture);
    news.x = floating.place.x1;
    news.y = floating.place.y1;
    // Where the picture starts within the annotation: with a place from 100 and a picture cut to
    // start at 150, it is 50.
    news.offset_x = floating.picture.x1 - floating.place.x1;
    news.offset_y = floating.picture.y1 - floating.place.y1;
    news.page_width = static_cast<int32_t>(floating.page_width);
    news.page_height = static_cast<int32_t>(floating.page_height);
  }
  return m_news.emplace_back(news, std::move(data)).first;
}

void FloatingAnnots::TellAll() {
  // Taken out first, so that m_news is empty again before the receiver is called.
  auto all = std::exchange(m_news, {});
  // Pictures that are still to be drawn count as well: 3 news with 2 waiting are told with 4, 3
  // and 2 left.
  size_t num_left = all.size() + m_waiting.size();
  for (auto& [news, data] : all) {
    // The bytes belong to `all` and are gone when this function returns: a receiver that needs
    // them longer has to copy them.
    news.data = data.empty() ? nullptr : data.data();
    news.num_left = static_cast<int32_t>(--num_left);
    news.stamp = m_stamp;
    m_report(news);
  }
}

}  // namespace qox::View
