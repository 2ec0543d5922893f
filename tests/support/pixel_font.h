#pragma once

#include <string>

#include "text/data_block.h"

/// A font made of pixels, in which every width can be reckoned in the head: letters take 4 pixels
/// and spaces 2, and a line is 8 high, 6 of them above the base line. Each letter is a dot over a
/// bar:
///
///     .#.
///     ###
inline YDataBlock MakePixelFont() {
  std::string text =
      "STARTFONT 2.1\nFONT Pixels\nSIZE 8 72 72\nFONTBOUNDINGBOX 3 2 0 0\n"
      "STARTPROPERTIES 5\nFAMILY_NAME \"Pixels\"\nPIXEL_SIZE 8\nPOINT_SIZE 80\n"
      "FONT_ASCENT 6\nFONT_DESCENT 2\nENDPROPERTIES\nCHARS 27\n";
  const auto add = [&](char character, int width, const char* box) {
    text += "STARTCHAR c" + std::to_string(character) + "\nENCODING " + std::to_string(character) +
            "\nSWIDTH 500 0\nDWIDTH " + std::to_string(width) + " 0\n" + box + "ENDCHAR\n";
  };
  add(' ', 2, "BBX 0 0 0 0\nBITMAP\n");
  for (char letter = 'a'; letter <= 'z'; ++letter) add(letter, 4, "BBX 3 2 0 0\nBITMAP\n40\nE0\n");
  text += "ENDFONT\n";
  return YDataBlock({text.begin(), text.end()});
}
