import type { DropPosition } from '../dnd/dropPosition.ts';

export interface MarkedNode {
  /** Of the node on the page. */
  readonly left: number;
  readonly top: number;
  readonly width: number;
  /** Of its row alone. */
  readonly height: number;
  readonly isLeaf: boolean;
}

interface Place {
  readonly left: number;
  readonly top: number;
}

/** Between the text of a node and the edge where its line begins, when that is the right one. */
const iconRoom = 30;

/** Where the pointer of the drop marker and its line stand. No line is needed for what lands inside a node. */
export function placeMarker(
  position: DropPosition,
  { left, top, width, height, isLeaf }: MarkedNode,
  lineWidth: number,
  isRtl: boolean,
): { readonly pointer: Place; readonly line: Place | undefined } {
  const end = left + width - iconRoom;
  const x = isRtl ? end : left + 5;
  const lineLeft = isRtl ? end - lineWidth : left + 13;
  if (position === 'inside') {
    const shift = isRtl ? (isLeaf ? 0 : -4) : 4;
    return { pointer: { left: x + shift, top: top + height / 2 - 8 }, line: undefined };
  }
  const isBehind = position === 'after';
  return {
    pointer: { left: x, top: isBehind ? top + height - 5 : top - 10 },
    line: { left: lineLeft, top: isBehind ? top + height + 3 : top - 3 },
  };
}
