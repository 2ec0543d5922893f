/*
 * Ties the things a style can supply to the strings that stand for them. Each enum is followed by
 * an array of its names in the same order and by a `GetIdentifiers` overload that wraps this
 * array. The enumerators have no explicit values, so they count from 0 and match the array by
 * position. Code that has a value of one of these enums reaches the right table by its type alone.
 * An enumerator and its string must therefore be added, moved or removed together.
 */
#pragma once

#include <cstdint>
#include <string_view>

#include "text/enum_identifiers.h"

/// What styles provide and controls ask for by name: in style files, window definitions and help
/// texts. The identifiers are stored, so they keep their spelling and their order.

enum class YStdIcon : int32_t {
  Left,
  Right,
  Up,
  Down,
  Add,
  Delete,
  MoveUp,
  MoveDown,
  Duplicate,
  Report,
  List,
  Eye,
  Plus,
  Minus,
  // The table has "mul" for this and "div" for the next, so a name can't be derived by writing the
  // enumerator in lower case.
  Multiply,
  Divide,
  Close,
  Maximize,
  Unmaximize,
  Minimize,
  Help,
  Collapse,
  Load,
  Save,
  SaveAs,
  DeleteFile,
  Directory,
  DirectoryUp,
  Cancel,
  Ok,
  Default,
  Enable,
  Pencil,
  Selector,
  Eraser,
  Arrow,
  ClipboardCopy,
  ClipboardPaste,
  Process,
  Play,
  Pause,
  ZoomIn,
  ZoomOut,
  ZoomDefault,
  Bullet1,
  Bullet2,
  Bullet3,
  // These three, 47 to 49, follow the order of `YCheckBoxState`, which starts at 0 and has shorter
  // names. Keep them adjacent and in step with it.
  CheckBoxOff,
  CheckBoxOn,
  CheckBoxGrayed,
  Web,
  Mail,
  Phone
};
// The string at position n belongs to the enumerator with the value n: `YStdIcon::Web` is 50, and
// the string at 50 is "www". The array takes its length from the list, so a name left out in the
// middle still compiles and shifts all later ones by one.
constexpr std::string_view kStdIconNames[] = {
    "left",          "right",          "up",        "down",        "add",     "delete",
    "moveup",        "movedown",       "duplicate", "report",      "list",    "eye",
    "plus",          "minus",          "mul",       "div",         "close",   "maximize",
    "unmaximize",    "minimize",       "help",      "collapse",    "load",    "save",
    "saveas",        "deletefile",     "directory", "directoryup", "cancel",  "ok",
    "default",       "enable",         "pencil",    "selector",    "eraser",  "arrow",
    "clipboardcopy", "clipboardpaste", "process",   "play",        "pause",   "zoomin",
    "zoomout",       "zoomdefault",    "bullet1",   "bullet2",     "bullet3", "checkboxoff",
    "checkboxon",    "checkboxgrayed", "www",       "mail",        "phone"};
// The parameter has no name because its value isn't read. Its type selects the overload, so any
// icon, even `YStdIcon{}`, leads to the same table.
constexpr YEnumIdentifiers GetIdentifiers(YStdIcon) {
  return YEnumIdentifiers(kStdIconNames);
}

/// The pictures of message windows.
enum class YStdBitmap : int32_t { Yes, No, Notice, Question, Exclamation };
// Positions hold within one enum only: "no" is 1 here, 5 among the cursors and 4 among the modal
// values. A stored number or name needs its enum to mean anything.
constexpr std::string_view kStdBitmapNames[] = {"yes", "no", "notice", "question", "exclamation"};
constexpr YEnumIdentifiers GetIdentifiers(YStdBitmap) {
  return YEnumIdentifiers(kStdBitmapNames);
}

// Arrow and Eraser are icons too, but with other values: Arrow is 0 here and 35 there. As scoped
// enums the two neither clash nor convert into each other without a cast.
enum class YStdCursor : int32_t {
  Arrow,
  Wait,
  Cross,
  IBeam,
  Link,
  No,
  Pen,
  Eraser,
  Selection,
  Move,
  Size,
  ArrowUpDown,
  ArrowLeftRight,
  Hollow
};
// The arrows with two heads are shortened: ArrowUpDown, 11, is "arrowud", and ArrowLeftRight, 12,
// is "arrowlr".
constexpr std::string_view kStdCursorNames[] = {"arrow", "wait",    "cross",   "ibeam",     "link",
                                                "no",    "pen",     "eraser",  "selection", "move",
                                                "size",  "arrowud", "arrowlr", "hollow"};
constexpr YEnumIdentifiers GetIdentifiers(YStdCursor) {
  return YEnumIdentifiers(kStdCursorNames);
}

// Normal comes first, so a value-initialized `YStdFont{}` is the normal font.
enum class YStdFont : int32_t { Normal, Bold, Italic, Small, Large1, Large2, Large3, Large4 };
constexpr std::string_view kStdFontNames[] = {"normal", "bold",   "italic", "small",
                                              "large1", "large2", "large3", "large4"};
constexpr YEnumIdentifiers GetIdentifiers(YStdFont) {
  return YEnumIdentifiers(kStdFontNames);
}

