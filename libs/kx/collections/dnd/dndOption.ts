import { either, list, oneOf, onlyBound, record, string, type ValueOf } from '../../elements/property.ts';
import type { DropPosition } from './dropPosition.ts';

export interface DragDetail {
  /** The elements of what is dragged. */
  readonly items: readonly HTMLElement[];
}

export interface DropDetail {
  /** The element of the item that the drag is over. None in an empty list. */
  readonly item?: HTMLElement;
  readonly position?: DropPosition;
  /** Only of a drop: whether the list's own items are to take another place in it. */
  readonly reorder?: boolean;
}

type DragCallback = (event: DragEvent, detail?: DragDetail) => unknown;
/** Accepts a drag by preventing the event's default. */
type DropCallback = (event: DragEvent, detail: DropDetail) => unknown;

const dataTypes = either(string, list(string));

/** Which items can be dragged from a collection, and which it takes. */
export const dragAndDrop = {
  drag: record({
    items: record({
      /** The dragged rows are written under these types. */
      dataTypes,
      dragStart: onlyBound<DragCallback>(),
      drag: onlyBound<DragCallback>(),
      dragEnd: onlyBound<DragCallback>(),
    }),
  }),
  drop: record({
    items: record({
      /** Drags that carry one of these types are accepted. */
      dataTypes,
      dragEnter: onlyBound<DropCallback>(),
      dragOver: onlyBound<DropCallback>(),
      dragLeave: onlyBound<DropCallback>(),
      drop: onlyBound<DropCallback>(),
    }),
  }),
};

/** How the items of a collection take part in drag and drop. */
export const dndOption = record({ reorder: record({ items: oneOf('enabled', 'disabled') }), ...dragAndDrop });

export type DndOption = ValueOf<typeof dndOption>;
