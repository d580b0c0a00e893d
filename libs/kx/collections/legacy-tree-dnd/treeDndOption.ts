import { isPlainRecord } from '../../kernel/plainRecord.ts';
import type { DropPosition } from '../dnd/dropPosition.ts';

export interface TreeDragDetail {
  /** Elements of the dragged nodes. */
  readonly item: readonly HTMLElement[];
}

/** `item` and `reference` are undefined if the tree is empty. */
export interface TreeDropDetail {
  readonly item?: HTMLElement;
  /** Node to which the position refers. */
  readonly reference?: HTMLElement;
  readonly position?: DropPosition;
  /** Set only for drops: whether the tree's own nodes are to be reordered. */
  readonly reorder?: boolean;
}

export type DragCallback = (event: DragEvent, detail: TreeDragDetail) => unknown;
export type DropCallback = (event: DragEvent, detail: TreeDropDetail) => unknown;

interface DragOptions {
  readonly dragStart?: DragCallback;
  readonly drag?: DragCallback;
  readonly dragEnd?: DragCallback;
  readonly dataTypes?: readonly string[];
}

interface DropOptions {
  readonly dragEnter?: DropCallback;
  readonly dragOver?: DropCallback;
  readonly dragLeave?: DropCallback;
  readonly drop?: DropCallback;
  readonly dataTypes?: readonly string[];
}

/** Drag-and-drop behavior of a tree, as set by its option. */
export interface TreeDnd {
  readonly isReordering: boolean;
  /** Undefined if nodes can't be dragged out of the tree. */
  readonly drag: DragOptions | undefined;
  /** Undefined if the tree accepts nothing from elsewhere. */
  readonly drop: DropOptions | undefined;
}

const isTypes = (value: unknown): value is string | readonly string[] =>
  typeof value === 'string' || Array.isArray(value);

/** Reads callbacks and data types, and ignores everything else. Undefined if there are none. */
function readNodeOptions<Options extends DragOptions | DropOptions>(
  option: unknown,
  names: readonly (keyof Options & string)[],
): Options | undefined {
  const node = isPlainRecord(option) ? option.node : undefined;
  if (!isPlainRecord(node)) return undefined;
  const callbacks = names.filter((name) => typeof node[name] === 'function').map((name) => [name, node[name]]);
  const types = isTypes(node.dataTypes) ? [['dataTypes', [node.dataTypes].flat()]] : [];
  const entries = [...callbacks, ...types];
  return entries.length > 0 ? Object.fromEntries(entries) : undefined;
}

/** Reads the "dnd" option of a tree. */
export function readTreeDnd(dnd: unknown): TreeDnd {
  const { reorder, drag: dragOption, drop: dropOption } = isPlainRecord(dnd) ? dnd : {};
  const isReordering = reorder === 'enable';
  const drag = readNodeOptions<DragOptions>(dragOption, ['dragStart', 'drag', 'dragEnd']);
  const drop = readNodeOptions<DropOptions>(dropOption, ['dragEnter', 'dragOver', 'dragLeave', 'drop']);
  // Without one of these, a drag would have no effect.
  const canDrag = isReordering || drag?.dragStart || drag?.dataTypes;
  const canDrop = isReordering || drop?.drop;
  return { isReordering, drag: canDrag ? drag : undefined, drop: canDrop ? drop : undefined };
}
