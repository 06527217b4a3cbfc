/* Colour spaces, functions and shadings as a C program meets them. */
#define _POSIX_C_SOURCE 200809L /* popen */
#include "lumosa/QOX_ColorSpace.h"
#include "lumosa/QOX_Filter.h"
#include "lumosa/QOX_Function.h"
#include "lumosa/QOX_Lumosa.h"
#include "lumosa/QOX_Obj.h"
#include "lumosa/QOX_Shading.h"
#include "sample.h"

/* Checks colour points, colour spaces, tint functions, shadings and ICC profiles against one small
   PDF held in memory. main opens that document and passes it to the groups that need it, which
   fetch their objects by number through Object. A result that does not hold is counted in
   `failures` and the run goes on, so one failed call can bring further reports behind it. Profiles
   comes last because it changes the colour management of the whole process. The path below is
   relative, so the program has to start in the folder that holds resources. */
#define PROFILE "resources/coated-web-offset.icc"

/* The functions below use these object numbers, so renumbering means changing them too. Object 4
   serves the Separation space and all three shadings: an input t gives (0, .5t, t, 0), thus .5
   gives (0, .25, .5, 0) and 1 gives (0, .5, 1, 0). There is no cross-reference table, so opening
   the document relies on the library finding the objects by itself. */
static const char kDocument[] =
    "%PDF-1.7\n1 0 obj <</Type /Catalog /Pages 2 0 R>> endobj\n"
    "2 0 obj <</Type /Pages /Kids [3 0 R] /Count 1>> endobj\n"
    "3 0 obj <</Type /Page /Parent 2 0 R /MediaBox [0 0 99 99]>> endobj\n"
    "4 0 obj <</FunctionType 2 /Domain [0 1] /N 1 /C0 [0 0 0 0] /C1 [0 .5 1 0]>> endobj\n"
    "5 0 obj [/Separation /Spot /DeviceCMYK 4 0 R] endobj\n"
    "6 0 obj [/Indexed /DeviceRGB 1 <FF000000FF00>] endobj\n"
    "7 0 obj <</ShadingType 2 /ColorSpace /DeviceCMYK /Coords [1 2 3 4] /Function 4 0 R /BBox [0 0 9 8]>> endobj\n"
    "8 0 obj <</ShadingType 3 /ColorSpace /DeviceCMYK /Coords [1 2 3 4 5 6] /Extend [true false] /Function 4 0 R "
    "/Background [0 0 0 1] /AntiAlias true>> endobj\n"
    "9 0 obj <</ShadingType 1 /ColorSpace /DeviceCMYK /Matrix [2 0 0 2 0 7] /Function 4 0 R>> endobj\n"
    "trailer <</Root 1 0 R /Size 10>>\n";

/* A failed lookup is reported and gives NULL. Later checks compare the result with `==`, so they
   also expect repeated lookups of one number to give the same handle. */
static QOX_Obj Object(QOX_SDFDoc doc, uint32_t number) {
  QOX_Obj object = NULL;
  OK(QOX_SDFDocGetObj(doc, number, &object));
  return object;
}

/* Compares components 0 to 3 whatever the colour space uses, so callers must also know what the
   unused ones hold. The start value -1 lies outside the expected values, so a component that could
   not be read does not match. */
static bool Has(const QOX_ColorPt* color, double x, double y, double z, double w) {
  const double expected[] = {x, y, z, w};
  for (int i = 0; i < 4; ++i) {
    double value = -1;
    OK(QOX_ColorPtGet(color, i, &value));
    if (value < expected[i] - 1e-9 || value > expected[i] + 1e-9) return false;
  }
  return true;
}

