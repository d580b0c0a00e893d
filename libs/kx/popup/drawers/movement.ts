import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import type { DrawerOptions, Edge } from './drawerOptions.ts';

const innerWrapperClass = 'kx-offcanvas-inner-wrapper';

/** Elements that are involved when a drawer opens. */
export interface DrawerElements {
  readonly drawer: HTMLElement;
  /** Moves aside for the drawer. */
  readonly pushed: HTMLElement | undefined;
  /** Whether the pushed element contains the drawer, which then moves with it. */
  readonly isWrapped: boolean;
  /** Contains the drawer and the content, and clips them at its edges. */
  readonly outer: HTMLElement;
}

/** Styles that move an element while the drawer is open. When it's closed, the style sheet determines the position. */
export interface Movement {
  readonly element: HTMLElement;
  readonly styles: Readonly<Partial<Record<'transform' | 'marginInlineStart' | 'marginInlineEnd', string>>>;
}

function find(target: string | HTMLElement): HTMLElement {
  const element = typeof target === 'string' ? document.querySelector(target) : target;
  if (element instanceof HTMLElement) return element;
  throw new Error(`There is no element ${target}`);
}

export function findDrawerElements({ selector, content }: Pick<DrawerOptions, 'selector' | 'content'>): DrawerElements {
  const drawer = find(selector);
  const wrapper = drawer.closest<HTMLElement>(`.${innerWrapperClass}`) ?? undefined;
  if (content && wrapper) {
    throw new Error(
      `Error: Both main content selector and the inner wrapper <div class='${innerWrapperClass}'> are provided. Please remove the inner wrapper.`,
    );
  }
  const pushed = content ? find(content) : wrapper;
  return { drawer, pushed, isWrapped: !content, outer: (wrapper ?? drawer).parentElement ?? document.body };
}

/** Returns the space that a fully open drawer needs, as a CSS length. */
export function measure(drawer: HTMLElement, edge: Edge): string {
  const { marginLeft, marginRight, marginTop, marginBottom } = getComputedStyle(drawer);
  const isVertical = edge === 'top' || edge === 'bottom';
  const margins = isVertical ? [marginTop, marginBottom] : [marginLeft, marginRight];
  const size = isVertical ? drawer.offsetHeight : drawer.offsetWidth;
  return `${margins.reduce((sum, margin) => sum + Number.parseFloat(margin), size)}px`;
}

/** Returns the transform that moves an element away from an edge. */
export function shiftFrom(edge: Edge, size: string, isRtl: boolean): string {
  const sign = edge === 'top' || edge === (isRtl ? 'end' : 'start') ? 1 : -1;
  const shift = `calc(${sign} * (${size}))`;
  return edge === 'top' || edge === 'bottom' ? `translate3d(0px, ${shift}, 0px)` : `translate3d(${shift}, 0px, 0px)`;
}

export function movementsOf(
  { drawer, pushed, isWrapped }: DrawerElements,
  { displayMode, edge = 'start', size }: DrawerOptions,
): readonly Movement[] {
  const isRtl = getReadingDirection() === 'rtl';
  const drawerMovement = { element: drawer, styles: { transform: 'translate3d(0px, 0px, 0px)' } };
  if (displayMode === 'overlay' || !pushed) {
    // The style sheet shifts a closed drawer outside the edge by its full width or height.
    return [
      size ? { element: drawer, styles: { transform: shiftFrom(edge, `${size} - 100%`, isRtl) } } : drawerMovement,
    ];
  }
  const drawerSize = size ?? measure(drawer, edge);
  const styles =
    displayMode === 'reflow'
      ? { [edge === 'end' ? 'marginInlineEnd' : 'marginInlineStart']: drawerSize }
      : { transform: shiftFrom(edge, drawerSize, isRtl) };
  const contentMovement = { element: pushed, styles };
  return isWrapped ? [contentMovement] : [drawerMovement, contentMovement];
}

/** Returns movements that reset the styles to those of the style sheet. */
export const resetMovements = (movements: readonly Movement[]): readonly Movement[] =>
  movements.map(({ element, styles }) => ({
    element,
    styles: Object.fromEntries(Object.keys(styles).map((name) => [name, ''])),
  }));
