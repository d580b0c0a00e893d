/** Returns the submenu of a menu entry: a menu inside an option, or a list inside a list item. */
export const getSubmenu = (item: Element): HTMLElement | null =>
  item.querySelector<HTMLElement>(`:scope > ${item.localName === 'kx-option' ? 'kx-menu' : 'ul'}`);