static void Points(void) {
  QOX_ColorPt own, *heap = NULL;
  bool equal;
  double value;
  OK(QOX_ColorPtInit(1, 2, 3, 4, &own));
  OK(QOX_ColorPtCreate(&heap));
  CHECK(Has(heap, 0, 0, 0, 0));
  OK(QOX_ColorPtSet(heap, 1, 2, 3, 0));
  OK(QOX_ColorPtSetByIndex(heap, 3, 4));
  /* The heap point got its first three values from Set and its 4 by index, and must now equal the
     one filled by Init. */
  OK(QOX_ColorPtCompare(&own, heap, &equal));
  CHECK(equal);
  /* Six components make 5 the highest index. The assignment must carry all six over to a point
     that was set up with four values, and index 6 is the first to be refused. */
  OK(QOX_ColorPtSetColorantNum(heap, 6));
  OK(QOX_ColorPtSetByIndex(heap, 5, 7));
  OK(QOX_ColorPtAssign(&own, heap));
  OK(QOX_ColorPtGet(&own, 5, &value));
  CHECK(value == 7);
  FAILS(QOX_ColorPtGet(&own, 6, &value), "no component 6");
  OK(QOX_ColorPtDestroy(&own));
  OK(QOX_ColorPtDestroy2(heap));
}

static void Spaces(QOX_SDFDoc doc) {
  /* The three arrays run in parallel, so a new space needs an entry at the same place in each, and
     the loop bound has to grow with them. */
  QOX_Exception (*const create[])(QOX_ColorSpace*) = {QOX_ColorSpaceCreateDeviceGray, QOX_ColorSpaceCreateDeviceRGB,
                                                      QOX_ColorSpaceCreateDeviceCMYK, QOX_ColorSpaceCreatePattern};
  const uint32_t types[] = {QOX_ColorSpaceDeviceGray, QOX_ColorSpaceDeviceRGB, QOX_ColorSpaceDeviceCMYK,
                            QOX_ColorSpacePattern};
  const uint32_t components[] = {1, 3, 4, 0};
  QOX_ColorSpace space = NULL, other = NULL;
  QOX_ColorPt color;
  QOX_Obj object;
  uint32_t type, count;
  double low[4], range[4];
  for (int i = 0; i < 4; ++i) {
    OK(create[i](&space));
    OK(QOX_ColorSpaceGetType(space, &type));
    OK(QOX_ColorSpaceGetComponentNum(space, &count));
    CHECK(type == types[i] && count == components[i]);
    OK(QOX_ColorSpaceDestroy(space));
  }

  /* The nines make sure that InitColor really writes all four components of the CMYK start colour,
     which is black: 0 0 0 1. */
  OK(QOX_ColorPtInit(9, 9, 9, 9, &color));
  OK(QOX_ColorSpaceCreateDeviceCMYK(&space));
  OK(QOX_ColorSpaceInitColor(space, &color));
  CHECK(Has(&color, 0, 0, 0, 1));
  /* The last argument is the length of both arrays. CMYK needs four places, so 3 is refused. */
  OK(QOX_ColorSpaceInitComponentRanges(space, low, range, 4));
  CHECK(low[3] == 0 && range[3] == 1);
  FAILS(QOX_ColorSpaceInitComponentRanges(space, low, range, 3), "Component Range Sizes Incorrect");
  FAILS(QOX_ColorSpaceGetHighVal(space, (int32_t*)&count),
        "GetHighVal() can't be applied to this type of color space.");
  /* A device space has no alternate, yet the call succeeds and gives an empty space. Its type
     cannot be read and its object is NULL, but it can be assigned to and needs its own destroy. */
  OK(QOX_ColorSpaceGetAlternateColorSpace(space, &other));
  FAILS(QOX_ColorSpaceGetType(other, &type), "NULL ColorSpace");
  OK(QOX_ColorSpaceGetSDFObj(other, &object));
  CHECK(!object);
  OK(QOX_ColorSpaceAssign(other, space));
  OK(QOX_ColorSpaceGetType(other, &type));
  CHECK(type == QOX_ColorSpaceDeviceCMYK);
  OK(QOX_ColorSpaceDestroy(space));
  OK(QOX_ColorSpaceDestroy(other));
  OK(QOX_ColorSpaceDestroy(NULL));

  OK(QOX_ColorSpaceGetTypeFromObj(Object(doc, 6), &type));
  OK(QOX_ColorSpaceGetComponentNumFromObj(type, Object(doc, 6), &count));
  CHECK(type == QOX_ColorSpaceIndexed && count == 1);
  OK(QOX_ColorSpaceCreate(Object(doc, 6), &space));
  const uint8_t* table;
  int32_t highest;
  OK(QOX_ColorSpaceGetHighVal(space, &highest));
  OK(QOX_ColorSpaceGetLookupTable(space, &table));
  /* An entry has three bytes, one for each RGB component, so byte 4 is 1 * 3 + 1, the second
     component of entry 1. */
  CHECK(highest == 1 && table[4] == 255);
  OK(QOX_ColorSpaceGetBaseColor(space, 0, &color));
  /* Only three components come from the RGB table; the last 1 is left over from the CMYK start
     colour above. */
  CHECK(Has(&color, 1, 0, 0, 1));
  OK(QOX_ColorSpaceGetBaseColorSpace(space, &other));
  OK(QOX_ColorSpaceGetType(other, &type));
  CHECK(type == QOX_ColorSpaceDeviceRGB);
  OK(QOX_ColorSpaceDestroy(other));
  OK(QOX_ColorSpaceDestroy(space));
}

