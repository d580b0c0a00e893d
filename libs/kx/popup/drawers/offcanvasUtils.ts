import { Drawer } from './drawer.ts';
import type { DrawerOptions } from './drawerOptions.ts';
import { findDrawerElements } from './movement.ts';
import './drawers.css';

export * from './drawerOptions.ts';
export { setupPanToReveal } from './panToReveal.ts';

const drawerOf = (selector: DrawerOptions['selector']) => Drawer.of(findDrawerElements({ selector }).drawer);

/** Resolves when the drawer is open. Rejects if a listener of "kxbeforeopen" prevents that. */
export function open(options: DrawerOptions): Promise<true> {
  try {
    return drawerOf(options.selector).open(options);
  } catch (error) {
    return Promise.reject(error);
  }
}

/** Resolves when the drawer is closed, immediately if it already was. */
export function _close(selector: DrawerOptions['selector'], isAnimated = true): Promise<true> {
  try {
    return drawerOf(selector).close(isAnimated);
  } catch (error) {
    return Promise.reject(error);
  }
}

export function close({ selector }: Pick<DrawerOptions, 'selector'>): Promise<true> {
  return _close(selector);
}

export async function toggle(options: DrawerOptions): Promise<true> {
  return drawerOf(options.selector).isOpen ? close(options) : open(options);
}