enum class YStdColor : int32_t { Text, Shape, Highlight, Light, Dark, Red, Green, Blue };
constexpr std::string_view kStdColorNames[] = {"text", "shape", "highlight", "light",
                                               "dark", "red",   "green",     "blue"};
constexpr YEnumIdentifiers GetIdentifiers(YStdColor) {
  return YEnumIdentifiers(kStdColorNames);
}

/// Lengths in pixels, and two levels of transparency.
enum class YStdSize : int32_t {
  LayoutSpace,
  ScrollerLayoutSpace,
  // For the content sizes the axis ends the enumerator but leads the string: ContentSpaceX is
  // "xspaceinmcontent".
  ContentSpaceX,
  ContentSpaceY,
  ContentBorderX,
  ContentBorderY,
  ListBoxItemHeight,
  ListBoxItemCheckBoxSize,
  TreeItemHeight,
  TreeItemCheckBoxSize,
  // This and the next one are the levels of transparency, at 10 and 11 in the midst of the
  // lengths. Code that scales sizes as pixels has to leave them out.
  AlphaEnabled,
  AlphaDisabled,
  TabSetLeftSize,
  TabSetRightSize,
  TabSetOverlapSize,
  MenuBarLeftSize,
  MenuBarRightSize,
  MenuBarOverlapSize,
  CheckBoxIconSize,
  MaxStdIconSizeX,
  MaxStdIconSizeY,
  MaxStdBitmapSizeX,
  MaxStdBitmapSizeY,
  HSplitterSize,
  VSplitterSize,
  WindowBorderSizeX,
  WindowBorderSizeY
};
// Some strings carry words that the enumerators lack, such as "deflayoutspace" for LayoutSpace and
// "defaulttreeitemheight" for TreeItemHeight. Renaming an enumerator is no reason to touch its
// string.
constexpr std::string_view kStdSizeNames[] = {"deflayoutspace",
                                              "scrollerlayoutspace",
                                              "xspaceinmcontent",
                                              "yspaceinmcontent",
                                              "xborderinmcontent",
                                              "yborderinmcontent",
                                              "defaultlistboxitemheight",
                                              "listboxitemcheckboxsize",
                                              "defaulttreeitemheight",
                                              "treeitemcheckboxsize",
                                              "alphaenabled",
                                              "alphadisabled",
                                              "tabsetleftsize",
                                              "tabsetrightsize",
                                              "tabsetoverlapsize",
                                              "menubarleftsize",
                                              "menubarrightsize",
                                              "menubaroverlapsize",
                                              "checkboxiconsize",
                                              "maxstdiconsizex",
                                              "maxstdiconsizey",
                                              "maxstdbitmapsizex",
                                              "maxstdbitmapsizey",
                                              "hsplittersize",
                                              "vsplittersize",
                                              "windowbordersizex",
                                              "windowbordersizey"};
constexpr YEnumIdentifiers GetIdentifiers(YStdSize) {
  return YEnumIdentifiers(kStdSizeNames);
}

/// How a control looks.
enum class YControlType : int32_t {
  Empty,
  NoBackground,
  Window,
  Panel,
  Control,
  Static,
  Button,
  CaptionButton,
  CheckBox,
  Tracker,
  Rotator,
  Knob,
  HScrollBar,
  VScrollBar,
  Edit,
  Switcher,
  ProgressBar,
  ListBox,
  TreeControl,
  TabSet,
  Menu,
  MenuBar
};
constexpr std::string_view kControlTypeNames[] = {
    "empty",       "nobackground",  "window",   "panel",    "control",     "static",
    "button",      "captionbutton", "checkbox", "tracker",  "rotator",     "knob",
    "hscrollbar",  "vscrollbar",    "edit",     "switcher", "progressbar", "listbox",
    "treecontrol", "tabset",        "menu",     "menubar"};
constexpr YEnumIdentifiers GetIdentifiers(YControlType) {
  return YEnumIdentifiers(kControlTypeNames);
}

enum class YCaptionType : int32_t { None, Small, Normal, Large };
constexpr std::string_view kCaptionTypeNames[] = {"none", "small", "normal", "large"};
constexpr YEnumIdentifiers GetIdentifiers(YCaptionType) {
  return YEnumIdentifiers(kCaptionTypeNames);
}

// Off and On are 0 and 1, so a cast from bool gives the matching state; Grayed, 2, has to be
// chosen explicitly.
enum class YCheckBoxState : int32_t { Off, On, Grayed };
constexpr std::string_view kCheckBoxStateNames[] = {"off", "on", "grayed"};
constexpr YEnumIdentifiers GetIdentifiers(YCheckBoxState) {
  return YEnumIdentifiers(kCheckBoxStateNames);
}

/// How a window was closed.
enum class YModalValue : int32_t { None, Ok, Cancel, Yes, No };
constexpr std::string_view kModalValueNames[] = {"none", "ok", "cancel", "yes", "no"};
constexpr YEnumIdentifiers GetIdentifiers(YModalValue) {
  return YEnumIdentifiers(kModalValueNames);
}
