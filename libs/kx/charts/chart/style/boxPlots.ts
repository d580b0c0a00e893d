/*
 * Resolves the complete look of one box plot item from the options of the item, its series and the
 * chart's defaults. Colors that aren't set are derived from the item's color, which comes from the
 * shared color functions, so box plots match the other shapes of the chart.
 */
import { ColorUtils } from '../../../plx/style/colorUtils.ts';
import { CSSStyle } from '../../../plx/style/cssStyle.ts';
import { JsonUtils } from '../../../plx/util/jsonUtils.ts';
import type { BoxPlotStyle } from '../chartOptions.ts';
import type { ChartView } from '../contract.ts';
import { getBorderColor, getBorderWidth, getColor, getPattern, getSeriesEffect } from './colors.ts';
import { asStyle, levelsOf } from './levels.ts';

/**
 * The names are prefixes of option keys: `whisker` selects `whiskerStyle`. A new part needs a
 * matching option in the box plot style.
 */
type LinePart = 'whisker' | 'whiskerEnd' | 'median';

export interface BoxPlotLook extends BoxPlotStyle {
  readonly _color: string;
  readonly q2Color: string;
  readonly q3Color: string;
  readonly _q2Pattern: string | undefined;
  readonly _q3Pattern: string | undefined;
  readonly borderColor: string;
  readonly borderWidth: number;
  readonly whiskerStyle: CSSStyle;
  readonly whiskerEndStyle: CSSStyle;
  readonly medianStyle: CSSStyle;
}

/** Returns a line style with this color, unless the style sets its own. */
export function _setBoxPlotDefaultLineColor(style: BoxPlotStyle, part: LinePart, color: string): CSSStyle {
  return CSSStyle.mergeStyles([new CSSStyle({ stroke: color }), asStyle(style[`${part}Style`])]);
}

export function getBoxPlotStyleOptions(chart: ChartView, seriesIndex: number, group: number): BoxPlotLook {
  const { item, series, defaults } = levelsOf(chart, seriesIndex, group);
  const style = JsonUtils.merge(item?.boxPlot, JsonUtils.merge(series?.boxPlot, defaults.boxPlot ?? {}));
  const color = getColor(chart, seriesIndex, group);
  // The pattern counts only if the chart's series effect is `pattern`; with other effects, even a
  // pattern set on the item isn't used here. Both halves of the box share it.
  const pattern = getSeriesEffect(chart) === 'pattern' ? getPattern(chart, seriesIndex, group) : undefined;
  const lighter = ColorUtils.getBrighter(color, 0.8);
  const lineColor = ColorUtils.getDarker(color, 0.1);
  // The spread has to come first, because the resolved values below replace raw options of the
  // same name, such as `medianStyle`.
  return {
    ...style,
    _color: color,
    q2Color: style.q2Color ?? lighter,
    q3Color: style.q3Color ?? lighter,
    _q2Pattern: pattern,
    _q3Pattern: pattern,
    borderColor: getBorderColor(chart, seriesIndex, group) ?? color,
    borderWidth: getBorderWidth(chart, seriesIndex, group),
    whiskerStyle: _setBoxPlotDefaultLineColor(style, 'whisker', lineColor),
    whiskerEndStyle: _setBoxPlotDefaultLineColor(style, 'whiskerEnd', lineColor),
    medianStyle: _setBoxPlotDefaultLineColor(style, 'median', lineColor),
  };
}
