import { followPointer } from '../../widget/gestures/followPointer.ts';

/** Members of the film strip that its drags use. */
export interface Draggable {
  readonly isVertical: boolean;
  /** Whether the next page is on the left. */
  readonly isMirrored: boolean;
  /** Prepares the strip for a drag. Returns false if nothing can be dragged now. */
  prepareDrag(): boolean;
  /** Moves the pages by this many pixels, if there is a page in that direction. */
  movePages(isForward: boolean, distance: number): void;
  /** Turns the page. Returns false if there is none in that direction. */
  turn(isForward: boolean): boolean;
  /** Called when the user releases the pages before one has turned. */
  releasePages(): void;
}

/** Distance in pixels after which a movement becomes a drag. */
const dragThreshold = 3;

/** Maximum distance in pixels of a drag that still counts as a tap. */
const maximumTapDistance = 8;

/** Elements that handle drags themselves. */
const draggableElements = 'input, textarea, select, [contenteditable], .kx-slider, .kx-filmstrip-arrow, .kx-filmstrip';

/** Returns the distance after which a dragged page turns: a third of the strip, but at most 100 pixels. */
export function turnDistance(length: number): number {
  return Math.min((33 * length) / 100, 100);
}

interface Press {
  x: number;
  y: number;
  isDrag: boolean;
}

/** Lets users drag the pages of a strip with a finger or the mouse. */
export class PageDrag {
  #press: Press | undefined;
  #stopFollowing: (() => void) | undefined;
  #shouldCancelClick = false;

  constructor(
    private readonly strip: HTMLElement,
    private readonly pages: Draggable,
    private readonly ended: AbortSignal,
  ) {
    const options = { capture: true, signal: ended };
    strip.addEventListener('pointerdown', (event) => this.#start(event), options);
    strip.addEventListener('click', (event) => this.#cancelClick(event), options);
    // Otherwise the browser would drag links and images.
    strip.addEventListener('dragstart', (event) => this.#press && event.preventDefault(), options);
  }

  get isDragging(): boolean {
    return this.#press?.isDrag ?? false;
  }

  /** Ends the drag, and leaves the pages where they are. */
  stop(): void {
    this.#press = undefined;
    this.#stopFollowing?.();
    this.strip.classList.remove('kx-filmstrip-dragged');
  }

  #start(event: PointerEvent): void {
    this.#shouldCancelClick = false;
    // A second finger starts another gesture.
    this.#end();
    const { target } = event;
    if (!event.isPrimary || event.button !== 0 || !(target instanceof Element)) return;
    if (target.closest(draggableElements) !== this.strip) return;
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
      // The user is scrolling the document.
      this.stop();
    } else if (Math.abs(along) > dragThreshold) {
      this.#startDrag(press, event);
    }
  }

  #startDrag(press: Press, event: PointerEvent): void {
    if (!this.pages.prepareDrag()) {
      this.stop();
      return;
    }
    press.isDrag = true;
    [press.x, press.y] = [event.pageX, event.pageY];
    this.strip.classList.add('kx-filmstrip-dragged');
    getSelection()?.removeAllRanges();
  }

  #drag(distance: number): void {
    if (Math.abs(distance) > maximumTapDistance) this.#shouldCancelClick = true;
    const { offsetWidth, offsetHeight } = this.strip;
    const { isVertical, isMirrored } = this.pages;
    const isForward = isMirrored ? distance > 0 : distance < 0;
    const limit = turnDistance(isVertical ? offsetHeight : offsetWidth);
    if (Math.abs(distance) >= limit && this.pages.turn(isForward)) this.stop();
    else this.pages.movePages(isForward, distance);
  }

  #end(): void {
    const wasDrag = this.isDragging;
    this.stop();
    if (wasDrag) this.pages.releasePages();
  }

  /** Cancels the click that follows a drag. Clicks from the keyboard have a `detail` of 0. */
  #cancelClick(event: MouseEvent): void {
    if (!this.#shouldCancelClick || event.detail === 0) return;
    this.#shouldCancelClick = false;
    event.preventDefault();
    event.stopImmediatePropagation();
  }
}
