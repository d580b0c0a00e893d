import { SavedAttributes } from '../widget/savedAttributes.ts';

const iconClass = 'kx-navigationlist-item-icon';
const labelClass = 'kx-navigationlist-item-label';
const removeIconClass = 'kx-tabbar-remove-icon';

/** Creates an icon from the application's icon font, hidden from screen readers. */
export function makeIcon(name: string, className: string): HTMLElement {
  const icon = document.createElement('span');
  icon.className = `${className} vkm-icon`;
  icon.ariaHidden = 'true';
  icon.textContent = name;
  return icon;
}

/** Finds the link that the application rendered for an item. Other content is wrapped in a link without a target. */
function findLink(content: HTMLElement): HTMLElement {
  const existing = content.querySelector<HTMLElement>('a');
  if (existing) return existing;
  const link = document.createElement('a');
  link.append(...[...content.childNodes].filter((node) => !isExpandIcon(node)));
  content.append(link);
  return link;
}

const isExpandIcon = (node: Node) => node instanceof Element && node.classList.contains('kx-clickable-icon-nocontext');

const isIcon = (node: Node): node is HTMLElement =>
  node instanceof HTMLElement && (node.classList.contains(iconClass) || node.classList.contains('vkm-icon'));

/** Separates the icon and the label in an item's link. `restore` undoes all changes to the link. */
export function adoptLink(content: HTMLElement): { readonly link: HTMLElement; restore(): void } {
  const link = findLink(content);
  const nodes = [...link.childNodes];
  const [icon] = nodes.filter(isIcon);
  const savedAttributes = [link, ...(icon ? [icon] : [])].map((element) => new SavedAttributes(element));
  icon?.classList.add(iconClass);
  if (icon) icon.ariaHidden = 'true';
  const label = document.createElement('span');
  label.className = labelClass;
  // Truncates the label at its end, even if its reading direction differs from the page's.
  label.dir = 'auto';
  label.append(...nodes.filter((node) => node !== icon));
  link.replaceChildren(...(icon ? [icon] : []), label);
  // Links without an address can't get the focus.
  if (!link.hasAttribute('href')) link.setAttribute('href', '#');
  link.classList.add('kx-navigationlist-item-content', 'kx-navigationlist-focused-element');
  // Otherwise the browser would drag the link's address instead of the item.
  link.draggable = false;
  return {
    link,
    restore() {
      link.replaceChildren(...nodes);
      for (const attributes of savedAttributes) attributes.restore();
    },
  };
}

export const findLabel = (link: Element): HTMLElement | null => link.querySelector<HTMLElement>(`.${labelClass}`);

export const labelOf = (link: Element): string => findLabel(link)?.textContent.trim() ?? '';

/**
 * Adds the remove icon after a tab's link. It's only for pointers: keyboard users press Delete or open the context
 * menu.
 */
export const addRemoveIcon = (link: HTMLElement): void => link.after(makeIcon('close', removeIconClass));

export const isRemoveIcon = (target: EventTarget | null): boolean =>
  target instanceof Element && target.closest(`.${removeIconClass}`) !== null;

/** Returns the address that a link leads to. Undefined if it has none, or only "#". */
export function targetOf(link: Element): string | undefined {
  const address = link.getAttribute('href');
  return address && address !== '#' && link instanceof HTMLAnchorElement ? link.href : undefined;
}
