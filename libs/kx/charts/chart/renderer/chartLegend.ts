/*
 * Decides whether a chart gets a legend, at which side and how large, and draws it into the room
 * that is still free. The sections are settled first, because without them nothing else is
 * computed. The side then determines which dimension of the space limits the legend, and the
 * legend is measured before it joins the container. The caller gets back a handle for one later
 * step: once the axes have fixed the plot area, a legend beside it can be centered on it.
 */
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Container } from '../../../plx/scene/container.ts';
import { LayoutUtils } from '../../../plx/util/layoutUtils.ts';
import { Legend } from '../../legend/legend.ts';
import type { LegendOptions, LegendSection } from '../../legend/legendOptions.ts';
import type { Chart } from '../chart.ts';
import { ChartDefaults } from '../chartDefaults.ts';
import { isFunnel, isOverview, isPyramid, isSpark, isStock } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import { getSeriesIndices, getSeriesItem } from '../data/items.ts';
import { getHideAndShowBehavior, getHoverBehavior } from '../interactionOptions.ts';
import { getHoverBehaviorDelay, getSizeInPixels } from '../style/sizes.ts';
import { getLegendItems } from './legendItems.ts';

type Side = 'start' | 'end' | 'top' | 'bottom';

/** Minimum width and aspect ratio of a chart for a legend beside the plot area. On phones the legend is below. */
const WIDE_CHART = { width: 600, ratio: 1.5 } as const;
/**
 * Maximum size of the legend, as a share of the chart's width or height. A longer legend scrolls, so that the plot area
 * stays large enough.
 */
const MAX_SIZE = { beside: '50%', below: '33%' } as const;

/** Returns no sections if the chart needs no legend, such as for a single series. */
function getSections(chart: ChartView): readonly LegendSection[] {
  const { rendered = 'auto', sections } = chart.getOptions().legend ?? {};
  // These cases come before the check for explicit sections, so even sections given in the options
  // don't show in a spark or overview chart.
  if (rendered === 'off' || isSpark(chart) || isOverview(chart)) return [];
  if (sections) return sections;
  const items = getLegendItems(chart);
  // One series that asks to be displayed is enough to bring back a legend that would otherwise be
  // left out, and it then lists all items.
  const isRequested =
    rendered === 'on' ||
    getSeriesIndices(chart).some((series) => getSeriesItem(chart, series)?.displayInLegend === 'on');
  const isUnnecessary = isFunnel(chart) || isPyramid(chart) || isStock(chart) || items.length < 2;
  return isUnnecessary && !isRequested ? [] : [{ items }];
}

export function getLegendSide(chart: ChartView, { w, h }: Pick<Rectangle, 'w' | 'h'>): Side {
  const { position = 'auto' } = chart.getOptions().legend ?? {};
  if (position !== 'auto') return position;
  // At 800 by 500 the legend goes beside the plot area, because 800 exceeds 1.5 * 500 = 750. At
  // 800 by 600 the limit is 900, so it goes below.
  return w >= WIDE_CHART.width && w > WIDE_CHART.ratio * h ? 'end' : 'bottom';
}

function getLegendOptions(chart: Chart, sections: readonly LegendSection[], side: Side): LegendOptions {
  const options = chart.getOptions();
  // Takes out the settings that are handled here, so that the spread below passes on only the
  // rest.
  const { rendered, position, size, maxSize, ...legendOptions } = options.legend ?? {};
  const isHorizontalLegend = side === 'top' || side === 'bottom';
  // The order matters: the user's legend options can replace `halign`, but not the values after
  // the spread, which have to agree with the chosen side and the state of the chart.
  const result: LegendOptions = {
    halign: isHorizontalLegend ? 'center' : 'start',
    ...legendOptions,
    orientation: isHorizontalLegend ? 'horizontal' : 'vertical',
    position: side,
    sections,
    hiddenCategories: options.hiddenCategories ?? [],
    highlightedCategories: options.highlightedCategories ?? [],
    hideAndShowBehavior: getHideAndShowBehavior(chart),
    hoverBehavior: getHoverBehavior(chart),
    hoverBehaviorDelay: getHoverBehaviorDelay(chart),
    drilling: options.drilling === 'on' || options.drilling === 'seriesOnly' ? 'on' : 'off',
  };
  if (options.highlightMatch) result.highlightMatch = options.highlightMatch;
  if (options.translations) result.translations = options.translations;
  return result;
}

/** A legend at one side of the chart. */
export class PlacedLegend {
  readonly #legend: Legend;
  readonly #isBeside: boolean;

  constructor(legend: Legend, isBeside: boolean) {
    this.#legend = legend;
    this.#isBeside = isBeside;
  }

  /** Centers a legend beside the chart vertically on the plot area, without the axes. */
  alignTo({ y, h }: Rectangle): void {
    // With y = 40 and h = 300, a legend 100 high moves to 140. One 400 high would get -10, and the
    // limit of 0 keeps its top from being cut off.
    if (this.#isBeside) this.#legend.setTranslateY(Math.max(0, y + (h - this.#legend.getHeight()) / 2));
  }
}

export function renderChartLegend(chart: Chart, container: Container, space: Rectangle): PlacedLegend | undefined {
  const sections = getSections(chart);
  if (sections.length === 0) return undefined;
  const side = getLegendSide(chart, space);
  const isBeside = side === 'start' || side === 'end';
  const { size, maxSize = isBeside ? MAX_SIZE.beside : MAX_SIZE.below } = chart.getOptions().legend ?? {};
  const { legendGapWidth, legendGapHeight } = chart.getOptions().layout ?? {};
  const gap = isBeside
    ? ChartDefaults.getGapWidth(chart, legendGapWidth)
    : ChartDefaults.getGapHeight(chart, legendGapHeight);
  // Depth is the dimension that the legend takes away from the plot area: its width beside the
  // chart, its height above or below.
  const depth = getSizeInPixels(size ?? maxSize, isBeside ? space.w : space.h);
  const [maxWidth, maxHeight] = isBeside ? [depth, space.h] : [space.w, depth];

  const legend = new Legend(chart.getCtx(), chart.processEvent);
  const options = getLegendOptions(chart, sections, side);
  const preferredSize = legend.getPreferredSize(options, maxWidth, maxHeight);
  // An explicit size is used in full, even if the content needs less. A maximum only limits the
  // measured size, which is rounded up so that the content still fits.
  const width = isBeside && size !== undefined ? depth : Math.ceil(preferredSize.w);
  const height = !isBeside && size !== undefined ? depth : Math.ceil(preferredSize.h);
  // The legend has no parent yet, so it must be destroyed here. Nothing has been taken from the
  // space at this point.
  if (preferredSize.w <= 0 || preferredSize.h <= 0) {
    legend.destroy();
    return undefined;
  }
  container.addChild(legend);
  legend.render(options, width, height);
  LayoutUtils.position(space, side, legend, width, height, gap);
  chart.legend = legend;
  return new PlacedLegend(legend, isBeside);
}
