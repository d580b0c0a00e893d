import { isPlainRecord } from '../../kernel/plainRecord.ts';
import type { DropPosition } from '../dnd/dropPosition.ts';

export interface TreeDragDetail {
  /** The elements of the dragged nodes. */
  readonly item: readonly HTMLElement[];
}

/** The nodes are missing where the tree is empty. */
export interface TreeDropDetail {
  readonly item?: HTMLElement;
  /** The node that the position refers to. */
  readonly reference?: HTMLElement;
  readonly position?: DropPosition;
  /** Only of a drop: whether the tree's own nodes are to take another place. */
  readonly reorder?: boolean;
}

export type DragCallback = (event: DragEvent, detail: TreeDragDetail) => unknown;
export type DropCallback = (event: DragEvent, detail: TreeDropDetail) => unknown;

interface DragSide {
  readonly dragStart?: DragCallback;
  readonly drag?: DragCallback;
  readonly dragEnd?: DragCallback;
  readonly dataTypes?: readonly string[];
}

interface DropSide {
  readonly dragEnter?: DropCallback;
  readonly dragOver?: DropCallback;
  readonly dragLeave?: DropCallback;
  readonly drop?: DropCallback;
  readonly dataTypes?: readonly string[];
}

/** What a tree does with drags, as its option says. */
export interface TreeDnd {
  readonly isReordering: boolean;
  /** Undefined when its nodes can't be dragged elsewhere. */
  readonly drag: DragSide | undefined;
  /** Undefined when it takes nothing from elsewhere. */
  readonly drop: DropSide | undefined;
}

const isTypes = (value: unknown): value is string | readonly string[] =>
  typeof value === 'string' || Array.isArray(value);

/** What pages write beside functions and types is ignored. Undefined when nothing is left. */
function readSide<Side extends DragSide | DropSide>(
  side: unknown,
  names: readonly (keyof Side & string)[],
): Side | undefined {
  const node = isPlainRecord(side) ? side.node : undefined;
  if (!isPlainRecord(node)) return undefined;
  const callbacks = names.filter((name) => typeof node[name] === 'function').map((name) => [name, node[name]]);
  const types = isTypes(node.dataTypes) ? [['dataTypes', [node.dataTypes].flat()]] : [];
  const entries = [...callbacks, ...types];
  return entries.length > 0 ? Object.fromEntries(entries) : undefined;
}

/** Reads the option "dnd" of a tree. */
export function readTreeDnd(dnd: unknown): TreeDnd {
  const { reorder, drag: dragSide, drop: dropSide } = isPlainRecord(dnd) ? dnd : {};
  const isReordering = reorder === 'enable';
  const drag = readSide<DragSide>(dragSide, ['dragStart', 'drag', 'dragEnd']);
  const drop = readSide<DropSide>(dropSide, ['dragEnter', 'dragOver', 'dragLeave', 'drop']);
  // Without these, nothing could come of a drag.
  const canLeave = isReordering || drag?.dragStart || drag?.dataTypes;
  const canCome = isReordering || drop?.drop;
  return { isReordering, drag: canLeave ? drag : undefined, drop: canCome ? drop : undefined };
}
