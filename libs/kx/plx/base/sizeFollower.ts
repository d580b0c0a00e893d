import { addResizeListener, removeResizeListener } from '../../kernel/dom/domUtils.ts';
import type { Dimension } from '../geom/dimension.ts';
import { contentSizeOf } from './contentSize.ts';

/** In milliseconds: as long as the user drags a border, there is one drawing for all sizes of such a while. */
const INTERVAL = 50;

/** Tells when an element no longer has the size that was measured last. */
export class SizeFollower {
  readonly #element: HTMLElement;
  readonly #onChange: () => void;
  #size: Dimension | undefined;
  #isOn = false;

  constructor(element: HTMLElement, onChange: () => void) {
    this.#element = element;
    this.#onChange = onChange;
  }

  follow(isOn: boolean): void {
    if (isOn === this.#isOn) return;
    this.#isOn = isOn;
    if (isOn) addResizeListener(this.#element, this.#check, INTERVAL, true);
    else removeResizeListener(this.#element, this.#check);
  }

  measure(): Dimension {
    this.#size = contentSizeOf(this.#element);
    return this.#size;
  }

  readonly #check = (): void => {
    const { w, h } = contentSizeOf(this.#element);
    if (this.#size?.w !== w || this.#size.h !== h) this.#onChange();
  };
}
