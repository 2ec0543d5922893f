/*
 * Writes the help on a control and its children as an HTML page and can open it in the browser.
 * `WritePage` lists the pictures of the old page, opens the new one, deletes those pictures,
 * copies the window's image and then writes the parts in reading order. The sections fill the
 * table of control types, so that table can only be written after them. `YSaveDocumentation` picks
 * a path and lets errors through, while the other two entry points show a `YException` to the
 * user.
 */
#include "gui/dialogs/documentation_page.h"

#include "gui/dialogs/documentation_sections.h"
#include "gui/draw/bitmap.h"
#include "gui/window/window_state.h"
#include "gui/window/windows.h"
#include "io/files/execute.h"
#include "io/files/file.h"
#include "io/files/file_stream.h"
#include "io/files/path.h"
#include "library/module.h"
#include "text/exception.h"
#include "text/formatter.h"
#include "text/string_list.h"

namespace {

/// Whoever ships the product may lay these beside its help texts. They become part of every page.
constexpr char kIntroduction[] = "Introduction.htm";
constexpr char kMIDI[] = "GENDOC_MIDI.txt";
constexpr char kChapter[] = "Chapter{0}.htm";  // from 1 to 9
constexpr char kEnding[] = "Ending.htm";

/// Finds the pictures that a page shows in the folders where we save ours. Others may lie there,
/// too, so that nothing else tells which ones belong to the page.
YStringList FindPictures(const YString& pagePath) {
  YStringList pictures;
  if (!YFile::Exists(pagePath)) return pictures;
  YStdFileStream file(pagePath, YOpenRead);
  const YString page = file.ReadAllText();
  const YString start = "<img src=\"images/";
  for (int32_t at = 0; (at = page.Find(start, at)) >= 0;) {
    at += start.Length();
    const YString picture = page.Mid(at, page.FindChar(u'"', at) - at);
    const int32_t slash = picture.ReverseFindChar(u'/');
    // Accepts `x.png` and `controls/x.png`, the two forms that the sections write. In
    // `controls/old/x.png` the part before the last slash is `controls/old`, so that file is left
    // alone, as is one reached through `../`. New subfolders for pictures must be added here, or
    // their files stay behind.
    const bool isOurFolder = slash < 0 || picture.Mid(0, slash) == "controls";
    if (isOurFolder && YPath::GetExtension(picture) == "png") pictures.Append(picture);
  }
  return pictures;
}

void DeletePictures(const YString& folder, const YStringList& pictures) {
  for (const YString& picture : pictures) {
    const YString path = YPath::Combine(folder, picture);
    // A group whose title holds an icon shows its file twice, so a name can be listed twice; by
    // the second time the file is gone.
    if (!YFile::Exists(path) || YFile::DirectoryExists(path)) continue;
    guarded("YGenerateDocumentation", [&] { YFile::Delete(path); });
  }
}

void AppendShipped(const YString& name, YStream& page) {
  const YString path = YPath::Combine(YModule::GetDocumentationPath(), name);
  // A file that isn't there adds nothing, so chapter numbers may have gaps.
  if (YFile::Exists(path)) YStdFileStream(path, YOpenRead).CopyTo(page);
}

void WriteControlTypes(const YStringTable& types, YStream& page) {
  page.WriteLine("\n\n\n\n<br /><h1>Control specification</h1><br />\n");
  page.WriteLine(
      Translate("<p>Here we will discuss the general properties of all application controls. As a "
                "most important rule you should note, that you can always use any question mark "
                "button or F1 key with mouse cursor at a specified control to get detailed "
                "information about what it does and how to use it. If the F1 key does not work, it "
                "is possible that some other application is using it, so please try holding Ctrl, "
                "Alt, Shift or any combination.</p>"));
  for (const auto& [name, text] : types) page.WriteLine(text + "\n\n");
}

void WritePage(YControl& control, const YString& path) {
  // The names come from the text of the old page, so they must be read before that file is opened
  // for writing.
  const YStringList oldPictures = FindPictures(path);
  YStdFileStream page(path, YOpenWrite | YOpenCreate);
  const YString images = YPath::CombineWithDirectoryOf(path, "images");
  // This comes before any new picture is saved, to free the old names. Were `a.png` still there,
  // the new one would become `a0.png`, and each run would leave more files behind.
  DeletePictures(images, oldPictures);
  YFile::CreatePath(images);
  YBitmap picture;
  // One image of the whole window serves all sections, which cut their controls out of it.
  YWindows::GetInstance()->GetWindowSystem().CopyWindowImage(*control.rootWindow, picture);

  page.WriteLine(
      "<!DOCTYPE HTML PUBLIC \"-//W3C//DTD HTML 4.01 Transitional//EN\">\n"
      "<?xml version=\"1.0\" encoding=\"utf-8\"?><html xmlns=\"http://www.w3.org/1999/xhtml\">\n"
      "<head>\n"
      "<meta http-equiv=\"Content-Type\" content=\"text/html; charset=utf-8\" />");
  page.WriteLine("<title>" + YModule::GetName() + "</title>");
  page.WriteLine(YModule::LoadDocumentation("DTAGS"));
  page.WriteLine(
      "<link rel=\"stylesheet\" href=\"styles.css\" type=\"text/css\" />\n</head>\n<body>");
  AppendShipped(kIntroduction, page);
  page.WriteLine(YModule::LoadDocumentation("DBEGIN"));
  if (control.standsForProduct) page.WriteLine(YModule::LoadDocumentation("DBEGINMAIN"));

  YDocumentation documentation{control, page, picture, images, {}};
  YWriteControlDocumentation(control, documentation);
  AppendShipped(kMIDI, page);
  for (int32_t i = 1; i <= 9; ++i) AppendShipped(YFormat(kChapter, i), page);
  // A window without an owner gets this part even if the table is empty, one with an owner only if
  // the subject itself has named its type.
  if (!control.Window().owner || !documentation.controlTypes.empty())
    WriteControlTypes(documentation.controlTypes, page);

  page.WriteLine(YModule::LoadDocumentation("DEND"));
  AppendShipped(kEnding, page);
  page.WriteLine("</body>");
  page.Close();
}

template <class Action>
void ShowFailure(YControl& control, Action action) {
  // Only `YException` is caught; anything else goes on to the caller.
  try {
    action();
  } catch (const YException& error) {
    YWindows::GetInstance()->GetServices().ShowError(error.message, &control);
  }
}

}  // namespace

void YGenerateDocumentation(YControl& control, const YString& path) {
  ShowFailure(control, [&] { WritePage(control, path); });
}

YString YSaveDocumentation(YControl& control) {
  YString name = control.identifier;
  name.Replace("Kestova ", "");
  name = YPath::MakeFileName(name);
  // Checked last, since cutting the prefix or making a file name may leave nothing. Controls that
  // end up with the same name share one page, and the later one replaces the earlier.
  if (name.IsEmpty()) name = "IDNotDefined";
  const YString folder = YPath::Combine(YModule::GetOwnDataPath(), "Documentations/" + name);
  YFile::CreatePath(folder);
  const YString page = YPath::Combine(folder, name + "_documentation.htm");
  WritePage(control, page);
  return page;
}

void YOpenDocumentation(YControl& control, const YString& saved) {
  ShowFailure(control,
              [&] { YFile::ExecuteWWW(saved.IsEmpty() ? YSaveDocumentation(control) : saved); });
}
