/*
 * Builds the text nodes for pie slice labels, one variant for inside a slice and one for beside
 * the pie. Both take their text from the same generator, return undefined when it is empty, and
 * share one style function that is told where the label goes. Neither variant positions its label
 * or adds it to a container, so callers have to handle undefined and do both.
 */
import { ColorUtils } from '../../../../plx/style/colorUtils.ts';
import { CSSStyle } from '../../../../plx/style/cssStyle.ts';
import { BackgroundOutputText } from '../../../../plx/text/backgroundOutputText.ts';
import { MultilineText } from '../../../../plx/text/multilineText.ts';
import { OutputText } from '../../../../plx/text/outputText.ts';
import type { TextNode } from '../../../../plx/text/textNode.ts';
import { Agent } from '../../../../plx/util/agent.ts';
import { _parseLowHighArray } from '../../style/dataLabels.ts';
import { asStyle, getStyleDefaults, levelsOf } from '../../style/levels.ts';
import type { PieSlice } from '../pieSlice.ts';
import { generateSliceLabelString } from './sliceTexts.ts';

/** On a pattern, a label is only readable with its own background. */
const ON_PATTERN = { color: '#000000', backgroundColor: 'rgba(255,255,255,0.9)', borderRadius: '2px' };

function getStyle(slice: PieSlice, isInside: boolean): CSSStyle {
  const chart = slice.getPieChart().getChart();
  const { color, pattern, seriesIndex } = slice.getData();
  const { _dataLabelStyle, dataLabelStyle } = getStyleDefaults(chart);
  // Outside labels get no readable style, since they don't lie on the slice's color or pattern.
  // The high contrast entry below is then undefined too.
  const readableStyle = isInside
    ? new CSSStyle(pattern ? ON_PATTERN : { color: ColorUtils.getContrastingTextColor(color) })
    : undefined;
  // Order matters: later styles override earlier ones. The configured label styles can therefore
  // replace the contrasting color, except in high contrast mode, where the readable style is
  // repeated at the end to win over them.
  return CSSStyle.mergeStyles([
    asStyle(_dataLabelStyle),
    readableStyle,
    _parseLowHighArray(dataLabelStyle),
    _parseLowHighArray(levelsOf(chart, seriesIndex, 0).item?.labelStyle),
    Agent.isHighContrast() ? readableStyle : undefined,
  ]);
}

/** Creates a single-line label for the inside of a slice. Undefined if the slice has no text. */
export function createInsideLabel(slice: PieSlice): TextNode | undefined {
  const text = generateSliceLabelString(slice);
  if (!text) return undefined;
  const context = slice.getPieChart().getCtx();
  const style = getStyle(slice, true);
  // Plain output text is used only without a pattern, because the style for patterns includes a
  // background that has to be drawn behind the text.
  if (slice.getData().pattern) return new BackgroundOutputText(context, text, 0, 0, style);
  const label = new OutputText(context, text);
  label.setCSSStyle(style);
  return label;
}

/** Creates a label for the space beside the pie, where it can have several lines. */
export function createOutsideLabel(slice: PieSlice): MultilineText | undefined {
  const text = generateSliceLabelString(slice);
  if (!text) return undefined;
  const label = new MultilineText(slice.getPieChart().getCtx(), text);
  label.setCSSStyle(getStyle(slice, false));
  return label;
}
