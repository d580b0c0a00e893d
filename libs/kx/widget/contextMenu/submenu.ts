/** The entries that an entry of a menu has below it: a menu in its option, or a list in its list item. */
export const getSubmenu = (item: Element): HTMLElement | null =>
  item.querySelector<HTMLElement>(`:scope > ${item.localName === 'kx-option' ? 'kx-menu' : 'ul'}`);
