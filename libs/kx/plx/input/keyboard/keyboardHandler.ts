import type { Peer } from '../../component/contract.ts';
import { Rectangle } from '../../geom/rectangle.ts';
import type { Context } from '../../scene/context.ts';
import type { Displayable } from '../../scene/displayable.ts';
import { Agent } from '../../util/agent.ts';
import type { BaseEvent } from '../baseEvent.ts';
import {
  type Direction,
  distanceAhead,
  distanceAside,
  isAhead,
  isInLine,
  isTouching,
  weightedDistance,
} from './boxSearch.ts';
import type { ToolkitKeyboardEvent } from './keyboardEvent.ts';

const [LEFT, UP, RIGHT, DOWN] = [37, 38, 39, 40];

const directions: ReadonlyMap<number, Direction> = new Map([
  [LEFT, { axis: 'x', sign: -1 }],
  [UP, { axis: 'y', sign: -1 }],
  [RIGHT, { axis: 'x', sign: 1 }],
  [DOWN, { axis: 'y', sign: 1 }],
]);

/** Clicks have no direction. */
type Input = BaseEvent | Pick<ToolkitKeyboardEvent, 'keyCode'>;

const directionOf = (event: Input) =>
  'keyCode' in event && typeof event.keyCode === 'number' ? directions.get(event.keyCode) : undefined;

const boxOf = (peer: Peer, space?: Displayable) => peer.getKeyboardBoundingBox?.(space) ?? new Rectangle();

/** Methods that the handler calls on its event manager. */
interface FocusOwner {
  getCtx(): Context;
  getFocus(): Peer | undefined;
}

interface LineSearch {
  /** Whether to include items outside the row or column of the current one. */
  readonly ignoresBounds?: boolean;
  readonly space?: Displayable;
  /** Whether to prefer, among equally distant items, the one that is less off to the side. */
  readonly prefersStraight?: boolean;
}

/**
 * Finds the item that a key leads to, based on the positions of the items on the screen. The right arrow key leads to
 * the right in every reading direction.
 */
export class KeyboardHandler<Owner extends FocusOwner = FocusOwner> {
  protected readonly eventManager: Owner;

  constructor(eventManager: Owner) {
    this.eventManager = eventManager;
  }

  /**
   * For items in a grid: returns the nearest item in the row or column of the current one, or the current one if there
   * is no other.
   */
  static getNextNavigable<Item extends Peer>(
    current: Item | undefined,
    event: Input,
    candidates: readonly Item[] | undefined,
    { ignoresBounds = false, space, prefersStraight = false }: LineSearch = {},
  ): Item | undefined {
    if (!current) return candidates?.[0];
    const direction = directionOf(event);
    if (!direction) return current;
    const from = boxOf(current, space);
    let best = { item: current, ahead: Number.POSITIVE_INFINITY, aside: Number.POSITIVE_INFINITY };
    for (const item of candidates ?? []) {
      const box = boxOf(item, space);
      const ahead = distanceAhead(from, box, direction);
      if (item === current || ahead <= 0 || !(ignoresBounds || isInLine(from, box, direction))) continue;
      const aside = prefersStraight ? distanceAside(from, box, direction) : 0;
      if (ahead < best.ahead || (ahead === best.ahead && aside < best.aside)) best = { item, ahead, aside };
    }
    return best.item;
  }

  /** For packed items: returns the nearest item that touches the current one or, if none does, the nearest of all. */
  static getNextAdjacentNavigable<Item extends Peer>(
    current: Item | undefined,
    event: Input,
    candidates: readonly Item[] | undefined,
  ): Item | undefined {
    if (!current || !candidates) return candidates?.[0];
    const direction = directionOf(event);
    const from = boxOf(current);
    let best = { item: current, distance: Number.POSITIVE_INFINITY, touches: false };
    let isAfterCurrent = false;
    for (const item of candidates) {
      if (item === current) {
        isAfterCurrent = true;
        continue;
      }
      const box = boxOf(item);
      if (direction && !isAhead(from, box, direction)) continue;
      const touches = !!direction && isTouching(from, box, direction);
      if (best.touches && !touches) continue;
      const distance = weightedDistance(from, box, direction);
      // Only finds later items at the same position, so that the key doesn't move back and forth between them.
      if (distance === 0 && !isAfterCurrent) continue;
      if ((touches && !best.touches) || distance < best.distance) best = { item, distance, touches };
    }
    return best.item;
  }

  static getPerpendicularDirection(keyCode: number): number | undefined {
    return new Map([
      [UP, RIGHT],
      [RIGHT, DOWN],
      [DOWN, LEFT],
      [LEFT, UP],
    ]).get(keyCode);
  }

  /**
   * Returns the item that has the keyboard focus after the key. Returns undefined for keys that neither move the focus
   * nor change the selection. These keys aren't handled.
   */
  processKeyDown(event: ToolkitKeyboardEvent): Peer | undefined {
    const current = this.eventManager.getFocus();
    if (!current || !(this.isNavigationEvent(event) || this.isMultiSelectEvent(event))) return undefined;
    event.preventDefault();
    event.stopPropagation();
    return current.getNextNavigable?.(event);
  }

  isNavigationEvent(event: ToolkitKeyboardEvent): boolean {
    return directions.has(event.keyCode);
  }

  /** Whether the key selects the item that it leads to. With Shift, the item is added to the selection. */
  isSelectionEvent(_event: ToolkitKeyboardEvent): boolean {
    return false;
  }

  /** Whether the key toggles the selection of the item. With Ctrl, other items stay selected. */
  isMultiSelectEvent(_event: ToolkitKeyboardEvent): boolean {
    return false;
  }

  /** Returns the item that gets the keyboard focus first: the one where reading begins. */
  getDefaultNavigable<Item extends Peer>(candidates: readonly Item[] | undefined): Item | undefined {
    const isRightToLeft = Agent.isRightToLeft(this.eventManager.getCtx());
    let best: { item: Item; inset: number; top: number } | undefined;
    for (const item of candidates ?? []) {
      const { x, y: top, w } = boxOf(item);
      const inset = isRightToLeft ? -(x + w) : x;
      if (!best || inset < best.inset || (inset === best.inset && top < best.top)) best = { item, inset, top };
    }
    return best?.item;
  }
}
