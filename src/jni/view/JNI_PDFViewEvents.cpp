// What the Java class PDFViewCtrl does besides calls of one function: listeners, pictures, selections.
//
// The library calls listeners by records, which Java keeps until the viewer has ended: one of the viewer itself, and
// one for each listener that was set.
#include "api/view/Viewer.h"
#include "base/core/Exception.h"
#include "com_kavello_pdf_PDFViewCtrl.h"
#include "jni/frame/Call.h"

using namespace qox;
using namespace qox::java;

namespace {

QOX_PDFView AsView(jlong view) { return reinterpret_cast<QOX_PDFView>(view); }

// The record behind the render listeners and the annot tiles. CreateView hands its address both to
// the viewer, as the data of TellBegin and TellEnd, and to Java, as the second handle;
// DestroyRenderData frees it.
struct Drawing {
  JavaObject callback;
  // Being weak, this reference does not keep the control alive for as long as the record lives.
  jweak control;  // null when nobody asks for it
  jmethodID begins, ends, repaints;
  // Atomic because Java can switch it through SetProgressiveRendering while a thread of the viewer
  // reads it in TellBegin or TellEnd.
  std::atomic<bool> is_progressive = true;
};

// One Java object, the one method to call on it, and the data object that goes back with every
// call as its last argument.
struct Listener {
  // The parameter hides the member of the same name, hence this->callback. Members are initialized
  // in the order of their declaration, so callback has to stay declared before method, whose
  // lookup uses it.
  Listener(JNIEnv* env, jobject callback, jobject data, const char* method, const char* signature)
      : callback(env, callback), data(env, data), method(this->callback.Find(env, method, signature)) {}

