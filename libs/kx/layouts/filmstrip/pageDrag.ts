import { followPointer } from '../../widget/gestures/followPointer.ts';

/** What a drag moves. */
export interface Draggable {
  readonly isVertical: boolean;
  /** Whether the next page lies to the left. */
  readonly isMirrored: boolean;
  /** Gets the strip ready; false when nothing can be dragged now. */
  begin(): boolean;
  /** Moves the pages by this many pixels, if there is one that way. */
  follow(isForward: boolean, distance: number): void;
  /** Turns the page; false when there is none that way. */
  turn(isForward: boolean): boolean;
  /** The pointer let go before the page turned. */
  release(): void;
}

/** Beyond this many pixels the pages follow a pointer. */
const slack = 3;

/** A finger that only taps can drag the pages this far, too. */
const tapSlack = 8;

/** What is dragged for purposes of its own. */
const ownDrag = 'input, textarea, select, [contenteditable], .kx-slider, .kx-filmstrip-arrow, .kx-filmstrip';

/** How far the pages follow a pointer before one turns: a third of the strip, and 100 pixels at most. */
export function turnDistance(length: number): number {
  return Math.min((33 * length) / 100, 100);
}

interface Press {
  x: number;
  y: number;
  isDrag: boolean;
}

/** Lets a finger or the mouse drag the pages of a strip. */
export class PageDrag {
  #press: Press | undefined;
  #stopFollowing: (() => void) | undefined;
  #isClickSpent = false;

  constructor(
    private readonly strip: HTMLElement,
    private readonly pages: Draggable,
    private readonly ended: AbortSignal,
  ) {
    const options = { capture: true, signal: ended };
    strip.addEventListener('pointerdown', (event) => this.#start(event), options);
    strip.addEventListener('click', (event) => this.#spendClick(event), options);
    // The browser would take links and pictures along.
    strip.addEventListener('dragstart', (event) => this.#press && event.preventDefault(), options);
  }

  get isDragging(): boolean {
    return this.#press?.isDrag ?? false;
  }

  /** Leaves the pages where they are. */
  stop(): void {
    this.#press = undefined;
    this.#stopFollowing?.();
    this.strip.classList.remove('kx-filmstrip-dragged');
  }

  #start(event: PointerEvent): void {
    this.#isClickSpent = false;
    // A second finger makes it something else.
    this.#end();
    const { target } = event;
    if (!event.isPrimary || event.button !== 0 || !(target instanceof Element)) return;
    if (target.closest(ownDrag) !== this.strip) return;
    const press = { x: event.pageX, y: event.pageY, isDrag: false };
    this.#press = press;
    const move = (next: PointerEvent) => this.#move(press, next);
    this.#stopFollowing = followPointer(event, { move, end: () => this.#end() }, this.ended);
  }

  #move(press: Press, event: PointerEvent): void {
    const [x, y] = [event.pageX - press.x, event.pageY - press.y];
    const [along, across] = this.pages.isVertical ? [y, x] : [x, y];
    if (press.isDrag) {
      event.preventDefault();
      this.#drag(along);
    } else if (Math.abs(across) > Math.abs(along)) {
      // The page scrolls.
      this.stop();
    } else if (Math.abs(along) > slack) {
      this.#recognize(press, event);
    }
  }

  #recognize(press: Press, event: PointerEvent): void {
    if (!this.pages.begin()) {
      this.stop();
      return;
    }
    press.isDrag = true;
    [press.x, press.y] = [event.pageX, event.pageY];
    this.strip.classList.add('kx-filmstrip-dragged');
    getSelection()?.removeAllRanges();
  }

  #drag(distance: number): void {
    if (Math.abs(distance) > tapSlack) this.#isClickSpent = true;
    const { offsetWidth, offsetHeight } = this.strip;
    const { isVertical, isMirrored } = this.pages;
    const isForward = isMirrored ? distance > 0 : distance < 0;
    const limit = turnDistance(isVertical ? offsetHeight : offsetWidth);
    if (Math.abs(distance) >= limit && this.pages.turn(isForward)) this.stop();
    else this.pages.follow(isForward, distance);
  }

  #end(): void {
    const wasDrag = this.isDragging;
    this.stop();
    if (wasDrag) this.pages.release();
  }

  /** A pointer that dragged presses nothing. Keys click without a pointer. */
  #spendClick(event: MouseEvent): void {
    if (!this.#isClickSpent || event.detail === 0) return;
    this.#isClickSpent = false;
    event.preventDefault();
    event.stopImmediatePropagation();
  }
}
