/*
 * Builds the animation that leads from the previous picture of a chart to the current one. Each
 * side is turned into a list of handlers, one per animated shape, and DataAnimationHandler
 * combines the two lists into updates, insertions and deletions. The handlers' IDs link an old
 * shape to its new one, so both lists must be numbered by the same scheme. Pies bypass this and
 * animate themselves, provided that both pictures are pies.
 */
import { DataAnimationHandler } from '../../../plx/anim/dataAnimationHandler.ts';
import type { Playable } from '../../../plx/anim/playable.ts';
import type { Container } from '../../../plx/scene/container.ts';
import { SimpleMarker } from '../../../plx/shapes/simpleMarker.ts';
import { dataFiltered } from '../cacheKeys.ts';
import type { Chart } from '../chart.ts';
import type { ChartSnapshot } from '../chartSnapshot.ts';
import type { ChartPeer } from '../contract.ts';
import { FunnelSlice } from '../funnel/funnelSlice.ts';
import { PyramidSlice } from '../funnel/pyramidSlice.ts';
import { ChartBar } from '../shapes/bar.ts';
import { ChartBoxAndWhisker } from '../shapes/boxAndWhisker.ts';
import { ChartCandlestick } from '../shapes/candlestick.ts';
import { ChartMarker } from '../shapes/chartMarker.ts';
import { ChartLineArea } from '../shapes/lineArea.ts';
import { ChartPolarBar } from '../shapes/polarBar.ts';
import { ChartRangeMarker } from '../shapes/rangeMarker.ts';
import { ChartDataChangeBar } from './barChange.ts';
import { ChartDataChangeHandler, type DataChange } from './changeHandler.ts';
import { ChartDataChangeLineArea } from './lineChange.ts';
import { ChartDataChangeMarker, ChartDataChangeRangeMarker } from './markerChange.ts';
import { ChartDataChangeFunnel, ChartDataChangePyramid } from './sliceChange.ts';

/** Undefined for shapes that aren't animated or aren't visible. */
function createHandler(peer: ChartPeer, change: DataChange): ChartDataChangeHandler | undefined {
  // The first displayable alone decides the handler. A peer without displayables gives undefined
  // here, fails each instanceof test and gets no handler.
  const shape = peer.getDisplayables?.()[0];
  if (shape instanceof FunnelSlice) return new ChartDataChangeFunnel(peer, shape, change, '/funnel');
  if (shape instanceof PyramidSlice) return new ChartDataChangePyramid(peer, shape, change, '/pyramid');
  if (shape instanceof ChartBar || shape instanceof ChartPolarBar) {
    return new ChartDataChangeBar(peer, shape, change, '/bar');
  }
  if (shape instanceof ChartLineArea) return new ChartDataChangeLineArea(peer, shape, change);
  if (shape instanceof SimpleMarker) {
    // A ChartMarker counts as visible only while its item is selected. Other simple markers always
    // count as visible.
    const isVisible = !(shape instanceof ChartMarker) || peer.isSelected?.();
    return isVisible ? new ChartDataChangeMarker(peer, shape, change, '/marker') : undefined;
  }
  if (shape instanceof ChartRangeMarker) {
    // An invisible range marker is still animated while its item is selected.
    const isVisible = !shape.isInvisible() || peer.isSelected?.();
    return isVisible ? new ChartDataChangeRangeMarker(peer, shape, change, '/rangeMarker') : undefined;
  }
  if (shape instanceof ChartCandlestick) return new ChartDataChangeHandler(peer, shape, change);
  if (shape instanceof ChartBoxAndWhisker) return new ChartDataChangeHandler(peer, shape, change, '/boxAndWhisker');
  return undefined;
}

/** Creates the handlers of one picture. Shapes with the same ID are numbered in order. */
function createHandlers(peers: readonly ChartPeer[], change: DataChange): readonly ChartDataChangeHandler[] {
  // Read from the new chart even when the handlers of the old picture are created. If each picture
  // decided for itself, one could number its bars while the other kept the items' own IDs, and no
  // bars would match.
  const isThinned = change.chart.getCache().getFromCache(dataFiltered) === true;
  const counts = new Map<string, number>();
  // Returns 1 for the first use of a key, 2 for the second, and so on. The map is created anew for
  // each picture, so both start at 1.
  const count = (key: string) => {
    const next = (counts.get(key) ?? 0) + 1;
    counts.set(key, next);
    return next;
  };
  const handlers = peers.map((peer) => createHandler(peer, change)).filter((handler) => handler !== undefined);
  for (const handler of handlers) {
    // A series that is denser than the screen draws different items each time, so its bars are matched by their order.
    if (handler instanceof ChartDataChangeBar && isThinned) {
      // The third bar of series "a" gets the ID "a/3/bar", whichever item it shows.
      const series = String(handler.peer.getSeries());
      handler.setId(`${series}/${count(series)}/bar`);
    } else if (handler instanceof ChartDataChangeLineArea) {
      // One series can have several lines or areas. They become "a/line/1", "a/line/2" and so on,
      // in the order of the peers.
      handler.setId(`${handler.getId()}/${count(handler.getId())}`);
    }
  }
  return handlers;
}

/** Animates the items of a chart from the old data to the new. Undefined if none of them moves. */
export function createAnim(
  before: ChartSnapshot,
  chart: Chart,
  _name: string,
  duration: number,
  deleteContainer: Container,
): Playable | undefined {
  const handler = new DataAnimationHandler(chart.getCtx(), deleteContainer, duration);
  if (chart.pieChart && before.pieChart) {
    chart.pieChart.animateUpdate(handler, before.pieChart);
  } else {
    const change = { before, chart, duration };
    // The old handlers come first and the new ones second. Swapping them would turn insertions
    // into deletions.
    handler.constructAnimation(createHandlers(before.Peers, change), createHandlers(chart.Peers, change));
  }
  return handler.getNumPlayables() > 0 ? handler.getAnimation(true) : undefined;
}