  JavaObject callback, data;
  jmethodID method;
};

// Nobody waits for what a listener throws on a thread of the viewer.
template <class... Values>
void Tell(JNIEnv* env, const JavaObject& callback, jmethodID method, Values... values) {
  // CallVoidMethod takes C variadic arguments, so nothing converts them to what the Java signature
  // asks for. Callers must pass exact JNI types in the order of the descriptor, which is why they
  // write jint{...} and cast handles to jlong.
  env->CallVoidMethod(callback.Get(), method, values...);
  // With a frame open on this thread the exception goes to KeepException. Without one,
  // ExceptionDescribe prints it and also clears it, so the next JNI call on this thread does not
  // start with an exception pending.
  if (Frame::Current())
    KeepException(env);
  else if (env->ExceptionCheck())
    env->ExceptionDescribe();
}

// Tells Java of the start only in progressive mode; otherwise a render is reported by TellEnd
// alone.
void TellBegin(void* data) {
  const auto& drawing = *static_cast<Drawing*>(data);
  if (JNIEnv* env = drawing.is_progressive ? FindJava() : nullptr)
    Tell(env, drawing.callback, drawing.begins, drawing.control);
}
// Ends a progressive render with RenderEnd, which has no arguments, and any other with
// NonProgressRepaint, which gets the control. The library's bool is not used.
void TellEnd(void* data, bool) {
  const auto& drawing = *static_cast<Drawing*>(data);
  JNIEnv* env = FindJava();
  if (!env) return;
  if (drawing.is_progressive)
    Tell(env, drawing.callback, drawing.ends);
  else
    Tell(env, drawing.callback, drawing.repaints, drawing.control);
}

// Listeners of this kind get their Listener record back as data, and stay silent when the thread
// has no Java environment.
void TellError(const char* message, void* data) {
  const auto& listener = *static_cast<Listener*>(data);
  JNIEnv* env = FindJava();
  if (!env) return;
  const jstring text = NewString(env, UString(StringRef(message)));
  Tell(env, listener.callback, listener.method, text, listener.data.Get());
  // A native thread has no Java caller whose return would free local references, so they would
  // pile up with each message if not deleted here.
  env->DeleteLocalRef(text);
}
void TellPage(int32_t page, int32_t num_pages, void* data) {
  const auto& listener = *static_cast<Listener*>(data);
  if (JNIEnv* env = FindJava())
    Tell(env, listener.callback, listener.method, jint{page}, jint{num_pages}, listener.data.Get());
}
void TellScript(const char* first, const char* second, void* data) {
  const auto& listener = *static_cast<Listener*>(data);
  JNIEnv* env = FindJava();
  if (!env) return;
  const jstring type = NewString(env, UString(StringRef(first))), json = NewString(env, UString(StringRef(second)));
  Tell(env, listener.callback, listener.method, type, json, listener.data.Get());
  env->DeleteLocalRef(type);
  env->DeleteLocalRef(json);
}
// Passes the selection to Java as a handle that Java then owns and gives back through
// SelectionDestroy. With no environment nobody would receive it, so it is destroyed here.
void TellFound(bool is_found, QOX_PDFViewSelection selection, void* data) {
  const auto& listener = *static_cast<Listener*>(data);
  if (JNIEnv* env = FindJava())
    Tell(env, listener.callback, listener.method, static_cast<jboolean>(is_found), reinterpret_cast<jlong>(selection),
         listener.data.Get());
  else
    QOX_PDFViewSelectionDestroy(selection);
}
void TellRequest(void* data) {
  const auto& listener = *static_cast<Listener*>(data);
  if (JNIEnv* env = FindJava()) Tell(env, listener.callback, listener.method, listener.data.Get());
}
// Copies the pixels into a Java array of width * height ints, 12 for a tile of 4 by 3, so Java may
// keep them after the call. News without data is sent with a null array.
void TellAnnot(const Drawing& drawing, jmethodID method, const View::AnnotNews& news) {
  JNIEnv* env = FindJava();
  if (!env) return;
  const jintArray pixels = news.data ? env->NewIntArray(news.width * news.height) : nullptr;
  if (pixels) env->SetIntArrayRegion(pixels, 0, news.width * news.height, reinterpret_cast<const jint*>(news.data));
  // The order must follow the descriptor in EnableFloatingAnnotTiles: after the control come kind,
  // pixels, five ints from width to index, three longs from annot to y, and four ints.
  Tell(env, drawing.callback, method, drawing.control, jint{news.kind}, pixels, jint{news.width}, jint{news.height},
       jint{news.stride}, static_cast<jint>(news.page), static_cast<jint>(news.index),
       reinterpret_cast<jlong>(news.annot), jlong{news.x}, jlong{news.y}, jint{news.offset_x}, jint{news.offset_y},
       jint{news.num_left}, jint{news.stamp});
  if (pixels) env->DeleteLocalRef(pixels);
}
// Each request is answered once.
void TellThumbnail(int32_t page, bool is_found, const char* pixels, int32_t width, int32_t height, void* data) {
  // Takes back the record that GetThumbAsync released, so it is freed on every way out, even when
  // there is no Java environment.
  const std::unique_ptr<Listener> listener(static_cast<Listener*>(data));
  JNIEnv* env = FindJava();
  if (!env) return;
  const jintArray picture = !is_found ? nullptr : env->NewIntArray(width * height);
  if (picture) env->SetIntArrayRegion(picture, 0, width * height, reinterpret_cast<const jint*>(pixels));
  // The flag is taken from the array, not from is_found, so Java sees true only together with a
  // picture.
  Tell(env, listener->callback, listener->method, jint{page}, static_cast<jboolean>(picture != nullptr), picture,
       jint{width}, jint{height}, listener->data.Get());
  if (picture) env->DeleteLocalRef(picture);
}

// The listener is there until the viewer ends.
template <auto Set, auto Proc>
jlong SetListener(JNIEnv* env, jlong view, jobject callback, jobject data, const char* method, const char* signature) {
  // Makes the record, registers it, and only then gives up ownership, so a failed lookup or Set
  // frees it. The returned address is kept nowhere here: Java must hold it and give it back once
  // the viewer has ended.
  return Enter(env, [&]() -> jlong {
    auto listener = std::make_unique<Listener>(env, callback, data, method, signature);
    Check([&] { return Set(AsView(view), Proc, listener.get()); });
    return reinterpret_cast<jlong>(listener.release());
  });
}

// Returns two handles, the viewer at index 0 and its Drawing at index 1. Both pass to Java only if
// all steps succeed.
jlongArray CreateView(JNIEnv* env, jobject control, jobject callback) {
  return Enter(env, [&] {
    JavaObject object(env, callback);
    constexpr char kOfControl[] = "(Lcom/kavello/pdf/PDFViewCtrl;)V";
    // The methods are looked up before the viewer exists, so a callback that lacks one fails
    // early, and before object is moved into the record.
    const jmethodID begins = object.Find(env, "RenderBegin", kOfControl), ends = object.Find(env, "RenderEnd", "()V"),
                    repaints = object.Find(env, "NonProgressRepaint", kOfControl);
    QOX_PDFView view = nullptr;
    Check([&] { return QOX_PDFViewCreate(&view); });
    std::unique_ptr<std::remove_pointer_t<QOX_PDFView>, decltype(&QOX_PDFViewDestroy)> owner(view, &QOX_PDFViewDestroy);
    std::unique_ptr<Drawing> drawing(
        new Drawing{std::move(object), control ? env->NewWeakGlobalRef(control) : nullptr, begins, ends, repaints});
    const jlong handles[] = {reinterpret_cast<jlong>(view), reinterpret_cast<jlong>(drawing.get())};
    // Made ahead of the listeners, so that after the last Check nothing is left that could fail
    // before ownership is given up.
    const jlongArray result = NewArray(env, handles);
    Check([&] { return QOX_PDFViewSetRenderBeginProc(view, &TellBegin, drawing.get()); });
    Check([&] { return QOX_PDFViewSetRenderFinishProc(view, &TellEnd, drawing.get()); });
    drawing.release();
    owner.release();
    return result;
  });
}

// Updates the buffer first, then copies width * height ints while ReadPicture lends the pixels.
// The Java array needs at least that length, 480000 for 800 by 600; with a shorter one JNI raises
// an exception.
void CopyPicture(JNIEnv* env, View::View& view, jintArray pixels) {
  view.UpdateBuffer();
  view.ReadPicture([&](const View::PixelView& picture) {
    env->SetIntArrayRegion(pixels, 0, picture.width * picture.height, reinterpret_cast<const jint*>(picture.data));
  });
}

}  // namespace

