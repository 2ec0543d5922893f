#include "gui/forms/form_services.h"

#include "gui/dialogs/skinned_windows.h"

namespace {

YXMLItem LoadForm(const YString& name) {
  YXMLItem form;
  form.LoadFromFile(YString(FORMS "/") + name);
  return form;
}

TEST(Forms, ShowEverything) {
  for (const char* const skin : {"Silver", "Default"}) {
    for (const int factor : {1, 2}) {
      const SkinnedWindows windows(YString::FromLiteral(skin), std::make_unique<YFormServices>(),
                                   {1400, 960}, factor);
      YControl window(nullptr, "form");
      window.InitializeWindow(nullptr, "Form", {1, 1});
      window.LoadProperties(LoadForm("everything.xml"));
      window.ShowModeless();
      windows.desktop->Run();
      KeepScreen(*windows.desktop, std::string("form-") + skin + (factor == 2 ? "-2" : ""));
    }
  }
}

}  // namespace
