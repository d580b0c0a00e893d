import { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { TimeAxisOptions } from './timeAxisOptions.ts';

/** In pixels. Farther out than 2 ** 23, Chromium draws no lines, and nothing that is clipped. */
export const LONGEST_CONTENT = 8_380_000;
export const BORDER_WIDTH = 1;
/** The narrowest interval. */
export const DEFAULT_INTERVAL_WIDTH = 50;
export const DEFAULT_INTERVAL_HEIGHT = 21;
/** On each side of a label. */
export const DEFAULT_INTERVAL_PADDING = 4;

/** The options count less than the inline style. */
export function getBandStyle(options: TimeAxisOptions, inlineStyle: TimeAxisOptions['style']): CSSStyle {
  const { backgroundColor, borderColor } = options;
  const style = new CSSStyle({
    'background-color': backgroundColor,
    'border-color': borderColor,
    'border-width': BORDER_WIDTH,
  });
  style.parseInlineStyle(inlineStyle);
  return style;
}

export const getLabelStyle = ({ labelStyle }: TimeAxisOptions): CSSStyle => new CSSStyle(labelStyle);
