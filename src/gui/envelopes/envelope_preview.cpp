/*
 * Samples the envelope once per pixel column and joins the results into one line.
 */
#include "gui/envelopes/envelope_preview.h"

#include <vector>

#include "dsp/envelope/envelope.h"
#include "dsp/envelope/envelope_computer.h"
#include "gui/draw/drawer.h"
#include "gui/graphs/graph.h"

void DrawEnvelopePreview(const YEnvelope& envelope, YDrawer& drawer, YColorOp op) {
  const int32_t width = drawer.Width() - 2, height = drawer.Height() - 2;
  // The border takes two pixels each way; without a column left, values[0] below would not exist.
  if (width < 1 || height < 1) return;
  const YColor color = drawer.GetStdColor(YStdColor::Shape);
  const auto rows = YAxisMapping::Between(envelope.minY, envelope.maxY, height, 0);
  std::vector<double> values(static_cast<size_t>(width));
  // The last sample lies one step before maxX: a range from 0 to 1 over 100 columns ends at 0.99.
  YEnvelopeComputer(envelope).ComputeRange(values.data(), envelope.minX,
                                           (envelope.maxX - envelope.minX) / width, width);
  drawer.MoveToF({1, rows.ToPixel(values[0])});
  for (size_t i = 1; i < values.size(); ++i) {
    drawer.LineToF({static_cast<double>(i) + 1, rows.ToPixel(values[i])}, color, op);
  }
}