static void Inks(QOX_SDFDoc doc) {
  QOX_ColorSpace space = NULL;
  QOX_Function tint = NULL, same = NULL;
  QOX_ColorPt color;
  QOX_Obj object;
  bool is_all, is_none;
  int32_t type;
  uint32_t inputs, outputs;
  double in = .5, out[4];
  OK(QOX_ColorPtInit(1, 0, 0, 0, &color));
  OK(QOX_ColorSpaceCreate(Object(doc, 5), &space));
  OK(QOX_ColorSpaceGetSDFObj(space, &object));
  CHECK(object == Object(doc, 5));
  OK(QOX_ColorSpaceIsAll(space, &is_all));
  OK(QOX_ColorSpaceIsNone(space, &is_none));
  CHECK(!is_all && !is_none);
  /* Source and target are the same point, so the tint is replaced by its result: tint 1 gives the
     C1 of object 4. */
  OK(QOX_ColorSpaceConvert2CMYK(space, &color, &color));
  CHECK(Has(&color, 0, .5, 1, 0));
  /* The conversion has overwritten the tint, so it is set anew before each of the next two. Tint 0
     means no ink and gives white; the components that RGB and gray do not use keep their 0. */
  OK(QOX_ColorPtSet(&color, 0, 0, 0, 0));
  OK(QOX_ColorSpaceConvert2RGB(space, &color, &color));
  CHECK(Has(&color, 1, 1, 1, 0));
  OK(QOX_ColorPtSet(&color, 0, 0, 0, 0));
  OK(QOX_ColorSpaceConvert2Gray(space, &color, &color));
  CHECK(Has(&color, 1, 0, 0, 0));

  OK(QOX_ColorSpaceGetTintFunction(space, &tint));
  /* A function made from NULL is empty: it has no object and no type until something is assigned
     to it. */
  OK(QOX_FunctionCreate(NULL, &same));
  OK(QOX_FunctionGetSDFObj(same, &object));
  CHECK(!object);
  FAILS(QOX_FunctionGetType(same, &type), "NULL Function");
  OK(QOX_FunctionAssign(same, tint));
  /* The source goes before its copy is used, so the checks below show that `same` does not depend
     on the `tint` handle. */
  OK(QOX_FunctionDestroy(tint));
  OK(QOX_FunctionGetType(same, &type));
  OK(QOX_FunctionGetInputCardinality(same, &inputs));
  OK(QOX_FunctionGetOutputCardinality(same, &outputs));
  /* The function writes four outputs, so `out` needs at least that many places. Input .5 makes
     out[1] .5 * .5 = .25, which a double holds exactly. */
  OK(QOX_FunctionEval(same, &in, out));
  CHECK(type == QOX_FunctionExponential && inputs == 1 && outputs == 4 && out[1] == .25);
  OK(QOX_FunctionGetSDFObj(same, &object));
  CHECK(object == Object(doc, 4));
  OK(QOX_FunctionDestroy(same));
  OK(QOX_ColorSpaceDestroy(space));
}

