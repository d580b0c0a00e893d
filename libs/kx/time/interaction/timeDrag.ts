import type { ComponentEvent, Peer } from '../../plx/component/contract.ts';
import type { Point } from '../../plx/geom/point.ts';
import type { DragKind } from './dragKind.ts';

/** Items whose times the user is changing. Callers must finish with `end`. */
export interface TimeDrag {
  readonly kind: DragKind;
  /** The item under the pointer, or the focused one. Other selected items move with it. */
  getItem(): Peer;
  getCount(): number;
  /** New times of the item that `getItem` returns. */
  getTimes(): { readonly start: number; readonly end: number };
  /** Minimum duration of the item, in milliseconds. */
  getLeastDuration(): number;
  /** Shows all items at their original times. Call this while the pointer is where a drop would change nothing. */
  showOriginalTimes(): void;
  /** Call this after the data has changed. Returns whether the items still exist. */
  followData(): boolean;
  /** Creates the event for the drop. `time` is the time under the pointer. */
  createEvent(time?: number): ComponentEvent;
  /** Describes the item with its new times. */
  getText(): string;
  /** In stage coordinates. */
  getTooltipPlace(): Point;
  end(): void;
}

/** Returns the item and, if it's selected, the other selected ones. */
export const getDraggedItems = <Item extends Peer>(
  item: Item,
  selected: readonly Item[],
): readonly [Item, ...Item[]] => (item.isSelected?.() ? [item, ...selected.filter((other) => other !== item)] : [item]);
