import { getCSSLengthAsFloat } from '../../kernel/dom/cssLength.ts';
import type { AlignmentPoint, PositionFeedback } from '../position/types.ts';

type Side = Pick<PositionFeedback, 'horizontal' | 'vertical'>;

interface Place {
  readonly left: number;
  readonly top: number;
}

/** At which side of its popup a tail stands: that of the target. Beside a mere point, the popup's own alignment says it. */
export function sideOfTail({ target, horizontal, vertical }: PositionFeedback, my: AlignmentPoint): Side {
  if (target.width !== 0 || target.height !== 0) return { horizontal, vertical };
  return {
    horizontal: my.horizontal === 'center' ? 'center' : horizontal,
    vertical: my.vertical === 'top' || my.vertical === 'bottom' ? my.vertical : 'middle',
  };
}

const sides = ['left', 'center', 'right'].flatMap((horizontal) =>
  ['top', 'middle', 'bottom'].map((vertical) => `kx-popup-tail-${horizontal}-${vertical}`),
);

/** The pointer from a popup to its target. */
export class Tail {
  readonly #element = document.createElement('div');
  readonly #nameClass: string;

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

  /** Turns to the target, and gives the place at which the popup leaves room for it. */
  align(side: Side, { left, top }: Place): Place {
    const { horizontal, vertical } = side;
    const tail = this.#element;
    this.#clearSide();
    const sideClass = `kx-popup-tail-${horizontal}-${vertical}`;
    this.popup.classList.add(sideClass);
    tail.classList.add(sideClass);
    tail.hidden = false;
    const styles = getComputedStyle(tail);
    // How far it sticks out, less what it may overlap the target.
    const stickOut = (edge: 'left' | 'right' | 'top' | 'bottom') => -Math.trunc(getCSSLengthAsFloat(styles[edge])) - 2;
    const across = { left: () => stickOut('left'), center: () => 0, right: () => -stickOut('right') }[horizontal]();
    const down = { top: () => stickOut('top'), middle: () => 0, bottom: () => -stickOut('bottom') }[vertical]();
    this.#center(side);
    return { left: left + across, top: top + down };
  }

  remove(): void {
    this.#clearSide();
    this.popup.classList.remove(this.#nameClass);
    this.#element.remove();
  }

  #clearSide(): void {
    this.#element.hidden = true;
    this.#element.removeAttribute('style');
    for (const { classList } of [this.popup, this.#element]) classList.remove(...sides);
  }

  #center({ horizontal, vertical }: Side): void {
    const { offsetWidth, offsetHeight, style } = this.#element;
    const middle = (size: number, whole: number) => `${Math.round(((whole / 2 - size / 2) / whole) * 100)}%`;
    if (vertical === 'middle') style.top = middle(offsetHeight, this.popup.offsetHeight);
    else if (horizontal === 'center') style.left = middle(offsetWidth, this.popup.offsetWidth);
  }
}
