#pragma once

#include "gui/style/textured_style.h"
#include "io/files/file_stream.h"
#include "support/printers.h"

/// A skin that the product ships. A test may change its definition before a style loads it.
class Skin {
 public:
  explicit Skin(const YString& name = "Silver") {
    YStdFileStream file(YString(SKINS "/") + name + ".yrf", YOpenRead);
    archive_.Open(file);
  }
  YXMLItem& Definition() { return archive_.GetIndex(); }
  Skin& Resize(double factor) {
    Definition().SetAttributeDouble("ResizeX", factor);
    Definition().SetAttributeDouble("ResizeY", factor);
    return *this;
  }
  void SaveTo(YStream& file) { archive_.Save(file); }
  void LoadInto(YStyle& style) {
    YMemoryStream file;
    SaveTo(file);
    file.Seek(0);
    style.LoadResources(file);
  }

 private:
  YResourceArchive archive_;
};
