/*
 * Gives a scrollable chart its scrollbars or its overview chart, in two steps. First,
 * `reserveScrollbars` creates or reuses the controls, takes room for them from the available space
 * and stores them on the chart. Once the axes are laid out, `renderScrollbars` draws them along
 * the final plot area with the sizes reserved before. The controls live on the chart between
 * renderings, so that a drag can go on while new data is drawn.
 */
import { SimpleScrollbar } from '../../../plx/controls/simpleScrollbar.ts';
import { Dimension } from '../../../plx/geom/dimension.ts';
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { OverviewOptions } from '../../../plx/overview/overviewOptions.ts';
import type { Container } from '../../../plx/scene/container.ts';
import { Agent } from '../../../plx/util/agent.ts';
import { LayoutUtils } from '../../../plx/util/layoutUtils.ts';
import type { Chart } from '../chart.ts';
import { isHorizontal } from '../chartTypes.ts';
import type { ChartAxisView } from '../contract.ts';
import {
  isHorizScrollbarSupported,
  isScrollable,
  isVertScrollbarSupported,
  isZoomable,
} from '../interactionOptions.ts';
import { ChartOverview } from '../overview/chartOverview.ts';
import type { RangePart } from '../parts.ts';
import { getStyleDefaults } from '../style/levels.ts';
import { getOverviewHeight, isOverviewRendered } from '../style/sizes.ts';

const GAP = { overview: 10, scrollbar: 8 } as const;

const DIMMED = 'var(--sky, #eef0f5)';

/** The overview chart is visible through the window, and dimmed beside it. */
const look: OverviewOptions = {
  animationOnClick: 'off',
  style: {
    overviewBackgroundColor: 'none',
    leftFilterPanelColor: DIMMED,
    rightFilterPanelColor: DIMMED,
    windowBackgroundAlpha: 0,
    timeAxisBarAlpha: 0,
  },
};

/** Sizes of the scrollbars or the overview chart. Their length is only final when the axes are laid out. */
interface ReservedSizes {
  /**
   * Of this size, only the height is used for drawing, and of the vertical one only the width. The
   * length comes from the plot area.
   */
  readonly horizontal: Dimension;
  readonly vertical: Dimension;
}

/** Reserves room for scrollbars, or for the overview chart. */
export function reserveScrollbars(chart: Chart, container: Container, space: Rectangle): ReservedSizes {
  const none = new Dimension();
  if (!isScrollable(chart)) return { horizontal: none, vertical: none };
  return {
    horizontal: isHorizScrollbarSupported(chart) ? reserveBelow(chart, container, space) : none,
    vertical: isVertScrollbarSupported(chart) ? reserveBeside(chart, container, space) : none,
  };
}

/** Returns the scrollbar that the user is dragging, or a new one. */
const reuseOrCreateScrollbar = (chart: Chart, existing: RangePart | undefined): SimpleScrollbar =>
  existing instanceof SimpleScrollbar ? existing : new SimpleScrollbar(chart.getCtx(), chart.processEvent);

function reserveBelow(chart: Chart, container: Container, space: Rectangle): Dimension {
  // The overview chart replaces the scrollbar below the chart, so only one of them is created.
  if (!isOverviewRendered(chart)) {
    const bar = reuseOrCreateScrollbar(chart, chart.xScrollbar);
    const size = new Dimension(space.w, getStyleDefaults(chart)._scrollbarHeight);
    container.addChild(bar);
    LayoutUtils.position(space, 'bottom', bar, size.w, size.h, GAP.scrollbar);
    chart.xScrollbar = bar;
    return size;
  }
  // The overview chart can't be higher than the space that is left: with a wanted height of 60 and
  // 40 left, it gets 40. With nothing left, the function returns before it creates anything.
  const size = new Dimension(space.w, Math.min(getOverviewHeight(chart), space.h));
  if (size.h <= 0) return new Dimension();
  // An existing overview chart is kept for the same reason as a scrollbar: the user may be
  // dragging its window.
  const overview = chart.overview instanceof ChartOverview ? chart.overview : new ChartOverview(chart);
  container.addChild(overview);
  LayoutUtils.position(space, 'bottom', overview, size.w, size.h, GAP.overview);
  chart.overview = overview;
  return size;
}