// The receiver that JNI passes as second argument serves as the control here, while Create2 gets
// the control as an ordinary argument, which may be null.
extern "C" JNIEXPORT jlongArray JNICALL Java_com_kavello_pdf_PDFViewCtrl_PDFViewCtrlCreate(JNIEnv* env, jobject control,
                                                                                           jobject callback) {
  return CreateView(env, control, callback);
}
NATIVE(jlongArray, pdf_PDFViewCtrl_PDFViewCtrlCreate2, jobject control, jobject callback) {
  return CreateView(env, control, callback);
}
// Ends the viewer but frees no records. Since it holds their addresses, this has to come before
// DestroyRenderData.
NATIVE(void, pdf_PDFViewCtrl_Destroy, jlong view) { Call<QOX_PDFViewDestroy>(env, view); }
NATIVE(void, pdf_PDFViewCtrl_DestroyFindTextData, jlong record) { delete reinterpret_cast<Listener*>(record); }
// Frees the Drawing and up to six listeners. A handle of 0 is allowed for one that was never set,
// but a record already freed by DestroyFindTextData must not be passed again.
NATIVE(void, pdf_PDFViewCtrl_DestroyRenderData, jlong render, jlong first, jlong second, jlong found, jlong third,
       jlong fourth, jlong fifth) {
  const std::unique_ptr<Drawing> drawing(reinterpret_cast<Drawing*>(render));
  // A jweak is a bare handle without a destructor, so it has to be released by hand before the
  // record goes.
  if (drawing && drawing->control) env->DeleteWeakGlobalRef(drawing->control);
  for (const jlong record : {first, second, third, fourth, fifth, found}) delete reinterpret_cast<Listener*>(record);
}
NATIVE(void, pdf_PDFViewCtrl_SetProgressiveRendering, jlong render, jboolean progressive) {
  reinterpret_cast<Drawing*>(render)->is_progressive = progressive;
}

