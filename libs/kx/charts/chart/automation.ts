/*
 * Translates names of chart parts to elements and elements back to names, and describes items and
 * axes as plain data. Names of legend and axis parts are passed on to the automation of the legend
 * or axis, while other parts are found through the peers associated with the displayed nodes. The
 * two directions mirror each other, so a change to a name in one needs the same change in the
 * other. Nothing is stored between calls: each answer comes from the chart's current state.
 */
import { Automation } from '../../plx/component/automation.ts';
import type { Peer } from '../../plx/component/contract.ts';
import { Dimension } from '../../plx/geom/dimension.ts';
import { Point } from '../../plx/geom/point.ts';
import { SimpleObjPeer } from '../../plx/input/simpleObjPeer.ts';
import { Container } from '../../plx/scene/container.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import { Axis } from '../axis/axis.ts';
import type { Chart } from './chart.ts';
import { isFunnel, isPie, isPyramid } from './chartTypes.ts';
import type { ChartPeer } from './contract.ts';
import {
  getDataItem,
  getGroup,
  getHighVal,
  getItemRecord,
  getLowVal,
  getSeries,
  getTargetVal,
  getVal,
  getXVal,
} from './data/items.ts';
import { isDataSelected } from './data/selection.ts';
import { getCategories } from './data/series.ts';
import { ChartRefObjPeer } from './interaction/chartRefObjPeer.ts';
import { type AxisType, getTickLabelGapSize, isHorizontalPosition, isStandalone } from './layout/axisUtils.ts';
import { DataCursor } from './renderer/dataCursor.ts';
import { getLegendItems } from './renderer/legendItems.ts';
import { getBorderColor, getColor } from './style/colors.ts';
import { getDataLabel } from './style/dataLabels.ts';
import { getDatatipText } from './tooltips/tooltips.ts';

const axisNames = ['xAxis', 'yAxis', 'y2Axis'] as const;
/** Gap between the edge of a chart and an axis that is alone in it, in pixels. */
const STANDALONE_GAP = 2;

type IndexedPeer = Pick<ChartPeer, 'getSeriesIndex' | 'getGroupIndex'>;

/**
 * Tests for the methods and not for a class, so different kinds of peers qualify. Peers without
 * both indices are skipped in the search for items.
 */
const isIndexed = (peer: Peer | undefined): peer is Peer & IndexedPeer =>
  peer !== undefined && 'getSeriesIndex' in peer && 'getGroupIndex' in peer;

/** Returns the type of a part that isn't an item, such as "plotArea". */
function kindOf(peer: Peer | undefined): unknown {
  // The parameters have no known type, so they are checked step by step before the type is read.
  const params = peer instanceof SimpleObjPeer ? peer.getParams() : undefined;
  return typeof params === 'object' && params !== null && 'type' in params ? params.type : undefined;
}

/**
 * Finds the parts of a chart for UI tests of an application, by names such as "dataItem[0][2]", "series[1]",
 * "group[3]", "yAxis:title", "xAxis:referenceObject[0]", "legend:section[0]:item[1]", "pieCenterLabel", "plotArea" and
 * "tooltip".
 */
