import type { PanZoomCanvas, TouchedElements } from '../../panzoom/index.ts';
import type { Id, Peer } from '../../plx/component/contract.ts';
import type { BaseEvent } from '../../plx/input/baseEvent.ts';
import type { EventManager } from '../../plx/input/eventManager.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { DiagramOptions } from '../diagramOptions.ts';

/** Interface of the diagram for its nodes and links. */
export interface DiagramView {
  readonly touchedElements: TouchedElements;
  getCtx(): Context;
  getOptions(): DiagramOptions;
  getEventManager(): EventManager | undefined;
  getPanZoomCanvas(): PanZoomCanvas | undefined;
  isSelectionSupported(): boolean;
  /** Opens or closes a container. */
  toggle(id: Id): void;
  /** Returns the item to which a key moves the focus. */
  getNextNavigable(from: Peer, event: BaseEvent): Peer | undefined;
}
