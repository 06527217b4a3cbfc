/*
 * Turns the source text of an image brush into an image object, made once for each pair of image
 * and colour profile.
 */
#include "convert/xps/brushes/BrushPictures.h"

#include "pdf/image/ImageImport.h"

namespace qox::XPS {

SDF::Obj& BrushPictures::Get(StringRef source, StringRef part) {
  StringRef rest = source.Trim("{} ");
  // Drops the word after the brace, so that "/a.jpg /profile.icc" remains.
  if (source.StartsWith("{")) rest = rest.SplitAtChar(' ').second.TrimStart(" ");
  const auto [name, profile_name] = source.StartsWith("{") ? rest.SplitAtChar(' ') : std::pair(rest, StringRef());
  QOX_REQUIRE(!name.empty(), "ImageBrush: ImageSource string could not be parsed.");
  const opc::Part& image = m_package.GetLinked(part, name);
  const StringRef profile_link = profile_name.TrimStart(" ");
  const opc::Part* const profile = profile_link.empty() ? nullptr : &m_package.GetLinked(part, profile_link);
  // Names of the parts found make the key, so links spelled differently share an image, while
  // another profile gives another one.
  const std::string key = image.Name().ToStdString() + (profile ? '\n' + profile->Name().ToStdString() : std::string());
  return m_images.Get(key, [&]() -> SDF::Obj& {
    SDF::Obj& made = *PDF::ImportImage(m_doc, image.Open(), nullptr, profile ? profile->Open() : nullptr);
    if (!made.FindObj("SMask")) made.PutBool("Interpolate", true);
    return made;
  });
}

}  // namespace qox::XPS
