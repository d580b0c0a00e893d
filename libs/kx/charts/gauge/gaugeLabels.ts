import { renderEmptyText as renderMessage } from '../../plx/component/emptyText.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { Container } from '../../plx/scene/container.ts';
import type { Context } from '../../plx/scene/context.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { HorizontalAlignment } from '../../plx/text/alignment.ts';
import { OutputText } from '../../plx/text/outputText.ts';
import { TextUtils } from '../../plx/text/textUtils.ts';
import type { GaugeOptions } from './gaugeOptions.ts';
import { asStyle } from './gaugeStyle.ts';
import { getFormattedMetricLabel } from './gaugeTexts.ts';

type VerticalAlignment = 'top' | 'middle' | 'bottom';

/** Alignment of a text in its box. */
export interface TextAlignment {
  readonly horizontal?: HorizontalAlignment;
  readonly vertical?: VerticalAlignment;
}

export const TEXT_COLOR = 'var(--ink, #191a25)';

const shares = { left: 0, top: 0, center: 0.5, middle: 0.5, right: 1, bottom: 1 } as const;

/** Returns the font size at which all texts fit into the box, unless that would be too small to read. */
export function calcLabelFontSize(context: Context, texts: readonly string[], style: CSSStyle, box: Rectangle): string {
  const widest = texts.toSorted(
    (one, other) =>
      TextUtils.getTextStringWidth(context, other, style) - TextUtils.getTextStringWidth(context, one, style),
  )[0];
  return TextUtils.getOptimalFontSize(context, widest ?? '', style, box);
}

/**
 * Draws the text into the box, and truncates it to at least `minChars` characters if necessary. Returns whether it
 * fits.
 */
function fit(
  container: Container,
  text: string,
  style: CSSStyle,
  { x, y, w, h }: Rectangle,
  { horizontal = 'center', vertical = 'middle' }: TextAlignment,
  minChars: number,
): boolean {
  if (w <= 0 || h <= 0) return false;
  const node = new OutputText(container.getCtx(), text, x + w * shares[horizontal], y + h * shares[vertical]);
  node.setCSSStyle(style);
  node.setHorizAlignment(horizontal);
  node.setVertAlignment(vertical);
  return TextUtils.fitText(node, w, h, container, minChars);
}

function addColorAndSize(
  context: Context,
  base: CSSStyle,
  color: string | undefined,
  texts: readonly string[],
  box: Rectangle,
) {
  const style = base.clone();
  if (!style.getStyle(CSSStyle.COLOR)) style.setStyle(CSSStyle.COLOR, color ?? TEXT_COLOR);
  if (!style.getFontSize()) style.setStyle(CSSStyle.FONT_SIZE, calcLabelFontSize(context, texts, style, box));
  return style;
}

export function renderEmptyText(container: Container, options: GaugeOptions, width: number, height: number): void {
  const text = options.emptyText ?? options.translations?.labelNoData;
  const style = asStyle(options._statusMessageStyle);
  if (text) renderMessage(container, text, new Rectangle(0, 0, width, height), undefined, style);
}

export function renderLabel(
  container: Container,
  { label }: GaugeOptions,
  box: Rectangle,
  color?: string,
  alignment: TextAlignment = {},
): boolean {
  const text = label?.text;
  if (!text) return false;
  const style = addColorAndSize(container.getCtx(), asStyle(label.style), color, [text], box);
  return fit(container, text, style, box, alignment, 1);
}

/**
 * Shows a number in full or not at all. In a ring, the font size is the same for all values, so that it doesn't jump
 * when the value changes.
 */
export function renderMetricLabel(
  container: Container,
  options: GaugeOptions,
  box: Rectangle,
  color?: string,
  alignment: TextAlignment = {},
  isCircular = false,
): boolean {
  const { metricLabel, min, max } = options;
  if (metricLabel?.rendered === 'off') return false;
  const text = getFormattedMetricLabel(options);
  const ends = isCircular ? [min, max].map((value) => getFormattedMetricLabel(options, value)) : [];
  const style = addColorAndSize(container.getCtx(), asStyle(metricLabel?.style), color, [text, ...ends], box);
  return fit(container, text, style, box, alignment, text.length);
}