// AnnotBitmapProc is looked up only here, so a callback without it still works as long as tiles
// are not enabled.
NATIVE(void, pdf_PDFViewCtrl_EnableFloatingAnnotTiles, jlong view, jlong render, jint options) {
  Enter(env, [&] {
    const auto& drawing = *reinterpret_cast<const Drawing*>(render);
    const jmethodID method =
        drawing.callback.Find(env, "AnnotBitmapProc", "(Lcom/kavello/pdf/PDFViewCtrl;I[IIIIIIJJJIIII)V");
    // The lambda holds the Drawing by reference, so the record must outlive the viewer; the method
    // ID is a local and is copied.
    api::Viewer(AsView(view))
        .SetFloatingAnnots([&drawing, method](const View::AnnotNews& news) { TellAnnot(drawing, method, news); },
                           static_cast<uint32_t>(options));
  });
}

// The descriptor here and in the setters below must match the arguments that the paired Tell
// function passes, since neither the compiler nor the call checks it.
NATIVE(jlong, pdf_PDFViewCtrl_SetErrorReportProc, jlong view, jobject callback, jobject data) {
  return SetListener<&QOX_PDFViewSetErrorReportProc, &TellError>(env, view, callback, data, "reportError",
                                                                 "(Ljava/lang/String;Ljava/lang/Object;)V");
}
NATIVE(jlong, pdf_PDFViewCtrl_SetCurrentPageProc, jlong view, jobject callback, jobject data) {
  return SetListener<&QOX_PDFViewSetCurrentPageProc, &TellPage>(env, view, callback, data, "reportCurrentPage",
                                                                "(IILjava/lang/Object;)V");
}
NATIVE(jlong, pdf_PDFViewCtrl_SetJavaScriptEventCallback, jlong view, jobject callback, jobject data) {
  return SetListener<&QOX_PDFViewSetJavaScriptEventCallBack, &TellScript>(
      env, view, callback, data, "handleEvent", "(Ljava/lang/String;Ljava/lang/String;Ljava/lang/Object;)V");
}
NATIVE(jlong, pdf_PDFViewCtrl_SetFindTextHandler, jlong view, jobject callback, jobject data) {
  return SetListener<&QOX_PDFViewSetFindTextHandler, &TellFound>(env, view, callback, data, "nativeHandleFindText",
                                                                 "(ZJLjava/lang/Object;)V");
}
NATIVE(jlong, pdf_PDFViewCtrl_SetRequestRenderInWorkerThreadProc, jlong view, jobject callback, jobject data) {
  return SetListener<&QOX_PDFViewSetRequestRenderinWorkerThreadProc, &TellRequest>(
      env, view, callback, data, "onRequestRenderInWorkerThreadProc", "(Ljava/lang/Object;)V");
}
// The record belongs to this one request, so Java gets no handle for it.
NATIVE(void, pdf_PDFViewCtrl_GetThumbAsync, jlong view, jint page, jobject callback, jobject data) {
  Enter(env, [&] {
    auto listener = std::make_unique<Listener>(env, callback, data, "thumbAsyncHandlerProc",
                                               "(IZLjava/lang/Object;IILjava/lang/Object;)V");
    Check([&] { return QOX_PDFViewGetThumbAsync(AsView(view), page, &TellThumbnail, listener.get()); });
    // Once the request is accepted, TellThumbnail owns the record; if it is refused, the record is
    // freed here.
    listener.release();
  });
}

