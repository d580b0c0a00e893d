import { getWidgets } from '../elementWidgets.ts';
import type { MenuGesture } from '../gestures/contextMenuGesture.ts';

/** The element `kx-menu`, or the widget "kxMenu" on a plain element. */
export interface Menu {
  /** `submenuOptions` place menus that open beside an entry. Those in a `kx-menu` open below it, and need no place. */
  open(event: Event, options: object, submenuOptions?: object): unknown;
}

/** An element that holds a menu knows while it opens as a context menu. */
interface Opening {
  __openingContextMenu?: boolean;
}

/** Where the menu goes. Under a finger, the first entry would be pressed by it. */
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
  // What opened it may go on to ask for the browser's own menu, now with the new one under the pointer.
  const signal = AbortSignal.timeout(50);
  element.addEventListener('contextmenu', (other) => other.preventDefault(), { signal });
}
