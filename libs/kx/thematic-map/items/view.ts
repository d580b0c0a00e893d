import type { TouchedElements } from '../../panzoom/index.ts';
import type { Peer } from '../../plx/component/contract.ts';
import type { BaseEvent } from '../../plx/input/baseEvent.ts';
import type { EventManager } from '../../plx/input/eventManager.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { ThematicMapOptions } from '../mapOptions.ts';

/** The map as its items see it. */
export interface MapView {
  readonly touchedElements: TouchedElements;
  getCtx(): Context;
  getOptions(): ThematicMapOptions;
  getEventManager(): EventManager | undefined;
  /** A colour that may stand in a custom property of the page. */
  resolveColor(color: string): string;
  /** Where a key leads from an item. */
  getNextNavigable(from: Peer, event: BaseEvent): Peer | undefined;
}