static void Shadings(QOX_SDFDoc doc) {
  QOX_Shading axial = NULL, radial = NULL, plane = NULL;
  QOX_ColorSpace space = NULL;
  QOX_ColorPt color;
  QOX_Rect box;
  QOX_Matrix2D matrix;
  QOX_Obj object;
  int32_t type;
  bool flags[4];
  double c[6];
  OK(QOX_ColorPtInit(0, 0, 0, 0, &color));
  OK(QOX_ShadingGetTypeFromObj(Object(doc, 8), &type));
  CHECK(type == QOX_ShadingRadial);
  OK(QOX_ShadingCreate(Object(doc, 7), &axial));
  OK(QOX_ShadingCreate(Object(doc, 8), &radial));
  OK(QOX_ShadingCreate(Object(doc, 9), &plane));

  OK(QOX_ShadingGetCoords(axial, &c[0], &c[1], &c[2], &c[3]));
  CHECK(c[0] == 1 && c[3] == 4);
  /* Object 7 has no /Domain, so the parameter runs over the default range from 0 to 1. */
  OK(QOX_ShadingGetParamStart(axial, &c[0]));
  OK(QOX_ShadingGetParamEnd(axial, &c[1]));
  CHECK(c[0] == 0 && c[1] == 1);
  OK(QOX_ShadingHasBBox(axial, &flags[0]));
  OK(QOX_ShadingGetBBox(axial, &box));
  CHECK(flags[0] && box.y2 == 8 && box.mp_rect);
  OK(QOX_ShadingGetColor(axial, .5, &color));
  CHECK(Has(&color, 0, .25, .5, 0));
  FAILS(QOX_ShadingGetCoordsRadial(axial, &c[0], &c[1], &c[2], &c[3], &c[4], &c[5]),
        "GetCoords() can't be applied to this shading type");

  OK(QOX_ShadingGetCoordsRadial(radial, &c[0], &c[1], &c[2], &c[3], &c[4], &c[5]));
  /* A radial shading lists x, y and radius for each circle, so places 2 and 5 hold the two radii. */
  CHECK(c[2] == 3 && c[5] == 6);
  OK(QOX_ShadingIsExtendStart(radial, &flags[0]));
  OK(QOX_ShadingIsExtendEnd(radial, &flags[1]));
  OK(QOX_ShadingHasBackground(radial, &flags[2]));
  OK(QOX_ShadingGetAntialias(radial, &flags[3]));
  CHECK(flags[0] && !flags[1] && flags[2] && flags[3]);
  OK(QOX_ShadingGetBackground(radial, &color));
  CHECK(Has(&color, 0, 0, 0, 1));
  OK(QOX_ShadingGetBaseColorSpace(radial, &space));
  OK(QOX_ColorSpaceGetType(space, (uint32_t*)&type));
  CHECK(type == QOX_ColorSpaceDeviceCMYK);
  OK(QOX_ColorSpaceDestroy(space));

  /* Object 9 gives no /Domain either, which means 0 to 1 in both directions. m_v is the last
     number of its /Matrix. */
  OK(QOX_ShadingGetDomain(plane, &c[0], &c[1], &c[2], &c[3]));
  OK(QOX_ShadingGetMatrix(plane, &matrix));
  CHECK(c[0] == 0 && c[3] == 1 && matrix.m_v == 7);
  OK(QOX_ShadingGetColorForFunction(plane, 1, 0, &color));
  CHECK(Has(&color, 0, .5, 1, 0));

  /* `plane` changes from a function-based shading to the axial one and must keep answering after
     `axial` is gone. */
  OK(QOX_ShadingAssign(plane, axial));
  OK(QOX_ShadingDestroy(axial));
  OK(QOX_ShadingGetType(plane, &type));
  OK(QOX_ShadingGetSDFObj(plane, &object));
  CHECK(type == QOX_ShadingAxial && object == Object(doc, 7));
  OK(QOX_ShadingDestroy(plane));
  OK(QOX_ShadingDestroy(radial));
}

