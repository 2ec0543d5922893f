#pragma once

#include "text/data_block.h"
#include "text/string.h"

class YXMLItem;

/// The clipboard of the desktop: text for every program, and data in formats of our own, which go
/// by their names, for the other instances of our plug-ins.
///
/// What can't be read throws; so does everything while there are no windows.
namespace YClipboard {

void SetString(const YString& text);
YString GetString();

/// An empty block leaves the clipboard as it is.
void SetData(const YString& format, const YDataBlock& data);
YDataBlock GetData(const YString& format);

/// The same with a whole document.
void SetDocument(const YString& format, const YXMLItem& document);
void GetDocument(const YString& format, YXMLItem& document);

}  // namespace YClipboard
