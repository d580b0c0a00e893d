import { getCSSLengthAsInt } from '../../kernel/dom/cssLength.ts';
import type { AlignmentPoint, Box, PositionFeedback } from '../position/types.ts';
import { aimTail } from './tailAim.ts';

type Side = Pick<PositionFeedback, 'horizontal' | 'vertical'>;

export interface PopupPosition {
  readonly left: number;
  readonly top: number;
}

/**
 * Returns the side of the popup at which the tail is shown: the one toward the target. If the target is only a point,
 * the popup's alignment determines the side.
 */
function sideOf({ target, horizontal, vertical }: PositionFeedback, my: AlignmentPoint): Side {
  if (target.width !== 0 || target.height !== 0) return { horizontal, vertical };
  return {
    horizontal: my.horizontal === 'center' ? 'center' : horizontal,
    vertical: my.vertical === 'top' || my.vertical === 'bottom' ? my.vertical : 'middle',
  };
}

const classOf = ({ horizontal, vertical }: Side) => `kx-popup-tail-${horizontal}-${vertical}`;

/** Added when the target is to the left or right of the popup, even if it's higher or lower too. */
const besideClass = 'kx-popup-tail-beside';

const horizontalSpan = ({ left, width }: Box) => ({ start: left, size: width });
const verticalSpan = ({ top, height }: Box) => ({ start: top, size: height });
const centerWithin = (size: number, whole: number) => `${Math.round(((whole / 2 - size / 2) / whole) * 100)}%`;

/** A pointer from a popup to its target. */
export class Tail {
  readonly #element = document.createElement('div');
  readonly #nameClass: string;
  #sideClasses: readonly string[] = [];

  constructor(
    private readonly popup: HTMLElement,
    name: string,
    id: string,
  ) {
    this.#nameClass = `kx-popup-tail-${name}`;
    this.#element.id = id;
    this.#element.hidden = true;
    this.#element.role = 'presentation';
    this.#element.classList.add('kx-popup-tail', this.#nameClass);
    popup.append(this.#element);
    popup.classList.add(this.#nameClass);
  }

  get nameClass(): string {
    return this.#nameClass;
  }

  /** Points the tail at the target. Returns the popup's new position, which leaves room for the tail. */
  align(position: PopupPosition, feedback: PositionFeedback, my: AlignmentPoint): PopupPosition {
    const side = sideOf(feedback, my);
    const { target, element: popup } = feedback;
    const isBeside = target.top < popup.top + popup.height && popup.top < target.top + target.height;
    this.#show([classOf(side), ...(isBeside ? [besideClass] : [])]);
    const { left, top } = this.#leaveRoom(side, position);
    const { style, offsetWidth, offsetHeight } = this.#element;
    if (side.vertical === 'middle') {
      style.top = centerWithin(offsetHeight, popup.height);
    } else if (side.horizontal === 'center') {
      style.left = centerWithin(offsetWidth, popup.width);
    } else if (isBeside) {
      const { tailCenter, popupShift } = aimTail(verticalSpan(target), verticalSpan(popup));
      Object.assign(style, { top: `${tailCenter - offsetHeight / 2}px`, bottom: 'auto' });
      return { left, top: top + popupShift };
    } else {
      const { tailCenter, popupShift } = aimTail(horizontalSpan(target), horizontalSpan(popup));
      Object.assign(style, { left: `${tailCenter - offsetWidth / 2}px`, right: 'auto' });
      return { left: left + popupShift, top };
    }
    return { left, top };
  }

  remove(): void {
    this.#show([]);
    this.popup.classList.remove(this.#nameClass);
    this.#element.remove();
  }

  #show(sideClasses: readonly string[]): void {
    this.#element.hidden = sideClasses.length === 0;
    this.#element.removeAttribute('style');
    for (const { classList } of [this.popup, this.#element]) {
      classList.remove(...this.#sideClasses);
      classList.add(...sideClasses);
    }
    this.#sideClasses = sideClasses;
  }

  /** Moves the popup away by the length of the tail, minus the part that may overlap the target. */
  #leaveRoom({ horizontal, vertical }: Side, { left, top }: PopupPosition): PopupPosition {
    const styles = getComputedStyle(this.#element);
    const tailLength = (edge: 'left' | 'right' | 'top' | 'bottom') => -getCSSLengthAsInt(styles[edge]) - 2;
    const horizontalShift = { left: () => tailLength('left'), center: () => 0, right: () => -tailLength('right') }[
      horizontal
    ]();
    const verticalShift = { top: () => tailLength('top'), middle: () => 0, bottom: () => -tailLength('bottom') }[
      vertical
    ]();
    return { left: left + horizontalShift, top: top + verticalShift };
  }
}
