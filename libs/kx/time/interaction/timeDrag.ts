import type { ComponentEvent, Peer } from '../../plx/component/contract.ts';
import type { Point } from '../../plx/geom/point.ts';
import type { DragKind } from './dragKind.ts';

/** Items of which the user changes the times. Ends with `end`. */
export interface TimeDrag {
  readonly kind: DragKind;
  /** The one under the pointer, or with the keyboard. Other selected ones come along. */
  getItem(): Peer;
  getCount(): number;
  /** When that one would be. */
  getTimes(): { readonly start: number; readonly end: number };
  /** How short it can become, in milliseconds. */
  getLeastDuration(): number;
  /** Shows all of them where they were, for as long as a drop would change nothing. */
  rest(): void;
  /** After the data have changed. Returns whether the items are still there. */
  followData(): boolean;
  /** What applications hear when the user lets go. `time` is that under the pointer. */
  createEvent(time?: number): ComponentEvent;
  /** When that one would be, in a sentence. */
  getText(): string;
  /** On the stage. */
  getTooltipPlace(): Point;
  end(): void;
}

/** The item, and the other selected ones where it is selected itself. */
export const getDragged = <Item extends Peer>(item: Item, selected: readonly Item[]): readonly [Item, ...Item[]] =>
  item.isSelected?.() ? [item, ...selected.filter((other) => other !== item)] : [item];
