import { getWidgets } from '../elementWidgets.ts';
import type { MenuGesture } from '../gestures/contextMenuGesture.ts';

/** The element `kx-menu`, or the widget "kxMenu" on a plain element. */
export interface Menu {
  /**
   * `submenuOptions` contains the position of submenus that open beside an entry. Submenus in a `kx-menu` open below
   * their entry and don't need it.
   */
  open(event: Event, options: object, submenuOptions?: object): unknown;
}

/** Tells an element with a menu that it is being opened as a context menu. */
interface Opening {
  __openingContextMenu?: boolean;
}

/**
 * Positions of the menu. For touch, the menu is moved to the side. Otherwise the finger would press the first entry.
 */
export const menuPositions = {
  mouse: { my: 'start top', at: 'start bottom', collision: 'flipfit' },
  touch: { my: 'start>40 center', at: 'start bottom', collision: 'flipfit' },
  keyboard: { my: 'start top', at: 'start bottom', collision: 'flipfit' },
} as const satisfies Record<MenuGesture, object>;

function isMenu(value: unknown): value is Menu {
  return typeof value === 'object' && value !== null && 'open' in value && typeof value.open === 'function';
}

export function getMenu(element: Element): Menu {
  const menu =
    element.localName === 'kx-menu' ? element : getWidgets(element).find((each) => each.widgetName === 'kxMenu');
  if (!isMenu(menu)) throw new Error('Invalid Kestrix Menu.');
  return menu;
}

/** Opens a menu as a context menu. */
export function openContextMenu(
  element: Element & Opening,
  event: Event,
  options: object,
  submenuOptions?: object,
): void {
  element.__openingContextMenu = true;
  try {
    getMenu(element).open(event, options, submenuOptions);
  } finally {
    element.__openingContextMenu = false;
  }
  // The gesture that opened the menu may also trigger the browser's own context menu, with the pointer now on the new
  // menu.
  const signal = AbortSignal.timeout(50);
  element.addEventListener('contextmenu', (other) => other.preventDefault(), { signal });
}
