#include "lumosa/QOX_AppearanceLists.h"

#include "api/frame/NewObjects.h"
#include "api/pdfdoc/Doc.h"
#include "convert/wvp/package/Appearances.h"
#include "io/streams/ReadAllBytes.h"

using namespace qox;
using namespace qox::api;

namespace {

using References = std::vector<WVP::WantedAppearance>;
using Strings = std::vector<WVP::CustomAppearance>;

}  // namespace

QOX_Exception QOX_AppearanceReferenceListCreate(QOX_AppearanceReferenceList* result) {
  return Guard([&] { *result = reinterpret_cast<QOX_AppearanceReferenceList>(new References); });
}
QOX_Exception QOX_AppearanceReferenceListAddReference(QOX_AppearanceReferenceList list, uint32_t object,
                                                      uint16_t generation, const char* state, uint32_t kind) {
  return Guard([&] {
    const auto shown = static_cast<PDF::Annot::State>(std::min<uint32_t>(kind, PDF::Annot::e_down));
    Unwrap<References>(list).push_back(
        {object, generation, shown, state ? std::optional<std::string>(state) : std::nullopt});
  });
}
QOX_Exception QOX_AppearanceReferenceListDestroy(QOX_AppearanceReferenceList list) { return Destroy<References>(list); }

QOX_Exception QOX_AppearanceStringListCreate(QOX_AppearanceStringList* result) {
  return Guard([&] { *result = reinterpret_cast<QOX_AppearanceStringList>(new Strings); });
}
QOX_Exception QOX_AppearanceStringListAddString(QOX_AppearanceStringList list, const char* appearance, double width,
                                                double height, const char* name) {
  return Guard([&] {
    QOX_REQUIRE(name, kNullHandle);
    Unwrap<Strings>(list).push_back({appearance ? appearance : "", name, Rect(0, 0, width, height)});
  });
}
QOX_Exception QOX_AppearanceStringListDestroy(QOX_AppearanceStringList list) { return Destroy<Strings>(list); }

QOX_Exception QOX_PDFDocAppearancesToWvpBuffer(QOX_PDFDoc doc, QOX_AppearanceReferenceList references,
                                               QOX_AppearanceStringList strings, QOX_Vector* result) {
  return Guard([&] {
    WVP::WvpSettings settings;
    settings.resolution = 500;  // viewers magnify them
    WVP::WantedAppearances wanted;
    if (references) wanted[1] = Unwrap<References>(references);
    const Strings none;
    const auto package = WVP::WriteAppearances(Doc(doc), wanted, settings, strings ? Unwrap<Strings>(strings) : none);
    *result = NewVector(Filters::ReadAll(*package));
  });
}
