import type { Peer } from '../../../plx/component/contract.ts';
import { ToolkitKeyboardEvent } from '../../../plx/input/keyboardEvent.ts';
import { KeyboardHandler } from '../../../plx/input/keyboardHandler.ts';
import { PeerManager } from '../../../plx/input/peerManager.ts';
import type { Chart } from '../chart.ts';
import { isPie } from '../chartTypes.ts';
import type { ChartEventManager } from './chartEventManager.ts';
import { getKeyboardNavigables } from './eventUtils.ts';

interface Placed extends Peer {
  getSeriesIndex(): number;
  getGroupIndex(): number;
}

const isPlaced = (peer: Peer): peer is Placed => 'getSeriesIndex' in peer && 'getGroupIndex' in peer;

/** The keys of a chart: arrows go from item to item and select them, Enter drills. */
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
    if (event.keyCode === ToolkitKeyboardEvent.TAB) {
      const next = focus ?? this.getDefaultNavigable(getKeyboardNavigables(this.#chart));
      if (next) PeerManager.consumeEvent(event);
      return next;
    }
    if (event.keyCode === ToolkitKeyboardEvent.ENTER && focus) {
      this.eventManager.processDrillEvent(focus);
      PeerManager.consumeEvent(event);
      return focus;
    }
    return super.processKeyDown(event);
  }

  /** The first item of the data. */
  override getDefaultNavigable<Item extends Peer>(candidates: readonly Item[] | undefined): Item | undefined {
    const byGroup = !isPie(this.#chart);
    let best: Item | undefined;
    for (const item of candidates ?? []) {
      if (!best) best = item;
      else if (isPlaced(best) && isPlaced(item)) {
        const isBefore =
          item.getSeriesIndex() < best.getSeriesIndex() || (byGroup && item.getGroupIndex() < best.getGroupIndex());
        if (isBefore) best = item;
      }
    }
    return best;
  }
}
