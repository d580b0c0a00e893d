/*
 * Works out which part gets the focus when a key is pressed on the focused part, using the parts
 * of one finished picture and the model behind it. The bracket keys change the level: into a cell
 * or drawer, or out to what contains the part. Arrows stay on a level, where cells form a grid
 * that wraps around, while nodes, bubbles and overflow buttons form a list that ends. The result
 * is undefined where a key leads nowhere, and nothing here moves the focus or changes the picture.
 */
import type { Peer } from '../plx/component/contract.ts';
import { ToolkitKeyboardEvent } from '../plx/input/keyboard/keyboardEvent.ts';
import { KeyboardHandler } from '../plx/input/keyboard/keyboardHandler.ts';
import { compareSizes } from './model/groups.ts';
import type { NBoxModel } from './model/nboxModel.ts';
import type { NBoxPicture } from './nboxRenderer.ts';
import { NBoxCategoryNode } from './parts/categoryNode.ts';
import { NBoxDrawer } from './parts/drawer.ts';
import { NBoxCell } from './parts/nboxCell.ts';
import { NBoxNode } from './parts/nboxNode.ts';
import { NBoxOverflowButton } from './parts/overflowButton.ts';

const { LEFT_ARROW, RIGHT_ARROW, UP_ARROW, DOWN_ARROW, OPEN_BRACKET, CLOSE_BRACKET } = ToolkitKeyboardEvent;
const ARROWS: ReadonlySet<number> = new Set([LEFT_ARROW, RIGHT_ARROW, UP_ARROW, DOWN_ARROW]);

/** Finds the part to which a key moves the focus. */
export class NBoxNavigation {
  constructor(
    private readonly picture: NBoxPicture,
    private readonly model: NBoxModel,
    private readonly isRightToLeft: boolean,
  ) {}

  /**
   * The order of the checks matters. Brackets come first because they also work on cells and
   * drawers, for which the later checks return early.
   */
  getNeighbour(from: Peer, keyCode: number): Peer | undefined {
    if (keyCode === OPEN_BRACKET) return this.#getFirstInside(from);
    if (keyCode === CLOSE_BRACKET) return this.#getContainer(from);
    if (from instanceof NBoxCell) return this.#getNextCell(from, keyCode);
    if (from instanceof NBoxDrawer || !ARROWS.has(keyCode)) return undefined;
    const siblings = this.#getSiblings(from);
    const isVertical = keyCode === UP_ARROW || keyCode === DOWN_ARROW;
    // Nodes lie in rows, so up and down depend on their positions. Bubbles skip this and use the
    // sorted list, where down means the next smaller one.
    if (isVertical && !(from instanceof NBoxCategoryNode))
      return KeyboardHandler.getNextNavigable(from, { keyCode }, siblings);
    const isForward = keyCode === DOWN_ARROW || keyCode === (this.isRightToLeft ? LEFT_ARROW : RIGHT_ARROW);
    // There is no wrapping: before the first and after the last sibling, the index is out of range
    // and the result is undefined.
    return siblings[siblings.indexOf(from) + (isForward ? 1 : -1)];
  }

  /**
   * Returns the parts next to this one, in reading order. Bubbles, which represent groups of nodes, are sorted by size,
   * the largest first.
   */
  #getSiblings(from: Peer): readonly Peer[] {
    const { nodes, bubbles, drawer } = this.picture;
    if (from instanceof NBoxCategoryNode) {
      const bubblesInCell = bubbles.filter(({ group }) => group.cell === from.group.cell);
      return bubblesInCell.toSorted((one, other) => compareSizes(one.group, other.group));
    }
    // While a drawer is open, the renderer has drawn no nodes but those of the drawer, so they are
    // all siblings.
    if (drawer) return [...nodes.values()];
    const cell = this.#cellOf(from);
    return cell === undefined ? [] : this.#getContent(cell);
  }

  #cellOf(part: Peer): number | undefined {
    if (part instanceof NBoxOverflowButton) return part.getParentCell().index;
    if (part instanceof NBoxCategoryNode) return part.group.cell;
    return part instanceof NBoxNode ? this.model.cellOf(part.getData()) : undefined;
  }

  #getContent(cell: number): readonly Peer[] {
    const { nodes, bubbles, overflows } = this.picture;
    const cellNodes = [...nodes.values()].filter((node) => this.#cellOf(node) === cell);
    const groups = bubbles.filter(({ group }) => group.cell === cell);
    const overflow = overflows.get(cell);
    // The overflow button comes last because it takes the last slot of its cell.
    return [...cellNodes, ...groups, ...(overflow ? [overflow] : [])];
  }

  #getFirstInside(part: Peer): Peer | undefined {
    if (part instanceof NBoxDrawer) return this.picture.nodes.values().next().value;
    return part instanceof NBoxCell ? this.#getContent(part.index)[0] : undefined;
  }

  #getContainer(part: Peer): Peer | undefined {
    const { cells, drawer } = this.picture;
    // Leaving a drawer leads to the maximized cell, or nowhere if no cell is maximized.
    if (part instanceof NBoxDrawer) return cells.find((cell) => cell.isMaximized);
    if (drawer) return drawer;
    const cell = this.#cellOf(part);
    return cell === undefined ? undefined : cells[cell];
  }

  /** Wraps around at the edges of the grid. */
  #getNextCell({ index }: NBoxCell, keyCode: number): NBoxCell | undefined {
    const [rows, columns] = [this.model.rows.length, this.model.columns.length];
    const forward = this.isRightToLeft ? -1 : 1;
    const columnStep = keyCode === RIGHT_ARROW ? forward : keyCode === LEFT_ARROW ? -forward : 0;
    // Rows are ordered from the bottom to the top, so the up arrow increases the row.
    const rowStep = keyCode === UP_ARROW ? 1 : keyCode === DOWN_ARROW ? -1 : 0;
    // Adding the number of rows keeps the remainder from being negative. With 3 rows, moving down
    // from row 0 gives (0 - 1 + 3) % 3 = 2, the top row.
    const row = (this.model.getRowOf(index) + rowStep + rows) % rows;
    const column = (this.model.getColumnOf(index) + columnStep + columns) % columns;
    return this.picture.cells[row * columns + column];
  }
}
