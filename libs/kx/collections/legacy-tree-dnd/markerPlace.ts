import type { DropPosition } from '../dnd/dropPosition.ts';

export interface MarkedNode {
  /** Position of the node on the page, in pixels. */
  readonly left: number;
  readonly top: number;
  readonly width: number;
  /** Height of the node's own row, without its children. */
  readonly height: number;
  readonly isLeaf: boolean;
}

interface Place {
  readonly left: number;
  readonly top: number;
}

/** Space between a node's text and its right edge, in pixels. Needed only for right-to-left text. */
const iconSpace = 30;

/** Returns the positions of the drop marker's arrow and line. Drops inside a node have no line. */
export function placeMarker(
  position: DropPosition,
  { left, top, width, height, isLeaf }: MarkedNode,
  lineWidth: number,
  isRtl: boolean,
): { readonly arrow: Place; readonly line: Place | undefined } {
  const end = left + width - iconSpace;
  const x = isRtl ? end : left + 5;
  const lineLeft = isRtl ? end - lineWidth : left + 13;
  if (position === 'inside') {
    const shift = isRtl ? (isLeaf ? 0 : -4) : 4;
    return { arrow: { left: x + shift, top: top + height / 2 - 8 }, line: undefined };
  }
  const isAfter = position === 'after';
  return {
    arrow: { left: x, top: isAfter ? top + height - 5 : top - 10 },
    line: { left: lineLeft, top: isAfter ? top + height + 3 : top - 3 },
  };
}