export class ChartAutomation extends Automation<Chart> {
  override getDomElementForSubId(subId: string): Element | undefined {
    const chart = this.component;
    if (subId === 'plotArea') return chart.getPlotArea()?.getElem();
    if (subId === 'pieCenterLabel') return this.#findNode((peer) => kindOf(peer) === subId)?.getElem();
    // "dataItem[1][2]" gives 1 and 2, "series[1]" gives 1 and undefined, and a name without
    // brackets gives undefined for both.
    const [firstIndex, secondIndex] = [...subId.matchAll(/\[(\d+)\]/g)].map(([, digits]) => Number(digits));
    // Splits at the first colon only: "legend:section[0]:item[1]" becomes "legend" and
    // "section[0]:item[1]", which is the name that the legend itself uses.
    const [prefix = '', ...rest] = subId.split(':');
    const partId = rest.join(':');
    if (prefix === 'legend') return chart.legend?.getAutomation?.().getDomElementForSubId(partId);
    const axis = axisNames.find((name) => name === prefix);
    if (axis && partId === 'title') return chart[axis]?.getAutomation?.().getDomElementForSubId(partId);
    if (axis && partId.startsWith('referenceObject')) {
      // Reference objects know their axis as "xAxis", the same form as the prefix, and not as "x"
      // as in _getAxis. Without an index in the name, nothing matches.
      const isMatch = (peer: Peer | undefined) =>
        peer instanceof ChartRefObjPeer && peer.getAxisType() === axis && peer.getIndex() === firstIndex;
      return this.#findNode(isMatch)?.getElem();
    }
    if (subId.startsWith('group[')) {
      // The axis calls its labels items, so "group[3]" is looked up there as "item[3]".
      return chart.xAxis?.getAutomation?.().getDomElementForSubId(subId.replace('group', 'item'));
    }
    // Names without an index that weren't handled above, such as "tooltip", are left to the base
    // class. From here on, firstIndex is a number.
    if (firstIndex === undefined) return super.getDomElementForSubId(subId);
    if (subId.startsWith('series[')) return this.#getSeriesElement(firstIndex);
    if (!subId.startsWith('dataItem[')) return undefined;
    // With a single group the second index is ignored, so "dataItem[1]" and "dataItem[1][5]" find
    // the same slice.
    return this.#findPeer(firstIndex, this.#hasOneGroup() ? 0 : secondIndex)
      ?.getDisplayables?.()[0]
      ?.getElem();
  }

  /** Undefined if the chart has no such item. Pies, funnels and pyramids have only one group. */
  getDataItem(series: number, groupIndex: number) {
    const chart = this.component;
    const group = this.#hasOneGroup() ? 0 : groupIndex;
    if (getDataItem(chart, series, group) === undefined) return undefined;
    // An item without a record spreads to an empty object, which leaves these fields undefined.
    // They are the item's own fields as given, whereas value, high and low come from the lookup
    // functions.
    const { open, close, volume, y, z, min, max }: Readonly<Record<string, unknown>> = {
      ...getItemRecord(chart, series, group),
    };
    return {
      borderColor: getBorderColor(chart, series, group),
      color: getColor(chart, series, group),
      label: getDataLabel(chart, series, group),
      targetValue: getTargetVal(chart, series, group),
      tooltip: getDatatipText(chart, series, group),
      value: getVal(chart, series, group),
      open,
      close,
      high: getHighVal(chart, series, group),
      low: getLowVal(chart, series, group),
      volume,
      x: getXVal(chart, series, group),
      y,
      z,
      min,
      max,
      group: getGroup(chart, group),
      series: getSeries(chart, series),
      selected: isDataSelected(chart, series, group),
    };
  }

  /**
   * Undefined if the chart has no such axis.
   */
  _getAxis(type: AxisType) {
    const chart = this.component;
    const part = chart[`${type}Axis`];
    if (!(part instanceof Axis)) return undefined;
    const axis: Axis = part;
    const { x, y, w, h } = axis.__getBounds();
    // The bounds are relative to the axis. The corner is converted to stage coordinates, while
    // width and height are taken as they are.
    const corner = axis.localToStage(new Point(x, y));
    return {
      bounds: { x: corner.x, y: corner.y, width: w, height: h },
      title: chart.getOptions()[`${type}Axis`]?.title,
      // The gap lies between the axis and its surroundings, so it is taken off the available space
      // before measuring and added again afterwards. With a gap of 10 and a height of 200, a
      // horizontal axis is measured for 190. If it needs 30.2, the result is 41, rounded up so
      // that the axis still fits.
      getPreferredSize: (width: number, height: number) => {
        const gap = getTickLabelGapSize(chart, type) + (isStandalone(chart, type) ? STANDALONE_GAP : 0);
        const gapSize = isHorizontalPosition(axis.getOptions().position)
          ? new Dimension(0, gap)
          : new Dimension(gap, 0);
        // Measures a separate axis, so that the displayed one stays unchanged.
        const probe = new Axis(chart.getCtx());
        const { w: axisWidth, h: axisHeight } = probe.getPreferredSize(
          axis.getOptions(),
          width - gapSize.w,
          height - gapSize.h,
        );
        // The probe is only needed for the measurement, and its size has already been copied into
        // local values.
        probe.destroy();
        return { width: Math.ceil(axisWidth + gapSize.w), height: Math.ceil(axisHeight + gapSize.h) };
      },
    };
  }