NATIVE(void, pdf_PDFViewCtrl_SetDoc, jlong view, jlong document) {
  Call<QOX_PDFViewCloseDoc>(env, view);
  // Setting the new document with an exception pending would break the JNI rules, so a failed
  // close leaves it unset and Java sees the first error.
  if (!env->ExceptionCheck()) Call<QOX_PDFViewSetDoc>(env, view, document);
}
NATIVE(jlong, pdf_PDFViewCtrl_GetDoc, jlong view) {
  return Enter(env, [&] { return reinterpret_cast<jlong>(api::Viewer(AsView(view)).GetDoc()); });
}
NATIVE(void, pdf_PDFViewCtrl_CloseDoc, jlong view) { Call<QOX_PDFViewCloseDoc>(env, view); }
NATIVE(void, pdf_PDFViewCtrl_OpenUniversalDocumentNoDoc, jlong view, jlong conversion) {
  Call<QOX_OpenUniversalDoc>(env, view, conversion);
}
NATIVE(void, pdf_PDFViewCtrl_GetBuffer, jlong view, jintArray pixels) {
  Enter(env, [&] { CopyPicture(env, api::Viewer(AsView(view)), pixels); });
}
// Scrolls down and across in two separate steps before copying, so the pixels show the new
// position.
NATIVE(void, pdf_PDFViewCtrl_UpdateData, jlong view_handle, jintArray pixels, jint horizontal, jint vertical) {
  Enter(env, [&] {
    View::View& view = api::Viewer(AsView(view_handle));
    view.ScrollTo(std::nullopt, vertical);
    view.ScrollTo(horizontal, std::nullopt);
    CopyPicture(env, view, pixels);
  });
}
NATIVE(jlongArray, pdf_PDFViewCtrl_GetAnnotationsOnPage, jlong view, jint page) {
  return Enter(env, [&] {
    std::vector<jlong> handles;
    // A negative page becomes 0. Cast directly, -1 would turn into 4294967295.
    for (SDF::Obj* annot : api::Viewer(AsView(view)).GetAnnots(static_cast<uint32_t>(std::max(page, 0))))
      handles.push_back(reinterpret_cast<jlong>(annot));
    return NewArray(env, handles);
  });
}
NATIVE(jlong, pdf_PDFViewCtrl_GetExternalAnnotManager, jlong view, jstring author, jint mode) {
  return Enter(env, [&] {
    QOX_ExternalAnnotManager manager = nullptr;
    // The library takes the string by address, so this local must live until the call is over.
    std::u16string name = ReadString(env, author);
    Check([&] {
      return QOX_PDFViewGetExternalAnnotManager(AsView(view), reinterpret_cast<QOX_UString>(&name), &manager, mode);
    });
    return reinterpret_cast<jlong>(manager);
  });
}
// A canvas has all pages, and is no smaller than the window then, or those of one row.
NATIVE(jlongArray, pdf_PDFViewCtrl_GetAllCanvasPixelSizes, jlong view) {
  // Returns a flat list of triples: page, width, height. A continuous mode gives one triple with
  // page 0, and no document gives an empty list.
  return Enter(env, [&] {
    const View::Viewport viewport = api::Viewer(AsView(view)).GetViewport();
    const int64_t num_pages = viewport.CurrentPage() ? int64_t{viewport.Shape().NumPages()} : 0;  // 0: no document
    const uint32_t mode = viewport.Layout().How().mode;
    const bool is_continuous = mode == QOX_PDFViewSingleContinuous || mode == QOX_PDFViewFacingContinuous ||
                               mode == QOX_PDFViewFacingContinuousCover;
    std::vector<jlong> sizes;
    if (is_continuous && num_pages > 0) {
      // A layout of 600 by 5000 in a window of 800 by 1000 gives {0, 800, 5000}.
      sizes = {0, std::max<jlong>(viewport.Layout().Width(), viewport.Width()),
               std::max<jlong>(viewport.Layout().Height(), viewport.Height())};
    }
    // Gives one triple for each row, under its first page. With five pages in rows of two, these
    // are 1, 3 and 5. The inner loop alone moves page on, so it relies on a row containing the
    // page it was made for.
    for (int64_t page = 1; !is_continuous && page <= num_pages;) {
      const View::Viewport shown = viewport.For(page);
      sizes.insert(sizes.end(), {page, shown.Layout().Width(), shown.Layout().Height()});
      while (page <= num_pages && shown.Layout().Find(static_cast<uint32_t>(page))) ++page;
    }
    return NewArray(env, sizes);
  });
}
NATIVE(jint, pdf_PDFViewCtrl_NumCells) {
  return Enter(env, []() -> jint { QOX_FAIL("Method not supported"); });
}

