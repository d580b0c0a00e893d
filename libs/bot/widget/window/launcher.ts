/*
 * Creates the button that opens the window, with a badge for unread messages and optional
 * dragging. Dragging and opening share the same pointer, so `makeDraggable` has to tell a drag
 * from a click.
 */
import type { DOMUtil } from '../dom/domUtil.ts';
import { type Labels, setLabel } from './labels.ts';

/** Movement tolerance of a click, in pixels. */
const dragThreshold = 5;

/** The button that opens a floating window. */
export class Launcher {
  readonly element: HTMLButtonElement;
  readonly #util: DOMUtil;
  readonly #badge: HTMLElement;

  constructor(util: DOMUtil, labels: Labels, onOpen: () => void) {
    this.#util = util;
    // A function, so that each language change reads the texts again.
    const getTitle = () => util.translations.chatButtonTitle || util.translations.chatTitle;
    this.element = util.createIconButton({
      css: ['button'],
      icon: util.getIcon('launch'),
      iconCss: ['button-icon'],
      title: getTitle(),
    });
    util.removeCSSClass(this.element, 'icon');
    labels.add(() => setLabel(this.element, getTitle()));
    this.element.addEventListener('click', onOpen);
    this.#badge = util.createDiv(['notification-badge']);
  }

  /** Shows the number of unread messages. */
  setCount(count: number): void {
    this.#badge.textContent = `${count}`;
    if (count > 0) this.element.append(this.#badge);
    else this.#badge.remove();
  }

  /** Lets the user drag the button away. `root` gets the class "drag" when that happens. */
  makeDraggable(root: Element): void {
    const { element } = this;
    // The sum of all finished drags. With an offset of 20, moving by another 10 gives a
    // translation of 30.
    let offset = { x: 0, y: 0 };
    let start: { readonly x: number; readonly y: number } | undefined;
    // Stays true after the pointer is released, until the click that follows has been checked.
    let isMoved = false;
    element.addEventListener('pointerdown', ({ clientX: x, clientY: y, pointerId }) => {
      start = { x, y };
      isMoved = false;
      // Keeps the events coming when the pointer leaves the button.
      element.setPointerCapture(pointerId);
    });
    element.addEventListener('pointermove', ({ clientX, clientY }) => {
      if (!start) return;
      const [x, y] = [clientX - start.x, clientY - start.y];
      // Moving by 3 and 4 pixels is still a click, 5 in one direction is a drag, even if the
      // pointer returns.
      isMoved ||= Math.abs(x) >= dragThreshold || Math.abs(y) >= dragThreshold;
      if (!isMoved) return;
      this.#util.addCSSClass(root, 'drag');
      element.style.translate = `${offset.x + x}px ${offset.y + y}px`;
    });
    const endDrag = ({ clientX, clientY }: PointerEvent) => {
      if (start && isMoved) offset = { x: offset.x + clientX - start.x, y: offset.y + clientY - start.y };
      start = undefined;
    };
    element.addEventListener('pointerup', endDrag);
    element.addEventListener('pointercancel', endDrag);
    // The click that follows a drag must not open the window.
    const ignoreClickAfterDrag = (event: Event) => {
      if (isMoved) event.stopImmediatePropagation();
      isMoved = false;
    };
    // Capturing makes this run before the `onOpen` listener, although that was added earlier.
    element.addEventListener('click', ignoreClickAfterDrag, { capture: true });
  }
}