  /**
   * Asks the axes first, then the legend, and only then the event manager, since the parts of an
   * axis or legend are named by their own automation.
   */
  protected override GetSubIdForDomElement(node: Displayable): string | undefined {
    const chart = this.component;
    for (const name of axisNames) {
      const axis = chart[name];
      if (!axis || !node.isDescendantOf(axis)) continue;
      const axisPartId = axis.getAutomation?.().getSubIdForDomElement(node.getElem());
      // Reverses the renaming of groups: "item[1]" becomes "group[1]" without a prefix, while
      // "title" becomes "xAxis:title". A part that the axis can't name stays undefined and gets no
      // prefix.
      return axisPartId?.startsWith('item')
        ? axisPartId.replace('item', 'group')
        : axisPartId && `${name}:${axisPartId}`;
    }
    if (chart.legend && node.isDescendantOf(chart.legend)) {
      const legendPartId = chart.legend.getAutomation?.().getSubIdForDomElement(node.getElem());
      return legendPartId && `legend:${legendPartId}`;
    }
    const peer = chart.getEventManager()?.GetLogicalObject(node);
    const kind = kindOf(peer);
    // Other kinds get no name here, because getDomElementForSubId couldn't find them by it.
    if (kind === 'pieCenterLabel' || kind === 'plotArea') return kind;
    if (peer instanceof ChartRefObjPeer) return `${peer.getAxisType()}:referenceObject[${peer.getIndex()}]`;
    // A negative series index means that the peer belongs to no series.
    if (!isIndexed(peer) || peer.getSeriesIndex() < 0) return undefined;
    const series = `[${peer.getSeriesIndex()}]`;
    if (this.#hasOneGroup()) return `dataItem${series}`;
    // A negative group index marks a peer that stands for a whole series, such as a line.
    return peer.getGroupIndex() < 0 ? `series${series}` : `dataItem${series}[${peer.getGroupIndex()}]`;
  }

  protected override GetTooltipElement(): Element | undefined {
    // With a data cursor, its own tooltip is tried first. If that has no element, the ordinary
    // tooltip is used.
    const isByCursor = this.component.getEventManager()?.getDataCursorHandler() !== undefined;
    return (isByCursor ? super.GetTooltipElement(DataCursor.TOOLTIP_ID) : undefined) ?? super.GetTooltipElement();
  }

  #hasOneGroup(): boolean {
    const chart = this.component;
    return isPie(chart) || isFunnel(chart) || isPyramid(chart);
  }

  /** Returns the legend entry of a series, or its line or area if it has no entry. */
  #getSeriesElement(series: number): Element | undefined {
    const chart = this.component;
    const [category] = getCategories(chart, series);
    // Legend entries may be in a different order from the series, so the entry is found by its
    // category. Its position in the list is the index within the legend's name for it.
    const index = getLegendItems(chart).findIndex(({ id }) => id === category);
    const entry = chart.legend?.getAutomation?.().getDomElementForSubId(`section[0]:item[${index}]`);
    // A group index of -1 finds the peer of the whole series, in line with the names given by
    // GetSubIdForDomElement.
    return entry ?? this.#findPeer(series, -1)?.getDisplayables?.()[0]?.getElem();
  }

  /**
   * Slices of a pie are matched by series alone. In other charts the group must match too, so an
   * undefined group, as in "dataItem[1]" for bars, finds nothing.
   */
  #findPeer(series: number, group: number | undefined): Peer | undefined {
    return this.component
      .getObjects()
      .filter(isIndexed)
      .find((peer) => peer.getSeriesIndex() === series && (isPie(this.component) || peer.getGroupIndex() === group));
  }

  /** Searches the plot area for a node by its associated peer. */
  #findNode(
    matches: (peer: Peer | undefined) => boolean,
    container = this.component.getPlotArea(),
  ): Displayable | undefined {
    // Searches depth first and checks each node before its descendants, so the outermost match of
    // a branch wins. Without a plot area the loop doesn't run and the result is undefined.
    const manager = this.component.getEventManager();
    for (let index = 0; container && index < container.getNumChildren(); index++) {
      const child = container.getChildAt(index);
      if (matches(manager?.GetLogicalObject(child, true))) return child;
      const descendant = child instanceof Container ? this.#findNode(matches, child) : undefined;
      if (descendant) return descendant;
    }
    return undefined;
  }
}