NATIVE(void, pdf_PDFViewCtrl_SetOCGContext, jlong view, jlong context) {
  Call<QOX_PDFViewSetOCGContext>(env, view, context);
}
NATIVE(jlong, pdf_PDFViewCtrl_GetOCGContext, jlong view) { return Call<QOX_PDFViewGetOCGContext>(env, view); }
NATIVE(void, pdf_PDFViewCtrl_SetRasterizerType, jlong, jint) {}  // there is only one
// The viewer gets an iterator of its own over the image, and release() gives up ownership as the
// call is made; Java's filter object is not handed over.
NATIVE(void, pdf_PDFViewCtrl_SetColorPostProcessMapFile, jlong view, jlong image) {
  Enter(env, [&] {
    auto copy = reinterpret_cast<Filters::Filter*>(image)->CreateInputIterator();
    Check([&] {
      return QOX_PDFViewSetColorPostProcessMapFile(AsView(view), reinterpret_cast<QOX_Filter>(copy.release()));
    });
  });
}
// The first handle is a document, not a viewer. The size is widened to jlong before it goes to
// Call.
NATIVE(void, pdf_PDFViewCtrl_SetViewerCache, jlong document, jint max_cache_size, jboolean on_disk) {
  Call<QOX_PDFViewSetViewerCache>(env, document, jlong{max_cache_size}, on_disk);
}

NATIVE(jlong, pdf_PDFViewCtrl_GetSelection, jlong view, jint page) {
  return Call<QOX_PDFViewGetSelection>(env, view, page);
}
NATIVE(jint, pdf_PDFViewCtrl_SelectionGetPageNum, jlong selection) {
  return Call<QOX_PDFViewSelectionGetPageNum>(env, selection);
}
NATIVE(jdoubleArray, pdf_PDFViewCtrl_SelectionGetQuads, jlong selection) {
  return Enter(env, [&] {
    const double* quads = nullptr;
    int32_t count = 0;
    Check([&] {
      return QOX_PDFViewSelectionGetQuads(reinterpret_cast<QOX_PDFViewSelection>(selection), &quads, &count);
    });
    // A quad is four points of two doubles, so a count of 2 gives 16 numbers. A negative count is
    // taken as 0, which keeps the size from wrapping.
    return NewArray(env, std::span(quads, 8 * static_cast<size_t>(std::max(count, 0))));
  });
}
NATIVE(jstring, pdf_PDFViewCtrl_SelectionGetAsUnicode, jlong selection) {
  return Enter(env, [&] {
    // The library writes into this string through its address, and the text is then turned into a
    // Java string.
    std::u16string text;
    Check([&] {
      return QOX_PDFViewSelectionGetAsUnicode(reinterpret_cast<QOX_PDFViewSelection>(selection),
                                              reinterpret_cast<QOX_UString>(&text));
    });
    return NewString(env, UString(text));
  });
}
NATIVE(jstring, pdf_PDFViewCtrl_SelectionGetAsHtml, jlong selection) {
  return Call<QOX_PDFViewSelectionGetAsHtml>(env, selection);
}
NATIVE(void, pdf_PDFViewCtrl_SelectionDestroy, jlong selection) { Call<QOX_PDFViewSelectionDestroy>(env, selection); }

// Returns null when there is no link at the point or its address is empty, so Java must check
// before it reads the fields.
NATIVE(jobject, pdf_PDFViewCtrl_GetLinkAt, jlong view, jint x, jint y) {
  return Enter(env, [&]() -> jobject {
    const auto link = api::Viewer(AsView(view)).FindLinkAt({static_cast<double>(x), static_cast<double>(y)});
    if (!link || link->address.empty()) return nullptr;
    const jobject info = NewObject(env, "com/kavello/pdf/PDFViewCtrl$LinkInfo", "()V");
    const jclass type = env->GetObjectClass(info);
    // Fields are found by name and type at run time, so renaming one in LinkInfo breaks this
    // without a compile error.
    env->SetObjectField(info, env->GetFieldID(type, "mUrl", "Ljava/lang/String;"),
                        NewString(env, UString(StringRef(link->address))));
    const std::pair<const char*, double> sides[] = {
        {"mX1", link->area.x1}, {"mX2", link->area.x2}, {"mY1", link->area.y1}, {"mY2", link->area.y2}};
    for (const auto& [name, value] : sides) env->SetDoubleField(info, env->GetFieldID(type, name, "D"), value);
    return info;
  });
}
