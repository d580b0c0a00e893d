import { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { TimeAxisOptions } from './timeAxisOptions.ts';

/** In pixels. Beyond 2 ** 23, Chromium draws neither lines nor clipped content. */
export const MAX_CONTENT_LENGTH = 8_380_000;
export const BORDER_WIDTH = 1;
/** Minimum width of an interval. */
export const DEFAULT_INTERVAL_WIDTH = 50;
export const DEFAULT_INTERVAL_HEIGHT = 21;
/** Space on each side of a label. */
export const DEFAULT_INTERVAL_PADDING = 4;

/** The inline style takes precedence over the options. */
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
