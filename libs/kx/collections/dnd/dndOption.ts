import { either, list, oneOf, onlyBound, record, string, type ValueOf } from '../../elements/property.ts';
import type { DropPosition } from './dropPosition.ts';

export interface DragDetail {
  /** Elements of the dragged items. */
  readonly items: readonly HTMLElement[];
}

export interface DropDetail {
  /** Element of the item under the pointer. Undefined in an empty list. */
  readonly item?: HTMLElement;
  readonly position?: DropPosition;
  /** Set only for drops: whether the list's own items are to be reordered. */
  readonly reorder?: boolean;
}

type DragCallback = (event: DragEvent, detail?: DragDetail) => unknown;
/** Accepts a drag by preventing the event's default action. */
type DropCallback = (event: DragEvent, detail: DropDetail) => unknown;

const dataTypes = either(string, list(string));

/** Options for dragging items from a collection and dropping them on it. */
export const dragAndDrop = {
  drag: record({
    items: record({
      /** Data types under which the dragged rows are written. */
      dataTypes,
      dragStart: onlyBound<DragCallback>(),
      drag: onlyBound<DragCallback>(),
      dragEnd: onlyBound<DragCallback>(),
    }),
  }),
  drop: record({
    items: record({
      /** Drags with data of one of these types are accepted. */
      dataTypes,
      dragEnter: onlyBound<DropCallback>(),
      dragOver: onlyBound<DropCallback>(),
      dragLeave: onlyBound<DropCallback>(),
      drop: onlyBound<DropCallback>(),
    }),
  }),
};

/** Drag-and-drop options of a collection. */
export const dndOption = record({ reorder: record({ items: oneOf('enabled', 'disabled') }), ...dragAndDrop });

export type DndOption = ValueOf<typeof dndOption>;
