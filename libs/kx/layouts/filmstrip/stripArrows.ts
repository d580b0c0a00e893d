import { makeActiveable, makeHoverable } from '../../widget/pointerClasses.ts';
import { makeBox } from './stripPages.ts';

export interface StripArrowsOptions {
  readonly isVertical: boolean;
  readonly placement: 'adjacent' | 'overlay';
  /** Whether the arrows appear only on hover. */
  readonly isOnHover: boolean;
  /** Id of the element that tells which page is shown. */
  readonly informationId: string;
  translate(key: string): string;
  turn(isForward: boolean): void;
}

/** The previous and next arrows of a film strip. */
export class StripArrows {
  /** The previous arrow comes first. */
  readonly arrows: readonly [HTMLElement, HTMLElement];
  readonly #containers: readonly [HTMLElement, HTMLElement];

  constructor(strip: HTMLElement, options: StripArrowsOptions) {
    this.arrows = [this.#make(strip, options, false), this.#make(strip, options, true)];
    const [first, last] = this.arrows.map((arrow) => {
      const container = makeBox('kx-filmstrip-arrow-container', `kx-filmstrip-arrow-${options.placement}`);
      container.append(arrow);
      return container;
    });
    if (!first || !last) throw new Error('A film strip has two arrows.');
    this.#containers = [first, last];
    if (options.placement === 'adjacent') strip.prepend(first);
    else strip.append(first);
    strip.append(last);
  }

  /** Returns how much of the strip's length an arrow takes up, in pixels. */
  measure(isVertical: boolean): number {
    const { width, height } = this.#containers[0].getBoundingClientRect();
    return isVertical ? height : width;
  }

  /** Hides arrows that lead nowhere. */
  updateVisibility(hasPrevious: boolean, hasNext: boolean): void {
    this.arrows[0].hidden = !hasPrevious;
    this.arrows[1].hidden = !hasNext;
  }

  takeDown(): void {
    for (const container of this.#containers) container.remove();
  }

  #make(strip: HTMLElement, options: StripArrowsOptions, isForward: boolean): HTMLElement {
    const { isVertical, informationId, translate } = options;
    const direction = isForward ? (isVertical ? 'kx-bottom' : 'kx-end') : isVertical ? 'kx-top' : 'kx-start';
    const arrow = makeBox('kx-filmstrip-arrow', 'kx-default', 'kx-enabled', direction);
    arrow.classList.toggle('kx-filmstrip-arrow-transition', options.isOnHover);
    arrow.id = `${strip.id}_${isForward ? 'next' : 'previous'}`;
    arrow.role = 'button';
    arrow.tabIndex = -1;
    arrow.ariaLabel = translate(isForward ? 'labelAccArrowNextPage' : 'labelAccArrowPreviousPage');
    arrow.title = translate(isForward ? 'tipArrowNextPage' : 'tipArrowPreviousPage');
    arrow.setAttribute('aria-labelledby', `${informationId} ${arrow.id}`);
    const icon = document.createElement('span');
    icon.classList.add('kx-filmstrip-arrow-icon', direction, 'kx-component-icon');
    arrow.append(icon);
    arrow.addEventListener('click', () => options.turn(isForward));
    // The arrow is hidden at the end of the strip. If it had the focus, the focus would be lost.
    arrow.addEventListener('mousedown', (event) => event.preventDefault());
    // The listeners that these functions add are on the arrow itself, so they need no cleanup.
    makeHoverable({ element: arrow });
    makeActiveable({ element: arrow });
    return arrow;
  }
}