function reserveBeside(chart: Chart, container: Container, space: Rectangle): Dimension {
  // The bar beside the plot area scrolls the x axis in a horizontal chart, but the y axis in
  // others. It must be read from and stored in the same field, or the next rendering wouldn't find
  // it.
  const bar = reuseOrCreateScrollbar(chart, isHorizontal(chart) ? chart.xScrollbar : chart.yScrollbar);
  const size = new Dimension(getStyleDefaults(chart)._scrollbarHeight, space.h);
  container.addChild(bar);
  LayoutUtils.position(space, 'start', bar, size.w, size.h, GAP.scrollbar);
  if (isHorizontal(chart)) chart.xScrollbar = bar;
  else chart.yScrollbar = bar;
  return size;
}

/** Draws the scrollbars and the overview chart along the plot area. */
export function renderScrollbars(chart: Chart, { horizontal, vertical }: ReservedSizes): void {
  const { xAxis, yAxis, xScrollbar, yScrollbar, overview } = chart;
  // The room was reserved along the whole space, but the bars must only be as long as the plot
  // area, so they are moved to its start and get its length.
  const { x, y, w, h } = chart.__getPlotAreaSpace();
  if (xScrollbar instanceof SimpleScrollbar && xAxis) {
    if (isHorizontal(chart)) {
      xScrollbar.setTranslateY(y);
      renderBar(chart, xScrollbar, xAxis, { width: vertical.w, height: h });
    } else {
      xScrollbar.setTranslateX(x);
      // From right to left, the lowest value is at the right end, so the bar must run the other
      // way.
      const isReversed = Agent.isRightToLeft(chart.getCtx());
      renderBar(chart, xScrollbar, xAxis, { width: w, height: horizontal.h, isHorizontal: true, isReversed });
    }
  }
  if (yScrollbar instanceof SimpleScrollbar && yAxis) {
    yScrollbar.setTranslateY(y);
    // Values on the y axis grow upwards, while coordinates grow downwards, hence the reversal. The
    // x axis of a horizontal chart gets none.
    renderBar(chart, yScrollbar, yAxis, { width: vertical.w, height: h, isReversed: true });
  }
  if (overview instanceof ChartOverview && xAxis) {
    overview.setTranslateX(x);
    overview.render(getOverviewOptions(chart, xAxis), w, horizontal.h);
  }
}

interface BarPlace {
  readonly width: number;
  readonly height: number;
  readonly isHorizontal?: boolean;
  readonly isReversed?: boolean;
}

/**
 * All values are on the linear scale of the axis, so that distances on the bar match those in the
 * plot area.
 */
function renderBar(chart: Chart, bar: SimpleScrollbar, axis: ChartAxisView, { width, height, ...direction }: BarPlace) {
  const { _scrollbarHandleColor: color, _scrollbarTrackColor: backgroundColor } = getStyleDefaults(chart);
  const [min, max] = [axis.getLinearGlobalMin(), axis.getLinearGlobalMax()];
  bar.render({ min, max, color, backgroundColor, ...direction }, width, height);
  // During a drag, the bar is ahead of the axis. Setting the range of the axis would pull the
  // handle away from the pointer.
  if (!bar.isDragged()) bar.setViewportRange(axis.getLinearViewportMin(), axis.getLinearViewportMax());
}

/**
 * The window starts with the current viewport and can't get smaller than the least extent of the
 * axis. If the chart scrolls but doesn't zoom, the window can't be resized.
 */
const getOverviewOptions = (chart: Chart, axis: ChartAxisView): OverviewOptions => ({
  ...look,
  xMin: axis.getLinearGlobalMin(),
  xMax: axis.getLinearGlobalMax(),
  x1: axis.getLinearViewportMin(),
  x2: axis.getLinearViewportMax(),
  minimumWindowSize: axis.getMinExtent(),
  ...(!isZoomable(chart) && { featuresOff: 'zoom' }),
});