/* Opens a new filter for each use: the callers pass it straight to a library call and keep no
   handle with which to read or destroy it again. */
static QOX_Filter ProfileFilter(void) {
  QOX_Filter filter = NULL;
  const QOX_UString path = String(PROFILE);
  OK(QOX_FilterCreateMappedFileFromUString(path, &filter));
  QOX_UStringDestroy(path);
  return filter;
}

/* Converts full cyan without other inks and gives back component 1 of the RGB colour, the green
   one. It depends on the colour management in force at the call, which is what Profiles compares. */
static double PureCyan(void) {
  QOX_ColorSpace cmyk = NULL;
  QOX_ColorPt color;
  double red = -1;
  OK(QOX_ColorPtInit(1, 0, 0, 0, &color));
  OK(QOX_ColorSpaceCreateDeviceCMYK(&cmyk));
  OK(QOX_ColorSpaceConvert2RGB(cmyk, &color, &color));
  OK(QOX_ColorPtGet(&color, 1, &red));
  OK(QOX_ColorSpaceDestroy(cmyk));
  return red;
}

static void Profiles(QOX_SDFDoc doc) {
  const QOX_UString path = String(PROFILE), missing = String("/missing.icc");
  QOX_ColorSpace from_file = NULL, from_filter = NULL, from_buffer = NULL;
  uint32_t components;
  OK(QOX_ColorSpaceCreateICCFromFile(doc, path, &from_file));
  OK(QOX_ColorSpaceCreateICCFromFilter(doc, ProfileFilter(), &from_filter));
  OK(QOX_ColorSpaceGetComponentNum(from_filter, &components));
  CHECK(components == 4);
  /* The first 200 bytes of the PDF text serve as data that is no profile, so kDocument must stay
     at least that long. */
  FAILS(QOX_ColorSpaceCreateICCFromBuffer(doc, (const uint8_t*)kDocument, 200, &from_buffer), "Bad ICC profile");
  OK(QOX_ColorSpaceDestroy(from_file));
  OK(QOX_ColorSpaceDestroy(from_filter));

  /* Taken before any setting changes, as the value that managed colour has to return to. Without
     management the result is exactly .6784. */
  const double managed = PureCyan();
  OK(QOX_LumosaSetColorManagement(QOX_COLOR_NONE));
  CHECK(PureCyan() == .6784);
  OK(QOX_LumosaSetDefaultDeviceRGBProfile(missing)); /* nobody would use it */
  OK(QOX_LumosaSetColorManagement(QOX_COLOR_LCMS));
  OK(QOX_LumosaSetColorManagement(3));
  CHECK(PureCyan() == managed && managed != .6784);
  OK(QOX_LumosaSetDefaultDeviceCMYKProfile(path));
  OK(QOX_LumosaSetDefaultDeviceCMYKProfileFromFilter(ProfileFilter()));
  CHECK(PureCyan() == managed);
  /* The profile has four components, as checked above, so it cannot describe RGB. */
  FAILS(QOX_LumosaSetDefaultDeviceRGBProfileFromFilter(ProfileFilter()), "Bad profile");
  /* The same path was accepted while management was off; now the file has to be opened, and the
     call fails. */
  FAILS(QOX_LumosaSetDefaultDeviceRGBProfile(missing), "Unable to open file");
  QOX_UStringDestroy(path);
  QOX_UStringDestroy(missing);
}

int main(void) {
  QOX_SDFDoc doc = NULL;
  OK(QOX_LumosaInitialize(NULL));
  /* The size leaves out the zero byte that ends the C string. */
  OK(QOX_SDFDocCreateFromMemoryBuffer((const uint8_t*)kDocument, sizeof kDocument - 1, &doc));
  Points();
  Spaces(doc);
  Inks(doc);
  Shadings(doc);
  Profiles(doc);
  OK(QOX_SDFDocDestroy(doc));
  OK(QOX_LumosaTerminate());
  /* The count itself would not do as a result: an exit status keeps eight bits, so 256 failures
     would look like success. */
  return failures != 0;
}
