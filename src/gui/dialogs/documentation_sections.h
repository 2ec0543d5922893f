#pragma once

#include <map>

#include "text/string.h"

class YBitmap;
class YControl;
class YStream;

/// Texts under names whose case and accents don't count. They lie in 32 buckets, and so one after
/// another in the pages that are written from them; keeping the order lets editions be compared.
struct YStringTableOrder {
  bool operator()(const YString& a, const YString& b) const;
};
using YStringTable = std::map<YString, YString, YStringTableOrder>;

/// What the sections of a page share.
struct YDocumentation {
  const YControl& subject;  // of the whole page
  YStream& page;
  const YBitmap& windowPicture;
  YString images;             // the folder with the pictures, "images" beside the page
  YStringTable controlTypes;  // what each type of control says about itself, as HTML
};

/// Writes a section on a control, each button in its caption and all that stands in it, and
/// collects the types of controls that it meets.
void YWriteControlDocumentation(YControl& control, YDocumentation& documentation);
