import type { Peer } from '../../../plx/component/contract.ts';
import { EventManager } from '../../../plx/input/eventManager.ts';
import { ToolkitKeyboardEvent } from '../../../plx/input/keyboard/keyboardEvent.ts';
import { KeyboardHandler } from '../../../plx/input/keyboard/keyboardHandler.ts';
import type { Chart } from '../chart.ts';
import { isBLAC, isHorizontal, isPie } from '../chartTypes.ts';
import type { ChartEventManager } from './chartEventManager.ts';
import { getKeyboardNavigables } from './eventUtils.ts';

const PAGE_SHARE = 0.25;
const ZOOM_STEP = 1.5;

interface IndexedPeer extends Peer {
  getSeriesIndex(): number;
  getGroupIndex(): number;
}

const isIndexed = (peer: Peer): peer is IndexedPeer => 'getSeriesIndex' in peer && 'getGroupIndex' in peer;

/** The combined slice of a pie belongs to no series, and comes last. */
function getSeriesOrder(peer: IndexedPeer): number {
  const series = peer.getSeriesIndex();
  return series < 0 ? Number.POSITIVE_INFINITY : series;
}

/** Handles the keys of a chart. Arrow keys move to items and select them, Enter drills. */
export class ChartKeyboardHandler extends KeyboardHandler<ChartEventManager> {
  readonly #chart: Chart;

  constructor(eventManager: ChartEventManager, chart: Chart) {
    super(eventManager);
    this.#chart = chart;
  }

  override isSelectionEvent(event: ToolkitKeyboardEvent): boolean {
    return this.isNavigationEvent(event) && !event.ctrlKey;
  }

  override isMultiSelectEvent(event: ToolkitKeyboardEvent): boolean {
    return event.keyCode === ToolkitKeyboardEvent.SPACE && event.ctrlKey;
  }

  override processKeyDown(event: ToolkitKeyboardEvent): Peer | undefined {
    const focus = this.eventManager.getFocus();
    // A script can focus the chart without a Tab key, and an arrow key then leads to the first item.
    if (event.keyCode === ToolkitKeyboardEvent.TAB || (!focus && this.isNavigationEvent(event))) {
      const next = focus ?? this.getDefaultNavigable(getKeyboardNavigables(this.#chart));
      if (next) EventManager.consumeEvent(event);
      return next;
    }
    if (event.keyCode === ToolkitKeyboardEvent.ENTER && focus) {
      this.eventManager.processDrillEvent(focus);
      EventManager.consumeEvent(event);
      return focus;
    }
    if (event.keyCode === ToolkitKeyboardEvent.ESCAPE) this.eventManager.cancelMarquee(event);
    // If nothing moves, the page can use the key.
    else if (this.#moveRange(event)) EventManager.consumeEvent(event);
    return super.processKeyDown(event);
  }

  /** Pans by a quarter of the visible range, or zooms. Returns whether the chart supports it. */
  #moveRange(event: ToolkitKeyboardEvent): boolean {
    const { keyCode, ctrlKey, shiftKey } = event;
    if (keyCode === ToolkitKeyboardEvent.PAGE_UP || keyCode === ToolkitKeyboardEvent.PAGE_DOWN) {
      const share = keyCode === ToolkitKeyboardEvent.PAGE_UP ? -PAGE_SHARE : PAGE_SHARE;
      const isSideways = !isHorizontal(this.#chart) && (ctrlKey || shiftKey || isBLAC(this.#chart));
      return isSideways ? this.eventManager.panBy(share, 0) : this.eventManager.panBy(0, share);
    }
    if (ToolkitKeyboardEvent.isEquals(event) || ToolkitKeyboardEvent.isPlus(event)) {
      return this.eventManager.zoomBy(ZOOM_STEP);
    }
    const isOut = ToolkitKeyboardEvent.isMinus(event) || ToolkitKeyboardEvent.isUnderscore(event);
    return isOut && this.eventManager.zoomBy(1 / ZOOM_STEP);
  }

  /** Returns the first item of the data. */
  override getDefaultNavigable<Item extends Peer>(candidates: readonly Item[] | undefined): Item | undefined {
    const byGroup = !isPie(this.#chart);
    let best: Item | undefined;
    for (const item of candidates ?? []) {
      if (!best) best = item;
      else if (isIndexed(best) && isIndexed(item)) {
        const isBefore =
          getSeriesOrder(item) < getSeriesOrder(best) || (byGroup && item.getGroupIndex() < best.getGroupIndex());
        if (isBefore) best = item;
      }
    }
    return best;
  }
}
