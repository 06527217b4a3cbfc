#include "lumosa/QOX_ElementWriter.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "api/frame/SameValues.h"
#include "pdf/content/ElementReader.h"
#include "pdf/content/ElementWriter.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using PDF::Element;
using PDF::ElementWriter;

static_assert(SameValues({QOX_ElementWriterUnderlay, QOX_ElementWriterOverlay, QOX_ElementWriterReplacement},
                         {PDF::ContentPlacement::underlay, PDF::ContentPlacement::overlay,
                          PDF::ContentPlacement::replacement}));

namespace {

ElementWriter& Writer(QOX_ElementWriter handle) { return Unwrap<ElementWriter>(handle); }

}  // namespace

QOX_Exception QOX_ElementWriterCreate(QOX_ElementWriter* result) {
  return Guard([&] { *result = reinterpret_cast<QOX_ElementWriter>(new ElementWriter); });
}
QOX_Exception QOX_ElementWriterDestroy(QOX_ElementWriter writer) {
  return Guard([&] { Take<ElementWriter>(writer); });
}

QOX_Exception QOX_ElementWriterBeginOnPage(QOX_ElementWriter writer, QOX_Page page, uint32_t placement,
                                           bool page_coordinates, bool compress, QOX_Obj resources) {
  return Guard([&] {
    QOX_REQUIRE(placement <= QOX_ElementWriterReplacement, "Unknown placement");
    Writer(writer).Begin(PDF::Page(ObjectOf(page)), static_cast<PDF::ContentPlacement>(placement), page_coordinates,
                         compress, ObjectOf(resources));
  });
}
QOX_Exception QOX_ElementWriterBegin(QOX_ElementWriter writer, QOX_SDFDoc doc, bool compress) {
  return Guard([&] { Writer(writer).Begin(Unwrap<SDF::Document>(doc), compress); });
}
QOX_Exception QOX_ElementWriterBeginOnObj(QOX_ElementWriter writer, QOX_Obj stream, bool compress, QOX_Obj resources) {
  return Guard([&] { Writer(writer).BeginOnObj(Unwrap<SDF::Obj>(stream), compress, ObjectOf(resources)); });
}
QOX_Exception QOX_ElementWriterEnd(QOX_ElementWriter writer, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Writer(writer).End()); });
}

QOX_Exception QOX_ElementWriterWriteElement(QOX_ElementWriter writer, QOX_Element element) {
  return Guard([&] { Writer(writer).WriteElement(Unwrap<Element>(element)); });
}
QOX_Exception QOX_ElementWriterWritePlacedElement(QOX_ElementWriter writer, QOX_Element element) {
  return Guard([&] { Writer(writer).WritePlacedElement(Unwrap<Element>(element)); });
}
QOX_Exception QOX_ElementWriterWriteGStateChanges(QOX_ElementWriter writer, QOX_Element element) {
  return Guard([&] { Writer(writer).WriteGStateChanges(Unwrap<Element>(element)); });
}
QOX_Exception QOX_ElementWriterSetDefaultGState(QOX_ElementWriter writer, QOX_ElementReader reader) {
  return Guard([&] {
    const PDF::GState* state = Unwrap<PDF::ElementReader>(reader).GetCurrentGState();
    QOX_REQUIRE(state, "The reader has no current element");
    Writer(writer).SetDefaultGState(*state);
  });
}

QOX_Exception QOX_ElementWriterWriteBuffer(QOX_ElementWriter writer, const void* data, int32_t size) {
  return Guard([&] { Writer(writer).WriteBuffer(Bytes(static_cast<const char*>(data), size)); });
}
QOX_Exception QOX_ElementWriterWriteString(QOX_ElementWriter writer, const char* text) {
  return Guard([&] { Writer(writer).WriteBuffer(text); });
}
QOX_Exception QOX_ElementWriterFlush(QOX_ElementWriter writer) {
  return Guard([&] { Writer(writer).Flush(); });
}
