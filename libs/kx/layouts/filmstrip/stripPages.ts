import { leaveMarker } from '../../elements/movedNodeMarkers.ts';
import { subtreeAttached, subtreeDetached, subtreeHidden, subtreeShown } from '../../widget/subtrees.ts';

/** A change from one page to another, which are side by side until it's complete. */
export interface Turn {
  readonly from: number;
  readonly to: number;
  readonly isForward: boolean;
}

const [firstPageClass, lastPageClass] = [
  'kx-filmstrip-transition-display-as-firstpage',
  'kx-filmstrip-transition-display-as-lastpage',
];

export function makeBox(...names: readonly string[]): HTMLElement {
  const box = document.createElement('div');
  box.classList.add(...names);
  return box;
}

/** Wraps the items of a film strip and groups them into pages. `takeDown` undoes this. */
export class StripPages {
  readonly #container = makeBox('kx-filmstrip-pages-container', 'kx-filmstrip-container');
  /** Clips the pages, so that they don't slide over the arrows. Undefined unless the arrows are beside the pages. */
  readonly #content: HTMLElement | undefined;
  readonly #boxes: readonly HTMLElement[];
  /** Comments that mark the original place of each item in the document. */
  readonly #markers: readonly Comment[];
  #pages: readonly HTMLElement[] = [];
  #length = 0;
  #itemsPerPage = 0;

  constructor(
    strip: HTMLElement,
    readonly items: readonly HTMLElement[],
    private readonly isVertical: boolean,
    hasArrowsBeside: boolean,
  ) {
    this.#markers = items.map(leaveMarker);
    strip.append(this.#container);
    this.#boxes = items.map((item) => {
      const box = makeBox('kx-filmstrip-item-container', 'kx-filmstrip-container');
      item.classList.add('kx-filmstrip-item');
      subtreeDetached(item);
      box.append(item);
      return box;
    });
    this.#container.append(...this.#boxes);
    if (hasArrowsBeside) {
      this.#content = makeBox('kx-filmstrip-content-container', 'kx-filmstrip-container');
      this.#container.before(this.#content);
      this.#content.append(this.#container);
    }
    for (const item of items) subtreeAttached(item);
  }

  get root(): HTMLElement {
    return this.#content ?? this.#container;
  }

  get itemsPerPage(): number {
    return this.#itemsPerPage;
  }

  get pages(): readonly HTMLElement[] {
    return this.#pages;
  }

  /** Items with their elements. If the application has just removed an item, its box is still in place. */
  get drawnItems(): readonly (readonly [HTMLElement, HTMLElement])[] {
    return this.items.map((item, index) => {
      const box = this.#boxes[index];
      return [item, box && !box.contains(item) ? box : item];
    });
  }

  /** Moves the items back to where they were. Items that the application has removed in the meantime stay removed. */
  takeDown(): void {
    subtreeDetached(this.#container);
    for (const [index, marker] of this.#markers.entries()) {
      const nodes = this.#boxes[index]?.childNodes ?? [];
      marker.replaceWith(...nodes);
    }
    this.root.remove();
    for (const item of this.items) {
      item.classList.remove('kx-filmstrip-item');
      if (item.isConnected) subtreeAttached(item);
    }
  }

  /** Returns the natural length of an item, in pixels. */
  measureItem(index: number): number {
    const box = this.#boxes[index];
    if (!box) return 0;
    box.style.flexBasis = '';
    const { width, height } = box.getBoundingClientRect();
    return this.isVertical ? height : width;
  }

  /** Gives each page this length, which its items share equally. */
  arrange(length: number, itemsPerPage: number): void {
    this.#length = length;
    if (this.#itemsPerPage !== itemsPerPage) this.#group(itemsPerPage);
    for (const box of this.#boxes) box.style.flexBasis = `${length / itemsPerPage}px`;
    for (const page of this.#pages) page.style.flexBasis = `${length}px`;
    if (this.#content) this.#setLength(this.#content, length);
  }

  /** Shows only one page, and removes the styles of drags and animations. */
  showOnly(index: number): void {
    this.#showPages([index]);
    for (const page of this.#pages) {
      page.style.transform = '';
      for (const name of [...page.classList])
        if (name.startsWith('kx-filmstrip-transition')) page.classList.remove(name);
    }
    this.#setLength(this.#container, this.#length);
    this.#setOffset(0);
  }

  /** Shows two pages side by side, with the first one in view. */
  showBoth({ from, to, isForward }: Turn): void {
    this.#showPages([from, to]);
    for (const page of this.#pages) page.classList.remove(firstPageClass, lastPageClass);
    if (isForward && to < from) this.#pages[to]?.classList.add(lastPageClass);
    if (!isForward && to > from) this.#pages[to]?.classList.add(firstPageClass);
    this.#setLength(this.#container, 2 * this.#length);
    this.#setOffset(isForward ? 0 : -this.#length);
  }

  /** Moves the visible pages away from their place by this many pixels. */
  shift(distance: number): void {
    const [x, y] = this.isVertical ? [0, distance] : [distance, 0];
    for (const page of this.#pages) {
      if (!page.hidden) page.style.transform = `translate3d(${x}px, ${y}px, 0)`;
    }
  }

  #group(itemsPerPage: number): void {
    this.#itemsPerPage = itemsPerPage;
    subtreeDetached(this.#container);
    this.#pages = Array.from({ length: Math.ceil(this.#boxes.length / itemsPerPage) }, (_, index) => {
      const page = makeBox('kx-filmstrip-page', 'kx-filmstrip-container');
      page.append(...this.#boxes.slice(index * itemsPerPage, (index + 1) * itemsPerPage));
      return page;
    });
    this.#container.replaceChildren(...this.#pages);
    subtreeAttached(this.#container);
    for (const page of this.#pages) this.#hide(page);
  }

  #showPages(shown: readonly number[]): void {
    for (const [index, page] of this.#pages.entries()) {
      if (shown.includes(index)) this.#show(page);
      else this.#hide(page);
    }
  }

  #show(page: HTMLElement): void {
    if (!page.hidden) return;
    page.hidden = false;
    page.ariaHidden = null;
    subtreeShown(page);
  }

  #hide(page: HTMLElement): void {
    if (page.hidden) return;
    page.hidden = true;
    page.ariaHidden = 'true';
    subtreeHidden(page);
  }

  #setLength({ style }: HTMLElement, length: number): void {
    style[this.isVertical ? 'blockSize' : 'inlineSize'] = `${length}px`;
  }

  #setOffset(offset: number): void {
    this.#container.style[this.isVertical ? 'insetBlockStart' : 'insetInlineStart'] = `${offset}px`;
  }
}

/** Returns the length of an element's content box, including fractions of pixels. */
export function innerLength(element: HTMLElement, isVertical: boolean): number {
  const style = getComputedStyle(element);
  const sizes = isVertical
    ? [style.paddingTop, style.paddingBottom, style.borderTopWidth, style.borderBottomWidth]
    : [style.paddingLeft, style.paddingRight, style.borderLeftWidth, style.borderRightWidth];
  const paddingAndBorders =
    style.boxSizing === 'border-box' ? sizes.reduce((sum, size) => sum + Number.parseFloat(size), 0) : 0;
  return Number.parseFloat(isVertical ? style.height : style.width) - paddingAndBorders;
}
