/*
 * Turns styles given as CSS text, plain objects or CSSStyle instances into one form, and combines
 * a layer's look with the defaults. Border and background leave the CSS because they are drawn as
 * stroke and fill.
 */
import { CSSStyle } from '../plx/style/cssStyle.ts';
import type { Css } from '../plx/style/styleText.ts';
import type { AreaLayerOptions, MapStyle, MapStyleDefaults } from './mapOptions.ts';

/** Style of the map's areas that have no data. */
export interface AreaLook {
  readonly border: string | undefined;
  readonly background: string | undefined;
  readonly css: Css | undefined;
  readonly label: CSSStyle;
}

export const toCss = (style: string | Css | undefined): Css =>
  typeof style === 'string' ? CSSStyle.cssStringToObject(style) : (style ?? {});

export const toStyle = (style: MapStyle | undefined): CSSStyle =>
  style instanceof CSSStyle ? style : new CSSStyle(style);

const toText = (value: Css[string]) => (value === null || value === undefined ? undefined : String(value));

/** Merges the style of the layer with the defaults of all maps. */
export function readAreaLook(layer: AreaLayerOptions, defaults: MapStyleDefaults = {}): AreaLook {
  // Later spreads win, so the layer beats the defaults. On each level areaSvgStyle replaces
  // areaStyle as a whole: with both set, a borderColor given only in areaStyle is lost.
  const { borderColor, backgroundColor, ...css } = {
    ...defaults._areaStyle,
    ...toCss(defaults.areaSvgStyle ?? defaults.areaStyle),
    ...toCss(layer.areaSvgStyle ?? layer.areaStyle),
  };
  return {
    border: toText(borderColor),
    background: toText(backgroundColor),
    css: Object.keys(css).length > 0 ? css : undefined,
    label: CSSStyle.mergeStyles([toStyle(defaults.labelStyle), toStyle(layer.labelStyle)]),
  };
}
