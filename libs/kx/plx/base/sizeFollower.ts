import { addResizeListener, removeResizeListener } from '../../kernel/dom/domUtils.ts';
import type { Dimension } from '../geom/dimension.ts';
import { contentSizeOf } from './contentSize.ts';

/** In milliseconds: as long as the user drags a border, there is one drawing for all sizes of such a while. */
const INTERVAL = 50;

/** Tells when an element may have another size, or is seen again, and whether its size is no longer the one measured last. */
export class SizeFollower {
  readonly #element: HTMLElement;
  readonly #onChange: (isNewSize: boolean) => void;
  #size: Dimension | undefined;
  #isOn = false;

  constructor(element: HTMLElement, onChange: (isNewSize: boolean) => void) {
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
    this.#onChange(this.#size?.w !== w || this.#size.h !== h);
  };
}
